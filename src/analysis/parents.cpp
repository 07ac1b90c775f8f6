// What navigators ask about analyses and their geometry.
#include <algorithm>

#include "corebase/l10n.h"
#include "navpanel/show_hide.h"
#include "occtree/occ.h"
#include "qdutilsint/analysis/launchers.h"
#include "scriptrec/session.h"
#include "shapeops/ao.h"
#include "shapeops/foreign_state.h"
#include "undoledger/undo.h"
#include "widgetry/selection/pscm.h"

using OrvaneOpen::Session;

// Shows or hides the parents of the selected analyses in one go. The analyses are deselected on
// the way, while other selected objects are ignored and stay selected.
void QDS::ModlAOUI::ShowHideParentsOfAnalysisObjects(bool show) {
    std::vector<tag_t> parents;
    for (const tag_t object : SEL_PSCM_ask_tags_in_persistent_list()) {
        if (!PART_ask_shown<AO>(object)) continue;
        std::ranges::copy(ModlAO::GetParentsToShowHide(object), back_inserter(parents));
        PSCM_tag_deselected(object);
    }
    // If nothing was carried out, the function must stop here, or the label below would go to the
    // undo mark of some earlier step.
    if (!PN_execute_show_hide(parents, show)) return;
    const char* key = show ? "ShowAllLabel" : "HideAllLabel";
    const char* text = show ? "Show Analysis Object Parents" : "Hide Analysis Object Parents";
    const UString label = System::L10N::Localize("ModlAOUI_Utils", key, text, "PartNavigator: RMB on Analysis Node");
    int mark = UNDO_no_mark;
    // Finds the newest visible mark to give it the label, instead of setting a second mark for the
    // same step.
    JAM_log_failure(Session.NewestUndoMark(UNDO_visible, &mark));
    JAM_log_failure(Session.SetUndoMarkName.journalled(mark, label.to_locale().c_str()));
}

// The question is put to the whole that the entity belongs to, so it works for a piece of a solid
// too. An entity without a whole gives false.
bool QDS::ModlAOUI::IsSolidEntityReferredByPromotionFeature(tag_t object) {
    const auto* entity = TAG_ask<RM_entity>(object);
    if (!entity || entity->GetType() != RM_solid || !entity->GetWhole()) return false;
    return PROM_is_base_body_of_prom(entity->GetWhole()->tag());
}

bool QDS::ModlAOUI::IsSolidOccDisplayedAsLightWeight(tag_t occurrence) {
    // The checks go from general to special, so the last call is made for occurrences of solids
    // only.
    return OCC_is_occurrence(occurrence) && RM_ask_entity_type(occurrence) == RM_solid &&
           OCC_is_solid_occ_displayed_with_lw_representation(occurrence);
}
