// Points that follow the model. Members that aren't explained are the tags of objects of that kind. A curve may be an
// edge, too.
#pragma once
#include "spacework/face_span.h"
#include "spacework/round_count.h"
#include "spacework/so_method.h"

// ---- From numbers ----
struct POINT_three_scalars_parms {
    tag_t scalars[3];
    QDS::Math::Point3 compute() const;
    void fields(auto& archive) { archive(scalars); }
};
struct POINT_csys_3_scalars_parms {  // along the axes of a coordinate system
    tag_t scalars[3];
    tag_t csys;
    QDS::Math::Point3 compute() const;
    void fields(auto& archive) { archive(scalars, csys); }
};
struct PointExpPointParms {  // the value of an expression that is a point
    tag_t expression;
    QDS::Math::Point3 compute() const;
    void fields(auto& archive) { archive(expression); }
};

// ---- From other points ----
struct POINT_extract_parms {
    tag_t point;             // or a coordinate system, or an object of another application that stands for a place
    tag_t xform = NULL_TAG;  // into this part's space; may be none
    tag_t view = NULL_TAG;   // the member view of a drawing from which that leads onto the sheet
    QDS::Math::Point3 compute() const;
    void fields(auto& archive) { archive(point, xform, view); }
};
struct POINT_offset_parms {
    tag_t offset, point;
    QDS::Math::Point3 compute() const;
    void fields(auto& archive) { archive(offset, point); }
};
struct POINT_between_points_parms {
    tag_t point1, point2;
    tag_t fraction;  // a scalar: 0 at the first point, 1 at the second
    QDS::Math::Point3 compute() const;
    void fields(auto& archive) { archive(point1, point2, fraction); }
};
struct POINT_route_port_parms {
    tag_t port;
    tag_t distance;  // a scalar, along the port
    QDS::Math::Point3 compute() const;
    void fields(auto& archive) { archive(port, distance); }
};

// ---- On one curve or face ----
// Once other bores cut a bore's rim, or it is whole again, it may begin elsewhere and run the other way. What stands on
// it keeps how it ran before: whether its axis led into the wall...
std::optional<bool> POINT_leads_into_wall(tag_t curve);  // none where that borders no cylinder
// ...and how its angles counted on the cylinder.
using POINT_count_t = std::optional<POINT_count_s>;  // none on other curves: their own angles

POINT_count_t POINT_ask_count(tag_t conic);      // for a point that is put there now
POINT_count_t POINT_ask_own_count(tag_t conic);  // from the arc's own X

struct POINT_part_s {                   // a piece of a divided edge
    std::array<double, 2> ends{};       // by shares of the whole edge
    std::array<std::string, 2> cuts{};  // the faces there (rim_cuts.h)
    bool operator==(const POINT_part_s&) const = default;
    void fields(auto& archive) { archive(ends, cuts); }
};
using POINT_part_t = std::optional<POINT_part_s>;

// How a rim ran from its start to its end. On an open one, shares and lengths go on from the cut at which they began;
// once that has gone, from where it was. So they do on a piece of any other edge, with the cuts at both its ends.
struct POINT_course_s {
    POINT_count_t count{};            // from where it started
    std::optional<double> turn{};     // how far an open one went, in radians; none where it was whole
    std::optional<bool> into_wall{};  // POINT_leads_into_wall, where the cylinder isn't known
    std::string cut{};                // where places began to count on an open one (rim_cuts.h); empty if not known
    POINT_part_t part{};              // the piece that it was, if any
    bool operator==(const POINT_course_s&) const = default;
    void fields(auto& archive) { archive(count, into_wall, turn, cut, part); }
    void renumber(tag_t curve, const SO_parms::Replacement& in_place_of);  // for a copy, where features have others
};
// As it runs now; empty where that is no rim and no piece.
POINT_course_s POINT_ask_course(tag_t curve, bool from_end = false);
bool POINT_runs_as_now(tag_t curve, const POINT_course_s& course);
// As it runs now that its cut has moved, from where it will go on once that has gone. False where nothing changes.
bool POINT_follow_course(tag_t curve, POINT_course_s& course, bool from_end = false);
// The curve as it ran then. With another shape than it has now: one that it had, or is to have.
QDS::Zelt::Shape POINT_ask_path(tag_t curve, const POINT_course_s& course, QDS::Zelt::Shape shape = nullptr);
QDS::Zelt::Shape POINT_ask_path(tag_t curve, const std::optional<bool>& into_wall, const POINT_count_t& count = {},
                                const QDS::Zelt::Shape& shape = nullptr);
