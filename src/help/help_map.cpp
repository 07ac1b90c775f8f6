// Map files. Each line says what is shown for a context:
//   DLOG_MEASURE = HTML ${QDII_HELP_DIR}/measure.html
#include <algorithm>
#include <list>
#include <map>
#include <sstream>

#include "corebase/cfi.h"
#include "corebase/env.h"
#include "corebase/session_file.h"
#include "corebase/sys.h"
#include "qdutilsint/help/help.h"
#include "src/help/help_internal.h"
#include "widgetry/windows/desktop.h"

using namespace QDS::Help;

namespace {

// Reads map files and finds the entry for a context. Loading tries the name as given, then the
// places find_file knows, and sends each line through add_line and parse into a new map at the
// front of the list. find_entry asks the map of the last hit first and then goes from the newest
// to the oldest. The last hit is a pointer into the list, so unloading has to clear it before its
// map goes.
struct Map {
    std::string name;
    std::map<std::string, Entry> entries{};  // by context
};
// A list keeps its elements in place when others come and go, which last_hit depends on. In a
// vector, loading another map could leave that pointer dangling.
std::list<Map> maps;  // the newest first
const Map* last_hit = nullptr;

// ---- Reading ----
struct Line {
    std::string context, method, value;
    int open_braces = 0;
};

// Walks the line once, moving from context to method to value. "DLOG = HTML ${DIR}/a.html" gives
// the context "DLOG", the method "HTML" and the value "${DIR}/a.html". Blanks in the context are
// dropped, and blanks before the method don't end it.
Line parse(const std::string& text) {
    enum { in_context, in_method, after_method, in_value } place = in_context;
    Line line;
    for (const char letter : text) {
        line.open_braces += (letter == '{') - (letter == '}');
        if (letter == ' ') {
            if (place == in_method && !line.method.empty()) place = after_method;
            // A run of blanks in the value shrinks to one, and blanks inside braces vanish: "${MY
            // DIR}/a  b" becomes "${MYDIR}/a b".
            if (place == in_value && line.open_braces <= 0 && !line.value.ends_with(' ')) line.value += ' ';
        } else if (place == in_context && letter == '=') {
            place = in_method;
        } else if (place == in_context) {
            line.context += letter;
        } else if (place == in_method ||
                   (place == after_method && std::string_view("#={}").find(letter) != text.npos)) {
            // After the blank that follows the method, the signs #={} still join the method; the
            // value starts at the first other letter.
            line.method += letter;
        } else {
            place = in_value;
            line.value += letter;
        }
    }
    // Runs were already cut to one blank, so removing one is enough.
    if (line.value.ends_with(' ')) line.value.pop_back();
    return line;
}

Method method_of(const QDS::UString& keyword) {
    static constexpr std::pair<const char*, Method> methods[] = {
        {"MSHTMLHELP", Method::html_help},     {"WORLDVIEW", Method::viewer}, {"HTML", Method::html},
        {"ORVANEHTML", Method::embedded_html}, {"TEXT", Method::text},        {"INLINE", Method::inline_text}};
    for (const auto& [name, method] : methods)
        if (keyword.equal_i(name)) return method;
    // An unknown keyword doesn't reject the line; the entry is kept and the error comes when it is
    // to be shown.
    return Method::unknown;
}

// The unsigned parameter matters: where char is signed, the byte 0xe9 would be -23 and would not
// count as beyond ASCII.
bool is_beyond_ascii(unsigned char letter) { return letter > '\x7f'; }
bool counts_as_blank(unsigned char letter) { return letter < ' ' || is_beyond_ascii(letter); }

void add_line(Map& map, std::string text) {
    // Tabs and carriage returns become blanks too, so parse has just one kind of blank to deal
    // with.
    std::ranges::replace_if(text, counts_as_blank, ' ');
    // On a line of blanks nothing is found and the whole text is erased; the empty context then
    // drops it below.
    text.erase(0, text.find_first_not_of(' '));
    if (text.starts_with('#')) return;
    const Line line = parse(text);
    if (line.open_braces != 0) return trace("HELP_load_map_file: UNMATCHED {} %s\n", text);
    if (line.context.empty() || line.value.empty()) return;
    // If a file names a context twice, the first line wins, because try_emplace leaves an existing
    // entry alone.
    map.entries.try_emplace(line.context, Entry{method_of(line.method), line.value});
}

Map read_map(const std::string& name, const std::string& path, const std::string& contents) {
    constexpr std::size_t longest_line = 1023;
    // The map keeps the name it was asked for, not the path it was found under, since loading and
    // unloading compare by that name.
    Map map{name};
    std::istringstream lines(contents);
    int number = 0;
    for (std::string text; CFI_read_line(lines, &text);) {
        // Skipped lines are counted as well, so the number in the message matches the file.
        ++number;
        if (text.size() > longest_line) {
            ERROR_lprintf("Line %d of help context file %s is too long, and was skipped\n", number, path.c_str());
            continue;
        }
        if (ERROR_ask_checking_level() >= 1 && std::ranges::any_of(text, is_beyond_ascii)) {
            ERROR_lprintf("%s\n", text.c_str());
            ERROR_assertion_failed("help", __LINE__, "The non-ascii text above found in file %s %s\n", name.c_str(),
                                   path.c_str());
        }
        add_line(map, text);
    }
    return map;
}

// ---- Finding ----
// The path of the copy, which lasts until the next download; empty when it fails.
std::string download(std::string address) {
    std::ranges::replace(address, '\\', '/');
    trace("HELP_load_map_file: Loading remote file %s\n", address);
    if (CFI_ask_temporary_directory().empty())
        ERROR_internal("help", __LINE__, "Failed to find temporary directory definition");
    static std::string file;
    if (file.empty()) file = CFI_create_session_file("help", ".map");
    // All downloads share one file, so it is emptied before it is used again. If that fails,
    // nothing is fetched and -1 serves as the error.
    const bool opened = !file.empty() && CFI_replace_file(file, "") == 0;
    if (!opened) ERROR_lprintf("Error downloading from file %s\n", address.c_str());
    const int error = opened ? DESKTOP_ask_port().Download(address, file) : -1;
    if (error) ERROR_lprintf("Error %d downloading from file %s\n", error, address.c_str());
    return error ? "" : file;
}

std::string find_in(const std::string& place, const std::string& simple_name) {
    if (place.starts_with("http://") || place.starts_with("https://")) return download(place + "/" + simple_name);
    const std::string path = CFI_merge_filespec(place, simple_name);
    if (path.empty()) ERROR_lprintf("QDII_CSHELP_MAPS was set, but was invalid.\n");
    return path;
}

// The place from the variable is tried with the simple name, then the kit directory with the full
// name, and at last the name itself. An empty path leads to the next choice; whether a file can be
// read there is found out by open_map.
std::string find_file(const std::string& name) {
    std::string path;
    if (const char* place = ENV_translate_variable("QDII_CSHELP_MAPS"))
        path = find_in(place, CFI_split_filespec(name).name);
    if (path.empty()) path = CFI_merge_filespec(SYS_ask_kit_directory(), name);
    return path.empty() ? name : path;
}

std::optional<Map> open_map(const std::string& name) {
    std::string contents;
    // A name that can be read as it stands wins over the variable and the kit directory.
    if (CFI_read_file(name, &contents) == 0) return read_map(name, name, contents);
    const std::string path = find_file(name);
    trace("HELP_load_map_file: Loading %s from %s\n", name, path);
    if (CFI_read_file(path, &contents) == 0) return read_map(name, path, contents);
    ERROR_lprintf("Failed to load help context file %s as %s\n", name.c_str(), path.c_str());
    return std::nullopt;
}

}  // namespace

