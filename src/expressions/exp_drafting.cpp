#include "qdutilsint/expressions/exp_drafting.h"

#include "corebase/error.h"
#include "corebase/interfaces.h"
#include "corebase/l10n.h"
#include "modelaid/prod_int.h"
#include "modelstore/context.h"
#include "modelstore/displayable.h"
#include "modelstore/exp_interpart.h"
#include "modelstore/exp_queries.h"
#include "modelstore/exp_text.h"
#include "notework/grid_table.h"
#include "notework/pmtext_format.h"
#include "occtree/occ.h"
#include "qdutilsint/menus/menu_select_part.h"
#include "scriptrec/expression.h"
#include "src/expressions/exp_private.h"
#include "toolshelf/wildcard.h"
#include "widgetry/dialogs/mt_response.h"
#include "widgetry/dialogs/mt_tree.h"
#include "widgetry/selection/sel.h"
#include "widgetry/session/interlocks.h"

using namespace QDS;

static const char* const source = "exp_ui_drf";

namespace {

class DraftingDialog {
public:
    explicit DraftingDialog(const int* context) : m_context(context) {
        m_state = {.running = true, .filter = everything, .linked_part = CONTEXT_ask_work_part()};
        EXP__init_drafting_record(&m_data);
    }
    DraftingDialog(const DraftingDialog&) = delete;
    ~DraftingDialog() { m_state = {}; }

    bool show();  // true: it is to be shown again
    void delete_unused_references() const;
    EXP_UI_data_ui_t result() const;

private:
    enum Response { link_to_part, part_of_table };
    static constexpr const char *everything = "*", *first_format = "0.2";
    static constexpr int menu_bar_state = 48;

    MT_items items();
    void start(DLG_cb_data_s* dialog);
    void fill();
    void fill_from_linked_part();
    void show_format(const std::string& format);
    void format_entered();
    void take_part_of_table();
    void choose_part();

    const int* const m_context;
    EXP_drafting_s& m_state = EXP__ask_drafting();
    edit_exp_data_s m_data;
    PART_part* const m_part = TAG_ask<PART_part>(CONTEXT_ask_work_part());
    const int m_last_known = m_part ? m_part->GetLastNumber() : 0;
    std::string m_format = first_format, m_format_field = first_format;
    const smUI_state m_menu_bar{menu_bar_state};
};

}  // namespace

// ---- The list ----
void DraftingDialog::fill_from_linked_part() {
    const tag_t part = m_state.linked_part;
    auto* app = TAG_ask<EXP_UI_app>(m_state.app);
    EXP__clear_tree(app);
    std::vector<EXP_generic*> exps =
        EXP_ask_sorted_exps_w_gexp(part, m_data.list_all_generic ? EXP_generic_c : EXP_expression_c, EXP_by_name);
    std::erase_if(exps, [&](const EXP_generic* exp) {
        return EXP__is_foreign_name(exp->GetVarName()) || !l1021a_text(m_state.filter, EXP_get_assignment(exp)) ||
               (PROD_INT_is_prod_int_enabled() && !PROD_INT_is_prod_int_selectable(part, exp->tag()));
    });
    EXP__add_nodes(part, app, true, static_cast<int>(exps.size()), exps.data(), nullptr, EXP__GetDefaultGroup(part));
}

void DraftingDialog::fill() {
    if (m_state.linked && m_state.linked_part != CONTEXT_ask_work_part()) return fill_from_linked_part();
    m_data.show_locked = 1;
    m_state.part = m_state.linked_part;
    EXP__refill_expression_list({EXP_refill_drafting, &m_data});
}

// ---- Other parts ----
static ILibGridtableint* ask_tables() { return System::GetInterface<ILibGridtableint>(ILibGridtableint::library); }

static bool is_in_table() {
    const tag_t object = ask_tables() ? ask_tables()->AskCurrentObject() : NULL_TAG;
    int type = 0, subtype = 0;
    if (object) RM_ask_entity_type_and_subtype(object, &type, &subtype);
    return subtype == ILibGridtableint::part_table_subtype;
}

void DraftingDialog::take_part_of_table() {
    const tag_t occurrence = ask_tables() ? ask_tables()->AskOccurrenceOfCurrentTable() : NULL_TAG;
    const tag_t part = occurrence ? OCC_ask_prototype_of_occ(occurrence) : NULL_TAG;
    if (!part) return;
    m_data.other_part = part;
    mtEndEventLoop(m_state.dialog, part_of_table);
}

void DraftingDialog::choose_part() {
    const SEL_pushed_scope scope(SEL_SCOPE_ANY_PART);
    std::string cue = nat110("Select component part to link to or choose a part using the dialog");
    char* name = nullptr;
    const MENU_return_code_t code =
        MENU_select_part_filename(cue.data(), nullptr, nullptr, true, false, false, false, &name, nullptr);
    const std::unique_ptr<char, void (*)(void*)> file(name, SM_free);
    if (code == MENU_BACK || code == MENU_CANCEL) return;
    if (code != MENU_OK) ERROR_internal(source, __LINE__, "Unexpected response in part list dialog");
    const tag_t part = name ? PART_ask_part_of_filename(name) : NULL_TAG;
    if (!part) return;
    m_state.linked = true;
    m_state.linked_part = part;
    m_data.other_part = NULL_TAG;  // or references would still lead to the table's
}

