#include "qdutilsint/palettes/roles.h"

#include <algorithm>
#include <set>
#include <vector>

#include "corebase/cfi.h"
#include "corebase/cfi_directory.h"
#include "corebase/env.h"
#include "corebase/l10n.h"
#include "qdutilsint/palettes/customize_action.h"
#include "qdutilsint/palettes/entry_class.h"
#include "qdutilsint/palettes/palette_dialogs.h"
#include "qdutilsint/palettes/palette_module.h"
#include "src/palettes/roles.h"
#include "src/palettes/subnode.h"
#include "src/palettes/texts.h"
#include "src/palettes/window.h"
#include "widgetry/dialogs/notice.h"

namespace L10N = QDS::System::L10N;
using namespace pvtbl_qdxml;
using Role = AMX_workspace_properties_s;
using Window = PAL__window_info_s;
constexpr char source[] = "role_pal", icon[] = "role_layout";
constexpr char roles_module[] = "ROLE_SYSTEM_PAL", folder_module[] = "ROLE_PAL", title[] = "Roles";

namespace {
enum Group { installed = 1, users = 2 };  // as the entries of the Roles palette say
}

static Window* find_window() { return PAL__find_window_by_url(std::string("QD/") + roles_module + ":" + title, false); }
void PAL__reload_roles() {
    if (Window* window = find_window()) PAL_reload_window(window);
}
void PAL__tell_role_error(const std::string& reason) { MT_notice(MT_error_notice, nat110("Roles"), {reason}); }

// ---- A role and its entry ----
std::string PAL__role_folder(const std::string& base) {
    const std::string& bundle = AMX_ask_current_bundle_name();
    return CFI_append_delimiter(base) + "roles" + (bundle.empty() ? "" : "_" + bundle);
}

std::string PAL__find_role_bitmap(const Role& role) {
    constexpr std::size_t most_characters = 1156, most_bytes = 3469;
    const std::string file = ENV_expand_name(role.bitmap).value_or("");
    if (QDS::UString(file).size() <= most_characters && file.size() <= most_bytes) return file;
    ERROR_lprintf("File path (%s) is too long\n", file.c_str());
    return "";
}

std::string PAL__ask_role_file(const XERCES_DOM_node* data) {
    const std::string file = PAL__take(PAL_ask_node_text(PAL_ask_subnode(data, "Filename")));
    if (file.empty())
        MT_notice(MT_information_notice, nat110("##11Palette"),
                  {nat110("The palette entry does not contain a valid filename.\n")});
    return file;
}

static XERCES_DOM_node* add_entry(XERCES_DOM_ctx* palette, int number, const std::string& file, const Role& role) {
    const std::string id = "id" + std::to_string(number), name = CFI_split_filespec(file).name,
                      bitmap = PAL__find_role_bitmap(role);
    const auto text_or_name = [&](const std::string& text) { return text.empty() ? name.c_str() : text.c_str(); };
    XERCES_DOM_node* entry =
        PAL_create_entry_node(palette, id.c_str(), text_or_name(role.title), nullptr, text_or_name(role.description),
                              nullptr, bitmap.empty() ? nullptr : bitmap.c_str(), nullptr);
    XERCES_DOM_node* data = PAL__need_subnode(palette, entry, "ObjectData");
    set_attribute(data, "class", "Role");
    PAL_set_node_text(palette, PAL__need_subnode(palette, data, "Filename"), file.c_str());
    append_child(ask_root(palette), entry);
    return entry;
}

// ---- The Roles palette ----
static void translate(Role* role, const std::string& file_name) {
    std::string catalogue = file_name;
    if (const std::size_t point = catalogue.find('.'); point != std::string::npos) catalogue[point] = '_';
    L10N::Register(catalogue);
    if (!role->localised) return;
    for (const auto& [text, suffix] :
         {std::pair{&role->title, "_title"}, {&role->description, "_description"}, {&role->category, "_category"}})
        if (!text->empty())
            *text = L10N::Localize(file_name.c_str(), (role->key + suffix).c_str(), text->c_str()).to_locale();
}

namespace {

// Puts the roles into a palette. One folder that can't be read doesn't hide the roles of others.
class RoleCollector {
public:
    explicit RoleCollector(XERCES_DOM_ctx* palette) : m_palette(palette) {}
    void add_roles_below(const std::string& folder, int depth);  // those of the installation or the site
    void add_roles_of(const std::string& folder, Group group);
    const std::set<std::string>& categories() const { return m_categories; }

private:
    void add(const std::string& file, Group group);

