// How an existing direction is defined, and its numbers as the user reads them.
#include <cmath>

#include "numerix/angles.h"
#include "numerix/spherical.h"
#include "numerix/wcs.h"
#include "occtree/occ.h"
#include "spacework/point_methods.h"
#include "spacework/section.h"
#include "spacework/xform_methods.h"
#include "src/vector/ui_dirr_private.h"

using namespace QDS;
using Frame = UI_DIRR_frame_s;
using Method = UI_DIRR_base_method_t;
using Math::degree, Math::Vector3;

// ---- Numbers ----
Vector3 UI_DIRR__ask_direction(UI_DIRR_type_t type, tag_t object) {
    return type == UI_DIRR_TYPE_AXIS ? AXIS_ask_direction(object) : DIRR_ask_direction(object);
}
Math::Point3 UI_DIRR__ask_point(UI_DIRR_type_t type, tag_t object) {
    return type == UI_DIRR_TYPE_AXIS ? AXIS_ask_point(object) : DIRR_ask_point(object);
}

// The numbers for the user: the direction is read from the object, brought to displayed space
// where needed, then passed through mapvaw.
Vector3 UI_DIRR__ask_work_values(UI_DIRR_type_t type, tag_t vector) {
    Vector3 direction = UI_DIRR__ask_direction(type, vector);
    // Only a vector of the work part is converted from work to displayed space; one of another
    // part goes on unchanged.
    if (PART_ask_part_of_object(vector) == CONTEXT_ask_work_part())
        CONTEXT_adjust_direction(CONTEXT_work_space, direction, CONTEXT_displayed_space, direction);
    return mapvaw(direction);
}

// The components are stored as given, without being normalized. The angles come from map22 in
// radians and are kept in degrees, so a phi of pi/2 is stored as 90.
void UI_DIRR__assign_values(Frame* frame, const Vector3& components) {
    UI_DIRR__trace("UI_DIRR__assign_values\n");
    const MAP_spherical_s angles = map22(components);
    frame->i = components.x;
    frame->j = components.y;
    frame->k = components.z;
    frame->phi = angles.phi / degree;
    frame->theta = angles.theta / degree;
}

// Removes rounding residue, such as the 6e-17 that the cosine of a right angle yields, from
// components and angles alike. One tolerance serves both, though the angles are in degrees.
static void clear_small_values(Frame* frame) {
    for (double* value : {&frame->i, &frame->j, &frame->k, &frame->phi, &frame->theta})
        if (std::abs(*value) <= VEC3_length_tolerance) *value = 0;
}

// The components lead and the angles follow. Small values are cleared only afterwards, so the
// angles are computed from the components as they were entered.
void UI_DIRR__convert_cartesian_coords(Frame* frame) {
    UI_DIRR__assign_values(frame, {frame->i, frame->j, frame->k});
    clear_small_values(frame);
}

// The opposite way: phi and theta lead and i, j, k are overwritten. The former components play no
// part, so their length is lost.
void UI_DIRR__convert_spherical_coords(Frame* frame) {
    const Vector3 components = map23({.theta = frame->theta * degree, .phi = frame->phi * degree});
    frame->i = components.x;
    frame->j = components.y;
    frame->k = components.z;
    clear_small_values(frame);
}

// ---- Definitions ----
namespace {
// What a direction was made from, as the load functions report it. The first object is the curve,
// face or first point, the second a point if there is one; take_constraints stores them in this
// order.
struct Definition {
    Method method;
    tag_t first = NULL_TAG, second = NULL_TAG;
    bool reverse = false;
};
}  // namespace

static Definition load(Frame* frame, const DIRR_on_curve_parms& parms) {
    frame->curve_index = parms.option;
    frame->curve_location = UI_DIRR_ARC_LENGTH;
    // The scalar is multiplied by the length of the curve to give a distance along it: a scalar of
    // 0.25 on a curve 80 long becomes 20.
    frame->curve_parameter = SCALAR_ask_double(parms.t) * UI_DIRR__ask_curve_length(parms.curve);
    return {UI_DIRR_ON_CURVE, SC_ask_as_picked(parms.curve), NULL_TAG, parms.flip};
}

// As it is when the direction is made anew: the curve may have come to run the other way.
template <class Parms> static bool ask_present_flip(Parms parms) {
    bool flip = parms.flip;
    // The flip is assigned last, after both computations, so if either of them fails the stored
    // flip is what gets returned.
    SO_try([&] {
        const Vector3 vector = parms.compute().vector;
        // The parameters are a copy, so they can be changed here without touching the caller's.
        // Flip and wall are cleared to get the direction the curve gives by itself.
        parms.flip = false;
        parms.into_wall = {};
        // Opposite vectors have a negative product: (0, 0, 1) against an unflipped (0, 0, -1)
        // gives -1, hence flipped. A product of zero counts as not flipped.
        flip = VEC3_dot(parms.compute().vector, vector) < 0;
    });
    return flip;
}

