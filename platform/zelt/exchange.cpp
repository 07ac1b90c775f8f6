/*
 * Reads and writes STEP and IGES by handing bytes to a separate translator program and taking
 * bytes back. Both directions go through translate(), which puts the input in a file in memory,
 * starts the program, polls until it ends, and turns its status into a failure or its output.
 * Reading unpacks a parcel from that output; writing packs one, then mends the text of STEP files.
 * Where a face's border touches itself, the new file is read back and compared before it is
 * returned.
 */
#include "zelt/exchange.h"

#include <dlfcn.h>
#include <fcntl.h>
#include <spawn.h>
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include <TopTools_MapOfShape.hxx>
#include <bit>
#include <chrono>
#include <csignal>
#include <cstdint>
#include <filesystem>
#include <fstream>
#include <iomanip>
#include <set>
#include <sstream>
#include <thread>
#include <utility>

#include "corebase/error.h"
#include "corebase/error_texts.h"
#include "zelt/translator/protocol.h"

namespace QDS::Zelt {

static const ERROR_texts texts{{no_translator, "The translator for STEP and IGES is not installed."},
                               {unreadable_file, "The file is damaged, of another format, or holds no geometry."},
                               {untranslatable, "The geometry cannot be written in this format."},
                               {incomplete_file, "The file is damaged: some of its geometry may be missing."},
                               {interrupted, "The translation was interrupted."},
                               {unfaithful, "Where features touch, this format would change the geometry."}};

static Failure failure(ExchangeCode code) { return {code, ERROR_decode(code)}; }

// ---- Running the translator ----
namespace {
class MemoryFile {  // leaves nothing behind, however the session ends
public:
    explicit MemoryFile(std::string_view contents = "") {
        // Opening the path anew gives the stream a position of its own, so the descriptor stays at
        // the start and the translator reads from the first byte. If memfd_create() failed, the
        // path leads nowhere and this throws.
        if (!(std::ofstream(path(), std::ios::binary) << contents << std::flush))
            throw Failure{kernel_failed, "There is no memory left for the translation."};
    }
    // A copy would close the same descriptor a second time.
    MemoryFile(const MemoryFile&) = delete;
    ~MemoryFile() { close(m_descriptor); }
    std::string path() const { return "/proc/self/fd/" + std::to_string(m_descriptor); }
    int descriptor() const { return m_descriptor; }
    std::string contents() const {
        std::ostringstream all;
        // By writing, the translator has moved the descriptor's own position to the end; a fresh
        // opening starts at 0 again.
        all << std::ifstream(path(), std::ios::binary).rdbuf();
        return std::move(all).str();
    }

private:
    const int m_descriptor = memfd_create("translation", MFD_CLOEXEC);
};
}  // namespace

static std::string translator_path() {  // beside this library
    Dl_info library{};
    // The address of an object within this library leads dladdr() to the library's file; its
    // folder is kept and its name replaced.
    dladdr(&texts, &library);
    return std::filesystem::path(library.dli_fname).replace_filename("orvane-translator");
}

static std::function<void(int seconds)> tell_of_waiting;
void tell_while_translating(std::function<void(int seconds)> tell) { tell_of_waiting = std::move(tell); }

static int wait_for(pid_t child) {
    using namespace std::chrono;
    constexpr milliseconds pause(5);
    int status = -1, told = 0;
    // waitpid() answers 0 while the child runs. An error ends the loop too and leaves the status
    // at -1, which translate() takes for a failed translation.
    for (const auto start = steady_clock::now(); waitpid(child, &status, WNOHANG) == 0;) {
        std::this_thread::sleep_for(pause);
        const int seconds = duration_cast<std::chrono::seconds>(steady_clock::now() - start).count();
        // Tells once for a whole second, though it polls every 5 ms: at 1.003 s, 1 > 0 tells; at
        // 1.008 s, 1 > 1 doesn't.
        if (seconds > std::exchange(told, seconds) && tell_of_waiting) tell_of_waiting(seconds);
    }
    return status;
}

static std::string translate(Translator::Direction direction, Format format, std::string_view contents) {
    const MemoryFile input(contents), output;
    posix_spawn_file_actions_t files;
    posix_spawn_file_actions_init(&files);
    posix_spawn_file_actions_adddup2(&files, input.descriptor(), STDIN_FILENO);
    posix_spawn_file_actions_adddup2(&files, output.descriptor(), Translator::output_descriptor);
    // What the program prints is dropped, so its result needs a descriptor apart from standard
    // output.
    for (const int chatter : {STDOUT_FILENO, STDERR_FILENO})
        posix_spawn_file_actions_addopen(&files, chatter, "/dev/null", O_WRONLY, 0);

    std::string words[] = {translator_path(), std::to_string(direction), std::to_string(format)};
    char* const arguments[] = {words[0].data(), words[1].data(), words[2].data(), nullptr};
    pid_t child;
    const int error = posix_spawn(&child, arguments[0], &files, nullptr, arguments, environ);
    posix_spawn_file_actions_destroy(&files);
    if (error) throw failure(no_translator);

    constexpr int libraries_missing = 127;
    const int status = wait_for(child);
    // The loader of shared libraries exits with 127 when one is missing, so that counts as not
    // installed.
    if (WIFEXITED(status) && WEXITSTATUS(status) == libraries_missing) throw failure(no_translator);
    if (WIFSIGNALED(status) && WTERMSIG(status) == SIGINT) throw failure(interrupted);
    // Any other exit code or signal, a crash included, is blamed on the file or the geometry, so
    // the two cases above must come first.
    if (status) throw failure(direction == Translator::reading ? unreadable_file : untranslatable);
    return output.contents();
}

// ---- Reading and writing ----
Result<std::vector<Item>> read(Format format, std::string_view contents, std::vector<std::string>* gaps) {
    return guarded([&] {
        std::istringstream stored(translate(Translator::reading, format, contents));
        const Translator::Parcel parcel = Translator::receive(stored);
        if (gaps) *gaps = parcel.gaps;
        return parcel.items;
    });
}

// The kernel breaks the lines of long texts anywhere. A text ends for other programs, and for the kernel too, where
// that parts the two quotes that stand for one.
static std::string join_texts(std::string_view step) {
    std::string joined;
    joined.reserve(step.size());
    bool is_text = false;
    for (std::size_t i = 0; i < step.size(); ++i) {
        is_text ^= step[i] == '\'';
        // In 'it'⏎'s' the first of the paired quotes has just switched is_text off, so the break
        // would be kept. With a quote on either side it is dropped, which gives 'it''s'.
        const bool parts_quotes = joined.ends_with('\'') && step.substr(i + 1).starts_with('\'');
        if (step[i] != '\n' || (!is_text && !parts_quotes)) joined += step[i];
    }
    return joined;
}

// Takes one UTF-8 letter off the front of a text that must not be empty and must start with a byte
// beyond ASCII. The leading ones of that byte tell the length: C3 A9 has two, so 3 << 6 | 29 (hex)
// gives E9.
static std::uint32_t take_letter(std::string_view& text) {
    const auto first = static_cast<unsigned char>(text.front());
    const int length = std::countl_one(first);
    std::uint32_t number = first & 0x7F >> length;
    int found = 1;
    for (text.remove_prefix(1); found < length && !text.empty() && (text.front() & 0xC0) == 0x80; ++found) {
        number = number << 6 | (text.front() & 0x3F);
        text.remove_prefix(1);
    }
    // Where too few bytes follow, the first stands for itself: E9 before a plain t gives E9, and
    // the t stays.
    return found == length ? number : first;
}

// STEP takes letters beyond ASCII by their numbers only: raw ones, as the kernel writes them, look wrong elsewhere.
static std::string number_letters(std::string_view step) {
    std::ostringstream numbered;
    numbered << std::hex << std::uppercase << std::setfill('0');
    while (!step.empty()) {
        const auto letter = std::ranges::find_if(step, [](char byte) { return byte & 0x80; });
        numbered << std::string_view(step.begin(), letter);
        step = {letter, step.end()};
        if (step.empty()) break;
        const std::uint32_t number = take_letter(step);
        const bool is_long = number > 0xFFFF;
        // Four digits hold numbers up to FFFF, longer ones take eight: E9 becomes \X2\00E9\X0\,
        // and 1F600 becomes \X4\0001F600\X0\. The width lasts for one output only, so it is set
        // right before the number.
        numbered << (is_long ? "\\X4\\" : "\\X2\\") << std::setw(is_long ? 8 : 4) << number << "\\X0\\";
    }
    return std::move(numbered).str();
}

// Each once, wherever it stands.
static std::vector<TopoDS_Shape> ask_parts(const std::vector<Item>& items, TopAbs_ShapeEnum type) {
    // The map compares shape and location but not orientation. With the location taken off, a part
    // placed twice counts once, as does a face that two solids share.
    TopTools_IndexedMapOfShape found;
    for (const Item& item : items)
        for (const TopoDS_Shape& part : parts(in(item.shape), type)) found.Add(part.Located({}));
    return {found.cbegin(), found.cend()};
}

// Where bores touch, the borders of a face pass a corner twice. There a reader may join the wrong edges.
static bool touches_itself(const TopoDS_Shape& face) {
    TopTools_MapOfShape passed;
    return std::ranges::any_of(parts(face, TopAbs_EDGE), [&](const TopoDS_Shape& part) {
        const TopoDS_Edge& edge = TopoDS::Edge(part);
        // A cylinder's seam ends at the same corner as one of its circles, so counting seams would
        // make plain cylinders look as if they touched themselves.
        const bool is_border = !BRep_Tool::IsClosed(edge, TopoDS::Face(face)) && !BRep_Tool::Degenerated(edge);
        // Going round a simple border, each corner ends one edge. A second edge that ends there
        // means the border has come back, and Add() answers false.
        return is_border && !passed.Add(TopExp::LastVertex(edge, true));
    });
}

// Whether a reader gets as many solids again, and each of these faces, by their areas.
static bool holds(Format format, const std::string& file, std::size_t solids, const std::vector<TopoDS_Shape>& faces) {
    const auto found = read(format, file);
    // Passed on, so that Ctrl-C during the check isn't reported as a format that changes the
    // geometry.
    if (found.error.code == interrupted) throw found.error;
    if (ask_parts(*found, TopAbs_SOLID).size() < solids) return false;
    const auto area = [](const TopoDS_Shape& face) { return mass(wrap(face), its_faces)->amount; };
    std::set<double> areas;
    for (const TopoDS_Shape& face : ask_parts(*found, TopAbs_FACE)) areas.insert(area(face));
    return std::ranges::all_of(faces, [&](const TopoDS_Shape& face) {
        constexpr double rounding = 1e-5;
        const double gap = rounding + BRep_Tool::MaxTolerance(face, TopAbs_EDGE);  // along the whole border
        // The area may be off by a strip along the border. With a tolerance of 1e-5 the gap is
        // 2e-5; a border of 40 then gives 8e-4, so a face of 100 is found between 99.9992 and
        // 100.0008.
        const double slack = gap * mass(wrap(face), its_edges)->amount, wanted = area(face);
        // The smallest area that isn't too small; if even this one is too large, none fits.
        const auto next = areas.lower_bound(wanted - slack);
        return next != areas.end() && *next <= wanted + slack;
    });
}

Result<std::string> write(Format format, const std::string& name, const std::vector<Item>& items, bool is_assembly) {
    return guarded([&] {
        if (items.empty()) throw Failure{nothing_there, "There is no geometry to write."};
        Translator::Parcel parcel{name, items, is_assembly};
        // Changes the parcel's own list only; the checks below still look at the items as they
        // were given.
        for (Item& item : parcel.items) item.shape = wrap(whole_edge(finite_in(item.shape)));
        std::ostringstream stored;
        send(stored, parcel);
        std::string file = translate(Translator::writing, format, stored.view());
        // Joined first, since a line may break between the bytes of one letter, which
        // take_letter() would then not recognise.
        if (format != iges) file = number_letters(join_texts(file));
        std::vector<TopoDS_Shape> doubtful = ask_parts(items, TopAbs_FACE);
        // Reading the file back costs a second run of the translator, so it is done only if a
        // doubtful face is left.
        std::erase_if(doubtful, std::not_fn(touches_itself));
        if (!doubtful.empty() && !holds(format, file, ask_parts(items, TopAbs_SOLID).size(), doubtful))
            throw failure(unfaithful);
        return file;
    });
}

Result<std::vector<int>> number_faces(const Shape& body, const std::vector<Shape>& faces) {
    return guarded([&] {
        TopTools_IndexedMapOfShape all;
        TopExp::MapShapes(in(body), TopAbs_FACE, all);
        std::vector<int> numbers;
        // The numbers follow the order of the given faces, and a face that is turned round still
        // gets its number, since the map ignores orientation.
        for (const Shape& face : faces) numbers.push_back(all.FindIndex(in(face)));
        return numbers;
    });
}

}  // namespace QDS::Zelt
