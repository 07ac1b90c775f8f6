// From an existing coordinate system back to the method, the constraints and the formulas that made it.
#include "featurecore/datum_csys.h"
#include "modelstore/exp_text.h"
#include "occtree/occ.h"
#include "scriptrec/smart_object.h"
#include "spacework/csystem.h"
#include "spacework/offset_methods.h"
#include "spacework/point_methods.h"
#include "spacework/scalar_methods.h"
#include "spacework/xform_methods.h"
#include "src/csys/internal.h"

using namespace csys;
using QDS::Math::Point3;

// Reads the parameters behind an existing transform and fills the frame from them, so that editing
// starts with the method, picks and formulas it was made with. UI_XFORM__set_from_parms empties
// the slots and calls load, where Loader goes through a list of parameter classes; the overload
// for the class found fills the slots and answers the method. A lost parent is raised as an error,
// caught in UI_XFORM__set_from_parms and returned as a code, and what was loaded up to then is
// kept. If no slot was filled, fall_back steps in unless a parent was missing.
static constexpr char edit_source[] = "ui_xform_edit";
static constexpr char lost_parent[] = "Error loading csys parent for edit";
static constexpr int edge_without_body = 671646;

static int check_parent(tag_t parent) {
    const auto* entity = PART_ask_shown<QDS::RM_entity>(parent);
    if (!parent) return SO_parent_out_of_date;
    // A solid or edge counts as present only if it still has a shape.
    if (RM_ask_entity_type(parent) == RM_solid) return entity && entity->GetShape() ? 0 : SO_parent_missing;
    const bool has_feature = entity && entity->GetFeature();
    // Being out of date rules out only an object without a feature; a sleeping one is missing in
    // either case.
    return RM_ask_sleep_state(parent) || (!has_feature && SO_is_out_of_date(parent)) ? SO_parent_missing : 0;
}
static void raise_if(int error, const char* text = lost_parent) {
    if (error) ERROR_raise(error, edit_source, __LINE__, text);
}
static tag_t checked(tag_t parent) {
    // Used inside the call to put, so a bad parent raises before its slot is touched.
    raise_if(check_parent(parent));
    return parent;
}

static std::string ask_formula(tag_t scalar) {
    // The right side of an expression is kept as text, so a formula comes back as typed. A scalar
    // without one gives its number, and no scalar gives 0.
    const auto* expression = TAG_ask<QDS::EXP_generic>(SCALAR_ask_exp(scalar));
    return expression ? EXP_GetRhsString(expression) : EXP_format_value(scalar ? SCALAR_ask_double(scalar) : 0);
}

namespace {

// Each `load` fills the slots and answers the method.
struct Loader {
    Frame* const frame;
    // A reference, so what a load writes here stays in the frame even if it raises afterwards.
    // Several loads set the method early for this reason, since their answer would be lost.
    UI_XFORM_options_s& options = frame->options;

    tag_t swapped(tag_t object) const {
        // Where the option asks for it, the output of an extract replaces the object, if there is
        // one.
        const tag_t output = options.swap_extract_references ? DE_ask_output_in_module(object) : NULL_TAG;
        return output ? output : object;
    }
    void put(int slot, Type type, tag_t object) const { UI_XFORM__add_constraint(frame, type, swapped(object), slot); }
    void put_points(tag_t first, tag_t second, tag_t third) const {
        put(0, Type::point, first);
        put(1, Type::point, second);
        put(2, Type::point, third);
    }
    void put_plane(int slot, tag_t planar, bool flip) const {
        const tag_t plane = UI_XFORM__make_plane(frame, swapped(planar), flip);
        // Compared with the plane as it was given, so both a swap and a newly made plane clear the
        // option.
        if (plane != planar) options.intermediate_parent = false;
        put(slot, Type::plane, plane);
    }
    Method in_blocks_only(Method method, bool is_involved = true) const {
        // Outside block mode such a case becomes a constructed coordinate system, unless the
        // caller says it is a simple one.
        return is_involved && !frame->block_mode ? UI_XFORM_METHOD_Constructed : method;
    }

