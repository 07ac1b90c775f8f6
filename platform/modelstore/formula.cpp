#include "modelstore/formula.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <optional>

#include "corebase/quote.h"
#include "modelstore/formula_functions.h"

namespace QDS {

using namespace Calculation;
using Part::Unit::GetType, Part::Unit::TypeRef;

namespace {

struct Step {
    enum Kind { constant, name, unit, call, jump, jump_if_false } kind;
    std::size_t position;                // in the text
    Value value{};                       // the constant, or what the text says there
    std::size_t number = 0;              // of arguments, or of the step to go on with
    const Function* function = nullptr;  // null when there is none of this name
    TypeRef type{};                      // empty when only the part may know the unit
    int power = 1;                       // of the unit
};

// ---- Taking apart ----
bool is_letter(char letter) {  // of a name
    const char small = letter | 0x20;
    return letter & 0x80 || letter == '_' || letter == '%' || (small >= 'a' && small <= 'z');
}
bool is_digit(char letter) { return letter >= '0' && letter <= '9'; }

bool is_escape(std::string_view text, std::size_t at) {  // of a quote within a text: \" or ~"
    return (text[at] == '\\' || text[at] == '~') && text.substr(at + 1).starts_with('"');
}
std::size_t end_of_quoted(std::string_view text, std::size_t start) {
    for (std::size_t at = start + 1; at < text.size(); ++at) {
        if (text[at] == '"') return at + 1;
        if (is_escape(text, at)) ++at;
    }
    return std::string_view::npos;
}

class Parser {
public:
    Parser(std::string_view text, std::vector<Step>& steps) : m_text(text), m_steps(steps) {}
    void parse() {
        expression();
        if (next() == ')') fail(m_at, "This bracket was not opened.");
        if (next()) fail_between_values();
    }

    std::size_t find_end_of_name() {
        if (next() == '"') {
            m_at = end_of_quoted(m_text, m_at);
            if (m_at == std::string_view::npos || !m_text.substr(m_at).starts_with("::")) return 0;
        } else if (!is_letter(next())) {
            return 0;
        }
        take_word();
        return m_at;
    }

private:
    [[noreturn]] static void fail(std::size_t position, const char* text) {
        throw Formula::Error{nat110(text), position};
    }

    // ---- Reading ----
    char next() {  // what follows the blanks; 0 at the end
        m_at = std::min(m_text.find_first_not_of(" \t\r\n", m_at), m_text.size());
        return m_at < m_text.size() ? m_text[m_at] : '\0';
    }
    bool take(std::string_view sign) {
        next();
        const bool found = m_text.substr(m_at).starts_with(sign);
        if (found) m_at += sign.size();
        return found;
    }
    const Operator* take_operator(int binding) {
        const std::span<const Operator> all = operators();
        const auto found =
            std::ranges::find_if(all, [this](const Operator& candidate) { return take(candidate.sign); });
        if (found == all.end()) return nullptr;
        if (found->binding >= binding) return &*found;
        m_at -= found->sign.size();
        return nullptr;
    }
    std::string_view take_word() {  // "width", "assembly.width", "part::width"
        next();
        const std::size_t start = m_at;
        const auto belongs = [this] {
            const char letter = m_text[m_at];
            if (letter == '.') return m_at + 1 < m_text.size() && is_letter(m_text[m_at + 1]);
            return is_letter(letter) || is_digit(letter) || letter == ':';
        };
        while (m_at < m_text.size() && belongs()) ++m_at;
        return m_text.substr(start, m_at - start);
    }
    void close(std::size_t opened, std::string_view bracket = ")") {
        if (take(bracket)) return;
        if (next()) fail_between_values();
        fail(opened, "This bracket is not closed.");
    }
    [[noreturn]] void fail_between_values() const {
        const auto has_digit = [this](std::size_t at) { return at < m_text.size() && is_digit(m_text[at]); };
        const bool is_decimal = m_text[m_at] == ',' && has_digit(m_at - 1) && has_digit(m_at + 1);
        fail(m_at, is_decimal ? "Decimals take a point, as in 3.5." : "An operator is missing.");
    }

