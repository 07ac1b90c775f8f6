#include "zelt/exchange.h"

#include <dlfcn.h>
#include <fcntl.h>
#include <spawn.h>
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include <BinTools.hxx>
#include <TopExp_Explorer.hxx>
#include <filesystem>
#include <fstream>
#include <sstream>

#include "corebase/error.h"
#include "kernel.h"
#include "zelt/translator/protocol.h"

namespace QDS::Zelt {

constexpr ERROR_text_s texts[] = {
    {no_translator, "The translator for STEP and IGES is not installed."},
    {unreadable_file, "The file is damaged, of another format, or holds no geometry."},
    {untranslatable, "The geometry cannot be written in this format."},
    {0, nullptr},
};
[[maybe_unused]] static const bool registered =
    (ERROR_register_decoder_fn(no_translator, 3, ERROR_decode_in_table, texts), true);

static Failure failure(ExchangeCode code) { return {code, ERROR_decode(code)}; }

// ---- Running the translator ----
namespace {
class MemoryFile {  // leaves nothing behind, however the session ends
public:
    explicit MemoryFile(std::string_view contents = "") {
        if (!(std::ofstream(path(), std::ios::binary) << contents << std::flush))
            throw Failure{kernel_failed, "There is no memory left for the translation."};
    }
    MemoryFile(const MemoryFile&) = delete;
    ~MemoryFile() { close(m_descriptor); }
    std::string path() const { return "/proc/self/fd/" + std::to_string(m_descriptor); }
    int descriptor() const { return m_descriptor; }
    std::string contents() const {
        std::ostringstream all;
        all << std::ifstream(path(), std::ios::binary).rdbuf();
        return std::move(all).str();
    }

private:
    const int m_descriptor = memfd_create("translation", MFD_CLOEXEC);
};
}  // namespace

static std::string translator_path() {  // beside this library
    Dl_info library{};
    dladdr(texts, &library);
    return std::filesystem::path(library.dli_fname).replace_filename("orvane-translator");
}

static std::string translate(Translator::Direction direction, Format format, std::string_view contents) {
    const MemoryFile input(contents), output;
    posix_spawn_file_actions_t files;
    posix_spawn_file_actions_init(&files);
    posix_spawn_file_actions_adddup2(&files, input.descriptor(), STDIN_FILENO);
    posix_spawn_file_actions_adddup2(&files, output.descriptor(), Translator::output_descriptor);
    for (const int chatter : {STDOUT_FILENO, STDERR_FILENO})
        posix_spawn_file_actions_addopen(&files, chatter, "/dev/null", O_WRONLY, 0);

    std::string words[] = {translator_path(), std::to_string(direction), std::to_string(format)};
    char* const arguments[] = {words[0].data(), words[1].data(), words[2].data(), nullptr};
    pid_t child;
    const int error = posix_spawn(&child, arguments[0], &files, nullptr, arguments, environ);
    posix_spawn_file_actions_destroy(&files);
    if (error) throw failure(no_translator);

    constexpr int libraries_missing = 127;
    int status = -1;
    while (waitpid(child, &status, 0) < 0 && errno == EINTR) {}
    if (WIFEXITED(status) && WEXITSTATUS(status) == libraries_missing) throw failure(no_translator);
    if (status) throw failure(direction == Translator::reading ? unreadable_file : untranslatable);
    return output.contents();
}

// ---- Reading and writing ----
Result<std::vector<Shape>> read(Format format, std::string_view contents) {
    return guarded([&] {
        std::istringstream stored(translate(Translator::reading, format, contents));
        TopoDS_Shape all;
        BinTools::Read(all, stored);

        constexpr std::pair<TopAbs_ShapeEnum, TopAbs_ShapeEnum> outside_of[] = {{TopAbs_SOLID, TopAbs_SHAPE},
                                                                                {TopAbs_SHELL, TopAbs_SOLID},
                                                                                {TopAbs_FACE, TopAbs_SHELL},
                                                                                {TopAbs_EDGE, TopAbs_FACE},
                                                                                {TopAbs_VERTEX, TopAbs_EDGE}};
        std::vector<Shape> shapes;
        for (const auto& [type, whole] : outside_of)
            for (TopExp_Explorer found(all, type, whole); found.More(); found.Next())
                shapes.push_back(wrap(found.Current()));
        if (shapes.empty()) throw failure(unreadable_file);
        return shapes;
    });
}

Result<std::string> write(Format format, const std::vector<Shape>& shapes) {
    const Result<Shape> all = group(shapes);
    return guarded([&] {
        if (!all) throw all.error;
        if (shapes.empty()) throw Failure{nothing_there, "There is no geometry to write."};
        std::ostringstream stored;
        BinTools::Write(in(*all), stored);
        return translate(Translator::writing, format, stored.view());
    });
}

}  // namespace QDS::Zelt
