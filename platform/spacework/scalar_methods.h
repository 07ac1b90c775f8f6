// Scalars that follow the model. A constant one is fixed: SO_create_fixed(part, 2.5, &scalar).
#pragma once
#include "modelstore/formula.h"
#include "spacework/so_method.h"

// An expression's value: a length in the unit of its part, an angle in degrees.
struct SCALAR_exp_parms {
    tag_t expression;
    double compute() const;
    void fields(auto& archive) { archive(expression); }
};
// The product of two scalars, which turns the source into another unit.
struct SCALAR_extract_parms {
    tag_t source, factor;
    double compute() const;
    void fields(auto& archive) { archive(source, factor); }
};

double SCALAR_in_units_of(tag_t part, const QDS::Formula::Number& number);
double SCALAR_ask_value_of_exp(tag_t expression);  // as above; throws when it is no number
tag_t SCALAR_ask_exp(tag_t scalar);                // null unless an expression drives it
tag_t SCALAR_ask_source(tag_t scalar);             // of a converted one; any other is its own
