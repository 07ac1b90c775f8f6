#include "application/expressions/expressions_dialog.h"

#include <map>

#include "application/command.h"
#include "application/start.h"
#include "corebase/interfaces.h"
#include "corebase/internals.h"
#include "modelstore/exp_interpart.h"
#include "modelstore/exp_queries.h"
#include "modelstore/exp_text.h"
#include "qdutilsint/expressions/exp_mgr.h"
#include "qdutilsint/expressions/exp_tree.h"
#include "qdutilsint/services/button_callbacks.h"
#include "undoledger/undo.h"
#include "widgetry/menus/uifw.h"
#include "widgetry/selection/sel.h"
#include "widgetry/session/interlocks.h"

using QDS::EXP_generic;

static auto& tools() {
    static std::map<int, std::function<void(edit_exp_data_s*)>> by_item;
    return by_item;
}
ExpressionTool::ExpressionTool(int item, std::function<void(edit_exp_data_s*)> run) { tools()[item] = std::move(run); }

namespace {

// All that is changed while it lives becomes one step of undo, or is taken back.
class Changes {
public:
    explicit Changes(bool callers) : m_callers(callers) {}
    Changes(const Changes&) = delete;
    ~Changes() {
        UNDO_QD_undo_to_mark(m_mark);
        UNDO_QD_delete_mark(m_mark);
    }

    void keep() {
        const bool is_step = any() && !m_callers;
        while (any()) UNDO_QD_delete_mark(UNDO_QD_ask_latest_mark());
        if (is_step)
            UNDO_QD_set_mark_visibility(m_mark, name, UNDO_visible);
        else
            UNDO_QD_delete_mark(m_mark);
        m_mark = UNDO_QD_set_mark(UNDO_hidden, name);
    }

private:
    bool any() const { return UNDO_QD_ask_latest_mark() > m_mark; }  // every change has a mark

    static constexpr const char* name = "Expression";
    const bool m_callers;  // they belong to the caller's step
    int m_mark = UNDO_QD_set_mark(UNDO_hidden, name);
};

class ExpressionsDialog {
public:
    explicit ExpressionsDialog(EXP_generic* parameter);
    ExpressionsDialog(const ExpressionsDialog&) = delete;
    ~ExpressionsDialog();
    int run();

private:
    void add_listing(MT_items& items);
    void add_fields(MT_items& items);
    void add_tools(MT_items& items);
    void start(DLG_cb_data_s* dialog);
    void load_parameter();
    void preset_request();
    bool accept();
    bool finish();
    MT_on on(int reason, std::function<void(edit_exp_data_s*)> callback) const {
        return {reason, [data = m_data, callback](auto*, auto*) { callback(data); }};
    }

    static inline EXP_list_kind_t last_list_kind = EXP_list_user_defined;
    static inline bool regular_expressions = false;

    edit_exp_data_s* const m_data = EXP__ask_dialog_data();
    EXP_dialog_state_s& m_state = EXP__ask_dialog_state();
    EXP_generic* const m_parameter;  // the caller's; may be null
    int m_users_group_display = 0, m_check_choice = 0;
    QDUI_selection_s m_selection;
    QDS::GatewayUI::Autocomplete::AutocompleteOptions m_no_completion;
    const UNDO_button_lock m_undo_lock;
    Changes m_changes{m_parameter || EXP_MGR_ask_caller_id()};
};

}  // namespace

// ---- Its life ----
ExpressionsDialog::ExpressionsDialog(EXP_generic* parameter) : m_parameter(parameter) {
    EXP__init_drafting_record(m_data);
    EXP__ask_dialog_toggles(&m_data->show_locked, &m_data->active_module_only, &m_users_group_display,
                            &m_data->hide_inactive_groups, &m_data->group_reorder);
    auto& [names, values, formulas, strings, comments, objects] = m_state.recent;
    EXP__ask_recent_filters(names, values, formulas, strings, comments, objects);
    m_data->list_kind = last_list_kind;
    m_data->plain_filter = !regular_expressions;
    m_data->mode = static_cast<EXP_dialog_mode_t>(EXP_MGR_ask_caller_id());
    m_data->allow_measurement = EXP_MGR_allow_measure();
    m_data->may_edit_cell = std::bind_front(may_edit_cell, m_data);
    m_data->edit_cell = std::bind_front(edit_cell, m_data);
    if (!parameter) return;
    m_data->group_display = 0;  // in a folder it might be out of sight
    m_data->this_param_mode = parameter->GetVarName() == EXP_this_param;
    const bool is_named = m_data->this_param_mode && !EXP_MGR_ask_param_name().empty();
    m_data->param_name = is_named ? EXP_MGR_ask_param_name().to_locale() : parameter->GetVarName();
}

