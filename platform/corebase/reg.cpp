#include "corebase/reg.h"

#include <fcntl.h>
#include <unistd.h>

#include <functional>
#include <map>
#include <optional>
#include <stdexcept>
#include <utility>
#include <variant>

#include "corebase/cfi.h"
#include "corebase/cfi_turn.h"
#include "corebase/error.h"
#include "corebase/error_texts.h"
#include "corebase/l10n.h"
#include "corebase/sys.h"

using QDS::UString;
using std::string_view;

// ---- The file: a line for each value, with its key, name and kind between tabs ----
constexpr string_view title = "Orvane settings ", version = "1", last_line = "end";

constexpr int too_new = 580220;
static const ERROR_texts texts{{too_new, "A newer version of Orvane has written them."}};

static std::string escape(string_view text) {
    std::string result;
    for (const unsigned char byte : text)
        if (byte < ' ' || byte == '%')
            result += UString::format("%%%02x", byte).to_locale();
        else
            result += static_cast<char>(byte);
    return result;
}
static std::string unescape(string_view text) {
    std::string result;
    for (std::size_t at = 0; at < text.size(); ++at)
        if (text[at] == '%')
            result += static_cast<char>(std::stoi(std::string(text.substr(at + 1, 2)), nullptr, 16)), at += 2;
        else
            result += text[at];
    return result;
}
static string_view take_until(char end, string_view& text) {
    const std::size_t size = text.find(end);
    if (size == string_view::npos) throw std::runtime_error("cut short");
    const string_view taken = text.substr(0, size);
    text.remove_prefix(size + 1);
    return taken;
}

namespace {
struct Foreign {  // a value of a kind that only later versions know: it stays as it is
    std::string kind, text;
    bool operator==(const Foreign&) const = default;
};
}  // namespace
using Values =
    std::map<std::pair<std::string, std::string>, std::variant<int, std::string, Foreign>>;  // by key and name

static bool is_too_new(string_view text) {
    if (!text.starts_with(title)) return false;
    text.remove_prefix(title.size());
    const std::size_t digits = text.find_first_not_of("0123456789");
    return digits != string_view::npos && text[digits] == '\n' && text.substr(0, digits) != version;
}

static Values read_text(string_view text) {
    Values values;
    if (take_until('\n', text) != std::string(title).append(version)) throw std::runtime_error("no settings");
    for (;;) {
        string_view line = take_until('\n', text);
        if (line == last_line) return values;
        const std::string key = unescape(take_until('\t', line)), name = unescape(take_until('\t', line));
        const string_view kind = take_until('\t', line);
        if (kind == "int")
            values[{key, name}] = std::stoi(std::string(line));
        else if (kind == "text")
            values[{key, name}] = unescape(line);
        else
            values[{key, name}] = Foreign{std::string(kind), std::string(line)};
    }
}

static std::string write_text(const Values& values) {
    std::string text = std::string(title).append(version) + "\n";
    for (const auto& [place, value] : values) {
        text += escape(place.first) + "\t" + escape(place.second) + "\t";
        if (const int* number = std::get_if<int>(&value))
            text += "int\t" + std::to_string(*number) + "\n";
        else if (const auto* foreign = std::get_if<Foreign>(&value))
            text += foreign->kind + "\t" + foreign->text + "\n";
        else
            text += "text\t" + escape(std::get<std::string>(value)) + "\n";
    }
    return text.append(last_line) + "\n";
}

// ---- The hive ----
static std::string message;
static bool failure_told = false;  // since settings were last stored

std::string REG_take_message() { return std::exchange(message, ""); }

template <class... Arguments> static void tell(const char* key, const char* text, const Arguments&... arguments) {
    const std::string line = UString::format(QDS::System::L10N::Localize("reg", key, text), arguments...).to_locale();
    ERROR_lprintf("%s\n", line.c_str());
    message += (message.empty() ? "" : "\n") + line;
}
// Dialogs read and store all the time: the user hears of a failure once, and again only after a success.
static void tell_failure(const char* key, const char* text, const std::string& reason) {
    if (!std::exchange(failure_told, true)) tell(key, text, reason);
}

static std::string ask_file(const std::string& folder) { return folder.empty() ? "" : folder + "/registry"; }

namespace {
// Sessions take turns by locking the folder: the file itself is another one after each change.
class Turn {
public:
    explicit Turn(const std::string& folder)
        : m_lock(open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC)),
          m_is_mine(CFI_wait_for_lock(m_lock, ask_file(folder))) {}
    ~Turn() { close(m_lock); }
    Turn(const Turn&) = delete;
    bool is_mine() const { return m_is_mine; }  // else the user has ended the waiting

private:
    const int m_lock;
    const bool m_is_mine;
};
}  // namespace

static int set_aside(const std::string& file, const char* reason) {
    const std::string kept = file + ".damaged-" + CFI_create_unique_filename();
    ERROR_lprintf("Cannot read %s (%s)\n", file.c_str(), reason);
    if (const int failed = CFI_rename_file(file, kept)) return failed;
    tell("DamagedHive", "Your settings could not be read and start anew.\nThe old ones were kept in the file %s.",
         kept);
    return 0;
}

