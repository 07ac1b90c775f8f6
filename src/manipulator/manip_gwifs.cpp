// The fields beside the handles, and what is typed into them.
#include <algorithm>
#include <cmath>
#include <utility>

#include "corebase/error.h"
#include "corebase/l10n.h"
#include "modelstore/context.h"
#include "modelstore/entry_unit.h"
#include "numerix/wcs.h"
#include "src/manipulator/manip_private.h"
#include "viewkit/wcs_events.h"

using QDS::Math::Point3, QDS::Math::Vector3;
using Options = MANIP_options_s;

// Shows a field beside the current handle and turns what is typed there into moves of the triad.
// The items write straight into manip_data; an accepted value is carried into the options,
// MANIP_update_anim_object is run and the client is told. The shown distance and angle keep what
// was last displayed, so that leaving a field unchanged is not taken for an entry. Fields are held
// by id, zero for none. Placing and refreshing go by the current handle's type, which must
// therefore be set first.
static constexpr double tolerance = VEC3_length_tolerance;

static DLG_cb_data_s* find_field(int id) { return id ? MT_gwif_ask_dialog_data(id) : nullptr; }

// Gives null when no handle is current or its field does not exist, so callers test the result.
// The vector field is never returned here, as it goes with an axis and not with a value.
static DLG_cb_data_s* ask_current_field(const MANIP_data_s* data) {
    const int type = data->current_handle_type;
    if (MANIP_is_translation(type)) return find_field(data->distance_gwif);
    if (MANIP_is_rotation(type)) return find_field(data->angle_gwif);
    return type == MANIP_HANDLE_ORIGIN ? find_field(data->origin_gwif) : nullptr;
}

void MANIP_data_s::SetFocusToGwif() {
    if (DLG_cb_data_s* field = ask_current_field(this)) MT_gwif_set_focus(field);
}

// ---- Places and values ----
static MT_gwif_position_s ask_position(const Options* options, const TRIAD_field_place_s& place) {
    MT_gwif_position_s position = place.position();
    position.is_absolute = options->gwif_position == -1;
    return position;
}

void MANIP__place_gwif(Options* options) {
    MANIP_data_s* data = options->manip_data;
    DLG_cb_data_s* field = ask_current_field(data);
    if (!field) return;
    const int type = data->current_handle_type;
    const bool rotates = MANIP_is_rotation(type);
    const auto* geometry = rotates ? data->anim_obj.rotate_geometry : data->anim_obj.translate_geometry;
    const TRIAD_field_place_s place = type == MANIP_HANDLE_ORIGIN
                                          ? TRIAD_place_origin_field(geometry)
                                          : TRIAD_place_field(geometry[MANIP_ask_axis(type)], rotates);
    // The offset is stored before the early return below, so it is up to date even when the field
    // itself stays where it is.
    std::ranges::copy(place.offset, data->gwif_offset);
    // Spares the field a move when its anchor has not shifted by more than the tolerance. Hiding
    // the fields resets the anchor, so the first placement afterwards goes through.
    if (data->gwif_anchor && VEC3_mag(place.anchor - *data->gwif_anchor) <= tolerance) return;
    MT_gwif_set_position(field, ask_position(options, place));
    data->gwif_anchor = place.anchor;
}

// Expresses the triad's origin in the chosen reference. With the reference at (10, 0, 0) and
// unturned axes, an origin at (12, 5, 0) gives (2, 5, 0). take_coordinate goes the opposite way,
// with the vector on the left of the same matrix.
static std::array<double, 3> ask_coordinates(const MANIP_data_s* data) {
    const Vector3 local = data->coords_matrix * (data->anim_obj.origin - data->coords_origin);
    const auto clean = [](double x) { return std::abs(x) <= tolerance ? 0 : x; };  // of what turning leaves
    return {clean(local.x), clean(local.y), clean(local.z)};
}

void MANIP__compute_origin_values(MANIP_data_s* data) { std::ranges::copy(ask_coordinates(data), data->origin_values); }

