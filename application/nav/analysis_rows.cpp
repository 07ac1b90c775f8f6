#include "application/nav/analysis_rows.h"

#include <algorithm>

#include "application/analysis/editors.h"
#include "qdutilsint/analysis/launchers.h"
#include "widgetry/menus/uifw.h"
#include "widgetry/selection/pscm.h"

using namespace QDS;

std::vector<AO*> ask_all_analyses(tag_t part) { return OM_ask_referrers<AO>(TAG_ask_pointer_of_tag(part), "part"); }

std::vector<AO*> ask_analyses_of_feature(OM::TaggedObject* feature) {
    std::vector<AO*> analyses;
    for (const RM_entity* entity : OM_ask_referrers<RM_entity>(feature, "feature"))
        for (AO* analysis : OM_ask_referrers<AO>(entity, "targets"))
            if (!std::ranges::count(analyses, analysis)) analyses.push_back(analysis);
    return analyses;
}

bool can_edit_analysis(const AO& analysis) {
    return !analysis.IsAsleep() && UIFW_has_command(ask_analysis_editor(analysis));
}
void edit_analysis(AO* analysis) { ModlAOUI::LaunchCommand({ask_analysis_editor(*analysis), analysis}); }

void show_parents_of_analyses(const std::vector<tag_t>& analyses, bool show) {
    for (const tag_t analysis : analyses)
        if (!PSCM_is_on_list(analysis)) PSCM_tag_selected(analysis);
    ModlAOUI::ShowHideParentsOfAnalysisObjects(show);  // of those that are selected
}
