// The dialogs that the expressions dialog leads on to: for references to other parts, and for checks.
#include "corebase/libraries.h"
#include "modelstore/exp_queries.h"
#include "modelstore/exp_text.h"
#include "qdutilsint/expressions/exp_checks.h"
#include "qdutilsint/expressions/exp_links.h"
#include "qdutilsint/measure/dlog_measure.h"
#include "src/expressions/exp_private.h"
#include "widgetry/menus/uifw.h"

using namespace QDS;

// ---- Other parts ----
// False where that is refused, and taken back.
static bool update(edit_exp_data_s* data) { return !EXP__update_expression_data(data, false); }

static void insert_reference(edit_exp_data_s* data) {
    const std::string reference = data->cur_formula;
    if (reference.empty()) return;  // it has taken the place of another
    EXP__read_fields(data);
    if (EXP__is_default_formula(data->formula)) EXP__set_fields(data, data->name, "");
    EXP__insert_into_formula(data, reference);
}

static void begin_override(edit_exp_data_s* data) {
    EXP__read_fields(data);
    EXP__load_units_of_exp(std::exchange(data->link_object, nullptr), data);
    data->cur_name = data->cur_formula;
    std::string formula = data->formula;
    // Where it is made already, accepting the fields edits it.
    if (const EXP_generic* made = EXP_generic_ask_exp_of_var_no_foreign(EXP__ask_record_part(data), data->cur_name)) {
        data->orig_name = data->cur_name;
        data->orig_formula = EXP_GetRhsString(made);
        if (formula.empty()) formula = data->orig_formula;
    }
    EXP__set_fields(data, data->cur_name, formula);
    EXP__enter_edited_state(data);
}

// What was made for the fields goes with them. One that has taken the place of another is there for good.
static void note_made(edit_exp_data_s* data, int last_known) {
    const PART_part* part = TAG_ask<PART_part>(EXP__ask_record_part(data));
    for (int number = last_known + 1; !data->cur_formula.empty() && number <= part->GetLastNumber(); ++number)
        if (const auto* made = dynamic_cast<const EXP_generic*>(part->GetMember(number)))
            data->new_measures.push_back(made->tag());
}

static void create_link(edit_exp_data_s* data) {
    data->override_in_component = 0;
    const int last_known = TAG_ask<PART_part>(EXP__ask_record_part(data))->GetLastNumber();
    const int response = EXP__create_link(data);
    data->interpart_name.clear();
    if (response != MT_OK) return;
    if (update(data) && data->dialog) {  // a panel has no fields to go on in
        note_made(data, last_known);
        if (data->override_in_component == 1)
            begin_override(data);
        else
            insert_reference(data);
    }
    EXP__regen_exp_list(data, true);
}

static void edit_links(edit_exp_data_s* data) try {
    if (!EXP__edit_link_for_expnav(data)) return;
    update(data);
    EXP__regen_exp_list(data, true);
} catch (...) {
    EXP__close_dialog(data);
    throw;
}

void EXP__interpart_step_dialog(edit_exp_data_s* data) {
    switch (data->interpart_step) {
        case EXP_step_create_link:
            create_link(data);
            break;
        case EXP_step_interpart_command:
            UIFW_create_command(EXP_interpart_command);
            EXP__regen_exp_list(data, data->input_state == EXP_input_edited);
            break;
        case EXP_step_edit_link:
            edit_links(data);
            break;
    }
    data->interpart_flag = false;
    EXP__show_item(data->dialog, EXP_item_interpart);
}

// ---- Checks ----
namespace {
class AsideForRequirement {
public:
    explicit AsideForRequirement(edit_exp_data_s* data) : m_data(data) {
        data->requirement_dialog_up = true;
        EXP__set_dialog_vis_if_up();
    }
    AsideForRequirement(const AsideForRequirement&) = delete;
    ~AsideForRequirement() {
        EXP__clear_dialog_vis();
        m_data->requirement_dialog_up = false;
    }

private:
    edit_exp_data_s* const m_data;
};
}  // namespace

static bool create_check(const EXP_generic* exp, bool existing, edit_exp_data_s* data) {
    constexpr const char* library = "Reqdeskint";
    const auto define = SYS_find_entry<int(DLOG__requirement_s*)>(library, "REQT_launch_AdHocRequirement_dialog");
    const auto select = SYS_find_entry<int(DLOG__requirement_s*, int)>(library, "REQT_select_existing_requirement");
    const auto create = SYS_find_entry<int(DLOG__requirement_s*)>(library, "REQT_create_check_from_outside_gadget");
    if (!define || !select || !create) return false;

    const AsideForRequirement aside(data);
    DLOG__requirement_s exchange{.requirement_kind = exp->GetType()};
    STR_copy_nchars(exchange.requirement_text, exp->GetVarName(), sizeof exchange.requirement_text);
    if (exp->GetVarName() != exchange.requirement_text) {
        EXP__report_string_too_long(exp->GetVarName(), "");
        return false;
    }
    if (!existing && EXP__is_number_type(exp)) exchange.requirement_unit = AskObject(exp->GetUnit());
    if (existing)
        select(&exchange, 0);
    else if (define(&exchange) != MT_OK)
        return false;
    if (!exchange.requirement_result) return false;
    EXP__ensure_record_exp_mark(data);
    create(&exchange);
    return true;
}

void EXP__requirement_step_dialog(edit_exp_data_s* data, bool existing) {
    EXP_UI_app* app = EXP__ask_dialog_app();
    const std::vector<TL_item_s*> items = app ? EXP__ask_selected_exp_items(app->AskTree()) : std::vector<TL_item_s*>();
    const EXP_generic* exp = items.empty() ? EXP__find_loaded_exp(data) : EXP__ask_exp_of_item(items.front());
    if (!exp || EXP__warn_about_other_checks(data->cur_name, "") != MT_OK) return;
    const bool created = create_check(exp, existing, data);
    if (created || !existing) EXP__regen_exp_list(data, created || data->input_state == EXP_input_edited);
    EXP__show_item(data->dialog, EXP_item_check);
}
