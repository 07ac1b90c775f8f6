// The manager's life, its items and their links, and what of them is shown.
#include <algorithm>

#include "dmt_private.h"
#include "modelstore/context.h"
#include "widgetry/windows/gwif.h"

using QDS::Math::Point3;
using Item = DMT_input_item_s;
using Field = DMT_data_field_s;
using Manager = DMT_manager_data_s;

static bool is_given(const Manager* manager) { return ERROR_check(manager, DMT__source, "manager != NULL"); }
static bool is_given(const Item* item) { return ERROR_check(item, DMT__source, "item != NULL"); }

// Of the client's mistakes, those that are told only while checking is on.
static bool insist(bool holds, const std::string& complaint, int line = std::source_location::current().line()) {
    // The answer is returned even while checking is off and nothing is reported, so callers can
    // still use it to turn back.
    if (!holds && ERROR_ask_checking_level() > 0) ERROR_internal(DMT__source, line, "%s", complaint.c_str());
    return holds;
}

// ---- Life ----
static const RDEBUG_token traces{DMT__debug_flag, "Handles"};

// The client owns the manager and ends it with DMT_delete_manager. The selection is set up last,
// when the manager it is to call back with is complete.
Manager* DMT_init_manager(QDUI_selection_s* sel, void* client_data, const DMT_callback_list_s* callbacks,
                          int handle_owner) {
    RDEBUG_register_token(DMT__debug_flag);
    // The callbacks are copied, so the client's list need not outlive this call; without a list
    // the manager starts with a default one. The shared pointer carries no data: DMT__tell only
    // watches whether it still exists.
    auto* manager = new Manager{.callbacks = callbacks ? *callbacks : DMT_callback_list_s(),
                                .client_data = client_data,
                                .handle_owner = handle_owner,
                                .items_alive = std::make_shared<bool>()};
    DMT__trace(manager);
    // Stays hidden until DMT_manage shows it.
    manager->display_root_obj =
        DISP_OBJ_create_object(handle_owner, CONTEXT_ask_root_part(), {.hidden = true, .selectable = false});
    GIT_init_context(sel, manager);
    sel->objects = SEL_SELECT_OBJECTS_BOTH;
    GIT_set_gesture_mask(sel, GIT_GCB_HANDLE_DRAG | GIT_GCB_PRESEL_NOTIFY);
    // The selection is given the bare pointer, here and for the drag filter, so the manager has to
    // live as long as gestures can come in.
    sel->callback = {DMT_gesture_cb, manager};
    GIT_register_drag_filter_cb(sel, DMT_drag_filter_cb, manager);
    return manager;
}

// May be called from within a callback: deleting the manager lets items_alive expire, and deleting
// the root object lets the gesture code see that the manager itself is gone.
void DMT_delete_manager(Manager* manager) {
    DMT__trace(manager);
    if (!is_given(manager)) return;
    DISP_OBJ_delete_objects(1, &manager->display_root_obj);
    delete manager;
}

void DMT_set_dialog_data(Manager* manager, DLG_cb_data_s* dialog) {
    if (is_given(manager)) manager->dialog_data = dialog;
}
DLG_cb_data_s* DMT_ask_dialog_data(const Manager* manager) {
    return is_given(manager) ? manager->dialog_data : nullptr;
}
void* DMT_ask_client_data(const Manager* manager) { return is_given(manager) ? manager->client_data : nullptr; }
tag_t DMT_ask_display_root_obj(const Manager* manager) {
    return is_given(manager) ? manager->display_root_obj : NULL_TAG;
}

// ---- Links ----
static int ask_first(const Item& item, int Field::*index) {
    // A negative index stands for none. Indices of -1, 4 and 7 give 4; if all are negative, or
    // there are no fields, the answer is -1.
    const auto found = std::ranges::find_if(item.fields, [index](const Field& field) { return field.*index >= 0; });
    return found == item.fields.end() ? -1 : (*found).*index;
}
int DMT__ask_first_gwif_item(const Item& item) { return ask_first(item, &Field::gwif_item); }

// A link keeps these identifiers and no pointer, so it survives when items are copied or moved to
// another place in the vector.
static DMT_link_info_s describe(const Item& item) {
    return {item.handle, item.gwif_id, ask_first(item, &Field::gwif_item), ask_first(item, &Field::dialog_item)};
}

// Each item gets a description of the other as it is now. If the handle or the fields change
// later, the link still names the old ones until the items are linked again.
void DMT_link_items(Item* first, Item* second) {
    if (!insist(first && second, "Cannot link a NULL item")) return;
    first->link.info = describe(*second);
    second->link.info = describe(*first);
}
// Either item may be null; the other one still loses its link.
void DMT_unlink_items(Item* first, Item* second) {
    for (Item* item : {first, second})
        if (item) item->link.info.reset();
}

