// How an expression is written: "width=2 * depth // as wide as the shelf".
#pragma once
#include "modelstore/exp.h"

// ---- Of an expression ----
inline std::string EXP_GetLhsString(const QDS::EXP_generic* expression) { return expression->GetVarName(); }
// Its own, or else what it is to its feature, as whoever has set the describer says it: "X from the corner of
// Block(2)".
std::string EXP_ask_description(const QDS::EXP_generic* expression);
void EXP_set_describer(std::string (*describe)(const QDS::EXP_generic* expression));
std::string EXP_GetLhsStringWithDescription(const QDS::EXP_generic* expression);  // "p3 (Hole(5) Depth)"
std::string EXP_GetRhsString(const QDS::EXP_generic* expression);                 // without the comment
std::string EXP_get_assignment(const QDS::EXP_generic* expression);               // with the comment
bool EXP_is_formula(const QDS::EXP_generic* expression);  // it uses a name, unlike "29 + 1/2"; null doesn't
std::string EXP_print_expression_and_value(const QDS::EXP_generic* expression);  // two blanks between them
std::string EXP_format_value(double value);
// "plain numbers in millimeters", where the formula was written in other units than one that is written now would be.
std::string EXP_describe_plain_units(const QDS::EXP_generic* expression);

// ---- Of any text ----
// Both without blanks around them; the comment stays with the formula. The name is empty where none is assigned.
void EXP_dissect_assignment(const std::string& text, std::string* name, std::string* formula);
std::size_t EXP_find_comment_position(const std::string& formula);  // std::string::npos when it has none
std::string EXP__clean_up_comment(const std::string& comment);      // without the "// " that begins it
std::string EXP_remove_comment(const std::string& formula);         // without blanks around the rest, too
std::string EXP_with_comment(const std::string& formula, const std::string& comment);  // in place of its own
std::string EXP_trim_newlines(std::string text);                                       // blanks take their place
bool EXP_is_valid_syntax(const std::string& formula);
// The order of names in lists: -1, 0, 1.
int EXP_qsort_ustrings_al_i(std::string_view a, std::string_view b);

namespace QDS::ExpJq {
std::string ExtractComment(const EXP_generic* expression);
std::string RemoveBlankAndComment(const std::string& formula);  // blanks within quotes stay
inline const char* TypeString(int type) { return EXP_ask_type_name(static_cast<EXP_generic::Type>(type)); }
std::string MapIndexToDisplayString(int type);         // translated; empty for a number that is no type
int MapDisplayStringToIndex(const std::string& text);  // -1 when no type is called so
}  // namespace QDS::ExpJq

constexpr int EXP_type_count = QDS::EXP_generic::List + 1;
int EXP_generic_map_type_string_to_type_index(const std::string& name);  // -1 when no type is called so
inline bool EXP_generic_is_type_string(const std::string& name) {
    return EXP_generic_map_type_string_to_type_index(name) >= 0;
}
