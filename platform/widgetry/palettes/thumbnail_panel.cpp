// The palettes' panel: the toolbar and the list of the tab in front. It is a dialog, which is made anew for each tab.
#include <algorithm>
#include <iterator>
#include <memory>
#include <utility>

#include "corebase/l10n.h"
#include "widgetry/dialogs/mt_change.h"
#include "widgetry/dialogs/mt_combo.h"
#include "widgetry/menus/toolbar_control.h"
#include "widgetry/palettes/thumbnail_internal.h"
#include "widgetry/palettes/thumbnail_user.h"
#include "widgetry/session/evt.h"
#include "widgetry/windows/frame.h"

using Control = MT_toolbar_control_s;

namespace {
// The dialog's items refer to its members, so it must keep its address and outlive the dialog.
struct Field {  // what the dialog shows of a control
    std::string name;
    std::string text{};
    int row = 0;
    bool is_sensitive = true;
};
using Fields = std::vector<std::unique_ptr<Field>>;

struct Panel {
    TNL_tab_s* tab;
    DLG_cb_data_s* dialog = nullptr;
    std::shared_ptr<Fields> fields{};  // the dialog holds them too: it outlives the step that closes it
    int callback = 0;
};
}  // namespace
static auto& panel = *new Panel;  // not taken down at exit; without a tab it is closed
bool MT_is_thumbnail_panel(const DLG_cb_data_s* dialog) { return panel.dialog == dialog; }

// ---- Its toolbar ----
static std::vector<Control*> ask_controls() {
    std::vector<Control*> controls;
    // 0 stands for a list without a toolbar; such a list, like one whose toolbar is hidden, gets a
    // panel without controls.
    const int toolbar = panel.tab->list ? panel.tab->list->toolbar : 0;
    if (!toolbar || !MT_ask_toolbar_state(toolbar).visible) return controls;
    for (Control& control : MT_ask_toolbar_controls())
        if (control.toolbar == toolbar) controls.push_back(&control);
    return controls;
}

// Carries the user's input from the dialog to the control. The control is looked up by name, since
// it may have been deleted after the dialog was built; then nothing happens. It gets its new
// values before the event goes out, so that whoever receives it can read them there.
static void tell(const Field& field) {
    const auto found = std::ranges::find(MT_ask_toolbar_controls(), field.name, &Control::name);
    if (found == MT_ask_toolbar_controls().end()) return;
    found->text = field.text;
    found->chosen = field.row;
    MT_send_toolbar_event(&*found, {MT_TOOLBAR_CHANGED, field.row, field.text});
}

// A button reports any reason, the others a change. A control without rows becomes a combo box,
// which edits the text; one with rows becomes an option menu, which edits the row's index.
static MT_item_s make_item(const Control& control, Field& field) {
    const MT_enabled_if is_enabled{[&field] { return field.is_sensitive; }};
    const MT_on changed(control.is_button ? MT_ANY_REASON : MT_CHANGED, [&field](auto*, auto*) { tell(field); });
    if (control.is_button) return {MT_BUTTON, control.label, changed, is_enabled};
    if (control.rows.empty()) return {MT_COMBO_BOX, control.label, &field.text, changed, is_enabled};
    MT_rows rows;
    for (const Control::Row& row : control.rows) rows.push_back(row.label);
    return {MT_OPTION_MENU, control.label, &field.row, rows, changed, is_enabled};
}

// Its rows may come only now. Which of them is chosen has been said before, with the list's view type.
static void fill(Control* control) {
    const int chosen = control->chosen;
    MT_send_toolbar_event(control, {MT_TOOLBAR_SHOW});
    control->chosen = chosen;
}

static void ask_state(Control* control) {
    for (const auto event : {MT_TOOLBAR_OPENS, MT_TOOLBAR_ASK_SENSITIVITY}) MT_send_toolbar_event(control, {event});
}

// `number` is both the index of the field and that of the dialog item, as build() puts the
// controls first and in the same order.
static void show_state(const Control& control, int number) {
    Field& field = *(*panel.fields)[number];
    field.is_sensitive = control.sensitive;
    field.text = control.text;
    field.row = control.chosen;
    if (control.is_button) return;
    if (control.rows.empty()) return MT_change_combo_list(panel.dialog, number, control.offers);
    // Rows are hidden rather than left out, so that `chosen` still counts all of them.
    for (int row = 0; row < std::ssize(control.rows); ++row)
        MT_change_opt_menu_visibility(panel.dialog, number, row, control.rows[row].visible);
}

// ---- The panel ----
static void take_down() {
    // The pointer is cleared first: whatever runs during the deletion no longer takes this dialog
    // for the panel, and a second call does nothing.
    if (DLG_cb_data_s* dialog = std::exchange(panel.dialog, nullptr)) MT_delete_persistent_dialog(dialog);
}

