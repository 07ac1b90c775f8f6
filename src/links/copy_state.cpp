/*
 * Governs selection in the dialogs that copy geometry and create linked parts: what may be picked,
 * what a pick brings along and when OK is available. A LinkCopyState sets up one selection for
 * geometry and one for target components, and listens for undo until it is destroyed. Filters
 * judge a candidate before it is selected. Afterwards ui_plexa_copy_selection_callback applies the
 * product interface rules, takes out reflected coordinate systems and lets siblings follow. The
 * state's strings tell which curves came with whole strings; undo and a failed rule check clear
 * them together with the selected geometry.
 */
#include "src/links/copy_state.h"

#include "corebase/error.h"
#include "corebase/l10n.h"
#include "featurecore/parent_frec.h"
#include "groupwork/part_lists.h"
#include "modelaid/prod_int.h"
#include "modelstore/part_file.h"
#include "qdutilsint/links/ui_extract.h"
#include "qdutilsint/product_interface/prod_int_geometry.h"
#include "shapeops/extract_utils.h"
#include "src/links/prototype.h"
#include "src/links/sketch_picks.h"
#include "viewkit/dss_hilt.h"
#include "widgetry/selection/pscm.h"
#include "widgetry/selection/sel_command.h"
#include "widgetry/selection/sel_refusal.h"

using namespace QDS;

static const char source[] = "ui_plexa";

// ---- The state ----
static int after_undo(int mark, void* data) {
    auto* state = static_cast<LinkCopyState*>(data);
    // Two marks are told apart. Undoing the current mark empties both selections but leaves the
    // dialog up; the dialog ends only if its own mark is undone or has ceased to exist. Both marks
    // start out equal, so at first one undo does both.
    if (mark == state->current_mark) {
        state->strings.clear();
        SEL_free_list(&state->geometry.selected);
        SEL_free_list(&state->components.selected);
    }
    const bool makes_linked_part = state->kind == LinkDialog::create_linked_part;
    // The pointer is null once the dialog has been destroyed, and then there is no event loop to
    // end.
    if (state->dialog && (mark == state->dialog_mark || !UNDO_QD_ask_mark_exist(state->dialog_mark)))
        mtEndEventLoop(state->dialog, makes_linked_part ? UI_PLEXA_linked_part_undone : UI_PLEXA_copy_undone);
    return 0;
}

LinkCopyState::LinkCopyState(LinkDialog kind, tag_t context_part, tag_t context_occurrence, int mark)
    : LinkBrowserState{.kind = kind},
      context_part(context_part),
      context_occurrence(context_occurrence),
      dialog_mark(mark),
      current_mark(mark) {
    constexpr int any = 0;  // what is selected is not to be left out by the kind that was looked for last
    // This has to come before the geometry filter is set below, which reads the same remembered
    // value.
    if (takes_preselected && !SEL_PSCM_ask_tags_in_persistent_list().empty()) filters.of(kind) = any;
    SEL_set_defaults(&geometry, GIT_GCB_CLASS_LIKE_SELECTION, 0, {}, {ui_plexa_copy_selection_callback, this});
    ui_plexa_set_geometry_filter(&geometry, filters.of(kind));
    SEL_set_defaults(&components, GIT_GCB_CLASS_LIKE_SELECTION, 0, {ui_plexa_target_component_filter, this});
    SEL_enable_rm_types(&components.filter, {RM_component});
    // Registered for any mark, because current_mark can change; after_undo compares the marks
    // itself. The callback holds the address of this state, which therefore must not be copied or
    // moved.
    UNDO_QD_register_misc_cb(UNDO_after_undo, UNDO_any_mark, UNDO_any_visibility, after_undo, this, &m_undo_callback);
}

LinkCopyState::~LinkCopyState() {
    // Unregistering comes first, so that no undo can reach the state while its lists are being
    // freed.
    UNDO_QD_unregister_misc_cb(m_undo_callback);
    SEL_free_list(&geometry.selected);
    SEL_free_list(&components.selected);
}

