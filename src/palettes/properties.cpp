#include "src/palettes/properties.h"

#include <algorithm>
#include <memory>

#include "corebase/cfi_directory.h"
#include "corebase/error.h"
#include "corebase/l10n.h"
#include "qdutilsint/help/help.h"
#include "qdutilsint/nav/qdtl_listbox_app.h"
#include "qdutilsint/palettes/palette_file.h"
#include "src/palettes/customize.h"
#include "src/palettes/loading.h"
#include "src/palettes/module.h"
#include "src/palettes/subnode.h"
#include "src/palettes/texts.h"
#include "toolshelf/ap.h"
#include "widgetry/dialogs/mt_filebox.h"
#include "widgetry/dialogs/mt_tree.h"
#include "widgetry/dialogs/notice.h"
#include "widgetry/menus/mb.h"

using Window = PAL__window_info_s;
using List = QDS::QDTL_LISTBOX_app;
constexpr char source[] = "pal_properties";

namespace {

struct Application {
    std::string name, label;
    bool is_checked = false;
    bool operator==(const Application&) const = default;
};

struct Values {
    std::string name, icon;
    std::vector<Application> applications;
    bool operator==(const Values&) const = default;
};

// It doesn't hold up the user, who may close the palette meanwhile. It then goes too.
class Properties {
public:
    explicit Properties(const Window* window);
    Properties(const Properties&) = delete;
    static void show(const Window* window);
    void close();
    static inline std::shared_ptr<Properties> shown;  // there is one at a time

private:
    Window* find_window() const { return PAL__find_window_by_url(m_address, m_is_dialog); }
    bool are_all_checked() const;
    MT_items make_items();
    void fill(DLG_cb_data_s* dialog);
    void on_row(unsigned row, int event);
    void check_all();
    void browse();
    bool apply();  // false: the user has to change something first
    void store(Window* window);

    const std::string m_address;
    const bool m_is_dialog;
    Values m_values, m_stored;
    bool m_is_always_available = false;
    DLG_cb_data_s* m_dialog = nullptr;
    List* m_list = nullptr;
    QDS::Connection m_tabs_changed;
};

}  // namespace

// ---- Applications ----
static std::string ask_label(const std::string& application) {
    if (application == "QD_APP_NOPART") return "No Part";
    const int button = MB_ask_button_id_by_name(application);
    const char* label = button ? MB_ask_popup_label(MB_ask_main_menubar(), button) : nullptr;
    const std::string text = label ? label : "";
    return text.substr(0, text.find("..."));
}

// The numbers of applications are in the order in which they are shown. The window's list has a "," behind each.
static std::vector<Application> list_applications(const std::string& chosen) {
    std::vector<Application> applications;
    for (const int id : APP_ask_application_ids()) {
        const std::string name = APP_get_name(id), label = ask_label(name);
        const bool is_chosen = chosen.empty() || chosen.find(name + ",") != std::string::npos;
        if (!label.empty()) applications.push_back({name, label, is_chosen});
    }
    return applications;
}

static std::string join_checked(const std::vector<Application>& applications) {
    std::string names;
    for (const Application& application : applications)
        if (application.is_checked) names += (names.empty() ? "" : ",") + application.name;
    return names.empty() ? "None" : names;
}

bool Properties::are_all_checked() const {
    const auto& applications = m_values.applications;
    return !applications.empty() && std::ranges::all_of(applications, &Application::is_checked);
}

// ---- The dialog ----
Properties::Properties(const Window* window) : m_address(window->url), m_is_dialog(window->is_dialog) {
    m_values = {PAL__take(PAL_ask_palette_name(window->ctx.get())),
                PAL__take(PAL_ask_palette_bitmap(window->ctx.get())), list_applications(window->applications)};
    m_stored = m_values;
    m_is_always_available = are_all_checked();
    m_tabs_changed = PAL__tabs_changed().connect([this](auto*) {
        if (!find_window()) close();
    });
}

MT_items Properties::make_items() {
    const auto on = [this](int reason, auto act) {
        return MT_on(reason, [this, act](auto*, auto*) { (this->*act)(); });
    };
    MT_items items{
        {MT_FRAME},
        {MT_TEXT, nat110("Name"), &m_values.name},
        {MT_TEXT, nat110("Icon"), &m_values.icon},
        {MT_BUTTON, nat110("Browse..."), on(MT_ACTIVATED, &Properties::browse)},
        {MT_FRAME_END},
        {MT_GROUP, nat110("Applications")},
        {MT_TREE},
        {MT_TOGGLE, nat110("Always Available"), &m_is_always_available, on(MT_CHANGED, &Properties::check_all)},
        {MT_GROUP_END},
        {MT_START_CB, [this](DLG_cb_data_s* dialog, auto*) { fill(dialog); }},
        {MT_APPLY_CB, [this](auto*, auto*) { return apply(); }},
        {MT_OK_CB,
         [this](auto*, auto*) {
             const bool done = apply();
             if (done) close();
             return done;
         }},
        {MT_CANCEL_CB, [this](auto*, auto*) { close(); }}};
    return items;
}

