// Normals and axes of faces.
#include "modelaid/pick_queries.h"
#include "occtree/occ.h"
#include "qdutilsint/vector/ui_util_faces.h"
#include "scriptrec/direction.h"
#include "scriptrec/point.h"
#include "scriptrec/xforms.h"
#include "src/vector/ui_dirr_private.h"

using namespace QDS;
using Frame = UI_DIRR_frame_s;
using OrvaneOpen::DirectionCollection, OrvaneOpen::PointCollection;

// The value num_solutions gets for faces that are not flat.
static constexpr int axis_and_normal = 2;  // solutions

static const char* about_plane(const Frame* frame) {
    return frame->reverse ? "vector opposite normal to face" : "vector normal to face";
}
static const char* about_axis(const Frame* frame) {
    return frame->reverse ? "vector opposite cylindrical axis of face" : "vector on cylindrical axis of face";
}
static const char* about_surface(const Frame* frame) {
    return frame->reverse ? "vector opposite normal to surface" : "vector normal to surface";
}

// ---- The point of the pick ----
static bool goes_by_prototype(const Frame* frame, tag_t face) {
    const tag_t part = CONTEXT_ask_work_part();
    // The faces of an assembly above the work part stay in that one's space, and so do their points.
    if (!OCC_is_occurrence(face) || PART_ask_part_of_object(face) != part) return false;
    const int mode = frame->options.allowAssociativeInterpart;
    // With interpart links off, the prototype is used only if the first constraint is a collector.
    // In the other modes the answer is true whatever the check below finds.
    if (mode == UI_DIRR_INTERPART_NONE) return UI_DIRR__is_collector(frame->constraint_tag[0]);
    ERROR_check(mode != UI_DIRR_INTERPART_ASSOCIATIVE, UI_DIRR__source,
                "(vecF->options.allowAssociativeInterpart != UI_DIRR_INTERPART_ASSOCIATIVE) || "
                "((vecF->options.allowAssociativeInterpart == UI_DIRR_INTERPART_ASSOCIATIVE_AND_NON_ASSOCIATIVE) && "
                "!SEL__ask_associative_interpart_toggle())");
    return true;
}

// Puts a point where the face was picked and makes it the second constraint. It needs pick_point
// or surface_parms to be filled from the pick beforehand.
static void UI_DIRR__create_point_at_pick_point(Frame* frame, tag_t face) {
    if (!ERROR_check(face, UI_DIRR__source, "face != NULL_TAG")) return;
    const tag_t part = CONTEXT_ask_work_part();
    tag_t point = NULL_TAG;
    // Such a face gets a fixed point at the pick position, converted from displayed to work space.
    // It does not depend on the face, unlike the point made from u and v below.
    if (ModlUtils::DoesInputTagHaveZSMLightWeight(face)) {
        const Math::Point3 place =
            CONTEXT_ask_transform(CONTEXT_displayed_space, CONTEXT_work_space)(frame->pick_point);
        ERROR_raise_if(PointCollection.CreateFixedPoint.journalled(part, place, &point));
        return UI_DIRR__take_second(frame, point);
    }

    frame->u = frame->surface_parms[0];
    frame->v = frame->surface_parms[1];
    const bool interpart = goes_by_prototype(frame, face);
    // The scalars are made first because the point on the face is built from them.
    const tag_t u = UI_DIRR__make_scalar(frame, frame->u), v = UI_DIRR__make_scalar(frame, frame->v);
    point = UI_DIRR__make_in(part, frame, PointCollection.CreatePointOnFace,
                             interpart ? OCC_ask_prototype_of_occ(face) : face, u, v);
    // Both arrays get the point on the face. If the prototype was used, constraint_tag[1] is
    // replaced below by the point moved to the occurrence, while occ_constraint_tag[1] keeps this
    // one.
    frame->constraint_tag[1] = frame->occ_constraint_tag[1] = point;
    frame->num_constraints = 2;
    if (!interpart) return;

    tag_t xform = NULL_TAG, *const no_source = nullptr;
    // The point was made on the prototype, so this transform is needed to bring it to where the
    // occurrence stands.
    ERROR_raise_if(OrvaneOpen::XformCollection.CreateOccurrenceTransform.journalled(
        part, face, frame->options.update_option, false, no_source, &xform));
    frame->constraint_tag[1] = UI_DIRR__make_in(part, frame, PointCollection.CreatePointFromPoint, point, xform);
}

// ---- The direction ----
static void create_of_face(Frame* frame, tag_t face, const char* description) {
    // Serves flat faces and axes alike: the same creator is called for both, and only the
    // description tells them apart.
    UI_DIRR__finish(frame, UI_DIRR__make(frame, DirectionCollection.CreateOfFace, face, frame->reverse), description);
}

