#include "corebase/batch.h"

#include <dlfcn.h>
#include <sys/stat.h>
#include <sys/wait.h>

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <cstdlib>
#include <thread>

#include "corebase/cfi.h"
#include "corebase/cfi_turn.h"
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
static std::string value_of(const std::string& name, const Words& environment) {
    for (const std::string& variable : environment)
        if (variable.starts_with(name + "=")) return variable.substr(name.size() + 1);
    const char* value = ENV_translate_variable(name.c_str());
    return value ? value : "";
}

// A value is one word, blanks and all. Nothing for what only a shell could do.
static std::optional<Words> split(const std::string& line, bool is_value, const Words& environment) {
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
            words.back() += name.empty() ? "%" : value_of(name, environment);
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

static std::optional<Line> parse(std::string text, const Words& environment) {
    if (text.size() > CFI_longest_script_line) return std::nullopt;
    const bool is_set = text.starts_with("set ");
    const std::size_t arrows = text.starts_with("cat ") ? text.find(" >> ") : npos;
    if (arrows != npos) text.replace(arrows, 4, " ");
    const auto words = split(is_set ? text.substr(4) : text, is_set, environment);
    if (!words) return std::nullopt;
    if (words->empty()) return Line{Line::nothing};
    const Words& w = *words;
    if (is_set) return w[0].find('=') == npos ? std::nullopt : std::optional(Line{Line::set, w});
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

static std::optional<std::vector<Line>> read_script(const std::string& script, const Words& environment) {
    std::ifstream file = CFI_open_file(script);
    if (!file) return std::nullopt;
    std::vector<Line> lines;
    for (std::string text; CFI_read_line(file, &text);) {
        const auto line = parse(text, environment);
        if (!line) return std::nullopt;
        lines.push_back(*line);
    }
    return lines;
}

// ---- Carrying them out ----
static bool append(const std::string& from, const std::string& to) {
    std::string text;
    return !CFI_read_file(from, &text) && std::ofstream(to, std::ios::app) << text << std::flush;
}

// "set" and "cd" hold for the script's programs, and leave this process as it is.
static bool carry_out(const std::vector<Line>& lines, const Words& environment) {
    CFI_spawn_options_s place{.directory = CFI_get_default_directory(), .environment = environment};
    const auto path = [&](const std::string& name) { return (place.directory / CFI_ask_path(name)).string(); };
    const auto run = [&](Words arguments) {
        arguments[0] = path(arguments[0]);
        int process = 0;
        return CFI_spawn(arguments, place, &process) ? -1 : CFI_spawn_wait(process);
    };
    bool good = true;
    int level = 0;
    std::string sought;  // the label that a jump leads to
    for (const auto& [form, words] : lines) {
        if (form == Line::label && words[0] == sought) sought.clear();
        if (!sought.empty()) continue;
        if (form == Line::set) place.environment.insert(place.environment.begin(), words[0]);
        if (form == Line::cd) place.directory = path(words[0]);
        if (form == Line::del) CFI_delete_file(path(words[0]));
        if (form == Line::cat) good &= append(path(words[0]), path(words[1]));
        if (form == Line::jump && level < std::atoi(words[0].c_str())) sought = words[1];
        if (form == Line::program) {
            level = run(words);
            good &= level == 0;
        }
    }
    return good;
}

bool CFI_run_script(const std::string& script) {
    const auto lines = read_script(script, {});
    return lines && carry_out(*lines, {});
}

// ---- Jobs ----
namespace {
struct Job {
    int process = 0;
    std::string result{}, log{}, former_log{};  // the last is its stamp
};
}  // namespace
static std::vector<Job> jobs;

static std::string whole_path(const std::string& file) {
    if (file.empty()) return "";
    std::error_code error;
    const std::filesystem::path path = std::filesystem::path(CFI_get_default_directory()) / CFI_ask_path(file),
                                real = weakly_canonical(path, error);
    return error ? path : real;
}

int CFI_spawn_script(const std::string& script, bool wait, const Words& environment, const CFI_job_files_s& files) {
    const auto lines = read_script(script, environment);
    if (!lines) return ENOEXEC;
    if (wait) {
        carry_out(*lines, environment);
        return 0;
    }
    Dl_info library{};
    dladdr(operators.data(), &library);
    const std::string program = std::filesystem::path(library.dli_fname).replace_filename("orvane-batch");
    Job job{.result = whole_path(files.result), .log = whole_path(files.log), .former_log = CFI_ask_stamp(files.log)};
    const int error = CFI_spawn({program, CFI_ask_path(script)}, {.environment = environment}, &job.process);
    if (!error) jobs.push_back(std::move(job));
    return error;
}

CFI_script_jobs_s CFI_ask_script_jobs(bool wait) {
    CFI_script_jobs_s told;
    std::erase_if(jobs, [&](const Job& job) {
        const std::optional<int> code = wait ? CFI_spawn_wait(job.process) : CFI_spawn_poll(job.process);
        if (!code) return false;
        const bool lacks_log = !job.log.empty() && CFI_ask_stamp(job.log) == job.former_log;
        told.ended.push_back({job.result, *code != 0, lacks_log});
        told.failed += *code != 0;
        return true;
    });
    told.running = static_cast<int>(jobs.size());
    return told;
}

static bool is_running(const Job& job) {
    siginfo_t end{};
    return waitid(P_PID, job.process, &end, WEXITED | WNOHANG | WNOWAIT) == 0 && !end.si_pid;
}

bool CFI_is_promised(const std::string& file) {
    const std::string path = whole_path(file);
    return !path.empty() && std::ranges::any_of(jobs, [&](const Job& job) {
        return (job.result == path || job.log == path) && is_running(job);
    });
}

void CFI_wait_for_promised(const std::string& file) {
    CFI_wait_while([&] { return CFI_is_promised(file); }, file);
}

void CFI_wait_for_reading(const std::string& sign) {
    constexpr std::chrono::milliseconds pause(5);
    constexpr std::chrono::seconds longest(30);
    const auto goes_on = [&] { return !CFI_ask_file_exist(sign) && !jobs.empty() && is_running(jobs.back()); };
    for (auto waited = pause; waited < longest && goes_on(); waited += pause) std::this_thread::sleep_for(pause);
}

std::string CFI_ask_stamp(const std::string& file) {
    struct stat found {};
    if (stat(CFI_ask_path(file).c_str(), &found) != 0) return "none";
    std::string stamp = std::to_string(found.st_ino);
    for (const long part : {found.st_size, found.st_mtim.tv_sec, found.st_mtim.tv_nsec})
        stamp += "." + std::to_string(part);
    return stamp;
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