static Definition load(Frame* frame, const DIRR_on_curve_at_point_parms& parms) {
    frame->curve_index = parms.option;
    frame->face_point_curve = parms.curve;
    // A point of the user's own stays what the direction goes through, however it was made.
    const auto along = SO_IsSoInternal(parms.point) ? SO_ask_parms<POINT_along_curve_parms>(parms.point) : std::nullopt;
    // The internal point is not handed on as a constraint; location and parameter stand for it.
    // The scalar is taken over as it is, without multiplying by the length, and the location tells
    // whether it is a share or a distance. Without a scalar the point itself is used below.
    if (along && along->t) {
        frame->curve_location = along->option ? UI_DIRR_SHARE_OF_LENGTH : UI_DIRR_ARC_LENGTH;
        frame->curve_parameter = SCALAR_ask_double(along->t);
        return {UI_DIRR_ON_CURVE, SC_ask_as_picked(parms.curve), NULL_TAG, ask_present_flip(parms)};
    }
    frame->curve_location = UI_DIRR_THROUGH_POINT;
    // The flag is only set here, not cleared, when the point differs from the given one.
    if (parms.point != frame->given_point) frame->not_given_point = 1;
    return {UI_DIRR_ON_CURVE, SC_ask_as_picked(parms.curve), parms.point, ask_present_flip(parms)};
}

static Definition load_normal(Frame* frame, tag_t faces, tag_t point, bool flip) {
    // Several faces may differ in shape, so with a point the form is asked of the face closest to
    // it. Without a point, the object passed in is asked itself.
    const bool of_several = UI_DIRR__is_collector(faces) && point;
    const int form = UI_DIRR_get_face_type(
        of_several ? DirrGetClosestFaceFromFacesAtGivenPoint(faces, ES_ask_coordinates_of_point(point)) : faces);
    frame->solution = UI_DIRR_NORMAL_AT_POINT;
    // A face is remembered only when its form is known and not flat; a flat one offers no choice
    // between axis and normal.
    frame->face_point_face = form < 0 || UI_DIRR__is_flat(form) ? NULL_TAG : faces;
    frame->face_point_curve = NULL_TAG;
    if (point != frame->given_point) frame->not_given_point = 1;
    return {UI_DIRR_FACE_NORMAL, faces, point, flip};
}

static Definition load(Frame* frame, const DIRR_axis_of_surface_parms& parms) {
    // The two solutions are the axis and the normal at a point. This direction is the axis, so it
    // has no point as second constraint.
    frame->num_solutions = 2;
    frame->solution = UI_DIRR_AXIS_OF_FACE;
    frame->face_point_face = parms.face;
    frame->face_point_curve = NULL_TAG;
    return {UI_DIRR_FACE_NORMAL, parms.face, NULL_TAG, parms.ask_present_flip()};
}

static Definition load(Frame* frame, const DIRR_on_surf_parms& parms) {
    frame->face_point_face = parms.face;
    // The shares are asked anew instead of being read from the stored scalars, while the flip is
    // taken as stored.
    const auto [u, v] = parms.ask_present_shares();
    frame->u = u;
    frame->v = v;
    return {UI_DIRR_ON_SURFACE, parms.face, NULL_TAG, parms.flip};
}

static Definition load(Frame* frame, const DirrExpVectorParms& parms) {
    // The expression travels in the frame and not as a constraint, so take_constraints finds
    // nothing to store for this method.
    frame->expression = parms.expression;
    return {.method = frame->toolkit_mode == UI_DIRR_TOOLKIT_BLOCK ? UI_DIRR_CONSTRUCTED : UI_DIRR_BY_EXPRESSION,
            .reverse = parms.flip};
}

