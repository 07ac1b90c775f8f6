#include "corebase/batch.h"

#include <dlfcn.h>

#include <algorithm>
#include <cerrno>
#include <cstdlib>

#include "corebase/cfi.h"
#include "corebase/env.h"
#include "corebase/spawn.h"
#include "corebase/sys.h"

using Words = std::vector<std::string>;
constexpr std::string_view operators = "&|<>^()";
constexpr auto npos = std::string::npos;

// ---- Writing lines ----
static std::optional<std::string> escape(const std::string& text, std::string_view behind_caret) {
    if (text.find_first_of("\"\r\n") != npos) return std::nullopt;
    std::string escaped;
    for (const char letter : text) {
        if (letter == '%') escaped += '%';
        if (behind_caret.find(letter) != npos) escaped += '^';
        escaped += letter;
    }
    return escaped;
}

std::optional<std::string> CFI_script_word(const std::string& text, bool always_quoted) {
    const auto word = escape(text, "");
    const bool plain = !text.empty() && text.find_first_of(std::string(operators) + " \t,;=") == npos;
    return !word || (plain && !always_quoted) ? word : '"' + *word + '"';
}
std::optional<std::string> CFI_script_value(const std::string& text) { return escape(text, operators); }

// ---- Reading them ----
// A value is one word, blanks and all. Nothing for what only a shell could do.
static std::optional<Words> split(const std::string& line, bool is_value) {
    Words words;
    bool quoted = false, in_word = false;
    for (std::size_t at = 0; at < line.size(); ++at) {
        const char letter = line[at];
        if (letter == ' ' && !quoted && !is_value) {
            in_word = false;
            continue;
        }
        if (!in_word) words.emplace_back();
        in_word = true;
        if (letter == '"') {
            quoted = !quoted;
        } else if (letter == '%') {
            const std::size_t end = line.find('%', at + 1);
            if (end == npos) return std::nullopt;
            const std::string name = line.substr(at + 1, end - at - 1);
            const char* value = name.empty() ? "%" : ENV_translate_variable(name.c_str());
            words.back() += value ? value : "";
            at = end;
        } else if (letter == '^' && is_value && at + 1 < line.size()) {
            words.back() += line[++at];
        } else if (!quoted && operators.find(letter) != npos) {
            return std::nullopt;
        } else {
            words.back() += letter;
        }
    }
    if (quoted) return std::nullopt;
    return words;
}

namespace {
struct Line {
    enum Form { nothing, set, cd, del, cat, label, jump, program } form;
    Words words{};
};
}  // namespace

static std::optional<Line> parse(std::string text) {
    if (text.size() > CFI_longest_script_line) return std::nullopt;
    const bool is_set = text.starts_with("set ");
    const std::size_t arrows = text.starts_with("cat ") ? text.find(" >> ") : npos;
    if (arrows != npos) text.replace(arrows, 4, " ");
    const auto words = split(is_set ? text.substr(4) : text, is_set);
    if (!words) return std::nullopt;
    if (words->empty()) return Line{Line::nothing};
    const Words& w = *words;
    if (is_set) {
        const std::size_t sign = w[0].find('=');
        if (sign == npos) return std::nullopt;
        return Line{Line::set, {w[0].substr(0, sign), w[0].substr(sign + 1)}};
    }
    if (w[0] == "@echo") return Line{Line::nothing};
    if (w[0] == "cd" && w.size() == 2) return Line{Line::cd, {w[1]}};
    if (w[0] == "del" && w.size() == 2) return Line{Line::del, {w[1]}};
    if (arrows != npos && w.size() == 3) return Line{Line::cat, {w[1], w[2]}};
    if (text.starts_with(':') && w.size() == 1) return Line{Line::label, {w[0].substr(1)}};
    if (text.starts_with("if NOT ERRORLEVEL ") && w.size() == 6 && w[4] == "goto")
        return Line{Line::jump, {w[3], w[5]}};
    if (w[0].find_first_of("/\\") != npos) return Line{Line::program, w};
    return std::nullopt;
}

// ---- Carrying them out ----
static int run_program(Words arguments) {
    arguments[0] = CFI_ask_path(arguments[0]);
    int process = 0;
    return CFI_spawn(arguments, {}, &process) ? -1 : CFI_spawn_wait(process);
}

static bool append(const std::string& from, const std::string& to) {
    std::string text;
    return !CFI_read_file(from, &text) && std::ofstream(CFI_ask_path(to), std::ios::app) << text << std::flush;
}

bool CFI_run_script(const std::string& script) {
    std::ifstream file = CFI_open_file(script);
    if (!file) return false;
    std::vector<Line> lines;
    for (std::string text; CFI_read_line(file, &text);) {
        const auto line = parse(text);
        if (!line) return false;
        lines.push_back(*line);
    }
    bool good = true;
    int level = 0;
    std::string sought;  // the label that a jump leads to
    for (const auto& [form, words] : lines) {
        if (form == Line::label && words[0] == sought) sought.clear();
        if (!sought.empty()) continue;
        if (form == Line::set) ENV_set_variable(words[0].c_str(), words[1].empty() ? nullptr : words[1].c_str());
        if (form == Line::del) CFI_delete_file(words[0]);
        if (form == Line::cat) good &= append(words[0], words[1]);
        if (form == Line::jump && level < std::atoi(words[0].c_str())) sought = words[1];
        if (form == Line::cd) {
            std::error_code error;
            std::filesystem::current_path(CFI_ask_path(words[0]), error);
            good &= !error;
        }
        if (form == Line::program) {
            level = run_program(words);
            good &= level == 0;
        }
    }
    return good;
}

// ---- Jobs ----
static std::vector<int> jobs;

int CFI_spawn_script(const std::string& script, bool wait, const Words& environment) {
    Dl_info library{};
    dladdr(operators.data(), &library);
    const std::string program = std::filesystem::path(library.dli_fname).replace_filename("orvane-batch");
    int process = 0;
    if (const int error = CFI_spawn({program, CFI_ask_path(script)},
                                    {.directory = CFI_get_default_directory(), .environment = environment}, &process))
        return error;
    if (wait)
        CFI_spawn_wait(process);
    else
        jobs.push_back(process);
    return 0;
}

CFI_script_jobs_s CFI_ask_script_jobs(bool wait) {
    int failed = 0;
    std::erase_if(jobs, [&](int process) {
        const std::optional<int> code = wait ? CFI_spawn_wait(process) : CFI_spawn_poll(process);
        failed += code.value_or(0) != 0;
        return code.has_value();
    });
    return {static_cast<int>(jobs.size()), failed};
}

std::string QDS::System::SearchServices::LocateConfigFile(const std::string& name) {
    const std::string file = CFI_append_delimiter(SYS_ask_kit_directory()) + name;
    return CFI_ask_file_exist(file) ? "" : file;
}

Words& ARG_get_argv() {
    static Words arguments = [] {
        Words words;
        std::ifstream file("/proc/self/cmdline");
        for (std::string word; std::getline(file, word, '\0');) words.push_back(word);
        return words;
    }();
    return arguments;
}
