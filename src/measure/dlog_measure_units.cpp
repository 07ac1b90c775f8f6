// What results are computed and shown in, and how they are written.
#include <algorithm>
#include <cmath>
#include <optional>

#include "dlog_measure_data.h"
#include "gaugework/measure.h"
#include "modelstore/solid.h"
#include "numerix/acom.h"
#include "prefstore/pman.h"

using namespace QDS::Part::Unit;
using QDS::UString;

// ---- Units ----
static bool is_direction_angle(DLOG_measurement_types type, int method) {
    return type == DLOG_MEASURE_EXTREMES && method == JA_EXTREME_ANGLE;
}

static std::optional<MeasureRef> ask_measure(DLOG_measurement_types type, int result_kind, int method) {
    static const std::vector<MeasureRef> of_bodies{MEASURE_VOLUME, MEASURE_AREA,  MEASURE_MASS,
                                                   MEASURE_LENGTH, MEASURE_FORCE, MEASURE_LENGTH},
        of_faces{MEASURE_AREA, MEASURE_LENGTH};
    const auto choose = [result_kind](const std::vector<MeasureRef>& measures) {
        const bool known = result_kind >= 0 && result_kind < static_cast<int>(measures.size());
        return known ? std::optional(measures[result_kind]) : std::nullopt;
    };
    switch (DLOG__ask_measure_group(type)) {
        case DLOG_ANGLE_GROUP:
            return MEASURE_ANGLE;
        case DLOG_BODY_GROUP:
            return choose(of_bodies);
        case DLOG_FACE_GROUP:
            return type == DLOG_MEASURE_FACE_PROPS ? choose(of_faces) : of_faces[type - DLOG_MEASURE_AREA];
        case DLOG_EXTREME_GROUP:
            return is_direction_angle(type, method) || type == DLOG_MEASURE_POLAR_ANGLE ? MEASURE_ANGLE
                                                                                        : MEASURE_LENGTH;
        case DLOG_NO_GROUP:
            return std::nullopt;
        default:
            return MEASURE_LENGTH;
    }
}

static tag_t tag_of(TypeRef unit) { return OM_ask_object_tag(AskObject(unit)); }

void DLOG__ask_measurement_unit_types(DLOG_measurement_types type, const Type* callers_unit, int result_kind,
                                      int method, tag_t* calc_unit_type, tag_t* display_unit_type) {
    const auto measure = ask_measure(type, result_kind, method);
    if (measure) {
        const tag_t root_part = CONTEXT_ask_root_part(), work_part = CONTEXT_ask_work_part();
        const bool direction_angle = is_direction_angle(type, method);
        *calc_unit_type =
            tag_of(*measure != MEASURE_ANGLE ? GetBaseType(root_part, *measure)
                                             : GetTypeWithName(*measure, direction_angle ? "Degrees" : "Radian"));
        *display_unit_type =
            tag_of(direction_angle ? GetDefaultType(work_part, *measure) : GetInfoType(work_part, *measure));
    }
    const bool suits = callers_unit && (!measure || GetMeasure(callers_unit->GetRef()) == *measure);
    if (suits) *display_unit_type = callers_unit->tag();
}

static void set_units(DLOG__measurement_data_s* record, const Type* callers_unit, bool is_extreme_point) {
    DLOG__ask_measurement_unit_types(record->type, callers_unit, record->result_kind, record->method,
                                     &record->calc_unit_type, &record->display_unit_type);
    const auto* named = is_extreme_point ? AskObject(GetBaseType(CONTEXT_ask_work_part(), MEASURE_LENGTH))
                                         : TAG_ask<Type>(record->display_unit_type);
    record->unit_name = named ? GetLocalizedName(named->GetRef()) : "";
    record->unit_symbol = named ? GetLocalizedSymbol(named->GetRef()) : "";
}
void DLOG__initialize_distance_conversion(DLOG__measurement_data_s* record) {
    set_units(record, record->associative ? record->caller->unit_type : nullptr, false);
}
void DLOG__set_result_unit_texts(DLOG__measurement_data_s* record) {
    set_units(record, record->caller->unit_type,
              record->type == DLOG_MEASURE_EXTREMES && record->method == JA_EXTREME_POINT);
}