// Writes the values kept in manip_data into the current field. An item is found by the address of
// the value it was made with, so these addresses must be the ones given in MANIP__create_gwifs.
void MANIP__refresh_gwif(Options* options) {
    MANIP_data_s* data = options->manip_data;
    DLG_cb_data_s* field = ask_current_field(data);
    if (!field) return;
    if (MANIP_is_translation(data->current_handle_type))
        return mtSetItemValue(field, MT_find_item(field, &data->distance_value), &data->shown_distance);
    if (MANIP_is_rotation(data->current_handle_type))
        return mtSetItemValue(field, MT_find_item(field, &data->angle_value), &data->shown_angle);
    MANIP__compute_origin_values(data);
    // The coordinates were just computed in the very variables the items were made with, so no
    // separate value is handed over.
    for (const double& value : data->origin_values) mtSetItemValue(field, MT_find_item(field, &value), nullptr);
    // Z disappears only when the manipulator is planar and its coordinates refer to the WCS; a
    // planar one with absolute coordinates keeps all three.
    mtChangeItemVisibility(field, MT_find_item(field, &data->origin_values[2]),
                           !(options->planar && options->origin_coordinates_type));
}

// Call it only for an arrow or a ball whose field exists: the origin's field has no item for an
// increment, and the field is not tested here.
static void show_increment(Options* options) {
    const MANIP_data_s* data = options->manip_data;
    const bool rotates = MANIP_is_rotation(data->current_handle_type);
    DLG_cb_data_s* field = ask_current_field(data);
    mtSetItemValue(field, MT_find_item(field, rotates ? &data->angle_snap_increment : &data->distance_snap_increment),
                   rotates ? &options->angle_snap_increment : &options->distance_snap_increment);
}

// ---- Showing and hiding ----
static void show(int id, bool shown) {
    if (DLG_cb_data_s* field = find_field(id)) MT_gwif_manage(field, shown);
}

// Forgetting the anchor matters as much as hiding: a field shown again at the same handle would
// otherwise skip its placement. The vector field is left to the callers.
void MANIP__hide_value_gwifs(MANIP_data_s* data) {
    for (const int id : {data->distance_gwif, data->angle_gwif, data->origin_gwif}) show(id, false);
    data->gwif_anchor.reset();
}

static void enable_clients_button(const Options* options, bool sensitive) {
    // The dialog for the fields takes precedence over the general one; an index of -1 means the
    // client has no such button.
    DLG_cb_data_s* dialog = options->gwif_dialog_data ? options->gwif_dialog_data : options->dialog_data;
    if (dialog && options->dirr_button_index != -1)
        mtChangeItemSensitivity(dialog, options->dirr_button_index, sensitive);
}

// Hides the value fields first, then brings up the one that fits the current handle, so two are
// never left showing after a change of handle. With set_values the shown values are taken from the
// options; without it they stay as they were.
void MANIP__manage_gwifs(Options* options, bool set_values, bool show_vector) {
    MANIP_data_s* data = options->manip_data;
    const int type = data->current_handle_type;
    MANIP__hide_value_gwifs(data);
    // Switching off happens for any handle, switching on only for one with a direction. Without a
    // vector field, as with handles_only, the client's button is left alone as well.
    if (data->vector_gwif && (!show_vector || MANIP__has_direction(type))) {
        if (options->show_vector_button)
            show(data->vector_gwif, show_vector);
        else
            enable_clients_button(options, show_vector);
    }
    if (set_values) {
        data->shown_distance = options->distance;
        data->shown_angle = options->rotate_angle;
    }
    DLG_cb_data_s* field = ask_current_field(data);
    if (!field || (type == MANIP_HANDLE_ORIGIN && !options->has_origin_gwif)) return;
    // Place, increment and value are set before the field is managed, so it comes up in the right
    // spot with current contents.
    MANIP__place_gwif(options);
    if (type != MANIP_HANDLE_ORIGIN) show_increment(options);
    MANIP__refresh_gwif(options);
    MT_gwif_manage(field, true);
    if (MANIP_is_rotation(type)) data->SetFocusToGwif();
}

