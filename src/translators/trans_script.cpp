// Writing a translator's batch script, and starting it.
#include <cstring>

#include "corebase/batch.h"
#include "corebase/cfi.h"
#include "corebase/env.h"
#include "corebase/error.h"
#include "corebase/scope.h"
#include "prefstore/pman.h"
#include "qdutilsint/data_management/login.h"
#include "src/translators/translators.h"
#include "vaultlink/login.h"
#include "vaultlink/qdmgr.h"

using namespace QDS::Trans;

// ---- Lines ----
Line& Line::add(const std::optional<std::string>& piece) {
    if (m_text && piece)
        *m_text += *piece;
    else
        m_text.reset();
    return *this;
}
Line& Line::text(const std::string& own) { return add(own); }
Line& Line::word(const std::string& outside) { return add(CFI_script_word(outside)); }
Line& Line::quoted(const std::string& outside) { return add(CFI_script_word(outside, true)); }

Line QDS::Trans::translator_line(Line line, int kind, const Files& files) {
    const std::string gap = kind == TRANS_iges || kind == TRANS_c4x ? "  " : " ";
    line.text(gap).quoted(files.input).text(gap + "o=").quoted(files.output);
    if (!files.settings.empty()) line.text(gap + "d=").quoted(files.settings);
    if (!files.log.empty()) line.text(gap + "l=").quoted(files.log);
    return line;
}

// ---- The environment ----
using Script = std::vector<std::optional<std::string>>;

static bool TransWriteScriptFile_set_line(const std::string& name, const char* value, Script& script) {
    if (!value) value = ENV_translate_variable(name.c_str());
    if (!value) return false;
    const auto escaped = CFI_script_value(value);
    script.push_back(escaped ? std::optional("set " + name + "=" + *escaped) : std::nullopt);
    return true;
}

static std::string ask_web_address() {
    constexpr std::string_view option = "-http_url=";
    const Lines& arguments = ARG_get_argv();
    for (std::size_t i = arguments.size(); i-- > 1;)
        if (arguments[i].starts_with(option)) return arguments[i].substr(option.size());
    if (const char* address = ENV_translate_variable("QDII_QDMGR_HTTP_URL")) return address;
    std::string server, application;
    ERROR_catch(source, [&] {
        server = PMAN_ask_string("QDMGR_WebServer");
        application = PMAN_ask_string("QDMGR_WebServerAppName");
        return 0;
    });
    return server.empty() || application.empty() ? "" : server + "/" + application + "/aiws/aiwebservice";
}

static void set_managed_variables(bool data_manager, Script& script) {
    const auto set = [&](const char* name, const char* value = nullptr) {
        return TransWriteScriptFile_set_line(name, value, script);
    };
    set("QDII_QDMGR_EXTERNAL_COMMS_LIB");
    if (QDMGR_ask_four_tier_mode()) {
        if (const std::string address = ask_web_address(); !address.empty())
            set("QDII_QDMGR_HTTP_URL", address.c_str());
        set("QDII_QDMGR_COMMUNICATION");
        set("QDII_QDMGR_FMS_PARTIAL_FILE", "DISABLED");
    } else {
        const bool newer = QDMGR_ask_wx_is_wexaized();
        const char *root = newer ? "WX_ROOT" : "DOXA_ROOT", *data = newer ? "WX_DATA" : "DOXA_DATA";
        const bool has_root = set(root);
        if (!set(data) && has_root) set(data, (variable(root) + (newer ? "\\wxdata" : "\\doxadata")).c_str());
    }
    if (data_manager) set("XLATOR_USE_QDMANAGER", "YES");
}

// The password stands in no script and on no command line, which everybody can read: only in the environment of both.
static const std::string password_variable = "QDII_XLATOR_PASSWORD";
static struct { std::string script, password; } login;

// False when the user gives up.
static bool add_login(std::optional<std::string>& command, const std::string& script) {
    char user[UI_QDMGR_login_size], password[UI_QDMGR_login_size], group[UI_QDMGR_login_size];
    const QDS::AtEnd wiped([&] { explicit_bzero(password, sizeof password); });
    bool login_handled = false, auto_login = false;
    if (UI_QDMGR_login_dialog(&login_handled, &auto_login, user, password, group) != MT_OK) return false;
    const auto word = [](const std::string& text) { return text.empty() ? text : CFI_script_word(text); };
    if (word(user) && word(group)) {
        login = {script, password};
        *command += " " + QDMGR_cmdline_switches(*word(user), "", *word(group));
    } else {
        command.reset();
    }
    return true;
}