ExpressionsDialog::~ExpressionsDialog() {
    const bool depends_on_pick =  // and would list nothing the next time
        m_data->list_kind == EXP_list_object_parameters || m_data->list_kind == EXP_list_current_feature;
    if (!depends_on_pick) last_list_kind = m_data->list_kind;
    EXP__set_dialog_toggles(std::exchange(m_state.users_show_locked, std::nullopt).value_or(m_data->show_locked),
                            m_data->active_module_only, m_parameter ? m_users_group_display : m_data->group_display,
                            m_data->hide_inactive_groups, m_data->group_reorder);
    SEL_free_list(&m_data->highlight);
    mtClearPromptArea();
    m_state.name.value.options = nullptr;
    EXP__close_dialog(m_data);
}

void ExpressionsDialog::start(DLG_cb_data_s* dialog) {
    m_data->dialog = dialog;
    m_data->dialog_up = true;
    QDS::EXP_UI_app* app = nullptr;
    EXP__create_tree_app(MT_ask_tree_control(dialog, expressions_tree), dialog, m_data, true, &app);
    EXP__follow_work_part();
    EXP__reset_fields(m_data);
    EXP__refresh_filter_field(m_data);
    group_display_toggled(m_data);  // fills the tree
    if (m_parameter)
        load_parameter();
    else if (m_data->mode != EXP_mode_standalone)
        preset_request();
}

void ExpressionsDialog::load_parameter() {
    int index = 0;
    TL_item_s* row = EXP__find_exp_item(m_parameter, &index);
    EXP__select_exp(row, index, m_data);
    const QDS::UString typed = EXP_MGR_ask_param_formula();  // in the caller's field, and perhaps not stored yet
    if (!row || typed.empty() || EXP_is_rhs_locked(m_parameter)) return;
    EXP__set_fields(m_data, m_data->name, typed.to_locale());
    EXP__enter_edited_state(m_data);
}

void ExpressionsDialog::preset_request() {
    m_data->value_type = EXP_MGR_requested_type();
    mtSetItemValue(m_data->dialog, EXP_item_value_type, nullptr);
    EXP__set_value_type(m_data->dialog, m_data, m_data->value_type);
    const auto& measures = EXP__ask_dialog_measures();
    const auto wanted = std::ranges::find(measures, EXP_MGR_measure_type());
    if (m_data->value_type != EXP_generic::Number || wanted == measures.end()) return;
    m_data->measure_index = static_cast<int>(wanted - measures.begin());
    mtSetItemValue(m_data->dialog, EXP_item_measure, nullptr);
    EXP__set_unit_menu(*wanted, EXP_no_index, m_data);
}

bool ExpressionsDialog::accept() {
    EXP_generic* const former = m_data->last_object;
    if (!accept_fields(m_data)) return false;
    EXP__regen_exp_list(m_data, false);
    int index = 0;
    EXP_generic* const made = m_data->last_object == former ? nullptr : m_data->last_object;
    if (TL_item_s* row = made ? EXP__find_exp_item(made, &index) : nullptr)  // perhaps in a closed folder
        EXP__ask_dialog_app()->AskTree()->EnsureVisible({row});
    return true;
}

bool ExpressionsDialog::finish() {
    if (!accept_fields(m_data)) return false;
    if (catch_up(m_data)) return true;
    EXP__reset_fields(m_data);
    EXP__regen_exp_list(m_data, false);  // without what was refused
    return false;
}

