// What dialog designers ask of an expression field: a record to try it with, and the code that makes it.
#include "corebase/sm.h"
#include "src/dlog_comp/expression_field.h"

using QDS::UString;
using ui_data_t = DLOG__comp_ui_data_t;

static DLOG_data_t* create_data() {
    auto* data = new DLOG_data_t{.formula = new char[MAX_EXP_BUFSIZE], .show_units = true, .units_name_size = 3};
    STR_copy_nchars(data->formula, "0.00000", MAX_EXP_BUFSIZE);
    return data;
}
static void destroy_data(DLOG_data_t* data) {
    delete[] data->formula;
    delete data;
}

static void describe_type(const char** bitmap, const char** name, const char** description, const char** author,
                          const char** note) {
    *bitmap = "";
    *name = "DLOG_EXPRESSION";
    *description = "An expression component";
    *author = "User interface utilities";
    *note = "Takes a DLOG_data_t";
}

// ---- Code. Whoever asks for it frees it ----
static char* code(const UString& text) { return SM_string_copy(text.c_str()); }

static std::string literal(const char* text) {
    if (!text) return "NULL";
    std::string result = "\"";
    for (; *text; ++text) {
        if (*text == '"' || *text == '\\') result += '\\';
        result += *text == '\n' ? "\\n" : std::string(1, *text);
    }
    return result + '"';
}

static char* write_include() { return code("#include <dlog_comp>"); }
static char* write_declarations(const char* item) {
    return code(UString::format("char %s_buf[ MAX_EXP_BUFSIZE ];\nDLOG_data_t %s;", item, item));
}
static char* write_initializer(const ui_data_t* ui) {
    const DLOG_data_t& data = *ui->comp_data;
    const MT_property_option_s* measure = DLOG__measures;
    while (measure->name && measure->value != DLOG__comp_ask_measure(ui)) ++measure;
    return code(UString::format("%s,\n{ NULL, %s, NULL, %s, NULL }", literal(DLOG__comp_ask_formula(&data).c_str()),
                                measure->name, literal(data.name)));
}
static char* write_assignment(const char* structure, const char* item) {
    return code(UString::format("%s.%s.formula = %s.%s_buf;", structure, item, structure, item));
}
static char* write_call(const ui_data_t* ui, const char* items, const char* index, const char* structure,
                        const char* item) {
    constexpr const char* indent = "                    ";
    return code(UString::format("DLOG_add_expression(%s[%s],\n%s&%s.%s,\n%s%s);", items, index, indent, structure, item,
                                indent, literal(ui->comp_data->name)));
}

const MT_component_functions& DLOG__comp_ask_designer_functions() {
    static const MT_component_functions functions{
        {MT_fn_question, +[](bool flag) { return !flag; }},
        {MT_fn_describe_type, describe_type},
        {MT_fn_create_data, create_data},
        {MT_fn_destroy_data, destroy_data},
        {MT_fn_designer_name, +[](ui_data_t* ui) { return SM_string_copy(ui->comp_data->name); }},
        {MT_fn_write_include, write_include},
        {MT_fn_write_declarations, write_declarations},
        {MT_fn_write_initializer, write_initializer},
        {MT_fn_write_cleanup, +[] { return 0; }},
        {MT_fn_write_assignment, write_assignment},
        {MT_fn_write_call, write_call}};
    return functions;
}
