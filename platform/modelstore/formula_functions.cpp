#include "modelstore/formula_functions.h"

#include <algorithm>
#include <climits>
#include <cmath>
#include <limits>
#include <numbers>

#include "modelstore/formula_catalogue.h"

namespace QDS::Calculation {

using namespace Part::Unit;
using Arguments = std::span<Value>;
using Point = Formula::Point;
using Vector = Formula::Vector;
using List = Formula::List;

// What calculating makes of 0.3 - 0.1 is 0.2 to the user.
constexpr double rounding = 1e-13;

// ---- Numbers with dimensions ----
static bool is_plain(const Number& number) { return number.dimensions == Dimensions(); }

// Whether they go together. Angles count as numbers, since formulas make arcs of them by themselves.
static bool alike(const Dimensions& a, const Dimensions& b) {
    return std::equal(a.powers.begin(), a.powers.end() - 1, b.powers.begin());
}
static std::string describe(const Dimensions& dimensions) {
    const MeasureRef measure = GetMeasure(dimensions);
    return measure.IsValid() ? GetLocalizedName(measure) : dimensions.ToText();
}
static void check_alike(const Dimensions& a, const Dimensions& b) {
    if (!alike(a, b)) fail("The dimensions differ: %s and %s.", describe(a), describe(b));
}

static bool fits(const Dimensions& dimensions, TypeRef unit) {
    return unit.IsValid() && alike(dimensions, GetDimensions(GetMeasure(unit)));
}
static Scale formula_scale(const Dimensions& dimensions, const Formula::PlainUnits& units) {
    return fits(dimensions, units.unit) ? GetScale(units.unit) : GetDefaultScale(units.system, dimensions);
}

// ---- Temperatures in products ----
// The zeros of their units add up and cancel out like the units themselves, so that 300[K] * 1[m] / 1[m] is 300[K], and
// 20[C] * 300[K] / 300[K] is 20[C]. What is per degree has no zero, nor has what comes of it: 10[J] / 1[J/K] is 10[K],
// and 10[C] as well.
constexpr double no_zero = std::numeric_limits<double>::infinity();
static int heat(const Dimensions& dimensions) { return dimensions.powers[3]; }
static bool is_temperature(const Number& number) { return number.dimensions == GetDimensions(MEASURE_TEMPERATURE); }
static bool has_zero(const Number& number) { return number.scale.zero != no_zero; }

static double ice_point(const Number& number) {  // how far above the zero, in degrees Celsius
    const int power = heat(number.dimensions);
    return power > 0 ? number.scale.zero * number.scale.factor : power < 0 ? no_zero : 0;
}
// Only such a temperature tells how many times as hot another one is: 60[C] / 293.15[K] is 1.136.
static bool is_above_absolute_zero(const Number& temperature) { return ice_point(temperature) > 273; }
static Scale product_scale(double factor, const Dimensions& dimensions, double ice_point) {
    if (heat(dimensions) <= 0) return {factor};
    return {factor, std::isfinite(ice_point) ? ice_point / factor : no_zero};
}

Number in_scale(const Number& number, const Scale& scale) {
    const auto& [value, dimensions, from, written] = number;
    const bool have_zeros = from.zero != no_zero && scale.zero != no_zero;
    const bool is_of_unit = is_temperature(number) ? have_zeros : heat(dimensions) <= 0;
    if (is_of_unit) return {Convert(from, scale, value), dimensions, scale};
    const double converted = Convert(Scale{from.factor}, Scale{scale.factor}, value);
    if (is_temperature(number)) return {converted, dimensions, scale};
    return {converted, dimensions, product_scale(scale.factor, dimensions, ice_point(number))};
}

// Without dimensions it becomes a plain number, which has no unit.
static Number make_number(double value, const Dimensions& dimensions, const Scale& scale) {
    const Number result{value, dimensions, scale};
    return is_plain(result) ? in_scale(result, {}) : result;
}

// ---- Angles beside other dimensions ----
// They stay until the end, since another may cancel them out: 5[N-m] / 1[degrees] * 1[rad]. What is left then counts as
// a plain number, in degrees or in radians as it was written: 10mm * 30degrees * pi() / 180 is an arc, and
// 10[N-m] * 100[rad/s] is 1000[W].
constexpr double radian = 180 / std::numbers::pi;
static int turns(const Dimensions& dimensions) { return dimensions.powers.back(); }
static bool is_turn(const Dimensions& dimensions) {  // or its speed, its square and the like
    const auto& [length, mass, duration, temperature, angle] = dimensions.powers;
    return angle && !length && !mass && !temperature;
}

// Radians and revolutions are more than a degree, minutes and seconds of arc are less, and so is a milliradian or a
// radian per minute, of which a whole number makes a radian. Units with an angle have no other dimension but time, and
// products have the scales of `multiplied`.
bool is_in_radians(const Number& number) {
    const int power = turns(number.dimensions);
    if (!power) return false;
    const double factor = power < 0 ? 1 / number.scale.factor : number.scale.factor;
    const double parts = std::pow(radian, std::abs(power)) / factor;
    return factor > 1 || std::abs(parts - std::round(parts)) < 1e-3;
}

Number as_written(const Number& number) { return number.written ? in_scale(number, *number.written) : number; }

// A product or a quotient. One with an angle is in degrees or in radians, and in base units otherwise.
static Number multiplied(double value, const Dimensions& dimensions, double factor, double ice_point, bool in_radians) {
    const Number result = make_number(value, dimensions, product_scale(factor, dimensions, ice_point));
    const int power = turns(dimensions);
    return power ? in_scale(result, {in_radians ? std::pow(radian, power) : 1}) : result;
}

// A number without an angle takes that of the unit: 1[m/s] / 1[m] is 1[rad/s], and 360 / 1[s] is 360[degrees/s].
static Number convert(const Number& number, const Dimensions& dimensions, const Scale& scale) {
    const int left = turns(number.dimensions) - turns(dimensions);
    const bool in_radians = is_in_radians(turns(number.dimensions) ? number : Number{0, dimensions, scale});
    const double value = in_radians ? number.value / std::pow(radian, left) : number.value;
    return in_scale({value, dimensions, number.scale}, scale);
}

static Number without_idle_angle(const Number& number) {  // which no measure has, as in a length times an angle
    if (!turns(number.dimensions) || GetMeasure(number.dimensions).IsValid()) return number;
    Dimensions rest = number.dimensions;
    rest.powers.back() = 0;
    return convert(number, rest, {});
}

Number in_formula_unit(const Number& number, const Formula::PlainUnits& units) {
    if (is_plain(number)) return number;
    if (fits(number.dimensions, units.unit))
        return convert(number, GetDimensions(GetMeasure(units.unit)), GetScale(units.unit));
    const Number complete = without_idle_angle(number);
    return in_scale(complete, GetDefaultScale(units.system, complete.dimensions));
}

Number in_formula_unit_with_angle(const Number& number, const Formula::PlainUnits& units) {
    Number result = in_formula_unit(number, units);
    const int idle = turns(number.dimensions) - turns(result.dimensions);
    if (idle >= 0) return result;
    result.dimensions = number.dimensions;
    if (is_in_radians(number)) result.scale.factor *= std::pow(radian, idle);
    return result;
}

Number to_result(const Number& plain, const Scope& scope) {
    const TypeRef unit = scope.plain_units().unit;
    const bool has_other_unit = is_plain(plain) && unit.IsValid() && unit != scope.wanted &&
                                fits(GetDimensions(GetMeasure(unit)), scope.wanted);
    const Number number = has_other_unit ? in_unit(plain, unit) : plain;
    Number result =
        scope.wanted.IsValid() ? in_unit(number, scope.wanted) : in_formula_unit_with_angle(number, {scope.system, {}});
    const bool is_angle = result.dimensions == number.dimensions && GetMeasure(number.dimensions).IsValid();
    if (is_angle && is_in_radians(result) != is_in_radians(number)) result.written = number.scale;
    return result;
}

Number in_base_units(const Number& number) {
    const Dimensions& dimensions = number.dimensions;
    if (!turns(dimensions) || GetMeasure(dimensions).IsValid()) return number;
    const Scale per_radian{std::pow(radian, turns(dimensions))};
    const Scale units[] = {{}, GetDefaultScale(Metric, dimensions), GetDefaultScale(English, dimensions)};
    const bool in_radians = std::ranges::any_of(units, [&](const Scale& unit) {
        return std::abs(number.scale.factor / unit.factor / per_radian.factor - 1) < rounding;
    });
    return in_scale(number, in_radians ? per_radian : Scale());
}

// It takes the dimensions of the unit: a radius times an angle, wanted in millimeters, is a length.
Number in_unit(const Number& number, TypeRef unit) {
    if (is_plain(number)) return Formula::number(number.value, unit);
    check_alike(number.dimensions, GetDimensions(GetMeasure(unit)));
    return Formula::number(convert(number, GetDimensions(GetMeasure(unit)), GetScale(unit)).value, unit);
}

// ---- Arguments ----
Number to_number(const Value& value) {
    if (const auto* number = std::get_if<Number>(&value)) return *number;
    fail("\"%s\" is not a number.", Formula::to_text(value));
}
bool to_truth(const Value& value) {
    if (const bool* truth = std::get_if<bool>(&value)) return *truth;
    fail("\"%s\" is neither true nor false.", Formula::to_text(value));
}
std::span<Number> numbers_of(Value& value) {
    if (auto* number = std::get_if<Number>(&value)) return {number, 1};
    if (auto* point = std::get_if<Point>(&value)) return point->xyz;
    if (auto* vector = std::get_if<Vector>(&value)) return vector->xyz;
    return {};
}
static const List& to_list(const Value& value) {
    if (const auto* list = std::get_if<List>(&value)) return *list;
    fail("\"%s\" is not a list.", Formula::to_text(value));
}
static double to_plain(const Value& value) {  // angles in degrees
    const Number number = to_number(value);
    check_alike(number.dimensions, {});
    return in_scale(without_idle_angle(number), {}).value;
}
// Only here it matters what plain numbers are in.
static void check_trial(bool is_same) {
    if (!is_same) fail("Plain numbers would count otherwise.");
}
static Number with_dimensions(const Number& plain, const Dimensions& dimensions, const Scope& scope) {
    const auto in = [&](const Formula::PlainUnits& units) {
        return Number{plain.value, dimensions, formula_scale(dimensions, units)};
    };
    const Number number = in(scope.plain_units());
    if (scope.tried) check_trial(in_scale(in(*scope.tried), number.scale).value == plain.value);
    return number;
}
static Number in_formula_unit(const Number& number, const Scope& scope) {
    const Number result = in_formula_unit(number, scope.plain_units());
    if (scope.tried) check_trial(in_formula_unit(number, *scope.tried).scale == result.scale);
    return result;
}

static std::string to_shown(const Value& value, const Scope& scope) {
    const auto* number = std::get_if<Number>(&value);
    return Formula::to_text(number ? in_formula_unit(*number, scope) : value);
}

// Beside 6000[rpm], sqrt(force / mass / radius) is in radians per second, as it would be in a result in that unit.
static Number turning_like(const Number& other, const Number& number) {
    const bool lacks_angle = turns(other.dimensions) && !turns(number.dimensions);
    return lacks_angle ? convert(number, other.dimensions, other.scale) : number;
}

// With the same dimensions, each in its own unit.
static std::pair<Number, Number> to_alike(Arguments arguments, const Scope& scope) {
    Number a = to_number(arguments[0]), b = to_number(arguments[1]);
    const bool are_turns = a.dimensions == b.dimensions && is_turn(a.dimensions);
    if (!are_turns && (a.dimensions != b.dimensions || is_in_radians(a) != is_in_radians(b))) {
        a = without_idle_angle(a);
        b = without_idle_angle(b);
    }
    if (is_plain(a) && !is_plain(b)) a = with_dimensions(a, b.dimensions, scope);
    if (is_plain(b) && !is_plain(a)) b = with_dimensions(b, a.dimensions, scope);
    check_alike(a.dimensions, b.dimensions);
    a = turning_like(b, a);
    b = turning_like(a, b);
    if (!has_zero(a)) a = in_scale(a, b.scale);
    if (!has_zero(b)) b = in_scale(b, a.scale);
    return {a, b};
}

// Both in one unit.
static std::pair<Number, Number> to_pair(Arguments arguments, const Scope& scope) {
    const auto [a, b] = to_alike(arguments, scope);
    return {a, in_scale(b, a.scale)};
}

// The same for a sum. What is added to a temperature or taken from it is a difference: 1 K more than 0 C is 1 C.
static std::pair<Number, Number> to_terms(Arguments arguments, const Scope& scope) {
    if (is_plain(to_number(arguments[0]))) return to_pair(arguments, scope);
    auto [a, b] = to_alike(arguments, scope);
    b.value = Convert(Scale{b.scale.factor}, Scale{a.scale.factor}, b.value);
    return {a, b};
}

// A few formulas like {a, a} or a + a would otherwise fill the memory.
static bool fits_in(long& letters, const Value& value, int depth = 0) {
    constexpr int letters_per_item = 10;
    if (const auto* text = std::get_if<std::string>(&value)) letters -= std::ssize(*text);
    const auto* list = std::get_if<List>(&value);
    if (list) letters -= letters_per_item * std::ssize(list->items);
    if (!list || letters < 0) return letters >= 0;
    return depth < deepest_list &&
           std::ranges::all_of(list->items, [&](const Value& item) { return fits_in(letters, item, depth + 1); });
}
static Value need_room(Value value) {
    long letters = 1'000'000;
    if (!fits_in(letters, value))
        fail(std::holds_alternative<List>(value) ? "This list is too large." : "This text is too long.");
    return value;
}

// ---- Operators ----
static double tidy(double value, double least = 0) {
    const double whole = std::round(value);
    return std::abs(value - whole) <= std::max(least, rounding * std::abs(whole)) ? whole : value;
}
// How many there are. (1250.15 - 1250) / 0.05 comes to a little more than 3, and would take a fourth.
static double tidy_count(double value) { return tidy(value, 1e-10); }

// Calculating 25.002 - 25 leaves less than 0.002. A size at its limit would be told to be beyond it. Nothing is a
// billionth of a millimetre or degree long. Other numbers may be as small as they like, and agree in nine digits.
static double ask_rounding(const Number& a, const Number& b) {
    const double larger = std::max(std::abs(a.value), std::abs(b.value));
    const MeasureRef measure = GetMeasure(a.dimensions);
    const bool is_size = measure == MEASURE_LENGTH || measure == MEASURE_ANGLE;
    return std::max(rounding * larger, 1e-9 * (is_size ? 1 / a.scale.factor : std::min(larger, 1.0)));
}

static int order(Arguments arguments, const Scope& scope) {
    if (std::holds_alternative<std::string>(arguments[0]) && std::holds_alternative<std::string>(arguments[1]))
        return std::get<std::string>(arguments[0]).compare(std::get<std::string>(arguments[1]));
    if (std::holds_alternative<bool>(arguments[0])) return to_truth(arguments[0]) - to_truth(arguments[1]);
    const auto [a, b] = to_pair(arguments, scope);
    const double difference = a.value - b.value;
    if (std::abs(difference) <= ask_rounding(a, b)) return 0;
    return difference < 0 ? -1 : 1;
}
template <auto test> static Value compare(Arguments arguments, const Scope& scope) {
    return test(order(arguments, scope), 0);
}

static Value add(Arguments arguments, const Scope& scope) {
    const auto is_text = [](const Value& value) { return std::holds_alternative<std::string>(value); };
    if (std::ranges::any_of(arguments, is_text))
        return need_room(to_shown(arguments[0], scope) + to_shown(arguments[1], scope));
    auto [a, b] = to_terms(arguments, scope);
    a.value += b.value;
    return a;
}
static Value subtract(Arguments arguments, const Scope& scope) {
    auto [a, b] = to_terms(arguments, scope);
    a.value -= b.value;
    return a;
}
static Value multiply(Arguments arguments, const Scope&) {
    Number a = to_number(arguments[0]), b = to_number(arguments[1]);
    if (is_plain(a)) std::swap(a, b);
    if (!is_plain(b))
        return multiplied(a.value * b.value, a.dimensions * b.dimensions, a.scale.factor * b.scale.factor,
                          ice_point(a) + ice_point(b), is_in_radians(a) || is_in_radians(b));
    a.value *= b.value;  // in the unit it had
    return a;
}
static Value divide(Arguments arguments, const Scope&) {
    Number a = to_number(arguments[0]), b = to_number(arguments[1]);
    if (b.value == 0) fail("Division by zero.");
    if (is_temperature(a) && is_temperature(b) && (b.value == 1 || is_above_absolute_zero(b)))
        a = in_scale(a, b.scale);  // 50[C] / 1[F] is 122, since that is how a number is had for a text
    else if (a.dimensions == b.dimensions)
        b = in_scale(b, a.scale);
    if (!is_plain(b))
        return multiplied(a.value / b.value, a.dimensions / b.dimensions, a.scale.factor / b.scale.factor,
                          ice_point(a) - ice_point(b), is_in_radians(a) || is_in_radians(b));
    a.value /= b.value;
    return a;
}
static Value power(Number base, double exponent) {
    if (base.value == 0 && exponent < 0) fail("Division by zero.");
    if (std::fmod(turns(base.dimensions) * exponent, 1) != 0) base = without_idle_angle(base);
    Dimensions dimensions = base.dimensions;
    for (int& dimension : dimensions.powers) {
        const double raised = dimension * exponent;
        if (raised != std::round(raised) || std::abs(raised) > 100)
            fail("%s cannot be raised to the power of %g.", describe(base.dimensions), exponent);
        dimension = static_cast<int>(raised);
    }
    return make_number(std::pow(base.value, exponent), dimensions,
                       product_scale(std::pow(base.scale.factor, exponent), dimensions, ice_point(base) * exponent));
}
Number in_unit(const Number& number, TypeRef unit, int exponent) {
    if (exponent == 1) return in_unit(number, unit);
    Number raised = std::get<Number>(power(Formula::number(1, unit), exponent));
    raised.value *= number.value;
    return raised;
}
static Value raise(Arguments arguments, const Scope&) { return power(to_number(arguments[0]), to_plain(arguments[1])); }
static Value negate(Arguments arguments, const Scope&) {
    Number number = to_number(arguments[0]);
    number.value = -number.value;
    return number;
}
static Value truth(Arguments arguments, const Scope&) { return to_truth(arguments[0]); }
static Value opposite(Arguments arguments, const Scope&) { return !to_truth(arguments[0]); }

// ---- Points, vectors and lists ----
static bool is_point(const Value& value) { return std::holds_alternative<Point>(value); }
static bool is_vector(const Value& value) { return std::holds_alternative<Vector>(value); }
static bool is_spatial(const Value& value) { return is_point(value) || is_vector(value); }

// All in the formula's unit. Plain ones take the dimensions of the others, or else those given.
static std::array<Number, 3> to_coordinates(Arguments arguments, Dimensions dimensions, const Scope& scope) {
    std::array<Number, 3> xyz;
    for (std::size_t axis = 0; axis < xyz.size(); ++axis) xyz[axis] = without_idle_angle(to_number(arguments[axis]));
    for (const Number& number : xyz)
        if (dimensions == Dimensions()) dimensions = number.dimensions;
    if (dimensions == Dimensions()) return xyz;
    const Scale scale = formula_scale(dimensions, scope.plain_units());
    for (Number& number : xyz) {
        if (is_plain(number)) number = with_dimensions(number, dimensions, scope);
        check_alike(number.dimensions, dimensions);
        number = {in_scale(number, scale).value, dimensions, scale};
    }
    return xyz;
}
static Value point(Arguments arguments, const Scope& scope) {
    return Point{to_coordinates(arguments, GetDimensions(MEASURE_LENGTH), scope)};
}
static Value vector(Arguments arguments, const Scope& scope) { return Vector{to_coordinates(arguments, {}, scope)}; }
template <int axis> static Value coordinate(Arguments arguments, const Scope&) {
    if (!is_spatial(arguments[0])) fail("\"%s\" is neither a point nor a vector.", Formula::to_text(arguments[0]));
    return numbers_of(arguments[0])[axis];
}

// An operator of numbers, done for each coordinate where a point or a vector is among its operands. `make` says what
// becomes of the three results, and is null for operands that don't go together.
using Call = Value (*)(Arguments, const Scope&);
template <Call of_numbers, Call (*make)(Arguments)> static Value spatial(Arguments arguments, const Scope& scope) {
    const auto is_text = [](const Value& value) { return std::holds_alternative<std::string>(value); };
    const Call result = std::ranges::any_of(arguments, is_text) ? nullptr : make(arguments);
    if (!result) return of_numbers(arguments, scope);
    std::array<Value, 3> xyz;
    for (std::size_t axis = 0; axis < xyz.size(); ++axis) {
        std::vector<Value> operands;
        for (Value& value : arguments) operands.push_back(is_spatial(value) ? numbers_of(value)[axis] : value);
        xyz[axis] = of_numbers(operands, scope);
    }
    return result(xyz, scope);
}
static Call sum_of(Arguments terms) {
    if (is_vector(terms[0]) && is_vector(terms[1])) return vector;
    return std::ranges::any_of(terms, is_point) && std::ranges::any_of(terms, is_vector) ? point : nullptr;
}
static Call difference_of(Arguments terms) {
    if (is_point(terms[0]) && is_vector(terms[1])) return point;
    return is_spatial(terms[0]) && terms[0].index() == terms[1].index() ? vector : nullptr;
}
static Call product_of(Arguments factors) {
    return std::ranges::count_if(factors, is_spatial) == 1 && std::ranges::any_of(factors, is_vector) ? vector
                                                                                                      : nullptr;
}
static Call quotient_of(Arguments operands) { return is_vector(operands[0]) ? product_of(operands) : nullptr; }

static bool are_equal(Value a, Value b, const Scope& scope) {
    const auto equal = [&](const Value& left, const Value& right) { return are_equal(left, right, scope); };
    if (std::holds_alternative<List>(a)) return std::ranges::equal(to_list(a).items, to_list(b).items, equal);
    if (is_spatial(a) && a.index() == b.index()) return std::ranges::equal(numbers_of(a), numbers_of(b), equal);
    Value pair[] = {std::move(a), std::move(b)};
    return order(pair, scope) == 0;
}
template <bool wanted> static Value equality(Arguments arguments, const Scope& scope) {
    return are_equal(arguments[0], arguments[1], scope) == wanted;
}

static Value list(Arguments arguments, const Scope&) { return need_room(List{{arguments.begin(), arguments.end()}}); }
static Value nth(Arguments arguments, const Scope&) {
    const double place = tidy(to_plain(arguments[0]));
    const std::vector<Value>& items = to_list(arguments[1]).items;
    if (place < 1 || place > static_cast<double>(items.size()) || place != std::trunc(place))
        fail("The list has no item %g.", place);
    return items[static_cast<std::size_t>(place) - 1];
}
static Value length(Arguments arguments, const Scope&) {
    const auto* vector = std::get_if<Vector>(&arguments[0]);
    if (!vector) return Number{static_cast<double>(to_list(arguments[0]).items.size())};
    const auto& [x, y, z] = vector->xyz;
    return Number{std::hypot(x.value, y.value, z.value), x.dimensions, x.scale};
}
static Value distance(Arguments arguments, const Scope& scope) {
    for (const Value& value : arguments)
        if (!is_point(value)) fail("\"%s\" is not a point.", Formula::to_text(value));
    Value between[] = {spatial<subtract, difference_of>(arguments, scope)};
    return length(between, scope);
}

// ---- The table of operators ----
const Function minus{"-", 1, 1, "", spatial<negate, product_of>}, negation{"!", 1, 1, "", opposite},
    listing{"{}", 0, INT_MAX, "", list};

std::span<const Operator> operators() {
    static constexpr Operator all[] = {
        {"||", 1, {"|", 1, 1, "", truth}},  // the left side has decided whether the right one is evaluated
        {"|", 1, {"|", 1, 1, "", truth}},
        {"&&", 2, {"&", 1, 1, "", truth}},
        {"&", 2, {"&", 1, 1, "", truth}},
        {"<=", 3, {"<=", 2, 2, "", compare<std::less_equal<>{}>}},
        {">=", 3, {">=", 2, 2, "", compare<std::greater_equal<>{}>}},
        {"<>", 3, {"<>", 2, 2, "", equality<false>}},
        {"!=", 3, {"!=", 2, 2, "", equality<false>}},
        {"==", 3, {"=", 2, 2, "", equality<true>}},
        {"=", 3, {"=", 2, 2, "", equality<true>}},
        {"<", 3, {"<", 2, 2, "", compare<std::less<>{}>}},
        {">", 3, {">", 2, 2, "", compare<std::greater<>{}>}},
        {"+", 4, {"+", 2, 2, "", spatial<add, sum_of>}},
        {"-", 4, {"-", 2, 2, "", spatial<subtract, difference_of>}},
        {"*", 5, {"*", 2, 2, "", spatial<multiply, product_of>}},
        {"/", 5, {"/", 2, 2, "", spatial<divide, quotient_of>}},
        {"^", 7, {"^", 2, 2, "", raise}},
    };
    return all;
}

// ---- Functions ----
// In turns, which are exact: the sine of 180 degrees is 0, and 90 degrees have no tangent.
static double sine(double degrees) {
    int half_turns = 0;
    const double rest = std::remquo(degrees, 180, &half_turns);
    return (half_turns % 2 ? -1 : 1) * std::sin(rest * std::numbers::pi / 180);
}
static double cosine(double degrees) { return sine(degrees + 90); }
static double tangent(double degrees) { return sine(degrees) / cosine(degrees); }

static Value angle(double radians) { return Formula::number(radians * 180 / std::numbers::pi, GetType("degrees")); }

template <double (*calculate)(double)> static Value of_plain(Arguments arguments, const Scope&) {
    return Number{calculate(to_plain(arguments[0]))};
}
template <double (*calculate)(double)> static Value to_angle(Arguments arguments, const Scope&) {
    return angle(calculate(to_plain(arguments[0])));
}
// Whole in the formula's unit. What no measure has, as 600 / length, is a count.
template <double (*calculate)(double)> static Value to_whole(Arguments arguments, const Scope& scope) {
    Number number = in_formula_unit(to_number(arguments[0]), scope);
    number.value = calculate(tidy_count(number.value));
    return GetMeasure(number.dimensions).IsValid() ? number : Number{number.value};
}
template <auto test> static Value choose(Arguments arguments, const Scope& scope) {
    for (Value& value : arguments.subspan(1)) {
        Value pair[] = {value, arguments[0]};
        const auto [candidate, best] = to_pair(pair, scope);
        arguments[0] = test(candidate.value, best.value) ? candidate : best;
    }
    return to_number(arguments[0]);
}
static Value absolute(Arguments arguments, const Scope&) {
    Number number = to_number(arguments[0]);
    number.value = std::abs(number.value);
    return number;
}
static Value remainder(Arguments arguments, const Scope& scope) {
    const auto [a, b] = to_pair(arguments, scope);
    if (b.value == 0) fail("Division by zero.");
    const double quotient = tidy_count(a.value / b.value);
    return Number{quotient == std::trunc(quotient) ? 0 : std::fmod(a.value, b.value), a.dimensions, a.scale};
}
// The sine of 180 degrees may be -0, or what calculating leaves. Neither makes -180 degrees of 180.
static Value direction(Arguments arguments, const Scope& scope) {
    const auto [y, x] = to_pair(arguments, scope);
    const bool is_level = std::abs(y.value) <= rounding * std::abs(x.value);
    return angle(std::atan2(is_level ? 0 : y.value, x.value + 0.0));
}
static Value root(Arguments arguments, const Scope&) { return power(to_number(arguments[0]), 0.5); }
static Value pi(Arguments, const Scope&) { return Number{std::numbers::pi}; }
static Value millimeters(Arguments arguments, const Scope&) { return in_unit(to_number(arguments[0]), GetType("mm")); }
static Value inches(Arguments arguments, const Scope&) { return in_unit(to_number(arguments[0]), GetType("in")); }
static Value format(Arguments arguments, const Scope& scope) {
    const auto* format = std::get_if<std::string>(&arguments[0]);
    if (!format) fail("The format must be a text.");
    std::vector<UStringFormatter::Argument> values;
    for (Value& value : arguments.subspan(1)) {
        if (const auto* number = std::get_if<Number>(&value)) {
            values.emplace_back(tidy(in_formula_unit(*number, scope).value));
            continue;
        }
        value = Formula::to_text(value);
        values.emplace_back(std::get<std::string>(value));
    }
    return need_room(UStringFormatter::fill(*format, values).to_locale());
}

}  // namespace QDS::Calculation