// By its handle, else by the field beside that, else by the item of the dialog: the first that leads to one.
static Item* find_linked(std::vector<Item>& items, const Item& item, bool has_dialog) {
    if (!item.link.info) return nullptr;
    const DMT_link_info_s& link = *item.link.info;
    // The first argument says whether the link has this key at all. Without it, a null handle or a
    // negative index in the link would match an item that has none either.
    const auto find = [&items](bool is_known, const auto& is_meant) -> Item* {
        const auto found = is_known ? std::ranges::find_if(items, is_meant) : items.end();
        return found == items.end() ? nullptr : &*found;
    };
    if (Item* other = find(link.handle, [&](const Item& one) { return one.handle == link.handle; })) return other;
    // The gwif and the field in it must both match, as the same field number can occur in several
    // gwifs.
    if (Item* other = find(link.gwif_id >= 0 && link.gwif_item >= 0, [&](const Item& one) {
            return one.gwif_id == link.gwif_id && std::ranges::count(one.fields, link.gwif_item, &Field::gwif_item);
        }))
        return other;
    // The last resort, tried only when the manager has a dialog.
    return find(has_dialog && link.dialog_item >= 0,
                [&](const Item& one) { return std::ranges::count(one.fields, link.dialog_item, &Field::dialog_item); });
}

// The pointer leads into the manager's vector, so it has to be asked for again after the items are
// replaced.
Item* DMT_ask_linked_item(Manager* manager, const Item& item) {
    return find_linked(manager->items, item, manager->dialog_data);
}
// True only if the link leads to an item that the manager holds now; a link that is set but finds
// nothing counts as none.
bool DMT_is_item_linked(Manager* manager, const Item* item) {
    return is_given(manager) && item && DMT_ask_linked_item(manager, *item);
}

// ---- Items ----
void DMT_init_input_item(Item* item, int num_fields) {
    // Whatever the item held is replaced by defaults. A negative number of fields gives none.
    if (insist(item, "Item is NULL")) *item = {.fields = std::vector<Field>(std::max(num_fields, 0))};
}
// Only the fields are dropped; the array of items stays with the client.
void DMT_free_data_fields(Item* items, int num_items) {
    if (!ERROR_check(items, DMT__source, "items != NULL")) return;
    for (int i = 0; i < num_items; ++i) items[i].fields = {};
}

// Reports what is wrong but stops nothing: take_items accepts the items all the same.
static void check(const Item& item, const Item* linked) {
    if (item.handle) {
        insist(item.handle_type >= DMT_linear_offset && item.handle_type <= DMT_point_on_surface,
               "Handle tag is valid with no valid type");
        insist(item.handle_data, "Handle tag is valid with no handle data");
        insist(!item.handle_name.empty(), "Handle tag is valid with no handle name");
    }
    for (std::size_t i = 0; i < item.fields.size(); ++i) {
        insist(item.fields[i].item_value, "Data field " + std::to_string(i) + " has NULL item_value");
        insist(item.fields[i].value_type, "Data field " + std::to_string(i) + " has no declared value_type");
    }
    // An item with a gwif needs at least one field in it, which is where begin_drag puts the
    // focus.
    insist(item.gwif_id < 0 || DMT__ask_first_gwif_item(item) >= 0, "GWIF id is valid without any valid GWIF items");
    insist(!linked || linked->fields.size() == item.fields.size(), "Linked items must have the same number of fields");
}

// Does the common work of updating and setting. False means that nothing was taken. The items are
// copied before anything changes, so links are checked among the new ones and not among those they
// replace.
static bool take_items(Manager* manager, const Item* items, int num_items, const std::string& caller) {
    DMT__trace(manager);
    if (!is_given(manager) || !insist(items && num_items > 0, "Bad data in " + caller)) return false;
    std::vector<Item> copies(items, items + num_items);
    for (const Item& item : copies) check(item, find_linked(copies, item, manager->dialog_data));

    const auto count_fields = [](const Item& item) { return item.fields.size(); };
    // The old token expires only if the number of items, or of fields in one of them, differs.
    // Going from items with 1 and 2 fields to others with 1 and 2 keeps it, and a drag that called
    // the client goes on; 2 and 1 let it expire, and the drag stops.
    if (!std::ranges::equal(copies, manager->items, {}, count_fields, count_fields))
        manager->items_alive = std::make_shared<bool>();
    manager->items.resize(copies.size());
    std::ranges::move(copies, manager->items.begin());  // in place: the client may be inside a callback for one
    manager->active_item = nullptr;                     // what was typed is overwritten now
    manager->active_field = -1;
    // A second pass, once all the items are in place. Only gwifs of managed items are moved to
    // their handles.
    for (const Item& item : manager->items) {
        for (const Field& field : item.fields) DMT__set_display_values(*manager, item, field);
        if (item.link.managed) DMT__move_gwif_to_handle(item);
    }
    return true;
}

