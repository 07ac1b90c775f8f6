/*
 * Turns the names by which a wizard refers to files and pages into ones that can be opened, and
 * answers smaller questions about folders and environments. A name loses its anchor first; a
 * relative one is then looked up in the vault, if that is active, and in the base folders, while
 * web and "file:" addresses are only rewritten. What the lookup finds replaces the name, and the
 * anchor goes back on at the end. The wizards' folder is the one thing remembered here between
 * calls.
 */
#include "qdutilsint/wizard/fwbd_utils.h"

#include <algorithm>
#include <cstdio>
#include <optional>
#include <string>

#include "corebase/cfi.h"
#include "corebase/env.h"
#include "corebase/sm.h"
#include "corebase/text.h"
#include "rulebase/class_folders.h"
#include "vaultlink/qdmgr.h"

// ---- The folder of the wizards ----
static std::optional<std::string> wizard_folder;
// The pointer may lead into the stored string, so it must not be used after the folder has been
// set again.
const char* FWBD_UTILS_ask_fwbd_dir_path() {
    return wizard_folder ? wizard_folder->c_str() : ENV_translate_variable("QDII_FWBD_PATH");
}
void FWBD_UTILS_set_fwbd_dir_path(const char* folder) {
    // Null removes the folder, and the environment variable counts again; an empty string is kept
    // as a folder and hides the variable.
    wizard_folder = folder ? std::optional<std::string>(folder) : std::nullopt;
}

// ---- What a wizard refers to ----
static bool begins(const std::string& name, std::string_view with) {  // in any letter case
    // A name shorter than the prefix is compared whole and so is unequal; substr needs no check of
    // the length.
    return QDS::UString(name.substr(0, with.size())).equal_i(std::string(with));
}
static bool is_web_address(const std::string& name) { return begins(name, "http:") || begins(name, "ftp:"); }
// Three characters are needed, so "C:" alone is no drive but "C:\a" is.
static bool has_drive(std::string_view name) { return name.size() >= 3 && name[1] == ':'; }
static bool is_relative(const std::string& name) {
    return !is_web_address(name) && !begins(name, "file:") && !name.starts_with("\\\\") && !has_drive(name) &&
           !(name.size() >= 2 && name[0] == '/');
}

// The base may be several folders, with ";" between; the name is looked up in each, and brings in none of its own.
static std::string find_in_folders(std::string folders, const std::string& name) {
    // Where merging the name with no folder leaves nothing, the answer is empty before a folder is
    // tried.
    if (CFI_merge_filespec("", name).empty()) return "";
    // The added ";" lets each round find an end and cut one folder off: "a;;b" becomes "a;;b;" and
    // gives "a", an empty part that is skipped, and "b". Without it the last find would fail, npos
    // + 1 would be 0, and the loop would not end.
    for (folders += ';'; !folders.empty(); folders.erase(0, folders.find(';') + 1)) {
        const std::string folder = folders.substr(0, folders.find(';'));
        if (folder.empty()) continue;
        // Zero means that the file exists. The first folder that has it wins, so the order of the
        // folders matters.
        if (std::string file = CFI_merge_filespec(folder, name); CFI_ask_file_exist(file) == 0) return file;
    }
    return "";
}

static std::string take_off_scheme(const std::string& address) {
    std::size_t scheme = address.find("file:");
    if (scheme == std::string::npos) scheme = address.find("FILE:");
    if (scheme == std::string::npos) return address;
    // The size of the literal counts its closing null, hence the - 1.
    const std::size_t slashes = scheme + std::size("file:") - 1;
    // If only slashes follow the scheme, the search gives npos; the minimum makes that the end of
    // the string and the path empty.
    const std::string path = address.substr(std::min(address.find_first_not_of("/\\", slashes), address.size()));
    const bool from_root = address.size() - path.size() > slashes && !has_drive(path);
    return from_root ? "/" + path : path;
}

static std::string find_relative(const char* base_folder, const std::string& name) {
    if (VAULT_service().active) {
        const std::string part = QDMGR_decode_cli_part_file(name);
        // An empty answer, or the name itself, counts as not found in the vault, and the folders
        // have their turn.
        if (!part.empty() && part != name) return part;
    }
    return base_folder ? find_in_folders(base_folder, name) : "";
}

