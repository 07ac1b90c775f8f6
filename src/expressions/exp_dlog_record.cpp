// The expressions dialog as a whole: opening, following the work part, updating the model, closing.
#include "corebase/error.h"
#include "corebase/scope.h"
#include "modelaid/reference_commands.h"
#include "modelstore/context.h"
#include "modelstore/update.h"
#include "qdutilsint/autocomplete/dlog_tools.h"
#include "qdutilsint/expressions/exp_mgr.h"
#include "qdutilsint/expressions/exp_ui_errors.h"
#include "qdutilsint/measure/dlog_measure.h"
#include "scriptrec/session.h"
#include "scriptrec/update.h"
#include "src/expressions/exp_private.h"
#include "undoledger/undo.h"
#include "widgetry/menus/mb.h"
#include "widgetry/menus/uifw.h"
#include "widgetry/session/editf.h"
#include "widgetry/windows/frame.h"

using namespace QDS;
using Part::Unit::MeasureRef;

EXP_dialog_state_s& EXP__ask_dialog_state() {
    static EXP_dialog_state_s state;
    return state;
}

edit_exp_data_s* EXP__ask_dialog_data() {
    static edit_exp_data_s data;
    return &data;
}

// ---- Opening ----
void EXP_cre_dl_exp() { EXP_MGR_create_expression_dialog(); }

void EXP_cre_exp_from_param(int kind, MeasureRef measure, int* response, UString name, UString formula,
                            bool allow_measure, int caller, EXP_generic** exp) {
    EXP_MGR_invoke_expression_edit(kind, measure, response, name, formula, allow_measure, caller, exp);
}

void EXP_cre_exp_from_param(int kind, MeasureRef measure, int* response, const char* name, const char* formula,
                            bool allow_measure, int caller, EXP_generic** exp) {
    EXP_cre_exp_from_param(kind, measure, response, UString(name), UString(formula), allow_measure, caller, exp);
}

void EXP__init_drafting_record(edit_exp_data_s* data) {
    *data = {};
    int locked = 0, module = 0;
    EXP__ask_dialog_toggles(&locked, &module, &data->group_display, &data->hide_inactive_groups, &data->group_reorder);
    data->selected_index = EXP_no_index;
    data->end_fn = EXP__on_work_part_changed;
    data->part = CONTEXT_ask_work_part();
    data->plain_filter = data->allow_measurement = data->list_all_generic = true;
}

// ---- While it is up ----
bool EXP__ask_in_formula_editor() { return EXP__ask_dialog_data()->dialog_up || EXP_MGR_is_dialog_up(); }

int EXP__set_dialog_vis_if_up() {
    const edit_exp_data_s* data = EXP__ask_dialog_data();
    if (data->dialog_up && data->dialog) MT_unmanage_persistent_dialog(data->dialog);
    return data->dialog_up;
}

void EXP__clear_dialog_vis() {
    if (DLG_cb_data_s* dialog = EXP__ask_dialog_data()->dialog) MT_manage_persistent_dialog(dialog);
}

[[maybe_unused]] static const bool steps_aside = [] {
    DLOG__measure_set_aside({EXP__set_dialog_vis_if_up, EXP__clear_dialog_vis});
    return true;
}();

static UString attribute_dialog;
void EXP_OverrideAttributeDialog(const char* name) { attribute_dialog = name; }
UString EXP_GetOverrideAttributeDialog() { return attribute_dialog; }

bool EXP__choose_attribute(Gateway::AttributePropertiesDialogData* data) {
    const std::string command = attribute_dialog.empty() ? data->command : attribute_dialog.to_locale();
    return UIFW_create_command(command, data, nullptr) == MT_OK && data->object && !data->title.empty();
}

// ---- Its list ----
void EXP__regen_exp_list(edit_exp_data_s* data, bool keep_selection) {
    if (!data->dialog || data->regen_suppressed) return;
    const bool is_loaded = data->selected_index >= 0 && data->input_state != EXP_input_empty;
    if (is_loaded) EXP__read_fields(data);
    EXP_generic* loaded = is_loaded ? EXP__find_loaded_exp(data) : nullptr;
    EXP__refill_expression_list({EXP_refill_dialog, data});
    if (!keep_selection) {
        data->selected_index = EXP_no_index;
        EXP__reset_edit_state(data);
        return EXP__reset_fields(data);
    }
    if (!is_loaded) return;
    const int state = data->input_state == EXP_input_edited ? EXP_row_edited : TL_selected;
    if (TL_item_s* item = EXP__find_exp_item(loaded, &data->selected_index))
        TL_tree_list::GetTreeOfItem(item)->SetItemState(item, state, state);
    else
        EXP__enable_items(data->dialog, {EXP_item_check}, false);
}

void EXP__RegenExpList(bool keep_selection) {
    if (EXP_UI_app* app = EXP__ask_current_app()) EXP__regen_exp_list(app->AskExpData(), keep_selection);
}

