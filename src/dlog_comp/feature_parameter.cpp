// "Parameter Selection": an expression field takes the name of a parameter of the feature that the user picks.
#include <algorithm>

#include "corebase/error.h"
#include "corebase/interfaces.h"
#include "corebase/scope.h"
#include "featurecore/frec_dimensions.h"
#include "featurecore/frec_parameters.h"
#include "featurecore/fset.h"
#include "modelstore/exp_queries.h"
#include "qdutilsint/measure/dlog_measure.h"
#include "qdutilsint/positioning/positioning.h"
#include "scriptrec/feature.h"
#include "src/dlog_comp/expression_field.h"
#include "src/positioning/feature_dimensions.h"
#include "viewkit/dss_hilt.h"
#include "widgetry/dialogs/mt_list.h"
#include "widgetry/selection/sel.h"

using QDS::EXP_generic;

// The dimension is looked up again at the end, because ProvideExpression may have given it an
// expression since the first look. The sketcher's no_expression error counts as an ordinary
// outcome and is swallowed, while every other error goes on to the caller. The caller tests the
// result for null.
static EXP_generic* find_driving_expression(tag_t dimension) {  // which the sketcher may have to make first
    using QDS::SketchJA::ISketchUtils;
    auto* sketcher = QDS::System::GetInterface<ISketchUtils>();
    try {
        if (sketcher && !FREC_ask_dimension(dimension).expression) sketcher->ProvideExpression(dimension, true);
    } catch (const QDS::Error::Exception& error) {
        if (error.GetCode() != ISketchUtils::no_expression) throw;
    }
    return TAG_ask<EXP_generic>(FREC_ask_dimension(dimension).expression);
}

// Features that support the new dimensions go through the journalled call, whose failure is raised
// as an error. Others take the older inquiry, which is skipped for a suppressed feature.
static void show_dimensions(FEATURE_RECORD* feature) {
    if (FREC_are_new_dimensions_supported(feature)) {
        if (const int error = OrvaneOpen::Feature.ShowDimensions.journalled(feature->tag()))
            ERROR_raise(error, DLOG_source, __LINE__, "Show Dimensions failed");
    } else if (!feature->IsSuppressed()) {
        inquire_dimensions_feature(feature, false);
    }
}

namespace {

// One run of the dialog. A pick in the graphics window reaches picked(), which refills the list
// through fill_list(); a click in the list only moves the highlight. m_listed holds the tags of
// the rows in the same order, so m_row indexes both. The dialog's items hold the address of m_row
// and callbacks that capture this, so the object has to stay in place while the dialog is up.
class ParameterSelection {
public:
    explicit ParameterSelection(const DLOG__comp_ui_data_t* field) : m_field(field) {}
    ~ParameterSelection() {
        highlight(NULL_TAG);
        hide_dimensions();
    }
    const EXP_generic* run();  // null: none was chosen

private:
    static constexpr int none = -1;
    void picked(DLG_cb_data_s* dialog);
    int fill_list(DLG_cb_data_s* dialog, FEATURE_RECORD* feature, EXP_generic* wanted);
    const EXP_generic* chosen() const { return m_row == none ? nullptr : TAG_ask<EXP_generic>(m_listed.at(m_row)); }
    void highlight_chosen();
    void highlight(tag_t dimension);
    void hide_dimensions() const {  // a measure's label isn't ours
        auto* feature = TAG_ask<FEATURE_RECORD>(m_feature);
        if (feature && !DLOG__is_measure_feature(feature)) hide_dimensions_feature(feature);
    }