InterfaceEmphasis::InterfaceEmphasis() { PROD_INT_do_display_emphasis_on(); }
// Runs on every way out of the scope, so an early return ends the emphasis as well.
InterfaceEmphasis::~InterfaceEmphasis() { PROD_INT_do_display_emphasis_off(); }

// ---- Dialogs ----
void ui_plexa_take_preselected(LinkCopyState* state) {
    // The flag is cleared before the pick is made, so a later call does nothing.
    if (std::exchange(state->takes_preselected, false)) SEL_pick_preselected(state->dialog, &state->geometry);
}

int ui_plexa_show_dialog(LinkCopyState* state, const char* cue, const char* title, const MT_items& items) {
    MT_items all = items;
    // Added to a copy of the caller's items. It resets the pointer when the dialog goes away,
    // which after_undo and ui_plexa_update_ok rely on when they test it.
    all.emplace_back(MT_DESTROY_CB, [state](auto*, auto*) { state->dialog = nullptr; });
    return mtDialogExtended(nat110(cue), nat110(title), all);
}

MT_item_s ui_plexa_filter_menu(LinkCopyState* state) {
    MT_rows rows;
    // The order of the rows matters, as the chosen position is what gets remembered for this kind
    // of dialog. "Any" has to stay first: the constructor writes 0 to mean it.
    for (const char* row : {"Any", "Curve", "Sketch/String", "##167Edge", "Face", "Solid Body", "Sheet Body", "Datum",
                            "##336Point", "CSYS"})
        rows.push_back(nat110(row));
    return {MT_OPTION_MENU, nat110("Filter"), &state->filters.of(state->kind), rows,
            MT_on(MT_CHANGED, reset_selection, state)};
}

int ui_plexa_select_class(const char* cue, QDUI_selection_s* selection) {
    const int response = SEL_select_class(nat110(cue), selection);
    // The selected objects are highlighted again whatever the response was, and the response goes
    // back unchanged.
    SEL_highlight_list(&selection->selected);
    return response;
}

void ui_plexa_update_ok(LinkCopyState* state) {
    if (state->dialog) mtChangeNavButtonSensitivity(state->dialog, MT_OK_BUTTON, !state->geometry.selected.empty());
}

// ---- Filters ----
int ui_plexa_copy_geometry_filter(SEL_selected_object_s* object, LinkCopyState* state, QDUI_selection_s* selection) {
    if (!ui_plexa_base_selection_filter(object, state, selection)) return false;
    const tag_t prototype = OCC_ask_original(object->tag);
    // The interface rules are asked about the prototype in the part that owns it, not about the
    // occurrence on screen. With product interfaces switched off, the base filter alone decides.
    if (!PROD_INT_is_prod_int_enabled() ||
        PROD_INT_is_prod_int_selectable(PART_ask_part_of_object(prototype), prototype))
        return true;
    return SEL_refuse("its part doesn't offer it");
}

int ui_plexa_copy_to_component_filter(SEL_selected_object_s* object, LinkCopyState* state,
                                      QDUI_selection_s* selection) {
    if (!ui_plexa_copy_geometry_filter(object, state, selection)) return false;
    // Compares parts, not occurrences, so geometry is refused through whichever occurrence of the
    // target part it was picked.
    if (part_of_prototype(object->tag) == state->target_part) return SEL_refuse("it is in the destination already");
    return !IP_ask_facts(object->tag).augmented && !EXTRACT_is_thread_curve(object->tag);
}

int ui_plexa_component_geometry_filter(SEL_selected_object_s* object, LinkCopyState* state,
                                       QDUI_selection_s* selection) {
    if (!ui_plexa_copy_geometry_filter(object, state, selection)) return false;
    const tag_t component = CONTEXT_ask_work_occ(), prototype = OCC_ask_original(object->tag);
    // Without a work occurrence there is nothing more to ask. With one, the prototype must have an
    // occurrence under it and must not be a thread curve.
    return !component || (OCC_find_occurrence(component, prototype) && !EXTRACT_is_thread_curve(prototype));
}