    XERCES_DOM_ctx* const m_palette;
    int m_count = 0;
    std::set<std::string> m_taken;     // names: the first folder that has one wins
    std::set<std::string> m_searched;  // folders
    std::set<std::string> m_categories;
};

void RoleCollector::add(const std::string& file, Group group) {
    const auto [folder, name] = CFI_split_filespec(file);
    if (group == installed && !m_taken.insert(name).second) return;
    Role role = AMX_ask_workspace_properties(file);
    translate(&role, name);
    XERCES_DOM_node* entry = add_entry(m_palette, m_count++, file, role);
    XERCES_DOM_node* data = PAL_ask_entry_object_data(entry);
    set_attribute(entry, "pathRoot", folder.c_str());
    set_attribute(data, "ROLE_SYSTEM_GROUP", group);
    if (group != installed || role.category.empty()) return;
    set_attribute(data, "ROLE_SYSTEM_CATEGORY", role.category.c_str());
    m_categories.insert(role.category);
}

static void log(int error, const std::string& folder) {
    if (error) ERROR_lprintf("%s: %s: %s\n", source, folder.c_str(), ERROR_decode(error).c_str());
}

void RoleCollector::add_roles_of(const std::string& folder, Group group) {
    std::vector<std::string> files;
    const std::string roles = PAL__role_folder(folder);
    const int error = CFI_list_files(CFI_merge_wildcard(roles, "*", CFI_role), &files);
    if (error != CFI_not_found) log(error, roles);  // most folders have none
    for (const std::string& file : files) add(file, group);
}

void RoleCollector::add_roles_below(const std::string& folder, int depth) {
    if (!m_searched.insert(CFI_ask_real_directory(folder)).second) return;  // a link leads back to it
    add_roles_of(folder, installed);
    std::vector<std::string> folders;
    if (depth) log(CFI_list_directories(folder, &folders), folder);
    for (const std::string& below : folders) add_roles_below(below, depth - 1);
}

struct Place {
    std::string folder;
    int depth;  // of the folders in it that are searched, too
};

}  // namespace

static std::vector<Place> list_places() {
    constexpr int deepest = 100;
    const auto ask = [](const char* variable) {
        const char* folder = ENV_translate_variable(variable);
        return std::string(folder ? folder : "");
    };
    static const std::string package = ask("QDII_PACKAGE_ROLE_DIR");
    if (!package.empty()) return {{package, deepest}};
    return {{ask("QDOPEN_STARTUP_DIR"), deepest}, {ask("QDOPEN_BASE_MENU_DIR"), 0}};
}

static auto& groups() {  // their titles, as the palette was last made
    static auto& groups = *new std::vector<std::string>;
    return groups;
}

static int make_roles_palette(XERCES_DOM_ctx* palette, const char* page, const char*) {
    const QDS::UString name = L10N::Localize(source, "SystemRolesPaletteName", "Roles", "System Roles Palette");
    PAL_create_empty_palette(palette, name.c_str(), page, nullptr, "All");
    RoleCollector roles(palette);
    for (const auto& [folder, depth] : list_places())
        if (!folder.empty()) roles.add_roles_below(folder, depth);
    const std::string profile = AMX_ask_user_profile_dir();
    if (!profile.empty()) roles.add_roles_of(profile, users);

    groups() = {nat110("Last Release")};
    groups().insert(groups().end(), roles.categories().begin(), roles.categories().end());
    groups().insert(groups().end(), {nat110("System Defaults"), nat110("User")});
    return 0;
}

// ---- Its groups ----
static bool make_groups(UICOM_thumbnail_group_s*** made, int* count, int* index) {
    if (groups().empty()) return false;
    *made = SM_alloc_array<UICOM_thumbnail_group_s*>(groups().size());
    std::ranges::transform(groups(), *made, [](const std::string& name) {
        return new UICOM_thumbnail_group_s{name, "folder_closed", "folder", true};
    });
    *count = static_cast<int>(groups().size());
    *index = 3;
    return true;
}

static bool find_group(const XERCES_DOM_node* entry, int* group) {
    const XERCES_DOM_node* data = PAL_ask_entry_object_data(entry);
    if (!data) return false;
    int kind = 0;
    ask_attribute(data, "ROLE_SYSTEM_GROUP", &kind);
    const int last = static_cast<int>(groups().size()) - 1;
    *group = kind == users ? last : 0;
    if (kind != installed) return true;
    const auto category = std::ranges::find(groups(), ask_attribute(data, "ROLE_SYSTEM_CATEGORY"));
    *group = category == groups().end() ? last - 1 : static_cast<int>(category - groups().begin());
    return true;
}

