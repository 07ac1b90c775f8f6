// What the user does with roles: makes, edits, saves and deletes them.
#include "corebase/cfi.h"
#include "corebase/cfi_directory.h"
#include "corebase/l10n.h"
#include "corebase/raise_if.h"
#include "qdutilsint/palettes/palette_menu.h"
#include "src/palettes/file_names.h"
#include "src/palettes/roles.h"
#include "src/palettes/subnode.h"
#include "src/palettes/unique_names.h"
#include "widgetry/dialogs/mt_filebox.h"
#include "widgetry/dialogs/question.h"

using namespace pvtbl_qdxml;
using Menu = UICOM_thumbnail_popup_menu_s;

static std::string ask_user_folder() {  // empty: there is none
    const std::string profile = AMX_ask_user_profile_dir();
    return profile.empty() ? "" : PAL__role_folder(profile);
}
static std::string_view ask_group(const XERCES_DOM_node* entry) {
    return ask_attribute(PAL_ask_entry_object_data(entry), "ROLE_SYSTEM_GROUP");
}

static void add_row(Menu* menu, const char* command, const char* label, const char* bitmap) {
    PAL_insert_menu_item(menu, PAL_create_menu_item(command, nat110(label), bitmap, UICOM_menu_command, 0), -1);
}

// ---- The Roles palette ----
bool PAL__roles_popup_menu(int kind, Menu** menu, XERCES_DOM_node* entry) {
    if (kind == 0 && ask_group(entry) != "2") return true;
    PAL_insert_menu_separator(*menu, -1);
    if (kind == 1) {
        add_row(*menu, "ROLE_PAL_NEW_USER_ROLE", "New User Role", "role_layout");
    } else {
        add_row(*menu, "ROLE_PAL_DELETE_USER_ROLE", "Delete", "delete");
        add_row(*menu, "ROLE_PAL_EDIT_USER_ROLE", "Edit", "edit");
    }
    return true;
}

static void create_role() {
    constexpr std::string_view prefix = "orvane_role";
    const std::string folder = ask_user_folder();
    if (folder.empty()) return PAL__tell_role_error(nat110("The folder of your settings can't be made."));
    PAL__try_with_role("ROLE_PAL::CREATE_USER_ROLE - Cannot create new user role\n", [&] {
        if (CFI_ask_directory_exist(folder)) ERROR_raise_if(CFI_create_directory(folder));
        const CFI_turn turn = CFI_take_turn_at_naming(folder);
        const std::string name = PAL__next_unique_file_name(folder, std::string(prefix), CFI_role);
        AMX_create_new_workspace(CFI_merge_filespec(folder, name, CFI_role), "MyRole_" + name.substr(prefix.size()));
    });
}

static void delete_role(const std::string& file) {
    const auto remove = [&] {
        ERROR_raise_if(CFI_delete_file(file));
        AMX_forget_workspace(file);
    };
    if (PAL__try_with_role("ROLE_PAL::DELETE_USER_ROLE - Cannot delete user role\n", remove)) PAL__reload_roles();
}

// The service tells of each file that it saves, which reloads the palette.
static bool edit_file(const std::string& file, const char* trouble) {
    bool is_changed = false;
    return PAL__try_with_role(trouble, [&] { is_changed = AMX_edit_workspace(file); }) && is_changed;
}

// Empty after telling the user that the entry names none, or one that is gone. A name may start from the entry's
// folder, or else from that of its palette.
static std::string need_file(const XERCES_DOM_node* entry, const char* palette_folder) {
    std::string file = PAL__ask_role_file(PAL_ask_entry_object_data(entry)), folder = ask_attribute(entry, "pathRoot");
    if (folder.empty() && palette_folder) folder = palette_folder;
    if (!file.empty() && !folder.empty() && PAL__is_relative_name(file))
        file = PAL__resolve_relative_name(folder, file);
    if (file.empty() || CFI_ask_file_exist(file) == 0) return file;
    PAL__tell_role_error(ERROR_decode(CFI_not_found));
    return "";
}

void PAL__run_roles_command(const char* given, XERCES_DOM_node* entry, const char* folder) {
    const CFI_character_checking unchecked(false);
    const std::string_view command = given;
    if (command == "ROLE_PAL_NEW_USER_ROLE") return create_role();
    const bool deletes = command == "ROLE_PAL_DELETE_USER_ROLE", edits = command == "ROLE_PAL_EDIT_USER_ROLE";
    if (!entry || (!deletes && !edits)) return;
    const std::string file = need_file(entry, folder);
    if (file.empty()) return PAL__reload_roles();  // another session has deleted it
    if (deletes) delete_role(file);
    if (edits) edit_file(file, "ROLE_PAL::EDIT_USER_ROLE - Cannot edit user role\n");
}