double DLOG__convert_to_display_unit(const DLOG__measurement_data_s* record, double value) {
    if (!record->calc_unit_type || !record->display_unit_type || record->calc_unit_type == record->display_unit_type)
        return value;
    // Other parts of the application compare angles that were converted with just these digits.
    if (record->display_unit_type == tag_of(GetTypeWithName(MEASURE_ANGLE, "Degrees")) &&
        record->type == DLOG_MEASURE_ANGLE)
        return value * 180 / 3.14159265358979;
    return UNIT_convert_value(record->calc_unit_type, record->display_unit_type, value);
}

// ---- Texts ----
static UString write(const std::string& before, int decimals, char conversion, double value, const std::string& unit) {
    const std::string size = std::to_string(decimals + 2) + "." + std::to_string(decimals);
    return UString::format("%s%" + size + conversion + " %s", before, value, unit);
}

static bool is_approximate(const FEATURE_RECORD* feature, tag_t first, tag_t second) {
    const SCALAR_so* scalar = SCALAR_ask(OM_ask_object_tag(feature));
    if (scalar && scalar->GetResult().approximate) return true;
    if (RM_ask_entity_type(first) == RM_facet_body || RM_ask_entity_type(second) == RM_facet_body) return true;
    return first && second &&
           (JAUTL_SINGLE_MEASURE_IsApproximateObject(first) || JAUTL_SINGLE_MEASURE_IsApproximateObject(second));
}

UString DLOG__write_result(double value, bool approximate, const std::string& unit) {
    const char conversion = value > 1e10 ? 'g' : 'f';
    if (!approximate) return write("", acom.decimal_places, conversion, value, unit);
    if (value < 1) return UString::format("~%f %s", value, unit);
    return write("~", std::min(acom.decimal_places, 2), conversion, value, unit);
}

void DLOG__format_result_text(UString* text, const FEATURE_RECORD* feature, DLOG_measurement_types type,
                              const Type* callers_unit, int result_kind, int method, double value, tag_t first,
                              tag_t second) {
    tag_t calc_unit = NULL_TAG, display_unit = NULL_TAG;
    DLOG__ask_measurement_unit_types(type, callers_unit, result_kind, method, &calc_unit, &display_unit);
    const auto* shown = TAG_ask<Type>(display_unit);
    const std::string unit = shown ? GetLocalizedSymbol(shown->GetRef()) : "";

    *text = DLOG__write_result(value, type == DLOG_MEASURE_DISTANCE && is_approximate(feature, first, second), unit);
}

std::string DLOG__format_label_value(const std::string& label, double value, const std::string& unit,
                                     int decimal_places) {
    value = MEASURE_cleanup_noise(value);
    const double last_place = std::pow(10, decimal_places >= 1 && decimal_places <= 6 ? -decimal_places : -7);
    const bool plain = std::abs(value) >= last_place && std::abs(value) <= 1e10;
    return write(label + "=", decimal_places, plain ? 'f' : 'g', value, unit).to_locale();
}

// ---- Accuracy ----
static struct {
    double tolerance, accuracy;
    int selector = -1;
    double values[12];
} tolerances;

void DLOG_ask_measurement_tols(double* tolerance, double* accuracy, int* selector, double values[12]) {
    if (tolerances.selector < 0) {
        const double preferred = PMAN_ask_real("Solids_MassPropsAccuracy");
        tolerances = {0.01, preferred, 0, {preferred, 1, 1}};
    }
    *tolerance = tolerances.tolerance;
    *accuracy = tolerances.accuracy;
    *selector = tolerances.selector;
    std::ranges::copy(tolerances.values, values);
}
void DLOG_set_measurement_tols(double tolerance, double accuracy, int selector, const double values[12]) {
    tolerances = {tolerance, accuracy, selector, {}};
    std::copy_n(values, 12, tolerances.values);
}