QDS::Formula::Number QDS::Formula::number(double value, Part::Unit::TypeRef unit) {
    return Calculation::make_number(value, GetDimensions(GetMeasure(unit)), GetScale(unit));
}

std::span<const FORMULA_function_s> FORMULA_ask_catalogue() {
    using namespace QDS::Calculation;
    constexpr FORMULA_argument_s number{"number", "Number", "Number"}, degrees{"angle", "Number", "Angle"},
        more{"more", "Number", "Further numbers", MEASURE_UNKNOWN, true}, place{"place", "Any", "Point or vector"};
    const auto axis = [](const char* name, KQ_UNIT_MEASURE_TYPE_e measure = MEASURE_UNKNOWN) {
        return FORMULA_argument_s{name, "Number", name, measure};
    };
    // clang-format off
    static const FORMULA_function_s all[] = {
        {"abs", "math", "Number", "Size of a number without its sign", {number}, {}, absolute},
        {"acos", "trigonometry", "Number", "Angle with this cosine", {number}, {"cos"}, to_angle<std::acos>},
        {"asin", "trigonometry", "Number", "Angle with this sine", {number}, {"sin"}, to_angle<std::asin>},
        {"atan", "trigonometry", "Number", "Angle with this tangent", {number}, {"atan2", "tan"}, to_angle<std::atan>},
        {"atan2", "trigonometry", "Number", "Angle of the direction with these y and x",
         {axis("Y"), axis("X")}, {"atan"}, direction},
        {"ceiling", "math", "Number", "Next whole number that is not smaller",
         {number}, {"floor", "round"}, to_whole<std::ceil>},
        {"cos", "trigonometry", "Number", "Cosine of an angle in degrees",
         {degrees}, {"acos", "sin", "tan"}, of_plain<cosine>},
        {"distance", "geometry", "Number", "Distance between two points",
         {{"from", "Point", "First point"}, {"to", "Point", "Second point"}}, {"length", "Point"}, distance},
        {"exp", "math", "Number", "e raised to a power", {number}, {"log"}, of_plain<std::exp>},
        {"floor", "math", "Number", "Next whole number that is not greater",
         {number}, {"ceiling", "round"}, to_whole<std::floor>},
        {"format", "text", "String",
         "Text with values in it, in mm and kg, or in and lbm: format(\"%d of %.1f g\", n, m / 1[g])",
         {{"format", "String", "Format"}, {"values", "Any", "Values", MEASURE_UNKNOWN, true}}, {}, format},
        {"inch", "units", "Number", "Length of so many inches", {number}, {"mm"}, inches},
        {"length", "list", "Number", "Number of items in a list, or size of a vector",
         {{"whole", "Any", "List or vector"}}, {"distance", "nth"}, length},
        {"log", "math", "Number", "Natural logarithm", {number}, {"exp", "log10"}, of_plain<std::log>},
        {"log10", "math", "Number", "Logarithm to the base 10", {number}, {"log"}, of_plain<std::log10>},
        {"max", "math", "Number", "Greatest of several numbers", {number, more}, {"min"}, choose<std::greater<>{}>},
        {"min", "math", "Number", "Smallest of several numbers", {number, more}, {"max"}, choose<std::less<>{}>},
        {"mm", "units", "Number", "Length of so many millimeters", {number}, {"inch"}, millimeters},
        {"mod", "math", "Number", "Remainder of a division",
         {{"dividend", "Number", "Dividend"}, {"divisor", "Number", "Divisor"}}, {"floor"}, QDS::Calculation::remainder},
        {"nth", "list", "Any", "Item of a list, counted from 1: nth(2, sizes)",
         {{"place", "Integer", "Place"}, {"list", "List", "List"}}, {"length"}, nth},
        {"orvane_x", "geometry", "Number", "X coordinate of a point or a vector",
         {place}, {"orvane_y", "orvane_z"}, coordinate<0>},
        {"orvane_y", "geometry", "Number", "Y coordinate of a point or a vector",
         {place}, {"orvane_x", "orvane_z"}, coordinate<1>},
        {"orvane_z", "geometry", "Number", "Z coordinate of a point or a vector",
         {place}, {"orvane_x", "orvane_y"}, coordinate<2>},
        {"pi", "math", "Number", "3.14159...", {}, {}, pi},
        {"Point", "geometry", "Point", "Point with these coordinates",
         {axis("X", MEASURE_LENGTH), axis("Y", MEASURE_LENGTH), axis("Z", MEASURE_LENGTH)}, {"Vector"}, point},
        {"round", "math", "Number", "Nearest whole number", {number}, {"ceiling", "floor"}, to_whole<std::round>},
        {"sin", "trigonometry", "Number", "Sine of an angle in degrees",
         {degrees}, {"asin", "cos", "tan"}, of_plain<sine>},
        {"sqrt", "math", "Number", "Square root", {number}, {}, root},
        {"tan", "trigonometry", "Number", "Tangent of an angle in degrees",
         {degrees}, {"atan", "cos", "sin"}, of_plain<tangent>},
        {"Vector", "geometry", "Vector", "Vector with these coordinates",
         {axis("X"), axis("Y"), axis("Z")}, {"Point"}, vector},
    };
    // clang-format on
    return all;
}

std::span<const QDS::Formula::Function> QDS::Formula::functions() {
    static const auto all = [] {
        std::vector<Function> functions;
        for (const FORMULA_function_s& entry : FORMULA_ask_catalogue()) {
            const bool is_open = !entry.arguments.empty() && entry.arguments.back().rest;
            const int least = static_cast<int>(entry.arguments.size()) - is_open;
            functions.push_back({entry.name, least, is_open ? INT_MAX : least, entry.description, entry.call});
        }
        return functions;
    }();
    return all;
}
