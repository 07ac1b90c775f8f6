/*
 * Carries out a user's step on a dialog: it checks the value, stores it in the item's variable and
 * runs the item's callbacks in the order a real user would cause them. At most one text field is
 * open for typing in the whole program, and most steps first leave it, which runs its last
 * callbacks. While an entry's callbacks run, an Entry object marks the item, so a rejection puts
 * the variable back and leaves a complaint with the item. OK and Apply refuse to go on while such
 * a complaint can be found.
 */
#include "widgetry/dialogs/mt_input.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <utility>

#include "corebase/l10n.h"
#include "corebase/text.h"
#include "widgetry/dialogs/managed_name.h"
#include "widgetry/dialogs/mt_approve.h"
#include "widgetry/dialogs/mt_internal.h"
#include "widgetry/dialogs/mt_text_limit.h"
#include "widgetry/menus/dyn_pop.h"
#include "widgetry/windows/gwif.h"

UI_source* UI_user = nullptr;

// ---- Entries that a callback rejects ----
namespace {
const DLG_cb_data_s* ask_front_dialog() {
    const auto dialogs = MT_dialogs_in_reach();
    return dialogs.empty() ? nullptr : dialogs[0].get();
}

// While it lives, the callbacks of the item hear of what the user has entered.
class Entry {
public:
    Entry(MT_item_s& item, std::string former)
        : m_item(item), m_former(std::move(former)), m_outer(std::exchange(present, this)) {
        // MT_press_enter holds an Entry while leave_field makes a second one for the same item.
        // Clearing again here would wipe out what the MT_ACTIVATED callback has just complained
        // of.
        const bool goes_on = m_outer && &m_outer->m_item == &item;  // Enter leaves the field too
        if (!goes_on) item.complaint.clear();
    }
    Entry(const Entry&) = delete;
    ~Entry() { present = m_outer; }
    void reject(const std::string& message) const {
        // Only the variable goes back. The shown text is left alone, so the user can mend what was
        // entered.
        m_item.complaint = message;
        MT_write(m_item.data, m_former);
    }
    bool is_in_front() const { return m_front == ask_front_dialog(); }  // a callback may have opened a dialog
    static inline const Entry* present = nullptr;

private:
    MT_item_s& m_item;
    const std::string m_former;  // the variable's value
    const Entry* const m_outer;
    const DLG_cb_data_s* const m_front = ask_front_dialog();
};
}  // namespace

void MT_input_validation_message(const std::string& title, const std::string& message) {
    if (Entry::present && Entry::present->is_in_front())
        Entry::present->reject(message);
    else
        mtErrorDialog(title, {message});
}

const MT_item_s* MT__find_complaint(const MT_item_s& item) {
    // A component that is hidden, insensitive or not editable cuts off everything inside it.
    if (!item.visible || !item.sensitive || !item.editable) return nullptr;
    if (!item.part) return item.complaint.empty() ? nullptr : &item;
    for (const MT_item_s& inner : item.part->items)
        if (const MT_item_s* found = MT__find_complaint(inner)) return found;
    return nullptr;
}

static bool repeat_complaint(DLG_cb_data_s* dialog) {
    for (const MT_item_s& item : dialog->items)
        if (const MT_item_s* field = MT__find_complaint(item)) {
            mtErrorDialog(field->ask_name().empty() ? dialog->title : field->ask_name(), {field->complaint});
            return true;
        }
    return false;
}

// ---- The text field that the user is in ----
static std::weak_ptr<DLG_cb_data_s> open_dialog;
static int open_item = 0;
static std::string value_before_typing;

static void leave_field(DLG_cb_data_s* going_to = nullptr, int item = 0) {
    const auto dialog = open_dialog.lock();
    if (!dialog || (dialog.get() == going_to && item == open_item)) return;
    // Closed before the callback runs, so a step that the callback takes itself finds no open
    // field and doesn't leave it twice. The local pointer keeps the dialog alive meanwhile.
    open_dialog.reset();
    dialog->item(open_item).editing.options.clear();
    const Entry entry(dialog->item(open_item), value_before_typing);
    if (MT__is_on_screen(dialog.get())) MT__tell(dialog.get(), open_item, MT_LEFT);
}

// ---- Values and buttons ----
static bool fits_scale(const MT_item_s& item, const std::string& value) {
    double number;
    return !item.scale || (MT_write(&number, value) && number >= item.scale->minimum && number <= item.scale->maximum);
}

// A component's input box keeps such a text, like any other that is rejected. Its callbacks have no number to hear of.
static bool keep_wrong_number(DLG_cb_data_s* dialog, MT_item_s& box, const std::string& text) {
    if (!dialog->component || (box.kind != MT_INTEGER && box.kind != MT_REAL)) return false;
    box.shown = text;
    box.complaint = nat110(box.kind == MT_INTEGER ? "Enter a whole number" : "Enter a number");
    // The text counts as entered, though the variable keeps its old value.
    return true;
}

