// Formulas, the right-hand sides of expressions: "2 * width + 10[mm]", "if (n > 4) (2[in]) else (50)". A formula is
// taken apart once and can then be evaluated whenever the values of its names have changed.
//
// A number knows its dimensions, so that a length and a mass are not added. A plain number beside one with dimensions
// is in the formula's unit: the one that the result is wanted in where that fits, else the part's.
// What is added to a temperature, or taken from it, is a difference of temperatures.
#pragma once
#include <functional>
#include <memory>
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
        void fields(auto& archive) { archive(value, dimensions, scale); }
    };
    static Number number(double value, Part::Unit::TypeRef unit);

    struct Error {
        std::string text;
        std::size_t position = 0;  // in the formula
        void fields(auto& archive) { archive(text, position); }
    };
    // An error is a value as well, so that a name can tell why it has no other. An integer is a plain number.
    using Value = std::variant<Error, Number, bool, std::string>;
    static std::string to_text(const Value& value);

    // What a formula takes from its surroundings.
    struct Scope {
        std::function<Value(const std::string&)> name{};                // an error without a text: no such name
        std::function<Part::Unit::TypeRef(const std::string&)> unit{};  // units of the part's own
        Part::Unit::System system = Part::Unit::Metric;
        Part::Unit::TypeRef wanted{};  // the unit of the result; empty: what the part has for it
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

    explicit Formula(std::string_view text);
    const Error* error() const;              // what is wrong with how it is written
    bool is_complex() const;                 // more than a number, a text or a truth value
    std::vector<std::string> names() const;  // each once, in the order of the text
    std::string renamed(std::string_view from, std::string_view to) const;  // the text with another name in it
    Value evaluate(const Scope& scope) const;

private:
    struct Program;
    std::shared_ptr<const Program> m_program;
};

}  // namespace QDS