int ui_plexa_other_part_filter(SEL_selected_object_s* object, LinkCopyState* state, QDUI_selection_s* selection) {
    if (!ui_plexa_base_selection_filter(object, state, selection) || EXTRACT_is_thread_curve(object->tag)) return false;
    return part_of_prototype(object->tag) != CONTEXT_ask_work_part() || SEL_refuse("it is in the work part already");
}

int ui_plexa_target_component_filter(SEL_selected_object_s* object, LinkCopyState* state, QDUI_selection_s*) {
    // The source is the context occurrence or, if there is none, the top occurrence of the
    // displayed part. Levels are measured from it.
    const tag_t origin =
        state->context_occurrence ? state->context_occurrence : OCC_ask_root_of_occ_part(CONTEXT_ask_root_part());
    const tag_t part = OCC_ask_part_of_part_occ_tol(object->tag), parent = OCC_ask_parent_of_part_occ(object->tag);
    if (!part) return SEL_refuse("it is not loaded");
    // Tested by part, so other occurrences of the source part are refused as targets too.
    if (part == OCC_ask_part_of_part_occ_tol(origin)) return SEL_refuse("the geometry comes from this part");
    if (ASSY_object_type(part) == ASSY_design_subset || EXTRACT_UTILS_IsGivenOccPartOccurrenceReflected(object->tag))
        return false;
    // If the source A stands beside C and has a component B, "same" admits C because both share a
    // parent, "next" admits B because its parent is A, and "any" admits both.
    switch (state->level) {
        case TargetLevel::any:
            return true;
        case TargetLevel::same:
            return parent == OCC_ask_parent_of_part_occ(origin) || SEL_refuse("it is not on the level of the source");
        case TargetLevel::next:
            return parent == origin || SEL_refuse("it is no component of the source");
    }
    ERROR_internal(source, __LINE__, "Unexpected component selection option %d", static_cast<int>(state->level));
}

// ---- After a pick ----
static void take_out(QDUI_selection_s* selection, tag_t object) {
    // The object leaves both lists, so callers that loop over one of them must loop over a copy.
    DSS_HILT_unhighlight_object(object);
    selection->selected.remove(object);
    selection->picked.remove(object);
}

static std::vector<tag_t> ask_curves_of_string(tag_t curve) {
    return SC_CURVE_ask_feature_curves(MODL_ask_parent_frec(OCC_ask_original(curve))->tag());
}

static void ui_plexa_prune_rule_violations(QDUI_selection_s* selection, OM::Set* candidates) {
    tag_t last = NULL_TAG;
    // Loops over a copy, since refused candidates are erased from the set itself.
    for (const tag_t candidate : OM::Set(*candidates)) {
        if (PROD_INT_check_tag_rule_violation(candidate) != PROD_INT_not_allowed) continue;
        candidates->erase(last = candidate);
        // Candidates are prototypes while the selection may hold occurrences, so entries are
        // compared by their original.
        const auto entry = std::ranges::find_if(selection->selected, [&](const SEL_selected_object_s& selected) {
            return OCC_ask_original(selected.tag) == candidate;
        });
        if (entry != selection->selected.end()) take_out(selection, entry->tag);
    }
    // Asked once, for the last refused candidate, so five refusals don't lead to five
    // explanations.
    if (last) PROD_INT_check_geometry_selection(last);  // tells the user why
}

static bool passes_interface_rules(QDUI_selection_s* selection) {
    if (!PROD_INT_is_prod_int_enabled()) return true;
    OM::Set candidates;
    for (const SEL_selected_object_s& picked : selection->picked) {
        const tag_t prototype = OCC_ask_original(picked.tag);
        // A whole string is checked by all its curves, not just the picked one. The set keeps a
        // curve from being counted twice if two picks belong to the same string.
        candidates.add(is_whole_string(prototype) ? ask_curves_of_string(prototype) : std::vector{prototype});
    }
    ui_plexa_prune_rule_violations(selection, &candidates);
    const std::vector<tag_t> rest(candidates.begin(), candidates.end());
    // The single refusals are out by now; this judges what is left as a group, and its answer
    // decides whether the selection survives.
    return PROD_INT_check_geometry_selections(static_cast<int>(rest.size()), rest.data());
}

