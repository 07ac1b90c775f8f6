// What the type of an argument means for its control, and for the way in which its value is written.
#include <algorithm>
#include <cctype>
#include <cstdlib>
#include <optional>

#include "corebase/trim.h"
#include "modelstore/context.h"
#include "modelstore/exp.h"
#include "modelstore/unit.h"
#include "src/functions/call.h"

using namespace QDS::Part::Unit;

// ---- Types ----
const FUNC_type_s& FUNC_ask_type(FUNC_row_t row) {
    static constexpr FUNC_type_s types[FUNC_no_row + 1] = {
        {FUNCPARM_BOOLEAN, "true_false_sc.bmp", "blank.bmp", "todialog_sc.bmp", "Boolean Value", "JQ_funcparm16",
         "JQ_funcparm01"},
        {FUNCPARM_FRAME, "csys_sc.bmp", "todialog.bmp", "todialog_sc.bmp", "CSYS Constructor", "JQ_funcparm17",
         "JQ_funcparm02"},
        {FUNCPARM_TEXT, "styler_integer_sc.bmp"},
        {FUNCPARM_SELECT, "textfile_sc.bmp", "reselect.bmp"},
        {FUNCPARM_TEXT, "a_uc_sc.bmp"},
        {FUNCPARM_TEXT, "styler_real_sc.bmp"},
        {FUNCPARM_SELECT, "point_sc.bmp", "topointdialog.bmp", "topointdialog_sc.bmp", "Point Constructor",
         "JQ_funcparm18", "JQ_funcparm07"},
        {FUNCPARM_TEXT, "styler_string_sc.bmp"},
        {FUNCPARM_TEXT, "direction_sc.bmp", "tovectordialog.bmp", "tovectordialog_sc.bmp"},
        {FUNCPARM_TEXT, "assypart_sc.bmp"},
        {FUNCPARM_TEXT, "question_sc.bmp"},
        {FUNCPARM_SELECT, "inferflash_sc.bmp", "reselect.bmp"},
        {FUNCPARM_TEXT, "question_sc.bmp"},
        {FUNCPARM_FILE_NAME, "fileopen.bmp", "fileopen.bmp", "fileopen.bmp", "Specify a File Name", "JQ_funcparm20",
         "JQ_funcparm14"},
        {FUNCPARM_SPREADSHEET, "fileopen.bmp", "fileopen.bmp", "fileopen.bmp", "Specify a Spreadsheet File Name",
         "JQ_funcparm21", "JQ_funcparm15"},
        {FUNCPARM_NONE, "question_sc.bmp"}};
    return types[row];
}

FUNC_row_t FUNC_find_row(const KBL_argument_s& argument, bool for_rules) {
    const auto is = [&](const char* type) { return STR_compare_i(argument.type, type) == 0; };
    if (!for_rules && (is("Any") || is("List")) && argument.selectable.empty()) return FUNC_untyped_row;
    if (is("String") && FUNC_contains_i(argument.name, "spreadsheet")) return FUNC_spreadsheet_row;
    if (is("String") && FUNC_contains_i(argument.name, "file_name")) return FUNC_file_row;
    const auto types = KBL_ask_rule_types();
    const auto found = std::ranges::find_if(types, is);
    return found == types.end() ? FUNC_no_row : static_cast<FUNC_row_t>(found - types.begin());
}

std::string FUNC_ask_control_label(FUNC_row_t row, bool for_rules) {
    const FUNC_type_s& type = FUNC_ask_type(row);
    if (!type.label) return "";
    return QDS::System::L10N::Localize(for_rules ? "dlog_jq_funcparm" : "dlog_funcparm",
                                       for_rules ? type.rule_key : type.key, type.label, "Design Logic Functions")
        .to_locale();
}

// ---- Units ----
namespace {
struct Quantity {
    std::string number, suffix;
};
}  // namespace

static bool is_symbol(std::string_view symbol, std::string_view suffix, bool any_case) {
    const auto is = [=](std::string_view text) { return any_case ? !STR_compare_i(text, suffix) : text == suffix; };
    const std::size_t open = symbol.find('(');  // "N/mm^2(MPa)" also goes by either half
    if (is(symbol) || open == symbol.npos) return is(symbol);
    return is(symbol.substr(0, open)) || is(symbol.substr(open + 1, symbol.find(')', open) - open - 1));
}