void MANIP__unmanage_gwifs(Options* options) {
    MANIP_data_s* data = options->manip_data;
    MANIP__hide_value_gwifs(data);
    show(data->vector_gwif, false);
    // Cleared along with the fields, so that no old value serves as the measure for a later entry.
    data->shown_distance = data->shown_angle = 0;
}

// The flag alone is enough while another handle is current, since MANIP__manage_gwifs reads it
// when the origin is taken. Only with the origin in hand must its field appear or vanish at once.
void Options::SetHasOriginGwif(bool has) {
    has_origin_gwif = has;
    if (!manip_data || manip_data->current_handle_type != MANIP_HANDLE_ORIGIN) return;
    if (has)
        MANIP__manage_gwifs(this, true, false);
    else
        MANIP__unmanage_gwifs(this);
}

void MANIP_set_vector_button_sensitivity(Options* options) {
    if (options->dirr_button_index == -1)
        return ERROR_lprintf("This function should only be called if dirr_button_index != -1\n");
    if (!options->dialog_data && !options->gwif_dialog_data)
        return ERROR_lprintf("This function should only be called if dialog_data or gwif_dialog_data is valid\n");
    enable_clients_button(options, MANIP__has_direction(options->current_handle_type));
}

// ---- What the origin's coordinates refer to ----
static void* take_reference(int, void*, void* client) {
    auto* options = static_cast<Options*>(client);
    MANIP_data_s* data = options->manip_data;
    // The reference is copied, not looked up at each use. That is why this function also runs as a
    // callback when the WCS changes: the coordinates would otherwise still be counted from its
    // former place.
    const WCS_s reference = options->origin_coordinates_type ? wcs : WCS_s();
    data->coords_origin = reference.origin;
    data->coords_matrix = reference.axes;
    MANIP__compute_origin_values(data);
    if (data->current_handle_type == MANIP_HANDLE_ORIGIN) MANIP__refresh_gwif(options);
    return nullptr;
}

static std::string name_with_unit(const char* name, KQ_UNIT_MEASURE_TYPE_e measure) {
    return QDS::Part::Unit::NameWithOwnUnit(CONTEXT_ask_root_part(), measure, nat110(name));
}

// Without manip_data only the type is stored. Otherwise the callback, the labels and the reference
// are brought into line with it, the reference last, so that the values are computed anew for the
// new type.
void Options::SetOriginCoordinatesType(OriginCoordinatesType type) {
    origin_coordinates_type = type;
    if (!manip_data) return;
    // Emptying the handle lets a later switch back to the WCS register again, while the test below
    // keeps a repeated call from registering twice.
    if (!type) CALLBACK_remove_function(std::exchange(wcs_changed_handle, nullptr));
    if (type && !wcs_changed_handle)
        wcs_changed_handle = CALLBACK_add_function(WCS_changed_reason(), take_reference, this);
    const double* value = manip_data->origin_values;
    // The value pointer walks along origin_values in step with the names, so each label reaches
    // the item of its own coordinate.
    if (DLG_cb_data_s* field = find_field(manip_data->origin_gwif))
        for (const char* name : type ? std::array{"XC", "YC", "ZC"} : std::array{"X", "Y", "Z"})
            mtChangeItemLabel(field, MT_find_item(field, value++), name_with_unit(name, MEASURE_LENGTH));
    take_reference(0, nullptr, this);
}

// ---- What is typed ----
static void show_typed(Options* options) {
    MANIP__place_gwif(options);
    // A false answer ends the work: neither the options nor manip_data is touched after it.
    if (!MANIP__tell(options, MANIP_MOVED)) return;
    MANIP__refresh_gwif(options);
    options->manip_data->SetFocusToGwif();
}

