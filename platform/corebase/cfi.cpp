#include "corebase/cfi.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/sendfile.h>
#include <sys/stat.h>
#include <sys/xattr.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <cerrno>
#include <chrono>
#include <cstdio>
#include <cstring>
#include <map>
#include <memory>
#include <random>
#include <set>
#include <thread>
#include <utility>

#include "corebase/cfi_turn.h"
#include "corebase/env.h"
#include "corebase/error.h"
#include "corebase/error_texts.h"
#include "corebase/text.h"

namespace fs = std::filesystem;

// ---- Codes ----
constexpr int file_errors = 1020000;

static int status(const std::error_code& error) { return error ? file_errors + error.value() : 0; }
static int last_error() { return file_errors + errno; }

static const bool errors_have_texts = [] {
    const auto decode = [](int code, const ERROR_text_s*) -> const char* { return std::strerror(code - file_errors); };
    ERROR_register_decoder_fn(file_errors + 1, 188, decode, nullptr);
    return true;
}();

// ---- Names ----
static bool is_delimiter(char letter) { return letter == '/' || letter == '\\'; }
static bool is_on_drive(const std::string& spec) {
    return spec.size() > 1 && spec[1] == ':' && std::isalpha(static_cast<unsigned char>(spec[0]));
}
static bool is_full(const std::string& spec) { return is_on_drive(spec) || (!spec.empty() && is_delimiter(spec[0])); }

static std::map<char, std::string>& drives() {
    static auto& drives = *new std::map<char, std::string>;
    return drives;
}
void CFI_map_drive(char letter, const std::string& directory) { drives()[std::toupper(letter)] = directory; }

fs::path CFI_ask_path(std::string spec) {
    std::ranges::replace(spec, '\\', '/');
    if (!is_on_drive(spec)) return spec;
    const auto drive = drives().find(std::toupper(spec[0]));
    return drive == drives().end() ? "" : drive->second + "/" + spec.substr(2);
}

CFI_filespec_s CFI_split_filespec(const std::string& spec) {
    const std::size_t root = is_on_drive(spec) ? 2 : 0, delimiter = spec.find_last_of("/\\");
    if (delimiter == std::string::npos) return {spec.substr(0, root), spec.substr(root)};
    return {spec.substr(0, std::max(delimiter, root + (delimiter == root))), spec.substr(delimiter + 1)};
}

static bool characters_checked = true;
CFI_character_checking::CFI_character_checking(bool on) : m_before(std::exchange(characters_checked, on)) {}
CFI_character_checking::~CFI_character_checking() { characters_checked = m_before; }

static bool is_bad(unsigned char letter) { return letter < ' ' || std::strchr("<>:\"|?*", letter); }
static bool is_allowed(const std::string& spec) {  // what is there keeps the name that it has
    std::error_code none;
    return !characters_checked || std::ranges::none_of(CFI_split_filespec(spec).name, is_bad) ||
           fs::exists(CFI_ask_path(spec), none);
}

std::string CFI_make_filename(std::string text) {
    std::ranges::replace_if(
        text, [](char letter) { return is_bad(letter) || is_delimiter(letter); }, '_');
    return std::string(STR_cut(text, 200));
}

std::string CFI_append_delimiter(std::string directory) {
    if (!directory.empty() && is_delimiter(directory.back())) return directory;
    return directory + (is_on_drive(directory) || directory.find('\\') != std::string::npos ? '\\' : '/');
}

std::string CFI_merge_filespec(const std::string& directory, const std::string& name, int type) {
    const std::string spec = directory.empty() || is_full(name) ? name : CFI_append_delimiter(directory) + name;
    const std::string extension = CFI_ask_full_extension(type);
    const bool missing = spec.size() <= extension.size() || spec[spec.size() - extension.size() - 1] != '.' ||
                         !QDS::UString(extension).equal_i(spec.substr(spec.size() - extension.size()));
    const std::string full = type && missing ? spec + "." + extension : spec;
    return is_allowed(full) ? full : "";
}

static std::size_t find_extension(const std::string& spec) {  // its point, or the end
    const std::size_t name = spec.size() - CFI_split_filespec(spec).name.size(), point = spec.rfind('.');
    return point == std::string::npos || point <= name ? spec.size() : point;  // ".profile" is all name
}
std::string CFI_remove_extension(const std::string& spec) { return spec.substr(0, find_extension(spec)); }