void Properties::show(const Window* window) {
    if (shown) shown->close();
    shown = std::make_shared<Properties>(window);
    MT_items items = shown->make_items();
    items.push_back({MT_DESTROY_CB, [kept = shown](auto*, auto*) {}});  // the items point into it
    HELP_push_context("gwy_pal_prop");
    shown->m_dialog = MT_create_persistent_dialog("", nat110("Palette Properties"), items);
    MT_manage_persistent_dialog(shown->m_dialog);
}

void Properties::close() {
    if (shown.get() != this) return;  // it is closing
    const std::shared_ptr<Properties> self = std::move(shown);
    m_tabs_changed = {};
    HELP_pop_context();
    MT_delete_persistent_dialog(m_dialog);
}

void Properties::fill(DLG_cb_data_s* dialog) {
    m_dialog = dialog;
    QDTL_LISTBOX_options_s options;
    options.which = QDTL_LISTBOX_with_notify;
    options.notify_cb = [](List*, unsigned row, int event, void* self) {
        static_cast<Properties*>(self)->on_row(row, event);
    };
    m_list = QDS::QDTL_LISTBOX_appFactory::Create(MT_find_tree(dialog), nat110("Applications"), &options, dialog, this);
    const char* icon = "checkred";
    m_list->set_checkmark_icons(1, &icon);
    unsigned row = 0;
    for (const Application& application : m_values.applications) {
        m_list->add_node(++row, nat110(application.label.c_str()), 0);
        m_list->set_node_checked(row, application.is_checked ? TL_checked : TL_unchecked);
    }
}

void Properties::on_row(unsigned row, int event) {
    if (event != QDTL_LISTBOX_checked && event != QDTL_LISTBOX_unchecked) return;
    m_values.applications.at(row - 1).is_checked = event == QDTL_LISTBOX_checked;
    m_is_always_available = are_all_checked();
    MT_show_values(m_dialog);
}

void Properties::check_all() {
    unsigned row = 0;
    for (Application& application : m_values.applications) {
        application.is_checked = m_is_always_available;
        m_list->set_node_checked(++row, application.is_checked ? TL_checked : TL_unchecked);
    }
}

void Properties::browse() {
    const int answer = MT_create_filebox(nat110("Choose Bitmap File to open"), nat110("Open Bitmap File"), "*.bmp", "",
                                         &m_values.icon);
    if (answer == MT_OK) m_values.icon = CFI_make_full(m_values.icon);  // the palette starts from its own folder
    MT_show_values(m_dialog);
}

// ---- Storing ----
// What the user left alone stays as it is: also the names of applications that aren't installed here.
void Properties::store(Window* window) {
    PAL__change_palette(window, [&] {
        XERCES_DOM_ctx* palette = window->ctx.get();
        PAL__need_subnode(palette, pvtbl_qdxml::ask_root(palette), "Presentation");  // which a palette may lack
        if (m_values.name != m_stored.name) PAL_set_palette_name(palette, m_values.name.c_str());
        if (m_values.icon != m_stored.icon) PAL_set_palette_bitmap(palette, m_values.icon.c_str());
        const std::string names = are_all_checked() ? "All" : join_checked(m_values.applications);
        if (m_values.applications != m_stored.applications) PAL_set_palette_application(palette, names.c_str());
        return true;
    });
    m_stored = m_values;  // only now, or nobody could try again after an error
    if (!PAL__is_dynamic_address(window->url)) PAL__refresh_window(window);
}

bool Properties::apply() {
    const std::string title = nat110("Palette Properties");
    if (m_values.name.empty() && !m_stored.name.empty()) {
        MT_notice(MT_error_notice, title, {nat110("The palette name should not be empty.")});
        return false;
    }
    Window* window = find_window();
    if (!window || !window->ctx || m_values == m_stored) return true;
    const int error = ERROR_catch(source, [&] {
        store(window);
        return 0;
    });
    if (error) MT_notice(MT_error_notice, title, {ERROR_decode(error)});
    return !error;
}

void PAL__show_palette_properties(Window* window) {
    if (window && window->ctx) Properties::show(window);
}