// What is known of a linked face, or of the cylinder beside a linked edge. Whoever makes links hands this over.
using POINT_ask_bore_t = POINT_bore_s (*)(const QDS::RM_entity& piece);
bool POINT_hand_over_bores(POINT_ask_bore_t ask);
POINT_bore_s POINT_ask_bore(tag_t piece);

enum POINT_location_e {
    POINT_by_parameter,  // from 0 to 1
    POINT_by_percent_of_parameter,
    POINT_by_arc_length,
    POINT_by_percent_of_length
};
constexpr POINT_location_e last_of(POINT_location_e) { return POINT_by_percent_of_length; }

struct POINT_on_curve_parms {
    POINT_on_curve_parms() = default;
    POINT_on_curve_parms(tag_t on, tag_t at, POINT_location_e in_terms_of = POINT_by_parameter, bool backwards = false,
                         tag_t from = NULL_TAG)
        : curve(on),
          scalar(at),
          location(in_terms_of),
          reverse(backwards),
          reference(from),
          course(POINT_ask_course(on, backwards)) {}

    tag_t curve = NULL_TAG;
    tag_t scalar = NULL_TAG;  // says where, in the terms of the location
    POINT_location_e location = POINT_by_parameter;
    bool reverse = false;        // it counts backwards from the curve's end
    tag_t reference = NULL_TAG;  // a point from which it counts instead
    POINT_course_s course{};
    QDS::Math::Point3 compute() const;
    // What the scalar would have to be with POINT_by_parameter (from the start), or with another location, when the
    // point is put there now.
    double GetAlternateScalarValue(int other_location) const;
    // Then its own scalar leads there, too.
    bool CountsAsNow() const { return POINT_runs_as_now(curve, course); }
    bool follow(const POINT_on_curve_parms& known) { return POINT_follow_course(known.curve, course, reverse); }
    void renumber(const SO_parms::Replacement& in_place_of) { course.renumber(curve, in_place_of); }
    void fields(auto& archive) { archive(curve, scalar, location, reverse, reference, course); }
};
struct POINT_along_curve_parms {  // from where the curve comes nearest to the point
    POINT_along_curve_parms() = default;
    POINT_along_curve_parms(tag_t along, tag_t from, tag_t way, bool is_share, bool backwards)
        : curve(along), point(from), t(way), option(is_share), flip(backwards), course(POINT_ask_course(along)) {}

    tag_t curve = NULL_TAG, point = NULL_TAG;
    tag_t t = NULL_TAG;   // a scalar: an arc length, or a share of the whole one from 0 to 1
    bool option = false;  // it is the share
    bool flip = false;    // backwards
    POINT_course_s course{};
    QDS::Math::Point3 compute() const;
    bool CountsAsNow() const { return POINT_runs_as_now(curve, course); }
    double ask_present_way() const;  // what t would have to be when the point is put there now
    bool follow(const POINT_along_curve_parms& known) { return POINT_follow_course(known.curve, course); }
    void renumber(const SO_parms::Replacement& in_place_of) { course.renumber(curve, in_place_of); }
    void fields(auto& archive) { archive(curve, point, t, option, flip, course); }
};
struct POINT_on_surface_parms {
    POINT_on_surface_parms() = default;
    POINT_on_surface_parms(tag_t on, tag_t at_u, tag_t at_v) : face(on), u(at_u), v(at_v), span(POINT_ask_span(on)) {}

    tag_t face = NULL_TAG;
    tag_t u = NULL_TAG, v = NULL_TAG;  // scalars: shares of the span, from 0 to 1
    POINT_span_t span{};
    QDS::Math::Point3 compute() const;
    // The numbers that lead to the same place when it is put there now; to the nearest one if that is cut off.
    std::array<double, 2> ask_present_shares() const;
    // Its place in U, V or both becomes that of another on this face, with its scalar. False where that can't be told.
    bool take_over(const POINT_on_surface_parms& other, bool in_u, bool in_v);
    void fields(auto& archive) { archive(face, u, v, span); }
};
struct POINT_center_of_conic_parms {
    tag_t conic;                          // or a spherical face
    QDS::Math::Vector3 view_direction{};  // when there is one, any curve that looks like an arc from there
    QDS::Math::Point3 compute() const;
    void fields(auto& archive) { archive(conic, view_direction); }
};
struct POINT_on_arc_at_angle_parms {  // on the whole circle or ellipse
    POINT_on_arc_at_angle_parms() = default;
    POINT_on_arc_at_angle_parms(tag_t on, tag_t at, tag_t reference)
        : arc(on), angle(at), xform(reference), count(POINT_ask_count(on)) {}