    // ---- Points and directions ----
    template <int first, int second> Method load(const XFORM_point_two_dirs_parms<first, second>& parms) const {
        put(0, Type::point, parms.point);
        put(1, Type::vector, parms.first);
        put(2, Type::vector, parms.second);
        // The numbers are axes, 0 for X. X in first place means X and Y; otherwise the second
        // tells whether X or Y goes with Z.
        return first == 0    ? UI_XFORM_METHOD_XYOrigin
               : second == 0 ? UI_XFORM_METHOD_ZXOrigin
                             : UI_XFORM_METHOD_ZYOrigin;
    }
    Method load(const XFORM_two_dirs_parms& parms) const {
        put(0, Type::vector, parms.direction0);
        put(1, Type::vector, parms.direction1);
        return UI_XFORM_METHOD_XY;
    }
    Method load(const XFORM_three_points_parms& parms) const {
        put_points(parms.point0, parms.point1, parms.point2);
        return UI_XFORM_METHOD_OriginXY;
    }
    Method load(const XformPQRParms& parms) const {
        put_points(parms.p, parms.q, parms.r);
        // Undoes the packing in three_points: 5 gives axis 2 for q, and the remainder 1 sets r.
        // The clamp keeps the index within the array whatever number was stored.
        frame->pqr_q_axis = std::clamp(parms.axis_order / 2, 0, 2);
        frame->pqr_r_axis[frame->pqr_q_axis] = parms.axis_order % 2 != 0;
        // With one of the points gone, the method stays PQR even outside block mode.
        return in_blocks_only(UI_XFORM_METHOD_PQR, parms.p && parms.q && parms.r);
    }
    Method load(const XFORM_zaxis_xpoint_parms& parms) const {
        put(0, Type::vector, parms.z_axis);
        put(1, Type::point, parms.x_point);
        return UI_XFORM_METHOD_ZX;
    }

    // ---- Planes ----
    Method load(const XFORM_three_planes_parms& parms) const {
        const tag_t planes[] = {parms.plane0, parms.plane1, parms.plane2};
        options.method = UI_XFORM_METHOD_ThreePlanes;  // also with a plane that is lost
        // The loop goes on past a lost plane, so the others still get their slots. The error is
        // raised only afterwards, with the code of the last one lost.
        int error = 0;
        for (int slot = 0; slot < UI_XFORM_NUM_SLOTS; ++slot)
            if (const int lost = check_parent(planes[slot]))
                error = lost;
            else
                put_plane(slot, planes[slot], false);
        raise_if(error);
        return options.method;
    }
    Method load(const XformPlaneAxisPointParms& parms) const {
        options.method = parms.axis_is_y ? UI_XFORM_METHOD_PlaneYaxisPoint : UI_XFORM_METHOD_PlaneXPoint;
        // Axis and point are stored ahead of the check of the plane, so they survive if the plane
        // is lost and only that has to be picked again.
        put(1, Type::vector, parms.axis);
        put(2, Type::point, parms.point);
        frame->plane_flipped = parms.flip;
        raise_if(check_parent(parms.plane), "Error loading csys parent plane for edit");
        put_plane(0, parms.plane, parms.flip);
        if (RM_ask_entity_type(parms.plane) != RM_plane) frame->plane_flipped = false;  // the new plane has it
        return options.method;
    }
    Method load(const XFORM_plane_axis_parms& parms) const {
        options.method = UI_XFORM_METHOD_PlaneVector;
        // A plane that is lost raises here, when no slot is filled yet but the method is set.
        // Anything that is neither a plane nor a datum plane is taken as a face.
        const bool is_plane = is_any_of(RM_ask_entity_type(checked(parms.plane0)), RM_plane, RM_datum_plane);
        put(0, is_plane ? Type::plane : Type::planar_face, parms.plane0);
        put(1, Type::vector, parms.direction0);
        return options.method;
    }

    // ---- One object ----
    Method load(const XFORM_pt_perp_curve_parms& parms) const {
        // An edge whose body is lost gets a code of its own; other bad curves raise the usual one
        // in the next line.
        if (RM_ask_entity_type(parms.curve) == RM_solid && check_parent(parms.curve)) raise_if(edge_without_body);
        // An object that is no curve leaves slot 0 empty, while the point still goes into slot 1.
        if (const Type type = ask_curve_type(checked(parms.curve)); type != Type::none) put(0, type, parms.curve);
        put(1, Type::point, parms.point);
        if (parms.help_point)
            frame->pick_position = ask_way_to_seen(parms.help_point)(ES_ask_coordinates_of_point(parms.help_point));
        return UI_XFORM_METHOD_PointCurve;
    }
    Method load_object(tag_t object) const {
        options.method = UI_XFORM_METHOD_CSYS;
        put(0, Type::csys_object, checked(object));
        return options.method;
    }
    Method load(const XFORM_from_object_parms& parms) const { return load_object(parms.object); }
    // The object is looked up from the transform itself, as the parameters only say that it is an
    // extract.
    Method load(const XFORM_extract_parms&) const { return load_object(XFORM_ask_occ_in_assembly(frame->xform)); }
    Method load(const XFORM_from_absolute_parms&) const {
        put(0, Type::absolute, NULL_TAG);
        return UI_XFORM_METHOD_AbsoluteCSYS;
    }

