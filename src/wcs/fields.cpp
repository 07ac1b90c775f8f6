// The fields and buttons that float beside the handles.
#include <algorithm>
#include <cmath>
#include <string>
#include <utility>

#include "corebase/l10n.h"
#include "modelstore/context.h"
#include "modelstore/entry_unit.h"
#include "modelstore/part_unit.h"
#include "src/wcs/wcsdyn.h"
#include "viewkit/dss_dvc.h"
#include "viewkit/dss_view.h"
#include "viewkit/dss_xcb.h"
#include "viewkit/view_size.h"
#include "widgetry/dialogs/message.h"
#include "widgetry/dialogs/mt_layout.h"

namespace QDS::WcsDyn {

namespace {
enum FieldId { distance_field = 100000, angle_field, options_button, vector_button };

// The member pointers let the same code serve both fields: dynui.*quantity.value is the distance
// for one, the angle for the other. The dialog items hold the addresses of typed_value and
// typed_snap, and the callbacks a reference, so a Quantity must outlive its field and not be a
// copy.
struct Quantity {  // that a kind of handle changes
    FieldId id;
    const char* label;
    KQ_UNIT_MEASURE_TYPE_e measure;
    double Values::*value, Values::*snap;
    void (*apply)(double);
    double typed_value = 0, typed_snap = 0;  // the items' variables
};
}  // namespace
static Quantity distance{distance_field,         "Distance",  MEASURE_LENGTH, &Values::distance,
                         &Values::snap_distance, translate_to};
static Quantity angle{angle_field, "Angle", MEASURE_ANGLE, &Values::angle, &Values::snap_angle, rotate_to};

static constexpr int usual_width = 6;  // in characters
// Kept from one run to the next, since nothing resets it; create_fields applies it to the new
// dialog through show_options.
static bool options_shown = true;

static DLG_cb_data_s* find(FieldId id) { return MT_gwif_ask_dialog_data(id); }
// The item is found by the address of its variable, so variable must be the Quantity's own member.
static void show(const Quantity& quantity, const double& variable, double value) {
    DLG_cb_data_s* field = find(quantity.id);
    mtSetItemValue(field, MT_find_item(field, &variable), &value);
}

static Quantity* current_quantity() {
    return MANIP_is_translation(dynui.current) ? &distance : MANIP_is_rotation(dynui.current) ? &angle : nullptr;
}

// ---- Places ----
static void place_field(const Quantity& quantity) {
    MT_gwif_set_position(find(quantity.id),
                         TRIAD_place_field(dynui.display.places[dynui.current], &quantity == &angle).position());
}

void show_value() {
    const Quantity* quantity = current_quantity();
    if (!quantity) return;
    place_field(*quantity);
    show(*quantity, quantity->typed_value, dynui.*quantity->value);
}

// Wide enough for a distance across the view. Its decimals go by the whole window.
static int ask_distance_width() {
    constexpr int most_decimals = 4, sign_and_point = 2;
    const tag_t view = DSS_VIEW_ask_work_view();
    if (!view) return usual_width;
    // Digits before the point: 99.9 gives 2, and anything below 1 gives 1, which also keeps zero
    // from log10.
    const auto count_digits = [](double number) { return number < 1 ? 1 : static_cast<int>(std::log10(number)) + 1; };
    const double extent = DSS_ask_length_in_view(DSS_VIEW_ask_work_vseq(), DSS_ask_size_on_screen(view).width);
    const double window = DSS_DVC_ask_window(DSS_VIEW_ask_window_for_view(view)).width / DSS_DVC_pixels_per_inch;
    // The finer the view, the more decimals, up to 4. With a window 10 inches wide and PART_inch
    // at 25.4, an extent of 2500 gives 254 / 2500 = 0.1, so 1 decimal, and 4 digits: 1 + 2 + 4 = 7
    // characters. An extent of 25 gives 10.16, so 2 decimals and 2 digits: 6.
    return std::min(count_digits(window * PART_inch / extent), most_decimals) + sign_and_point + count_digits(extent);
}

// ---- Typed values ----
static void take_value(const Quantity& quantity, int reason) {
    constexpr double farthest = 1e9;  // beyond, a coordinate has no room for what is small
    // A field can still report after another handle has become current; such a value is ignored.
    if (&quantity != current_quantity()) return;
    if (std::abs(quantity.typed_value) > farthest) {
        mtStatusAreaImmediate(nat110("That is too far away"));  // a box would end the run, which lasts with the focus
        return show_value();
    }
    // Pressing Enter and then leaving the field reports twice. The second time the value is
    // already in place, so no second mark is made.
    if (std::abs(quantity.typed_value - dynui.*quantity.value) <= tolerance) return;
    if (reason == MT_ACTIVATED)
        mark_before_entered_value();
    else
        mark_before_left_value();
    quantity.apply(quantity.typed_value);
    update_display();
    DISP_OBJ_make_display_current();
    place_field(quantity);
}

static void take_snap(const Quantity& quantity) {
    constexpr double least = 9.99e-8;
    double& snap = dynui.*quantity.snap;
    // The sign is dropped and a tiny step becomes 0, which turns snapping off in drags: -5 becomes
    // 5, 1e-8 becomes 0. The field is rewritten if that changed the number.
    snap = std::abs(quantity.typed_snap) < least ? 0 : std::abs(quantity.typed_snap);
    if (snap != quantity.typed_snap) show(quantity, quantity.typed_snap, snap);
}

// ---- Making and showing ----
static void create_field(Quantity& quantity, int width) {
    const auto on_value = [&quantity](auto*, QDUI_value_cb_s* event) { take_value(quantity, event->reason); };
    const auto on_snap = [&quantity](auto*, auto*) { take_snap(quantity); };
    const std::string label =
        Part::Unit::NameWithOwnUnit(CONTEXT_ask_root_part(), quantity.measure, nat110(quantity.label));
    MT_gwif_position_s position;
    MT_gwif_init_pos_for_absolute(&position, wcs.origin, NULL_TAG, 0, 0);
    // The value has to be the first item, as fit_distance_field reads the width of item 0.
    DLG_cb_data_s* field =
        MT_gwif_create({{MT_REAL, label, &quantity.typed_value, MT_attribute(MT_WIDTH, width),
                         MT_on(MT_ACTIVATED, on_value), MT_on(MT_LEFT, on_value)},
                        {MT_REAL, nat110("Snap"), &quantity.typed_snap, MT_attribute(MT_WIDTH, width),
                         MT_on(MT_ACTIVATED, on_snap), MT_on(MT_LEFT, on_snap)}},
                       {quantity.id}, position, false);
    MT_gwif_set_title(field, nat110(quantity.label));
}

static void create_button(FieldId id, const MT_item_s& button) {
    MT_gwif_set_title(MT_gwif_create({button}, {id}, {}, id == options_button), button.label);
}

// The dialog itself stays, since nothing else can end the mode.
static void show_options() { mtChangeItemVisibility(dynui.dialog, menu_item, options_shown); }

void create_fields() {
    create_field(distance, ask_distance_width());
    create_field(angle, usual_width);
    create_button(options_button, {MT_TOGGLE, nat110("More Options"), &options_shown,
                                   MT_attribute(MT_BITMAP, "options_more_small_lc.bmp"),
                                   MT_on(MT_CHANGED, [](auto*, auto*) { show_options(); })});
    MT_item_s vector{MT_BUTTON, nat110("Vector Constructor"), MT_attribute(MT_BITMAP, "tovectordialog.bmp"),
                     MT_on(MT_ACTIVATED, [](auto*, auto*) { run_vector_constructor(); })};
    vector.tooltip = nat110("WCS Dynamics");
    create_button(vector_button, vector);
    show_options();
}

void delete_fields() {
    for (const FieldId id : {distance_field, angle_field, options_button, vector_button})
        if (DLG_cb_data_s* field = find(id)) MT_gwif_delete(field);
}

void enable_fields(bool on) {
    // The guard in lend_focus may end after the run has, when there are no fields left to enable.
    if (!dynui.dialog) return;
    mtChangeItemSensitivity(find(vector_button), 0, on);
    if (const Quantity* quantity = current_quantity()) MT_gwif_manage(find(quantity->id), on);
}

// Remakes the field when a zoom calls for another width. The new one is not yet filled or shown,
// so show_field has to follow.
static bool fit_distance_field() {  // true: it is a new one
    const int width = ask_distance_width();
    DLG_cb_data_s* field = find(distance_field);
    if (!MANIP_is_translation(dynui.current) || MT_ask_attribute(field, 0, MT_WIDTH) == width) return false;
    MT_gwif_delete(field);
    create_field(distance, width);
    return true;
}

static void show_field(const Quantity& quantity) {
    DLG_cb_data_s* field = find(quantity.id);
    show_value();
    show(quantity, quantity.typed_snap, dynui.*quantity.snap);
    MT_gwif_manage(field, true);
    MT_gwif_set_focus_to_item(field, MT_find_item(field, &quantity.typed_value));
}

static bool follows_view = false;  // which outlasts a run, until the view has changed
static bool view_transform_change_cb() {
    const Quantity* quantity = current_quantity();
    // With nothing to follow it returns true and clears follows_view, so manage_fields registers
    // it anew when next needed. While a constructor is open it stays registered but leaves the
    // field alone.
    follows_view = dynui.dialog && quantity;
    if (!follows_view || dynui.in_constructor) return !follows_view;
    if (fit_distance_field())
        show_field(*quantity);
    else
        place_field(*quantity);
    return false;
}

void manage_fields() {
    // Both are hidden first, since the handle before may have had the other kind of field.
    MT_gwif_manage(find(distance_field), false);
    MT_gwif_manage(find(angle_field), false);
    MT_gwif_manage(find(vector_button), can_align());
    if (!current_quantity()) return;
    fit_distance_field();
    show_field(*current_quantity());
    // The old value tells whether the callback is still registered, so it is not registered twice.
    if (!std::exchange(follows_view, true)) DSS_XCB_register_callback(view_transform_change_cb);
}

}  // namespace QDS::WcsDyn