static void create_on_single_face(Frame* frame) {
    // Being a reference, it follows constraint_tag[0] when UI_DIRR__take_second replaces it; a
    // copy would still name the former face in the calls below.
    const tag_t& face = frame->constraint_tag[0];  // a given point may put the occurrence in its place
    const int form = UI_DIRR_get_face_type(face);
    // A flat face needs no point and leaves num_solutions as it was.
    if (UI_DIRR__is_flat(form)) return create_of_face(frame, face, about_plane(frame));

    frame->num_solutions = axis_and_normal;
    // Must come before the test for a second constraint below, so that a given point is used and
    // none is made at the pick.
    if (UI_DIRR__uses_given_point(frame)) UI_DIRR__take_second(frame, frame->given_point);
    // A facet face with an axis gives that axis whichever solution is wanted, and no point is made
    // for it.
    if (UI_DIRR__has_axis(form) && UI_DIRR__is_facet_face(face)) return create_of_face(frame, face, about_axis(frame));
    if (!frame->constraint_tag[1]) UI_DIRR__create_point_at_pick_point(frame, face);  // also for the other solution
    if (UI_DIRR__has_axis(form) && UI_DIRR__wants_axis_of_face(frame))
        return create_of_face(frame, face, about_axis(frame));

    frame->num_constraints = 2;
    const tag_t made =
        UI_DIRR__make(frame, DirectionCollection.CreateOnFaceAtPoint, face, frame->constraint_tag[1], frame->reverse);
    UI_DIRR__finish(frame, made, about_surface(frame));
}

static void create_on_collector(Frame* frame, const SC_collector& collector) {
    const tag_t given = frame->constraint_tag[1];
    // With a given point the closest face of the collector decides, otherwise the face that was
    // picked. If neither yields a face, no direction is made.
    const tag_t face =
        given ? DirrGetClosestFaceFromFacesAtGivenPoint(collector.tag(), ES_ask_coordinates_of_point(given))
              : UI_UTIL__get_picked_face_in_collector(collector, frame->pick_point);
    if (!face) return;
    if (!given) UI_DIRR__create_point_at_pick_point(frame, face);
    frame->num_constraints = 2;

    const int form = UI_DIRR_get_face_type(face);
    if (!UI_DIRR__is_flat(form)) frame->num_solutions = axis_and_normal;
    // The axis is made only for a collector with a single entry, and only if the face normal
    // method and the axis solution are both chosen. With two entries the result is the normal at
    // the point, even if the axis was asked for.
    if (UI_DIRR__has_axis(form) && !UI_DIRR__is_facet_face(face) && collector.AskQdEids().size() == 1 &&
        UI_DIRR_ask_method(frame) == UI_DIRR_FACE_NORMAL && frame->solution == UI_DIRR_AXIS_OF_FACE)
        return create_of_face(frame, face, about_axis(frame));
    // The whole collector is passed and not the face found above, which here only serves to place
    // the point and to choose the description.
    const tag_t made = UI_DIRR__make(frame, DirectionCollection.CreateOnFacesAtPoint, collector.tag(),
                                     frame->constraint_tag[1], frame->reverse);
    UI_DIRR__finish(frame, made, (UI_DIRR__is_flat(form) ? about_plane : about_surface)(frame));
}

void UI_DIRR__create_face(Frame* frame) {
    UI_DIRR__trace("UI_DIRR__create_face\n");
    if (!ERROR_check(frame->constraint_tag[0], UI_DIRR__source, "vecF->constraint_tag[0] != NULL_TAG")) return;
    // A null result means that the constraint is a single face and not a collector.
    const auto* collector = TAG_ask<SC_collector>(frame->constraint_tag[0]);
    if (collector)
        create_on_collector(frame, *collector);
    else
        create_on_single_face(frame);
}

void UI_DIRR__create_on_face_at_point(Frame* frame) {
    // Nothing is made until both the face and the point are there.
    if (frame->num_constraints == 2) UI_DIRR__create_face(frame);
}

void UI_DIRR__create_on_surface(Frame* frame) {
    UI_DIRR__trace("UI_DIRR__create_on_surface\nfacee = %u\n", frame->constraint_tag[0]);
    // If the vector already is a direction of this kind, its present shares replace u and v in the
    // frame before the scalars are made from them.
    if (const auto former = SO_ask_parms<DIRR_on_surf_parms>(frame->vector)) {
        const auto [u, v] = former->ask_present_shares();
        frame->u = u;
        frame->v = v;
    }
    const tag_t u = UI_DIRR__make_scalar(frame, frame->u), v = UI_DIRR__make_scalar(frame, frame->v);
    UI_DIRR__finish(
        frame, UI_DIRR__make(frame, DirectionCollection.CreateOnFace, frame->constraint_tag[0], u, v, frame->reverse),
        frame->reverse ? "vector opposite normal to surface at specified point"
                       : "vector normal to surface at specified point");
}