static bool group_roles(UICOM_thumbnail_filter_action_t action, Window* window, UICOM_thumbnail_group_s*** made,
                        int* count, int* index, XERCES_DOM_node* entry, int* group) {
    if (window != find_window() && !PAL_is_dialog_attached_window(window)) return false;
    return action == UICOM_filter_start ? make_groups(made, count, index) : find_group(entry, group);
}

// ---- The roles in any folder ----
static int make_folder_palette(XERCES_DOM_ctx* palette, const char* folder, const char* cached_file) {
    constexpr int unchanged = -1;
    if (cached_file && CFI_ask_file_exist(cached_file) == 0) return unchanged;
    PAL_create_empty_palette(palette, folder, folder, nullptr, "All");
    PAL_set_palette_bitmap(palette, icon);
    std::vector<std::string> files;
    const int error = CFI_list_files(CFI_merge_wildcard(folder, "*", CFI_role), &files);
    int count = 0;
    for (const std::string& file : files) add_entry(palette, count++, file, AMX_ask_workspace_properties(file));
    return error;
}

static void open_folder(const char*) {
    PAL_open_palette_with_dialog(
        nat110("Open Directory as Role Palette"),
        nat110("Type in the location of the directory and\nit will be added to the Resource Bar"),
        nat110("Enter the name of a directory to add as a palette to the Resource Bar"), nullptr, folder_module,
        PAL_BROWSE_DIR, false);
}

// ---- Registering ----
static bool load_role(XERCES_DOM_node* data, tag_t, double*, tag_t) {
    const std::string file = PAL__ask_role_file(data);
    return !file.empty() &&
           PAL__try_with_role("ROLE_PAL::LOAD_ROLE - Cannot load role\n", [&] { AMX_load_workspace(file); });
}

static void register_classes() {
    PAL_entry_class_data_s data;
    PAL_init_entry_class_data(&data, "Role", load_role);
    data.display_name = "Role";
    data.texts[1] = icon;
    data.category = "PAL_ROLE_CATEGORY";
    data.flags = (data.flags & ~PAL_class_recorded) | PAL_class_offered | PAL_class_edits;
    data.new_entry = PAL__choose_role;
    data.edit = PAL__edit_role;
    PAL_entry_class_data_s session_data = data;
    data.popup_menu = PAL__role_popup_menu;
    data.popup_command = PAL__run_role_command;
    PAL_register_entry_class(&data);

    session_data.class_name = "RoleEx";
    session_data.display_name = "Current Session As Role";
    session_data.new_entry = PAL__save_session_as_role;
    PAL_register_entry_class(&session_data);
}

static void register_modules() {
    const auto same_folder = [](const char* folder) { return SM_string_copy(folder); };
    PAL_window_data_s data;
    PAL_init_dynamic_module_data(&data, folder_module);
    data.window_type |= PAL_describes_entries;
    data.icon_name = icon;
    data.base_folder_cb = same_folder;
    PAL_register_dynamic_palette_module(&data, PAL_DI_ALWAYS, make_folder_palette);

    PAL_init_dynamic_module_data(&data, roles_module);
    data.window_type = PAL_may_copy | PAL_keeps_history | PAL_may_refresh | PAL_has_class_menu |
                       PAL_has_standard_menus | PAL_describes_entries;
    data.icon_name = icon;
    data.base_folder_cb = same_folder;
    data.list_filter_cb = group_roles;
    data.popup_menu_cb = PAL__roles_popup_menu;
    data.command_cb = PAL__run_roles_command;
    PAL_register_dynamic_palette_module(&data, PAL_DI_ALWAYS, make_roles_palette);
}

void ROLE_PAL_init_module() {
    if (!AMX_ask_roles_availability()) return;
    register_classes();
    register_modules();
    PAL_customize_dialog_action_data_s action;
    PAL_init_customize_dialog_action_data(&action, "ROLE_PAL_NEW", open_folder);
    action.label = "Open Directory as Role Palette";
    action.bitmap = icon;
    action.section = PAL_OPEN_CUST_SECTION;
    PAL_register_customize_dialog_action(&action);
    if (!find_window()) PAL_create_dynamic_window(roles_module, title);
    PAL_set_current_window_view(find_window(), PAL_tiles);
    AMX_set_workspace_callback(PAL__role_was_saved);
}

// ---- For others ----
bool ROLE_PAL_activate_roles_palette() {
    PAL_activate_window(find_window());
    return find_window();
}

void ROLE_PAL_ask_bundle_name(char** bundle_name, char** default_role) {
    const auto copy = [](const std::string& text) { return text.empty() ? nullptr : SM_string_copy(text.c_str()); };
    *bundle_name = copy(AMX_ask_current_bundle_name());
    *default_role = copy(AMX_ask_default_role());
}