std::string CFI_create_unique_filename() {
    std::random_device random;
    return QDS::UString::format("or%08x%08x", random(), random()).to_locale();
}

std::string CFI_ask_temporary_directory() {
    if (const char* directory = ENV_translate_variable("QDII_TMP_DIR")) return directory;
    std::error_code none;
    return fs::temp_directory_path(none);
}

// ---- Types ----
namespace {
struct FileType {
    int number;
    const char* extension;
    const char* name = nullptr;  // none: it is called after its extension
    bool foreign_model = false;
};
}  // namespace
constexpr FileType file_types[] = {
    {CFI_part, "prt", "Part File"},
    {CFI_bitmap, "bmp", "Bitmap"},
    {CFI_gif, "gif", "GIF Picture"},
    {CFI_png, "png", "PNG Picture"},
    {CFI_tiff, "tif", "TIFF Picture"},
    {CFI_expressions, "expr", "Expressions"},
    {CFI_palette, "pax", "Palette"},
    {CFI_jpeg, "jpg", "JPEG Picture"},
    {CFI_role, "mtx", "Role"},
    {CFI_completion_dump, "xml"},
    {CFI_dialog_definition, "dlx"},
    {CFI_step_203, "stp", "STEP AP203", true},
    {CFI_step_214, "step", "STEP AP214", true},
    {CFI_iges, "igs", "IGES Model", true},
    {CFI_iges_long, "iges", "IGES Model", true},
    {CFI_dxf, "dxf", "DXF Drawing", true},
    {CFI_dwg, "dwg", "DWG Drawing", true},
    {CFI_ribbon_tab, "tab", "Ribbon Tab"},
    {CFI_ribbon_group, "group", "Ribbon Group"},
    {CFI_ribbon_gallery, "gallery", "Ribbon Gallery"},
    {CFI_ferrox_part, "ferrox", "Ferrox Part", true},
    {CFI_obj, "obj", "OBJ Mesh", true},
    {CFI_catia_v4_model, "model", "CATIA V4 Model", true},
    {CFI_catia_v4_export, "exp", "CATIA V4 Export", true},
    {CFI_catia_v5_part, "CATPart", "CATIA V5 Part", true},
    {CFI_catia_v5_product, "CATProduct", "CATIA V5 Product", true},
    {CFI_acis_text, "sat", "ACIS Text", true},
    {CFI_acis_binary, "sab", "ACIS Binary", true},
    {CFI_lightweight_part, "jt", "Lightweight Part", true},
    {CFI_simulation_part, "sim", "Simulation Part"},
    {CFI_fem_part, "fem", "FEM Part"},
    {CFI_assembly_fem_part, "afm", "Assembly FEM Part"},
};

int CFI_get_file_type(const std::string& spec) {
    const std::string extension = spec.substr(find_extension(spec));
    if (extension.empty()) return CFI_part;
    for (const FileType& type : file_types)
        if (STR_compare_i(extension.substr(1), type.extension) == 0) return type.number;
    return 0;
}
int CFI_choose_file_type(const std::string& spec, int wanted) {
    const auto is_step = [](int type) { return type == CFI_step_203 || type == CFI_step_214; };
    const int named = CFI_get_file_type(spec);
    return CFI_remove_extension(spec) == spec || (is_step(named) && is_step(wanted)) ? wanted : named;
}
const char* CFI_ask_full_extension(int number) {
    const auto type = std::ranges::find(file_types, number, &FileType::number);
    return type == std::end(file_types) ? "" : type->extension;
}
std::string CFI_ask_descriptive_name(int number) {
    const auto type = std::ranges::find(file_types, number, &FileType::number);
    if (type == std::end(file_types)) return "";
    return type->name ? type->name : std::string(type->extension) + " File";
}
int CFI_get_num_file_types() { return std::ranges::max(file_types, {}, &FileType::number).number + 1; }

std::string CFI_merge_wildcard(const std::string& directory, const std::string& pattern, int type) {
    const std::string extension = QDS::UString(CFI_ask_full_extension(type)).to_lower().to_locale();
    return (directory.empty() ? "" : CFI_append_delimiter(directory)) + pattern +
           (extension.empty() ? "" : "." + extension);
}

bool CFI_is_foreign_model_type(int number) {
    const auto type = std::ranges::find(file_types, number, &FileType::number);
    return type != std::end(file_types) && type->foreign_model;
}