// A number field needs no variable to refuse what is no number.
static bool take_value(const MT_item_s& item, const std::string& value) {
    int integer;
    double real;
    if (MT_has_data(item.data)) return MT_write(item.data, value);
    return item.kind == MT_INTEGER ? MT_write(&integer, value) : item.kind != MT_REAL || MT_write(&real, value);
}

// A scale stops only at numbers of so many decimals.
static std::string to_scale(const MT_item_s& item, const std::string& value) {
    double number;
    if (item.kind != MT_SCALE || !item.scale || !MT_write(&number, value)) return value;
    // With 1 decimal, 2.34 becomes 23.4, then 23, then 2.3. The clamp comes last as rounding can
    // pass an end: with 0 decimals and a maximum of 2.5, the value 2.5 rounds to 3 and is brought
    // back to 2.5.
    const double steps = std::pow(10, item.scale->decimals), rounded = std::round(number * steps) / steps;
    return QDS::UString::format("%.14g", std::clamp(rounded, item.scale->minimum, item.scale->maximum)).to_locale();
}

bool MT_enter(DLG_cb_data_s* dialog, int item, const std::string& entered) {
    leave_field(dialog, item);
    if (!MT_describe_excess(dialog->item(item), entered).empty()) return false;
    // Read before take_value overwrites the variable, since a rejection has to restore it.
    std::string former = MT_read(dialog->item(item).data);
    // A number outside the scale is refused, not clamped, for this test comes before to_scale.
    if (!fits_scale(dialog->item(item), entered)) return false;
    const std::string value = to_scale(dialog->item(item), entered);
    if (!take_value(dialog->item(item), value)) return keep_wrong_number(dialog, dialog->item(item), value);
    const Entry entry(dialog->item(item), std::move(former));
    dialog->item(item).shown = value;
    dialog->item(item).editing.insert_position = value.size();
    for (const int reason : {MT_ENTERED, MT_CHANGED, MT_ACTIVATED, MT_LEFT}) {  // comes, types, presses Enter, goes
        // A callback may answer the dialog or take it off the screen; the remaining reasons are
        // then dropped.
        if (MT_ask_whole_dialog(dialog)->response || !MT__is_on_screen(dialog)) break;
        MT__tell(dialog, item, reason);
        dialog->item(item).editing.options.clear();
    }
    return true;
}

void MT_select_rows(DLG_cb_data_s* dialog, int item, const std::vector<int>& rows) {
    // Set before MT_enter, so the callbacks see the whole selection. Rows 3 and 1 give the set 1,
    // 3 and the value 3, the one named first; no rows give -1.
    dialog->item(item).selected_rows = {rows.begin(), rows.end()};
    MT_enter(dialog, item, std::to_string(rows.empty() ? -1 : rows.front()));
}

bool MT_spin(DLG_cb_data_s* dialog, int item, int steps) {
    const MT_item_s& field = dialog->item(item);
    if (!field.spin) return false;
    const auto [minimum, maximum, increment, wraps] = *field.spin;
    const double from = std::atof(field.shown.c_str());
    // A callback registered for MT_SPUN itself gets the number of steps and the present value, and
    // no new value is worked out here.
    if (std::ranges::count(field.callbacks, MT_SPUN, &MT_on::reason)) {  // which has steps of its own
        leave_field(dialog, item);
        QDUI_value_cb_s arrow{MT_SPUN, field.kind, item, steps, from, field.shown};
        return MT_run_callbacks(dialog, item, &arrow).value_or(0);
    }
    double to = std::min(std::max(from + steps * increment, minimum), maximum);
    // Only an arrow pressed at an end wraps. With a range of 0 to 10 and an increment of 3, 9 goes
    // to 10, and the next step up goes to 0.
    if (wraps && to == from && steps * increment != 0) to = from == maximum ? minimum : maximum;
    return MT_enter(dialog, item, QDS::UString::format("%.14g", to).to_locale());  // 0.1 + 0.2 is 0.3
}

static MT_toggle_state ask_next_state(const MT_item_s& toggle) {
    const int state = std::atoi(toggle.shown.c_str());
    // With three states, on is followed by mixed, then off, then on again.
    if (state == MT_ON) return toggle.on_off_only ? MT_OFF : MT_MIXED;
    return state == MT_OFF || toggle.on_off_only ? MT_ON : MT_OFF;
}

bool MT_press(DLG_cb_data_s* dialog, int item) {
    leave_field(dialog, item);
    const bool folds = dialog->item(item).kind == MT_GROUP && MT_has_data(dialog->item(item).data);
    if (dialog->item(item).kind == MT_TOGGLE || folds)
        return MT_enter(dialog, item, std::to_string(ask_next_state(dialog->item(item))));
    const std::weak_ptr<DLG_cb_data_s> alive = dialog->weak_from_this();
    // What counts is whether there was an answer, not which: 0 is still a press. The callback may
    // have closed the dialog, hence the weak pointer.
    if (MT__tell(dialog, item, MT_ACTIVATED)) {
        if (!alive.expired()) MT__browse_managed_name(dialog);
        return true;
    }
    if (dialog->component)
        return MT__call(dialog->component, MT_fn_can_be_pressed).value_or(0) &&
               MT__call(dialog->component, MT_fn_press);
    if (dialog->item(item).kind != MT_BUTTON || !dialog->modal) return false;
    // Without a callback the button ends a modal dialog, with its own item number as the response.
    mtEndEventLoop(dialog, item);
    return true;
}

