// Roles. A role is a file that says which commands the menu bar offers, and how the role itself is shown. Functions
// that read or write one raise their errors.
#pragma once
#include <functional>
#include <string>

struct AMX_workspace_properties_s {
    std::string key{}, title{}, bitmap{}, description{}, category{};
    bool localised = false;  // the role's message catalogue has the texts, under its key
    bool operator==(const AMX_workspace_properties_s&) const = default;
};
AMX_workspace_properties_s AMX_ask_workspace_properties(const std::string& file);  // empty when it can't be read
void AMX_need_workspace(const std::string& file);                                  // raises why it can't be read

void AMX_load_workspace(const std::string& file);     // the next sessions start with it, too
void AMX_forget_workspace(const std::string& file);   // it is gone: where it was in force, the default role is again
bool AMX_has_session_menus(const std::string& file);  // it offers what the menu bar offers now
void AMX_update_workspace(const std::string& file);   // with that
bool AMX_edit_workspace(const std::string& file);     // asks the user; false: nothing has changed
// Of what the menu bar offers now. Without a file, the user is asked for one. Answers the file; empty: none was made.
std::string AMX_create_new_workspace(const std::string& file = "", const std::string& title = "");
void AMX_set_workspace_callback(std::function<void(const std::string& file)> saved);

void AMX_load_last_workspace();  // of the session before, else the default role

// ---- The session ----
struct AMX_session_s {
    bool has_roles = true;
    bool customising = false;  // the user is putting roles together
    std::string bundle{};      // of applications, whose roles lie in folders of their own; empty: none
};
AMX_session_s& AMX_session();
inline bool AMX_ask_roles_availability() { return AMX_session().has_roles; }
inline bool AMX_ask_customize_mode() { return AMX_session().customising; }
inline const std::string& AMX_ask_current_bundle_name() { return AMX_session().bundle; }
std::string AMX_ask_default_role();      // a file; empty: none
std::string AMX_ask_user_profile_dir();  // empty: there is none