static void build(const std::vector<Control*>& controls) {
    take_down();
    panel.fields = std::make_shared<Fields>();
    MT_items items;
    for (const Control* control : controls) {
        // Allocated one by one, so that the references in the items hold while the vector grows.
        Field& field = *panel.fields->emplace_back(std::make_unique<Field>(control->name));
        items.push_back(make_item(*control, field));
    }
    items.push_back({MT_THUMBNAIL_LIST});
    const MT_on close(MT_ANY_REASON, [](auto*, auto*) { MT_activate_thumbnail_list(nullptr); });
    items.push_back({MT_BUTTON, nat110("Close"), close});
    // Does nothing when called; its capture keeps the fields alive as long as the dialog keeps its
    // items, even after `panel.fields` has moved on to the next dialog.
    items.push_back({MT_DESTROY_CB, [kept = panel.fields](auto*, auto*) {}});
    panel.dialog = MT_create_persistent_dialog("", panel.tab->title, items);
    MT_manage_persistent_dialog(panel.dialog);
}

static bool is_available(const TNL_tab_s& tab) { return !tab.is_available || tab.is_available(tab.client); }

// After each step: only the controls are asked, whatever the list holds.
static void follow() {
    // Notices a dialog that was closed by other means than the button below the list.
    const bool was_closed = panel.dialog && MT_ask_dialog_vis(panel.dialog) != 0;
    // The list may have been deleted during the step, or the application changed. Closing also
    // removes this callback.
    if (was_closed || !panel.tab->list || !is_available(*panel.tab)) return MT_activate_thumbnail_list(nullptr);
    const std::vector<Control*> controls = ask_controls();
    const auto shows = [](const Control* control, const auto& field) { return control->name == field->name; };
    // Compares names in their order. As long as they agree the dialog stays and just gets new
    // values; if a toolbar with two controls is hidden, none stands against two fields, and the
    // dialog is rebuilt.
    if (!panel.dialog || !std::ranges::equal(controls, *panel.fields, shows)) {
        // Has to come before build(), which reads the rows to choose between combo box and option
        // menu and to fill the latter.
        std::ranges::for_each(controls, fill);
        build(controls);
    }
    // Comes before show_state(), which copies what the controls hold by then.
    std::ranges::for_each(controls, ask_state);
    panel.dialog->title = panel.tab->title;
    for (int number = 0; number < std::ssize(controls); ++number) show_state(*controls[number], number);
    MT_show_values(panel.dialog);
}

// ---- Tabs ----
static auto& tabs() {
    // A std::list, because callers keep pointers to their tabs while others are added, moved or
    // removed.
    static auto& tabs = *new std::list<TNL_tab_s>;
    return tabs;
}
// Compares addresses without following `tab`, so null or a tab that is already gone simply isn't
// found.
static auto find(const TNL_tab_s* tab) {
    return std::ranges::find_if(tabs(), [&](const TNL_tab_s& other) { return &other == tab; });
}

TNL_tab_s* MT_register_thumbnail_list(TNL_tab_s tab) { return &tabs().emplace_back(std::move(tab)); }
void MT_unregister_thumbnail_list(const TNL_tab_s* tab) {
    const auto place = find(tab);
    if (place == tabs().end()) return;
    // The panel lets go of the tab first, while the tab and its list still exist; then the list
    // goes, and the tab last.
    if (panel.tab == tab) MT_activate_thumbnail_list(nullptr);
    MT_delete_thumbnail_list(place->list);
    tabs().erase(place);
}
const std::list<TNL_tab_s>& MT_ask_thumbnail_tabs() { return tabs(); }

void MT_activate_thumbnail_list(const TNL_tab_s* tab) {
    const auto place = find(tab);
    // The tab is in front already: its dialog is managed again and not rebuilt.
    if (panel.tab && panel.tab == tab) return MT_manage_persistent_dialog(panel.dialog);
    // Each activation adds the callback once, so the former one must go, or follow() would run
    // twice after a step.
    if (panel.tab) EVT_remove_event_cb(panel.callback);
    panel.tab = nullptr;
    take_down();
    // Null or an unknown tab ends here, with the panel closed.
    if (place == tabs().end()) return;
    // Runs while no tab is active, and is skipped as long as the tab has a list; if that was
    // deleted, the content is made anew.
    if (!place->list && place->create_contents) place->create_contents(place->client);
    panel.tab = &*place;
    panel.callback = EVT_add_event_cb(follow);
    // Builds the dialog at once instead of after the next step. If the tab still has no list, this
    // closes the panel again.
    follow();
}
const TNL_tab_s* MT_ask_active_thumbnail_tab() { return panel.tab; }

void MT_thumbnail_reposition_tab(const TNL_tab_s* tab, bool up) {
    const auto place = find(tab);
    if (place == tabs().end()) return;
    // Splicing moves the node itself, so pointers to the tab stay valid, the panel's included.
    // From A, B, C, moving B up gives B, A, C, and moving it down gives A, C, B. At either end
    // nothing happens.
    if (up && place != tabs().begin()) tabs().splice(std::prev(place), tabs(), place);
    if (!up && std::next(place) != tabs().end()) tabs().splice(place, tabs(), std::next(place));
}

TNL_thumbnail_list_s* MT_create_thumbnail_list(TNL_tab_s* tab, TNL_callbacks_s callbacks) {
    // A tab has one list at most; pointers to the former one are void from here on.
    MT_delete_thumbnail_list(tab->list);
    return tab->list = new TNL_thumbnail_list_s{.tab = tab, .callbacks = std::move(callbacks)};
}

int MT_create_panel_toolbar(TNL_thumbnail_list_s* list) {
    // The number is kept in the list, where ask_controls() looks for it.
    return list->toolbar = list->tab ? MT_show_toolbar(list->tab->url, false) : 0;
}
