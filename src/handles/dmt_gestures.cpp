// What the manager makes of the gestures in the graphics window.
#include <algorithm>
#include <climits>
#include <cmath>
#include <utility>

#include "corebase/l10n.h"
#include "corebase/scope.h"
#include "defaultset/format.h"
#include "dmt_private.h"
#include "widgetry/dialogs/status.h"
#include "widgetry/windows/gwif.h"

using Item = DMT_input_item_s;
using Manager = DMT_manager_data_s;

// Only for a handle is the owner asked, so a tag of another kind of object is turned away by the
// first test.
static bool is_own_handle(const Manager& manager, tag_t object) {
    return DISP_OBJ_is_handle(object) && DISP_OBJ_ask_owner(object) == manager.handle_owner;
}
// Items without a handle hold the null tag, and a search for that tag would find the first of
// them; so a null tag finds nothing. The result points into the manager's vector and is good only
// until that is resized.
static Item* find_item(Manager* manager, tag_t handle) {
    const auto found = std::ranges::find(manager->items, handle, &Item::handle);
    return handle && found != manager->items.end() ? &*found : nullptr;
}

// The hint and the return value give the same answer. A handle of this manager that no item
// claims, or whose item is not enabled, stays where it is.
bool DMT_drag_filter_cb(SEL_selected_object_s* object, QDUI_selection_s*, void* data, GIT_presel_csr_hint_t* hint) {
    auto* manager = static_cast<Manager*>(data);
    const Item* item = is_own_handle(*manager, object->tag) ? find_item(manager, object->tag) : nullptr;
    *hint = item && item->enabled ? GIT_draggable : GIT_not_draggable;
    return *hint == GIT_draggable;
}

// ---- A step of a drag ----
static DMT__value_t make_value(int type, const DMT__dragged_s& dragged) {
    // A double beyond the range of an int may not be cast, so it is clamped first: 3e9 becomes
    // 2147483647. The cast drops the fraction, so an unrounded 2.7 is stored as 2.
    if (type == MT_INTEGER) return static_cast<int>(std::clamp<double>(dragged.value, INT_MIN, INT_MAX));
    if (type == MT_REAL) return dragged.value;
    if (type == MT_TEXT) return FORMAT_real_for_gwif_text(dragged.value, dragged.precision);
    return {};
}

// Hands the values of the dragged item to its linked one, field by field, then moves the linked
// handle. The step comes in as a copy, so its location can be overwritten here. False means that
// the items are gone, and the caller must not touch them.
static bool drag_linked_item(Manager* manager, const Item& item, Item* linked, DMT__dragged_s dragged) {
    for (int field = 0; field < std::ssize(item.fields); ++field)
        if (const DMT_data_field_s* twin = DMT__ask_twin(item, field, *linked)) {
            DMT__store(*twin, DMT__ask_stored(item.fields[field]));
            DMT__set_display_values(*manager, *linked, *twin);
        }
    // A value places a handle on a line or a circle, measured from the linked item's own base or
    // zero direction. On a curve or a face it does not, so there the client's callback is handed
    // the location to fill in.
    if (!DMT__slides(*linked))
        DMT__calculate_handle_loc(*linked, dragged.value, &dragged.location);
    else if (!DMT__tell(manager, manager->callbacks.location_cb, manager, linked, -1, &dragged.location))
        return false;
    DMT__set_handle_location(*linked, dragged.location);
    return true;
}

// The order matters: the location and value are stored first, so that the callbacks find them in
// place. Each callback may replace the items or delete the manager, and after a false answer
// neither item nor linked may be read again.
static void apply(Manager* manager, Item* item, DMT__dragged_s dragged) {
    if (!DMT__slides(*item)) {
        DMT__set_handle_location(*item, dragged.location);
        // With several fields it is not clear which one the drag drives, so nothing is stored here
        // for them.
        if (item->fields.size() == 1) DMT__store(item->fields[0], make_value(item->fields[0].value_type, dragged));
    }
    if (!DMT__tell(manager, manager->callbacks.drag_cb, manager, item, &dragged.location)) return;
    for (const DMT_data_field_s& field : item->fields) DMT__set_display_values(*manager, *item, field);
    // Looked up only after drag_cb, which may have changed the items and their links.
    Item* linked = DMT_ask_linked_item(manager, *item);
    if (linked && !drag_linked_item(manager, *item, linked, dragged)) return;
    if (!DMT__tell(manager, manager->callbacks.value_changed_cb, manager, item, -1, manager->client_data)) return;
    DMT__move_gwif_to_handle(*item);
    if (linked) DMT__move_gwif_to_handle(*linked);
}

