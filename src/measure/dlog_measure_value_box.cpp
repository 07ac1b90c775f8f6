// The value box: a field in the graphics window that follows the measurement.
#include <algorithm>

#include "dlog_measure_data.h"
#include "gaugework/measure.h"
#include "gaugework/single_measure.h"
#include "numerix/acom.h"
#include "numerix/wcs.h"
#include "qdutilsint/measure/dlog_measure_graphics.h"
#include "qdutilsint/measure/dlog_measure_props.h"
#include "viewkit/map.h"

using QDS::UString;
using QDS::Math::Point3;

constexpr int box_id = 135002;
namespace {
struct Offset {
    int x, y;
};
}  // namespace
// The smaller offset is used when the box is created and for most places. The larger one serves
// angles in a view that is not on a drawing, and mass properties outside the drawing case in
// place_of.
constexpr Offset beside{5, -20}, further_off{10, -50};

// Points at the box created last, while each record keeps its own in value_box. It owns nothing
// and is null when no box has been made or the last one is gone.
static DLG_cb_data_s* last_box = nullptr;
DLG_cb_data_s* DLOG__get_dyn_gwif_data() { return last_box; }
void DLOG__clear_dyn_gwif_data() { last_box = nullptr; }

// ---- Items ----
static void show_other_result(DLG_cb_data_s*, DLOG__measurement_data_s* record, QDUI_value_cb_s*) {
    DLOG__switch_result(record, record->result_kind);
}

// Where the user may choose what is shown, the label stands behind the menu.
static MT_rows choices_of(DLOG_measurement_types type) {
    // An empty answer means that the box has no menu, and both creating and managing rely on that
    // to know which item is the label. The rows must agree with the DLOG_ result constants,
    // because hide_unknown_results names rows by them.
    if (type == DLOG_MEASURE_MASS_PROPS)
        return {"Volume", "##03Surface Area", "Mass", "Radius of Gyration", "##16Weight"};
    if (type == DLOG_MEASURE_FACE_PROPS) return {"##03Area", "Perimeter"};
    return {};
}

// The order of the items matters: with a menu, the menu is item 0 and the label item 1; without
// one, the label is item 0. DLOG__manage_dynamic_gwif counts on this.
void DLOG__create_dyn_gwif(DLOG__measurement_data_s* record) {
    MT_items items;
    if (const MT_rows choices = choices_of(record->type); !choices.empty())
        items.emplace_back(MT_OPTION_MENU, "Result", &record->result_kind, choices,
                           MT_on(MT_CHANGED, show_other_result, record));
    items.emplace_back(MT_LABEL, "=0.000000 mm");
    // An older box can be destroyed after a newer one was created. The comparison keeps last_box
    // on the newer one in that case.
    items.emplace_back(MT_DESTROY_CB, [](DLG_cb_data_s* box, auto*) {
        if (box == last_box) last_box = nullptr;
    });
    MT_attributes_s attributes;
    MT_init_attributes(&attributes, box_id);
    // Has to come before the creation, which takes the position that is filled in here.
    MT_gwif_init_pos_for_cursor(&record->value_box_position, beside.x, beside.y);
    last_box = record->value_box = MT_gwif_create(items, attributes, record->value_box_position, false);
}

// ---- Text ----
static bool is_mass_group(const DLOG__measurement_data_s* record) {
    // The range relies on the order of the enumerators: whatever is declared between volume and
    // radius of gyration counts as belonging to the group.
    return record->type == DLOG_MEASURE_MASS_PROPS ||
           (record->type >= DLOG_MEASURE_VOLUME && record->type <= DLOG_MEASURE_RADIUS_OF_GYRATION);
}

