// The working record of a measure dialog: how it begins, and whether it has all that its type needs.
#include <algorithm>
#include <array>

#include "corebase/error.h"
#include "dlog_measure_data.h"
#include "gaugework/measure.h"
#include "qdutilsint/measure/dlog_measure_ang.h"

using Record = DLOG__measurement_data_s;

// Finds the group from the order of the enumerators: each row covers the types after the previous
// row's last up to its own. Rows must therefore stay in ascending order, and a new type has to be
// placed within the right run.
DLOG__measure_group_e DLOG__ask_measure_group(DLOG_measurement_types type) {
    static constexpr struct {
        DLOG_measurement_types last;
        DLOG__measure_group_e group;
    } groups[] = {{DLOG_MEASURE_LENGTH, DLOG_LENGTH_GROUP},      {DLOG_MEASURE_ANGLE, DLOG_ANGLE_GROUP},
                  {DLOG_MEASURE_MASS_PROPS, DLOG_BODY_GROUP},    {DLOG_MEASURE_FACE_PROPS, DLOG_FACE_GROUP},
                  {DLOG_MEASURE_CENTROID, DLOG_BODY_GROUP},      {DLOG_MEASURE_PERIMETER, DLOG_FACE_GROUP},
                  {DLOG_MEASURE_FROM_MEASURE, DLOG_NO_GROUP},    {DLOG_MEASURE_WEIGHT, DLOG_BODY_GROUP},
                  {DLOG_MEASURE_POLAR_AREA, DLOG_EXTREME_GROUP}, {DLOG_MEASURE_POINT, DLOG_POINT_GROUP}};
    // The first row whose last is not below the type wins. Types past DLOG_MEASURE_POINT match no
    // row and get DLOG_NO_GROUP, as do those in the DLOG_MEASURE_FROM_MEASURE row.
    const auto found = std::ranges::find_if(groups, [type](const auto& group) { return type <= group.last; });
    return found == std::end(groups) ? DLOG_NO_GROUP : found->group;
}

// ---- Remembered choices ----
using Choices = std::array<DLOG__measure_choices_s, DLOG_MEASURE_NONE>;
// Types not set here keep the member defaults of DLOG__measure_choices_s, so their method and
// result kind are 0.
static Choices make_choices() {
    Choices choices;
    const auto set = [&](DLOG_measurement_types type, int method, int result_kind) {
        choices[type].method = method;
        choices[type].result_kind = result_kind;
    };
    set(DLOG_MEASURE_DISTANCE, JA_DISTANCE_OBJECTS, JA_MINIMUM);
    set(DLOG_MEASURE_LENGTH, JA_DISTANCE_LENGTH, JA_MINIMUM);
    set(DLOG_MEASURE_ANGLE, JA_ANGLE_OBJECTS, JA_ANGLE_3D);
    set(DLOG_MEASURE_SURFACE_AREA, 0, DLOG_SURFACE_AREA);
    set(DLOG_MEASURE_MASS, 0, DLOG_MASS);
    set(DLOG_MEASURE_RADIUS_OF_GYRATION, 0, DLOG_GYRATION);
    set(DLOG_MEASURE_CENTROID, 0, DLOG_MASS);
    set(DLOG_MEASURE_WEIGHT, 0, DLOG_WEIGHT);
    set(DLOG_MEASURE_PERIMETER, 0, DLOG_FACE_PERIMETER);
    set(DLOG_MEASURE_POLAR_RADIUS, 13, 13);
    set(DLOG_MEASURE_POLAR_ANGLE, 14, 14);
    set(DLOG_MEASURE_EXTREME_POINT, 15, 0);
    set(DLOG_MEASURE_POLAR_AREA, 16, 16);
    // An angle starts with objects as its method, so its state must say incomplete rather than the
    // default 0, and its qualifier is 0 rather than -1.
    choices[DLOG_MEASURE_ANGLE].angle_qualifier = 0;
    choices[DLOG_MEASURE_ANGLE].angle_state = DLOG_ANGLE_INCOMPLETE;
    return choices;
}
// The table is built on the first call and shared from then on. The result is a reference into it,
// so writing through it changes what the next measurement of that type starts with. at() throws
// for DLOG_MEASURE_NONE and beyond, which is why the functions below that use it test the type
// first.
DLOG__measure_choices_s& DLOG__ask_measure_choices(DLOG_measurement_types type) {
    static Choices choices = make_choices();
    return choices.at(type);
}