static TypeRef find_unit(MeasureRef measure, std::string_view suffix) {
    for (const bool any_case : {false, true})  // "mN" is not "MN"
        for (const TypeRef unit : GetTypes(measure))
            if (is_symbol(GetSymbol(unit), suffix, any_case)) return unit;
    return {};
}

// A number, with what is meant as its unit. None for a name or a formula, which must reach the call as it was typed.
static std::optional<Quantity> read_quantity(const std::string& value, MeasureRef measure) {
    const std::size_t digit = value.find_first_not_of("-+.");
    if (digit == value.npos || !std::isdigit(static_cast<unsigned char>(value[digit]))) return {};
    char* end = nullptr;
    std::strtod(value.c_str(), &end);
    const std::string number(value.c_str(), static_cast<const char*>(end)), rest(STR_trim(end));
    if (number.empty()) return {};
    if (rest.starts_with('[') && rest.find(']') == rest.size() - 1)
        return Quantity{number, std::string(STR_trim(rest.substr(1, rest.size() - 2)))};
    const bool is_formula = rest.find_first_of("+-*/ ([") != rest.npos || rest.starts_with('^');
    if (is_formula && !find_unit(measure, rest).IsValid()) return {};
    return Quantity{number, rest};
}

TypeRef FUNC_ask_default_unit(const KBL_argument_s& argument) {
    return argument.measure.IsValid() ? GetDefaultType(CONTEXT_ask_work_part(), argument.measure) : TypeRef();
}

static bool takes_unit(const FUNC_argument_s& argument) {
    return argument.kind == KBL_required && argument.measure.IsValid() &&
           (argument.is("Number") || argument.is("Integer"));
}

bool FUNC_has_fitting_unit(const FUNC_argument_s& argument) {
    if (!takes_unit(argument)) return true;
    const std::string value(STR_trim(argument.value));
    if (const auto quantity = read_quantity(value, argument.measure))
        return quantity->suffix.empty() || find_unit(argument.measure, quantity->suffix).IsValid();
    const QDS::EXP_generic* named = EXP_generic_ask_exp_of_var(CONTEXT_ask_work_part(), value);
    return !named || !named->GetUnit().IsValid() || find_unit(argument.measure, GetSymbol(named->GetUnit())).IsValid();
}

static std::string with_unit(const std::string& number, TypeRef unit) {
    return unit.IsValid() && *GetSymbol(unit) ? number + '[' + GetSymbol(unit) + ']' : number;
}

static std::string write_with_unit(const FUNC_argument_s& argument) {
    const auto quantity = read_quantity(argument.value, argument.measure);
    // What the user has left as it was still counts as the rest of its formula does, perhaps in another part's unit.
    if (!quantity || (quantity->suffix.empty() && argument.value == argument.prefilled)) return argument.value;
    if (quantity->suffix.empty()) return with_unit(quantity->number, FUNC_ask_default_unit(argument));
    const TypeRef unit = find_unit(argument.measure, quantity->suffix);
    return unit.IsValid() ? with_unit(quantity->number, unit) : argument.value;
}

// ---- Completing ----
static std::string make_placeholder(const FUNC_argument_s& argument) {
    std::string text = '<' + argument.name + '>';
    for (char& letter : text) letter = static_cast<char>(std::toupper(static_cast<unsigned char>(letter)));
    return takes_unit(argument) ? with_unit(text, FUNC_ask_default_unit(argument)) : text;
}

static bool needs_braces(const std::string& list, bool for_rules) {
    return !list.starts_with('{') && !list.ends_with(':') && (for_rules || !FUNC_names_expression(list));
}

void FUNC_complete_values(DLOG_func_call_t* call, bool add_quotes) {
    for (FUNC_argument_s& argument : call->arguments) {
        argument.value = STR_trim(argument.value);
        if (argument.value.empty())
            argument.set(argument.kind == KBL_rest && !call->for_rules ? "" : make_placeholder(argument));
        else if (takes_unit(argument))
            argument.value = write_with_unit(argument);
        else if (argument.is("String") && (add_quotes || argument.is_file()))
            argument.value = DLOG_FUNCBLD__quote_string(argument.value, call->for_rules);
        else if (argument.is("List") && needs_braces(argument.value, call->for_rules))
            argument.value = "{ " + argument.value + " }";
    }
}
