// Values that the user types into the dialog or into a field beside a handle.
#include <algorithm>
#include <cmath>

#include "corebase/error_texts.h"
#include "corebase/l10n.h"
#include "dmt_private.h"
#include "modelstore/context.h"
#include "modelstore/exp_errors.h"
#include "modelstore/exp_text.h"
#include "qdutilsint/expressions/exp_ui_errors.h"
#include "widgetry/dialogs/message.h"
#include "widgetry/dialogs/mt_input.h"
#include "widgetry/windows/gwif.h"

using QDS::Math::Point3;
using Item = DMT_input_item_s;
using Field = DMT_data_field_s;
using Manager = DMT_manager_data_s;
using Value = DMT__value_t;

namespace {
// A Spot without an item means that nothing was found, so test the item before calling field(). It
// points into the manager's items and must not be used once they are gone.
struct Spot {  // a field of an item
    Item* item = nullptr;
    int index = -1;
    const Field& field() const { return item->fields[index]; }
};

enum class Ending {
    left,      // an empty formula is dropped in silence; other errors go to the status area
    pending,   // a gesture came between: all errors go there
    confirmed  // errors are told in a box
};
}  // namespace

// ---- Values ----
static Value choose(int type, int integer, double real, const char* text) {
    // A label gives the empty value in silence, an unknown type gives it with a message.
    // DMT__ask_stored answers empty for both as well, so commit_value sees no change and stops
    // there.
    if (type == MT_INTEGER) return integer;
    if (type == MT_REAL) return real;
    if (type == MT_TEXT) return std::string(text);
    if (type != MT_LABEL) ERROR_lprintf("Unhandled MT_TYPE\n");
    return {};
}

// The answer is a copy, read through the type that value_type names, so item_value must really
// point to an int, a double or characters as that type says. Without a variable the answer is
// empty, and the displays skip it.
Value DMT__ask_stored(const Field& field) {
    if (!field.item_value) return {};
    if (field.value_type == MT_INTEGER) return *static_cast<int*>(field.item_value);
    if (field.value_type == MT_REAL) return *static_cast<double*>(field.item_value);
    if (field.value_type == MT_TEXT) return std::string(static_cast<char*>(field.item_value));
    return {};
}

// What the value holds decides the cast here, not the field's value_type, so the caller must bring
// a value of the field's own type. For a linked item, commit_value makes sure of this through
// DMT__ask_twin.
void DMT__store(const Field& field, const Value& value) {
    if (!field.item_value) return;
    if (const int* integer = std::get_if<int>(&value)) *static_cast<int*>(field.item_value) = *integer;
    if (const double* real = std::get_if<double>(&value)) *static_cast<double*>(field.item_value) = *real;
    if (const auto* text = std::get_if<std::string>(&value))
        STR_copy_nchars(static_cast<char*>(field.item_value), *text, DMT_string_size);
}

static QDS::Formula::Value evaluate(const std::string& formula) {
    return EXP_ask_value_of_exp_str(CONTEXT_ask_work_part(), formula, QDS::EXP_generic::Number);
}

// Of a text, the formula alone is evaluated, without the name it is assigned to. A failed formula
// gives 0 too, so the result alone does not tell an error from a true zero.
double DMT__ask_number(const Value& value) {
    if (const int* integer = std::get_if<int>(&value)) return *integer;
    if (const double* real = std::get_if<double>(&value)) return *real;
    if (!std::holds_alternative<std::string>(value)) return 0;
    std::string name, formula;
    EXP_dissect_assignment(std::get<std::string>(value), &name, &formula);
    const QDS::Formula::Value result = evaluate(formula);
    const auto* number = std::get_if<QDS::Formula::Number>(&result);
    return number ? number->value : 0;
}

// Two reals count as equal while they differ by no more than the tolerance. Texts must match
// exactly: "5" and "5.0" differ although both come to the same number.
static bool has_value_changed(const Value& before, const Value& now) {
    const double *old_real = std::get_if<double>(&before), *real = std::get_if<double>(&now);
    return old_real && real ? std::abs(*real - *old_real) > DMT__tolerance : before != now;
}

// Fields of linked items belong together by their index, and only if their types agree. Otherwise
// the value could not be stored through the twin's pointer.
const Field* DMT__ask_twin(const Item& item, int field, const Item& linked) {
    const bool matches = field < std::ssize(item.fields) && field < std::ssize(linked.fields) &&
                         linked.fields[field].value_type == item.fields[field].value_type;
    return matches ? &linked.fields[field] : nullptr;
}

