// Transforms that follow the model. Of two directions the first holds exactly, and the second only tells the side.
// Directions may be datum axes; planes may be datum planes and flat faces. Angles are scalars in degrees.
#pragma once
#include <array>

#include "spacework/point_methods.h"
#include "spacework/so_method.h"

// Axes 0, 1 and 2 are X, Y and Z. Throws SO_degenerate for directions that span no plane.
QDS::Math::Matrix3 XFORM_make_axes(int first_axis, const QDS::Math::Vector3& first, int second_axis,
                                   const QDS::Math::Vector3& second);
DIRR_value_s XFORM_ask_line_of(tag_t direction);  // or of an axis, or of a datum axis

// ---- From points ----
// The origin, a point on X, and one on the side of Y.
struct XFORM_three_points_parms {
    tag_t point0, point1, point2;
    double scale = 1;
    QDS::Math::Transform compute() const;
    void fields(auto& archive) { archive(point0, point1, point2, scale); }
};
// P is the origin, Q lies on one axis and R on the side of another: XY, XZ, YX, YZ, ZX or ZY for an order of 0 to 5.
struct XformPQRParms {
    tag_t p, q, r;
    int axis_order = 0;
    double scale = 1;
    QDS::Math::Transform compute() const;
    void fields(auto& archive) { archive(p, q, r, axis_order, scale); }
};

// ---- From directions ----
// X and Y. The origin is where the first one's line comes nearest to the other's.
struct XFORM_two_dirs_parms {
    tag_t direction0, direction1;
    double scale = 1;
    QDS::Math::Transform compute() const;
    void fields(auto& archive) { archive(direction0, direction1, scale); }
};
template <int first_axis, int second_axis> struct XFORM_point_two_dirs_parms {
    tag_t point, first, second;
    double scale = 1;
    QDS::Math::Transform compute() const {
        return {
            ES_ask_coordinates_of_point(point),
            XFORM_make_axes(first_axis, XFORM_ask_line_of(first).vector, second_axis, XFORM_ask_line_of(second).vector),
            scale};
    }
    void fields(auto& archive) { archive(point, first, second, scale); }
};
using XFORM_point_xy_dirs_parms = XFORM_point_two_dirs_parms<0, 1>;
using XFORM_point_zx_dirs_parms = XFORM_point_two_dirs_parms<2, 0>;
using XFORM_point_zy_dirs_parms = XFORM_point_two_dirs_parms<2, 1>;
// The origin is the foot of the point on the direction's line.
struct XFORM_zaxis_xpoint_parms {
    tag_t z_axis, x_point;
    QDS::Math::Transform compute() const;
    void fields(auto& archive) { archive(z_axis, x_point); }
};

// ---- From planes ----
// X is the normal, Y the direction as it falls on the plane, and the origin where its line goes through.
struct XFORM_plane_axis_parms {
    tag_t plane0, direction0;
    double scale = 1;
    QDS::Math::Transform compute() const;
    void fields(auto& archive) { archive(plane0, direction0, scale); }
};
// Z is the normal; the axis and the point, as they fall on the plane, are X (or Y) and the origin.
struct XformPlaneAxisPointParms {
    tag_t plane, axis, point;
    bool axis_is_y = false, flip = false;
    double scale = 1;
    QDS::Math::Transform compute() const;
    void fields(auto& archive) { archive(plane, axis, point, axis_is_y, flip, scale); }
};
// X and Y are the normals of the first two.
struct XFORM_three_planes_parms {
    tag_t plane0, plane1, plane2;
    double scale = 1;
    QDS::Math::Transform compute() const;
    void fields(auto& archive) { archive(plane0, plane1, plane2, scale); }
};