// ---- Files and directories ----
int CFI_ask_file_exist(const std::string& spec) {
    std::error_code none;
    return fs::is_regular_file(CFI_ask_path(spec), none) ? 0 : 1;
}
int CFI_ask_directory_exist(const std::string& spec) {
    std::error_code none;
    return fs::is_directory(CFI_ask_path(spec), none) ? 0 : 1;
}
bool CFI_is_access_permitted(const std::string& spec, int mode) {
    return access(CFI_ask_path(spec).c_str(), mode) == 0;
}
bool CFI_is_protected(const std::string& spec) {
    constexpr fs::perms writing = fs::perms::owner_write | fs::perms::group_write | fs::perms::others_write;
    std::error_code none;
    return !CFI_is_access_permitted(spec, W_OK) ||
           (fs::status(CFI_ask_path(spec), none).permissions() & writing) == fs::perms::none;
}

int CFI_delete_file(const std::string& spec) { return unlink(CFI_ask_path(spec).c_str()) == 0 ? 0 : last_error(); }

int CFI_copy_file(const std::string& from, const std::string& to) {
    if (!is_allowed(to)) return file_errors + EINVAL;
    std::error_code error, none;
    fs::copy_file(CFI_ask_path(from), CFI_ask_path(to), error);
    // Half a file would pass for the whole one. Any other failure comes before there is a new file.
    if (std::ranges::count(std::array{EIO, ENOSPC, EDQUOT, EFBIG}, error.value())) fs::remove(CFI_ask_path(to), none);
    return status(error);
}
int CFI_rename_file(const std::string& from, const std::string& to) {
    if (!is_allowed(to)) return file_errors + EINVAL;
    std::error_code error;
    if (fs::exists(CFI_ask_path(to), error)) return file_errors + EEXIST;
    fs::rename(CFI_ask_path(from), CFI_ask_path(to), error);
    return status(error);
}
int CFI_create_directory(const std::string& spec) {
    if (!is_allowed(spec)) return file_errors + EINVAL;
    std::error_code error;
    fs::create_directories(CFI_ask_path(spec), error);
    return status(error);
}
int CFI_delete_directory(const std::string& spec) {
    std::error_code error;
    fs::remove_all(CFI_ask_path(spec), error);
    return status(error);
}

std::string CFI_get_default_directory() {
    std::error_code none;
    return fs::current_path(none);
}
int CFI_set_default_directory(const std::string& spec) {
    return chdir(CFI_ask_path(spec).c_str()) == 0 ? 0 : last_error();
}

// ---- Writing in place ----
using File = std::unique_ptr<std::FILE, int (*)(std::FILE*)>;

static fs::path waiting_for(const fs::path& target) {
    return target.parent_path() / ("." + target.filename().string() + ".unfinished");
}

static bool copy(int from, int to, off_t size) {
    for (off_t done = 0; done < size;)
        if (sendfile(to, from, &done, size - done) <= 0) return false;
    return ftruncate(to, size) == 0 && fsync(to) == 0;
}

// A file that must stay the same one is overwritten. The new contents wait beside it until that is done: after a crash,
// whoever opens the file next finishes the work.
static int finish_writing(const fs::path& target) {
    const fs::path name = waiting_for(target);
    const int descriptor = open(name.c_str(), O_RDONLY | O_NOFOLLOW | O_NONBLOCK | O_CLOEXEC);
    const File waiting(descriptor < 0 ? nullptr : fdopen(descriptor, "rb"), std::fclose);
    struct stat contents {};
    struct stat old {};
    if (!waiting || flock(descriptor, LOCK_EX) != 0 || fstat(descriptor, &contents) != 0) return 0;
    if (contents.st_nlink == 0 || !S_ISREG(contents.st_mode)) return 0;  // another session was faster, or it isn't ours
    if (stat(target.c_str(), &old) != 0 || (contents.st_uid != old.st_uid && contents.st_uid != geteuid())) return 0;
    const File file(std::fopen(target.c_str(), "r+be"), std::fclose);
    if (!file || !copy(descriptor, fileno(file.get()), contents.st_size)) return last_error();
    return unlink(name.c_str()) == 0 ? 0 : last_error();
}

// ---- Taking turns ----
static const ERROR_texts texts{{CFI_in_use, "Another session is writing the file."}};
static auto& turns = *new std::set<fs::path>;

