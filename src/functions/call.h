// The call that is being built: a function and what the user has given for each of its arguments.
#pragma once
#include <optional>

#include "numerix/vec3.h"
#include "rulebase/kbl.h"
#include "widgetry/selection/sel_list.h"

constexpr char FUNC_source[] = "dlog_funcbld";

enum DLOG_funcparm_kind_t {  // of the control
    FUNCPARM_TEXT,
    FUNCPARM_SELECT,
    FUNCPARM_FRAME,
    FUNCPARM_BOOLEAN,
    FUNCPARM_FILE_NAME,
    FUNCPARM_SPREADSHEET,
    FUNCPARM_NONE
};

struct FUNC_argument_s : KBL_argument_s {
    std::string value{};
    std::string prefilled{};  // from the call that is edited
    bool given = false;       // it is written into the call
    DLOG_funcparm_kind_t control = FUNCPARM_NONE;
    bool toggle = false;
    SEL_list_s objects{};

    bool is(const char* type_name) const { return STR_compare_i(type, type_name) == 0; }
    bool is_file() const { return control == FUNCPARM_FILE_NAME || control == FUNCPARM_SPREADSHEET; }
    void set(std::string text) {
        value = std::move(text);
        given = !value.empty();
    }
};

struct DLOG_func_call_t {
    DLOG_func_call_t(KBL_function_info_s function, bool is_method, bool for_rules);
    KBL_function_info_s function;
    bool is_method, for_rules;
    std::vector<FUNC_argument_s> arguments;
};

// ---- call.cpp ----
bool FUNC_contains_i(std::string_view text, std::string_view piece);
bool FUNC_names_expression(const std::string& text);  // of the work part
std::string DLOG_FUNCBLD__quote_string(const std::string& value, bool for_rules);
std::string DLOG_FUNCBLD__unquote_string(const std::string& value);
bool FUNC_is_one_value(std::string_view text);  // with no comma that a call would take for the end of an argument
void DLOG_FUNCBLD__parse_call_arguments(DLOG_func_call_t* call, std::string_view text);  // from the "(" on
bool DLOG_FUNCBLD__closes_at_end(std::string_view text);  // whose first bracket nothing follows
std::string DLOG_FUNCBLD__compose_call(const DLOG_func_call_t& call, bool multi_line, bool force_quotes);

// ---- description.cpp ----
std::string DLOG_FUNCBLD__describe_function(const KBL_function_info_s& function);

// ---- argument_values.cpp ----
enum FUNC_row_t {  // of the table of types; the first ones are in the order of KBL_ask_rule_types
    FUNC_boolean_row = 0,
    FUNC_frame_row = 1,
    FUNC_point_row = 6,
    FUNC_untyped_row = 10,
    FUNC_file_row = 13,
    FUNC_spreadsheet_row = 14,
    FUNC_no_row = 15
};
struct FUNC_type_s {
    DLOG_funcparm_kind_t control;
    const char* icon;
    const char *image = "blank.bmp", *rule_image = "blank_sc.bmp";     // of the control, in either dialog
    const char *label = nullptr, *key = nullptr, *rule_key = nullptr;  // of a control that has a text of its own
};
FUNC_row_t FUNC_find_row(const KBL_argument_s& argument, bool for_rules);
const FUNC_type_s& FUNC_ask_type(FUNC_row_t row);
std::string FUNC_ask_control_label(FUNC_row_t row, bool for_rules);
QDS::Part::Unit::TypeRef FUNC_ask_default_unit(const KBL_argument_s& argument);  // empty without a measure
bool FUNC_has_fitting_unit(const FUNC_argument_s& argument);
void FUNC_complete_values(DLOG_func_call_t* call, bool add_quotes);  // with placeholders, units, quotes and braces

// ---- value_formulas.cpp ----
QDS::Part::Unit::TypeRef FUNC_ask_unit_of_points();  // the work part's own, as their coordinates are
std::optional<QDS::Math::Point3> FUNC_read_point(const std::string& formula);  // none where that has no point as value

// ---- The dialogs for arguments: MT_OK, MT_CANCEL or MT_BACK ----
int FUNC_ask_expression_arguments(DLOG_func_call_t* call);
int FUNC_ask_rule_arguments(DLOG_func_call_t* call);