    // ---- Writing ----
    Step& add(Step::Kind kind, std::size_t position, Value value = {}) {
        return m_steps.emplace_back(Step{kind, position, std::move(value)});
    }
    void add_call(const Function* function, std::size_t position, std::size_t arguments) {
        Step& step = add(Step::call, position);
        step.function = function;
        step.number = arguments;
    }
    void add_unit(std::string_view name, std::size_t position) {
        add(Step::unit, position, std::string(name)).type = GetType(name);
    }
    // Only one side is evaluated, depending on what stands before.
    void add_choice(std::size_t position, auto when_true, auto when_false) {
        const std::size_t fork = m_steps.size();
        add(Step::jump_if_false, position);
        when_true();
        const std::size_t end = m_steps.size();
        add(Step::jump, position);
        m_steps[fork].number = m_steps.size();
        when_false();
        m_steps[end].number = m_steps.size();
    }

    // ---- The grammar ----
    void expression(int binding = 0) {  // with operators that bind at least so tightly
        if (++m_depth > 250) fail(m_at, "The formula is nested too deeply.");
        operand();
        while (const Operator* found = take_operator(binding)) {
            const std::size_t position = m_at - found->sign.size();
            const auto right_side = [&] {
                expression(found->binding + (found->sign == "^" ? 0 : 1));  // 2^3^2 is 2^9
                add_call(&found->function, position, found->function.least);
            };
            const auto settled = [&] { add(Step::constant, position, found->sign[0] == '|'); };
            if (found->sign[0] == '&')
                add_choice(position, right_side, settled);
            else if (found->sign[0] == '|')
                add_choice(position, settled, right_side);
            else
                right_side();
        }
        --m_depth;
    }

    void operand() {
        const char first = next();
        const std::size_t start = m_at;
        if (take("(")) {
            expression();
            close(start);
        } else if (take("{")) {
            add_call(&listing, start, values("}", start));
        } else if (take("+")) {
            expression(sign_binding);
        } else if (take("-")) {
            expression(sign_binding);
            add_call(&minus, start, 1);
        } else if (take("!")) {
            expression(sign_binding);
            add_call(&negation, start, 1);
        } else if (first == '"') {
            quoted();
        } else if (is_digit(first) || first == '.') {
            number();
        } else if (is_letter(first)) {
            word();
        } else {
            fail(start, "A value is missing.");
        }
        while (take("[")) unit(m_at - 1);
    }

    void unit(std::size_t opened) {
        next();
        const std::size_t end = m_text.find(']', m_at);
        if (end == std::string_view::npos) fail(opened, "This bracket is not closed.");
        const std::string_view name = m_text.substr(m_at, end - m_at);
        add_unit(name.substr(0, name.find_last_not_of(' ') + 1), m_at);
        m_at = end + 1;
    }

    void number() {
        const std::size_t start = m_at;
        double value = 0;
        const auto [end, problem] = std::from_chars(&m_text[m_at], m_text.data() + m_text.size(), value);
        if (problem == std::errc::invalid_argument) fail(start, "A value is missing.");
        if (problem != std::errc()) fail(start, "This number is too large or too small.");
        m_at = end - m_text.data();
        add(Step::constant, start, Number{value});

        // Its unit may follow: 12.5mm, 10 mm. A power behind it is the unit's: 4mm^2 is 4[mm^2].
        const std::size_t end_of_number = m_at;
        if (!is_letter(next())) return;
        const std::size_t unit = m_at;
        const std::string_view name = take_word();
        if (STR_compare_i(name, "else") == 0) {
            m_at = end_of_number;
            return;
        }
        const std::optional<int> power = take_whole_power();
        const bool has_formula = !power && next() == '^';
        if (has_formula) add(Step::constant, unit, Number{1});
        add_unit(name, unit);
        m_steps.back().power = power.value_or(1);
        if (!has_formula) return;
        const std::size_t sign = m_at;
        const Operator& raise = *take_operator(0);
        expression(raise.binding);
        add_call(&raise.function, sign, 2);
        add_call(&std::ranges::find(operators(), "*", &Operator::sign)->function, unit, 2);
    }
    std::optional<int> take_whole_power() {  // "^2", "^ (2)"
        const std::size_t start = m_at;
        const bool is_there = take("^"), in_brackets = is_there && take("(");
        next();
        int power = 1;
        const char* const end = m_text.data() + m_text.size();
        const auto [behind, problem] = std::from_chars(m_text.data() + m_at, end, power);
        m_at = behind - m_text.data();
        const bool is_whole = is_there && problem == std::errc() && (behind == end || *behind != '.');
        if (is_whole && (!in_brackets || take(")")) && next() != '^') return power;  // 2^3 is the power in mm^2^3
        m_at = start;
        return {};
    }