// ---- Beginning ----
// The unit that the caller's field expects says which of the properties is wanted.
static DLOG_measurement_types choose_property(DLOG_measurement_types type, const QDS::Part::Unit::Type* unit) {
    // Type and unit must both match, because one unit can mean different properties: MEASURE_AREA
    // gives DLOG_MEASURE_SURFACE_AREA for mass properties but DLOG_MEASURE_AREA for face
    // properties.
    static const struct {
        DLOG_measurement_types type;
        KQ_UNIT_MEASURE_TYPE_e measure;
        DLOG_measurement_types property;
    } properties[] = {{DLOG_MEASURE_MASS_PROPS, MEASURE_VOLUME, DLOG_MEASURE_VOLUME},
                      {DLOG_MEASURE_MASS_PROPS, MEASURE_AREA, DLOG_MEASURE_SURFACE_AREA},
                      {DLOG_MEASURE_MASS_PROPS, MEASURE_MASS, DLOG_MEASURE_MASS},
                      {DLOG_MEASURE_MASS_PROPS, MEASURE_LENGTH, DLOG_MEASURE_RADIUS_OF_GYRATION},
                      {DLOG_MEASURE_FACE_PROPS, MEASURE_AREA, DLOG_MEASURE_AREA},
                      {DLOG_MEASURE_FACE_PROPS, MEASURE_LENGTH, DLOG_MEASURE_PERIMETER}};
    if (unit)
        for (const auto& [whole, measure, property] : properties)
            if (whole == type && GetMeasure(unit->GetRef()) == measure) return property;
    // Without a unit, or with one that no row lists, the type stays as it came.
    return type;
}

static DLOG_measurement_types resolve(DLOG_measurement_types type, const DLOG_measurement_data_t& caller) {
    // The stored measure is asked first and the unit then narrows the answer, so a type found from
    // an edited measure can also end as a single property.
    if (type == DLOG_MEASURE_FROM_MEASURE && (caller.measure || caller.feature))
        type = DLOG__find_measurement_type(caller.feature, caller.measure);
    return choose_property(type, caller.unit_type);
}

void DLOG__initialize_measurement_data(DLOG_measurement_types type, int flags, DLOG_measurement_data_t* caller,
                                       Record* record) {
    if (!ERROR_check(caller && record, "dlog_measure", "caller && record")) return;
    const DLOG__requirement_s requirement = record->requirement;  // the requirements library may still need it
    *record = {};
    record->requirement = requirement;
    record->caller = caller;
    record->associative = flags & DLOG_FOR_EXPRESSION;
    record->uses_ok = flags & DLOG_USES_OK;
    record->display_only = flags & DLOG_DISPLAY_ONLY;
    record->flag8 = flags & DLOG_FLAG8;

    // The caller's measure has to be looked up before anything is derived from it: the feature on
    // the next line and the type in resolve both read it.
    DLOG__find_measure_of_caller(caller, record->associative);
    if (!record->associative && !caller->feature) caller->feature = MEASURE_ask_frec(caller->measure);
    caller->value = 0;
    record->type = resolve(type, *caller);
    record->unit_type = OM_ask_object_tag(caller->unit_type);
    record->work_part = CONTEXT_ask_work_part();
    // No choices are stored for such types, so the record keeps its cleared values for them.
    if (record->type >= DLOG_MEASURE_NONE) return;

    const DLOG__measure_choices_s& choices = DLOG__ask_measure_choices(record->type);
    record->method = choices.method;
    record->result_kind = choices.result_kind;
    record->create_option = choices.create_option;
    record->angle_qualifier = choices.angle_qualifier;
    record->angle_state = choices.angle_state;
    record->inference_toggles = choices.inference_toggles;
    record->feedback_on = choices.feedback_on;
    record->feedback_default = choices.feedback_on;
    record->feedback_choice = choices.feedback_choice;
    record->requirement_choice = choices.requirement_choice;
}

// Writes back what DLOG__initialize_measurement_data copies out, so a new choice needs a line in
// both.
void DLOG__remember_measure_choices(const Record* record) {
    if (record->type >= DLOG_MEASURE_NONE) return;
    DLOG__measure_choices_s& choices = DLOG__ask_measure_choices(record->type);
    choices.method = record->method;
    choices.result_kind = record->result_kind;
    choices.create_option = record->create_option;
    choices.feedback_choice = record->feedback_choice;
    choices.feedback_on = record->feedback_on;
    choices.requirement_choice = record->requirement_choice;
    if (record->type == DLOG_MEASURE_DISTANCE || record->type == DLOG_MEASURE_ANGLE)
        choices.inference_toggles = record->inference_toggles;
    if (record->type == DLOG_MEASURE_ANGLE) {
        // The state that this angle reached is not carried over, since the next one begins without
        // inputs: objects start as incomplete, other methods at 0.
        choices.angle_qualifier = 0;
        choices.angle_state = record->method == JA_ANGLE_OBJECTS ? DLOG_ANGLE_INCOMPLETE : 0;
    }
}

// ---- Asking ----
static bool is_given(const Record* record, int input) { return record->input_kind[input] || record->inputs[input]; }

