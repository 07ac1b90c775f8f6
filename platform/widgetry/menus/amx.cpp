#include "widgetry/menus/amx.h"

#include <algorithm>

#include "corebase/cfi.h"
#include "corebase/cfi_directory.h"
#include "corebase/env.h"
#include "corebase/error.h"
#include "corebase/l10n.h"
#include "corebase/reg.h"
#include "corebase/sys.h"
#include "corebase/xml.h"
#include "widgetry/dialogs/message.h"
#include "widgetry/dialogs/mt.h"
#include "widgetry/dialogs/mt_filebox.h"
#include "widgetry/dialogs/notice.h"
#include "widgetry/menus/mb_commands.h"
#include "widgetry/windows/frame.h"

namespace xml = pvtbl_qdxml;
constexpr char source[] = "amx";
constexpr char registry_key[] = "HKEY_CURRENT_USER\\Software\\Quadrel Solutions\\###\\@@@@\\General\\Roles\\";

AMX_session_s& AMX_session() {
    static AMX_session_s session;
    return session;
}
std::string AMX_ask_default_role() {
    const char* file = ENV_translate_variable("QDII_DEFAULT_ROLE");
    return file ? file : "";
}
std::string AMX_ask_user_profile_dir() { return QDS::System::GetOrvaneUserProfileFolder(true); }

static std::function<void(const std::string&)> tell_saved;
void AMX_set_workspace_callback(std::function<void(const std::string&)> saved) { tell_saved = std::move(saved); }

// ---- The file ----
namespace {
struct Role {
    AMX_workspace_properties_s shown;
    std::set<std::string> left_out{};  // commands, so that those of a later release are offered
    bool operator==(const Role&) const = default;
};
}  // namespace

static Role read_role(const std::string& file) {
    XERCES_DOM_ctx context;
    if (const int failed = xml::parse_file(&context, file))
        ERROR_raise(failed, source, __LINE__, file + ": " + context.error);
    const XERCES_DOM_node* root = xml::ask_root(&context);
    if (std::string(xml::ask_name(root)) != "Role")
        ERROR_raise(CFI_bad_name, source, __LINE__, file + " is not a role.");
    const auto text = [&](const char* name) { return std::string(xml::ask_attribute(root, name)); };
    Role role{{text("key"), text("title"), text("bitmap"), text("description"), text("category")}};
    xml::ask_attribute(root, "localised", &role.shown.localised);
    for (const XERCES_DOM_node* node = xml::ask_first_child(root); node; node = xml::ask_next_sibling(node))
        if (std::string(xml::ask_name(node)) == "LeftOut") role.left_out.insert(xml::ask_attribute(node, "command"));
    return role;
}

static void write_file(const std::string& file, const Role& role) {
    XERCES_DOM_ctx context;
    XERCES_DOM_node* root = xml::create_document(&context, "Role");
    for (const auto& [name, text] : {std::pair<const char*, const std::string&>{"key", role.shown.key},
                                     {"title", role.shown.title},
                                     {"bitmap", role.shown.bitmap},
                                     {"description", role.shown.description},
                                     {"category", role.shown.category}})
        if (!text.empty()) xml::set_attribute(root, name, text.c_str());
    if (role.shown.localised) xml::set_attribute(root, "localised", true);
    for (const std::string& command : role.left_out) {
        XERCES_DOM_node* node = xml::create_element(&context, "LeftOut");
        xml::set_attribute(node, "command", command.c_str());
        xml::append_child(root, node);
    }
    if (const int failed = xml::write_file(&context, file))
        ERROR_raise(failed, source, __LINE__, file + ": " + ERROR_decode(failed));
}
static void tell_that_it_is_saved(const std::string& file) {
    if (tell_saved) tell_saved(file);
}

AMX_workspace_properties_s AMX_ask_workspace_properties(const std::string& file) {
    AMX_workspace_properties_s properties;
    ERROR_contain([&] { properties = read_role(file).shown; });
    return properties;
}

void AMX_need_workspace(const std::string& file) { read_role(file); }

// ---- Loading ----
static void apply(const std::string& file) {
    MB_leave_out_commands(read_role(file).left_out);
    LAYUI_set_last_role_filename(CFI_make_full(file));
}
void AMX_load_workspace(const std::string& file) {
    apply(file);
    REG_store_string(registry_key, "Last", CFI_make_full(file));
    const std::string title = AMX_ask_workspace_properties(file).title;
    mtStatusAreaImmediate(
        QDS::UString::format(nat110("The menus are those of %s."), title.empty() ? file : title).to_locale());
}
void AMX_forget_workspace(const std::string& file) {
    if (CFI_make_full(file) != LAYUI_ask_last_role_filename()) return;
    REG_delete_value(registry_key, "Last");
    MB_leave_out_commands({});
    LAYUI_set_last_role_filename("");
    AMX_load_last_workspace();
}
static bool try_to_apply(const std::string& file) {
    return !ERROR_catch(source, [&] {
        apply(file);
        return 0;
    });
}
// The user's last role may only be out of reach, so it is tried again the next time.
void AMX_load_last_workspace() {
    const std::string site_role = AMX_ask_default_role();
    std::string last;
    REG_ask_string(registry_key, "Last", &last, site_role);
    if (last.empty() || try_to_apply(last)) return;
    const bool has_site_role = !site_role.empty() && site_role != last && try_to_apply(site_role);
    mtStatusAreaImmediate(
        QDS::UString::format(nat110(has_site_role ? "The role %s can't be read. The menus are those of the site's role."
                                                  : "The role %s can't be read. The menus offer all commands."),
                             last)
            .to_locale());
}

