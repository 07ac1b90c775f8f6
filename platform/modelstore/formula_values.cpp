// Writing, comparing and storing the values of formulas.
#include <algorithm>
#include <charconv>
#include <cmath>

#include "corebase/archive.h"
#include "modelstore/formula_functions.h"

namespace QDS {

using namespace Part::Unit;
using Number = Formula::Number;

namespace {
// Visits whichever alternative a Value holds. How numbers look is left to write_number, so that
// to_text and to_formula share all the rest.
struct Writer {
    std::function<std::string(const Number&, bool in_list)> write_number;
    bool in_list = false;

    std::string operator()(const Formula::Error& error) const { return error.text; }
    std::string operator()(const Number& number) const { return write_number(number, in_list); }
    std::string operator()(bool truth) const { return truth ? "TRUE" : "FALSE"; }
    std::string operator()(const std::string& text) const {
        std::string quoted = "\"";
        for (const char letter : text) quoted += letter == '"' ? "\\\"" : std::string(1, letter);
        return quoted + '"';
    }
    std::string operator()(const Formula::Point& point) const { return "Point(" + join(point.xyz) + ")"; }
    std::string operator()(const Formula::Vector& vector) const { return "Vector(" + join(vector.xyz) + ")"; }
    std::string operator()(const Formula::List& list) const {
        // A new writer carries in_list = true down to everything below, so numbers in nested lists
        // and the coordinates of points in a list know it too.
        return "{" + Writer{write_number, true}.join(list.items) + "}";
    }
    std::string join(const auto& values) const {
        std::string text;
        // Serves coordinates as well as list items: wrapping each one in a Value lets the same
        // visit handle both.
        for (const auto& value : values) text += (text.empty() ? "" : ",") + std::visit(*this, Formula::Value(value));
        return text;
    }
};
}  // namespace

// Without what calculating leaves: 0.95 for 0.950000000000003.
static std::string write_rounded(double value) {
    // Plain rounding from 15 to 13 digits saves about two characters, so only a larger saving
    // shows a run of zeros or nines. 0.950000000000003 shrinks from 17 characters to 4 and becomes
    // 0.95; 0.123456789012345 shrinks only from 17 to 15 and keeps all its digits.
    constexpr std::size_t noise = 4;  // digits that two less make go
    std::string all = UString::format("%.15g", value).to_locale();
    if (all.size() <= 13) return all;
    std::string fewer = UString::format("%.13g", value).to_locale();
    return fewer.size() + noise < all.size() ? fewer : all;
}
// The shortest digits that read back as the very same double. to_chars sets no terminating zero,
// so the end it returns bounds the string.
static std::string write_exactly(double value) {
    char digits[32];  // the longest has 24
    return {digits, std::to_chars(digits, std::end(digits), value).ptr};
}

static bool is_in(const Number& number, TypeRef unit) {
    return number.dimensions == GetDimensions(GetMeasure(unit)) && number.scale == GetScale(unit);
}

static std::string write_with_unit(const Number& number, std::string (*write)(double)) {
    const auto write_in = [write](double value, TypeRef unit) { return write(value) + "[" + GetSymbol(unit) + "]"; };
    const MeasureRef measure = GetMeasure(number.dimensions);
    const TypeRefVector units = GetTypes(measure);
    // Each symbol is looked up again, and the unit counts only if what the symbol leads to has the
    // number's dimensions and scale. The value can then be written without conversion.
    for (const TypeRef unit : units)
        if (is_in(number, GetType(GetSymbol(unit)))) return write_in(number.value, unit);
    if (!units.empty()) {  // a unit of a part's own, which others don't know
        const TypeRef unit = Calculation::is_in_radians(number) ? GetDefaultType(SI, measure) : units.front();
        return write_in(Calculation::in_scale(number, GetScale(unit)).value, unit);
    }

    // No unit exists for these dimensions, so the number becomes a product of base units: 5 with
    // power 1 of length and -3 of time gives 5\*1[mm]^1\*1[s]^-3.
    const Number base = Calculation::in_base_units(number);
    const bool in_radians = base.dimensions.powers.back() && base.scale != Scale();
    const int heat = base.dimensions.powers[3];
    const double ice_point = base.scale.zero * base.scale.factor;  // above the zeros of all its temperatures
    // The bound grows with the power of temperature: at power 2 the ice point must lie above 546.
    const bool in_kelvin = heat > 0 && ice_point > 273 * heat && std::isfinite(ice_point);
    // In the order of dimensions.powers, since the loop below uses one index for both.
    const char* const coherent_units[] = {"mm", "kg", "s", in_kelvin ? "K" : "C", in_radians ? "rad" : "degrees"};
    std::string text = write(in_radians ? base.value : Calculation::in_scale(base, {}).value);
    for (std::size_t i = 0; i < std::size(coherent_units); ++i)
        if (const int power = number.dimensions.powers[i])
            text += UString::format("*1[%s]^%d", coherent_units[i], power).to_locale();
    return text;
}

std::string Formula::to_text(const Value& value) {
    // A text on its own stays as it is; within a list it goes through Writer and gets quotes.
    if (const auto* text = std::get_if<std::string>(&value)) return *text;
    const auto rounded = [](const Number& number, bool in_list) {
        const bool is_bare = number.dimensions == Dimensions() || !in_list;
        return is_bare ? write_rounded(number.value) : write_with_unit(number, write_rounded);
    };
    return std::visit(Writer{rounded}, value);
}

std::string Formula::to_formula(const Value& value, TypeRef wanted) {
    const auto exact = [wanted](const Number& shown, bool in_list) {
        const Number number = Calculation::as_written(shown);
        // Outside a list a number already in the wanted unit needs no symbol, as a plain number is
        // taken to be in that unit. In a list only numbers without dimensions stay bare.
        const bool is_bare = number.dimensions == Dimensions() || (!in_list && is_in(number, wanted));
        return is_bare ? write_exactly(number.value) : write_with_unit(number, write_exactly);
    };
    return std::visit(Writer{exact}, value);
}

bool Formula::are_same(const Value& a, const Value& b) {
    if (a.index() != b.index()) return false;
    if (const auto* list = std::get_if<List>(&a))
        return std::ranges::equal(list->items, std::get<List>(b).items, are_same);
    const auto in_one_unit = [](const Number& x, const Number& y) {
        return x.dimensions == y.dimensions && x.scale == y.scale && x.written == y.written;
    };
    // Copies, because numbers_of takes a reference that isn't const.
    Value left = a, right = b;
    // Compares what a reader sees, so 0.95 and 0.950000000000003 are the same. Outside lists
    // to_text leaves units out, and 5 mm would equal 5 inches if the dimensions and scales weren't
    // compared as well.
    return to_text(a) == to_text(b) &&
           std::ranges::equal(Calculation::numbers_of(left), Calculation::numbers_of(right), in_one_unit);
}

void Formula::List::fields(OM::Archive& archive) {
    // Static, because nested lists come back here through the archive, which passes no depth
    // along. The outermost list counts as 1, so 100 levels pass and the 101st is refused.
    static int depth = 0;  // no file decides how deep we recurse
    // The destructor takes the level back however the function is left, even by an exception;
    // otherwise later lists would start too deep.
    struct Level {
        Level() { ++depth; }
        ~Level() { --depth; }
    } const level;
    if (depth > Calculation::deepest_list) archive.refuse("a list is nested too deeply");
    archive(items);
}

}  // namespace QDS