static fs::path ask_turn_file(const std::string& spec) {  // empty in a folder that isn't there
    std::error_code error;
    const fs::path file = fs::weakly_canonical(CFI_ask_path(spec), error);
    return error || spec.empty() ? fs::path() : file.parent_path() / ("." + file.filename().string() + ".turn");
}

static auto& goes_on_waiting = *new std::function<bool(const std::string&, int)>;
void CFI_ask_while_waiting(std::function<bool(const std::string& file, int seconds)> goes_on) {
    goes_on_waiting = std::move(goes_on);
}

// Who writes it may have been stopped.
bool CFI_wait_while(const std::function<bool()>& is_written, const std::string& spec) {
    using namespace std::chrono_literals;
    constexpr auto pause = 5ms;
    for (auto waited = 0ms; is_written(); waited += pause) {
        if (waited > 0ms && waited % 1s == 0ms && goes_on_waiting && !goes_on_waiting(spec, waited / 1s)) return false;
        std::this_thread::sleep_for(pause);
    }
    return true;
}
bool CFI_wait_for_lock(int file, const std::string& spec) {
    const auto is_taken = [file] {  // any other error: locks don't work here
        return flock(file, LOCK_EX | LOCK_NB) != 0 && (errno == EWOULDBLOCK || errno == EINTR);
    };
    return CFI_wait_while(is_taken, spec);
}

// The file itself is another one after each change, so a file beside it is locked. Its last holder takes it away:
// whoever has waited for one that is gone begins anew.
CFI_turn::CFI_turn(const std::string& spec) {
    const fs::path name = ask_turn_file(spec);
    if (name.empty() || !turns.insert(name).second) return;
    m_name = name;
    for (;;) {
        m_lock = open(name.c_str(), O_RDWR | O_CREAT | O_NOFOLLOW | O_CLOEXEC, 0666);
        if (m_lock < 0) m_lock = open(name.c_str(), O_RDONLY | O_NOFOLLOW | O_NONBLOCK | O_CLOEXEC);  // another user's
        if (m_lock < 0) return;
        fchmod(m_lock, 0666);
        if (!CFI_wait_for_lock(m_lock, spec)) {
            close(m_lock);
            turns.erase(name);
            ERROR_raise(CFI_in_use, "cfi", __LINE__);
        }
        struct stat locked {};
        struct stat there {};
        if (fstat(m_lock, &locked) == 0 && stat(name.c_str(), &there) == 0 && locked.st_ino == there.st_ino) return;
        close(m_lock);
    }
}
CFI_turn::~CFI_turn() {
    if (m_name.empty()) return;
    turns.erase(m_name);
    if (m_lock < 0) return;
    unlink(m_name.c_str());
    close(m_lock);
}

CFI_turn CFI_take_turn_at_naming(const std::string& folder) { return CFI_turn(CFI_merge_filespec(folder, "names")); }

bool CFI_is_turn_taken(const std::string& spec) {
    const fs::path name = ask_turn_file(spec);
    if (turns.contains(name)) return true;
    const int file = open(name.c_str(), O_RDONLY | O_NOFOLLOW | O_NONBLOCK | O_CLOEXEC);
    if (file < 0) return false;
    const bool is_taken = flock(file, LOCK_SH | LOCK_NB) != 0;
    close(file);
    return is_taken;
}

// ---- Contents ----
int CFI_finish_file(const std::string& spec) {
    std::error_code error;
    const fs::path file = fs::canonical(CFI_ask_path(spec), error);  // the contents wait beside the file, not a link
    return error ? 0 : finish_writing(file);
}

int CFI_read_file(const std::string& spec, std::string* text) {
    CFI_finish_file(spec);
    const File file(std::fopen(CFI_ask_path(spec).c_str(), "rb"), std::fclose);
    if (!file) return last_error();
    text->clear();
    char part[1 << 16];
    while (const std::size_t size = std::fread(part, 1, sizeof part, file.get())) text->append(part, size);
    return std::ferror(file.get()) ? last_error() : 0;
}

static int write_to_disk(int descriptor, std::string_view text) {
    const File file(descriptor < 0 ? nullptr : fdopen(descriptor, "wb"), std::fclose);
    const bool done = file && std::fwrite(text.data(), 1, text.size(), file.get()) == text.size() &&
                      std::fflush(file.get()) == 0 && fsync(fileno(file.get())) == 0;
    return done ? 0 : last_error();
}

