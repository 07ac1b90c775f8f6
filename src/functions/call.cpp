// Between the text of a call and the values of its arguments.
#include "src/functions/call.h"

#include <algorithm>

#include "corebase/trim.h"
#include "modelstore/context.h"
#include "modelstore/exp.h"

// The parameter is moved into the member before the loop runs, so the body reads the member. Each
// argument starts with no value and not given, and gets the control of its row in the table of
// types.
DLOG_func_call_t::DLOG_func_call_t(KBL_function_info_s described, bool is_method, bool for_rules)
    : function(std::move(described)), is_method(is_method), for_rules(for_rules) {
    for (const KBL_argument_s& argument : function.arguments) {
        arguments.push_back({argument});
        arguments.back().control = FUNC_ask_type(FUNC_find_row(argument, for_rules)).control;
    }
}

// ---- Texts ----
bool FUNC_contains_i(std::string_view text, std::string_view piece) {
    return QDS::UString(text).to_lower().to_locale().find(QDS::UString(piece).to_lower()) != std::string::npos;
}

bool FUNC_names_expression(const std::string& text) {
    return EXP_generic_ask_exp_of_var(CONTEXT_ask_work_part(), text);
}

// Empty stays empty, so an argument without a value does not turn into an empty string literal. A
// lone quote becomes an escaped one inside a string. Text that already looks like a formula is
// kept: "a" + b stays as it is, while abc gets quotes. A single character is quoted in any case,
// so a bare colon becomes a string.
std::string DLOG_FUNCBLD__quote_string(const std::string& value, bool for_rules) {
    if (value.empty()) return value;
    const std::string text(STR_trim(value));
    if (text == "\"") return "\"~\"\"";
    const bool is_formula = text.starts_with('"') || text.ends_with('"') || text.ends_with(':') ||
                            (!for_rules && FUNC_names_expression(text));
    return is_formula && QDS::UString(text).size() > 1 ? text : '"' + text + '"';
}

std::string DLOG_FUNCBLD__unquote_string(const std::string& value) {
    // The size check keeps a lone quote from counting as both the opening and the closing one.
    const bool quoted = value.size() > 1 && value.starts_with('"') && value.ends_with('"');
    return quoted ? value.substr(1, value.size() - 2) : value;
}

// ---- Reading ----
// Behind it stands the sign that ends it.
static std::size_t find_end_of_argument(std::string_view text) {
    bool in_string = false;
    std::size_t end = 0;
    for (int depth = 0; end < text.size(); ++end) {
        const char letter = text[end];
        // An escaped quote must not end the string, so it is stepped over here and the loop then
        // moves on behind it.
        if (in_string && (letter == '~' || letter == '\\') && text.substr(end + 1).starts_with('"'))
            ++end;
        else if (letter == '"')
            in_string = !in_string;
        if (in_string) continue;
        // In f(1,2), 3) the first comma lies at depth 1 and is passed; the search stops at index
        // 6, the comma behind the bracket. A depth below zero means the closing bracket of the
        // surrounding call.
        depth += (letter == '(' || letter == '{') - (letter == ')' || letter == '}');
        if (depth < 0 || (depth == 0 && (letter == ',' || letter == ';'))) break;
    }
    return std::min(end, text.size());
}

bool FUNC_is_one_value(std::string_view text) { return find_end_of_argument(text) == text.size(); }

// Takes it off the text. Empty: there is none.
static std::string DLOG_FUNCBLD__next_argument(std::string_view& text) {
    const std::size_t end = find_end_of_argument(text);
    const std::string token(STR_trim(text.substr(0, end)));
    // The separator goes too. At the last argument there may be none, and the minimum then keeps
    // the removal within the text.
    text.remove_prefix(std::min(end + 1, text.size()));
    return token;
}

// Expects text that starts with its opening bracket. Each turn drops that bracket or a separator
// and runs to the next stop. (a, b) ends on its last character: true. (a) + (b) meets a closing
// bracket with more behind it: false.
bool DLOG_FUNCBLD__closes_at_end(std::string_view text) {
    while (!text.empty()) {
        text.remove_prefix(1);
        text.remove_prefix(find_end_of_argument(text));
        if (text.starts_with(')')) return text.size() == 1;
    }
    return true;
}

static void prefill(FUNC_argument_s& argument, const std::string& value) {
    argument.prefilled = value;
    argument.given = !value.empty();
}

static void parse_named(std::span<FUNC_argument_s> arguments, std::string_view text) {
    while (true) {
        const std::string name = DLOG_FUNCBLD__unquote_string(DLOG_FUNCBLD__next_argument(text));
        const std::string value = DLOG_FUNCBLD__next_argument(text);
        // Text that is used up yields empty tokens, so this also ends the loop.
        if (name.empty() || value.empty()) return;
        // Pairs may come in any order and letter case. An unknown name is skipped together with
        // its value, and a repeated one overwrites the earlier value.
        const auto named = std::ranges::find_if(arguments, [&](auto& each) { return !STR_compare_i(each.name, name); });
        if (named != arguments.end()) prefill(*named, value);
    }
}

void DLOG_FUNCBLD__parse_call_arguments(DLOG_func_call_t* call, std::string_view text) {
    if (text.starts_with('(')) text.remove_prefix(1);
    std::span rest(call->arguments);
    // Required arguments are taken by position, and the first empty one ends the reading. What is
    // left of the span starts at the first argument of another kind.
    for (; !rest.empty() && rest[0].kind == KBL_required; rest = rest.subspan(1)) {
        prefill(rest[0], DLOG_FUNCBLD__next_argument(text));
        if (!rest[0].given) return;
    }
    if (rest.empty()) return;
    if (rest[0].kind == KBL_optional) return parse_named(rest, text);
    // An argument that is neither required nor optional takes all the remaining text, commas
    // included. With one required argument before it, (f, 1, 2) gives f and then 1, 2.
    std::string values(STR_trim(text));
    if (values.ends_with(')')) values.pop_back();
    prefill(rest[0], std::string(STR_trim(values)));
}

// ---- Writing ----
static std::string write_argument(const FUNC_argument_s& argument, bool for_rules, bool force_quotes) {
    const bool quoted = argument.is("String") && (force_quotes || argument.is_file());
    const std::string value = quoted ? DLOG_FUNCBLD__quote_string(argument.value, for_rules) : argument.value;
    // Optional arguments are written as a quoted name and a value, the form that parse_named reads
    // back.
    return argument.kind == KBL_optional ? '"' + argument.name + "\", " + value : value;
}

std::string DLOG_FUNCBLD__compose_call(const DLOG_func_call_t& call, bool multi_line, bool force_quotes) {
    const std::string next_line = multi_line ? "\n     " : "";
    std::string text = call.function.name + (call.is_method ? ":( " : "( ") + next_line;
    // Counts down the given arguments, so that a comma follows each but the last: f( a, b ).
    auto left = std::ranges::count(call.arguments, true, &FUNC_argument_s::given);
    for (const FUNC_argument_s& argument : call.arguments)
        if (argument.given)
            text += write_argument(argument, call.for_rules, force_quotes) + (--left ? ", " : "") + next_line;
    return text + " )";
}
