#include "application/links/dialog_links.h"

#include "application/start.h"
#include "corebase/error.h"
#include "corebase/scope.h"
#include "modelstore/collector.h"
#include "modelstore/update.h"
#include "occtree/as_shown.h"
#include "occtree/occ.h"
#include "occtree/original.h"
#include "qdutilsint/links/interpart_selection.h"
#include "qdutilsint/links/link_manager.h"
#include "scriptrec/section.h"
#include "spacework/so.h"
#include "viewkit/dss_hilt.h"
#include "widgetry/menus/uifw.h"
#include "widgetry/selection/sel_scope.h"

using namespace QDS::UI::Comp;

static DialogLinks* current = nullptr;

DialogLinks::DialogLinks() {
    if (current) return;
    current = this;
    QDS::SetLinkManagerCallback([](QDS::UICOMP*, LinkSelectionManager** found) {
        if (!current) return;
        *found = TAG_ask<LinkSelectionManager>(current->m_manager);
        if (!*found) *found = LinkSelectionManagerFactory::CreateLinkSelectionManager();
        current->m_manager = (*found)->tag();
    });
}

DialogLinks::~DialogLinks() {
    if (current != this) return;
    current = nullptr;
    auto* manager = TAG_ask<LinkSelectionManager>(m_manager);
    if (!manager) return;
    JAM_log_failure(UPDATE_do_delete_no_update());  // what was given up is no user of a link
    const tag_t holder =
        EXTRACT_ask_link(m_result) ? QDS::SC_create_collector(CONTEXT_ask_work_part(), {m_result}) : NULL_TAG;
    OM_delete_object(manager);
    OM_delete_object(TAG_ask_pointer_of_tag(holder));
}

// ---- Single objects ----
static bool replace_by_copy(QDUI_selection_s& selection, tag_t& object) {
    if (!InterpartSOUtilities::IsInterpartTag(&selection, object) || !EXTRACT_ask_kind_for(object)) return true;
    object = InterpartSOUtilities::DoInterPartCopy(&selection, nullptr, object, true, false);
    return object;
}

static void unpick(SEL_list_s& selected, tag_t object) {
    if (selected.remove(object)) DSS_HILT_unhighlight_object(object);
}

static bool decline(QDUI_selection_s& selection) {  // nothing has been picked after all
    selection.picked.clear();
    selection.deselected.push_back(selection.gesture.object);
    return false;
}

// What the pick meant beside its object goes the same way, and the user isn't asked again.
static void replace_others(QDUI_selection_s& selection, tag_t picked, const std::vector<tag_t>& all, bool counts) {
    LinkSelectionManager* manager = GetLinkSelectionManager(nullptr);
    if (all.size() < 2 || !manager) return;
    const QDS::AtEnd as_before([=, was_quiet = manager->GetDontDisplayLinkCreationMessage()] {
        manager->SetDontDisplayLinkCreationMessage(was_quiet);
    });
    manager->SetDontDisplayLinkCreationMessage(true);
    for (tag_t other : all)
        if (other != picked && !(counts && replace_by_copy(selection, other))) unpick(selection.selected, other);
}

bool DialogLinks::link_gesture(QDUI_selection_s& selection) {
    SEL_gesture_s gesture = selection.gesture;  // the user may be asked meanwhile
    if (gesture.code == SEL_SELECTED) {
        const std::vector<tag_t> all = SEL_ask_tags_in_list(&selection.picked);
        const tag_t picked = gesture.object.tag;
        const bool counts = replace_by_copy(selection, gesture.object.tag);
        replace_others(selection, picked, all, counts);
        if (!counts) return decline(selection);
        SEL_ask_entity_type_and_subtype(gesture.object.tag, &gesture.object.type, &gesture.object.subtype);
    } else if (gesture.code == SEL_SNAPPED_POSITION || gesture.code == SEL_SNAPPED_DRAG_END) {
        INFER_PT_data_s& snap = gesture.snap;
        for (tag_t& object : snap.objects)
            if (!replace_by_copy(selection, object)) return decline(selection);
        // A copy in another unit has other parameters.
        if (!std::ranges::equal(snap.objects, selection.gesture.snap.objects))
            if (const auto again = INFER_PT_snap(static_cast<INFER_PT_type_e>(snap.type), snap.objects[0], snap.point,
                                                 snap.objects[1])) {
                snap.u = again->u;
                snap.v = again->v;
            }
    }
    selection.gesture = gesture;
    return true;
}

// ---- Collectors ----
// The copy as the user would pick it.
static tag_t in_work_component(tag_t copy) { return OCC_ask_as_shown(CONTEXT_ask_work_occ(), copy); }

namespace {
struct Growth {  // what a pick has done to a collector's link
    tag_t link = NULL_TAG, target = NULL_TAG, replaced = NULL_TAG;
};
}  // namespace