// How many decimals are shown of a value that is marked as approximate; nothing for the others.
static std::optional<int> ask_approximate_places(const DLOG__measurement_data_s* record) {
    // A returned number makes write_value put "~" before the value, and nothing makes it put "=".
    // Only distances can be marked.
    if (record->type != DLOG_MEASURE_DISTANCE) return std::nullopt;
    const std::optional<int> coarse = record->approximate ? std::optional(2) : std::nullopt;
    const MEASURE_takes_e takes = MEASURE_ask_way(record).takes;
    // For these ways of measuring the record's flag alone decides: two decimals if it is set,
    // otherwise no mark.
    if (takes == MEASURE_takes_curves || takes == MEASURE_takes_round) return coarse;
    if (takes != MEASURE_takes_two && takes != MEASURE_takes_components) return std::nullopt;

    const auto has = [record](int type) {
        return RM_ask_entity_type(record->inputs[0]) == type || RM_ask_entity_type(record->inputs[1]) == type;
    };
    // Comes before the facet test, so a flagged distance between a solid and a facet body gets two
    // decimals and not the full number.
    if (coarse && (has(RM_component) || has(RM_component_set) || has(RM_solid))) return coarse;
    // A facet body can make the value approximate even when the flag is not set. The usual number
    // of decimals is kept then and only the sign changes.
    if (has(RM_facet_body) && JAUTL_SINGLE_MEASURE_ask_accuracy(record) > JA_exact_enough) return acom.decimal_places;
    return coarse;
}

// Six places for what is below 1, powers of ten for what is very large.
static UString write_value(const DLOG__measurement_data_s* record) {
    const std::optional<int> approximate = ask_approximate_places(record);
    const double value = record->caller->value;
    const int places = acom.decimal_places;
    // Width and precision of the printf format. With decimal_places 3 an exact value gets "5.3",
    // so 12.5 is written "=12.500 mm"; an approximate one with two decimals gets "5.2", so 12.3456
    // becomes "~12.35 mm".
    const std::string size = std::to_string(places + 2) + "." + std::to_string(approximate.value_or(places));
    // Below 1, which includes negative values, the size is left out and plain "f" gives six
    // decimals, also for approximate values. With "g" the precision counts significant digits: at
    // 3, 2.5e10 becomes "2.5e+10".
    const std::string number = value < 1 ? "f" : value > 1e10 ? size + "g" : size + "f";
    return UString::format((approximate ? "~%" : "=%") + number + " %s", value, record->unit_symbol);
}
// Works on a copy for the text, so the coordinates in the record keep their full values.
static Point3 without_noise(const Point3& point) {
    return {MEASURE_cleanup_noise(point.x), MEASURE_cleanup_noise(point.y), MEASURE_cleanup_noise(point.z)};
}
// Gives one line for each axis. With decimal_places 3 and mm, the point (1, 2.5, 0) becomes
// "X=1.000 mm", "Y=2.500 mm" and "Z=0.000 mm".
static UString write_point(const Point3& point, const std::string& unit) {
    const std::string number = "=%." + std::to_string(acom.decimal_places) + "f %s";
    const auto [x, y, z] = without_noise(point);
    return UString::format("X" + number + "\nY" + number + "\nZ" + number, x, unit, y, unit, z, unit);
}

static UString write_result(const DLOG__measurement_data_s* record) {
    const std::string& unit = record->unit_symbol;
    // Tested first, because the result kind and not the type tells that a point is wanted here.
    // The centroid is written on one line with three decimals, whatever acom.decimal_places says.
    if (is_mass_group(record) && record->result_kind == DLOG_CENTROID) {
        const auto [x, y, z] = without_noise(record->centroid);
        return UString::format("=%5.3f,%5.3f,%5.3f %s", x, y, z, unit);
    }
    if (record->type == DLOG_MEASURE_POINT) return write_point(record->point_coordinates, unit);
    if (record->type == DLOG_MEASURE_EXTREME_POINT ||
        (record->type == DLOG_MEASURE_EXTREMES && record->method == JA_EXTREME_POINT))
        return write_point(record->extreme_point, unit);
    return write_value(record);
}

