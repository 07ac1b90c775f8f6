// The dialog that lists the palettes' tabs.
#include <algorithm>

#include "corebase/error.h"
#include "corebase/l10n.h"
#include "qdutilsint/help/help.h"
#include "qdutilsint/palettes/palette_dialogs.h"
#include "src/palettes/customize.h"
#include "src/palettes/loading.h"
#include "src/palettes/module.h"
#include "src/palettes/properties.h"
#include "widgetry/dialogs/mt_dialog.h"
#include "widgetry/dialogs/mt_tree.h"
#include "widgetry/palettes/thumbnail_user.h"
#include "widgetry/trees/easytl_app.h"

using Window = PAL__window_info_s;
constexpr char source[] = "pal_customize";

namespace {

// Built for one showing of the dialog. Its buttons and callbacks hold this object's address, so it
// has to live until mtDialogExtended returns.
class CustomizeDialog {
public:
    void run();

private:
    void add_actions(int section);
    void add_button(const char* label, const char* bitmap, bool (CustomizeDialog::*allows)() const,
                    void (*act)(Window* window));
    void fill(DLG_cb_data_s* dialog);
    void list_windows(const Window* selected);
    void select(const std::vector<int>& rows);

    Window* ask_neighbour(int distance) const;
    bool can_move_up() const;
    bool can_move_down() const;
    // With nothing selected nothing is permitted, which greys out the buttons that ask here.
    bool permits(unsigned flag) const { return m_selected && m_selected->window_type & flag; }
    bool can_close() const { return permits(PAL_may_close); }
    bool can_refresh() const { return permits(PAL_may_refresh); }
    bool has_properties() const { return permits(PAL_has_properties); }

    MT_items m_items;
    QDS::EASYTL_app* m_list = nullptr;
    std::vector<Window*> m_windows;  // row 1 is the first
    // Not owned. It has to be set anew whenever the list changes, as the window may have been
    // closed.
    Window* m_selected = nullptr;
    QDS::Connection m_tabs_changed;
};

}  // namespace

// ---- What can be done with the selected palette ----
Window* CustomizeDialog::ask_neighbour(int distance) const {
    // If nothing is selected, the search ends behind the last window. With three windows and a
    // distance of -1 that gives 2, a valid place, so the range alone isn't enough and m_selected
    // is tested as well.
    const auto place = std::ranges::find(m_windows, m_selected) - m_windows.begin() + distance;
    const bool is_there = m_selected && place >= 0 && place < std::ssize(m_windows);
    return is_there ? m_windows[place] : nullptr;
}

// What the user can't close stays in front.
bool CustomizeDialog::can_move_up() const {
    const Window* before = ask_neighbour(-1);
    // Only the very first place is guarded. With A, B and C, where A can't be closed, B can't pass
    // A, but C can pass B whatever B is.
    return before && (before->window_type & PAL_may_close || before != m_windows.front());
}
bool CustomizeDialog::can_move_down() const {
    const Window* after = ask_neighbour(1);
    // Any window but the first may move down if another follows. The first would give up the
    // front, so it needs a dynamic address or a follower that can't be closed either. A follower
    // implies a selection, so m_selected isn't null here.
    return after &&
           (ask_neighbour(-1) || PAL__is_dynamic_address(m_selected->url) || !(after->window_type & PAL_may_close));
}

// ---- The list ----
void CustomizeDialog::select(const std::vector<int>& rows) {
    // Rows count from 1 and the vector from 0, so row 1 is m_windows[0].
    m_selected = rows.empty() ? nullptr : m_windows.at(rows.front() - 1);
    // The flags are brought up to date here because the buttons read them from the window through
    // permits.
    if (m_selected) PAL__update_window_type(m_selected);
}

void CustomizeDialog::list_windows(const Window* selected) {
    m_list->DeleteAllRows();
    m_windows = PAL__ask_tab_windows();
    int row = 0;
    for (const Window* window : m_windows) {
        PAL__presentation_s shown = PAL__ask_window_presentation(window);
        // An entry "A,B" is shown as two lines in its cell.
        std::ranges::replace(shown.application, ',', '\n');
        TL_item_s* item = m_list->AddRow(QDS::EASYTL_app::top, ++row, shown.name);
        const std::string icon = shown.icon.empty() ? "palette.bmp" : shown.icon;
        m_list->GetTree()->SetItemIcons(item, icon, icon);
        m_list->GetTree()->SetCellText(item, 1, shown.application);
        m_list->GetTree()->SetCellText(item, 2, shown.url);
    }
    // A null or unknown window isn't found, which leaves the rows empty and nothing selected.
    const auto place = std::ranges::find(m_windows, selected);
    std::vector<int> rows;
    if (place != m_windows.end()) rows.push_back(static_cast<int>(place - m_windows.begin()) + 1);
    m_list->SelectRows(rows);
    // Called directly, so that m_selected is right whether or not SelectRows reports back. With no
    // rows it also drops the pointer to a window that may no longer exist.
    select(rows);
}

