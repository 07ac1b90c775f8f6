/*
 * Finds the analysis that a launcher should edit, on the edit list, in the selection or in both,
 * with the edit list first. find_first picks a tag by kind and part, and resolve turns it into the
 * object unless it belongs to another component. The finders differ in the lists they read, in
 * whether objects elsewhere are skipped or end the search, and in what they tell the user.
 */
#include "src/analysis/find_edited.h"

#include <algorithm>

#include "corebase/l10n.h"
#include "occtree/occ.h"
#include "qdutilsint/services/edited_list.h"
#include "src/analysis/curve_selection.h"
#include "widgetry/dialogs/message.h"
#include "widgetry/selection/pscm.h"

namespace QDS::ModlAOUI {

static bool is_in_work_part(const RM_entity* entity) { return entity->GetPart()->tag() == CONTEXT_ask_work_part(); }
static const SEL_list_s& selected() { return SEL_ask_persistent_context()->selected; }

namespace {
enum class In { any_part, work_part };
}
using Kinds = std::initializer_list<AO_kind_e>;
// Gives back the tag of the entry and not that of the analysis, because resolve needs the
// occurrence to tell the component.
static tag_t find_first(const SEL_list_s& list, Kinds kinds, In where) {
    for (const SEL_selected_object_s& entry : list)
        if (const auto* analysis = PART_ask_shown<AO>(entry.tag))
            if (std::ranges::count(kinds, analysis->GetKind()) && (where == In::any_part || is_in_work_part(analysis)))
                return entry.tag;
    return NULL_TAG;
}

static AO* resolve(tag_t found) {
    // A tag that is no occurrence passes; an occurrence must belong to the work occurrence.
    const bool is_elsewhere =
        OCC_is_entity_occurrence(found) && OCC_ask_part_occurrence(found) != CONTEXT_ask_work_occ();
    return is_elsewhere ? nullptr : PART_ask_shown<AO>(found);
}

static AO* find_edited(Kinds kinds) {
    const tag_t edited = find_first(*ask_edit_list(), kinds, In::any_part);
    // The choice is made before resolve looks at the component. A match on the edit list that lies
    // elsewhere therefore gives null, and the selection isn't tried.
    return resolve(edited ? edited : find_first(selected(), kinds, In::any_part));
}
AO* find_edited(AO_kind_e kind) { return find_edited(Kinds{kind}); }
AO* find_edited_sections() {
    AO* found = find_edited(Kinds{AO_grid, AO_old_section});
    // Checked after the search, so a first match in another part gives null even if a later one is
    // in the work part.
    return found && is_in_work_part(found) ? found : nullptr;
}

// Here the part is a condition of the search itself, so the first match in the work part is found
// behind others.
AO* find_edited_in_work_part(AO_kind_e kind) {
    const tag_t edited = find_first(*ask_edit_list(), {kind}, In::work_part);
    return edited ? PART_ask_shown<AO>(edited) : find_selected(kind);
}

AO* find_selected(AO_kind_e kind) { return PART_ask_shown<AO>(find_first(selected(), {kind}, In::work_part)); }

AO* find_surface_continuity(AO_kind_e kind) {
    if (const tag_t edited = find_first(*ask_edit_list(), {kind}, In::any_part)) return resolve(edited);
    // The message doesn't end the search: with several objects selected, the first match in the
    // work part is still returned.
    if (selected().size() != 1)
        mtStatusAreaImmediate(nat110("Select single Face, Edge, or Surface Continuity Analysis Object"));
    return resolve(find_first(selected(), {kind}, In::work_part));
}

AO* find_gap_and_flush(AO_kind_e kind) {
    QDUI_selection_s selection{.filter = {{RM_analysis, kind}}};
    SEL_inherit_persistent_list(&selection);
    // Copied before the list of the selection is freed, as the count and the object are needed
    // afterwards.
    const SEL_list_s found = selection.selected;
    SEL_free_list(&selection.selected);
    if (found.size() > 1)
        mtStatusAreaImmediate(nat110("Mutiple objects were selected before launching the dialog. Selection required"));
    return found.size() == 1 ? PART_ask_shown<AO>(found.back().tag) : nullptr;
}

AO* find_curve_curvature(AO_kind_e kind) {
    const auto find = [=](const SEL_list_s& list) -> AO* {
        for (const SEL_selected_object_s& entry : list) {
            auto* entity = PART_ask_shown<RM_entity>(entry.tag);
            if (!entity || !is_in_work_part(entity)) continue;
            auto* analysis = dynamic_cast<AO*>(entity);
            // An entry that is itself an analysis of the kind wins over one found through a curve.
            // An entry that gives neither lets the loop go on to the next.
            if (analysis && analysis->GetKind() == kind) return analysis;
            if (auto* of_curve = TAG_ask<AO>(IsCurveHasOldCaao(entity->tag(), false))) return of_curve;
        }
        return nullptr;
    };
    AO* edited = find(*ask_edit_list());
    return edited ? edited : find(inherit_curves().selected);
}

}  // namespace QDS::ModlAOUI
