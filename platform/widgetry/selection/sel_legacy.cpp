/*
 * Lets callers build up one common mask of types and then pick objects by it, with the pointer or
 * by name. The b-routines edit the mask in place, and gt1052 copies it into a selection of its own
 * before running the dialog. There a pick, or a name that at111 resolves, ends the event loop with
 * RESPONSE_GIVEN. SEL_select_bodies leaves the mask alone and uses its own filter.
 */
#include "widgetry/selection/sel_legacy.h"

#include <cmath>

#include "modelstore/displayable.h"
#include "occtree/as_shown.h"
#include "viewkit/dss_view.h"
#include "viewkit/map.h"
#include "widgetry/gestures/git.h"
#include "widgetry/selection/sel_area.h"
#include "widgetry/session/answer.h"

// ---- The mask ----
static auto& mask = *new SEL_filter_s;

void b120() { SEL_disable_all_types(&mask); }
void b123(int type) { SEL_enable_rm_types(&mask, {type}); }
// Apart from the curves, a group is taken as an entity type itself. Both branches drop what the
// mask admitted before.
void b124(int group) {
    if (group == SEL_group_of_curves)
        SEL_enable_all_wires(&mask, true);
    else
        SEL_enable_rm_types(&mask, {group}, true);
}
void b126() { SEL_enable_all_std_types(&mask, true); }
void b1271(int code) {
    if (code == SEL_indicated)
        SEL_enable_all_std_types(&mask);
    else if (code == SEL_extra_surfaces)
        SEL_enable_rm_types(&mask, {RM_surface, RM_plane, RM_datum_plane});
    else
        SEL_enable_rm_subtypes(&mask, {code});
}
// Codes other than these two get no pieces, and do just what b1271 does.
void b1261(int code) {
    b1271(code);
    if (code == SEL_indicated || code == SEL_bodies) SEL_enable_rm_subtypes(&mask, {SEL_faces, SEL_edges});
}
void SEL_load_filter_from_common(SEL_filter_s* filter) { *filter = mask; }
// Saved masks that are nested have to go in reverse order, as each puts back what it found.
SEL_saved_mask::~SEL_saved_mask() { mask = std::move(m_before); }

// ---- Names ----
std::vector<tag_t> at111(const std::string& name, int flags) {
    const std::string wanted = UI_fold(name);
    const tag_t component = CONTEXT_ask_work_occ();
    std::vector<tag_t> found;
    for (const QDS::DisplayableObject* object : RM_ask_displayable_objects(CONTEXT_ask_work_part())) {
        // Objects without a name are skipped first, so an empty name finds nothing.
        if (object->GetName().empty() || UI_fold(object->GetName()) != wanted) continue;
        if (!(flags & AT_also_hidden) && !object->IsSelectable()) continue;
        // The mask judges the object of the work part itself; only the result is turned into the
        // tag under which it is shown.
        if (flags & AT_only_in_mask && !mask.admits(SEL_make_selected_object(object->tag()))) continue;
        found.push_back(OCC_ask_as_shown(component, object->tag()));
    }
    return found;
}

// ---- Picks ----
SEL_pick_s gt1052(const C_MSG_PTR& cue, const std::vector<std::string>& menu, int options,
                  SEL_filter_procedure_t procedure) {
    QDUI_selection_s selection;
    SEL_set_defaults(&selection, GIT_GCB_SINGLE_SELECTION, options, std::move(procedure),
                     [](DLG_cb_data_s* dialog, auto*) { mtEndEventLoop(dialog, RESPONSE_GIVEN); });
    // A copy: changes to the mask during the dialog don't reach this selection, though at111 would
    // see them.
    selection.filter = mask;

    std::string name;
    bool by_name = false;
    const auto pick_by_name = [&](auto*, auto*) {
        // Several objects may share the name. The first that GIT_select_single accepts ends the
        // search; a refused one just leads to the next.
        for (const tag_t tag : at111(name, AT_ask_search_flags(options))) {
            const SEL_selected_object_s object = SEL_make_selected_object(tag);
            by_name = GIT_select_single(&selection, 0, &object);
            if (by_name) return;
        }
        if (!name.empty()) mtStatusAreaImmediate("Nothing of that name can be picked");
    };
    MT_items items{{MT_SELECTION, "", &selection}};
    if (!(options & GT_no_name_field))
        items.emplace_back(MT_TEXT, "Name", &name, MT_on(MT_ACTIVATED, pick_by_name));

    const int response = GT_run_dialog(cue, items, menu, RESPONSE_MENU, options);
    if (response != RESPONSE_GIVEN) return {response};
    mtStatusAreaImmediate("");  // of the pick before
    return {response, selection.selected.front(), by_name};
}

// Leaving by anything but OK empties the list and its highlights, so the caller gets no bodies and
// the plain response. OK without a body comes back as RESPONSE_OK, not RESPONSE_GIVEN.
int SEL_select_bodies(const C_MSG_PTR& cue, int options, std::vector<tag_t>* bodies) {
    QDUI_selection_s selection{.mask = GIT_GCB_CLASS_LIKE_SELECTION, .options = options};
    SEL_enable_all_bodies(&selection.filter);
    const int response = GT_run_dialog(cue, {{MT_SELECTION, "", &selection}}, {}, 0, options | GT_offer_ok);
    if (response != RESPONSE_OK) SEL_free_list(&selection.selected);
    *bodies = SEL_ask_tags_in_list(&selection.selected);
    return bodies->empty() ? response : RESPONSE_GIVEN;
}

double SEL_ask_ball_in_work_part() {
    double diameter;
    CONTEXT_adjust_length(CONTEXT_displayed_space, DSS_ask_length_in_view(DSS_VIEW_ask_work_vseq(), SEL_ball_inches),
                          CONTEXT_work_space, diameter);
    return diameter;
}

// Depth in the view is ignored. With a ball of 10, a point off by 3 and 4 is at distance 5, just
// within the radius, whatever its z.
bool SEL_is_in_ball(const QDS::Math::Point3& point, const QDS::Math::Point3& pick) {
    const tag_t view = DSS_VIEW_ask_work_view();
    const QDS::Math::Vector3 off = MAP_model_to_view(view, pick) - MAP_model_to_view(view, point);
    double ball;
    // The ball comes in units of the work part, the points in those of the displayed part.
    CONTEXT_adjust_length(CONTEXT_work_space, SEL_ask_ball_in_work_part(), CONTEXT_displayed_space, ball);
    return std::hypot(off.x, off.y) <= ball / 2;
}
