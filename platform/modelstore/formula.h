// Formulas, the right-hand sides of expressions: "2 * width + 10[mm]", "if (n > 4) (2[in]) else (50)". A formula is
// taken apart once and can then be evaluated whenever the values of its names have changed.
//
// A number knows its dimensions, so that a length and a mass are not added. A plain number beside one with dimensions
// is in the formula's unit, which is the one that it was written for: wherever the formula goes, "width + 3" stays as
// wide as it was.
// What is added to a temperature, or taken from it, is a difference of temperatures.
#pragma once
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "numerix/units.h"

namespace QDS {

class Formula {
public:
    struct Number {
        double value = 0;
        Part::Unit::Dimensions dimensions{};
        Part::Unit::Scale scale{};  // of the unit that the value is in
        // Of the unit that an angle or its speed was written in, where it is shown in another: what a name stands for
        // is calculated with as it was written.
        std::optional<Part::Unit::Scale> written{};
        void fields(auto& archive) { archive(value, dimensions, scale, written); }
    };
    static Number number(double value, Part::Unit::TypeRef unit);

    struct Error {
        std::string text;
        std::size_t position = 0;  // in the formula
        void fields(auto& archive) { archive(text, position); }
    };
    struct Vector {  // "Vector(0, 0, 1)"; all three are in one unit, or plain
        std::array<Number, 3> xyz;
        void fields(auto& archive) { archive(xyz); }
    };
    struct Point {  // "Point(10, 0, 1[in])"; lengths in one unit
        std::array<Number, 3> xyz;
        void fields(auto& archive) { archive(xyz); }
    };
    struct List;  // "{1, 2, Point(0, 0, 0)}"
    // An error is a value as well, so that a name can tell why it has no other. An integer is a plain number.
    using Value = std::variant<Error, Number, bool, std::string, Point, Vector, List>;
    struct List {
        std::vector<Value> items;
        void fields(OM::Archive& archive);
    };
    static std::string to_text(const Value& value);
    // A constant that gives the value exactly. A number says its unit, unless that is the one in which it will be
    // wanted.
    static std::string to_formula(const Value& value, Part::Unit::TypeRef wanted = {});
    static bool are_same(const Value& a, const Value& b);  // in the same unit, and to the digits that to_text writes

    // What plain numbers are in: this unit where it fits, else that of the system.
    struct PlainUnits {
        Part::Unit::System system;
        Part::Unit::TypeRef unit;
        void fields(auto& archive) { archive(system, unit); }
        friend bool operator==(const PlainUnits&, const PlainUnits&) = default;
    };

    // What a formula takes from its surroundings.
    struct Scope {
        std::function<Value(const std::string&)> name{};                // an error without a text: no such name
        std::function<Part::Unit::TypeRef(const std::string&)> unit{};  // units of the part's own
        Part::Unit::System system = Part::Unit::Metric;
        Part::Unit::TypeRef wanted{};       // the unit of the result; empty: what the part has for it
        std::optional<PlainUnits> plain{};  // where they aren't these two
        PlainUnits plain_units() const { return plain.value_or(PlainUnits{system, wanted}); }
        std::optional<PlainUnits> tried{};  // the formula fails where plain numbers would count otherwise in these
    };

    struct Function {
        const char* name;
        int least, most;  // arguments
        const char* description;
        Value (*call)(std::span<Value> arguments, const Scope& scope);
    };
    static std::span<const Function> functions();

    // Where the comment begins ("2 * n  // two for each"), or the length of the text.
    static std::size_t find_comment(std::string_view text);

    // Where the name ends that the text begins with: width, "base plate"::width. 0 when it begins with none.
    static std::size_t find_end_of_name(std::string_view text);

    explicit Formula(std::string_view text);
    const Error* error() const;              // what is wrong with how it is written
    bool is_complex() const;                 // more than a number, a text or a truth value
    bool is_number() const;                  // one that stands alone, or is written with others, as "3/8" is
    std::vector<std::string> names() const;  // each once, in the order of the text
    std::string renamed(std::string_view from, std::string_view to) const;  // the text with another name in it
    // The text with brackets around units that are calculations by themselves, as "36 km/h" has one. Those which use a
    // name that there is are calculations.
    std::string with_units_marked(const Scope& scope) const;
    Value evaluate(const Scope& scope) const;
    // Whether it can give another value where plain numbers are in other units, now or once what it uses has changed.
    bool may_differ(const Scope& scope, const Scope& other) const;

private:
    struct Program;
    std::shared_ptr<const Program> m_program;
};

}  // namespace QDS
