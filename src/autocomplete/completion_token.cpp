#include "completion_token.h"

#include <algorithm>

#include "corebase/text.h"
#include "modelstore/part.h"
#include "rulebase/kbl.h"
#include "widgetry/dialogs/mt.h"

using std::string_view;

namespace {
// What is part of a word beside its letters and digits depends on what is looked for.
struct Joins {
    bool dots = false, operators = false, opening = false, closing = false;
};
}  // namespace

static bool DLOG__is_token_delimiter(char letter, Joins joins) {
    switch (letter) {
        case '.':
            return !joins.dots;
        case '-':
        case '/':
        case '^':
            return !joins.operators;
        case '(':
            return !joins.opening;
        case ')':
            return !joins.closing;
        default:
            return string_view("\t\n \"`@|!#$&'*+,;<=>?[\\]{}~").find(letter) != string_view::npos;
    }
}

static std::size_t find_start(string_view text, std::size_t end, Joins joins) {
    while (end > 0 && !DLOG__is_token_delimiter(text[end - 1], joins)) --end;
    return end;
}

DLOG__completion_token_s DLOG__find_completion_token(string_view text, std::size_t cursor) {
    cursor = std::min(cursor, text.size());
    const std::size_t bracket = text.substr(0, cursor).find_last_of("[]");
    const bool in_brackets = bracket != string_view::npos && text[bracket] == '[';

    DLOG__completion_token_s token{};
    token.start = find_start(text, cursor, {.operators = in_brackets, .closing = true});  // m/s^2 is one unit
    token.end = cursor;
    while (token.end < text.size() && !DLOG__is_token_delimiter(text[token.end], {.opening = true})) ++token.end;
    token.text = text.substr(token.start, token.end - token.start);

    const char before = token.start > 0 ? text[token.start - 1] : '\0';
    if (before == '.') {
        const std::size_t dot = token.start - 1, start = find_start(text, dot, {.dots = true, .closing = true});
        token.qualifier = text.substr(start, dot - start);
        token.mode = token.qualified;
    } else if (before == '[') {
        token.mode = token.unit;
    }
    return token;
}

static std::string describe_function(string_view name) {
    for (const std::string& known : KBL_ask_all_functions(CONTEXT_ask_work_part())) {
        if (STR_compare_i(known, name) != 0) continue;
        KBL_function_info_s function;
        if (KBL_ask_function_info(known, &function)) return "";
        std::ranges::replace(function.description, '\n', ' ');
        return function.description;
    }
    return " ";
}

void DLOG__show_function_hint(string_view text) {
    if (!text.ends_with('(')) return;
    std::size_t end = text.size() - 1;
    while (end > 0 && DLOG__is_token_delimiter(text[end - 1], {.dots = true, .opening = true})) --end;
    const std::size_t start = find_start(text, end, {.dots = true});  // of the innermost call
    mtStatusAreaImmediate(describe_function(text.substr(start, end - start)));
}