static Growth add_faces(LinkSelectionManager& manager, const SEL_list_s& selected, const std::vector<tag_t>& faces) {
    const int type = SC_faces_rule;
    const KQ_SC_input_data_s rule{faces};
    Growth growth;
    manager.CreateLinkedSCFace(&selected, nullptr, 1, &type, &rule, faces.front(), true, false, &growth.link,
                               &growth.target, &growth.replaced, nullptr);
    return growth;
}

static Growth add_curves(LinkSelectionManager& manager, const SEL_list_s& selected, const std::vector<tag_t>& curves) {
    std::vector<tag_t> copies;
    for (const SEL_selected_object_s& held : selected)
        if (manager.GetLinkFromTarget(OCC_ask_original(held.tag))) copies.push_back(OCC_ask_original(held.tag));
    tag_t section = NULL_TAG;  // by which the manager finds the link so far; without it, the curve gets one of its own
    if (!copies.empty())
        JAM_log_failure(
            OrvaneOpen::SectionCollection.CreateSectionByRules(CONTEXT_ask_work_part(), {copies}, &section));

    const int type = RM_ask_entity_type(curves.front()) == RM_solid ? SC_edges_rule : SC_curves_rule;
    const KQ_SC_input_data_s rule{curves};
    Growth growth;
    manager.CreateLinkedCompositeCurve(TAG_ask<QDS::SC_section>(section), nullptr, 1, &type, &rule, curves.front(),
                                       NULL_TAG, NULL_TAG, nullptr, nullptr, true, false, &growth.link, &growth.target,
                                       &growth.replaced, nullptr, nullptr);
    SO_delete_if_unused(section);
    return growth;
}

static bool collect_gesture(QDUI_selection_s& selection) {
    LinkSelectionManager& manager = *GetLinkSelectionManager(nullptr);
    SEL_gesture_s gesture = selection.gesture;  // the user may be asked meanwhile
    const tag_t picked = gesture.object.tag;
    if (gesture.code == SEL_DESELECTED)  // its link grows no further, or it would bring the copy back
        manager.DeactivateLinkForAppend(OM_ask_object_tag(manager.GetLinkFromTarget(OCC_ask_original(picked))),
                                        OCC_ask_original(picked));
    if (gesture.code != SEL_SELECTED || !InterpartSOUtilities::IsInterpartTag(&selection, picked)) return true;

    const std::vector<tag_t> all = SEL_ask_tags_in_list(&selection.picked);  // one pick may mean several
    for (const tag_t one : all) unpick(selection.selected, one);
    const bool are_faces = EXTRACT_ask_kind_for(picked) == EXTRACT_kind::faces;
    const Growth growth = (are_faces ? add_faces : add_curves)(manager, selection.selected, all);
    if (!growth.link || !manager.GetTargetLinkMap()) return decline(selection);
    for (const auto& [copy, link] : *manager.GetTargetLinkMap()) {
        if (copy == link) continue;
        if (link == growth.link)
            SEL_add_tag_to_list(&selection.selected, in_work_component(copy));
        else if (link == growth.replaced)
            unpick(selection.selected, in_work_component(copy));
    }
    SEL_highlight_list(&selection.selected);
    gesture.object.tag = in_work_component(growth.target);
    SEL_ask_entity_type_and_subtype(gesture.object.tag, &gesture.object.type, &gesture.object.subtype);
    selection.gesture = gesture;
    return true;
}

// ---- Ahead of a selection's callback ----
static void put_before_callback(QDUI_selection_s& selection, bool (*link)(QDUI_selection_s&), bool always) {
    selection.callback = [=, next = selection.callback](DLG_cb_data_s* dialog, QDUI_DIALOG_PICK_CB_s* pick) {
        bool counts = !current || !(always || SEL__ask_associative_interpart_toggle());
        if (const int error = counts ? 0 : ERROR_catch("dialog_links", [&] {
                counts = link(*pick->selection);
                return 0;
            }))
            UIFW_show_message(ERROR_decode(error));
        return counts && next ? next(dialog, pick) : 0;
    };
}

void DialogLinks::link_gestures(QDUI_selection_s& selection, bool always) {
    put_before_callback(selection, link_gesture, always);
}

// The manager takes a collector's rules as they come: what may not be linked has to be kept from it.
void DialogLinks::link_collected(QDUI_selection_s& selection) {
    selection.filter_procedure = [next = selection.filter_procedure](SEL_selected_object_s* object, auto* asker) {
        bool accept = true;
        InterpartSOUtilities::SelectionFilter(asker, object->tag, &accept);
        return accept && next ? next(object, asker) : int(accept);
    };
    put_before_callback(selection, collect_gesture, false);
}

static const SessionStep step{
    {.name = "links on the way", .start = [] { SEL_set_associative_interpart_toggle(true); }}};
