/*
 * Finds analyses by going backwards from an object to whatever refers to it under a given role,
 * and opens or shows what belongs to them. From a feature the way leads over the entities that
 * refer to it to the analyses that have these as targets.
 */
#include "application/nav/analysis_rows.h"

#include <algorithm>

#include "application/analysis/editors.h"
#include "corebase/om_referrers.h"
#include "modelstore/update.h"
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

OM::Set ask_analyses_of_woken() {
    OM::Set analyses;
    const auto add_those_of = [&](const OM::Object* object) {
        for (const char* role : {"targets", "guides", "ground"})
            OM_for_each_referrer<AO>(object, role, [&](const AO* analysis) { analyses.insert(analysis->tag()); });
    };
    for (const tag_t changed : UPDATE_ask_logged_objects()) {
        // Objects that were logged for some other change are passed over.
        if (!(UPDATE_ask_changed_flags(changed).ToInt() & UPDATE_suppression_change)) continue;
        const OM::Object* object = TAG_ask_pointer_of_tag(changed);
        // An analysis may refer to the changed object itself or to an entity of it, so both are
        // searched.
        add_those_of(object);
        OM_for_each_referrer<RM_entity>(object, "feature", add_those_of);  // which it may no longer make
    }
    return analyses;
}

bool can_edit_analysis(const AO& analysis) {
    return !analysis.IsAsleep() && UIFW_has_command(ask_analysis_editor(analysis));
}
void edit_analysis(AO* analysis) { ModlAOUI::LaunchCommand({ask_analysis_editor(*analysis), analysis}); }

void show_parents_of_analyses(const std::vector<tag_t>& analyses, bool show) {
    // The call below works on the selection, so the analyses have to be picked first. They stay
    // picked afterwards.
    for (const tag_t analysis : analyses)
        if (!PSCM_is_on_list(analysis)) PSCM_tag_selected(analysis);
    ModlAOUI::ShowHideParentsOfAnalysisObjects(show);  // of those that are selected
}
