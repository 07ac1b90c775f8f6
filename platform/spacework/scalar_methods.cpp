/*
 * Computes scalars from the model: one kind reads an expression, the other multiplies two scalars.
 * An expression's number is first brought into the default units of the part that holds it.
 */
#include "spacework/scalar_methods.h"

#include "modelstore/exp.h"
#include "modelstore/unit.h"

using namespace QDS;

static const SO_method<SCALAR_exp_parms> by_expression{"SCALAR_exp_parms"};
static const SO_method<SCALAR_extract_parms> converted{"SCALAR_extract_parms"};

double SCALAR_in_units_of(tag_t part, const Formula::Number& number) {
    if (!GetMeasure(number.dimensions).IsValid()) return number.value;  // in the part's units, as no unit was chosen
    const auto system = static_cast<Part::Unit::System>(PART_ask_units(part));
    // In a part whose default length is the millimetre, a number of 2 in inches comes out as 50.8.
    return Convert(number.scale, GetDefaultScale(system, number.dimensions), number.value);
}

double SCALAR_ask_value_of_exp(tag_t tag) {
    const auto* expression = TAG_ask<EXP_generic>(tag);
    if (!expression) SO_fail(SO_wrong_parent);
    // The value is a variant. One that holds something else than a number counts as out of date,
    // not as a wrong parent.
    const auto* number = std::get_if<Formula::Number>(&expression->GetValue());
    if (!number) SO_fail(SO_parent_out_of_date);
    return SCALAR_in_units_of(PART_ask_part_of_object(tag), *number);
}

double SCALAR_exp_parms::compute() const { return SCALAR_ask_value_of_exp(expression); }
double SCALAR_extract_parms::compute() const { return SCALAR_ask_double(source) * SCALAR_ask_double(factor); }

tag_t SCALAR_ask_exp(tag_t scalar) {
    const auto parms = SO_ask_parms<SCALAR_exp_parms>(scalar);
    return parms ? parms->expression : NULL_TAG;
}
tag_t SCALAR_ask_source(tag_t scalar) {
    const auto parms = SO_ask_parms<SCALAR_extract_parms>(scalar);
    return parms ? parms->source : scalar;
}
