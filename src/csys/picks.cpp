// What a picked object counts as.
#include "modelaid/px.h"
#include "modelstore/foreign_types.h"
#include "numerix/eq.h"
#include "occtree/original.h"
#include "scriptrec/point.h"
#include "scriptrec/scalar.h"
#include "spacework/geom_functions.h"
#include "src/csys/internal.h"
#include "tracer/em.h"
#include "tracer/evc.h"
#include "viewkit/dss_hilt.h"

using namespace csys;
using namespace OrvaneOpen;
using namespace QDS;
using Geometry::GeomFunctionsFactory, Geometry::IEdgeHandler, Math::Point3;

// ---- Curves ----
static std::array<Point3, 2> ask_seen_ends(tag_t curve) {
    const IEdgeHandler* handler = GeomFunctionsFactory::GetEdgeHandlerForTag(curve);
    if (!handler) return em20(curve);
    // The handler gives the ends of the original curve, so they are moved by the seen transform to
    // be comparable with picked positions.
    const auto [start, end] = handler->GetEnds(OCC_ask_original(curve));
    return {PX_ask_seen_transform(curve)(start), PX_ask_seen_transform(curve)(end)};
}

// Compares the chord with the length of the curve, which are equal just for a straight one. At a
// length of 100 the chord may fall short by no more than 0.0000001.
static bool is_straight(tag_t spline) {
    constexpr double noise = 1e-9;
    const auto whole = Zelt::mass(PX_ask_seen_shape(spline));
    if (!whole || whole->amount <= tolerance) ERROR_internal(source, __LINE__, "Dimension of b-curve returned zero.");
    const auto [start, end] = em20(spline);
    return VEC3_mag(end - start) >= (1 - noise) * whole->amount;
}

Type csys::ask_curve_type(tag_t curve) {
    if (const IEdgeHandler* handler = GeomFunctionsFactory::GetEdgeHandlerForTag(curve)) {
        const int kind = handler->GetKind(curve);
        return kind == IEdgeHandler::line                                   ? Type::line
               : is_any_of(kind, IEdgeHandler::circle, IEdgeHandler::other) ? Type::curve
                                                                            : Type::none;
    }
    const int kind = EVC_ask_curve_type(curve);
    // A straight spline counts as a line, so that it can give a direction and takes part in the
    // check for parallel lines.
    if (kind == EVC_line || (kind == EVC_spline && is_straight(curve))) return Type::line;
    // Relies on the order of the EVC constants: the kinds above EVC_line up to EVC_spline are
    // taken as curves.
    return kind > EVC_line && kind <= EVC_spline ? Type::curve : Type::none;
}

static bool are_parallel(tag_t one, tag_t other) {
    const auto a = ask_seen_ends(one), b = ask_seen_ends(other);
    return VEC3_is_parallel(a[0] - a[1], b[0] - b[1], tolerance);
}

namespace {

// Each `take` answers whether the pick is accepted.
struct Pick {
    Frame* const frame;
    const SEL_selected_object_s& picked;
    const int slot;
    // These initializers read picked and frame, so both must stay declared above them.
    const tag_t object = picked.tag;
    const Method method = frame->options.method;
    const SO_update_option_t option = frame->options.update_option;

    // A refused object loses its highlight here, so callers simply return false.
    bool is_valid(Type type) const {
        if (UI_XFORM__constraint_is_valid(frame, type)) return true;
        DSS_HILT_unhighlight_object(object);
        return false;
    }
    // Returns true so that a take function can end with it as its answer.
    bool add(Type type, tag_t what, bool sense = false) const {
        UI_XFORM__add_constraint(frame, type, what, slot);
        frame->constraint_senses[slot] = sense;
        return true;
    }

