// "Function Arguments" for a rule: a text field for each argument, and a button where a dialog can fill that.
#include "corebase/scope.h"
#include "qdutilsint/functions/extended_text.h"
#include "qdutilsint/functions/function_builder.h"
#include "qdutilsint/functions/value_formulas.h"
#include "src/functions/argument_dialog.h"

namespace {

struct {
    int item = 0;
    MT_editing_s editing;
} typed_last;

struct State {
    const char *label, *image;
};
constexpr State missing{"Required, but not specified", "checkbox_unchecked_sc.bmp"},
    by_default{"Default value supplied", "blank_sc.bmp"}, left_out{"Optional", "blank_sc.bmp"},
    specified{"Specified", "checkbox_greencheck_sc.bmp"};
constexpr int field_width = 20;

State ask_state(const FUNC_argument_s& argument) {
    if (argument.given) return specified;
    return argument.kind == KBL_required ? missing : left_out;
}

MT_item_s beside(int kind, const std::string& label, const char* image) {
    return {kind, label, MT_attribute(MT_BITMAP, image), MT_attribute(MT_BESIDE, true)};
}

class RuleArguments final : public FUNC_argument_dialog {
public:
    using FUNC_argument_dialog::FUNC_argument_dialog;

private:
    void add_items() override;
    void add_row(int argument);
    void start() override;
    void take_value(int argument, const std::string& value) override;
    void read(int argument);
    void act(int argument);

    std::vector<int> m_fields, m_states;  // the items of each argument
};

void RuleArguments::add_items() {
    const KBL_function_info_s& function = m_call.function;
    add({MT_LABEL, function.name, MT_attribute(MT_BESIDE, true)});
    add(beside(MT_LABEL, function.return_type, FUNC_ask_type(FUNC_find_row({"", function.return_type}, true)).icon));
    add({MT_LABEL, "Construct call for function: "});
    add_file_system();
    for (int i = 0; i < count(); ++i) add_row(i);
    add({MT_SEPARATOR});
    typed_last.item = m_fields.front();
}

void RuleArguments::add_row(int argument) {
    const FUNC_argument_s& given = at(argument);
    const FUNC_type_s& type = FUNC_ask_type(row_of(argument));
    const std::string label = given.description.empty() ? given.name : given.description;
    const State state = given.given || given.default_value.empty() ? ask_state(given) : by_default;
    m_states.push_back(add(beside(MT_LABEL, state.label, state.image)));
    if (type.label) {  // several may have the same text, so each tells whose it is
        MT_item_s button =
            beside(MT_BUTTON, FUNC_ask_control_label(row_of(argument), true) + ": " + label, type.rule_image);
        button.callbacks.emplace_back(MT_ACTIVATED, [this, argument](auto*, auto*) { act(argument); });
        add(button);
    }
    add(beside(MT_LABEL, given.type, type.icon));
    add_unit_label(argument);

    const auto typed = [this, argument](auto*, auto*) {
        DLOG_set_reference_dialog(DLOG_arguments_dialog);
        typed_last = {m_fields[argument], ask_field(argument).editing};
        read(argument);
    };
    m_fields.push_back(add_field(argument, label, {MT_on(MT_LEFT, typed), MT_on(MT_ACTIVATED, typed)}));
    m_items.back().attributes.emplace_back(MT_WIDTH, field_width);
}

void RuleArguments::start() {
    DLOG_set_builder_dialog_data(m_dialog);
    for (int i = 0; i < count(); ++i) {
        at(i).value = ask_first_value(i);
        set_field(i, at(i).value);
    }
}

void RuleArguments::take_value(int argument, const std::string& value) {
    set_field(argument, value);
    read(argument);
}

void RuleArguments::read(int argument) {
    if (ask_field(argument).shown == at(argument).value) return;
    at(argument).set(ask_field(argument).shown);
    const auto [label, image] = ask_state(at(argument));
    mtChangeItemLabel(m_dialog, m_states[argument], label);
    MT_change_pixmap(m_dialog, m_states[argument], image);
}

void RuleArguments::act(int argument) {
    read(argument);
    const QDS::Meanwhile typed_here(typed_last);  // rather than in a builder that this leads to
    const FUNC_argument_s& used = at(argument);
    if (used.is_file()) return browse(argument);
    if (used.control == FUNCPARM_FRAME) return construct_frame(argument);
    edit_formula(argument, [&](TEXT_s** formula) {
        return used.control == FUNCPARM_BOOLEAN ? DLOG_do_boolean_dialog(used.name.c_str(), formula)
                                                : DLOG_get_point_formula(used.value.c_str(), formula);
    });
}

}  // namespace

int FUNC_ask_rule_arguments(DLOG_func_call_t* call) {
    // A field of a builder's dialog may lead to another builder.
    const QDS::AtEnd restored([former = DLOG_get_builder_dialog_data()] { DLOG_set_builder_dialog_data(former); });
    const int response = RuleArguments(call).run();
    FUNC_complete_values(call, false);
    return response;
}

int CLASSED__ask_funcparm_current_typein(int* caret, int* sel_start, int* sel_end) {
    *caret = static_cast<int>(typed_last.editing.insert_position);
    *sel_start = static_cast<int>(typed_last.editing.selection_start);
    *sel_end = static_cast<int>(typed_last.editing.selection_end);
    return typed_last.item;
}