// ---- From one object ----
// The origin is the foot of the point on the curve, Z the tangent there, and X points to the point. The help point
// chooses between feet.
struct XFORM_pt_perp_curve_parms {
    tag_t point, help_point, curve;
    // Where the point lies on the curve: from the side of that to X. Without it, X looks along the part's axes.
    std::optional<double> turn{};
    std::optional<bool> into_wall{};  // of a rim: POINT_leads_into_wall
    QDS::Math::Transform compute() const;
    void fields(auto& archive) { archive(point, help_point, curve, turn, into_wall); }
};
XFORM_pt_perp_curve_parms XFORM_across_curve(tag_t point, tag_t help_point, tag_t curve);  // it will turn with that
// A coordinate system's own; or at the centre of a conic, a flat spline or a flat face, with Z as the normal.
struct XFORM_from_object_parms {
    tag_t object;
    std::optional<double>
        turn{};  // on a flat face, from its own x axis to X. Without it, X looks along the part's axes
    std::optional<bool> into_wall{};  // of a rim, which has its axes as it had them then
    POINT_count_t count{};
    QDS::Math::Transform compute() const;
    void fields(auto& archive) { archive(object, turn, into_wall, count); }
};
XFORM_from_object_parms XFORM_at_object(tag_t object);  // it will turn with the object
struct XFORM_from_absolute_parms {
    double scale = 1;
    QDS::Math::Transform compute() const { return {.scale = scale}; }
    void fields(auto& archive) { archive(scale); }
};

// ---- From a coordinate system ----
struct XFORM_dynamic_offset_parms {
    tag_t m_csys;
    QDS::Math::Transform relative{};
    QDS::Math::Transform compute() const;
    void fields(auto& archive) { archive(m_csys, relative); }
};

enum XFORM_rotation_option_e { XFORM_translate_first = 0, XFORM_rotate_first = 1 };  // along which axes an offset goes
// Turned about its X, then about its new Y, then about its new Z. A missing angle is 0.
struct XFORM_offset_xform_parms {
    tag_t csys;
    tag_t point0;  // where the offset was measured from, if anywhere; it is only kept
    tag_t point1;  // the new origin, or an offset in the axes of the coordinate system, or null
    std::array<tag_t, 3> rotational_offsets{};
    int rotation_option = XFORM_translate_first;
    double scale = 1;
    QDS::Math::Transform compute() const;
    void fields(auto& archive) { archive(csys, point0, point1, rotational_offsets, rotation_option, scale); }
};

// The axes about which the three angles turn, each about the axis as the former ones have left it.
inline constexpr const char* XFORM_euler_sequences[] = {"ZXZ", "ZYZ", "XYX", "XZX", "YXY", "YZY",
                                                        "XYZ", "XZY", "YXZ", "YZX", "ZXY", "ZYX"};
struct XformEulerTaitBryanAnglesParms {
    tag_t csys, origin;
    int sequence = 0;
    std::array<tag_t, 3> angles{};
    double scale = 1;
    QDS::Math::Transform compute() const;
    void fields(auto& archive) { archive(csys, origin, sequence, angles, scale); }
};

// ---- Between parts ----
// From the space of one component's part to that of another's. Null stands for their assembly.
struct XFORM_assy_ctxt_parms {
    tag_t from, to;
    QDS::Math::Transform compute() const;
    void fields(auto& archive) { archive(from, to); }
};
// The method that takes an object of the displayed assembly, or its prototype, into the part.
XFORM_assy_ctxt_parms XFORM_ask_assy_ctxt(tag_t part, tag_t object);
struct XFORM_extract_parms {
    tag_t xform, context;
    QDS::Math::Transform compute() const;
    void fields(auto& archive) { archive(xform, context); }
};
// The object that an extracted from-object transform was made from, as it stands in the assembly. Null when the
// transform is of another kind, or the object is not loaded.
tag_t XFORM_ask_occ_in_assembly(tag_t xform);

// A curve of another part, or the plane of something flat there, as the transform brings it into this one.
struct XFORM_placed_copy_parms {
    tag_t original, context;
    QDS::Zelt::Shape compute() const;
    void fields(auto& archive) { archive(original, context); }
};

// ---- Of other applications, which compute it themselves and leave only what the user picked ----
struct XFORM_generic_parms {
    int base_method = 0;  // in their numbering
    std::vector<tag_t> objects{};
    std::vector<int> senses{};
    QDS::Math::Transform value{};
    QDS::Math::Transform compute() const { return value; }
    void fields(auto& archive) { archive(base_method, objects, senses, value); }
};