static bool resolve(const char* base_folder, std::string& name) {
    // A relative name that is found nowhere falls through to the end and is tested as it stands.
    if (const std::string file = is_relative(name) ? find_relative(base_folder, name) : ""; !file.empty()) {
        name = file;
        return true;
    }
    // A web address counts as found without being looked for.
    if (is_web_address(name)) {
        const char own = CFI_append_delimiter().front(), other = own == '\\' ? '/' : '\\';
        std::ranges::replace(name, other, own);
        return true;
    }
    if (begins(name, "file:")) name = take_off_scheme(name);
    return CFI_ask_file_exist(name) == 0;
}

// For "a.htm#top" only "a.htm" is resolved, and "#top" is put back behind the result. The text is
// handed over even when the answer is false, and resolved may be null if only the answer matters.
bool FWBD_UTILS_resolve_filename(const char* base_folder, const char* name, char** resolved) {
    if (resolved) *resolved = nullptr;
    if (!name) return false;
    const std::string reference = name;
    const std::size_t end = std::min(reference.find('#'), reference.size());  // an anchor stays behind the name
    std::string file = reference.substr(0, end);
    const bool found = resolve(base_folder, file);
    if (resolved) *resolved = SM_string_copy((file + reference.substr(end)).c_str());
    return found;
}

// ---- Environments ----
void FWBD_UTILS_ask_scen_env_from_wiz_env_string(const char* wizard_environment, char* display_name, char* solver,
                                                 char* analysis_type, char* solution_type) {
    static constexpr struct Environment {
        std::string_view of_wizard;
        const char *display_name, *solution_type;
    } environments[] = {
        {"StructuresBasicEnvironment", "Orvane NASTRAN - Structural", "SOL 101 SCS"},
        {"OrvaneNastranEnvironment", "Orvane NASTRAN - Structural", "SOL 101 SCS"},
        {"MSCNastranEnvironment", "MSC NASTRAN - Structural", "SOL 101 SCS"},
        {"AnsysEnvironment", "ANSYS - Structural", "ANTYPE,STATIC"},
        {"AbaqusEnvironment", "ABAQUS - Structural", "General Analysis"},
        {"WizardStrengthEnvironment", "Orvane NASTRAN DESIGN - Strength Wizard", "SOL 101"},
        {"WizardStressEnvironment", "Orvane NASTRAN DESIGN - Structural", "SOL 101 SCS"},
        {"WizardModalEnvironment", "Orvane NASTRAN DESIGN - Structural", "SOL 103"},
    };
    // Null is looked up as "", which no row has, so it ends like an unknown environment: three
    // empty texts, and blanks for the type of analysis.
    const auto* found =
        std::ranges::find(environments, wizard_environment ? wizard_environment : "", &Environment::of_wizard);
    const Environment environment = found == std::end(environments) ? Environment{"", "", ""} : *found;

    const std::string name = environment.display_name;  // "solver - type of analysis"
    const std::size_t dash = name.rfind('-');
    const bool has_dash = dash != std::string::npos;
    const auto hand_over = [](char* buffer, const std::string& text) {
        // Each buffer must have room for 80 characters with the closing null; longer text is cut.
        // Null skips that answer.
        if (buffer) std::snprintf(buffer, 80, "%s", text.c_str());
    };
    hand_over(display_name, name);
    // The blanks on both sides of the dash are left out: in "ANSYS - Structural" the dash is at 6,
    // so the solver is the first 5 characters and the type begins at 8.
    hand_over(solver, has_dash ? name.substr(0, dash - 1) : name);
    hand_over(analysis_type, has_dash ? name.substr(dash + 2) : "      ");
    hand_over(solution_type, environment.solution_type);
}

// ---- Classes of rules ----
int FWBD_UTILS_add_tmp_jq_search_dir(const char* folder) {
    std::vector<std::string> folders = KBL_ask_user_class_dir();
    // A folder already in the list is not added twice, and that counts as success. The comparison
    // is of the exact text, and folder must not be null.
    if (std::ranges::find(folders, folder) != folders.end()) return 0;
    folders.emplace_back(folder);
    return KBL_set_user_class_dir(std::move(folders));
}