    // ---- From a coordinate system ----
    tag_t load_reference(tag_t referred, Type type) const {
        tag_t parent = RetrieveParentCSYSTEMOfIntermediateCSYSTEM(referred);
        // Compared before the next line can swap the parent or replace it by null.
        if (parent == referred) options.intermediate_parent = false;
        // A sleeping parent becomes null. Its slot is filled all the same, so the type and the
        // count survive while the object has to be picked again.
        parent = RM_ask_sleep_state(parent) ? NULL_TAG : swapped(parent);
        set_reference(frame, parent);
        put(0, type, parent);
        return options.edit_reference_csys = parent;
    }
    void load_second_reference(tag_t point) const {
        put(1, Type::offset_point, point);
        // Read back from the slot, since put may have stored another object than the one given.
        frame->second_reference = frame->constraint_objects[1];
    }
    // False: there are none.
    bool load_angles(const std::array<tag_t, 3>& angles) const {
        options.angle_scalars = angles;
        for (int axis = 0; axis < 3; ++axis) {
            // Refers to the text in the frame: one statement stores the formula there and makes it
            // available for the field.
            const std::string& text = *ask_angle_texts(frame)[axis] = ask_formula(hold(frame, angles[axis]));
            if (frame->angle_fields[axis]) frame->angle_fields[axis]->SetText(text);
        }
        return angles != std::array<tag_t, 3>{};
    }
    void load_deltas(const Point3& values) const {
        options.delta_x = EXP_format_value(values.x);
        options.delta_y = EXP_format_value(values.y);
        options.delta_z = EXP_format_value(values.z);
    }
    void load_deltas(tag_t given) const {
        // Three scalars bring their formulas with them; the other two ways can only give plain
        // numbers.
        if (const auto offset = SO_ask_parms<OFFSET_three_scalars_parms>(given)) {
            options.delta_scalars = std::to_array(offset->scalars);
            for (int axis = 0; axis < 3; ++axis)
                *ask_delta_texts(frame)[axis] = ask_formula(hold(frame, options.delta_scalars[axis]));
        } else if (RM_ask_entity_type(given) == RM_offset) {
            load_deltas(Point3() + OFFSET_ask_vector(given));
        } else if (frame->reference_csys) {
            // Any other point is measured in the axes of the reference. With a reference at
            // (10,0,0) that is not turned, a point at (12,3,0) gives the offsets 2, 3 and 0.
            load_deltas(
                to_work_space(UI_XFORM__ask_seen_place(frame->reference_csys)).inverse()(ask_work_point(given)));
        }
        // Runs after each of the ways above, and without a reference shows the texts as they were.
        for (int axis = 0; axis < 3; ++axis)
            if (frame->delta_fields[axis]) frame->delta_fields[axis]->SetText(*ask_delta_texts(frame)[axis]);
    }

