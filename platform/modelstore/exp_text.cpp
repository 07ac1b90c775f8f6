#include "modelstore/exp_text.h"

#include <algorithm>

#include "corebase/text.h"
#include "corebase/trim.h"

using QDS::EXP_generic;
using QDS::Formula;

// ---- Of an expression ----
static std::string (*describe_by_use)(const EXP_generic*) = [](const EXP_generic*) { return std::string(); };
void EXP_set_describer(std::string (*describe)(const EXP_generic*)) { describe_by_use = describe; }
std::string EXP_ask_description(const EXP_generic* expression) {
    return expression->GetDescription().empty() ? describe_by_use(expression) : expression->GetDescription();
}
std::string EXP_GetLhsStringWithDescription(const EXP_generic* expression) {
    const std::string description = EXP_ask_description(expression);
    return expression->GetVarName() + (description.empty() ? "" : " (" + description + ")");
}
std::string EXP_GetRhsString(const EXP_generic* expression) { return EXP_remove_comment(expression->GetFormula()); }
std::string EXP_get_assignment(const EXP_generic* expression) {
    return expression->GetVarName() + "=" + expression->GetFormula();
}
bool EXP_is_formula(const EXP_generic* expression) {
    return expression && !Formula(expression->GetFormula()).names().empty();
}
std::string EXP_print_expression_and_value(const EXP_generic* expression) {
    return EXP_get_assignment(expression) + "  " + Formula::to_text(expression->GetValue());
}
std::string EXP_format_value(double value) { return Formula::to_text(Formula::Number{value}); }

// ---- Of any text ----
void EXP_dissect_assignment(const std::string& text, std::string* name, std::string* formula) {
    const std::string whole(STR_trim_start(text));
    // A name that is not valid is still told apart, so that the user hears what is wrong with it.
    const std::size_t sign = whole.find_first_of("=<>!(\"/", Formula::find_end_of_name(whole));
    const bool assigns = sign != std::string::npos && whole[sign] == '=' && !whole.substr(sign).starts_with("==");
    *name = assigns ? STR_trim_end(whole.substr(0, sign)) : "";
    *formula = assigns ? STR_trim_start(whole.substr(sign + 1)) : whole;
    if (EXP_find_comment_position(*formula) == std::string::npos) *formula = STR_trim_end(*formula);
}

std::size_t EXP_find_comment_position(const std::string& formula) {
    const std::size_t position = Formula::find_comment(formula);
    return position < formula.size() ? position : std::string::npos;
}
std::string EXP__clean_up_comment(const std::string& comment) {
    for (const std::string_view start : {"// ", "//"})
        if (comment.starts_with(start)) return comment.substr(start.size());
    return comment;
}
std::string EXP_remove_comment(const std::string& formula) {
    return std::string(STR_trim(formula.substr(0, Formula::find_comment(formula))));
}
std::string EXP_with_comment(const std::string& formula, const std::string& comment) {
    return EXP_remove_comment(formula) + (comment.empty() ? "" : " // " + comment);
}

std::string EXP_trim_newlines(std::string text) {
    std::ranges::replace_if(
        text, [](char letter) { return letter == '\n' || letter == '\r'; }, ' ');
    return std::string(STR_trim_end(text));
}
bool EXP_is_valid_syntax(const std::string& formula) { return !Formula(formula).error(); }
int EXP_qsort_ustrings_al_i(std::string_view a, std::string_view b) {
    return QDS::UStringAlphanumericCollation::compare(a, b);
}

std::string QDS::ExpJq::ExtractComment(const EXP_generic* expression) {
    const std::string& formula = expression->GetFormula();
    return EXP__clean_up_comment(formula.substr(Formula::find_comment(formula)));
}

std::string QDS::ExpJq::RemoveBlankAndComment(const std::string& formula) {
    std::string result;
    bool quoted = false;
    for (const char letter : EXP_remove_comment(formula)) {
        if (letter == '"' && !(quoted && (result.ends_with('\\') || result.ends_with('~')))) quoted = !quoted;
        if (quoted || STR_blanks.find(letter) == std::string_view::npos) result += letter;
    }
    return result;
}

// ---- Types ----
static int find_type(const std::string& text, auto name_of) {
    for (int type = 0; type < EXP_type_count; ++type)
        if (STR_compare_i(text, name_of(type)) == 0) return type;
    return -1;
}
int EXP_generic_map_type_string_to_type_index(const std::string& name) {
    return find_type(name, QDS::ExpJq::TypeString);
}
std::string QDS::ExpJq::MapIndexToDisplayString(int type) {
    return type >= 0 && type < EXP_type_count ? nat110(TypeString(type)) : "";
}
int QDS::ExpJq::MapDisplayStringToIndex(const std::string& text) { return find_type(text, MapIndexToDisplayString); }
