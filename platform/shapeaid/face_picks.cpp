/*
 * Lets a body or a feature stand for its faces in a list of picks. The filter admits what has
 * faces, UI_replace_by_faces then swaps it for them, and UI_unpick_faces takes them out again when
 * it is deselected. All three rely on ask_faces, so they agree on which faces an object means.
 */
#include "shapeaid/face_picks.h"

#include "modelstore/context.h"
#include "modelstore/solid.h"
#include "occtree/occ.h"
#include "shapeops/ao.h"
#include "widgetry/gestures/gt.h"

using namespace QDS;

// Of a body or a feature; none of anything else. Features are picked in the work part itself, also in a component.
static std::vector<tag_t> ask_faces(tag_t object) {
    // An occurrence brings its own component and prototype. Anything else is taken as it is, and
    // its faces are shown through the work occurrence if there is one.
    const bool is_seen = OCC_is_entity_occurrence(object);
    const tag_t component = is_seen ? OCC_ask_part_occurrence(object) : CONTEXT_ask_work_occ();
    const tag_t own = is_seen ? OCC_ask_prototype_of_occ(object) : object;
    const auto* body = TAG_ask<RM_entity>(own);
    std::vector<RM_entity*> pieces;
    if (RM_ask_entity_type(own) == RM_feature)
        pieces = RM_ask_entities_of_feature(own);
    else if (body && body->GetType() == RM_solid && body->GetSubtype() == RM_body)
        pieces = RM_ask_entities_of_body(own);
    std::vector<tag_t> faces;
    for (const RM_entity* piece : pieces)
        if (piece->GetType() == RM_solid && piece->GetSubtype() == RM_face)
            faces.push_back(component ? OCC_establish_occurrence(component, piece->tag()) : piece->tag());
    return faces;
}

SEL_filter_s UI_filter_for_faces(std::initializer_list<SEL_triple_s> and_also) {
    SEL_filter_s filter{{RM_solid, RM_any_subtype, SEL_any_face}};
    SEL_enable_filter_triples(&filter, and_also);
    // Admits anything that yields at least one face, so a feature that made none doesn't get in
    // this way.
    filter.enable([](const SEL_selected_object_s& object) { return !ask_faces(object.tag).empty(); });
    return filter;
}

SEL_filter_s UI_filter_for_curves(SEL_filter_s and_also) {
    SEL_enable_filter_triples(&and_also,
                              {{RM_solid, RM_any_subtype, SEL_any_edge}, {RM_line}, {RM_arc}, {RM_conic}, {RM_spline}});
    return and_also;
}

void UI_replace_by_faces(SEL_list_s* list) {
    for (const tag_t object : SEL_ask_tags_in_list(list)) {
        const std::vector<tag_t> faces = ask_faces(object);
        // A single face yields no faces and stays listed. An object that is gone yields none
        // either, but is taken out.
        if (faces.empty() && !AO_is_gone(PART_ask_shown<RM_entity>(object))) continue;
        gt310(object);
        list->remove(object);
        for (const tag_t face : faces)
            if (SEL_add_tag_to_list(list, face)) gt311(face);
    }
}

int UI_unpick_faces(SEL_selected_object_s* object, QDUI_selection_s* selection) {
    if (!SEL_is_deselect_gesture(selection->gesture.code)) return true;
    std::vector<tag_t> faces = ask_faces(object->tag);
    // Leaves only faces that are picked now. If none are, the object goes on to the service
    // unchanged.
    std::erase_if(faces, [&](tag_t face) { return !selection->selected.find(face); });
    if (faces.empty()) return true;
    // The service takes out one object, so the others must go here: of A, B and C it gets C, and
    // the loop removes A and B.
    object->tag = faces.back();  // which the selection service takes out
    faces.pop_back();
    for (const tag_t face : faces) {
        gt310(face);
        selection->selected.remove(face);
    }
    return true;
}