    Method load(const XFORM_dynamic_offset_parms& parms) const {
        frame->dynamic_reference = UI_XFORM_FROM_SELECTED;
        // The reference is loaded while the argument is worked out; outside block mode, one that
        // was found makes the method Constructed.
        return in_blocks_only(UI_XFORM_METHOD_Dynamic, load_reference(parms.m_csys, Type::dynamic_csys));
    }
    Method load(const XFORM_offset_xform_parms& parms) const {
        frame->offset_reference = UI_XFORM_FROM_SELECTED;
        if (const tag_t parent = load_reference(parms.csys, Type::reference_csys); SO_IsSoInternal(parent))
            frame->hidden_csys = copy_csys(parent);
        const int type = RM_ask_entity_type(parms.point1);
        const bool by_numbers =  // a point of the user's own stays one, even if it was typed
            type == RM_offset ||
            (SO_IsSoInternal(parms.point1) && SO_ask_parms<POINT_three_scalars_parms>(parms.point1));
        // A point picked by the user goes into slot 1 as an object, whereas typed numbers only
        // fill the offset fields.
        if (parms.point1 && !by_numbers) load_second_reference(parms.point1);
        // Past this line point1 exists and either point0 is absent or point1 is a plain point. In
        // the other cases offsets and angles are not read.
        if (!parms.point1 || (parms.point0 && type != RM_point)) return UI_XFORM_METHOD_OffsetCSYS;

        load_deltas(parms.point1);
        options.offset_rotation_option = parms.rotation_option;
        // Kept in a variable so that the angles are loaded in every case; as the right side of the
        // condition below they could be skipped.
        const bool has_angles = load_angles(parms.rotational_offsets);
        return in_blocks_only(UI_XFORM_METHOD_OffsetCSYS, has_angles || type == RM_offset);
    }
    Method load(const XformEulerTaitBryanAnglesParms& parms) const {
        frame->euler_reference = UI_XFORM_FROM_SELECTED;
        frame->euler_sequence = parms.sequence;
        load_reference(parms.csys, Type::reference_csys);
        load_second_reference(parms.origin);
        // Loads the angles as well as testing for them, so the call must stay even if the method
        // were fixed.
        return in_blocks_only(UI_XFORM_METHOD_EulerTaitBryanAngles, load_angles(parms.angles));
    }

    // ---- Of other applications ----
    static Type ask_generic_type(tag_t object) {
        const int type = RM_ask_entity_type(object), subtype = RM_ask_entity_subtype(object);
        if (type == RM_cae_geometry && subtype == RM_cae_face) return Type::planar_face;
        if ((type == RM_solid && subtype == RM_edge) || (type == RM_cae_geometry && subtype == RM_cae_edge))
            return !TAG_ask_tag_loaded(object)            ? Type::none
                   : ask_curve_type(object) == Type::line ? Type::line
                                                          : Type::curve;
        constexpr std::pair<int, Type> plain[] = {{RM_datum_plane, Type::plane}, {RM_point, Type::point},
                                                  {RM_direction, Type::vector},  {RM_csys, Type::reference_csys},
                                                  {RM_arc, Type::curve},         {RM_conic, Type::curve}};
        const auto* found = std::ranges::find(plain, type, &std::pair<int, Type>::first);
        // Objects outside the table get no type, which the caller takes as a sign to leave the
        // slot empty.
        return found == std::end(plain) ? Type::none : found->second;
    }
    Method load(const XFORM_generic_parms& parms) const {
        // Indexed by the stored base method, so the order is fixed: 4 means ZX, 7 means
        // PlaneVector. A number outside the table is logged and read as Inferred.
        constexpr Method methods[] = {
            UI_XFORM_METHOD_Inferred,   UI_XFORM_METHOD_OriginXY,     UI_XFORM_METHOD_XY,
            UI_XFORM_METHOD_XYOrigin,   UI_XFORM_METHOD_ZX,           UI_XFORM_METHOD_CSYS,
            UI_XFORM_METHOD_PointCurve, UI_XFORM_METHOD_PlaneVector,  UI_XFORM_METHOD_ThreePlanes,
            UI_XFORM_METHOD_OffsetCSYS, UI_XFORM_METHOD_AbsoluteCSYS, UI_XFORM_METHOD_CSYSView};
        const bool is_known = parms.base_method >= 0 && parms.base_method < std::ssize(methods);
        if (!is_known) ERROR_lprintf("%s: Unknown base method\n", edit_source);
        const Method method = is_known ? methods[parms.base_method] : UI_XFORM_METHOD_Inferred;
        for (int place = 0; place < std::min<int>(std::ssize(parms.objects), UI_XFORM_NUM_SLOTS); ++place) {
            // For a plane and a vector the first two objects change places, 0 to 1 and 1 to 0.
            // This puts the plane in slot 0, where validate_vector looks for it.
            const int slot = method == UI_XFORM_METHOD_PlaneVector && place < 2 ? 1 - place : place;
            if (const Type type = ask_generic_type(parms.objects[place]); type != Type::none)
                put(slot, type, parms.objects[place]);
            // The list of senses may be shorter than that of the objects; those beyond its end
            // count as false.
            frame->constraint_senses[slot] = place < std::ssize(parms.senses) && parms.senses[place];
        }
        return method;
    }