// ---- Displays ----
static MT_data_t as_variable(Value& value) {
    // The address leads into the value itself, so the value must outlive its use. A text goes out
    // as a std::string, not as characters.
    if (int* integer = std::get_if<int>(&value)) return integer;
    if (double* real = std::get_if<double>(&value)) return real;
    if (auto* text = std::get_if<std::string>(&value)) return text;
    return nullptr;
}

static void set_display_value(DLG_cb_data_s* dialog, int index, Value value) {
    // The value is taken as a copy because as_variable needs one that can be written to. Thanks to
    // this test, callers may pass a display that is absent or a field that has no place in it.
    if (!dialog || index < 0 || std::holds_alternative<std::monostate>(value)) return;
    mtSetItemValue(dialog, index, as_variable(value));
}

static void show(const Manager& manager, const Item& item, const Field& field, const Value& value) {
    // A gwif that is not managed is left out here. DMT__show_gwif fills it from the stored values
    // when it comes up.
    if (item.link.managed) set_display_value(DMT__ask_gwif(item), field.gwif_item, value);
    set_display_value(manager.dialog_data, field.dialog_item, value);
}
void DMT__set_display_values(const Manager& manager, const Item& item, const Field& field) {
    show(manager, item, field, DMT__ask_stored(field));
}

// Hidden, it missed what happened to the value. On the screen it may hold what the user is typing.
void DMT__show_gwif(const Item& item, bool shown) {
    DLG_cb_data_s* gwif = DMT__ask_gwif(item);
    if (!gwif) return;
    if (shown && !MT_gwif_is_managed(gwif))
        for (const Field& field : item.fields) set_display_value(gwif, field.gwif_item, DMT__ask_stored(field));
    MT_gwif_manage(gwif, shown);
}

// What the display shows; the value in effect where that is none of the field's type.
static Value read_display(DLG_cb_data_s* dialog, int index, const Field& field) {
    // The stored value comes first because it gives the variant the right type, and so gives
    // mtAskItemValue a variable of that type to write into.
    Value value = DMT__ask_stored(field);
    if (dialog && index >= 0 && !std::holds_alternative<std::monostate>(value))
        mtAskItemValue(dialog, index, as_variable(value));
    return value;
}

// ---- Checking ----
static bool fits_client(const std::string& text, Ending ending) {
    // The size must stay below the limit so that the closing zero fits as well: with a limit of
    // 10, 9 bytes would pass and 10 would not.
    if (text.size() < DMT_string_size) return true;
    const std::string message = nat110("This formula is too long.");
    if (ending == Ending::confirmed)
        mtErrorDialog(nat110("Expressions"), {message});
    else
        mtStatusAreaImmediate(message);
    return false;
}

// Answers 0 if the text may be used. The formula is checked before the name, so a text with both
// faults is refused for its formula.
static int check_assignment(const std::string& name, const std::string& formula) {
    const tag_t part = CONTEXT_ask_work_part();
    if (formula.empty()) return EXP_refuse(EXP_empty_formula);
    const QDS::Formula::Value result = evaluate(formula);
    if (const auto* error = std::get_if<QDS::Formula::Error>(&result))
        return EXP_refuse(EXP_bad_formula, part, error->text);
    return !name.empty() && EXP_generic_ask_exp_of_var(part, name) ? EXP_refuse(EXP_name_in_use, part) : 0;
}

// Outside a box the text is cut to 400 bytes, and a code without a text is shown as its number. In
// a box, an error that does not come from expressions gets a general message without its code.
static void report(int error, Ending ending) {
    constexpr std::size_t most_bytes = 400;
    if (ending != Ending::confirmed) {
        const std::string message = ERROR_has_text(error)
                                        ? ERROR_decode(error)
                                        : QDS::UString::format(nat110("Unknown error code %d"), error).to_locale();
        mtStatusAreaImmediate(std::string(STR_cut(message, most_bytes)));
    } else if (EXP_is_expression_error(error)) {
        EXP_display_error(error);
    } else {
        mtErrorDialog(nat110("Unhandled application error"), {nat110("Unknown error detected")});
    }
}

