// What an object is, as far as directions go, and in how many ways one can be taken from it.
#include <algorithm>

#include "modelstore/collector.h"
#include "modelstore/stub.h"
#include "spacework/foreign_geometry.h"
#include "spacework/geom_functions.h"
#include "spacework/section.h"
#include "src/vector/ui_dirr_private.h"

using namespace QDS;
using Frame = UI_DIRR_frame_s;
using Geometry::GeomFunctionsFactory, Geometry::IFaceHandler;

// Sorts objects by entity type and subtype, by handler lookup and by what a collector holds, so
// that a direction can be chosen to suit them. A face's form is a plain int drawn from two
// numberings: the handler's kind where a handler knows the face, otherwise the kind of its Zelt
// shape. The form tests therefore compare with constants of both. The last functions read the
// frame's method and solution and step the solution in a ring.
bool UI_DIRR__is_curve_or_edge(tag_t object) {
    if (!ERROR_check(object, UI_DIRR__source, "object != NULL_TAG")) return false;
    const int type = RM_ask_entity_type(object), subtype = RM_ask_entity_subtype(object);
    return Geometry::Factory::IsEdge(object) || RM_is_curve_type(type) ||
           (type == RM_cae_geometry && subtype == RM_cae_edge);
}
bool UI_DIRR__is_face(tag_t object) {
    return GeomFunctionsFactory::GetFaceHandlerForTag(object) || Geometry::Factory::IsFace(object);
}
bool UI_DIRR__is_axis_object(tag_t object) {
    const int type = RM_ask_entity_type(object);
    return type == RM_datum_axis || type == RM_direction || type == RM_axis;
}
bool UI_DIRR__is_planar_object(tag_t object) {
    const int type = RM_ask_entity_type(object);
    return type == RM_plane || type == RM_sketch || type == RM_datum_plane;
}
bool UI_DIRR__is_facet_face(tag_t object) {
    return RM_ask_entity_type(object) == RM_facet_body || ModlUtils::DoesInputTagHaveZSM(object);
}
bool UI_DIRR__is_collector(tag_t object) { return TAG_ask<SC_collector>(object); }

bool UI_DIRR__check_for_missing_parent(tag_t object) {
    // Null, collectors, sections and whatever SO_is_so accepts are never reported as missing. For
    // the rest, either not being loaded or a nonzero sleep state is enough.
    if (!object || UI_DIRR__is_collector(object) || SC_is_section(object) || SO_is_so(object)) return false;
    return !TAG_ask_tag_loaded(object) || RM_ask_sleep_state(object);
}

// ---- Faces ----
int UI_DIRR_get_face_type(tag_t face) {
    const auto* entity = PART_ask_shown<RM_entity>(face);
    // -1 stands for no form, and UI_DIRR__process_nonplanar_face counts it with the flat faces by
    // comparing with <= Zelt::a_plane.
    if (!entity || entity->IsAsleep()) return -1;
    const IFaceHandler* handler = GeomFunctionsFactory::GetFaceHandlerForTag(face);
    return handler ? int{handler->GetKind(face)} : int{Zelt::form(entity->GetShape())->kind};
}
bool UI_DIRR__is_flat(int form) { return form == Zelt::a_plane || form == IFaceHandler::plane; }
bool UI_DIRR__is_cylindrical(int form) { return form == Zelt::a_cylinder || form == IFaceHandler::cylinder; }
bool UI_DIRR__has_axis(int form) {
    return UI_DIRR__is_cylindrical(form) || form == Zelt::a_cone || form == Zelt::a_torus ||
           form == IFaceHandler::revolution;
}

// The form of a face that isn't faceted, also when it is all that a collector has; else -1.
static int ask_exact_form(tag_t face, tag_t point) {
    // A collector with exactly one member is swapped for its face; with none or several the tag
    // stays as it is and has to pass the face test itself.
    if (SC_ask_members(face).size() == 1)
        face =
            DirrGetClosestFaceFromFacesAtGivenPoint(face, point ? ES_ask_coordinates_of_point(point) : Math::Point3());
    return UI_DIRR__is_face(face) && !UI_DIRR__is_facet_face(face) ? UI_DIRR_get_face_type(face) : -1;
}
bool UI_DIRR__check_for_cylindrical_face(tag_t face, tag_t point) {
    // Compares with the Zelt form alone, so a handler's own cylinder kind is not matched here,
    // unlike in UI_DIRR__is_cylindrical.
    return ask_exact_form(face, point) == Zelt::a_cylinder;
}
bool UI_DIRR__can_have_alternate_solution(tag_t face, tag_t point) {
    const int form = ask_exact_form(face, point);
    return form == Zelt::a_cylinder || form == Zelt::a_cone || form == Zelt::a_torus;
}

bool UI_DIRR__wants_axis_of_face(const Frame* frame) {
    const UI_DIRR_base_method_t method = UI_DIRR_ask_method(frame);
    return (method == UI_DIRR_INFERRED || method == UI_DIRR_FACE_NORMAL) && frame->solution == UI_DIRR_AXIS_OF_FACE;
}

bool UI_DIRR__can_specify_point_on_face(const Frame* frame, tag_t face) {
    if (!UI_DIRR__is_face(face)) return false;
    const int form = UI_DIRR_get_face_type(face);
    // A flat face has one normal everywhere and a cylinder one axis, so a point would change
    // nothing. A cone whose axis is wanted still accepts a point.
    return !UI_DIRR__is_flat(form) && !(UI_DIRR__is_cylindrical(form) && UI_DIRR__wants_axis_of_face(frame));
}

void UI_DIRR__set_next_solution(Frame* frame) {
    // With three solutions this goes 0, 1, 2, 0; with none it stays at 0.
    frame->solution = frame->solution + 1 < frame->num_solutions ? frame->solution + 1 : 0;
}
void UI_DIRR__set_prev_solution(Frame* frame) {
    // With three solutions this goes 2, 1, 0, 2. The max turns the -1 that zero solutions would
    // give into 0.
    frame->solution = frame->solution > 0 ? frame->solution - 1 : std::max(frame->num_solutions - 1, 0);
}
