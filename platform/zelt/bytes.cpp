#include "zelt/bytes.h"

#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <BRepBndLib.hxx>
#include <BRep_Builder.hxx>
#include <BinTools.hxx>
#include <Bnd_Box.hxx>
#include <TopoDS_Iterator.hxx>
#include <csignal>
#include <fstream>
#include <set>
#include <sstream>

#include "zelt/kernel.h"

namespace QDS::Zelt {

Result<std::string> to_bytes(const std::vector<Shape>& shapes) {
    if (shapes.empty()) return {};
    return guarded([&] {
        TopoDS_Compound all;
        const BRep_Builder builder;
        builder.MakeCompound(all);
        for (const Shape& shape : shapes) builder.Add(all, in(shape));
        std::ostringstream bytes;
        BinTools::Write(all, bytes, false, false, BinTools_FormatVersion_VERSION_3);  // without meshes
        return std::move(bytes).str();
    });
}

static TopoDS_Shape read_compound(const std::string& bytes) {
    std::istringstream stream(bytes);
    stream.exceptions(std::ios::failbit | std::ios::badbit);  // else the kernel reads on for ever
    TopoDS_Shape all;
    BinTools::Read(all, stream);
    if (all.IsNull()) throw Failure{unsuitable, "There are no shapes."};
    return all;
}

static void limit_resources(std::size_t size) {
    constexpr rlim_t megabyte = 1 << 20, least_seconds = 5, least_memory = 1024 * megabyte, growth = 50;
    rlim_t pages = 0;
    std::ifstream("/proc/self/statm") >> pages;
    const rlim_t seconds = least_seconds + size / megabyte;
    const rlim_t memory = pages * sysconf(_SC_PAGESIZE) + least_memory + growth * size;
    const rlimit time_limit{seconds, seconds}, memory_limit{memory, memory}, no_dump{0, 0};
    setrlimit(RLIMIT_CPU, &time_limit);
    setrlimit(RLIMIT_CORE, &no_dump);
    if (pages) setrlimit(RLIMIT_AS, &memory_limit);
    constexpr unsigned patience = 20;  // on a busy machine; and a lock that another thread held uses no processor time
    alarm(patience * seconds);
}

// The kernel reads any number as an orientation, and later looks it up in tables; and it lets anything hold anything.
static bool is_well_formed(const TopoDS_Shape& shape, std::set<const void*>& seen) {
    if (shape.IsNull() || static_cast<unsigned>(shape.Orientation()) > TopAbs_EXTERNAL) return false;
    if (!seen.insert(shape.TShape().get()).second) return true;
    for (TopoDS_Iterator next(shape, false, false); next.More(); next.Next()) {
        if (!is_well_formed(next.Value(), seen)) return false;
        if (shape.ShapeType() != TopAbs_COMPOUND && next.Value().ShapeType() <= shape.ShapeType()) return false;
    }
    return true;
}

[[noreturn]] static void rehearse(const std::string& bytes) {
    close(STDOUT_FILENO);
    close(STDERR_FILENO);
    for (const int crash : {SIGSEGV, SIGBUS, SIGFPE, SIGILL, SIGABRT, SIGALRM}) std::signal(crash, SIG_DFL);
    limit_resources(bytes.size());
    try {
        const TopoDS_Shape all = read_compound(bytes);
        if (std::set<const void*> seen; !is_well_formed(all, seen)) _exit(EXIT_FAILURE);
        Bnd_Box box;
        BRepBndLib::Add(all, box);
    } catch (...) { _exit(EXIT_FAILURE); }
    _exit(EXIT_SUCCESS);
}

static bool is_harmless(const std::string& bytes) {
    const pid_t child = fork();
    if (child == 0) rehearse(bytes);
    int status = 0;  // where there can be no child, the user's own files must still open
    while (child > 0 && waitpid(child, &status, 0) < 0 && errno == EINTR) {}
    return status == 0;
}

Result<std::vector<Shape>> from_bytes(const std::string& bytes) {
    if (bytes.empty()) return {};
    if (!is_harmless(bytes)) return {{}, {unsuitable, "The shapes cannot be read."}};
    return guarded([&] {
        std::vector<Shape> shapes;
        const TopoDS_Shape all = read_compound(bytes);
        for (TopoDS_Iterator next(all); next.More(); next.Next()) shapes.push_back(wrap(next.Value()));
        return shapes;
    });
}

}  // namespace QDS::Zelt
