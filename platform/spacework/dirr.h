// Directions and axes that follow the model. Members that aren't explained are the tags of objects of that kind; `flip`
// turns the result round.
#pragma once
#include "spacework/face_span.h"
#include "spacework/point_methods.h"
#include "spacework/so_method.h"

enum DIRR_curve_option_e { DIRR_tangent, DIRR_normal, DIRR_binormal };  // the normal points to the centre of curvature
constexpr DIRR_curve_option_e last_of(DIRR_curve_option_e) { return DIRR_binormal; }

// ---- From points ----
struct DIRR_two_points_parms {
    tag_t start_point, end_point;
    DIRR_value_s compute() const;
    void fields(auto& archive) { archive(start_point, end_point); }
};
struct DIRR_two_loc_parms {  // between objects of another application that stand for a place
    tag_t first, second;
    bool flip;
    DIRR_value_s compute() const;
    void fields(auto& archive) { archive(first, second, flip); }
};

// ---- From curves and edges ----
struct DIRR_line_parms {  // from its start to its end; also of a datum axis, or of a spline that is straight
    tag_t line;
    bool flip;
    DIRR_value_s compute() const;
    void fields(auto& archive) { archive(line, flip); }
};
struct DIRR_axis_of_conic_parms {
    DIRR_axis_of_conic_parms() = default;
    DIRR_axis_of_conic_parms(tag_t of, bool opposite)
        : conic(of), flip(opposite), into_wall(POINT_leads_into_wall(of)) {}

    tag_t conic = NULL_TAG;
    bool flip = false;
    std::optional<bool> into_wall{};
    DIRR_value_s compute() const;
    void fields(auto& archive) { archive(conic, flip, into_wall); }
};
struct DIRR_on_curve_parms {
    tag_t curve;
    tag_t t;  // a scalar: the share of its length, from 0 to 1
    DIRR_curve_option_e option;
    bool flip;
    DIRR_value_s compute() const;
    void fields(auto& archive) { archive(curve, t, option, flip); }
};
struct DIRR_on_curve_at_point_parms {  // where it comes nearest to the point
    DIRR_on_curve_at_point_parms() = default;
    DIRR_on_curve_at_point_parms(tag_t on, tag_t at, DIRR_curve_option_e which, bool opposite)
        : curve(on), point(at), option(which), flip(opposite), into_wall(POINT_leads_into_wall(on)) {}

    tag_t curve = NULL_TAG, point = NULL_TAG;
    DIRR_curve_option_e option = DIRR_tangent;
    bool flip = false;
    std::optional<bool> into_wall{};
    DIRR_value_s compute() const;
    void fields(auto& archive) { archive(curve, point, option, flip, into_wall); }
};

// ---- From faces. Normals point out of the body. ----
struct DIRR_plane_parms {  // the normal of a flat face or a datum plane
    tag_t plane;
    bool flip;
    DIRR_value_s compute() const;
    void fields(auto& archive) { archive(plane, flip); }
};
struct DIRR_axis_of_surface_parms {  // of a cylinder, a cone or a torus
    DIRR_axis_of_surface_parms() = default;
    DIRR_axis_of_surface_parms(tag_t of, bool opposite)
        : face(of), flip(opposite), against_first(POINT_ask_bore(of).is_turned()) {}

    tag_t face = NULL_TAG;
    bool flip = false;
    // Whether it ran against the first one on a linked face then: a supplier's next file may have it the other way.
    bool against_first = false;
    bool ask_present_flip() const;  // against the axis as it runs now
    DIRR_value_s compute() const;
    void fields(auto& archive) { archive(face, flip, against_first); }
};
struct DIRR_on_surf_parms {
    DIRR_on_surf_parms() = default;
    DIRR_on_surf_parms(tag_t on, tag_t at_u, tag_t at_v, bool is_flipped)
        : face(on), u(at_u), v(at_v), flip(is_flipped), span(POINT_ask_span(on)) {}

    tag_t face = NULL_TAG;
    tag_t u = NULL_TAG, v = NULL_TAG;  // scalars: shares of the span, from 0 to 1
    bool flip = false;
    POINT_span_t span{};
    DIRR_value_s compute() const;
    // The numbers that lead to the same place when it is put there now; to the nearest one if that is cut off.
    std::array<double, 2> ask_present_shares() const;
    void fields(auto& archive) { archive(face, u, v, flip, span); }
};
struct DIRR_nor_to_surf_pt_parms {  // where it comes nearest to the point
    tag_t face, point;
    bool flip;
    DIRR_value_s compute() const;
    void fields(auto& archive) { archive(face, point, flip); }
};
struct DirrNorToSurfCollectorPtParms {  // the same, of the nearest of its faces
    tag_t collector, point;
    bool flip;
    DIRR_value_s compute() const;
    void fields(auto& archive) { archive(collector, point, flip); }
};

// ---- From other things ----
struct DIRR_one_dir_parms {  // of an object of another application, such as a port
    tag_t object;
    int method;  // by which the vector constructor offers it
    bool flip;
    DIRR_value_s compute() const;
    void fields(auto& archive) { archive(object, method, flip); }
};
struct DirrExpVectorParms {
    tag_t expression;
    bool flip;
    DIRR_value_s compute() const;
    void fields(auto& archive) { archive(expression, flip); }
};
struct DIRR_extract_parms {  // a direction of another space, brought into this one
    tag_t dir, xform;
    DIRR_value_s compute() const;
    void fields(auto& archive) { archive(dir, xform); }
};

// ---- Axes ----
struct AXIS_point_dirr_parms {
    tag_t point, direction;
    AXIS_value_s compute() const;
    void fields(auto& archive) { archive(point, direction); }
};
struct AXIS_extract_parms {
    tag_t axis, xform;
    AXIS_value_s compute() const;
    void fields(auto& archive) { archive(axis, xform); }
};

// ---- Asking. The readers throw as those of so_values.h do. ----
inline bool DIRR_is_dirr(tag_t object) { return PART_ask_shown<SO_direction>(object); }
inline bool AXIS_is_axis(tag_t object) { return PART_ask_shown<SO_axis>(object); }
inline QDS::Math::Vector3 DIRR_ask_direction(tag_t direction) { return DIRR_ask_value(direction).vector; }
inline QDS::Math::Point3 DIRR_ask_point(tag_t direction) { return DIRR_ask_value(direction).origin; }
inline QDS::Math::Vector3 AXIS_ask_direction(tag_t axis) { return AXIS_ask_value(axis).direction; }
inline QDS::Math::Point3 AXIS_ask_point(tag_t axis) { return AXIS_ask_value(axis).point; }

QDS::Math::Vector3 DIRR_unitized(QDS::Math::Vector3 vector);  // throws SO_degenerate for one without a length
// The point is in the space of the collector's members. None when it has no face.
tag_t DirrGetClosestFaceFromFacesAtGivenPoint(tag_t collector, const QDS::Math::Point3& point);

void DIRR__set_point(tag_t direction, const QDS::Math::Point3& point);  // until its method computes it again
