#include "application/nav/analysis_rows.h"

#include <algorithm>
#include <functional>

#include "qdutilsint/analysis/launchers.h"
#include "widgetry/pscm.h"
#include "widgetry/uifw.h"

using namespace QDS;

std::vector<AO*> ask_all_analyses(tag_t part) { return OM_ask_referrers<AO>(TAG_ask_pointer_of_tag(part), "part"); }

std::vector<AO*> ask_analyses_of_feature(OM::TaggedObject* feature) {
    std::vector<AO*> analyses;
    for (const RM_entity* entity : OM_ask_referrers<RM_entity>(feature, "feature"))
        for (AO* analysis : OM_ask_referrers<AO>(entity, "targets"))
            if (!std::ranges::count(analyses, analysis)) analyses.push_back(analysis);
    return analyses;
}

static const char* ask_command(const AO& analysis) {
    static constexpr const char* faces[] = {"QDS::ModlAOUI::DistanceAnalysis", "QDS::ModlAOUI::RadiusAnalysis",
                                            "QDS::ModlAOUI::ReflectionAnalysis", "QDS::ModlAOUI::SlopeAnalysis"};
    switch (analysis.GetKind()) {
        case AO_deviation_gauge:
            return "QDS::ModlAOUI::DeviationGauge";
        case AO_old_section:
        case AO_grid:
            return "QDS::ModlAOUI::SectionAnalysis::SectionAnalysis";
        case AO_highlight_lines:
            return "QDS::ModlAOUI::HighlightLinesAnalysis";
        case AO_surface_continuity:
            return "QDS::ModlAOUI::SurfaceContinuityAnalysis";
        case AO_curve_continuity:
            return "QDS::ModlAOUI::CurveContinuity";
        case AO_section:
            return "QDS::ModlAOUI::SectionAnalysisEx_Dialog";
        case AO_curve_curvature:
            return "QDS::ModlAOUI::CurveCurvatureAnalysis";
        case AO_surface_intersection:
            return "QDS::ModlAOUI::SurfaceIntersection";
        case AO_draft:
            return "QDS::ModlAOUI::DraftAnalysis";
        case AO_local_radius:
            return "QDS::ModlAOUI::LocalRadiusAnalysis";
        case AO_face_curvature:
            return "QDS::ModlAOUI::FaceCurvatureAnalysis";
        case AO_face:
            return faces[std::clamp<int>(analysis.GetParms<FAAO_PARM_s>().measure, 0, std::size(faces) - 1)];
        default:
            return "";
    }
}

bool can_edit_analysis(const AO& analysis) { return !analysis.IsAsleep() && UIFW_has_command(ask_command(analysis)); }
void edit_analysis(AO* analysis) { ModlAOUI::LaunchCommand({ask_command(*analysis), analysis}); }

void show_parents_of_analyses(const std::vector<tag_t>& analyses, bool show) {
    std::vector<tag_t> added;  // to those that are selected, whose parents are meant
    std::ranges::copy_if(analyses, std::back_inserter(added), std::not_fn(PSCM_is_on_list));
    std::ranges::for_each(added, PSCM_tag_selected);
    ModlAOUI::ShowHideParentsOfAnalysisObjects(show);
    std::ranges::for_each(added, PSCM_tag_deselected);
}