int HELP_kq_load_map_file(const char* file) {
    if (!ERROR_check(file, "help", "file != NULL")) return 0;
    // The variable can switch tracing on but not off, so its absence leaves an earlier setting
    // alone.
    if (ENV_translate_variable("QDII_HELP_DEBUG")) traced = true;
    // The name is compared exactly as given. A second load answers success, but neither reads the
    // file again nor moves the map to the front.
    if (std::ranges::find(maps, file, &Map::name) != maps.end()) {
        trace("HELP_load_map_file: ALREADY LOADED %s\n", file);
        return 1;
    }
    auto map = open_map(file);
    if (!map) {
        trace("HELP_load_map_file: UNABLE TO OPEN %s\n", file);
        return 0;
    }
    maps.push_front(std::move(*map));
    return 1;
}

int HELP_kq_unload_map_file(const char* file) {
    if (!ERROR_check(file, "help", "file != NULL")) return 0;
    const auto map = std::ranges::find(maps, file, &Map::name);
    if (map == maps.end()) {
        trace("HELP_load_map_file: MAP FILE NOT LOADED %s\n", file);
        return 0;
    }
    trace("HELP_load_map_file: Unloading %s\n", file);
    // This has to come before the erase, which would leave last_hit pointing at a destroyed map.
    if (last_hit == &*map) last_hit = nullptr;
    maps.erase(map);
    return 1;
}

void HELP_load_map_file(const char* file) { HELP_kq_load_map_file(file); }
void HELP_unload_map_file(const char* file) { HELP_kq_unload_map_file(file); }

std::optional<Entry> QDS::Help::find_entry(const std::string& context) {
    trace("HELP_display_context: Looking for context %s\n", context);
    const auto has_it = [&](const Map& map) { return map.entries.contains(context); };
    if (!last_hit || !has_it(*last_hit)) {
        const auto map = std::ranges::find_if(maps, has_it);
        if (map == maps.end()) return std::nullopt;
        last_hit = &*map;
    }
    // One of the two tests above has found the context in this map, so at() can't fail. The caller
    // gets a copy, which outlives an unloading of the map.
    return last_hit->entries.at(context);
}