// ---- The work part ----
void EXP__refresh_dialog(edit_exp_data_s* data) {
    EXP__reset_fields(data);
    if (data->list_kind == EXP_list_object_parameters) {
        EXP__pop_previous_filter(data, true);
        data->selected_object = NULL_TAG;
        EXP__refresh_filter_field(data);
        EXP__regen_exp_list(data, false);
    }
    EXP__set_unit_menu(EXP__ask_dialog_measures().at(data->measure_index), data->unit_index, data);
    if (data->list_kind == EXP_list_by_feature_type) EXP__refresh_filter_field(data);
}

void EXP__on_work_part_changed(DLG_cb_data_s*, int, edit_exp_data_s* data) {
    data->part = CONTEXT_ask_work_part();
    if (data->part) {
        EXP__refresh_dialog(data);
        EXP__refill_expression_list({EXP_refill_dialog, data});
    }
    EXP__ResetExpansionData(data);
}

namespace {

class ExpDlogContextEventListener final : public Part::Context::IContextEventListener {
public:
    const char* GetContextEventListenerName() override { return "ExpDlogContextEventListener"; }

    void OnActiveContextEvent(const Part::Context::ActiveContextEvent* event) override {
        if (!event->IsWorkPartChangeEvent() && !event->IsRootPartChangeEvent()) return;
        if (event->IsPreNotificationEvent()) return;
        const tag_t work_part = event->GetNew().work_part;
        if (!work_part || work_part != event->GetOutgoing().work_part)
            EXP__on_work_part_changed(nullptr, 0, EXP__ask_dialog_data());
    }

    void listen(bool on) {
        constexpr int level = 8;
        if (std::exchange(m_listens, on) == on) return;
        if (on)
            AddContextEventListener(this, level);
        else
            RemoveContextEventListener(this);
    }

private:
    bool m_listens = false;
};

ExpDlogContextEventListener listener;

}  // namespace

void EXP__follow_work_part() { listener.listen(true); }

// ---- Updating ----
static void clear_needs_refresh() {
    bool& needs_refresh = EXP__ask_dialog_state().list_needs_refresh;
    QDS::OM::add_follower([&needs_refresh, before = needs_refresh]() mutable { std::swap(needs_refresh, before); });
    needs_refresh = false;
}

bool EXP_is_update_delayed() {
    const bool delayed = EDITF_is_update_delayed();
    UI_EDITF_set_update_pending(delayed);
    if (delayed && !UPDATE_is_list_empty())
        CALLBACK_call_list(CALLBACK_add_reason("QDII: Feature edit delay update"), nullptr);
    return delayed;
}

static int update_model(edit_exp_data_s* data, bool own_mark) {
    static const char* const name = "Update Expression Data";
    const bool sets_mark = own_mark || !data->undo_mark_set;
    int mark = sets_mark ? 0 : data->undo_mark;
    const int error = ERROR_catch("exp_dlog_ui", [&] {
        const int refusal = sets_mark ? OrvaneOpen::Session.SetUndoMark.journalled(UNDO_hidden, name, &mark) : 0;
        return refusal ? refusal : OrvaneOpen::Update.DoUpdate.journalled(mark);
    });
    if (!error) {
        if (sets_mark) JAM_log_failure(OrvaneOpen::Session.DeleteUndoMark.journalled(mark, name));
        return 0;
    }
    if (UNDO_QD_ask_mark_exist(mark)) EXP__undo_and_delete_mark(mark);
    if (!own_mark) {
        data->undo_mark_set = false;
        data->undo_mark = 0;
        mtClearStatusArea();
    }
    if (error != UPDATE_failed) EXP_UI_show_error_box("Update Expression", error);  // that has its own dialog
    return error;
}

int EXP__update_expression_data(edit_exp_data_s* data, bool own_mark) {
    if (EXP__is_for_one_expression(data) || data->mode == EXP_mode_choose || EXP_is_update_delayed()) return 0;
    const int error = [&] {
        const Meanwhile updating(data->updating, true);
        return update_model(data, own_mark);
    }();
    if (EXP__ask_dialog_state().list_needs_refresh) {
        EXP__regen_exp_list(data, false);
        clear_needs_refresh();
    }
    return error;
}

// ---- Closing ----
void EXP__close_dialog(edit_exp_data_s* data) {
    EXP_dialog_state_s& state = EXP__ask_dialog_state();
    if (data->dialog_up) {
        const auto& [names, values, formulas, strings, comments, objects] = state.recent;
        EXP__set_recent_filters(names, values, formulas, strings, comments, objects);
        DLOG_register_exp_select_function(nullptr);
        data->callbacks = {};
        data->dialog_up = false;
        data->end_fn = nullptr;
        data->selected_object = NULL_TAG;
        data->exps.clear();
        data->filter_value.clear();
        state.recent = {};
        state.measures.clear();
        state.units.clear();
        state.name.text = state.formula.text = TEXT_s();
        state.name.copied = state.formula.copied = "";
    }
    MB_main_set_availability(EXP_MGR_expressions_button, true);
    DLOG_invalidate_typing_completion_tree();
    data->dialog = nullptr;
    if (EDITF_is_update_delayed()) UI_EDITF_monitor_marks(true);
    state.history.clear();
    listener.listen(false);
    clear_needs_refresh();
}
