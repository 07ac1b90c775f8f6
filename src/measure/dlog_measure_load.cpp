/*
 * Reads back what a stored measure holds: its scalar is found through the record's caller, and the
 * other two functions then compare a place or convert a number from it. Both need a scalar that
 * isn't null.
 */
#include "dlog_measure_load.h"

#include <cmath>

#include "occtree/occ.h"

const SCALAR_so* DLOG__ask_edited_scalar(const DLOG__measurement_data_s* record) {
    const DLOG_measurement_data_t& caller = *record->caller;
    return SCALAR_ask(caller.feature ? caller.feature->tag() : caller.measure);
}

bool DLOG__has_moved(tag_t object, const SCALAR_so* scalar, std::size_t place) {
    const auto& places = scalar->GetResult().places;
    const tag_t own = JAUTL_MEASURE_MANAGER_map_possible_occurrence(object);
    // An index past the stored places counts as not moved.
    return place < places.size() && OCC_ask_transform_of_occurrence(own) != places[place];
}

double DLOG__ask_stored_value(const SCALAR_so* scalar, std::size_t expression, tag_t unit_type) {
    using namespace QDS::Part::Unit;
    const auto expressions = scalar->GetExpressions();
    if (expression >= expressions.size() || !expressions[expression]) return NAN;
    const auto* number = std::get_if<QDS::Formula::Number>(&expressions[expression]->GetValue());
    if (!number) return NAN;
    const auto* unit = TAG_ask<Type>(unit_type);
    // Without a unit the number comes back in its own scale.
    return unit ? Convert(number->scale, GetScale(unit->GetRef()), number->value) : number->value;
}
