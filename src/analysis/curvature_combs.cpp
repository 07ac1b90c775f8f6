/*
 * Turns the combs, peaks or inflections of curvature analyses on or off for the selected curves
 * or, if that yields no list, for the ones on the edit list. CombTogBottonGlobalSelection sets an
 * undo mark and lets switch_display do the work between that mark and a single model update.
 * Curves that have an analysis get it changed; the others share one new analysis. Changes go
 * through journalled builders, which must be committed before the update runs. An exception in
 * between rolls back to the mark.
 */
#include "qdutilsint/analysis/curvature_combs.h"

#include <algorithm>

#include "corebase/raise_if.h"
#include "corebase/sm.h"
#include "occtree/as_shown.h"
#include "occtree/occ.h"
#include "qdutilsint/analysis/launchers.h"
#include "qdutilsint/services/edited_list.h"
#include "scriptrec/analysis.h"
#include "scriptrec/session.h"
#include "scriptrec/update.h"
#include "shapeops/ao.h"
#include "src/analysis/curve_selection.h"
#include "undoledger/undo.h"
#include "viewkit/dss_hilt.h"
#include "widgetry/menus/mb.h"
#include "widgetry/menus/uifw.h"
#include "widgetry/selection/pscm.h"

using namespace QDS;
using namespace OrvaneOpen;
using GeometricAnalysis::AnalysisObjectCollection, GeometricAnalysis::CurveCurvatureAnalysisBuilder;

static constexpr const char *source = "ModlAOUI_CurveCurvature_ui", *step_name = "Curve Analysis";

// ---- Which curves ----
static bool is_curve(const RM_entity& entity) {
    // RM_solid alone doesn't tell an edge from other parts of a solid, so the subtype is needed
    // too.
    return RM_is_curve_type(entity.GetType()) || (entity.GetType() == RM_solid && entity.GetSubtype() == RM_edge);
}

// A feature gives the curves it makes, a curve or edge gives itself, and a curvature analysis
// gives its targets. Anything else gives an empty vector, also a tag that doesn't resolve to an
// entity, so callers can pass mixed lists.
static std::vector<tag_t> ask_curves(tag_t object) {
    if (RM_ask_entity_type(object) == RM_feature) return AskCrvsFromFeature(object);
    const auto* entity = PART_ask_shown<RM_entity>(object);
    if (!entity) return {};
    if (is_curve(*entity)) return {object};
    const auto* analysis = dynamic_cast<const AO*>(entity);
    std::vector<tag_t> curves;
    if (!analysis || analysis->GetKind() != AO_curve_curvature) return curves;
    // The targets have tags of their own part. If the analysis was picked through an occurrence,
    // its component is needed to name the curves as they are shown there.
    const tag_t component = OCC_is_occurrence(object) ? OCC_ask_part_occurrence(object) : NULL_TAG;
    for (const RM_entity* curve : analysis->GetTargets())
        if (!curve->IsAsleep()) curves.push_back(OCC_ask_as_shown(component, curve->tag()));
    return curves;
}

// Curves come out in the order of their first appearance, without nulls or duplicates. The limit
// counts list entries and not curves: one entry that is a feature with three curves gives three.
static std::vector<tag_t> collect(const SEL_list_s& list, std::size_t entries) {
    std::vector<tag_t> found;
    for (const SEL_selected_object_s& entry : list) {
        // Tested before it is decremented: with 2, the first two entries are read and the third
        // ends the loop; with 0, nothing is read.
        if (!entries--) break;
        for (const tag_t curve : ask_curves(entry.tag))
            if (curve && !std::ranges::count(found, curve)) found.push_back(curve);
    }
    return found;
}

// Hands the caller an array from SM_alloc_array, or null with a count of 0 if there are no curves.
// Both outputs are written without a check, so neither pointer may be null.
void GetCrvsFromSelection(const SEL_list_s* list, int entries, int* count, tag_t** curves) {
    // A negative number would become a huge std::size_t and let the whole list through, so it is
    // raised to 0 first.
    const std::vector<tag_t> found = list ? collect(*list, std::max(entries, 0)) : std::vector<tag_t>();
    *count = static_cast<int>(found.size());
    *curves = found.empty() ? nullptr : SM_alloc_array<tag_t>(*count);
    if (*curves) std::ranges::copy(found, *curves);
}

QDUI_selection_s ModlAOUI::inherit_curves() {
    QDUI_selection_s selection{.mask = GIT_GCB_CLASS_LIKE_SELECTION,
                               .filter = {{RM_arc},
                                          {RM_conic},
                                          {RM_spline},
                                          {RM_feature},
                                          {RM_solid, RM_any_subtype, SEL_any_edge},
                                          {RM_analysis, AO_curve_curvature}}};
    // Narrows what the type filter lets through. A feature must yield at least one curve; an
    // occurrence must have its entity in the work part. An entity picked directly is accepted
    // without that check of the part.
    selection.filter_procedure = [](SEL_selected_object_s* object, auto*) {
        if (RM_ask_entity_type(object->tag) == RM_feature) return !AskCrvsFromFeature(object->tag).empty();
        const auto* entity = PART_ask_shown<RM_entity>(object->tag);
        return entity && (!OCC_is_occurrence(object->tag) || entity->GetPart()->tag() == CONTEXT_ask_work_part());
    };
    SEL_inherit_persistent_list(&selection);
    return selection;
}