static void take_distance(Options* options) {
    MANIP_data_s* data = options->manip_data;
    const double typed = data->distance_value, former = std::exchange(options->distance, typed);
    // A plain distance is a total, so only the difference moves the origin: 25 typed after 10
    // gives a step of 15. An incremental one is the step itself, and 25 moves by 25 each time it
    // is entered.
    const double step = options->incremental_distance ? typed : typed - former;
    const Vector3 axis = TRIAD_axis(data->anim_obj.matrix, MANIP_ask_axis(data->current_handle_type));
    // Negating turns only the movement round; the distance stored and shown keeps the sign that
    // was typed.
    options->origin = data->start_origin + (options->negate_distance ? -step : step) * axis;
    MANIP_update_anim_object(options);
    // The next entry counts from here. After 25, typing 30 adds 5 to this new start; with the old
    // one the 15 already moved would be lost.
    data->start_origin = options->origin;
    data->shown_distance = typed;
    show_typed(options);
}

static void take_angle(Options* options) {
    MANIP_data_s* data = options->manip_data;
    const int axis = MANIP_ask_axis(data->current_handle_type);
    double typed = data->angle_value;
    const double former = std::exchange(options->rotate_angle, typed);
    // The callback may change the value in place, so the turn is reckoned afterwards. With 30
    // before, 100 typed and a callback that cuts to 90, the axes turn by 60, and 90 is what the
    // options and the field keep.
    if (options->angle_limit_cb) options->angle_limit_cb(&typed, options);
    options->rotate_angle = data->shown_angle = typed;
    options->matrix = data->anim_obj.matrix;
    TRIAD_turn(&options->matrix, axis, options->incremental_angle ? typed : typed - former);
    MANIP_update_anim_object(options);
    show_typed(options);
}

static void take_coordinate(Options* options, int axis) {
    const MANIP_data_s* data = options->manip_data;
    // The other two coordinates come from the triad and not from their items, so only the entered
    // one has effect: 7 typed for X at (2, 5, 0) leads to (7, 5, 0).
    std::array<double, 3> local = ask_coordinates(data);
    local[axis] = data->origin_values[axis];
    const Point3 origin = data->coords_origin + Vector3{local[0], local[1], local[2]} * data->coords_matrix;
    options->origin =
        options->planar && !options->origin_coordinates_type ? MANIP__into_plane(options, origin) : origin;
    MANIP_update_anim_object(options);
    MANIP__tell(options, MANIP_MOVED);
}

static void take_increment(Options* options) {
    constexpr double least = 9.99e-8;
    MANIP_data_s* data = options->manip_data;
    const bool rotates = MANIP_is_rotation(data->current_handle_type);
    const double typed = std::abs(rotates ? data->angle_snap_increment : data->distance_snap_increment);
    double& increment = rotates ? options->angle_snap_increment : options->distance_snap_increment;
    // The sign is dropped, values under the least become 0 and large ones stop at the client's
    // limit: -5 becomes 5, 1e-8 becomes 0, and 90 becomes 45 where the most is 45. The result is
    // then shown in place of what was typed.
    increment = typed < least ? 0 : std::min(typed, rotates ? options->most_angle_snap : options->most_distance_snap);
    show_increment(options);
}

// ---- Life ----
// A value counts when it is entered, or left changed: each keystroke would be a further step.
static MT_item_s make_item(Options* options, const std::string& label, double* value, const char* name,
                           const std::function<void(Options*)>& take,
                           const std::function<double(const MANIP_data_s*)>& ask_shown = {}) {
    // The lambda copies the options pointer and the address of the value, so both must outlive the
    // field.
    const auto on_entry = [=](DLG_cb_data_s* field, QDUI_value_cb_s* event) {
        // Drops events of a field whose handle is no longer current; the take functions would
        // otherwise apply the value to another handle's axis.
        if (!options->manip_data || field != ask_current_field(options->manip_data)) return;
        const auto has_changed = [&] {
            // Items without ask_shown, the snap increments, count as changed whenever they are
            // left. For a distance the entry itself updates the shown value, so pressing Enter and
            // then leaving the field moves once, not twice.
            return !ask_shown || std::abs(*value - ask_shown(options->manip_data)) > tolerance;
        };
        if (event->reason == MT_ACTIVATED || (event->reason == MT_LEFT && has_changed())) take(options);
    };
    return {MT_REAL,
            label,
            value,
            MT_on(MT_ANY_REASON, on_entry),
            MT_attribute(MT_ATTACH_TO_FORM, MT_LEFT_SIDE, MT_RIGHT_SIDE),
            MT_attribute(MT_WIDTH, options->manip_data->gwif_width),
            MT_attribute(MT_IDENTIFIER, name)};
}