// ---- Writing ----
static std::string load_options_text(std::string_view directories) {
    std::string text = "LoadOptions_SearchPaths: ";
    for (const char letter : directories) text.append(letter == '\\' ? 2 : 1, letter);
    return text + "\nLoadOptions_LoadOption: load_from_search_dirs\n";
}

static bool write(const Script& script, const std::string& file) {
    std::string text;
    for (const auto& line : script) {
        if (!line || line->size() > CFI_longest_script_line || line->find_first_of("\r\n") != std::string::npos)
            return false;
        text += *line + "\n";
    }
    return !CFI_replace_file(file, text);
}

namespace {
enum class Outcome { written, cancelled, failed };
}  // namespace

static Outcome write_script_file(char** lines, int count, const char* file, bool temporary_part, bool data_manager,
                                 const char* search) {
    if (!file || !*file) return Outcome::failed;
    const std::string base = CFI_remove_extension(file), options = base + "_load.def";
    const bool has_options = temporary_part && search && *search && !is_managed();
    if (has_options && CFI_replace_file(options, load_options_text(search))) return Outcome::failed;

    Script script{"@echo off"};
    TransWriteScriptFile_set_line("QDII_BASE_DIR", nullptr, script);
    if (is_managed()) set_managed_variables(data_manager, script);
    if (has_options) TransWriteScriptFile_set_line("QDII_LOAD_OPTIONS", options.c_str(), script);
    TransWriteScriptFile_set_line("PATH", nullptr, script);
    if (is_managed()) script.push_back(Line().text("cd ").word(QDMGR_startup_directory()).get());

    const std::size_t command = script.size();
    for (int i = 0; i < count; ++i)
        if (lines[i]) script.emplace_back(lines[i]);
    if (is_managed() && command < script.size() && !add_login(script[command], file)) return Outcome::cancelled;

    const auto remove = [&](const std::string& what) { script.push_back(Line().text("del ").word(what).get()); };
    script.emplace_back("@echo \"***** Translator processing complete. *****\"");
    if (data_manager) script.emplace_back("set XLATOR_USE_QDMANAGER=");
    if (temporary_part) remove(base + ".prt");
    if (has_options) remove(options);
    remove(file);
    if (write(script, file)) return Outcome::written;
    if (has_options) CFI_delete_file(options);
    login = {};
    return Outcome::failed;
}

bool TransWriteScriptFile(char** lines, int count, const char* file, bool temporary_part, bool data_manager,
                          const char* search) {
    return write_script_file(lines, count, file, temporary_part, data_manager, search) == Outcome::written;
}

static int spawn(const char* script, bool wait, const CFI_job_files_s& files) {
    Lines environment;
    if (login.script == script && !login.password.empty())
        environment.push_back(password_variable + "=" + login.password);
    login = {};
    if (const int error = CFI_spawn_script(script, wait, environment, files))
        ERROR_internal(source, __LINE__, "CFI_SPAWN failed %d\n", -error);
    return 0;
}
int TransSpawnScriptFile(const char* script, bool wait) { return spawn(script, wait, {}); }

// ---- For the dialogs ----
std::string QDS::Trans::script_base(const std::string& unique) {
    const std::string directory = variable("QDII_TMP_DIR");
    return directory.empty() ? "" : directory + "\\" + unique;
}

bool QDS::Trans::write_script(const std::vector<Line>& lines, const std::string& base, bool temporary_part,
                              bool data_manager, const std::string& search) {
    std::vector<char*> texts;
    for (const Line& line : lines)
        if (line.get()) texts.push_back(const_cast<char*>(line.get()->c_str()));
    const bool safe = texts.size() == lines.size();
    const Outcome outcome = safe && !base.empty()
                                ? write_script_file(texts.data(), texts.size(), (base + ".cmd").c_str(), temporary_part,
                                                    data_manager, search.c_str())
                                : Outcome::failed;
    if (outcome == Outcome::written) return true;
    delete_script(base);
    if (outcome == Outcome::cancelled) return false;
    Lines message{"Cannot open script file."};
    if (!safe) message.push_back("A name holds a double quote or a line break.");
    show_error("Script File", message);
    return false;
}

bool QDS::Trans::start_script(const std::string& base, bool wait, const Files& files) {
    if (!ERROR_catch(source, [&] { return spawn((base + ".cmd").c_str(), wait, {files.output, files.log}); }))
        return true;
    delete_script(base);
    show_error("##01Translation", {"Failed to spawn translation."});
    return false;
}

void QDS::Trans::delete_script(const std::string& base) {
    login = {};
    if (base.empty()) return;
    for (const char* ending : {".cmd", ".prt", "_load.def"}) CFI_delete_file(base + ending);
}