    const DLOG__comp_ui_data_t* m_field;
    QDUI_selection_s m_selection;
    std::vector<tag_t> m_listed;
    int m_row = none;
    tag_t m_feature = NULL_TAG, m_highlighted = NULL_TAG;
};

const EXP_generic* ParameterSelection::run() {
    SEL_set_defaults(&m_selection, GIT_GCB_SINGLE_SELECTION, 0, {}, [this](auto* dialog, auto*) { picked(dialog); });
    SEL_enable_all_solid_curve_features(&m_selection.filter);
    SEL_enable_all_dual_features(&m_selection.filter);  // sketches among them
    SEL_enable_rm_types(&m_selection.filter, {RM_sketch, RM_dimension});
    SEL_enable_filter_triples(&m_selection.filter, {{RM_datum_plane, 0, 0}});

    const DLOG_data_t* data = m_field->comp_data;
    // The computed identifier is needed only while a macro is in action; otherwise the list gets
    // its fixed name with an empty addition.
    const std::string computed =
        MT_is_macro_in_action()
            ? DLOG__compute_identifier(data->sid_data ? data->sid_compute_cb : nullptr, data->sid_data)
            : "";
    const MT_items items{
        {MT_LIST, "", &m_row, MT_on(MT_ACTIVATED, [this](auto*, auto*) { highlight_chosen(); }),
         MT_on(MT_DOUBLE_CLICK, [](auto* dialog, auto*) { mtEndEventLoop(dialog, MT_OK); }),
         DLOG__make_identifier("SINGLE_SELECTION_LIST_ITEM", computed)},
        {MT_SELECTION, "", &m_selection},
        {MT_START_CB, [](auto* dialog, auto*) { mtChangeNavButtonSensitivity(dialog, MT_OK_BUTTON, false); }}};
    const SEL_pushed_scope scope(SEL_SCOPE_WORK_PART);
    const int response =
        mtDialogExtended("Select a feature and then select a parameter to reference", "Parameter Selection", items);
    // Leaving with OK can still give null: the list may have no chosen row.
    return response == MT_OK ? chosen() : nullptr;
}

// A picked dimension names one expression, so the dialog closes at once with OK. Any other object
// only fills the list with the expressions of its feature, and the user goes on to choose. A
// dimension without an expression leaves feature null.
void ParameterSelection::picked(DLG_cb_data_s* dialog) {
    const tag_t object = m_selection.selected.empty() ? NULL_TAG : m_selection.selected.front().tag;
    SEL_free_list(&m_selection.selected);
    FEATURE_RECORD* feature = nullptr;
    EXP_generic* driving = nullptr;
    if (RM_ask_entity_type(object) != RM_dimension)
        feature = kq_ask_feature_of_eid(object);
    else if ((driving = find_driving_expression(object)))
        feature = TAG_ask<FEATURE_RECORD>(FREC_ask_dimension(object).owner);
    mtChangeNavButtonSensitivity(dialog, MT_OK_BUTTON, fill_list(dialog, feature, driving) > 0);
    if (driving) mtEndEventLoop(dialog, MT_OK);
}

// Answers how many expressions there are, with those that aren't listed.
int ParameterSelection::fill_list(DLG_cb_data_s* dialog, FEATURE_RECORD* feature, EXP_generic* wanted) {
    // An instance is replaced by its initial master, whose expressions and dimensions are then the
    // ones used.
    if (feature && ISET_is_an_instance_frec(feature)) feature = ISET_ask_initial_master_of_ins(feature);
    // This has to come before m_feature changes, as it hides the dimensions of the feature that
    // m_feature still names.
    hide_dimensions();
    m_feature = OM_ask_object_tag(feature);
    std::vector<EXP_generic*> expressions = FREC_ask_all_exps_of_frec(feature);
    if (feature) show_dimensions(feature);
    // The expression of a picked dimension may be missing from those of the feature, and it must
    // be in the list to be chosen.
    if (wanted && !std::ranges::count(expressions, wanted)) expressions.push_back(wanted);

    MT_rows rows;
    m_listed.clear();
    m_row = none;
    for (EXP_generic* expression : expressions) {
        // The field's own expression is left out, so that it can't be made to refer to itself. If
        // that was the wanted one, m_row stays at none and the run ends without a choice.
        if (expression == m_field->comp_data->expression || EXP_is_a_cached_exp(expression)) continue;
        // Without a wanted expression the first listed row is chosen. The row number is taken
        // before the push, so it equals the index that the expression is about to get: with two
        // rows listed, the third gets 2.
        if (wanted ? expression == wanted : rows.empty()) m_row = static_cast<int>(rows.size());
        const std::string description = DLOG_get_exp_description(expression).to_locale();
        rows.push_back(expression->GetVarName() + (description.empty() ? "" : "  " + description));
        m_listed.push_back(expression->tag());
    }
    const int row = m_row;  // the list writes to it
    const int list = MT_find_item(dialog, &m_row);
    mtDeleteAllListItems(dialog, list);
    mtInsertListItems(dialog, list, MT_LIST_END, rows);
    mtSetItemValue(dialog, list, &row);
    highlight_chosen();
    return static_cast<int>(expressions.size());
}

// Goes through the dimensions of the shown feature for one that the chosen expression drives. If
// there is none, the old highlight is gone and nothing replaces it.
void ParameterSelection::highlight_chosen() {
    highlight(NULL_TAG);
    if (!chosen()) return;
    for (const tag_t dimension : FREC_ask_dimensions(TAG_ask<FEATURE_RECORD>(m_feature)))
        if (FREC_ask_dimension(dimension).expression == chosen()->tag()) return highlight(dimension);
}

// Keeps at most one dimension highlighted; NULL_TAG just clears it.
void ParameterSelection::highlight(tag_t dimension) {
    if (m_highlighted) DSS_HILT_unhighlight_object(m_highlighted);
    m_highlighted = dimension;
    if (dimension) DSS_HILT_highlight_object(dimension);
}

}  // namespace

void DLOG__comp_select_parameter(DLOG__comp_ui_data_t* ui) {
    // The selection is a temporary, so its destructor has removed the highlight and the dimensions
    // before the field is filled.
    const EXP_generic* parameter = ParameterSelection(ui).run();
    if (!parameter) return;
    try {
        // Completion is off only for this block, and the earlier setting returns even when an
        // exception leaves it.
        const QDS::Meanwhile restored(ui->completes, false);
        std::string name = parameter->GetVarName();
        ui->set_value(&name);  // as if it were typed, so that more can follow it
        DLOG__comp_notify_value(ui);
    } catch (...) { ERROR_rethrow_severe(DLOG_source); }
}