static void refuse_reflected_systems(QDUI_selection_s* selection) {
    bool any = false;
    // Loops over a copy, because take_out removes entries from the picked list.
    for (const SEL_selected_object_s& picked : SEL_list_s(selection->picked)) {
        // A pick that is no occurrence is judged by the work occurrence instead.
        const tag_t component =
            OCC_is_occurrence(picked.tag) ? OCC_ask_part_occurrence(picked.tag) : CONTEXT_ask_work_occ();
        if (picked.type != RM_csys || !EXTRACT_UTILS_IsGivenOccPartOccurrenceReflected(component)) continue;
        take_out(selection, picked.tag);
        any = true;
    }
    // The message comes after the loop, so it appears once however many systems were taken out.
    if (!any) return;
    const UString title = System::L10N::Localize(source, "ReflectComponentCopyGeometryAlertMsg", "Interpart Copy",
                                                 "Plexa->Copy Geometry to Component");
    mtErrorDialog(title.to_locale(), {ERROR_decode(EXTRACT_reflected_csys)});
}

static void follow_with_siblings(LinkCopyState* state, QDUI_selection_s* selection, const SEL_list_s& objects,
                                 decltype(UI_EXTRACT_add_sibling_objects) change) {
    // The same walk serves adding and removing, depending on the function passed as change. For
    // strings it also gets the set of string curves to keep up to date; for solid bodies it gets
    // null, as they have no part in that set.
    for (const SEL_selected_object_s& object : objects) {
        if (is_whole_string(object.tag)) change(&selection->selected, object.tag, &state->strings);
        if (object.type == RM_solid && object.subtype == RM_body) change(&selection->selected, object.tag, nullptr);
    }
}

// A string of which a curve was dropped alone is no longer whole: the rest is linked curve by curve.
static void break_up_strings(LinkCopyState* state, const SEL_list_s& dropped) {
    // If one curve of a string of four is dropped, all four leave the set, while the other three
    // stay selected as single curves.
    for (const SEL_selected_object_s& object : dropped)
        if (is_whole_string(object.tag))
            for (const tag_t curve : ask_curves_of_string(object.tag)) state->strings.erase(curve);
}

void ui_plexa_copy_selection_callback(DLG_cb_data_s*, LinkCopyState* state, QDUI_DIALOG_PICK_CB_s* pick) {
    QDUI_selection_s* selection = pick->selection;
    // A pick that only deselects skips the interface rules. If they fail, the whole selection is
    // given up, not just the latest pick, and the strings must go with it.
    if (!selection->picked.empty() && !passes_interface_rules(selection)) {
        SEL_free_list(&selection->selected);
        state->strings.clear();
        UI_EXTRACT__update_selection_status(&selection->selected);
    } else {
        // This has to come before the siblings are added: what it takes out of the picked list
        // brings none along.
        refuse_reflected_systems(selection);
        if (ui_plexa_takes_wholes(state)) {
            // Picked objects bring their siblings in and deselected ones take theirs out, so a
            // string or a feature's bodies come and go together.
            follow_with_siblings(state, selection, selection->picked, UI_EXTRACT_add_sibling_objects);
            follow_with_siblings(state, selection, selection->deselected, UI_EXTRACT_remove_sibling_objects);
        } else {
            break_up_strings(state, selection->deselected);
        }
    }
    // Reached on both branches, so OK also turns insensitive after a failed check. The dialog that
    // creates a component is left alone here.
    if (state->kind != LinkDialog::create_component) ui_plexa_update_ok(state);
}