    // ---- Curves and edges ----
    bool take_curve() const {
        // A pick from a list skips the test for a nearby end and goes in as a whole curve.
        if (picked.from_list) return take_whole_curve(false);
        frame->pick_position = picked.point;
        const auto [start, end] = ask_seen_ends(object);
        // The start must be nearer by more than the tolerance, so a pick midway along the curve
        // counts as the end.
        const bool at_start = h300(picked.point, start) < h300(picked.point, end) - EQ_ask_length_tolerance();
        const bool wants_curve = is_any_of(method, UI_XFORM_METHOD_CSYS, UI_XFORM_METHOD_PointCurve);
        // A pick close to an end means the point there, except for the two methods that need the
        // curve itself.
        if (!wants_curve && UI_DIRR_pt_in_sel_ball(at_start ? start : end, picked.point)) return take_end(at_start);
        return take_whole_curve(at_start);
    }
    bool take_end(bool at_start) const {
        // Validity is checked before the scalar and the point are created, so a refused pick
        // creates neither.
        if (!is_valid(Type::point)) return false;
        const tag_t curve = bring_into_part(frame, object);
        // The ends are addressed by parameter, 0 for the start and 1 for the end.
        const tag_t parameter =
            make(frame, ScalarCollection.CreateScalarFromValue, at_start ? 0.0 : 1.0, SCALAR_no_dimension, option);
        IEdgeHandler* handler = GeomFunctionsFactory::GetEdgeHandlerForTag(curve);
        const tag_t point = handler ? hold(frame, handler->CreatePointAt(ask_part(frame), curve, parameter))
                                    : make(frame, PointCollection.CreatePointOnCurve, curve, parameter, option);
        return point && is_new_point(frame, point, slot) && add(Type::point, point);
    }
    bool take_whole_curve(bool sense) const {
        const Type type = ask_curve_type(object);
        // An object of no usable kind is accepted without adding a constraint.
        if (type == Type::none) return true;
        if (type == Type::curve && method == UI_XFORM_METHOD_CSYS) return add(Type::csys_object, object);
        if (!is_valid(type)) return false;
        // The earlier pick in this slot has been removed by now, so a line found here belongs to
        // another slot.
        const int other = find_slot(frame, Type::line);
        if (type == Type::line && other >= 0 && are_parallel(frame->constraint_objects[other], object))
            return refuse("Parallel edge/curves are selected.");
        return add(type, object, sense);
    }

    // ---- Planes ----
    bool take_planar(Type type) const {
        if (!is_valid(type)) return false;
        Finding finding = check_against_planes(frame, object, slot);
        // The check against a vector runs just when the planes raise no objection, so the first
        // finding is the one reported.
        if (finding == Finding::fine && frame->constraint_types[1] == Type::vector)
            finding = check_vector_with_plane(frame, frame->constraint_objects[1], object);
        return finding == Finding::fine ? add(type, object) : refuse(ask_text(finding));
    }

    // ---- Coordinate systems ----
    bool take_csys() const {
        const bool inferred = method == UI_XFORM_METHOD_Inferred;
        const bool is_reference =
            inferred || is_any_of(method, UI_XFORM_METHOD_OffsetCSYS, UI_XFORM_METHOD_EulerTaitBryanAngles);
        const int point = find_slot(frame, Type::point);
        const bool joins_point = is_reference && frame->num_constraints == 1 && is_any_of(point, 0, 1);
        // The point's type is changed before the validity test because that test looks at the
        // frame's constraints. If the system is refused, the type is put back.
        if (joins_point) frame->constraint_types[point] = Type::offset_point;
        if (!is_valid(is_reference ? Type::reference_csys : Type::dynamic_csys)) {
            if (joins_point) frame->constraint_types[point] = Type::point;
            return false;
        }

        // Under Inferred a lone system is taken as the result itself, if the CSYS method is
        // enabled. With a single point already in slot 0, the point becomes an offset_point and
        // the system its reference_csys instead.
        const bool stands_alone = inferred && !joins_point && UI_XFORM__method_is_enabled(frame, UI_XFORM_METHOD_CSYS);
        if (method == UI_XFORM_METHOD_CSYS || stands_alone) return add(Type::csys_object, object);
        if (is_reference) return add(Type::reference_csys, object);
        set_reference(frame, object);
        // Other methods just remember the system as reference and last one used; no constraint is
        // added.
        if (method != UI_XFORM_METHOD_Dynamic) {
            frame->options.last_csys = object;
            return true;
        }
        const Math::Transform place = UI_XFORM__ask_seen_place(object);
        frame->placement_origin = place.origin;
        frame->placement_matrix = place.axes;
        return add(Type::dynamic_csys, object);
    }