    void quoted() {
        const std::size_t start = m_at;
        m_at = end_of_quoted(m_text, start);
        if (m_at == std::string_view::npos) fail(start, "This text is not closed.");
        if (m_text.substr(m_at).starts_with("::")) {  // "another part"::width
            take_word();
            add(Step::name, start, std::string(m_text.substr(start, m_at - start)));
            return;
        }
        std::string value;
        for (std::size_t at = start + 1; at < m_at - 1; ++at) {
            if (is_escape(m_text, at)) ++at;
            value += m_text[at];
        }
        add(Step::constant, start, std::move(value));
    }

    void word() {
        const std::size_t start = m_at;
        const std::string_view name = take_word();
        const auto is = [name](const char* other) { return STR_compare_i(name, other) == 0; };
        if (is("true") || is("false"))
            add(Step::constant, start, is("true"));
        else if (is("if"))
            condition(start);
        else if (take("("))
            call(name, start);
        else
            add(Step::name, start, std::string(name));
    }

    void condition(std::size_t start) {
        if (!take("(")) fail(m_at, "The condition must stand in brackets.");
        const std::size_t opened = m_at - 1;
        expression();
        close(opened);
        const auto then = [this] { expression(); };
        const auto otherwise = [this] {
            next();
            const std::size_t position = m_at;
            if (STR_compare_i(take_word(), "else") != 0) fail(position, "Here \"else\" is missing.");
            expression();
        };
        add_choice(start, then, otherwise);
    }

    std::size_t values(std::string_view bracket, std::size_t opened) {  // up to the closing bracket; how many
        std::size_t count = 0;
        for (bool more = next() != bracket[0]; more; more = take(",") || take(";")) {
            expression();
            ++count;
        }
        close(opened, bracket);
        return count;
    }

    void call(std::string_view name, std::size_t start) {
        const std::size_t arguments = values(")", m_at - 1);
        const std::span<const Function> all = Formula::functions();
        const auto found =
            std::ranges::find_if(all, [name](const Function& known) { return STR_compare_i(known.name, name) == 0; });
        add_call(found != all.end() ? &*found : nullptr, start, arguments);
        m_steps.back().value = std::string(name);
    }