    // The classes are tried in the order given, and those that yield no parameters are passed
    // over. The method is assigned only when a load returns, so one that raises leaves the method
    // it set itself.
    template <class... Parms> void load_one_of() const {
        const auto load_if_it_is = [&](const auto& parms) {
            if (parms) options.method = load(*parms);
        };
        (load_if_it_is(SO_ask_parms<Parms>(frame->xform)), ...);
    }
};

}  // namespace

static void load(Frame* frame) {
    if (const SO_parms* parms = SO_parms::Of(frame->xform)) {
        trace("%s of %u\n", parms->om_class().name, frame->xform);
        for (const tag_t parent : SO_ask_parents(frame->xform)) trace("    parent %u\n", parent);
    }
    // Raised before a slot is filled. UI_XFORM__set_from_parms then finds no constraints and an
    // error other than a missing parent, and falls back to a dynamic coordinate system.
    if (SO_is_out_of_date(frame->xform)) raise_if(SO_parent_out_of_date);
    Loader{frame}
        .load_one_of<XFORM_point_xy_dirs_parms, XFORM_point_zx_dirs_parms, XFORM_point_zy_dirs_parms,
                     XFORM_two_dirs_parms, XFORM_three_points_parms, XformPQRParms, XFORM_offset_xform_parms,
                     XFORM_dynamic_offset_parms, XFORM_three_planes_parms, XformPlaneAxisPointParms,
                     XFORM_zaxis_xpoint_parms, XFORM_plane_axis_parms, XFORM_pt_perp_curve_parms,
                     XFORM_from_object_parms, XFORM_from_absolute_parms, XFORM_extract_parms, XFORM_generic_parms,
                     XformEulerTaitBryanAnglesParms>();
}

static void fall_back(Frame* frame) {
    UI_XFORM__add_constraint(frame, Type::dynamic_csys, NULL_TAG, 0);
    frame->dynamic_reference = UI_XFORM_FROM_ABSOLUTE;
    const bool has_dynamic = UI_XFORM__method_is_enabled(frame, UI_XFORM_METHOD_Dynamic);
    // Where the dialog does not offer the dynamic method, Inferred takes its place, though slot 0
    // keeps the dynamic type.
    frame->options.method = has_dynamic ? UI_XFORM_METHOD_Dynamic : UI_XFORM_METHOD_Inferred;
    frame->associative = false;
}

void UI_XFORM__get_xform_from_csys(UI_XFORM_frame_s* frame) {
    // Stored twice on purpose of the deletions: a transform equal to edited_xform is let go but
    // not put on the delete list.
    if (const tag_t xform = CSYSTEM_ask_xform(frame->csys)) frame->xform = frame->edited_xform = xform;
}

int UI_XFORM__set_from_parms(UI_XFORM_frame_s* frame) {
    // Reset directly and not through remove_constraint, which would delete a transform in the
    // created state.
    frame->num_constraints = 0;
    frame->constraint_types = {};
    frame->constraint_objects = {};
    frame->constraint_senses = {};
    UI_XFORM__get_xform_from_csys(frame);

    int error = 0;
    try {
        load(frame);
    } catch (const QDS::Error::Exception& failure) {
        error = frame->load_error = failure.GetCode();
        // These four codes mean that parents are lost or stale, and editing goes on with what was
        // loaded. Others are passed to ERROR_rethrow_severe.
        if (!is_any_of(error, SO_parent_missing, edge_without_body, SO_parent_out_of_date, SO_wrong_parent))
            ERROR_rethrow_severe(edit_source);
    }
    // With a missing parent the slots may stay empty, so the method that was read is kept and the
    // user can pick the parent anew.
    if (!frame->num_constraints && error != SO_parent_missing) fall_back(frame);
    if (frame->num_constraints == 1 && frame->constraint_types[0] == Type::absolute) frame->associative = false;
    if (const int row = UI_XFORM_ask_index_of_method(frame, frame->options.method); row >= 0) frame->menu_option = row;
    // Taken after the fallback, which may have changed the method.
    frame->start_method = frame->options.method;
    // Loaded and not created, so remove_constraint does not delete the transform when the first
    // pick is changed.
    frame->creation_state = State::loaded;
    return error;
}

void UI_XFORM__delete_parms(tag_t csys) {
    if (const tag_t xform = CSYSTEM_ask_xform(csys); SO_is_so(xform))
        ERROR_raise_if(OrvaneOpen::SmartObject.RemoveParameters.journalled(xform));
}
