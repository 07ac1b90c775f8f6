/*
 * Makes transforms, coordinate systems and planes for journals. Most creators pack their inputs
 * into the parameters of a method and pass these to SO_create with the update option. The fixed
 * ones work out a value at once and go through SO_create_fixed, which takes no option. Numbers
 * from the caller are tested first, and a degenerate value makes nothing. Templates cover the
 * regular cases, and constant tables bind the journal's names to all of them.
 */
#include "scriptrec/xforms.h"

#include "occtree/original.h"
#include "spacework/csystem.h"
#include "spacework/xform_methods.h"
#include "viewkit/map.h"
#include "viewkit/view.h"

namespace OrvaneOpen {

using QDS::Math::Matrix3, QDS::Math::Point3, QDS::Math::Transform, QDS::Math::Vector3;
using Option = SO_update_option_t;
using Angles = const std::vector<tag_t>&;

// For methods whose fields are the inputs in their order, and then the scale if they have one.
template <class Method, class... Inputs> static int create(tag_t part, Inputs... inputs, Option option, tag_t* made) {
    return SO_create(part, Method{inputs...}, option, made);
}
template <class Method, class... Inputs>
static int create_scaled(tag_t part, Inputs... inputs, Option option, double scale, tag_t* made) {
    // Journals give the option before the scale, but the scale is the last field of the structure.
    return SO_create(part, Method{inputs..., scale}, option, made);
}
// The inputs stand before other parameters, where a pack can't be deduced, so each table entry has
// to spell out their types.
template <class Method, class... Inputs>
static constexpr int (*creator)(tag_t, Inputs..., Option, tag_t*) = create<Method, Inputs...>;
template <class Method, class... Inputs>
static constexpr int (*scaled)(tag_t, Inputs..., Option, double, tag_t*) = create_scaled<Method, Inputs...>;

// ---- Transforms ----
static int create_from_object(tag_t part, tag_t object, Option option, tag_t* made) {
    return SO_create(part, XFORM_at_object(object), option, made);
}
static int create_fixed(tag_t part, const Transform& value, tag_t* made) {
    *made = NULL_TAG;
    // An unsound value is refused before anything is made, and the caller's tag stays null.
    return value.is_sound() ? SO_create_fixed(part, value, made) : SO_degenerate;
}
static int create_transform(tag_t part, Point3 origin, Vector3 x, Vector3 y, Option, double scale, tag_t* made) {
    // With X (1,0,0) and Y (2,0,0), for example, the third axis remains zero and create_fixed
    // answers SO_degenerate.
    Matrix3 axes{x, y, {}};  // stays unsound where they span no plane
    MTX3_init(axes, x, y);
    return create_fixed(part, {origin, axes, scale}, made);
}
static int create_from_view(tag_t part, Option, double scale, tag_t* made) {
    // Takes the origin and axes of the work view's space as they are now, but the scale from the
    // caller.
    const Transform space = MAP_ask_view_space(DSS_VIEW_ask_work_view());
    return create_fixed(part, {space.origin, space.axes, scale}, made);
}
static int create_onto_sheet(tag_t part, tag_t view, Option, tag_t* made) {
    *made = NULL_TAG;
    if (!TAG_ask<VIEW_view>(view)) return SO_wrong_parent;
    const Transform on_sheet{DSS_VIEW_ask(view).place, {}, DSS_VIEW_ask(view).scale};
    // The inverse applies first and takes the model into the view's own space; on_sheet then
    // scales that and puts it in its place on the sheet.
    return create_fixed(part, on_sheet(MAP_ask_view_space(view).inverse()), made);
}

template <class Method>
static int create_with_z(tag_t part, tag_t origin, tag_t other, tag_t z, Option option, double scale, tag_t* made) {
    // Journals name the other axis before Z, while these structures want Z right after the origin.
    // The two change places here, which is why the plain template won't do.
    return SO_create(part, Method{origin, z, other, scale}, option, made);
}
template <bool axis_is_y>
static int create_on_plane(tag_t part, tag_t plane, tag_t axis, tag_t point, bool flip, Option option, double scale,
                           tag_t* made) {
    // One structure serves both operations, and the template argument tells it whether the given
    // axis is Y or X.
    return SO_create(part, XformPlaneAxisPointParms{plane, axis, point, axis_is_y, flip, scale}, option, made);
}
static int create_from_x_point(tag_t part, tag_t point, tag_t z, Option option, tag_t* made) {
    // The point comes first in the journal's call, but second in the structure.
    return SO_create(part, XFORM_zaxis_xpoint_parms{z, point}, option, made);
}

static int create_relative(tag_t part, tag_t csys, Point3 origin, Matrix3 axes, Option option, double scale,
                           tag_t* made) {
    const Transform relative{origin, axes, scale};
    *made = NULL_TAG;
    // Only the offset is tested. The coordinate system goes in as a tag, so the method can refer
    // to it.
    return relative.is_sound() ? SO_create(part, XFORM_dynamic_offset_parms{csys, relative}, option, made)
                               : SO_degenerate;
}
static std::array<tag_t, 3> first_three(std::vector<tag_t> angles) {
    // Makes exactly three of any list: one angle is followed by two zero tags, and a fourth is
    // dropped. The list is a copy, so the caller's own keeps its length.
    angles.resize(3);
    return {angles[0], angles[1], angles[2]};
}
static int create_offset(tag_t part, tag_t csys, tag_t from, tag_t to, Angles angles, int rotation, Option option,
                         double scale, tag_t* made) {
    return SO_create(part, XFORM_offset_xform_parms{csys, from, to, first_three(angles), rotation, scale}, option,
                     made);
}
static int create_by_angles(tag_t part, tag_t csys, tag_t origin, int sequence, Angles angles, Option option,
                            double scale, tag_t* made) {
    return SO_create(part, XformEulerTaitBryanAnglesParms{csys, origin, sequence, first_three(angles), scale}, option,
                     made);
}

static int create_across_curve(tag_t part, tag_t point, tag_t help_point, tag_t curve, Option option, tag_t* made) {
    return SO_create(part, XFORM_across_curve(point, help_point, curve), option, made);
}
static int create_of_occurrence(tag_t part, tag_t object, Option option, bool fixed, tag_t* source, tag_t* made) {
    // Filled in before the creation, so the caller learns the source even if that fails.
    if (source) *source = OCC_ask_original(object);
    const int error = SO_create(part, XFORM_ask_assy_ctxt(part, object), option, made);
    // A transform that is to stay as it is gets made by the same method, and then loses its
    // parameters.
    if (fixed) SO_delete_parms(*made);
    return error;
}

#define OPERATION(name, ...) \
    { "OrvaneOpen.XformCollection." #name, __VA_ARGS__ }
// The entries fill the fields of the class by position, so their order must be that of the header.
// CreateFromOriginXZ and CreateFromOriginYZ have the same type, for instance: swapped entries
// would compile, and each field would run the other's method.
const XformCollectionClass XformCollection{
    OPERATION(CreateTransform, create_transform),
    OPERATION(CreateFromCurrentView, create_from_view),
    OPERATION(CreateViewTransform, create_onto_sheet),
    OPERATION(CreateAbsolute, scaled<XFORM_from_absolute_parms>),
    OPERATION(CreateFromObject, create_from_object),
    OPERATION(CreateThroughPoints, scaled<XFORM_three_points_parms, tag_t, tag_t, tag_t>),
    OPERATION(CreateFromThreePlanes, scaled<XFORM_three_planes_parms, tag_t, tag_t, tag_t>),
    OPERATION(CreatePQR, scaled<XformPQRParms, tag_t, tag_t, tag_t, int>),
    OPERATION(CreateFromDirections, scaled<XFORM_two_dirs_parms, tag_t, tag_t>),
    OPERATION(CreateFromPlaneAndDirection, scaled<XFORM_plane_axis_parms, tag_t, tag_t>),
    OPERATION(CreateFromOriginXY, scaled<XFORM_point_xy_dirs_parms, tag_t, tag_t, tag_t>),
    OPERATION(CreateFromOriginXZ, create_with_z<XFORM_point_zx_dirs_parms>),
    OPERATION(CreateFromOriginYZ, create_with_z<XFORM_point_zy_dirs_parms>),
    OPERATION(CreateOnPlaneWithX, create_on_plane<false>),
    OPERATION(CreateOnPlaneWithY, create_on_plane<true>),
    OPERATION(CreateFromXPointAndZ, create_from_x_point),
    OPERATION(CreatePerpendicularToCurve, create_across_curve),
    OPERATION(CreateRelative, create_relative),
    OPERATION(CreateOffset, create_offset),
    OPERATION(CreateByAngles, create_by_angles),
    OPERATION(CreateOccurrenceTransform, create_of_occurrence),
    OPERATION(CreateExtracted, creator<XFORM_extract_parms, tag_t, tag_t>)};
#undef OPERATION

// Changes one field in a copy of the whole value and writes that back only if it is still sound.
// After an error the transform is as it was.
template <class Field, Field Transform::*field> static int set(tag_t tag, Field given) {
    auto* xform = TAG_ask<SO_xform>(tag);
    // A smart transform has its value from its method, so only one without a method may be set by
    // hand.
    if (!xform || SO_is_so(tag)) return SO_wrong_parent;
    Transform value = xform->GetValue();
    value.*field = given;
    if (!value.is_sound()) return SO_degenerate;
    xform->SetValue(value);
    return 0;
}
const XformClass Xform{{"OrvaneOpen.Xform.SetOrigin", set<Point3, &Transform::origin>},
                       {"OrvaneOpen.Xform.SetOrientation", set<Matrix3, &Transform::axes>}};

// ---- Coordinate systems ----
template <int subtype> static int create_csys(tag_t part, tag_t xform, Option option, tag_t* made) {
    return SO_create(part, CSYSTEM_xform_parms{xform, subtype}, option, made);
}
static int create_fixed_csys(tag_t part, Point3 origin, Matrix3 axes, bool internal, tag_t* made) {
    *made = NULL_TAG;
    // Tests the origin and axes as a transform, with the scale left at its default, before
    // anything is made.
    if (!Transform{origin, axes}.is_sound()) return SO_degenerate;
    const int error = SO_create_fixed(part, CSYSTEM_value_s{origin, axes}, made);
    // What is made here starts out internal, so the caller's flag is applied in both cases.
    SO_set_internal(*made, internal);
    return error;
}
const CoordinateSystemCollectionClass CoordinateSystemCollection{
    {"OrvaneOpen.CoordinateSystemCollection.CreateCartesian", create_csys<RM_cartesian>},
    {"OrvaneOpen.CoordinateSystemCollection.CreateCylindrical", create_csys<RM_cylindrical>},
    {"OrvaneOpen.CoordinateSystemCollection.CreateSpherical", create_csys<RM_spherical>},
    {"OrvaneOpen.CoordinateSystemCollection.CreateFixed", create_fixed_csys}};

// ---- Planes ----
static int create_plane(tag_t part, Point3 origin, Vector3 normal, Option, tag_t* made) {
    *made = NULL_TAG;
    // Unitizing changes the normal in place before the plane is made: (0,0,2) goes in as (0,0,1),
    // while (0,0,0) has no direction and is refused.
    return VEC3_unitize(normal) ? SO_create_fixed(part, PLANE_value_s{origin, normal}, made) : SO_degenerate;
}
static int set_coincident(tag_t plane, tag_t planar, bool flip, Option option) {
    tag_t definition;
    // The new definition is itself a plane, made in the same part as the one it is to redefine.
    int error = SO_create(PART_ask_part_of_object(plane), PLANE_coincident_parms{planar, flip}, option, &definition);
    // Redefines only if that could be made. If the redefinition fails, the helper is deleted again
    // so that it doesn't stay in the part; the caller gets the error either way.
    if (!error && (error = SO_redefine(plane, definition))) OM_delete_object(TAG_ask_pointer_of_tag(definition));
    return error;
}
const PlaneCollectionClass PlaneCollection{{"OrvaneOpen.PlaneCollection.CreatePlane", create_plane}};
const IPlaneClass IPlane{{"OrvaneOpen.IPlane.SetCoincident", set_coincident}};

}  // namespace OrvaneOpen