    std::string_view m_text;
    std::vector<Step>& m_steps;  // operands before what is done with them, so that long formulas need no deep stack
    std::size_t m_at = 0;
    int m_depth = 0;
};

// ---- Evaluating ----
Value value_of_name(const Step& step, const Scope& scope) {
    const auto& name = std::get<std::string>(step.value);
    Value value = scope.name ? scope.name(name) : Value();
    if (const auto* error = std::get_if<Formula::Error>(&value)) {
        if (error->text.empty()) fail("There is nothing called %s.", STR_quote(name));
        throw *error;
    }
    if (auto* number = std::get_if<Number>(&value)) *number = in_base_units(as_written(*number));
    return value;
}

Value call(const Step& step, std::span<Value> arguments, const Scope& scope) {
    const Function* function = step.function;
    if (!function) fail("There is no function \"%s\".", Formula::to_text(step.value));
    const int count = static_cast<int>(arguments.size());
    if (count < function->least) fail("Too few values for \"%s\".", function->name);
    if (count > function->most) fail("Too many values for \"%s\".", function->name);
    Value result = function->call(arguments, scope);
    for (const Number& number : numbers_of(result))
        if (!std::isfinite(number.value)) fail("\"%s\" has no result here.", function->name);
    return result;
}

TypeRef unit_of(const Step& step, const Scope& scope) {
    if (step.type.IsValid()) return step.type;
    const auto& name = std::get<std::string>(step.value);
    const TypeRef unit = scope.unit ? scope.unit(name) : TypeRef();
    if (!unit.IsValid()) fail("There is no unit \"%s\".", name);
    return unit;
}

Value take(std::vector<Value>& values) {
    Value value = std::move(values.back());
    values.pop_back();
    return value;
}

// Does one step and answers which one is next.
std::size_t perform(const std::vector<Step>& steps, std::size_t at, std::vector<Value>& values, const Scope& scope) {
    const Step& step = steps[at];
    switch (step.kind) {
        case Step::constant:
            values.push_back(step.value);
            break;
        case Step::name:
            values.push_back(value_of_name(step, scope));
            break;
        case Step::unit:
            values.back() = in_unit(to_number(values.back()), unit_of(step, scope), step.power);
            break;
        case Step::call: {
            const auto first = values.end() - step.number;
            Value result = call(step, {first, values.end()}, scope);
            values.erase(first, values.end());
            values.push_back(std::move(result));
            break;
        }
        case Step::jump:
            return step.number;
        case Step::jump_if_false:
            if (!to_truth(take(values))) return step.number;
    }
    return at + 1;
}

Value finish(Value value, const Scope& scope) {
    for (Number& number : numbers_of(value)) {
        number = to_result(number, scope);
        if (!std::isfinite(number.value)) fail("This number is too large or too small.");
        number.value += 0.0;  // no -0
    }
    return value;
}

// ---- Trying ----
struct Way {
    std::size_t at = 0;
    std::vector<Value> values{};
};
// Answers what comes of it. Leaves those ways that its conditions may take another day. Then a 0 may be another number,
// unless it is written so.
Value follow(Way way, const std::vector<Step>& steps, const Scope& scope, std::vector<Way>* others) {
    while (way.at < steps.size()) {
        const Step& step = steps[way.at];
        if (step.kind == Step::jump_if_false) {
            way.values.pop_back();
            others->push_back({step.number, way.values});
            ++way.at;
            continue;
        }
        way.at = perform(steps, way.at, way.values, scope);
        if (step.kind != Step::name && step.kind != Step::call) continue;
        for (Number& number : numbers_of(way.values.back()))
            if (number.value == 0) number.value = 1;
    }
    return take(way.values);
}

}  // namespace

struct Formula::Program {
    std::string text;
    std::vector<Step> steps{};
    std::optional<Error> error{};
};

Formula::Formula(std::string_view text) {
    const auto program = std::make_shared<Program>(Program{std::string(text)});
    m_program = program;
    try {
        Parser(text.substr(0, find_comment(text)), program->steps).parse();
    } catch (const Error& error) {
        program->error = error;
        program->steps.clear();
    }
}

const Formula::Error* Formula::error() const { return m_program->error ? &*m_program->error : nullptr; }

bool Formula::is_complex() const {
    const auto is_part_of_constant = [](const Step& step) {
        return step.kind == Step::constant || step.kind == Step::unit || step.function == &minus;
    };
    return error() || !std::ranges::all_of(m_program->steps, is_part_of_constant);
}

bool Formula::is_number() const {
    const auto has_no_unit = [](const Step& step) { return step.kind != Step::name && step.kind != Step::unit; };
    return !is_complex() || (!error() && std::ranges::all_of(m_program->steps, has_no_unit));
}

std::vector<std::string> Formula::names() const {
    std::vector<std::string> result;
    for (const Step& step : m_program->steps) {
        if (step.kind != Step::name) continue;
        const auto& name = std::get<std::string>(step.value);
        if (std::ranges::find(result, name) == result.end()) result.push_back(name);
    }
    return result;
}

std::string Formula::renamed(std::string_view from, std::string_view to) const {
    const std::string& text = m_program->text;
    std::string result;
    std::size_t copied = 0;
    for (const Step& step : m_program->steps) {
        if (step.kind != Step::name || std::get<std::string>(step.value) != from) continue;
        result.append(text, copied, step.position - copied).append(to);
        copied = step.position + from.size();
    }
    return result.append(text, copied);
}

// Where the longest unit ends that begins there, or 0 where that is no more than the word that was taken for it.
static std::size_t find_end_of_quotient(std::string_view text, std::size_t start, const Formula::Scope& scope) {
    const auto belongs = [](char letter) {
        return is_letter(letter) || is_digit(letter) || letter == '/' || letter == '-' || letter == '^';
    };
    const auto is_name = [&scope](const std::string& name) {
        const Value value = scope.name ? scope.name(name) : Value();
        const auto* error = std::get_if<Formula::Error>(&value);
        return !error || !error->text.empty();
    };
    const std::size_t first_sign = text.find_first_of("/-", start);
    std::size_t end = std::ranges::find_if_not(text.substr(start), belongs) - text.begin();
    for (; first_sign < end; --end) {
        const std::string unit(text.substr(start, end - start));
        const bool is_whole = end == text.size() || !belongs(text[end]) || text[end] == '/' || text[end] == '-';
        if (!is_whole || (!GetType(unit).IsValid() && !(scope.unit && scope.unit(unit).IsValid()))) continue;
        const std::size_t next = text.find_first_not_of(" \t\r\n", end);
        if (next != text.npos && text[next] == '(') return 0;  // "100 mm/min(a, b)"
        const std::vector<std::string> words = Formula(text.substr(first_sign + 1, end - first_sign - 1)).names();
        return std::ranges::none_of(words, is_name) ? end : 0;
    }
    return 0;
}

std::string Formula::with_units_marked(const Scope& scope) const {
    const std::string& text = m_program->text;
    std::string result;
    std::size_t copied = 0;
    for (const Step& step : m_program->steps) {
        if (step.kind != Step::unit || step.position < copied) continue;
        const std::size_t before = text.find_last_not_of(" \t\r\n", step.position - 1);
        const std::size_t end = text[before] == '[' ? 0 : find_end_of_quotient(text, step.position, scope);
        if (!end) continue;
        result.append(text, copied, step.position - copied).append("[");
        result.append(text, step.position, end - step.position).append("]");
        copied = end;
    }
    return result.append(text, copied);
}

Value Formula::evaluate(const Scope& scope) const {
    if (error()) return *error();
    const std::vector<Step>& steps = m_program->steps;
    std::vector<Value> values;
    std::size_t at = 0;
    try {
        while (at < steps.size()) at = perform(steps, at, values, scope);
        return finish(take(values), scope);
    } catch (const Error& error) { return Error{error.text, at < steps.size() ? steps[at].position : 0}; }
}

bool Formula::may_differ(const Scope& scope, const Scope& other) const {
    if (error()) return false;
    constexpr int most_ways = 1000;
    Scope trying = scope;
    trying.tried = other.plain_units();
    std::vector<Way> ways(1);
    try {
        for (int tried = 0; !ways.empty(); ++tried) {
            Way way = std::move(ways.back());
            ways.pop_back();
            const Value value = follow(std::move(way), m_program->steps, trying, &ways);
            if (tried == most_ways || !are_same(finish(value, scope), finish(value, other))) return true;
        }
    } catch (const Error&) { return true; }  // also where one way has no value today
    return false;
}

std::size_t Formula::find_end_of_name(std::string_view text) {
    std::vector<Step> none;
    return Parser(text, none).find_end_of_name();
}

std::size_t Formula::find_comment(std::string_view formula) {
    for (std::size_t at = 0; at < formula.size(); ++at) {
        if (formula.substr(at).starts_with("//")) return at;
        if (formula[at] == '"') at = end_of_quoted(formula, at) - 1;
    }
    return formula.size();
}

}  // namespace QDS
