// What may be moved or copied to a layer.
#include <algorithm>

#include "featurecore/frec_facts.h"
#include "groupwork/group.h"
#include "layerdesk/move_facts.h"
#include "modelstore/object_facts.h"
#include "modelstore/part_facts.h"
#include "occtree/occ.h"
#include "sheetwork/sx.h"
#include "spacework/so.h"
#include "src/layers/layer_move_copy.h"
#include "widgetry/selection/sel_command.h"
#include "widgetry/selection/sel_refusal.h"

namespace OtherApps = QDS::SEL::DialogFilterManager;

namespace QDS::Layers {

static constexpr int move_dialog = 9220, copy_dialog = 9221;
// One past the last layer the user can name, so no row or layer set has a place for it.
static constexpr int scenario_member = 87, hidden_layer = LAYER_count + 1;

// ---- Kinds. Those without a name belong to other applications. ----
static void bui_Layer_BuildMoveCopyFilter(SEL_filter_s* filter, bool copy) {
    SEL_enable_all_std_types(filter);
    SEL_disable_filter_triples(filter, {{RM_view}});
    if (copy) {
        SEL_enable_rm_types(filter, {177});
        SEL_disable_filter_triples(
            filter,
            {{RM_component}, {RM_datum_axis}, {RM_datum_plane}, {220}, {222}, {RM_routing_port}, {225}, {160}, {41}});
        return;
    }
    SEL_enable_rm_types(filter, {RM_section_line, RM_annotation, scenario_member, RM_motion_joint, RM_motion_marker,
                                 RM_sketch, RM_grid, RM_image, RM_point_cloud});
    SEL_enable_rm_types(filter, {14, 30, 32, 34, 35, 41, 88, 90, 98, 99, 145, 151, 158, 160, 177, 198, 248});
    SEL_enable_rm_subtypes(filter, {108, 118, 167, 169, 170, 171, 221, 124});
}

// Has to run after the own kinds are set, because appending builds on them; where replacing is
// allowed, the other applications supply the list instead.
static void add_kinds_of_other_apps(SEL_filter_s* filter, bool copy) {
    const int dialog = copy ? copy_dialog : move_dialog;
    if (OtherApps::IsFilterReplaceAllowed(dialog))
        OtherApps::ReplaceSelFilterListFromOtherApps(dialog, filter);
    else
        OtherApps::AppendSelFilterListFromOtherApps(dialog, filter);
}

// ---- Objects ----
static bool filter_asm(SEL_selected_object_s* object, bool copy, QDUI_selection_s* selection);

// Gives nullptr if nothing speaks against the object, and otherwise the reason as text. An empty
// text is a refusal too, but one that leaves no reason in the trace, so callers must test the
// pointer and not the length.
static const char* ask_refusal(const SEL_selected_object_s& object, bool copy, QDUI_selection_s* selection) {
    const tag_t tag = object.tag;
    const LAYER_facts_s& facts = LAYER_ask_facts(tag);
    // Each member of a group passes through the same filter as a single object. A group inside a
    // group is thereby checked down to its own members, and one refusal at any depth refuses the
    // whole.
    const auto may_be_copied = [&](tag_t member) {
        SEL_selected_object_s entry = SEL_make_selected_object(member);
        return filter_asm(&entry, true, selection);
    };
    if (!tag) return "Cannot move or copy NULL_TAG";
    if (DWG_ask_facts(DWG_ask_facts(tag).view).locked) return "Cannot move or copy entities in locked views";
    if (copy && object.type == RM_group && !std::ranges::all_of(GROUP_ask_members(tag), may_be_copied))
        return "Some group member cannot be copied";
    if (copy && facts.viewing_direction_arrow)
        return "Cannot copy a Viewing Direction Arrow and Viewing Direction Arrow Label";
    if (copy && facts.cutting_plane_symbol) return "Cannot copy a PMI Cutting Plane Symbol";
    if (DWG_ask_facts(tag).drafting_edge) return "Cannot move or copy a DEDGE";
    if (facts.drafting_view_curve) return "Cannot move or copy a DraftingVDCurve";
    if (facts.mirrored_annotation || facts.held_by_pmi) return "";
    // Smart Objects are refused for copying only; a move goes on to the tests below.
    if (copy && SO_is_so(tag))
        return OCC_is_occurrence(tag) ? "Cannot copy entity whose proto is a Smart Object"
                                      : "Cannot copy a Smart Object";
    if (SX_ask_line_of_curve(tag)) return "Cannot move or copy Section Line Curves";
    if (object.type == RM_section_line && ES_ask_entity_layer(tag) == hidden_layer)
        return "Cannot move or copy Hidden Section Line";
    // A component is held back only while its Datum Csys can itself be selected, so that the user
    // takes the whole instead of a piece.
    if (const tag_t csys = DATUM_CSYS_ask_feature_of_component(tag); csys && LAYER_ask_facts(csys).globally_selectable)
        return "Cannot move or copy individual components of Datum Csys";
    if (facts.feature_dimension) return "Cannot change the layer of non-PMI dimension";
    return nullptr;
}

// The other applications are asked only about objects that pass the tests here, so they can narrow
// the choice but not bring a refused object back.
static bool filter_asm(SEL_selected_object_s* object, bool copy, QDUI_selection_s* selection) {
    if (const char* refusal = ask_refusal(*object, copy, selection)) {
        if (*refusal) trace(refusal);
        return false;
    }
    const bool passes = OtherApps::FilterCallBackFromOtherApps(object, selection, move_dialog);  // for copying too
    trace(std::string("passes filter: ") + (passes ? "true" : "false"));
    return passes;
}

// An assembly may have a component's objects on layers of its own, but not the components of a component.
static std::string ask_other_owner(tag_t object) {
    const auto* shown = PART_ask_shown<DisplayableObject>(object);
    const tag_t owner = shown ? shown->GetPart()->tag() : NULL_TAG;
    const bool is_free = OCC_is_entity_occurrence(object) || owner == CONTEXT_ask_root_part();
    if (!owner || is_free || owner == CONTEXT_ask_work_part()) return "";
    return "its layer is kept in " + PART_name_for_display(owner) + "; make that the work part";
}

// Keeps the owner of a scenario member in the selection along with the member: picking the member
// adds the owner, deselecting it removes the owner again. It does nothing unless the work part is
// a scenario part.
static void bui_Layer_AddScenarioOwners(DLG_cb_data_s*, QDUI_DIALOG_PICK_CB_s* pick) {
    if (!PART_is_scenario_part(CONTEXT_ask_work_part())) return;
    const auto owner_of = [](const SEL_selected_object_s& object) {
        // Objects of other kinds have no such owner and give NULL_TAG, which the first loop skips.
        return object.type == scenario_member ? LAYER_ask_facts(object.tag).scenario_owner : NULL_TAG;
    };
    QDUI_selection_s& selection = *pick->selection;
    for (const SEL_selected_object_s& object : selection.picked)
        if (const tag_t owner = owner_of(object)) SEL_add_tag_to_list(&selection.selected, owner);
    for (const SEL_selected_object_s& object : selection.deselected) selection.selected.remove(owner_of(object));
}

void bui_Layer_SetupMoveCopySelection(QDUI_selection_s* selection, bool copy, bool owning_parts) {
    selection->scope = copy ? SEL_SCOPE_WORK_PART : SEL_SCOPE_ANY_PART;
    bui_Layer_BuildMoveCopyFilter(&selection->filter, copy);
    add_kinds_of_other_apps(&selection->filter, copy);
    // Captures by value, as the procedure is called long after this function has returned. The
    // question of the owner is left out for copying, whose scope is the work part, and for moves
    // in the owning parts, where another owner is no obstacle.
    selection->filter_procedure = [=](SEL_selected_object_s* object, QDUI_selection_s* selection) -> int {
        const std::string owner = copy || owning_parts ? "" : ask_other_owner(object->tag);
        return owner.empty() ? filter_asm(object, copy, selection) : SEL_refuse(owner);
    };
    if (!copy) selection->callback = bui_Layer_AddScenarioOwners;
}

// Sets no filter procedure, so an object that could not itself be moved can still show its layer.
// It leaves the callback alone, which the destination dialog has set before calling.
void bui_Layer_SetupEditSelection(QDUI_selection_s* selection, bool copy) {
    selection->mask = GIT_GCB_SINGLE_SELECTION;
    selection->scope = SEL_SCOPE_ANY_PART;
    SEL_enable_all_std_types(&selection->filter);
    add_kinds_of_other_apps(&selection->filter, copy);
}

}  // namespace QDS::Layers