static int read_file(const std::string& file, Values* values) {  // throws where it is damaged
    std::string text;
    if (CFI_ask_file_exist(file) != 0) return 0;
    if (const int failed = CFI_read_file(file, &text)) return failed;
    if (is_too_new(text)) return too_new;
    *values = read_text(text);
    return 0;
}
static int read_in_turn(const Turn& turn, const std::string& file, Values* values) {
    if (!turn.is_mine()) return CFI_in_use;
    try {
        return read_file(file, values);
    } catch (const std::exception& error) { return set_aside(file, error.what()); }
}
// The file is replaced as a whole, so who only reads waits for nobody, unless it seems to be damaged.
static int read_at_once(const std::string& folder, Values* values) {
    const std::string file = ask_file(folder);
    try {
        return read_file(file, values);
    } catch (const std::exception&) { return read_in_turn(Turn(folder), file, values); }
}

using Change = std::function<void(Values&)>;
static std::optional<std::vector<Change>> collected;  // while there is a REG_one_write

static void apply_collected(Values& values) {
    if (collected)
        for (const Change& change : *collected) change(values);
}

static Values read_values() {
    const std::string folder = QDS::System::GetOrvaneUserProfileFolder(false);
    Values values;
    if (const int failed = read_at_once(folder, &values))
        tell_failure("UnreadableHive", "Your settings could not be read, and changes will not be kept.\n%s",
                     ask_file(folder) + ": " + ERROR_decode(failed));
    apply_collected(values);
    return values;
}

// What cannot be read is not overwritten either.
static int change_file(const std::string& folder, const Change& change) {
    const std::string file = ask_file(folder);
    const Turn turn(folder);
    Values values;
    if (const int failed = read_in_turn(turn, file, &values)) return failed;
    const Values before = values;
    change(values);
    if (values == before) return 0;  // dialogs store much that is the same
    if (const int failed = CFI_replace_file(file, write_text(values))) return failed;
    failure_told = false;
    return 0;
}

static int change_values(const Change& change) {
    if (collected) {
        collected->push_back(change);
        return 0;
    }
    constexpr int no_folder = 1;
    const std::string folder = QDS::System::GetOrvaneUserProfileFolder(true);
    const int failed = folder.empty() ? no_folder : change_file(folder, change);
    if (failed)
        tell_failure(
            "UnwritableHive", "Your settings could not be saved.\n%s",
            folder.empty() ? nat110("There is no folder for them.") : ask_file(folder) + ": " + ERROR_decode(failed));
    return failed;
}

REG_one_write::REG_one_write() {
    if (collected) ERROR_internal("reg", __LINE__, "one write within another");
    collected.emplace();
}
REG_one_write::~REG_one_write() { collected.reset(); }
int REG_one_write::keep() {
    const auto changes = std::exchange(collected, std::nullopt).value_or(std::vector<Change>{});
    return change_values([&](Values& values) {
        for (const Change& change : changes) change(values);
    });
}

// ---- Keys ----
static std::string expand(string_view key) {
    std::string result;
    while (!key.empty()) {
        const string_view part = key.substr(0, key.find('\\'));
        key.remove_prefix(std::min(part.size() + 1, key.size()));
        if (part == "###")
            result += "Orvane\\";
        else if (part == "@@@@")
            result += "1.0\\";
        else if (!part.empty())
            result.append(part) += '\\';
    }
    return result;
}

template <class T> static int ask(const std::string& key, const std::string& name, T* value, const T& default_value) {
    const Values values = read_values();
    const auto found = values.find({expand(key), name});
    const T* stored = found == values.end() ? nullptr : std::get_if<T>(&found->second);
    *value = stored ? *stored : default_value;
    return stored ? 0 : 1;
}

int REG_ask_int(const std::string& key, const std::string& name, int* value, int default_value) {
    return ask(key, name, value, default_value);
}
int REG_ask_string(const std::string& key, const std::string& name, std::string* value,
                   const std::string& default_value) {
    return ask(key, name, value, default_value);
}
int REG_store_int(const std::string& key, const std::string& name, int value) {
    return change_values([=](Values& values) { values[{expand(key), name}] = value; });
}
int REG_store_string(const std::string& key, const std::string& name, const std::string& value) {
    return change_values([=](Values& values) { values[{expand(key), name}] = value; });
}

int REG_delete_value(const std::string& key, const std::string& name) {
    return change_values([name, key = expand(key)](Values& values) {
        if (!name.empty())
            values.erase({key, name});
        else
            std::erase_if(values, [&](const auto& value) { return value.first.first.starts_with(key); });
    });
}

std::vector<std::string> REG_query_immediate_key_info(const std::string& spec) {
    const std::string key = expand(spec);
    std::vector<std::string> subkeys;
    for (const auto& [place, value] : read_values()) {
        if (!place.first.starts_with(key) || place.first == key) continue;
        std::string subkey = place.first.substr(key.size(), place.first.find('\\', key.size()) - key.size());
        if (subkeys.empty() || subkeys.back() != subkey) subkeys.push_back(std::move(subkey));
    }
    return subkeys;
}