// The callback answers 0 to stay, 1 to go on, or a response of its own. Only without a callback does Apply end.
void MT_press_button(DLG_cb_data_s* dialog, int button) {
    // Leaving comes first, since the field's last callbacks may add a complaint that the next
    // check must see.
    leave_field();
    const auto [response, callback] = MT__nav_buttons[button];
    if ((response == MT_OK || response == MT_APPLY) && repeat_complaint(dialog)) return;
    if (response == MT_OK && !MT__raise(dialog, MT_APPROVE_CB).value_or(1)) return;
    const int answer = MT__raise(dialog, callback).value_or(response);
    if (answer < 0)
        mtEndEventLoop(dialog, answer);
    else if (answer && response == MT_APPLY)
        MT__settle(dialog, response);
    else if (answer)
        mtEndEventLoop(dialog, response);
}

// ---- Typing ----
bool MT_type(DLG_cb_data_s* dialog, int item, const std::string& text) {
    const int kind = dialog->item(item).kind;
    if (kind != MT_TEXT && kind != MT_WIDE_TEXT && kind != MT_COMBO_BOX) return false;
    leave_field(dialog, item);
    if (open_dialog.expired()) {
        open_dialog = dialog->weak_from_this();
        open_item = item;
        // Kept from before the first key, so a rejection at Enter or on leaving undoes all the
        // typing, not just the last character.
        value_before_typing = MT_read(dialog->item(item).data);
        MT__tell(dialog, item, MT_ENTERED);
    }
    // A callback may close the field between two keys, and the rest of the text is then dropped.
    for (std::size_t at = 0; at < text.size() && !open_dialog.expired();) {
        const std::string character(STR_cut(std::string_view(text).substr(at), text.size(), 1));
        at += character.size();
        QDUI_value_cb_s key{.reason = MT_KEY, .kind = kind, .item = item, .text = character};
        MT_run_callbacks(dialog, item, &key);
        // The callbacks see the key first and can keep it out. A text that would get too long ends
        // the typing.
        if (key.accept && !MT__insert_text(dialog, item, character)) break;
    }
    return true;
}

bool MT_press_enter() {
    const auto dialog = open_dialog.lock();
    if (!dialog) return false;
    dialog->item(open_item).editing.options.clear();
    // Lives until leave_field is done, so that Enter and leaving count as one entry.
    const Entry entry(dialog->item(open_item), value_before_typing);
    MT__tell(dialog.get(), open_item, MT_ACTIVATED);
    leave_field();
    return true;
}

bool MT_press_tab() {
    const auto [field, field_item] = MT_gwif_ask_focus();
    const bool is_typing = !open_dialog.expired();
    if (!is_typing && !field) return false;
    const auto dialog = is_typing ? open_dialog.lock() : field->shared_from_this();
    const int item = is_typing ? open_item : field_item;
    QDUI_value_cb_s tab{.reason = MT_KEY, .kind = dialog->item(item).kind, .key = MT_tab_key};
    MT_run_callbacks(dialog.get(), item, &tab);
    leave_field();
    return true;
}

bool MT_choose_completion(const std::string& text) {
    const auto dialog = open_dialog.lock();
    if (!dialog) return false;
    // A copy, because chosen points into it and the item's own list is cleared below.
    const MT_rows options = dialog->item(open_item).editing.options;
    auto chosen = std::ranges::find(options, text);
    // An exact match goes first. After that, the added space keeps a short name from matching a
    // longer one: M6 finds "M6 x 20" but not "M60".
    if (chosen == options.end())
        chosen =
            std::ranges::find_if(options, [&](const std::string& option) { return option.starts_with(text + " "); });
    if (chosen == options.end()) return false;
    for (const int reason : {MT_COMPLETION_HIGHLIGHTED, MT_COMPLETION_CHOSEN}) {
        QDUI_value_cb_s value{.reason = reason, .kind = MT_TEXT, .item = open_item, .text = *chosen};
        if (reason == MT_COMPLETION_CHOSEN) dialog->item(open_item).editing.options.clear();
        MT_run_callbacks(dialog.get(), open_item, &value);
    }
    return true;
}

// ---- Popup menus ----
static std::shared_ptr<DYN_POP_manager_list_s> popup_menu;
// Hands a menu over: a callback leaves it here while MT_open_popup_menu runs, which then takes it
// out and empties the place. DYN_POP_free_list frees the menu when its last holder lets go.
void MT_show_popup_menu(DYN_POP_manager_list_s* menu) { popup_menu.reset(menu, DYN_POP_free_list); }

std::shared_ptr<DYN_POP_manager_list_s> MT_open_popup_menu(DLG_cb_data_s* dialog, int item) {
    leave_field(dialog, item);
    MT__tell(dialog, item, dialog->item(item).kind == MT_PULLDOWN ? MT_ACTIVATED : MT_MENU_REQUESTED);
    return std::exchange(popup_menu, nullptr);
}
