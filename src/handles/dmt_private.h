// What the source files of the manager share.
#pragma once
#include <variant>

#include "corebase/error.h"
#include "corebase/rdebug.h"
#include "qdutilsint/handles/dmt_manager.h"

inline constexpr const char *DMT__source = "dmt_manager", *DMT__debug_flag = "DMT_manager";
inline constexpr double DMT__tolerance = 1e-10;  // of values

inline void DMT__trace(const void* subject, std::source_location place = std::source_location::current()) {
    if (RDEBUG_ask_flag(DMT__debug_flag, 0)) ERROR_lprintf("==>%s::%p\n", place.function_name(), subject);
}

// Calls the client's callback, where there is one. False: the items are gone since, and maybe the manager.
template <class Callback, class... Arguments>
[[nodiscard]] bool DMT__tell(DMT_manager_data_s* manager, Callback callback, Arguments... arguments) {
    const std::weak_ptr<void> items = manager->items_alive;
    if (callback) callback(arguments...);
    return !items.expired();
}

// ---- dmt_manager.cpp ----
DMT_input_item_s* DMT_ask_linked_item(DMT_manager_data_s* manager, const DMT_input_item_s& item);
DLG_cb_data_s* DMT__ask_gwif(const DMT_input_item_s& item);  // null without one
int DMT__ask_first_gwif_item(const DMT_input_item_s& item);  // -1 without one
void DMT__move_gwif_to_handle(const DMT_input_item_s& item);

// ---- dmt_handles.cpp. An item without a handle has no location, and these leave it as it is. ----
void DMT__ask_handle_location(const DMT_input_item_s& item, QDS::Math::Point3* location);
void DMT__set_handle_location(const DMT_input_item_s& item, const QDS::Math::Point3& location);
void DMT__calculate_handle_loc(const DMT_input_item_s& item, double value, QDS::Math::Point3* location);
inline bool DMT__slides(const DMT_input_item_s& item) {
    return item.handle_type == DMT_point_on_curve || item.handle_type == DMT_point_on_surface;
}

// ---- dmt.cpp: as in dmt.h, for the manager's own kinds of handles ----
double DMT__get_directed_offset_drag_distance(const QDUI_selection_s* sel, const DMT_directed_offset_point_s* handle,
                                              const QDS::Math::Point3* base);
double DMT__get_angular_offset_drag_distance(const QDUI_selection_s* sel, const DISP_OBJ_offset_point_s* handle,
                                             const QDS::Math::Vector3* rotation_vector,
                                             const QDS::Math::Vector3* zero_direction);
// Beside the face it is on its boundary; without one, the origin.
void DMT__ask_pt_on_srf_handle_loc(const QDUI_selection_s* sel, const POINT_surface_data_s* surface,
                                   QDS::Math::Point3* location);

struct DMT__dragged_s {
    double value = 0;
    int precision = -1;  // its decimal places, where it is rounded
    QDS::Math::Point3 location{};
};
DMT__dragged_s DMT__follow_pointer(const DMT_input_item_s& item, const QDUI_selection_s* sel);

// ---- dmt_values.cpp ----
using DMT__value_t = std::variant<std::monostate, int, double, std::string>;
DMT__value_t DMT__ask_stored(const DMT_data_field_s& field);
void DMT__store(const DMT_data_field_s& field, const DMT__value_t& value);  // one of the field's type
double DMT__ask_number(const DMT__value_t& value);                          // 0 for a formula that has none
// The field of the linked item that takes the same values; null where it has none of that type.
const DMT_data_field_s* DMT__ask_twin(const DMT_input_item_s& item, int field, const DMT_input_item_s& linked);
void DMT__set_display_values(const DMT_manager_data_s& manager, const DMT_input_item_s& item,
                             const DMT_data_field_s& field);
void DMT__show_gwif(const DMT_input_item_s& item, bool shown);              // with the value in effect
[[nodiscard]] bool DMT__commit_pending_entry(DMT_manager_data_s* manager);  // false as for DMT__tell