static bool is_distance_available(const Record* record) {
    const bool first = is_given(record, 0), both = first && is_given(record, 1);
    const MEASURE_way_s& way = MEASURE_ask_way(record);
    // A projected distance has no meaning without its direction, so this is settled before the
    // inputs are looked at.
    if (way.projects && !record->direction_object) return false;
    switch (way.takes) {
        case MEASURE_takes_two:
        case MEASURE_takes_places:
        case MEASURE_takes_its_ends:
            return both;
        case MEASURE_takes_components:
            return both && record->input_kind[0] == JA_OBJECT_INPUT && record->input_kind[1] == JA_OBJECT_INPUT;
        case MEASURE_takes_sets:
            return !record->objects.empty() && !record->objects2.empty();
        case MEASURE_takes_round:
            return first;
        case MEASURE_takes_curves:
        case MEASURE_takes_path:
            return record->measured_count > 0;
        case MEASURE_takes_nothing:
            break;
    }
    return false;
}

static bool is_extreme_available(const Record* record) {
    const bool first = is_given(record, 0);
    // Indexed by method: 0 and 1 need the first input, 2 needs both, and 3 needs none. With one
    // measured object and only the first input, methods 0, 1 and 3 are available and 2 is not. The
    // range tests below must stay ahead of the lookup.
    const bool enough[] = {first, first, first && is_given(record, 1), true};
    return record->measured_count > 0 && record->method >= 0 && record->method < 4 && enough[record->method];
}

bool DLOG__measure_data_is_available(const Record* record) {
    switch (DLOG__ask_measure_group(record->type)) {
        case DLOG_LENGTH_GROUP:
            return is_distance_available(record);
        case DLOG_ANGLE_GROUP:
            return record->angle_state == DLOG_THREE_POINTS_GIVEN || record->angle_state == DLOG_TWO_OBJECTS_GIVEN;
        case DLOG_BODY_GROUP:
            // Weight shares the group but is never reported as available here.
            return record->measured_count > 0 && record->type != DLOG_MEASURE_WEIGHT;
        case DLOG_FACE_GROUP:
            return record->measured_count > 0;
        case DLOG_EXTREME_GROUP:
            return is_extreme_available(record);
        case DLOG_POINT_GROUP:
            return is_given(record, 0) && (record->result_kind != JA_POINT_IN_CSYS || is_given(record, 1));
        default:
            return false;
    }
}

bool DLOG__measure_data_is_valid(const Record* record, bool check_extremes) {
    const bool computed = !record->error_code;
    // Without check_extremes uniqueness is taken for granted, even after an error; with it,
    // exactly one extreme point must have been found.
    const bool unique = !check_extremes || (computed && record->extreme_points.size() == 1);
    switch (record->type) {
        case DLOG_MEASURE_EXTREMES:
            // An extreme point must be unique if that is checked, other methods up to
            // JA_EXTREME_AREA need a calculation without error, and those above it pass
            // regardless.
            return record->method == JA_EXTREME_POINT ? unique : record->method > JA_EXTREME_AREA || computed;
        case DLOG_MEASURE_EXTREME_POINT:
            return unique;
        case DLOG_MEASURE_POLAR_RADIUS:
        case DLOG_MEASURE_POLAR_ANGLE:
        case DLOG_MEASURE_POLAR_AREA:
            return computed;
        default:
            return true;
    }
}

bool DLOG__measure_uses_ok(const Record* record) { return record->uses_ok || record->associative; }

// Says which input is still to be filled: 0, then 1, then -1 when both are there or the way does
// not take two. With input 1 present and input 0 missing it is 0.
int DLOG__determine_current_input(const Record* record) {
    if (MEASURE_ask_way(record).takes != MEASURE_takes_two) return -1;
    const auto given = [record](int input) { return record->input_kind[input] && record->inputs[input]; };
    if (!given(0)) return 0;
    return given(1) ? -1 : 1;
}

bool DLOG__allow_point_drag(const Record* record) {
    const int current = DLOG__determine_current_input(record);
    // A drag needs the opposite input to measure against: while 0 is current, inputs[1] must be
    // set.
    return current >= 0 && record->inputs[1 - current];
}

bool DLOG__current_input_is_constructed_point(const Record* record) {
    const int current = DLOG__determine_current_input(record);
    return record->type == DLOG_MEASURE_DISTANCE && current >= 0 && record->input_kind[current] == JA_POINT_INPUT;
}

std::vector<tag_t> DLOG__ask_measured_objects(const Record* record) {
    if (DLOG__determine_current_input(record) == 1) return {record->inputs[0]};
    return SEL_ask_tags_in_list(&record->selection);
}

bool DLOG__is_single_curve(const Record* record) {
    // A current input of 1 guarantees that input 0 has both its kind and its object before the
    // curve test.
    return DLOG__determine_current_input(record) == 1 && record->input_kind[0] == JA_OBJECT_INPUT &&
           JAUTL_MEASURE_MANAGER_is_a_curve(record->inputs[0]);
}