int ExpressionsDialog::run() {
    MT_items items(expressions_item_count, {MT_SEPARATOR, "", MT_attribute(MT_VISIBLE, false)});
    add_listing(items);
    add_fields(items);
    add_tools(items);
    bool is_applied = false;
    const auto apply = [&, this](auto*, auto*) {
        if (!finish()) return;
        EXP__regen_exp_list(m_data, false);
        m_changes.keep();
        is_applied = true;
    };
    const auto store_widths = [](auto*, auto*) {
        if (QDS::EXP_UI_app* app = EXP__ask_dialog_app()) app->UpdateRegistry();
    };
    items.insert(items.end(), {{MT_START_CB, [this](DLG_cb_data_s* dialog, auto*) { start(dialog); }},
                               {MT_OK_CB, [this](auto*, auto*) { return finish(); }},
                               {MT_APPLY_CB, apply},
                               {MT_DESTROY_CB, store_widths}});
    const int response = mtDialogExtended("", "Expressions", items);
    m_data->dialog = nullptr;
    if (response == MT_OK) m_changes.keep();
    return m_parameter && is_applied ? MT_OK : response;  // its caller takes what was applied, also after Cancel
}

// ---- Its items ----
void ExpressionsDialog::add_listing(MT_items& items) {
    using QDS::ModlFeature::IPartModuleUtils;
    const EXP_filter_labels_s kinds = EXP_get_filter_labels();
    const bool has_modules = QDS::System::GetInterface<IPartModuleUtils>(IPartModuleUtils::library);
    const MT_on refill = on(MT_CHANGED, [](edit_exp_data_s* data) { EXP__regen_exp_list(data, true); });
    const auto syntax_chosen = [](edit_exp_data_s* data) {
        data->plain_filter = !regular_expressions;
        data->filter_pattern.reset();
        if (!data->plain_filter && !data->filter_text.empty() && !REXP_compile(data->filter_text))
            data->filter_text = data->filter_value = "*";  // it was no pattern
        EXP__set_filter_text(data, data->filter_text, data->dialog);
        EXP__regen_exp_list(data, true);
    };
    SEL_enable_all_std_types(&m_selection.filter);
    SEL_enable_all_faces(&m_selection.filter);
    SEL_enable_all_solid_curve_features(&m_selection.filter);
    SEL_enable_all_dual_features(&m_selection.filter);
    m_selection.scope = SEL_SCOPE_WORK_PART;
    m_selection.callback = [this](auto*, auto*) {
        if (m_selection.selected.empty()) return;
        const tag_t object = m_selection.selected.back().tag;
        SEL_free_list(&m_selection.selected);
        object_picked(m_data, object);
    };

    items[EXP_item_list_kind] = {MT_OPTION_MENU, "Listed Expressions", &m_data->list_kind,
                                 MT_rows(kinds.begin(), kinds.end()), on(MT_CHANGED, list_kind_chosen)};
    items[EXP_item_filter] = {MT_COMBO_BOX, "Filter", &m_data->filter_value, on(MT_ACTIVATED, filter_entered)};
    items[EXP_item_show_groups] = {MT_TOGGLE, "Show Groups", &m_data->group_display,
                                   on(MT_CHANGED, group_display_toggled)};
    items[EXP_item_active_group_only] = {MT_TOGGLE, "Active Group Only", &m_data->hide_inactive_groups,
                                         on(MT_CHANGED, group_display_toggled)};
    items[EXP_item_show_locked] = {MT_TOGGLE, "Show Locked Formulas", &m_data->show_locked, refill};
    items[expressions_module_only] = {MT_TOGGLE, "Active Part Module Only", &m_data->active_module_only, refill,
                                      MT_attribute(MT_VISIBLE, has_modules)};
    items[expressions_regular] = {MT_TOGGLE, "Regular Expression", &regular_expressions, on(MT_CHANGED, syntax_chosen)};
    items[expressions_object] = {MT_SELECTION, "Parameters of Object", &m_selection};
    items[expressions_tree] = {MT_TREE};
}