// Takes the lowest id from 114000 on that no existing field uses: with 114000 and 114001 taken it
// returns 114002. Ids of deleted fields are thus used again, and the check stops at 115000.
static int create_field(const MT_items& items, const MT_gwif_position_s& position, const char* title) {
    constexpr int first_id = 114000, most_fields = 1000;
    int id = first_id;
    while (find_field(id)) ++id;
    ERROR_check(id < first_id + most_fields, "manip_gwifs", "next_gwif < 114000+1000");
    DLG_cb_data_s* field = MT_gwif_create(items, {id}, position, false);
    MT_gwif_set_title(field, nat110(title));
    for (int item = 0; item < std::ssize(items); ++item)
        MT_set_string_identifier(field, item, items[item].identifier, "QDS::UICOMP_manip");
    return id;
}

// Needs manip_data with its width and flags already set, because the items take addresses and
// settings from it. The fields begin at the options' origin and get their proper place from
// MANIP__place_gwif.
void MANIP__create_gwifs(Options* options) {
    MANIP_data_s* data = options->manip_data;
    const MT_gwif_position_s at_origin = ask_position(options, {options->origin});
    data->distance_gwif =
        create_field({make_item(options, name_with_unit("Distance", MEASURE_LENGTH), &data->distance_value,
                                "MANIP_GWIF_REAL_DISTANCE_ITEM", take_distance, &MANIP_data_s::shown_distance),
                      make_item(options, nat110("Snap"), &data->distance_snap_increment,
                                "MANIP_GWIF_DISTANCE_SNAP_ITEM", take_increment)},
                     at_origin, "At the arrow");
    data->angle_gwif = create_field(
        {make_item(options, name_with_unit("Angle", MEASURE_ANGLE), &data->angle_value, "MANIP_GWIF_REAL_ANGLE_ITEM",
                   take_angle, &MANIP_data_s::shown_angle),
         make_item(options, nat110("Snap"), &data->angle_snap_increment, "MANIP_GWIF_ANGLE_SNAP_ITEM", take_increment)},
        at_origin, "At the ball");
    if (!data->handles_only) {
        MT_item_s button{MT_BUTTON, nat110("Vector Constructor"), MT_attribute(MT_BITMAP, "tovectordialog.bmp"),
                         MT_attribute(MT_IDENTIFIER, "MANIP_GWIF_VECTOR_ITEM"),
                         MT_on(MT_ACTIVATED, [options](auto*, auto*) { MANIP__on_vector_button(options); })};
        button.tooltip = button.label;
        data->vector_gwif = create_field({button}, {}, "At the axis");
    }
    // Each coordinate compares itself with the triad's actual position, so there is no shown copy
    // to maintain as there is for distance and angle.
    const auto coordinate = [&](int axis, const char* letter, const char* name) {
        return make_item(
            options, name_with_unit(letter, MEASURE_LENGTH), &data->origin_values[axis], name,
            [axis](Options* options) { take_coordinate(options, axis); },
            [axis](const MANIP_data_s* data) { return ask_coordinates(data)[axis]; });
    };
    data->origin_gwif =
        create_field({coordinate(0, "X", "MANIP_GWIF_XC_ITEM"), coordinate(1, "Y", "MANIP_GWIF_YC_ITEM"),
                      coordinate(2, "Z", "MANIP_GWIF_ZC_ITEM")},
                     at_origin, "At the origin");
}

void MANIP__delete_gwifs(Options* options) {
    MANIP_data_s* data = options->manip_data;
    // Each id is zeroed before its field is deleted, so lookups made meanwhile find nothing and a
    // second call does no harm.
    for (int* id : {&data->distance_gwif, &data->angle_gwif, &data->vector_gwif, &data->origin_gwif})
        if (DLG_cb_data_s* field = find_field(std::exchange(*id, 0))) MT_gwif_delete(field);
}