// Unlike DMT_set_input_items, this neither calls value_changed_cb nor updates the geometry of the
// display.
void DMT_update_input_items(Manager* manager, const Item* items, int num_items) {
    take_items(manager, items, num_items, "DMT_update_input_items");
}
void DMT_set_input_items(Manager* manager, const Item* items, int num_items) {
    if (!take_items(manager, items, num_items, "DMT_set_input_items")) return;
    // Read before the callback, as the client may delete the manager in there.
    const tag_t root = manager->display_root_obj;
    // A null item and the index -1 say that no single item changed but the whole list.
    if (const auto tell = manager->callbacks.value_changed_cb) tell(manager, nullptr, -1, manager->client_data);
    DISP_OBJ_update_object_geometry(root);
}

// The client gets an array of its own and returns it through DMT_free_input_items. An empty
// manager is reported as an error and gives 0 and a null array.
int DMT_ask_input_items(const Manager* manager, Item** items) {
    *items = nullptr;
    if (!is_given(manager) || !ERROR_check(!manager->items.empty(), DMT__source, "manager->num_items > 0")) return 0;
    *items = new Item[manager->items.size()];
    std::ranges::copy(manager->items, *items);
    return static_cast<int>(manager->items.size());
}
// Must get the array from DMT_ask_input_items, since delete[] has to match its new[]. The count is
// not needed, and null does no harm.
void DMT_free_input_items(Item* items, int) { delete[] items; }

// ---- Fields beside the handles ----
static DLG_cb_data_s* ask_gwif(int id) { return id < 0 ? nullptr : MT_gwif_ask_dialog_data(id); }
DLG_cb_data_s* DMT__ask_gwif(const Item& item) { return ask_gwif(item.gwif_id); }

void DMT_update_gwif_pos(int gwif_id, const Point3* location) {
    constexpr int right = 25, up = -5;  // in pixels
    DLG_cb_data_s* gwif = ask_gwif(gwif_id);
    // An item may have no gwif, which is no error here.
    if (!gwif) return;
    MT_gwif_position_s position;
    MT_gwif_init_pos_for_absolute(&position, *location, NULL_TAG, right, up);
    MT_gwif_set_position(gwif, position);
}
// The label goes to the first item of the gwif, the one with index 0.
void DMT_update_gwif(int gwif_id, const char* label, const Point3* location) {
    DMT_update_gwif_pos(gwif_id, location);
    if (DLG_cb_data_s* gwif = ask_gwif(gwif_id)) mtChangeItemLabel(gwif, 0, label);
}
void DMT__move_gwif_to_handle(const Item& item) {
    // Without a handle DMT__ask_handle_location would leave the location unset, so the gwif stays
    // where it is.
    if (!item.handle) return;
    Point3 location;
    DMT__ask_handle_location(item, &location);
    DMT_update_gwif_pos(item.gwif_id, &location);
}

// The member pointer lets one range check serve both flags. An index outside the list is ignored
// without a report.
static void set_flag(Manager* manager, int index, bool Item::*flag, bool on) {
    if (is_given(manager) && index >= 0 && index < std::ssize(manager->items)) manager->items[index].*flag = on;
}
void DMT_set_active_gwif(Manager* manager, int index, bool active) {
    set_flag(manager, index, &Item::active_gwif, active);
}
void DMT_set_focus_on(Manager* manager, int index, bool on) { set_flag(manager, index, &Item::focus_on, on); }

// ---- Showing and hiding ----
static void show_object(tag_t object, bool display) {
    DISP_OBJ_set_object_attr(object, DISP_OBJ_hidden_attr, {.hidden = !display});
}
// Moved before it is shown, so that it does not appear at an old place first.
static void show_gwif(const Item& item, bool display) {
    DMT__move_gwif_to_handle(item);
    DMT__show_gwif(item, display);
}

// Works on the manager as a whole and leaves the managed mark of each item alone. So hiding and
// showing again brings back the same gwifs: of three items with one unmanaged, two.
void DMT_manage(Manager* manager, bool display) {
    DMT__trace(manager);
    if (!is_given(manager)) return;
    show_object(manager->display_root_obj, display);
    for (const Item& item : manager->items)
        if (item.link.managed) DMT__show_gwif(item, display);
    manager->displayed = display;
}

// Treats handle and gwif together, where DMT_manage_item treats one of them.
bool DMT_manage_input_item(Item* item, bool display) {
    DMT__trace(item);
    if (!is_given(item)) return false;
    show_object(item->handle, display);
    show_gwif(*item, display);
    item->link.managed = display;
    return true;
}

// A nonzero gwif picks the gwif, zero the handle; the other one is left as it is.
bool DMT_manage_item(Item* item, bool display, int gwif) {
    DMT__trace(item);
    if (!is_given(item)) return false;
    if (gwif)
        show_gwif(*item, display);
    else
        show_object(item->handle, display);
    // The focus moves only to a gwif that is being shown, and not to a label, which takes no
    // input.
    if (gwif && display && item->focus_on && !item->fields.empty() && item->fields[0].value_type != MT_LABEL)
        MT_gwif_set_focus_to_item(DMT__ask_gwif(*item), item->fields[0].gwif_item);
    // Set for either choice, so even after only the handle was shown, DMT_manage and take_items
    // count the item as managed.
    item->link.managed = display;
    return true;
}
