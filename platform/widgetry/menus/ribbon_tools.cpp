/*
 * Puts ribbon tabs and their controls on the screen as persistent dialogs. Setters change a
 * control's own item and order a redraw of its tab, which later copies the items into the dialog.
 * Input comes back through the item's callback to the control, which takes the new value and tells
 * its listeners. All controls share one pointer: when it goes to another control, the one before
 * is told first that it was left.
 */
#include "widgetry/menus/ribbon_tools.h"

#include <algorithm>
#include <utility>

#include "corebase/error.h"
#include "corebase/scope.h"
#include "widgetry/dialogs/mt_color.h"
#include "widgetry/dialogs/mt_text.h"
#include "widgetry/session/answer.h"
#include "widgetry/session/evt.h"

namespace QDS::UITools::RibbonUI {

// The order counts, as a new control joins the last tab. The list is never freed, so static tabs
// can still take themselves out at exit.
static auto& tabs = *new std::vector<ContextTool*>;
static bool unfolded = false;

// ---- The pointer ----
struct Pointer {
    static inline Action* on = nullptr;
    static inline bool busy = false;  // a handler runs, whose questions the user answers without leaving the control

    static void tell(const std::function<void()>& handlers) {
        const Meanwhile done(busy, true);
        handlers();
    }
    static void leave() {
        // The pointer is cleared before the handler runs, so a handler that leaves again finds
        // nothing, and on_left isn't repeated.
        if (Action* left = std::exchange(on, nullptr)) tell([&] { left->on_left(); });
    }
};

Action* AskPointedAt() { return Pointer::busy ? nullptr : Pointer::on; }
void LeavePointedAt() { Pointer::leave(); }

void Action::take_pointer(const std::function<void()>& handlers) {
    // The other control ends its preview before this one begins. Moving within the same control
    // ends nothing.
    if (Pointer::on != this) Pointer::leave();
    Pointer::on = this;
    Pointer::tell(handlers);
}

void Action::drop_pointer() {
    // A choice in the control under the pointer clears it without on_left, so listeners hear of
    // the choice and not of a cancelled preview.
    if (Pointer::on != this) Pointer::leave();
    Pointer::on = nullptr;
}

std::vector<Action*> AskControlsInReach() {
    std::vector<Action*> controls;
    const auto in_reach = MT_dialogs_in_reach();
    for (const ContextTool* tab : tabs)
        if (tab->m_dialog && std::ranges::count(in_reach, tab->m_dialog->shared_from_this()))
            std::ranges::copy_if(tab->m_controls, std::back_inserter(controls), &Action::GetAvailability);
    return controls;
}

// ---- Tabs ----
bool IsUnfolded() { return unfolded; }
void SetUnfolded(bool now) {
    unfolded = now;
    // The tabs redraw later, so the listeners below are told before the dialogs have come or gone.
    for (ContextTool* tab : tabs) tab->redraw_soon();
    FoldedOrUnfolded().tell();
}

Notification<>& FoldedOrUnfolded() {
    static auto& listeners = *new Notification<>;
    return listeners;
}

ContextTool::ContextTool(const std::string& identifier) : m_title(identifier) { tabs.push_back(this); }
ContextTool::~ContextTool() {
    // The waiting procedure holds this tab and must not outlive it.
    EVT_remove_workproc(m_redraw);
    take_down();
    std::erase(tabs, this);
}

void ContextTool::Activate(bool active) {
    // A preview on this tab ends now, without waiting for the redraw.
    if (!active && std::ranges::count(m_controls, Pointer::on)) Pointer::leave();
    m_active = active;
    redraw_soon();
}

void ContextTool::redraw_soon() {
    // Several changes in a row share one redraw: a number other than 0 means that one is waiting
    // already.
    if (!m_redraw) m_redraw = EVT_add_workproc([this] { redraw(); });
}

void ContextTool::redraw() {
    // Reset first, so that changes from here on can order another redraw.
    m_redraw = 0;
    if (!m_active || !unfolded) return take_down();
    const bool is_new = !m_dialog;
    // Item i belongs to control i. The labels only hold the places until the loop below fills them
    // in, before the dialog is shown.
    if (is_new) m_dialog = MT_create_persistent_dialog("", m_title, MT_items(m_controls.size(), {MT_LABEL}));
    for (int i = 0; i < std::ssize(m_controls); ++i) m_controls[i]->put_on(m_dialog->item(i));
    if (is_new) MT_manage_persistent_dialog(m_dialog);
}

void ContextTool::take_down() {
    if (m_dialog) MT_delete_persistent_dialog(std::exchange(m_dialog, nullptr));
}

// ---- What all controls have ----
static ContextTool& ask_latest_tab() {
    if (tabs.empty()) ERROR_internal("ribbon", __LINE__, "A control needs a tab to stand on");
    return *tabs.back();
}

Action::Action(const std::string& identifier, MT_item_kind kind) : m_item(kind), m_tab(ask_latest_tab()) {
    m_item.identifier = identifier;
    // The item points at this control's text and its callback holds this, so the control can't be
    // copied, and the dialog must come down before the control goes.
    m_item.data = &m_text;
    m_item.callbacks.emplace_back(MT_ANY_REASON, [this](auto*, QDUI_value_cb_s* value) { hear(*value); });
    // The dialog has as many items as there were controls when it was made, so it goes before the
    // list changes.
    m_tab.take_down();
    m_tab.m_controls.push_back(this);
}

Action::~Action() {
    // No on_left here: the derived part is gone by now, and the call would not reach it.
    if (Pointer::on == this) Pointer::on = nullptr;
    m_tab.take_down();
    std::erase(m_tab.m_controls, this);
}

MT_item_s& Action::edit() {
    // Ordered before the caller changes the item, which works because the redraw runs later.
    m_tab.redraw_soon();
    return m_item;
}

void Action::SetTitle(const std::string& title) { edit().label = title; }
void Action::SetTooltipText(const std::string& text) { edit().tooltip = text; }
void Action::SetIcon(const std::string& icon) { edit().bitmap = icon; }
void Action::SetAvailability(bool available) { edit().visible = available; }
void Action::SetSensitivity(bool sensitive) { edit().sensitive = sensitive; }

void Action::SetIndeterminateValue(const std::string& text) {
    // Without a value, an edit box that is left and a slider that the pointer leaves tell their
    // listeners nothing.
    m_value.reset();
    edit().shown = text;
}

void Action::show(int value) {
    m_value = value;
    edit().shown = std::to_string(value);
}

void Action::put_on(MT_item_s& item) {
    item = m_item;
    // Replaces the bound text, and with it anything typed that the control has not taken.
    m_text = item.shown;
    if (!m_value && item.kind == MT_OPTION_MENU && !item.shown.empty()) item.tooltip = item.shown;  // no row says it
}

void Action::hear(const QDUI_value_cb_s& value) {
    // A redraw would write the old value over half-typed text, so an edit box orders one only when
    // its text is entered or it is left.
    const bool is_typing = m_item.kind == MT_TEXT && value.reason != MT_ACTIVATED && value.reason != MT_LEFT;
    if (value.reason == MT_ENTERED) MT_text_set_selection(m_tab.m_dialog, value.item, 0, value.text.size());
    if (!is_typing) m_tab.redraw_soon();  // what the control doesn't take goes again
    Pointer::tell([&] { on_user(value); });
}

// ---- Edit boxes ----
void IntegerEditBox::SetSpinRange(int least, int most, int increment) {
    edit().spin = {double(least), double(most), double(increment)};
}

void IntegerEditBox::on_user(const QDUI_value_cb_s& value) {
    // Reports the last value taken, not what is typed in the box.
    if (value.reason == MT_LEFT && m_value) FocusLeft.tell(int(*m_value));
    if (value.reason != MT_ACTIVATED) return;
    int number = 0;
    // Refused before anything changes, so the value and the pointer stay as they were.
    if (!MT_write(&number, value.text)) throw UI_refused("Enter a whole number.");
    drop_pointer();
    show(number);
    ValueEntered.tell(number);
}

// ---- Lists ----
void ComboBox::on_user(const QDUI_value_cb_s& value) {
    if (value.reason != MT_CHANGED) return;
    drop_pointer();
    show(value.integer);
    ItemChosen.tell(value.integer);
}

void ComboBox::PointAt(int item) {
    // Pointing leaves the chosen item and the shown value alone, unlike on a slider.
    take_pointer([&] { ItemPointedAt.tell(item); });
}

// ---- Sliders ----
void IntegerSlider::on_user(const QDUI_value_cb_s& value) {
    if (value.reason != MT_CHANGED) return;
    drop_pointer();
    show(value.integer);
    PositionChanged.tell(value.integer);
}

void IntegerSlider::PointAt(int position) {
    take_pointer([&] {
        show(position);
        ThumbTracked.tell(position, Phase::moving);
    });
}

void IntegerSlider::on_left() {
    if (!m_value) return;
    // Leaving ends the drag where the thumb stands: after PointAt(40), listeners get 40 as
    // released and then 40 as the new position. The copy keeps both the same even if the first
    // listener sets another value.
    const int position = *m_value;
    ThumbTracked.tell(position, Phase::released);
    PositionChanged.tell(position);
}

// ---- Toggles ----
void Toggle::on_user(const QDUI_value_cb_s& value) {
    if (value.reason != MT_CHANGED) return;
    drop_pointer();
    show(value.integer);
    StateChanged.tell(value.integer);
}

// ---- Colours ----
void ObjectColorTool::SetColorID(int color) {
    // Not done with show, which would write the number instead of the colour's description.
    m_value = color;
    edit().shown = MT_describe_color(color);
}

void ObjectColorTool::open_palette() {
    // However often the pointer moves, the palette is told open once, and closing tells only if it
    // was open.
    if (!std::exchange(m_open, true)) PaletteOpened.tell();
}

void ObjectColorTool::close_palette() {
    if (std::exchange(m_open, false)) PaletteClosed.tell();
}

void ObjectColorTool::on_user(const QDUI_value_cb_s& value) {
    if (value.reason != MT_ACTIVATED) return;
    const int color = MT_need_color(value.text);
    drop_pointer();
    // After a preview the palette is open already and this tells nothing; for a typed colour it
    // opens here, so that the choice comes between opening and closing either way.
    open_palette();
    SetColorID(color);
    ColorChosen.tell(color);
    close_palette();
}

void ObjectColorTool::PointAt(int color) {
    take_pointer([&] {
        open_palette();
        ColorPreviewed.tell(color);
    });
}

void ObjectColorTool::on_left() {
    // The preview ends before the palette closes. The control's own colour needs no restoring,
    // since pointing never changed it.
    PreviewEnded.tell();
    close_palette();
}

}  // namespace QDS::UITools::RibbonUI
