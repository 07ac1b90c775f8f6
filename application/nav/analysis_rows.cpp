#include "application/nav/analysis_rows.h"

#include <algorithm>
#include <functional>
#include <map>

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
    static const std::map<int, const char*> commands{
        {AO_deviation_gauge, "QDS::ModlAOUI::DeviationGauge"},
        {AO_old_section, "QDS::ModlAOUI::SectionAnalysis::SectionAnalysis"},
        {AO_grid, "QDS::ModlAOUI::SectionAnalysis::SectionAnalysis"},
        {AO_highlight_lines, "QDS::ModlAOUI::HighlightLinesAnalysis"},
        {AO_surface_continuity, "QDS::ModlAOUI::SurfaceContinuityAnalysis"},
        {AO_curve_continuity, "QDS::ModlAOUI::CurveContinuity"},
        {AO_section, "QDS::ModlAOUI::SectionAnalysisEx_Dialog"},
        {AO_curve_curvature, "QDS::ModlAOUI::CurveCurvatureAnalysis"},
        {AO_surface_intersection, "QDS::ModlAOUI::SurfaceIntersection"},
        {AO_draft, "QDS::ModlAOUI::DraftAnalysis"},
        {AO_local_radius, "QDS::ModlAOUI::LocalRadiusAnalysis"},
        {AO_face_curvature, "QDS::ModlAOUI::FaceCurvatureAnalysis"}};
    static constexpr const char* faces[] = {"QDS::ModlAOUI::DistanceAnalysis", "QDS::ModlAOUI::RadiusAnalysis",
                                            "QDS::ModlAOUI::ReflectionAnalysis", "QDS::ModlAOUI::SlopeAnalysis"};
    if (analysis.GetKind() == AO_face)
        return faces[std::clamp<int>(analysis.GetParms<FAAO_PARM_s>().measure, 0, std::size(faces) - 1)];
    const auto command = commands.find(analysis.GetKind());
    return command == commands.end() ? "" : command->second;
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
