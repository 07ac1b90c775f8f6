// What formulas calculate with: numbers that have dimensions, operators and functions. Only formulas need this.
#pragma once
#include "corebase/l10n.h"
#include "modelstore/formula.h"

namespace QDS::Calculation {

using Number = Formula::Number;
using Value = Formula::Value;
using Scope = Formula::Scope;
using Function = Formula::Function;

// Whoever runs the formula knows the position.
template <class... Arguments> [[noreturn]] void fail(const char* text, const Arguments&... arguments) {
    throw Formula::Error{UString::format(nat110(text), arguments...).to_locale()};
}

Number to_number(const Value& value);
bool to_truth(const Value& value);
std::span<Number> numbers_of(Value& value);  // a number itself, or the coordinates of a point or a vector
constexpr int deepest_list = 100;            // of lists within lists

Number in_unit(const Number& number, Part::Unit::TypeRef unit);                  // a plain number is taken to be in it
Number in_unit(const Number& number, Part::Unit::TypeRef unit, int power);       // in that power of the unit
Number in_formula_unit(const Number& number, const Formula::PlainUnits& units);  // a plain number stays plain

// The same for what a name will stand for. What is per angle stays so until it is multiplied with one: lead = 5[mm] /
// 1[rev] times 720[degrees] is 10[mm]. A length times an angle is a length.
Number in_formula_unit_with_angle(const Number& number, const Formula::PlainUnits& units);
Number in_base_units(const Number& number);  // where an angle stands beside them: per degree, or per radian
bool is_in_radians(const Number& number);    // or in another unit that counts as they do beside other dimensions
Number as_written(const Number& number);     // an angle in the unit that says how it counts beside other dimensions
Number to_result(const Number& number, const Scope& scope);  // in the wanted unit, or the part's
Number in_scale(const Number& number, const Part::Unit::Scale& scale);

struct Operator {
    std::string_view sign;
    int binding;  // the higher the tighter
    Function function;
};
constexpr int sign_binding = 6;  // of a sign before a value: -2^2 is -4, and -2*3 is (-2)*3
extern const Function minus, negation, listing;
std::span<const Operator> operators();  // where one sign begins another, the longer one stands first

}  // namespace QDS::Calculation