    // ---- Points: they go behind the others, whatever slot was meant ----
    bool take_point() const {
        tag_t point = object;
        // With coordinates only, the picked point itself serves; otherwise a point is made from it
        // in the part.
        if (frame->options.associativity != UI_XFORM_coordinates_only)
            point =
                make(frame, PointCollection.CreatePointFromObject, bring_into_part(frame, object), NULL_TAG, option);
        const int free = find_slot(frame, Type::none);
        if (!UI_XFORM__validate_point(frame, point, free)) return false;
        // The counterpart of take_csys for the other order of picking: a point after a lone
        // reference system becomes its offset.
        const bool is_offset = frame->num_constraints == 1 && frame->constraint_types[0] == Type::reference_csys;
        UI_XFORM__add_constraint(frame, is_offset ? Type::offset_point : Type::point, point, free);
        return true;
    }

    // ---- Annotations, joints and markers stand alone ----
    bool take_in_place_of_all() const {
        for (int other = 0; other < UI_XFORM_NUM_SLOTS; ++other) {
            const Type type = frame->constraint_types[other];
            // The highlight is cleared before the constraint is removed, while the slot still
            // holds the object.
            if (!is_any_of(type, Type::point, Type::vector, Type::absolute))
                DSS_HILT_unhighlight_object(frame->constraint_objects[other]);
            UI_XFORM__remove_constraint(frame, other);
        }
        UI_XFORM__add_constraint(frame, Type::csys_object, object, 0);
        return true;
    }

    // The order of the tests matters: known types are sorted out first, and the last line tries an
    // edge handler. An object that matches nothing is accepted without a constraint.
    bool take() const {
        int type = 0, subtype = 0;
        RM_ask_entity_type_and_subtype(object, &type, &subtype);
        if (RM_is_curve_type(type) || (type == RM_solid && subtype == RM_edge)) return take_curve();
        if (is_any_of(type, RM_plane, RM_datum_plane)) return take_planar(Type::plane);
        if ((type == RM_solid && subtype == RM_face) || GeomFunctionsFactory::GetFaceHandlerForTag(object))
            return take_planar(Type::planar_face);
        if (type == RM_csys) return take_csys();
        if (type == RM_point) return take_point();
        if (is_any_of(type, RM_drafting_symbol, RM_dimension, RM_motion_joint, RM_motion_marker, RM_tolerance_feature,
                      RM_tabular_note, RM_product_definition))
            return take_in_place_of_all();
        return !GeomFunctionsFactory::GetEdgeHandlerForTag(object) || take_curve();
    }
};

}  // namespace

bool UI_XFORM__process_selection(UI_XFORM_frame_s* frame, QDUI_selection_s*, SEL_selected_object_s* selected,
                                 int index) {
    trace("UI_XFORM__process_selection\n");
    if (!is_slot(index)) return false;
    // The old pick goes first so that it can't count against the new one in the checks. If the new
    // pick is refused, the slot stays empty and the state is not evaluated again.
    UI_XFORM__remove_constraint(frame, index);
    if (!Pick{frame, *selected, index}.take()) return false;

    // Remembered now because creation_state is overwritten below.
    const bool had_xform = frame->creation_state == State::created;
    if (had_xform) UI_XFORM__delete_xform(frame);
    frame->creation_state = UI_XFORM__evaluate_block_constraints(frame);
    // Complete constraints lead to a new xform. If they are incomplete and an earlier xform was
    // deleted, the callback is invoked instead.
    if (frame->creation_state == State::complete)
        UI_XFORM__construct_xform_elem(frame);
    else if (had_xform)
        UI_XFORM__invoke_csys_callback(frame);
    return true;
}