// ---- Switching ----
using Switch =
    JAM_operation<int(JA_curve_curvature_builder_s*, bool)> GeometricAnalysis::CurveCurvatureAnalysisBuilderClass::*;
using Switches = GeometricAnalysis::CurveCurvatureAnalysisBuilderClass;
// Buttons other than combs and peaks count as inflections. The result is a pointer to member, so
// it can be used for the call and also be compared with other switches.
static Switch ask_switch(ToolBarButton_e button) {
    if (button == ToolBarButton_combs) return &Switches::SetShowCombs;
    return button == ToolBarButton_peaks ? &Switches::SetShowPeaks : &Switches::SetShowInflections;
}

// NULL_TAG starts a new analysis, another tag edits that one. The builder is made for the work
// part, which is why switch_display leaves out curves of other parts.
static JA_owned<JA_curve_curvature_builder_s> make_builder(tag_t analysis) {
    JA_owned<JA_curve_curvature_builder_s> builder;
    ERROR_raise_if(AnalysisObjectCollection.CreateCurveCurvatureAnalysisBuilder.journalled(CONTEXT_ask_work_part(),
                                                                                           analysis, &builder),
                   "Create CurveCurvatureAnalysis Builder Failed");
    return builder;
}

// Sets just the one switch, so the rest of what the analysis shows stays as it was. Curves that
// share an analysis lead here repeatedly, with the same value each time.
static void change_analysis(tag_t analysis, ToolBarButton_e button, bool on) {
    const auto builder = make_builder(analysis);
    ERROR_raise_if((CurveCurvatureAnalysisBuilder.*ask_switch(button)).journalled(builder.get(), on));
    ERROR_raise_if(Builder.Commit.journalled(builder.get()));
    if (!PSCM_is_on_list(analysis)) DSS_HILT_unhighlight_object(analysis);  // what is selected stays so
}

static void CreateCurveCurvatureAnalysisForCurves(ToolBarButton_e button, const std::vector<tag_t>& curves) {
    const auto builder = make_builder(NULL_TAG);
    // Sets all five switches explicitly, so that the result doesn't depend on how a new builder
    // starts out. For the peaks button, SetShowPeaks gets true and the other four get false.
    for (const Switch each : {&Switches::SetShowCombs, &Switches::SetShowPeaks, &Switches::SetShowInflections,
                              &Switches::SetShowMinimum, &Switches::SetShowMaximum})
        ERROR_raise_if((CurveCurvatureAnalysisBuilder.*each).journalled(builder.get(), each == ask_switch(button)));
    ERROR_raise_if(CurveCurvatureAnalysisBuilder.SetCurves.journalled(builder.get(), curves));
    ERROR_raise_if(Builder.Commit.journalled(builder.get()));
}

static void switch_display(ToolBarButton_e button, bool on) {
    const SEL_list_s selected = ModlAOUI::inherit_curves().selected;
    // The selection goes before the edit list; the two are not merged.
    const SEL_list_s& chosen = selected.empty() ? *ask_edit_list() : selected;
    const std::vector<tag_t> curves = collect(chosen, chosen.size());
    // The button changes its look only if there is a curve to act on.
    if (!curves.empty()) MB_main_set_toggle_state(ToolBarButton_ids[button], on);

    std::vector<tag_t> without_analysis;
    for (const tag_t curve : curves) {
        const auto* entity = PART_ask_shown<RM_entity>(curve);
        if (!IsInputValidForCAAO(curve) || entity->GetPart()->tag() != CONTEXT_ask_work_part()) continue;
        // Asks with the tag of the entity, which differs from the tag in the list if that one is
        // an occurrence.
        if (const tag_t analysis = IsCurveHasOldCaao(entity->tag(), false))
            change_analysis(analysis, button, on);
        else if (on)
            without_analysis.push_back(entity->tag());
    }
    // Called once after the loop, so that these curves end up in one analysis instead of one each.
    if (!without_analysis.empty()) CreateCurveCurvatureAnalysisForCurves(button, without_analysis);
}

void CombTogBottonGlobalSelection(ToolBarButton_e button, bool on) try {
    if (!ModlAOUI::CanPerformCompanionAnalysis()) return;
    const ModlAOUI::LocalUpdate update;
    int mark = UNDO_no_mark;
    ERROR_raise_if(Session.SetUndoMark.journalled(UNDO_visible, step_name, &mark),
                   "Set UNDO Mark failure in Curve Analysis");
    try {
        switch_display(button, on);
        // One update serves all the commits above. If it fails, the raise leads to the same
        // rollback as a failed commit.
        ERROR_raise_if(Update.DoUpdate.journalled(mark));
    } catch (...) {
        // The rollback needs the mark, so the mark is deleted after it. Failures here are just
        // logged, so that the first exception is the one that goes on.
        JAM_log_failure(Session.UndoToMark.journalled(mark, step_name));
        JAM_log_failure(Session.DeleteUndoMark.journalled(mark, step_name));
        throw;
    }
    // Inside another command it is that one's step.
    if (MT_ask_da2_dialog_exist()) JAM_log_failure(Session.DeleteUndoMark.journalled(mark, step_name));
} catch (...) { ERROR_rethrow_severe(source); }