// Tries one kind of parameters after another and takes the first that fits; a direction that fits
// none is reported as fixed. Some branches also fill frame fields, and those a branch does not
// mention keep their former values.
static Definition load_definition(Frame* frame, tag_t vector) {
    if (AXIS_is_axis(vector)) return {UI_DIRR_INFERRED};
    // No flip is read for this kind, so reverse stays false; the order of the two points alone
    // gives the sense.
    if (const auto by = SO_ask_parms<DIRR_two_points_parms>(vector))
        return {UI_DIRR_TWO_POINTS, by->start_point, by->end_point};
    if (const auto by = SO_ask_parms<DIRR_two_loc_parms>(vector))
        return {UI_DIRR_TWO_POINTS, by->first, by->second, by->flip};
    if (const auto by = SO_ask_parms<DIRR_line_parms>(vector))
        return {UI_DIRR_CURVE_AXIS, by->line, NULL_TAG, by->flip};
    if (const auto by = SO_ask_parms<DIRR_axis_of_conic_parms>(vector))
        return {UI_DIRR_CURVE_AXIS, by->conic, NULL_TAG, ask_present_flip(*by)};
    if (const auto by = SO_ask_parms<DIRR_on_curve_parms>(vector)) return load(frame, *by);
    if (const auto by = SO_ask_parms<DIRR_on_curve_at_point_parms>(vector)) return load(frame, *by);
    if (const auto by = SO_ask_parms<DIRR_nor_to_surf_pt_parms>(vector))
        return load_normal(frame, by->face, by->point, by->flip);
    if (const auto by = SO_ask_parms<DirrNorToSurfCollectorPtParms>(vector))
        return load_normal(frame, by->collector, by->point, by->flip);
    if (const auto by = SO_ask_parms<DIRR_axis_of_surface_parms>(vector)) return load(frame, *by);
    if (const auto by = SO_ask_parms<DIRR_on_surf_parms>(vector)) return load(frame, *by);
    if (const auto by = SO_ask_parms<DIRR_plane_parms>(vector)) {
        frame->face_point_face = by->plane;
        return {UI_DIRR_FACE_NORMAL, by->plane, NULL_TAG, by->flip};
    }
    if (const auto by = SO_ask_parms<DirrExpVectorParms>(vector)) return load(frame, *by);
    if (const auto by = SO_ask_parms<DIRR_one_dir_parms>(vector))
        return {UI_DIRR__ask_base_method(by->method), by->object, NULL_TAG, by->flip};
    return {UI_DIRR_FIXED};
}

// As the user would pick it; none when it isn't there to be picked.
static tag_t find_in_assembly(tag_t constraint, tag_t xform) {
    const auto context = SO_ask_parms<XFORM_assy_ctxt_parms>(xform);
    // Without an assembly context the constraint already is what the user would pick.
    if (!constraint || !context) return constraint;
    if (SO_IsSoInternal(constraint)) return constraint;  // made for this direction, in the component's space
    const tag_t part = PART_ask_part_of_object(constraint);
    // With no source occurrence the constraint stands for itself, unless the transform is out of
    // date.
    if (!context->from) return SO_is_out_of_date(xform) ? NULL_TAG : constraint;
    // An occurrence is looked for only if the constraint lies in the very part that the source
    // occurrence shows.
    return OCC_ask_prototype_of_occ(context->from) == part ? OCC_find_occurrence(context->from, constraint) : NULL_TAG;
}

// Fills two arrays in step: at the same index, one holds the object the direction was defined by
// and the other what the user would pick for it.
static void take_constraints(Frame* frame, const Definition& definition, tag_t xform) {
    UI_DIRR__clear_constraints(frame);
    frame->num_constraints = 0;
    for (const tag_t constraint : {definition.first, definition.second}) {
        const tag_t picked = find_in_assembly(constraint, xform);
        // For two points a missing one is skipped and the other closes the gap: if only the second
        // is found, it lands at index 0 and the count is 1. For other methods the first gap ends
        // the loop, so a curve without a point leaves a count of 1.
        if (!picked && definition.method != UI_DIRR_TWO_POINTS) return;  // a point is nothing without its curve or face
        if (!picked) continue;
        frame->constraint_tag[frame->num_constraints] = constraint;
        frame->occ_constraint_tag[frame->num_constraints++] = picked;
    }
}

void UI_DIRR__populate_frame_data(Frame* frame, UI_DIRR_options_s* options) {
    const tag_t vector = frame->options.vector;
    if (!ERROR_check(vector, UI_DIRR__source, "vector != NULL_TAG")) return;
    frame->condition = UI_DIRR_SPECIFIED;
    const auto extracted = SO_ask_parms<DIRR_extract_parms>(vector);
    // For an extracted direction the definition is read from its source, whose constraints are
    // then sought through the transform. The values and the base point further down come from the
    // extracted vector itself.
    const Definition definition = load_definition(frame, extracted ? extracted->dir : vector);
    options->method = definition.method;
    frame->reverse = definition.reverse;
    take_constraints(frame, definition, extracted ? extracted->xform : NULL_TAG);

    const UI_DIRR_type_t type = UI_DIRR__type_of(vector);
    options->part = PART_ask_part_of_object(vector);
    options->values = UI_DIRR__ask_work_values(type, vector);
    UI_DIRR__assign_values(frame, options->values);
    options->origin = frame->base_point = UI_DIRR__ask_point(type, vector);
}
