/*
 * Lets automation create or edit a curve curvature analysis through a builder. create() fills the
 * builder with the settings of the analysis to edit, or with defaults, and the setters change only
 * the builder. The model is touched when commit() hands curves and settings to the analysis
 * object.
 */
#include "scriptrec/analysis.h"

#include "corebase/error_texts.h"
#include "shapeops/ao.h"

using QDS::AO;
using Builder = JA_curve_curvature_builder_s;

static const ERROR_texts texts{{JA_ANALYSIS_no_curves, "There is no curve whose curvature could be shown."}};

// Without a living analysis one is made and remembered, so a second commit edits that one instead
// of making another.
int Builder::commit() {
    auto* edited = TAG_ask<AO>(analysis);
    if (!edited) {
        edited = AO::Create(curves, parms);
        if (!edited) return JA_ANALYSIS_no_curves;
        analysis = edited->tag();
    } else if (curves.empty() || edited->SetTargets(curves)) {
        // Reached with no curves given, which keeps the present ones, or once the new curves are
        // accepted. Refused curves therefore leave the settings alone.
        edited->SetParms(parms);
    } else {
        return JA_ANALYSIS_no_curves;
    }
    committed = {analysis};
    return 0;
}

static int create(tag_t, tag_t analysis, JA_owned<Builder>* builder) {
    const auto* edited = TAG_ask<AO>(analysis);
    // The kind is checked before the settings are read below as those of a curvature analysis. No
    // tag at all is fine and means a new one.
    if (analysis && (!edited || edited->GetKind() != AO_curve_curvature)) return JA_ANALYSIS_no_curves;
    builder->reset(new Builder);
    (*builder)->analysis = analysis;
    (*builder)->parms = edited ? edited->GetParms<CAAO_PARM_s>() : CAAO_PARM_s{.is_scale_automatic = true};
    return 0;
}

// One instance per switch, chosen by the pointer to its field, so that the table below needs no
// function for each.
template <auto field> static int set_switch(Builder* builder, bool on) {
    builder->parms.*field = on;
    return 0;
}
static int set_curves(Builder* builder, const std::vector<tag_t>& curves) {
    builder->curves = curves;
    return 0;
}

namespace OrvaneOpen::GeometricAnalysis {

const AnalysisObjectCollectionClass AnalysisObjectCollection{
    {"OrvaneOpen.GeometricAnalysis.AnalysisObjectCollection.CreateCurveCurvatureAnalysisBuilder", create}};
const CurveCurvatureAnalysisBuilderClass CurveCurvatureAnalysisBuilder{
    {"OrvaneOpen.GeometricAnalysis.CurveCurvatureAnalysisBuilder.SetShowCombs", set_switch<&CAAO_PARM_s::shows_combs>},
    {"OrvaneOpen.GeometricAnalysis.CurveCurvatureAnalysisBuilder.SetShowPeaks", set_switch<&CAAO_PARM_s::shows_peaks>},
    {"OrvaneOpen.GeometricAnalysis.CurveCurvatureAnalysisBuilder.SetShowInflections",
     set_switch<&CAAO_PARM_s::shows_inflections>},
    {"OrvaneOpen.GeometricAnalysis.CurveCurvatureAnalysisBuilder.SetShowMinimum",
     set_switch<&CAAO_PARM_s::shows_least>},
    {"OrvaneOpen.GeometricAnalysis.CurveCurvatureAnalysisBuilder.SetShowMaximum",
     set_switch<&CAAO_PARM_s::shows_greatest>},
    {"OrvaneOpen.GeometricAnalysis.CurveCurvatureAnalysisBuilder.SetCurves", set_curves}};

}  // namespace OrvaneOpen::GeometricAnalysis