// Checks a text here first and then lets the client overrule the result. For a text, the client
// gets the characters of this function's own copy, which last no longer than this call.
static bool is_valid_value(Manager* manager, const Spot& spot, Value value, Ending ending) {
    int error = 0;
    void* address = MT_ask_address(as_variable(value));
    if (auto* text = std::get_if<std::string>(&value)) {
        std::string name, formula;
        EXP_dissect_assignment(*text, &name, &formula);
        // These two refusals return before the client is asked. The first is silent, and
        // fits_client has already told the user about the second.
        if ((formula.empty() && ending == Ending::left) || !fits_client(*text, ending)) return false;
        error = check_assignment(name, formula);
        address = text->data();
    }
    if (error && RDEBUG_ask_flag(DMT__debug_flag, 0))
        ERROR_lprintf("is_valid_value::found error %d...asking client\n", error);
    const auto validate = manager->callbacks.validate_cb;
    // The client is asked even if an error was found, and may set or clear it. Its answer says
    // just whether it has told the user; the error decides if the value is valid. After this call
    // neither the manager nor the spot is used, since the client may have ended them.
    const bool is_reported = validate && validate(manager, spot.item, spot.index, address, &error);
    if (error && !is_reported) report(error, ending);
    return !error;
}

// ---- Taking effect. Each answers false as DMT__tell does. ----
static bool place_handle(Manager* manager, const Spot& spot, const Value& value, double number) {
    Point3 location;
    DMT__ask_handle_location(*spot.item, &location);  // one that slides stays there, unless the client moves it
    DMT__calculate_handle_loc(*spot.item, number, &location);
    // Stored before the client is told, so that its callback finds the new value in the variable.
    // The location is set after the callback because the client may change it there.
    DMT__store(spot.field(), value);
    if (!DMT__tell(manager, manager->callbacks.location_cb, manager, spot.item, spot.index, &location)) return false;
    DMT__set_handle_location(*spot.item, location);
    DMT__set_display_values(*manager, *spot.item, spot.field());
    return true;
}

// True means that the items still exist, not that the value was taken: an unchanged or a refused
// value gives true as well. After false, the caller must not touch the items again.
static bool commit_value(Manager* manager, const Spot& spot, const Value& value, Ending ending) {
    // Cleared before any callback runs, so that a call of DMT__commit_pending_entry from within
    // one finds nothing left to commit.
    manager->active_item = nullptr;
    manager->active_field = -1;
    if (!has_value_changed(DMT__ask_stored(spot.field()), value)) return true;
    // The client may destroy the items while it validates. The weak pointer shows that without
    // keeping them alive.
    const std::weak_ptr<void> items = manager->items_alive;
    if (!is_valid_value(manager, spot, value, ending) || items.expired()) return !items.expired();

    mtStatusAreaImmediate("");
    const double number = DMT__ask_number(value);
    if (!place_handle(manager, spot, value, number)) return false;
    Item* linked = DMT_ask_linked_item(manager, *spot.item);
    if (linked && DMT__ask_twin(*spot.item, spot.index, *linked)) {
        // Set before place_handle, because show skips the gwif of an item that is not managed and
        // the new value would not reach it.
        linked->link.managed = true;
        if (!place_handle(manager, {linked, spot.index}, value, number)) return false;
        if (manager->displayed) DMT__show_gwif(*linked, true);
    }
    // The client hears of the change once, for the item that was edited, when the linked handle is
    // already in its new place.
    if (!DMT__tell(manager, manager->callbacks.value_changed_cb, manager, spot.item, spot.index, manager->client_data))
        return false;
    DMT__move_gwif_to_handle(*spot.item);
    if (linked) DMT__move_gwif_to_handle(*linked);
    if (spot.item->handle) DISP_OBJ_update_object_geometry(manager->display_root_obj);
    return true;
}

// True if nothing was pending, otherwise the answer of commit_value. An active entry is kept as
// item and index alone, so its value is read from the display, from the gwif if the field has a
// place there.
bool DMT__commit_pending_entry(Manager* manager) {
    if (!manager->active_item) return true;
    const Spot spot{manager->active_item, manager->active_field};
    const Field& field = spot.field();
    DLG_cb_data_s* gwif = field.gwif_item >= 0 ? DMT__ask_gwif(*spot.item) : nullptr;
    const Value value = gwif ? read_display(gwif, field.gwif_item, field)
                             : read_display(manager->dialog_data, field.dialog_item, field);
    return commit_value(manager, spot, value, Ending::pending);
}

// ---- Callbacks of dialog items ----
static Spot find_spot(Manager* manager, DLG_cb_data_s* dialog, int index) {
    // A negative index marks a field without a place in a display, so a search for one could hit
    // such a field by mistake.
    if (!dialog || index < 0) return {};
    const bool is_own = dialog == manager->dialog_data;
    for (Item& item : manager->items) {
        // Gwifs of different items may use the same index, so the dialog has to match before the
        // fields are searched.
        if (!is_own && DMT__ask_gwif(item) != dialog) continue;
        const auto field = std::ranges::find(item.fields, index, is_own ? &Field::dialog_item : &Field::gwif_item);
        if (field != item.fields.end()) return {&item, static_cast<int>(field - item.fields.begin())};
    }
    return {};
}