void ExpressionsDialog::add_fields(MT_items& items) {
    MT_rows types, measures;
    for (int type = 0; type < EXP_type_count; ++type) types.push_back(QDS::ExpJq::MapIndexToDisplayString(type));
    for (const auto measure : EXP__ask_dialog_measures()) measures.emplace_back(GetLocalizedName(measure));
    const auto type_chosen = [](edit_exp_data_s* data) { EXP__set_value_type(data->dialog, data, data->value_type); };
    const auto unit_chosen = [](edit_exp_data_s* data) {
        if (EXP__find_loaded_exp(data)) EXP__enter_edited_state(data);
    };
    const auto measure_chosen = [unit_chosen](edit_exp_data_s* data) {
        EXP__set_unit_menu(EXP__ask_dialog_measures().at(data->measure_index), EXP_no_index, data);
        unit_chosen(data);
    };
    m_state.name.value.options = &m_no_completion;
    for (DLOG_string_data_t* field : {&m_state.name.value, &m_state.formula.value})
        DLOG_name_owner(field, "EXPRESSIONS");

    items[EXP_item_value_type] = {MT_OPTION_MENU, "Type", &m_data->value_type, types, on(MT_CHANGED, type_chosen)};
    items[EXP_item_measure] = {MT_OPTION_MENU, "Dimensionality", &m_data->measure_index, measures,
                               on(MT_CHANGED, measure_chosen)};
    items[EXP_item_unit] = {MT_OPTION_MENU, "Units", &m_data->unit_index, on(MT_CHANGED, unit_chosen)};
    items[EXP_item_name] = {DLOG_STRING_ITI, "Name", &m_state.name.value, on(MT_CHANGED, field_edited)};
    items[EXP_item_formula] = {DLOG_STRING_ITI, "Formula", &m_state.formula.value, on(MT_CHANGED, field_edited)};
    items[EXP_item_accept] = {MT_BUTTON, "Accept", on(MT_ACTIVATED, [this](auto*) { accept(); })};
}

void ExpressionsDialog::add_tools(MT_items& items) {
    static constexpr std::pair<int, const char*> buttons[] = {
        {EXP_item_reject, "Reject"},       {EXP_item_extended_text, "Extended Text"},
        {EXP_item_functions, "Functions"}, {EXP_item_open_parts, "Open Referenced Parts"},
        {EXP_item_refresh, "Refresh"},     {EXP_item_delete, "Delete"},
        {expressions_import, "Import"},    {expressions_export, "Export"}};
    const auto add = [&](int item, MT_item_s tool) {
        const auto found = tools().find(item);
        tool.visible = found != tools().end();
        if (tool.visible) tool.callbacks.push_back(on(MT_ACTIVATED, found->second));
        items[item] = std::move(tool);
    };
    for (const auto& [item, label] : buttons) add(item, {MT_BUTTON, label});
    MT_rows measurements{"Distance", "Length", "Angle", "Bodies", "Faces"};  // as DLOG_measurement_types
    if (!EXP__is_for_one_expression(m_data)) measurements.insert(measurements.end(), {"Volume", "Surface Area"});
    add(EXP_item_measurement, {MT_OPTION_MENU, "Measure", &m_data->measurement_type, measurements});
    add(EXP_item_attribute, {MT_OPTION_MENU, "Attribute Of", &m_data->object_attribute, MT_rows{"Part", "Object"}});
    add(EXP_item_interpart, {MT_OPTION_MENU, "Interpart", &m_data->interpart_step,
                             MT_rows{"Create Reference", "Create Several", "Edit References"}});
    if (!EXP_ask_ipe_status()) items[EXP_item_interpart].visible = false;
    add(EXP_item_check,
        {MT_OPTION_MENU, "Add a Check", &m_check_choice, MT_rows{"New Requirement", "Existing Requirement"}});
}

// ---- The command ----
static int run_dialog(const UIFW_start_s& start) {
    int response = MT_CANCEL;
    if (EXP__ask_dialog_data()->dialog_up)
        mtErrorDialog("Expressions", {"The Expressions dialog is open already."});
    else
        response = ExpressionsDialog(static_cast<EXP_generic*>(start.object)).run();
    EXP_MGR_set_response(response);
    return response;
}

void register_expressions_dialog() { UIFW_register_command(EXP_MGR_navigator_command, run_dialog); }

static const SessionStep step{{.name = "expressions dialog", .start = register_expressions_dialog}};

static const Command command{{.name = "Expressions",
                              .menu = "Tools",
                              .help = "Lists the expressions of the work part, makes new ones by their formulas and "
                                      "edits them. Add a Check gives the selected one a requirement, with its limits.",
                              .obstacle = needs_work_part,
                              .run = [] { bcbCreate_DLExpression(0, nullptr, nullptr); },
                              .id = EXP_MGR_expressions_button}};