// Serves both the moves of a drag and its end.
static void take_step(Manager* manager, Item* item, const QDUI_selection_s* sel) {
    const DMT__dragged_s dragged = DMT__follow_pointer(*item, sel);
    // With rounding, many moves of the pointer give the same value. With a step of 5, both 13 and
    // 17 become 15; once 15 is stored, such moves end here, before the display is deferred or a
    // callback is called.
    if (item->fields.size() == 1 && !DMT__slides(*item)) {
        const DMT__value_t stored = DMT__ask_stored(item->fields[0]);
        const bool has_value = !std::holds_alternative<std::monostate>(stored);
        if (has_value && std::abs(DMT__ask_number(stored) - dragged.value) <= DMT__tolerance) return;
    }
    DISP_OBJ_defer_display_updates(true);
    // Updates must resume on each way out of apply. The root is captured by value because a
    // callback in there may delete the manager.
    const QDS::AtEnd resume([root = manager->display_root_obj] {
        DISP_OBJ_defer_display_updates(false);
        DISP_OBJ_update_object_geometry(root);
    });
    apply(manager, item, dragged);
}

// ---- Gestures. Nothing changes until the pointer moves: a step would round the value. ----
static void tell_name(const Item* item) { MT_show_state(item ? nat110(item->handle_name.c_str()) : ""); }

// False: the manager is gone. Other items don't end a drag, as long as one of them has its handle.
static bool pass_on(Manager* manager, QDUI_selection_s* sel) {
    // Copied before the callback, since the manager may not be readable after it.
    // DMT_delete_manager deletes this object, so its existence tells a manager that merely got
    // other items from one that is gone.
    const tag_t root = manager->display_root_obj;
    return DMT__tell(manager, manager->callbacks.gesture_cb, sel, manager, manager->client_data) ||
           DISP_OBJ_is_display_object(root);
}

static void point_at(Manager* manager, QDUI_selection_s* sel) {
    if (!is_own_handle(*manager, sel->gesture.object.tag)) return;
    const Item* item = find_item(manager, sel->gesture.object.tag);
    tell_name(item);
    if (!item) return;
    const bool turns = item->handle_type == DMT_angular || item->handle_type == DMT_angular_offset;
    GIT_set_cursor_tip(sel, DMT__slides(*item) ? GIT_point_tip : turns ? GIT_rotation_tip : GIT_linear_tip);
}

static void begin_drag(Manager* manager, QDUI_selection_s* sel) {
    const tag_t handle = GIT_ask_drag_handle(sel);
    ERROR_check(is_own_handle(*manager, handle), DMT__source,
                "selected_handle != NULL_TAG && DISP_OBJ_ask_owner( selected_handle ) == manager->handle_owner");
    // Cleared first, so that each early return below leaves no drag under way and later moves are
    // passed on to the client instead.
    manager->dragged_handle = NULL_TAG;
    if (!pass_on(manager, sel)) return;
    // The item is sought after the client has had the gesture, as it may have set other items
    // meanwhile.
    Item* item = find_item(manager, handle);
    if (!item || !item->enabled) return;
    manager->dragged_handle = handle;
    MT_gwif_set_focus_to_item(DMT__ask_gwif(*item), DMT__ask_first_gwif_item(*item));
    tell_name(item);
}

static void end_drag(Manager* manager, QDUI_selection_s* sel) {
    if (!pass_on(manager, sel)) return;
    // The exchange ends the drag whether or not the item still exists.
    Item* item = find_item(manager, std::exchange(manager->dragged_handle, NULL_TAG));
    // A click without a move takes no step: a value of 12.3 stays 12.3, where a step might round
    // it to 12.
    if (item && sel->gesture.position != sel->gesture.start) take_step(manager, item, sel);
}

// Moves of a drag under way are handled here and not passed to the client's gesture_cb; the other
// gestures reach it, those at the start and end of a drag before the manager acts on them.
int DMT_gesture_cb(DLG_cb_data_s*, void* data, QDUI_DIALOG_PICK_CB_s* call) {
    auto* manager = static_cast<Manager*>(data);
    QDUI_selection_s* sel = call->selection;
    DMT__trace(manager);
    const int code = sel->gesture.code;
    const tag_t root = manager->display_root_obj;
    // What was typed is committed before any gesture but plain motion, so that a drag starts from
    // it. That may call the client, hence the copy of the root: if the items were replaced the
    // gesture goes on, and if the manager is gone it stops.
    if (code != SEL_MOTION && !DMT__commit_pending_entry(manager) && !DISP_OBJ_is_display_object(root)) return 0;

    if (code == SEL_OVER_OBJECT || code == SEL_OVER_SELECTED) point_at(manager, sel);
    if (code == SEL_DRAG_BEGIN)
        begin_drag(manager, sel);
    else if (code == SEL_DRAG_END)
        end_drag(manager, sel);
    else if (Item* item = find_item(manager, manager->dragged_handle); item && code == SEL_DRAG_MOVE)
        take_step(manager, item, sel);
    else
        pass_on(manager, sel);
    return 0;
}
