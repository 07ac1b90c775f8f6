#include "modelstore/exp_errors.h"

#include <algorithm>

#include "corebase/error.h"
#include "corebase/error_texts.h"

static const ERROR_texts texts{
    {EXP_bad_formula, "The formula cannot be evaluated."},
    {EXP_bad_name, "The name is not valid."},
    {EXP_name_in_use, "The name is in use."},
    {EXP_circular, "The formulas would form a circle."},
    {EXP_not_found, "The expression does not exist."},
    {EXP_empty_formula, "The formula is empty."},
    {EXP_locked, "The expression is locked."},
    {EXP_unknown_type, "There is no such type of expression."},
    {EXP_referenced, "The expression is in use, and cannot be deleted."},
    {EXP_no_part, "The part is not open."},
    {EXP_cannot_override, "The expression cannot be overridden."},
    {EXP_same_part, "The expression belongs to this part itself."},
    {EXP_bad_group_name, "The name of a group is one line of text, without \"//\" and without blanks at its ends."},
    {EXP_group_exists, "There is a group of that name already."},
    {EXP_group_not_found, "The part has no such group."},
    {EXP_group_in_itself, "A group cannot be moved into itself."},
    {EXP_cannot_rename_default_group, "The default group cannot be renamed."},
    {EXP_cannot_remove_default_group, "The default group cannot be deleted, hidden or moved into another."},
    {EXP_not_an_expressions_file, "This is not an expressions file."},
    {EXP_not_in_utf8, "The file isn't in UTF-8. Save it in that encoding first."}};

bool EXP_is_expression_error(int code) {
    struct Range {
        int first, last;
    };
    static constexpr Range ranges[] = {
        {EXP_first_error, EXP_end_of_errors - 1}, {680001, 680046}, {8, 8}, {3270000, 3270122}, {3095000, 3095027}};
    return std::ranges::any_of(ranges, [code](Range range) { return code >= range.first && code <= range.last; });
}

static auto& latest = *new EXP_error_data_s;
const EXP_error_data_s& EXP_ask_error_data() { return latest; }

int EXP_refuse(int code, tag_t part, std::string detail) {
    latest = {code, std::move(detail), part};
    return code;
}

std::string EXP_describe_error(int code) {
    return latest.code == code && !latest.detail.empty() ? latest.detail : ERROR_decode(code);
}