// ---- Saving ----
// The role may be another by now, since other sessions change it, too. One that they have deleted is there again, if
// the caller knows what it was.
static void change_role(const std::string& file, const Role* former, const std::function<void(Role* present)>& change) {
    {
        const CFI_turn turn(file);
        Role role = former && CFI_ask_file_exist(file) != 0 ? *former : read_role(file);
        change(&role);
        write_file(file, role);
    }
    tell_that_it_is_saved(file);
}
bool AMX_has_session_menus(const std::string& file) { return read_role(file).left_out == MB_ask_left_out_commands(); }
void AMX_update_workspace(const std::string& file) {
    change_role(file, nullptr, [](Role* present) { present->left_out = MB_ask_left_out_commands(); });
}

static std::string ask_new_file() {
    std::string name;
    while (MT_create_filebox(nat110("Enter the name of the new role"), nat110("New Role"), "*.mtx", "", &name) ==
           MT_OK) {
        const std::string file = CFI_merge_filespec("", name, CFI_role);
        if (!file.empty() && CFI_ask_file_exist(file) != 0) return file;
        mtMessage(nat110("New Role"), {file.empty() ? nat110("No file can have this name.")
                                                    : nat110("There is a role of this name already."),
                                       nat110("Enter a different name.")});
    }
    return "";
}

std::string AMX_create_new_workspace(const std::string& given, const std::string& title) {
    const std::string file = given.empty() ? ask_new_file() : given;
    if (file.empty()) return "";
    const std::string name = title.empty() ? CFI_remove_extension(CFI_split_filespec(file).name) : title;
    write_file(file, {{.title = name}, MB_ask_left_out_commands()});
    tell_that_it_is_saved(file);
    return file;
}

// ---- Editing ----
namespace {
struct Offer {
    std::string place, menu, label;  // "Edit > Layers > Move to Layer", "Edit", and the rest
    bool is_made;
};
}  // namespace

static std::vector<Offer> list_offers(const Role& role) {
    constexpr std::string_view below = " > ";
    std::vector<Offer> offers;
    for (const std::string& place : MB_ask_commands()) {
        const std::size_t end = place.find(below);
        const bool is_in_menu = end != place.npos;
        offers.push_back({place, is_in_menu ? place.substr(0, end) : nat110("Other"),
                          is_in_menu ? place.substr(end + below.size()) : place, !role.left_out.contains(place)});
    }
    return offers;
}

// The commands of one menu are shown. For all of them together, there are only the buttons.
static void add_offers(MT_items* items, std::vector<Offer>* offers, int* menu) {
    MT_rows menus{nat110("All Menus")};
    for (const Offer& offer : *offers)
        if (std::ranges::find(menus, offer.menu) == menus.end()) menus.push_back(offer.menu);
    const auto is_shown = [menus, menu](const Offer& offer) { return offer.menu == menus[*menu]; };
    const auto set_all = [=](bool made) {
        return MT_on(MT_ACTIVATED, [=](DLG_cb_data_s* dialog, auto*) {
            for (Offer& offer : *offers)
                if (*menu == 0 || is_shown(offer)) offer.is_made = made;
            MT_show_values(dialog);
        });
    };
    items->insert(items->end(), {{MT_OPTION_MENU, nat110("Menu"), menu, menus},
                                 {MT_BUTTON, nat110("All"), set_all(true)},
                                 {MT_BUTTON, nat110("None"), set_all(false)}});
    for (Offer& offer : *offers)
        items->push_back(
            {MT_TOGGLE, offer.label, &offer.is_made, MT_shown_if{[&offer, is_shown] { return is_shown(offer); }}});
}

static void store_changes(const std::string& file, const Role& before, const Role& after) {
    change_role(file, &before, [&](Role* present) {
        using Properties = AMX_workspace_properties_s;
        for (const auto text : {&Properties::title, &Properties::description, &Properties::bitmap})
            if (after.shown.*text != before.shown.*text) present->shown.*text = after.shown.*text;
        for (const std::string& command : after.left_out)
            if (!before.left_out.contains(command)) present->left_out.insert(command);
        for (const std::string& command : before.left_out)
            if (!after.left_out.contains(command)) present->left_out.erase(command);
    });
}

static bool try_to_store(const std::string& file, const Role& before, const Role& after) {
    std::string reason;
    const int error = ERROR_catch(source, [&] {
        try {
            store_changes(file, before, after);
        } catch (const QDS::Error::Exception& thrown) {
            reason = thrown.what();  // which names the file, too
            throw;
        }
        return 0;
    });
    if (error) MT_notice(MT_error_notice, nat110("Edit Role"), {reason.empty() ? ERROR_decode(error) : reason});
    return !error;
}

bool AMX_edit_workspace(const std::string& file) {
    const Role before = read_role(file);
    Role role = before;
    std::vector<Offer> offers = list_offers(role);
    int menu = 0;
    MT_items items{{MT_TEXT, nat110("Name"), &role.shown.title},
                   {MT_TEXT, nat110("Description"), &role.shown.description},
                   {MT_TEXT, nat110("Icon"), &role.shown.bitmap}};
    add_offers(&items, &offers, &menu);
    bool is_changed = false;
    const auto store = [&](auto*, auto*) {  // where that fails, the dialog stays open
        for (const Offer& offer : offers)
            if (offer.is_made)
                role.left_out.erase(offer.place);
            else
                role.left_out.insert(offer.place);
        is_changed = role != before;
        return !is_changed || try_to_store(file, before, role);
    };
    items.push_back({MT_OK_CB, store});
    if (mtDialogExtended(nat110("Select the commands that the role offers"), nat110("Edit Role"), items) != MT_OK ||
        !is_changed)
        return false;
    if (CFI_make_full(file) == LAYUI_ask_last_role_filename()) apply(file);
    return true;
}