void PAL__role_was_saved(const std::string& file) {
    const std::string folder = ask_user_folder();
    if (!folder.empty() && QDS::UString(CFI_split_filespec(CFI_make_full(file)).directory).equal_i(folder))
        PAL__reload_roles();
}

// ---- Entries in any palette ----
static void show_role(XERCES_DOM_ctx* palette, XERCES_DOM_node* entry, const std::string& file) {
    const AMX_workspace_properties_s role = AMX_ask_workspace_properties(file);
    const std::string bitmap = PAL__find_role_bitmap(role);
    XERCES_DOM_node* presentation = PAL__need_subnode(palette, entry, "Presentation");
    set_attribute(PAL__need_subnode(palette, presentation, "PreviewImage"), "location",
                  bitmap.empty() ? "role_layout" : bitmap.c_str());
    set_attribute(presentation, "name", role.title.empty() ? file.c_str() : role.title.c_str());
}
static void stand_for_role(XERCES_DOM_ctx* palette, XERCES_DOM_node* entry, const std::string& file) {
    show_role(palette, entry, file);
    XERCES_DOM_node* data = PAL__need_subnode(palette, entry, "ObjectData");
    PAL_set_node_text(palette, PAL__need_subnode(palette, data, "Filename"), file.c_str());
}

bool PAL__choose_role(XERCES_DOM_ctx* palette, XERCES_DOM_node* entry, const char*) {
    std::string file;
    do {
        if (MT_create_filebox(nat110("Choose Role File to open"), nat110("Open Role File"), "*.mtx", "", &file) !=
            MT_OK)
            return false;
        file = CFI_make_full(file);
    } while (!PAL__try_with_role("ROLE_PAL::NEW_ENTRY - Cannot read role\n", [&] { AMX_need_workspace(file); }));
    stand_for_role(palette, entry, file);
    return true;
}

bool PAL__save_session_as_role(XERCES_DOM_ctx* palette, XERCES_DOM_node* entry, const char*) {
    std::string file;
    if (!PAL__try_with_role("ROLE_PAL::CREATE_USER_ROLE - Cannot create new user role\n",
                            [&] { file = AMX_create_new_workspace(); }) ||
        file.empty())
        return false;
    stand_for_role(palette, entry, CFI_make_full(file));
    set_attribute(PAL_ask_entry_object_data(entry), "class", "Role");  // from now on it is one like any other
    return true;
}

bool PAL__edit_role(XERCES_DOM_ctx* palette, XERCES_DOM_node* entry, const char* folder) {
    const CFI_character_checking unchecked(false);
    const std::string file = need_file(entry, folder);
    if (file.empty() || !edit_file(file, "ROLE_PAL::EDIT_ROLE - Cannot edit role\n")) return false;
    show_role(palette, entry, file);
    if (const std::string description = AMX_ask_workspace_properties(file).description; !description.empty())
        set_attribute(PAL_ask_entry_presentation(entry), "description", description.c_str());
    return true;
}

static bool may_be_saved(const XERCES_DOM_node* entry) {
    if (const std::string_view group = ask_group(entry); group.size() == 1) return group == "2";
    const std::string file = PAL__ask_role_file(PAL_ask_entry_object_data(entry));
    return !file.empty() && CFI_ask_file_exist(file) == 0 && !CFI_is_protected(file);
}
bool PAL__role_popup_menu(unsigned kind, void* given, XERCES_DOM_node* entry) {
    if (kind != 0 || !may_be_saved(entry)) return true;
    auto* menu = static_cast<Menu*>(given);
    PAL_insert_menu_separator(menu, -1);
    add_row(menu, "ROLE_PAL_UPDATE_USER_ROLE", "Save Role", "filesave");
    return true;
}

static void save_session_in(const std::string& file) {
    if (AMX_has_session_menus(file)) return;
    const std::string title = AMX_ask_workspace_properties(file).title;
    const std::string line = QDS::UString::format(nat110("The role %s offers other commands than the menus do now."),
                                                  title.empty() ? CFI_split_filespec(file).name : title)
                                 .to_locale();
    if (mtWarningDialog(nat110("Save Role"), {line, nat110("Do you want to replace them?")}, MT_yes_or_no()) == MT_OK)
        AMX_update_workspace(file);
}

bool PAL__run_role_command(const char* command, XERCES_DOM_node* entry, const char* folder) {
    if (std::string_view(command) != "ROLE_PAL_UPDATE_USER_ROLE") return true;
    if (const std::string file = need_file(entry, folder); !file.empty())
        PAL__try_with_role("ROLE_PAL::UPDATE_USER_ROLE - Cannot update user role using current session\n",
                           [&] { save_session_in(file); });
    return true;
}
