// The program that translates between shapes and STEP or IGES; see protocol.h.
#include <sys/resource.h>

#include <BRepBndLib.hxx>
#include <BinTools.hxx>
#include <Bnd_Box.hxx>
#include <IGESControl_Controller.hxx>
#include <IGESControl_Reader.hxx>
#include <IGESControl_Writer.hxx>
#include <Interface_Static.hxx>
#include <STEPControl_Controller.hxx>
#include <STEPControl_Reader.hxx>
#include <STEPControl_Writer.hxx>
#include <TopoDS_Iterator.hxx>
#include <cstdlib>
#include <filesystem>
#include <fstream>

#include "protocol.h"
#include "zelt/exchange.h"

using namespace QDS::Zelt;

static const char input[] = "/proc/self/fd/0";
static const std::string output = "/proc/self/fd/" + std::to_string(Translator::output_descriptor);

static void limit_resources() {
    constexpr rlim_t least_seconds = 30, bytes_per_second = 20'000;  // far slower than any sound file is read
    const rlim_t seconds = least_seconds + std::filesystem::file_size(input) / bytes_per_second;
    const rlimit time{seconds, seconds}, no_core{0, 0};
    setrlimit(RLIMIT_CPU, &time);
    setrlimit(RLIMIT_CORE, &no_core);
}

// The kernel reads what is left of an IGES file that was cut off, and says nothing.
static bool has_terminate_section() {
    constexpr std::size_t section_column = 72;
    std::ifstream file(input);
    for (std::string line; std::getline(file, line);)
        if (line.size() > section_column && line[section_column] == 'T') return true;
    return false;
}

template <class Reader> static bool read_with() {
    Reader reader;
    if (reader.ReadFile(input) != IFSelect_RetDone || reader.TransferRoots() == 0) return false;
    const TopoDS_Shape shape = reader.OneShape();
    Bnd_Box bounds;  // touches all of the geometry: what crashes the kernel had better do it here
    BRepBndLib::Add(shape, bounds);
    return !bounds.IsVoid() && BinTools::Write(shape, output.c_str());
}

static bool read(Format format) {
    return format == iges ? has_terminate_section() && read_with<IGESControl_Reader>()
                          : read_with<STEPControl_Reader>();
}

static bool write(Format format) {
    TopoDS_Shape all;
    if (!BinTools::Read(all, input)) return false;
    if (format == iges) {
        constexpr int as_solids = 1;  // otherwise they come back as loose faces
        IGESControl_Writer writer("MM", as_solids);
        for (TopoDS_Iterator shape(all); shape.More(); shape.Next())
            if (!writer.AddShape(shape.Value())) return false;
        return writer.Write(output.c_str());
    }
    Interface_Static::SetCVal("write.step.schema", format == step_203   ? "AP203"
                                                   : format == step_214 ? "AP214IS"
                                                                        : "AP242DIS");
    STEPControl_Writer writer;
    return writer.Transfer(all, STEPControl_AsIs) == IFSelect_RetDone &&
           writer.Write(output.c_str()) == IFSelect_RetDone;
}

int main(int count, char** arguments) {
    if (count != 3) return EXIT_FAILURE;
    const auto format = static_cast<Format>(std::atoi(arguments[2]));
    limit_resources();
    if (format == iges)
        IGESControl_Controller::Init();
    else
        STEPControl_Controller::Init();
    const bool done = std::atoi(arguments[1]) == Translator::reading ? read(format) : write(format);
    std::_Exit(done ? EXIT_SUCCESS : EXIT_FAILURE);  // the kernel's leaks are of no account
}