// ---- Place ----
static MT_gwif_position_s place_of(const DLOG__measurement_data_s* record) {
    // The cases are tried in order and the first that fits wins. The anchor is points[1]
    // throughout, mapped by map12 for the mass group, and the view is the record's first one or
    // NULL_TAG.
    const bool of_bodies = record->type == DLOG_MEASURE_MASS_PROPS;
    const Point3 point = is_mass_group(record) ? map12(record->points[1]) : record->points[1];
    const tag_t view = record->views && !record->views->empty() ? record->views->front() : NULL_TAG;
    if (record->type == DLOG_MEASURE_ANGLE && view && !DSS_VIEW_ask(view).on_drawing)
        return {point, view, {further_off.x, further_off.y}};

    const bool on_screen = (record->type == DLOG_MEASURE_DISTANCE && DLOG__measures_on_screen(record)) ||
                           (record->type == DLOG_MEASURE_ANGLE && record->method == JA_ANGLE_SCREEN);
    const auto& views = DSS_LYT_ask_views();
    // The size test guards views[1]. What is measured on the screen is left out and keeps its own
    // point and view.
    if (!on_screen && DSS_LYT_is_drawing() && views.size() > 1)
        return {MAP_model_point_to_drawing_view(views[1], point), NULL_TAG, {beside.x, beside.y}};
    // Stands after the drawing case, so mass properties on a drawing with several views get the
    // smaller offset.
    if (of_bodies) return {point, NULL_TAG, {further_off.x, further_off.y}};
    return {point, view, {beside.x, beside.y}};
}

// ---- Managing ----
// Bodies made for analysis have no radius of gyration and, without a density, no mass and weight.
static void hide_unknown_results(const DLOG__measurement_data_s* record) {
    if (!is_mass_group(record) || record->selection.empty() || record->selection.front().type != RM_cae_geometry)
        return;
    MT_change_opt_menu_visibility(record->value_box, 0, DLOG_GYRATION, false);
    // The small tolerance lets a mass that rounding has put just under zero still count as known:
    // -1e-12 keeps the rows, -1 hides them.
    const bool has_mass = record->results[DLOG_MASS] >= -1e-10;
    for (const int result : {DLOG_MASS, DLOG_WEIGHT})
        MT_change_opt_menu_visibility(record->value_box, 0, result, has_mass);
}

// Brings the box in line with the record and can be called again after each change. Without usable
// data the box is hidden; otherwise it is shown if need be, and its text and place are set anew.
void DLOG__manage_dynamic_gwif(DLOG__measurement_data_s* record) {
    if (!record->value_box) return;
    if (!DLOG__measure_data_is_available(record) || !DLOG__measure_data_is_valid(record, true))
        return DLOG__hide_dynamic_gwif(record);
    const bool has_menu = !choices_of(record->type).empty();
    // The exchange gives the earlier state, so the box is managed and its menu item set only on
    // the change from hidden to shown.
    if (!std::exchange(record->value_box_shown, true)) {
        MT_gwif_manage(record->value_box, true);
        if (has_menu) mtSetItemValue(record->value_box, 0, nullptr);
    }
    if (has_menu) hide_unknown_results(record);
    // has_menu serves as the item number of the label: 1 behind a menu, 0 without one.
    mtChangeItemLabel(record->value_box, has_menu, write_result(record).to_locale());
    record->value_box_position = place_of(record);
    // Must follow the assignment above, which replaces the whole position and would undo the flag.
    record->value_box_position.is_absolute = true;
    MT_gwif_set_position(record->value_box, record->value_box_position);
}

// Calling this for a box that is already hidden does nothing, since the flag is cleared and tested
// in one step.
void DLOG__hide_dynamic_gwif(DLOG__measurement_data_s* record) {
    if (std::exchange(record->value_box_shown, false)) MT_gwif_manage(record->value_box, false);
}
