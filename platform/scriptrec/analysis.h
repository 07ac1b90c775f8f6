// The automation classes that make and edit analysis objects.
#pragma once
#include "scriptrec/builder.h"
#include "shapeops/ao_settings.h"

constexpr int JA_ANALYSIS_no_curves = 720090;  // none of them bends, or they are of several parts

// Of an analysis to edit it has the settings. It keeps its curves unless it is given others.
struct JA_curve_curvature_builder_s final : JA_builder_s {
    int commit() override;

    tag_t analysis = NULL_TAG;
    std::vector<tag_t> curves{};
    CAAO_PARM_s parms{};
};

namespace OrvaneOpen::GeometricAnalysis {

extern const struct AnalysisObjectCollectionClass {
    // The analysis is the one to edit, or none.
    JAM_operation<int(tag_t part, tag_t analysis, JA_owned<JA_curve_curvature_builder_s>*)>
        CreateCurveCurvatureAnalysisBuilder;
} AnalysisObjectCollection;

extern const struct CurveCurvatureAnalysisBuilderClass {
    JAM_operation<int(JA_curve_curvature_builder_s*, bool)> SetShowCombs, SetShowPeaks, SetShowInflections,
        SetShowMinimum, SetShowMaximum;
    JAM_operation<int(JA_curve_curvature_builder_s*, const std::vector<tag_t>&)> SetCurves;
} CurveCurvatureAnalysisBuilder;

}  // namespace OrvaneOpen::GeometricAnalysis