// ---- The format ----
static void refuse_format() { mtErrorDialog(nat110("Expression"), {nat110("The format specified is not valid.")}); }

void DraftingDialog::show_format(const std::string& format) {
    m_format = m_format_field = format;
    if (m_state.dialog) mtSetItemValue(m_state.dialog, MT_find_item(m_state.dialog, &m_format_field), nullptr);
}

void DraftingDialog::format_entered() {
    const std::optional<std::string> valid = PMTEXT_validate_format(m_format_field);
    if (!valid) refuse_format();
    show_format(valid.value_or(m_format));
}

static std::string default_format() {
    return UString::format("0%s%d", dimswa.decimal_point ? "." : ",", dimswa.decimal_places).to_locale();
}

// ---- The dialog ----
MT_items DraftingDialog::items() {
    constexpr int tree_height = 200;
    const auto on = [](int reason, auto call) { return MT_on(reason, [call](auto*, auto*) { call(); }); };
    const int context = *m_context;
    const bool has_format =
        context != EXP_UI_also_unformatted && (context < EXP_UI_first_unformatted || context > EXP_UI_last_unformatted);
    const bool links = EXP_ask_ipe_status() != 0;
    const auto sensitive = [](bool is) { return MT_attribute(MT_SENSITIVE, is); };
    return {{MT_TEXT, nat110("Filter"), &m_state.filter, on(MT_ACTIVATED, [this] { fill(); })},
            {MT_TREE, "", MT_attribute(MT_HEIGHT, tree_height)},
            {MT_SEPARATOR},
            MT_make_response_button(nat110("Link to Part"), link_to_part, {[links] { return links; }}),
            {MT_BUTTON, nat110("Part of Table"), sensitive(links && is_in_table()),
             MT_attribute(MT_BITMAP, "part_and_tag"), on(MT_ACTIVATED, [this] { take_part_of_table(); })},
            {MT_SEPARATOR},
            {MT_TEXT, nat110("Format"), &m_format_field, sensitive(has_format),
             on(MT_ACTIVATED, [this] { format_entered(); })},
            {MT_BUTTON, nat110("Default"), sensitive(context == EXP_UI_with_default_format),
             on(MT_ACTIVATED, [this] { show_format(default_format()); })},
            {MT_START_CB, [this](DLG_cb_data_s* dialog, auto*) { start(dialog); }}};
}

void DraftingDialog::start(DLG_cb_data_s* dialog) {
    m_state.dialog = dialog;
    m_data.list_all_generic = *m_context == EXP_UI_any_type;
    EXP_UI_app* app = nullptr;
    EXP__create_tree_app(MT_find_tree(dialog), dialog, &m_data, false, &app);
    m_state.app = app->tag();

    m_state.filter = everything;
    mtSetItemValue(dialog, MT_find_item(dialog, &m_state.filter), nullptr);
    fill();
}

bool DraftingDialog::show() {
    const int response = mtDialogExtended(nat110("Choose existing expression"), nat110("Expression"), items(),
                                          {.dialog_id = EXP_refill_drafting});
    m_state.dialog = nullptr;
    const std::optional<std::string> valid = PMTEXT_validate_format(m_format_field);
    switch (response) {
        case MT_BACK:
        case MT_CANCEL:
            show_format(valid.value_or(first_format));
            m_state.chosen.reset();
            return false;
        case MT_OK:
            show_format(valid.value_or(first_format));
            if (!valid) refuse_format();
            return !valid;
        case link_to_part:
            choose_part();
            return true;
        case part_of_table:
            m_state.linked = true;
            m_state.linked_part = m_data.other_part;
            return true;
    }
    ERROR_internal(source, __LINE__, "Invalid response %d from mtDialog", response);
}

// Each row of another part that was selected on the way has made one.
void DraftingDialog::delete_unused_references() const {
    for (int number = m_last_known + 1; m_part && number <= m_part->GetLastNumber(); ++number) {
        const auto* exp = dynamic_cast<EXP_generic*>(m_part->GetMember(number));
        if (exp && EXP_jq_is_rhs_interpart_exp(exp) && exp->GetVarName() != m_state.chosen)
            JAM_log_failure(OrvaneOpen::ExpressionCollection.Delete.journalled(m_part->tag(), exp->tag()));
    }
}

EXP_UI_data_ui_t DraftingDialog::result() const {
    return {.filter = new TEXT_s(m_state.filter),
            .format = new TEXT_s(m_format),
            .linked = m_state.linked,
            .linked_part = m_state.linked_part,
            .chosen = m_state.chosen ? new TEXT_s(*m_state.chosen) : nullptr,
            .context = m_context};
}

void EXP_UI_dl_drf_dialog(const int* context, EXP_UI_data_ui_t* result) try {
    DraftingDialog dialog(context);
    while (dialog.show()) {}
    dialog.delete_unused_references();
    *result = dialog.result();
} catch (...) { ERROR_rethrow_severe(source); }