void CustomizeDialog::fill(DLG_cb_data_s* dialog) {
    m_list = QDS::EASYTL_appFactory::Create(
        MT_find_tree(dialog), nat110("Name"),
        {.multiple = false, .on_selection = [this] { select(m_list->AskSelectedRows()); }});
    m_list->AddColumn(nat110("Application"));
    m_list->AddColumn(nat110("##57Location"));
    list_windows(nullptr);
    m_tabs_changed = PAL__tabs_changed().connect([this, dialog](const Window* window) {
        list_windows(window);
        const bool is_covered = MT_is_thumbnail_panel(MT_dialogs_in_reach().front().get());
        if (is_covered) MT_manage_persistent_dialog(dialog);  // the panel's buttons aren't meant yet
    });
}

// ---- The dialog ----
void CustomizeDialog::add_actions(int section) {
    for (const PAL__customize_action_s& action : PAL__ask_customize_actions()) {
        // An action without available_cb is always offered. One that isn't available gets no
        // button at all, unlike one that is merely insensitive.
        if (action.section != section || (action.available_cb && !action.available_cb(action.name.c_str()))) continue;
        // The reference outlives this loop: it leads into the registered list, not to a copy on
        // the stack.
        const auto run = [&action](auto*, auto*) { action.activate_cb(action.name.c_str()); };
        MT_item_s button{MT_BUTTON, nat110(action.label.c_str()), MT_on(MT_ACTIVATED, run)};
        if (section == PAL_OPEN_CUST_SECTION) button.bitmap = action.bitmap;
        // This is asked once, while the dialog is being built. The buttons of add_button, in
        // contrast, have a condition that can be asked again as the selection changes.
        button.sensitive = !action.sensitive_cb || action.sensitive_cb(action.name.c_str());
        m_items.push_back(std::move(button));
    }
}

void CustomizeDialog::add_button(const char* label, const char* bitmap, bool (CustomizeDialog::*allows)() const,
                                 void (*act)(Window* window)) {
    m_items.push_back({MT_BUTTON, nat110(label), MT_attribute(MT_BITMAP, bitmap),
                       MT_enabled_if([this, allows] { return (this->*allows)(); }),
                       MT_on(MT_ACTIVATED, [this, act](auto*, auto*) { act(m_selected); })});
}

void CustomizeDialog::run() {
    const auto begin_columns = [this](int count) {
        m_items.push_back({MT_COLUMNS, "", MT_attribute(MT_ROWS_OR_COLUMNS, count)});
    };
    // The first number has to match the count of add_button calls below, so that they stand in one
    // row.
    constexpr int buttons = 5, most_columns = 3;
    add_actions(PAL_OPEN_CUST_SECTION);
    begin_columns(buttons);
    add_button("Move Up", "arrowup", &CustomizeDialog::can_move_up,
               [](Window* window) { PAL__reposition_window(window, true); });
    add_button("Move Down", "arrowdown", &CustomizeDialog::can_move_down,
               [](Window* window) { PAL__reposition_window(window, false); });
    add_button("Close", "delete", &CustomizeDialog::can_close, [](Window* window) { PAL__close_window(window); });
    add_button("Refresh", "update_arrow_blue", &CustomizeDialog::can_refresh,
               [](Window* window) { PAL__refresh_window(window); });
    add_button("Properties", "edit", &CustomizeDialog::has_properties, PAL__show_palette_properties);
    m_items.push_back({MT_COLUMNS_END});
    m_items.push_back({MT_TREE});

    // The place is remembered because the columns have to be opened before the actions, but their
    // number is known only after add_actions has left out the unavailable ones.
    const std::size_t grid = m_items.size();
    add_actions(PAL_ACTION_CUST_SECTION);
    // Two actions get two columns, five get three and so a second row. With none, neither the
    // beginning nor the end of a grid is added.
    if (const int actions = static_cast<int>(m_items.size() - grid)) {
        m_items.insert(m_items.begin() + static_cast<long>(grid),
                       {MT_COLUMNS, "", MT_attribute(MT_ROWS_OR_COLUMNS, std::min(actions, most_columns))});
        m_items.push_back({MT_COLUMNS_END});
    }
    // The tree can be found only once the dialog exists, so the list is filled by this callback
    // and not here.
    m_items.push_back({MT_START_CB, [this](DLG_cb_data_s* dialog, auto*) { fill(dialog); }});
    m_items.push_back({MT_NAV_BUTTONS, "", MT_attribute(MT_SENSITIVE, 1, 0, 0, 0)});  // nothing to take back
    mtDialogExtended("", nat110("Palettes"), m_items);
}

void PAL_customize_dialog() {
    const HELP_context help("gwy_pal_cust");
    ERROR_catch(source, [] {
        CustomizeDialog().run();
        return 0;
    });
}