    tag_t arc = NULL_TAG;
    tag_t angle = NULL_TAG;  // a scalar, in radians: about the arc's axis from its X
    tag_t xform = NULL_TAG;  // if given, the angle is from its X, and about the axis that is on the side of its Z
    POINT_count_t count{};
    QDS::Math::Point3 compute() const;
    void fields(auto& archive) { archive(arc, angle, xform, count); }
};
struct POINT_quadrant_point_parms {
    POINT_quadrant_point_parms() = default;
    POINT_quadrant_point_parms(tag_t on, int quarters) : curve(on), index(quarters), count(POINT_ask_count(on)) {}

    tag_t curve = NULL_TAG;
    int index = 0;  // so many quarter turns from its X, 0 to 3
    POINT_count_t count{};
    QDS::Math::Point3 compute() const;
    int ask_present_index() const;  // that leads to the same place, or nearest to it, when it is put there now
    void fields(auto& archive) { archive(curve, index, count); }
};
struct SplinePoleParms {
    tag_t spline;
    int index;  // from 0
    QDS::Math::Point3 compute() const;
    void fields(auto& archive) { archive(spline, index); }
};
struct SplineDefiningPointParms {
    tag_t spline;
    int index;  // from 0
    QDS::Math::Point3 compute() const;
    void fields(auto& archive) { archive(spline, index); }
};

// ---- Where two objects meet. Of several places, the one nearest to the help points; either may be none. ----
// Of two places, a point then keeps to its own, however far they go.
struct POINT_side_s {
    // The way there from the other place: in the part, and along the axes of the curve and of the other object. Where
    // they disagree, two of them decide: both objects have turned, or one has only been drawn the other way round.
    std::array<QDS::Math::Vector3, 3> ways{};
    bool was_chosen = false;  // else the other place was beyond an end
    void fields(auto& archive) { archive(ways, was_chosen); }
};
using POINT_side_t = std::optional<POINT_side_s>;

struct POINT_two_curves_parms {
    POINT_two_curves_parms() = default;
    POINT_two_curves_parms(tag_t first, tag_t second, tag_t help1, tag_t help2, bool extended = false,
                           const QDS::Math::Vector3& seen_along = {});

    tag_t curve1 = NULL_TAG, curve2 = NULL_TAG;
    tag_t help_point1 = NULL_TAG, help_point2 = NULL_TAG;
    bool extension = false;               // lines and arcs go on beyond their ends
    QDS::Math::Vector3 view_direction{};  // when there is one: the place on the first that looks like a crossing
    POINT_side_t side{};
    QDS::Math::Point3 compute() const;
    void fields(auto& archive) { archive(curve1, curve2, help_point1, help_point2, extension, view_direction, side); }
};
struct POINT_surface_curve_parms {
    POINT_surface_curve_parms() = default;
    POINT_surface_curve_parms(tag_t surface, tag_t path, tag_t help1, tag_t help2);

    tag_t face = NULL_TAG;  // or a plane, or a collector of faces
    tag_t curve = NULL_TAG;
    tag_t help_point1 = NULL_TAG, help_point2 = NULL_TAG;
    POINT_side_t side{};
    QDS::Math::Point3 compute() const;
    void fields(auto& archive) { archive(face, curve, help_point1, help_point2, side); }
};

// ---- Asking ----
inline bool POINT_is_extracted_point(tag_t point) { return SO_ask_parms<POINT_extract_parms>(point).has_value(); }
inline tag_t POINT_GetView(tag_t point) {  // none unless it was extracted from a member view
    const auto extract = SO_ask_parms<POINT_extract_parms>(point);
    return extract ? extract->view : NULL_TAG;
}
std::vector<QDS::Math::Point3> POINT_ask_defining_points(tag_t spline);  // those it remembers, else its knots