// What runs left behind that were killed while they wrote. A younger one may be another session's, at work.
static void remove_abandoned_files(const fs::path& directory) {
    const auto long_ago = fs::file_time_type::clock::now() - std::chrono::hours(1);
    const std::string prefix = ".or";
    const std::size_t size = 1 + CFI_create_unique_filename().size();
    std::error_code error, ignored;
    for (fs::directory_iterator entry(directory / ".", error), end; !error && entry != end; entry.increment(error)) {
        const std::string name = entry->path().filename();
        const bool is_ours = name.size() == size && name.starts_with(prefix) &&
                             name.find_first_not_of("0123456789abcdef", prefix.size()) == name.npos;
        if (is_ours && entry->last_write_time(ignored) < long_ago) unlink(entry->path().c_str());
    }
}

// Without this, a power cut may take back the renaming.
static void sync_directory(const fs::path& directory) {
    const int descriptor = open(directory.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (descriptor < 0) return;
    fsync(descriptor);
    close(descriptor);
}

// The rights of single users and groups.
static bool copy_access_list(const fs::path& from, int to) {
    constexpr char name[] = "system.posix_acl_access";
    std::array<char, 1 << 12> list;
    const ssize_t size = getxattr(from.c_str(), name, list.data(), list.size());
    if (size >= 0) return fsetxattr(to, name, list.data(), size, 0) == 0;
    return errno == ENOTSUP || (errno == ENODATA && (fremovexattr(to, name) == 0 || errno == ENODATA));
}

// A new file gets the old one's owner as far as we may give it, and its group and rights. False when it can't: it has
// another name, which would keep the old contents, or it belongs to a group that is not ours.
static bool can_take_the_place_of(const fs::path& target, const struct stat& old, int file) {
    const bool same_group = fchown(file, old.st_uid, old.st_gid) == 0 || fchown(file, -1, old.st_gid) == 0;
    return old.st_nlink == 1 && same_group && copy_access_list(target, file) &&
           fchmod(file, old.st_mode & ~S_IFMT) == 0;
}

static int make_room(const fs::path& target, std::size_t size) {
    const File file(std::fopen(target.c_str(), "r+be"), std::fclose);
    if (!file) return last_error();
    const bool full = size && fallocate(fileno(file.get()), FALLOC_FL_KEEP_SIZE, 0, static_cast<off_t>(size)) != 0 &&
                      errno != EOPNOTSUPP && errno != ENOSYS;
    return full ? last_error() : 0;
}

int CFI_replace_file(const std::string& spec, std::string_view text) {
    if (!is_allowed(spec)) return file_errors + EINVAL;
    std::error_code error;
    fs::path target = CFI_ask_path(spec);
    if (fs::is_symlink(target, error)) {
        target = fs::canonical(target, error);
        if (error) return status(error);
    }
    struct stat old {};
    const bool exists = stat(target.c_str(), &old) == 0;
    if (exists && access(target.c_str(), W_OK) != 0) return last_error();  // a protected file stays

    remove_abandoned_files(target.parent_path());
    const fs::path beside = (target.parent_path() / ".") += CFI_create_unique_filename();
    constexpr mode_t only_ours = 0600, as_usual = 0666;  // nobody may read what they could not read before
    const int file = open(beside.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, exists ? only_ours : as_usual);
    const bool in_place = file >= 0 && exists && !can_take_the_place_of(target, old, file);
    int failed = write_to_disk(file, text);
    if (!failed && in_place) failed = make_room(target, text.size());
    if (!failed) {
        fs::rename(beside, in_place ? waiting_for(target) : target, error);
        failed = status(error);
    }
    if (failed) {
        fs::remove(beside, error);
        return failed;
    }
    if (!in_place) unlink(waiting_for(target).c_str());  // older contents, which someone else could not finish writing
    sync_directory(target.parent_path() / ".");
    return in_place ? finish_writing(target) : 0;
}

std::ifstream CFI_open_file(const std::string& spec) { return std::ifstream(CFI_ask_path(spec), std::ios::binary); }
bool CFI_read_line(std::istream& file, std::string* line) {
    if (!std::getline(file, *line)) return false;
    if (line->ends_with('\r')) line->pop_back();
    return true;
}