// Passes what is being typed to the other displays and stores nothing. The display it came from is
// left out, so that the user's typing is not overwritten.
static void mirror(Manager* manager, DLG_cb_data_s* from, const Spot& spot, const Value& value) {
    if (from == manager->dialog_data)
        set_display_value(DMT__ask_gwif(*spot.item), spot.field().gwif_item, value);
    else
        set_display_value(manager->dialog_data, spot.field().dialog_item, value);
    if (const Item* linked = DMT_ask_linked_item(manager, *spot.item))
        if (const Field* twin = DMT__ask_twin(*spot.item, spot.index, *linked)) show(*manager, *linked, *twin, value);
}

void DMT_dialog_item_cb(DLG_cb_data_s* dialog, Manager* manager, QDUI_value_cb_s* told) {
    DMT__trace(manager);
    const Spot spot = find_spot(manager, dialog, told->item);
    if (!spot.item) return;
    const Value value = choose(spot.field().value_type, told->integer, told->real, told->text.c_str());
    switch (told->reason) {
        case MT_CHANGED:
            mirror(manager, dialog, spot, value);
            // From here on the entry is pending, until commit_value clears it. The field's
            // callback comes last, and nothing of the spot is used after it.
            manager->active_item = spot.item;
            manager->active_field = spot.index;
            if (spot.field().callback) spot.field().callback(dialog, manager, told);
            break;
        case MT_ENTERED:
            if (dialog == manager->dialog_data) MT_gwif_set_focus(DMT__ask_gwif(*spot.item));
            break;
        case MT_LEFT:
            commit_value(manager, spot, value, Ending::left);
            break;
        case MT_ACTIVATED:
            commit_value(manager, spot, value, Ending::confirmed);
            break;
        default:
            ERROR_lprintf("Unhandled callback reason in DMT_dialog_item_cb, %d\n", told->reason);
    }
}

// Answers the item, unless it is gone by then.
static Item* commit_by_tab(DLG_cb_data_s* dialog, Manager* manager, int index) {
    // The item comes back even if its value was refused, since commit_value answers true while the
    // items exist. So Tab moves on from a refused entry too.
    const Spot spot = find_spot(manager, dialog, index);
    return spot.item && commit_value(manager, spot, read_display(dialog, index, spot.field()), Ending::confirmed)
               ? spot.item
               : nullptr;
}

bool DMT_dialog_tab_cb(DLG_cb_data_s* dialog, Manager* manager, QDUI_value_cb_s* told) {
    if (!(told->key & MT_tab_key)) return false;
    commit_by_tab(dialog, manager, told->item);
    return true;
}

// Goes round the list once and tries the starting item last: from index 2 of 4 it looks at 3, 0, 1
// and 2. An empty list skips the loop, so there is no division by zero.
static Item* find_next_active(std::vector<Item>& items, int gwif_id) {
    const std::size_t first = std::ranges::find(items, gwif_id, &Item::gwif_id) - items.begin();
    for (std::size_t step = 1; step <= items.size(); ++step)
        if (Item& next = items[(first + step) % items.size()]; next.active_gwif && next.enabled && DMT__ask_gwif(next))
            return &next;
    return nullptr;
}

bool DMT_dialog_tab2active_cb(DLG_cb_data_s* dialog, Manager* manager, QDUI_value_cb_s* told) {
    if (!(told->key & MT_tab_key)) return false;
    Item* item = commit_by_tab(dialog, manager, told->item);
    // Without an item that still exists, is managed and has a gwif, there is nothing to move on
    // from. The key then still counts as used.
    Item* next =
        item && item->link.managed && DMT__ask_gwif(*item) ? find_next_active(manager->items, item->gwif_id) : nullptr;
    if (!next) return true;
    // Hidden before the next one is shown, because both may be the same item. Its gwif then comes
    // up again with the stored values, in place of an entry that was refused.
    DMT__show_gwif(*item, false);
    item->link.managed = false;
    DMT__show_gwif(*next, true);
    next->link.managed = true;
    if (!next->fields.empty()) MT_gwif_set_focus_to_item(DMT__ask_gwif(*next), next->fields[0].gwif_item);
    return true;
}
