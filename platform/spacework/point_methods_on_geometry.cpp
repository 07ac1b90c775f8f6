#include <algorithm>
#include <cmath>
#include <numbers>

#include "modelstore/collector.h"
#include "modelstore/object_facts.h"
#include "modelstore/solid_pieces.h"
#include "numerix/to_zelt.h"
#include "occtree/occ.h"
#include "spacework/point_calc.h"
#include "spacework/point_methods.h"
#include "spacework/rim_cuts.h"
#include "spacework/xform_methods.h"
#include "tracer/conics.h"
#include "tracer/em.h"
#include "zelt/curve_tools.h"
#include "zelt/lineage.h"
#include "zelt/snaps.h"
#include "zelt/topology.h"

using namespace QDS;
using Math::Point3, Math::Vector3, Math::to_point;

static const SO_method<POINT_on_curve_parms> on_curve{"POINT_on_curve_parms"};
static const SO_method<POINT_along_curve_parms> along_curve{"POINT_along_curve_parms"};
static const SO_method<POINT_on_surface_parms> on_surface{"POINT_on_surface_parms"};
static const SO_method<POINT_center_of_conic_parms> at_centre{"POINT_center_of_conic_parms"};
static const SO_method<POINT_on_arc_at_angle_parms> at_angle{"POINT_on_arc_at_angle_parms"};
static const SO_method<POINT_quadrant_point_parms> at_quadrant{"POINT_quadrant_point_parms"};
static const SO_method<SplinePoleParms> at_pole{"SplinePoleParms"};
static const SO_method<SplineDefiningPointParms> at_defining_point{"SplineDefiningPointParms"};
static const SO_method<POINT_two_curves_parms> of_two_curves{"POINT_two_curves_parms"};
static const SO_method<POINT_surface_curve_parms> of_surface_and_curve{"POINT_surface_curve_parms"};

// ---- Round a circle ----
POINT_count_s POINT_count_on(const Zelt::Frame& cylinder, const Zelt::Frame& at) {
    return {std::atan2(dot(at.x, cylinder.y), dot(at.x, cylinder.x)), dot(at.z, cylinder.z) < 0};
}
Zelt::Frame POINT_axes_of(const POINT_count_s& count, const Zelt::Frame& cylinder) {
    Zelt::Frame at = cylinder;
    at.x = std::cos(count.from) * cylinder.x + std::sin(count.from) * cylinder.y;
    at.z = (count.backwards ? -1 : 1) * cylinder.z;
    at.y = cross(at.z, at.x);
    return at;
}

static POINT_ask_bore_t ask_bore = nullptr;
bool POINT_hand_over_bores(POINT_ask_bore_t ask) {
    ask_bore = ask;
    return true;
}
POINT_bore_s POINT_ask_bore(tag_t piece) {
    POINT_bore_s bore;
    SO_try([&] {
        if (ask_bore) bore = ask_bore(SO_ask_entity(piece));
    });
    return bore;
}

static std::optional<Zelt::Frame> find_axes_beside(tag_t curve, const Zelt::Shape& shape) {
    const auto beside = Zelt::axes_beside(shape);
    if (!beside) return {};
    return ask_bore ? POINT_axes_of(ask_bore(SO_ask_entity(curve)).first_count(), *beside) : *beside;
}

static POINT_count_t find_count(tag_t conic, const Zelt::Frame& at) {
    const auto beside = find_axes_beside(conic, SO_ask_shape(conic));
    return beside ? POINT_count_t(POINT_count_on(*beside, at)) : std::nullopt;
}
POINT_count_t POINT_ask_count(tag_t conic) {
    POINT_count_t count;
    SO_try([&] { count = find_count(conic, SO_checked(Zelt::whole_conic(SO_ask_shape(conic))).at); });
    return count;
}
POINT_count_t POINT_ask_own_count(tag_t conic) {
    POINT_count_t count;
    SO_try([&] { count = find_count(conic, SO_checked(Zelt::form(SO_ask_shape(conic))).at); });
    return count;
}

// By the faces, not by the cylinder's own axis, which a supplier's next file may have the other way.
std::optional<bool> POINT_leads_into_wall(tag_t curve) {
    const auto* rim = PART_ask_shown<RM_entity>(curve);
    if (!rim || Zelt::form(rim->GetShape())->kind != Zelt::a_circle) return {};
    std::optional<bool> answer;
    for (const tag_t face : ES_ask_faces_of_edge(rim->tag())) {
        const auto leads = Zelt::leads_into(rim->GetShape(), TAG_ask<RM_entity>(face)->GetShape());
        if (!leads) continue;
        if (answer && *answer != *leads) return {};  // it is between two
        answer = *leads;
    }
    return answer || !ask_bore ? answer : ask_bore(*rim).into_wall;
}

// ---- On a piece of a divided edge ----
static Zelt::Shape ask_whole(const RM_entity& piece) {
    const DisplayableObject* whole = &piece;
    while (const DisplayableObject* divided = whole->GetDivided()) whole = divided;
    return SO_checked(Zelt::on_same_curve(static_cast<const RM_entity*>(whole)->GetShape(), piece.GetShape()));
}
static POINT_part_t find_part(tag_t curve) {
    const auto* piece = PART_ask_shown<RM_entity>(curve);
    if (!piece || !piece->IsPiece() || Zelt::form(piece->GetShape())->kind == Zelt::a_circle) return {};
    const Zelt::Shape whole = ask_whole(*piece);
    const Zelt::Form form = SO_checked(Zelt::form(whole));
    const Zelt::Frame shown = to_zelt(OCC_ask_transform_of_occurrence(curve));
    POINT_part_s part;
    for (const int end : {0, 1}) {
        const Zelt::Vec3 place = SO_checked(Zelt::along(piece->GetShape(), end));
        part.ends[end] = (SO_checked(Zelt::project(whole, place)).u - form.u0) / (form.u1 - form.u0);
        part.cuts[end] = POINT_find_cut(curve, shown(place));
    }
    return part;
}
// Its ends go with their cuts. Where one has gone, or another has come in between, the end stays where it was.
static POINT_part_t follow_part(const POINT_part_t& before, POINT_part_t now) {
    if (!before || !now) return now;
    for (const int end : {0, 1}) {
        if (now->cuts[end] == before->cuts[end]) continue;
        now->ends[end] = before->ends[end];
        now->cuts[end] = before->cuts[end];
    }
    return now;
}
static Zelt::Shape ask_path_on_part(tag_t curve, const POINT_part_t& before) {  // null where that is the curve itself
    const POINT_part_t now = before ? find_part(curve) : std::nullopt, part = follow_part(before, now);
    if (part == now) return nullptr;
    const Zelt::Shape whole = ask_whole(*PART_ask_shown<RM_entity>(curve));
    const Zelt::Form form = SO_checked(Zelt::form(whole));
    const auto at = [&](int end) { return std::lerp(form.u0, form.u1, part->ends[end]); };
    return SO_checked(
        Zelt::moved(SO_checked(Zelt::trimmed(whole, at(0), at(1))), to_zelt(OCC_ask_transform_of_occurrence(curve))));
}

// ---- On a curve ----
constexpr double full_turn = 2 * std::numbers::pi;
static std::string find_cut(tag_t rim, const Zelt::Form& arc, bool at_end) {
    const double angle = at_end ? arc.u1 : arc.u0;
    return POINT_find_cut(rim, arc.at(arc.radius * Zelt::Vec3{std::cos(angle), std::sin(angle)}));
}
static POINT_course_s find_course(tag_t curve, const Zelt::Shape& path, bool from_end) {
    const Zelt::Form form = SO_checked(Zelt::form(path));
    if (form.kind != Zelt::a_circle) return {.part = find_part(curve)};
    Zelt::Frame at = form.at;
    at.x = std::cos(form.u0) * form.at.x + std::sin(form.u0) * form.at.y;
    POINT_course_s course{.count = find_count(curve, at)};
    constexpr double noise = 1e-9;
    if (course.count && form.u1 - form.u0 < full_turn - noise) {
        course.turn = form.u1 - form.u0;
        course.cut = find_cut(curve, form, from_end);
    }
    return course;
}
POINT_course_s POINT_ask_course(tag_t curve, bool from_end) {
    POINT_course_s course;
    SO_try([&] { course = find_course(curve, SO_ask_shape(curve), from_end); });
    if (!course.count) course.into_wall = POINT_leads_into_wall(curve);
    return course;
}
bool POINT_follow_course(tag_t curve, POINT_course_s& course, bool from_end) {
    if (!course.count) {
        const POINT_part_t before = course.part;
        SO_try([&] { course.part = follow_part(before, find_part(curve)); });
        return course.part != before;
    }
    if (!course.turn) return false;
    POINT_course_s now;
    SO_try([&] { now = find_course(curve, POINT_ask_path(curve, course), from_end); });
    if (now.cut.empty() || (!course.cut.empty() && course.cut != now.cut)) return false;
    constexpr double noise = 1e-9;
    const bool is_as_before = now.cut == course.cut && now.count->backwards == course.count->backwards &&
                              std::abs(*now.turn - *course.turn) <= noise &&
                              std::abs(std::remainder(now.count->from - course.count->from, full_turn)) <= noise;
    if (!is_as_before) course = now;
    return !is_as_before;
}
void POINT_course_s::renumber(tag_t curve, const SO_parms::Replacement& in_place_of) {
    const auto* edge = PART_ask_shown<RM_entity>(curve);
    const auto renumber = [&](std::string& id) {
        if (id.empty() || !edge) return;
        const auto makers = RM_ask_makers(edge->GetPart()->tag(), id);
        const auto* copy = makers.empty() ? nullptr : TAG_ask<PART_member>(in_place_of(makers.front()->tag()));
        id = copy ? RM_make_id(*copy, id.substr(id.find(':') + 1)) : "";
    };
    renumber(cut);
    if (part) std::ranges::for_each(part->cuts, renumber);
}

Zelt::Shape POINT_ask_path(tag_t curve, const POINT_course_s& course, Zelt::Shape shape) {
    if (const Zelt::Shape part = ask_path_on_part(curve, course.part)) return part;
    if (!shape) shape = SO_ask_shape(curve);
    if (const auto beside = course.count ? find_axes_beside(curve, shape) : std::nullopt) {
        const Zelt::Form circle = SO_checked(Zelt::form(shape));
        Zelt::Frame at = POINT_axes_of(*course.count, *beside);
        at.origin = circle.at.origin;
        if (!course.turn) return SO_checked(Zelt::arc(at, circle.radius));
        std::optional<std::vector<Zelt::Vec3>> corners;
        if (!course.cut.empty()) corners = POINT_ask_corners(curve, course.cut);
        return SO_checked(Zelt::arc_between_cuts(shape, at, *course.turn, corners));
    }
    const auto& into_wall = course.into_wall;
    const bool is_turned = into_wall && POINT_leads_into_wall(curve).value_or(*into_wall) != *into_wall;
    return is_turned ? SO_checked(Zelt::reversed(shape)) : shape;
}
Zelt::Shape POINT_ask_path(tag_t curve, const std::optional<bool>& into_wall, const POINT_count_t& count,
                           const Zelt::Shape& shape) {
    return POINT_ask_path(curve, {.count = count, .into_wall = into_wall}, shape);
}

static Zelt::Form ask_conic(tag_t curve, const POINT_count_t& count) {
    return SO_checked(Zelt::form(POINT_ask_path(curve, {}, count)));
}

namespace {
class Curve {
public:
    explicit Curve(tag_t tag, const POINT_course_s& course = {})
        : m_shape(POINT_ask_path(tag, course)), m_form(SO_checked(Zelt::form(m_shape))) {
        if (!Zelt::is_curve(m_form.kind) || m_form.endless) SO_fail(SO_wrong_parent);
    }
    double start() const { return m_form.u0; }
    double end() const { return m_form.u1; }
    double range() const { return end() - start(); }
    double length(double from, double to) const { return SO_checked(Zelt::arc_length(m_shape, from, to)); }
    double length() const { return length(start(), end()); }

    double nearest_to(const Point3& place) const { return SO_checked(Zelt::project(m_shape, to_zelt(place))).u; }
    double nearest_to(tag_t point) const { return nearest_to(ES_ask_coordinates_of_point(point)); }
    // A line or an arc goes on beyond its ends. None where another curve has ended before.
    std::optional<double> after(double parameter, double way) const {
        const auto reached = Zelt::parameter_after(m_shape, parameter, way);
        return reached ? std::optional(*reached) : std::nullopt;
    }
    // Whether a place is between the ends. A closed curve goes round.
    bool has(double parameter) const {
        if (parameter >= start() && parameter <= end()) return true;
        constexpr double same_place = 1e-7;
        const double slack = same_place * range() / length();
        return (parameter >= start() - slack && parameter <= end() + slack) ||
               VEC3_mag(at(end()) - at(start())) <= same_place;
    }
    Point3 at_share(double share) const { return at(std::lerp(start(), end(), share)); }
    Point3 at(double parameter) const { return to_point(SO_checked(Zelt::evaluate(m_shape, parameter)).point); }

private:
    Zelt::Shape m_shape;
    Zelt::Form m_form;
};
}  // namespace

bool POINT_runs_as_now(tag_t curve, const POINT_course_s& course) {
    bool answer = true;
    if (course != POINT_course_s())
        SO_try([&] {
            const Curve then(curve, course), now(curve);
            constexpr double same_place = 1e-7;
            answer = std::ranges::all_of(std::array{0.0, 0.3, 1.0}, [&](double share) {
                return VEC3_mag(then.at_share(share) - now.at_share(share)) <= same_place;
            });
        });
    return answer;
}

constexpr double percent = 0.01;

// A length of the scalar's part, in the curve's.
static double unit_of(tag_t scalar, tag_t curve) {
    return PART_ask_scale(PART_ask_part_of_object(scalar), PART_ask_part_of_object(curve));
}

static double counted_from(const Curve& curve, const POINT_on_curve_parms& parms) {
    return parms.reference ? curve.nearest_to(parms.reference) : parms.reverse ? curve.end() : curve.start();
}

static double way_of(const POINT_on_curve_parms& parms) {
    return (parms.reverse ? -1 : 1) * SCALAR_ask_double(parms.scalar);
}

static std::optional<double> reach(const Curve& curve, const POINT_on_curve_parms& parms) {
    const double from = counted_from(curve, parms), value = way_of(parms);
    switch (parms.location) {
        case POINT_by_parameter:
            return from + value * curve.range();
        case POINT_by_percent_of_parameter:
            return from + value * percent * curve.range();
        case POINT_by_arc_length:
            return curve.after(from, value * unit_of(parms.scalar, parms.curve));
        default:
            return curve.after(from, value * percent * curve.length());
    }
}

// None where the curve doesn't reach that far.
static std::optional<double> parameter_of(const Curve& curve, const POINT_on_curve_parms& parms) {
    const std::optional<double> reached = reach(curve, parms);
    return reached && curve.has(*reached) ? reached : std::nullopt;
}

Point3 POINT_on_curve_parms::compute() const {
    const Curve path(curve, course);
    const std::optional<double> parameter = parameter_of(path, *this);
    if (!parameter) SO_fail(SO_off_the_geometry);
    return path.at(*parameter);
}

static double parameter_on_arc(const Curve& arc, const Point3& place) {  // of a place on the whole circle
    return POINT_find_on_part(arc.nearest_to(place), arc.start(), arc.end(), 2 * std::numbers::pi);
}

double POINT_on_curve_parms::GetAlternateScalarValue(int other_location) const {
    const Curve path(curve);
    const double nearest_end = way_of(*this) < 0 ? path.start() : path.end();
    const double parameter = CountsAsNow() ? parameter_of(path, *this).value_or(nearest_end)
                                           : parameter_on_arc(path, compute()),
                 from = counted_from(path, *this), sense = reverse ? -1 : 1;
    switch (other_location) {
        case POINT_by_parameter:
            return (parameter - path.start()) / path.range();
        case POINT_by_percent_of_parameter:
            return sense * (parameter - from) / path.range() / percent;
        case POINT_by_arc_length:
            return sense * path.length(from, parameter) / unit_of(scalar, curve);
        default:
            return sense * path.length(from, parameter) / path.length() / percent;
    }
}

Point3 POINT_along_curve_parms::compute() const {
    const Curve path(curve, course);
    const double way = SCALAR_ask_double(t) * (option ? path.length() : unit_of(t, curve));
    const std::optional<double> reached = path.after(path.nearest_to(point), flip ? -way : way);
    if (!reached) SO_fail(SO_off_the_geometry);
    return path.at(*reached);
}
double POINT_along_curve_parms::ask_present_way() const {
    if (CountsAsNow()) return SCALAR_ask_double(t);
    const Curve path(curve);
    const double from = parameter_on_arc(path, ES_ask_coordinates_of_point(point)),
                 way = path.length(from, parameter_on_arc(path, compute()));
    return (flip ? -way : way) / (option ? path.length() : unit_of(t, curve));
}

// ---- On a face ----
Point3 POINT_on_surface_parms::compute() const {
    return to_point(POINT_spot_on_face(face, SCALAR_ask_double(u), SCALAR_ask_double(v), span).point);
}

// ---- Of conics ----
Point3 POINT_center_of_conic_parms::compute() const {
    const Zelt::Shape shape = SO_ask_shape(conic);
    const auto centre = view_direction == Vector3() ? CONIC_centre(shape) : CONIC_centre_as_seen(shape, view_direction);
    if (!centre) SO_fail(SO_wrong_parent);
    return *centre;
}

static Point3 point_at_angle(const Zelt::Form& conic, double angle) {
    const auto point = CONIC_point_at_angle(conic, angle);
    if (!point) SO_fail(SO_wrong_parent);
    return *point;
}

Point3 POINT_on_arc_at_angle_parms::compute() const {
    const Zelt::Form conic = ask_conic(arc, count);
    if (!xform) return point_at_angle(conic, SCALAR_ask_double(angle));
    const Math::Matrix3 own = Math::to_matrix(conic.at), reference = XFORM_ask_value(xform).axes;
    const Vector3 zero = own * reference.x;
    if (std::hypot(zero.x, zero.y) <= VEC3_length_tolerance) SO_fail(SO_degenerate);
    const double sense = VEC3_dot(own.z, reference.z) < 0 ? -1 : 1;
    return point_at_angle(conic, std::atan2(zero.y, zero.x) + sense * SCALAR_ask_double(angle));
}

Point3 POINT_quadrant_point_parms::compute() const {
    if (index < 0 || index > 3) SO_fail(SO_off_the_geometry);
    return point_at_angle(ask_conic(curve, count), index * std::numbers::pi / 2);
}
int POINT_quadrant_point_parms::ask_present_index() const {
    int nearest = index;
    SO_try([&] {
        const Point3 place = compute();
        const auto distance = [&](int i) { return VEC3_mag(POINT_quadrant_point_parms(curve, i).compute() - place); };
        nearest = std::ranges::min({0, 1, 2, 3}, {}, distance);
    });
    return nearest;
}

// ---- Of splines ----
template <class Point> static Point one_of(const std::vector<Point>& points, int index) {
    if (index < 0 || index >= std::ssize(points)) SO_fail(SO_off_the_geometry);
    return points[index];
}

std::vector<Point3> POINT_ask_defining_points(tag_t spline) {
    const RM_facts_s& facts = RM_ask_facts(spline);
    const std::vector<double>& numbers = facts.defining_points;
    const std::size_t step = std::max(facts.defining_dimension, 3);
    const Math::Transform place = OCC_ask_transform_of_occurrence(spline);
    std::vector<Point3> points;
    for (std::size_t i = 0; i + step <= numbers.size(); i += step)
        points.push_back(place(Point3{numbers[i], numbers[i + 1], numbers[i + 2]}));
    if (points.empty())
        for (const Zelt::Vec3& knot : SO_checked(Zelt::knot_points(SO_ask_shape(spline))))
            points.push_back(to_point(knot));
    return points;
}

Point3 SplinePoleParms::compute() const {
    return to_point(one_of(SO_checked(Zelt::poles(SO_ask_shape(spline))), index));
}
Point3 SplineDefiningPointParms::compute() const { return one_of(POINT_ask_defining_points(spline), index); }

// ---- Intersections ----
namespace {
struct Meeting {
    Zelt::Shape curve, other;
    std::vector<Zelt::Vec3> places{};
};
}  // namespace

static Meeting meet(const POINT_two_curves_parms& parms, bool beyond_ends) {
    const auto shape_of = [&](tag_t curve) {
        const Zelt::Shape shape = SO_ask_shape(curve);
        if (!Zelt::is_curve(Zelt::form(shape)->kind)) SO_fail(SO_wrong_parent);
        return parms.extension || beyond_ends ? SO_checked(Zelt::extended(shape)) : shape;
    };
    Meeting meeting{shape_of(parms.curve1), shape_of(parms.curve2)};
    meeting.places =
        SO_checked(parms.view_direction == Vector3()
                       ? Zelt::crossings(meeting.curve, meeting.other)
                       : Zelt::crossings_as_seen(meeting.curve, meeting.other, to_zelt(parms.view_direction)));
    return meeting;
}

static Zelt::Shape without_border(const Zelt::Shape& face) {
    const Zelt::Form form = SO_checked(Zelt::form(face));
    if (form.kind == Zelt::a_plane) return SO_checked(Zelt::datum_plane(form.at.origin, form.at.z));
    if (form.kind < Zelt::a_cylinder || form.kind > Zelt::a_torus) return face;
    const double length = form.kind == Zelt::a_cylinder ? 1e5 : 0;
    return SO_checked(Zelt::trimmed(face, 0, 2 * std::numbers::pi, form.v0 - length, form.v1 + length));
}
static Meeting meet(const POINT_surface_curve_parms& parms, bool beyond_ends) {
    const Zelt::Shape path = SO_ask_shape(parms.curve);
    Meeting meeting{beyond_ends ? SO_checked(Zelt::extended(path)) : path, {}};
    const auto faces = TAG_ask<SC_collector>(parms.face) ? SC_ask_members(parms.face) : std::vector{parms.face};
    for (const tag_t one : faces) {
        const Zelt::Shape face = SO_ask_shape(one);
        if (EM_lies_in(path, face)) continue;
        if (!meeting.other) meeting.other = face;  // whose axes count, also without its border
        const bool ends_at_next = faces.size() > 1;
        const Zelt::Shape whole = beyond_ends && !ends_at_next ? without_border(face) : face;
        const Zelt::Shape surface =
            whole != face && EM_lies_in(path, whole) ? face : whole;  // it meets only the border
        for (const Zelt::Vec3& place : SO_checked(Zelt::crossings(meeting.curve, surface)))
            meeting.places.push_back(place);
    }
    return meeting;
}

template <class Method> static Zelt::Vec3 nearest_to_help(const std::vector<Zelt::Vec3>& places, const Method& method) {
    if (places.empty()) SO_fail(SO_no_intersection);
    return std::ranges::min(places, {}, [&](const Zelt::Vec3& place) {
        double distance = 0;
        for (const tag_t help : {method.help_point1, method.help_point2})
            if (help) distance += VEC3_mag(ES_ask_coordinates_of_point(help) - to_point(place));
        return distance;
    });
}

// Where a curve only touches the other object, the kernel may find two places that are one.
static bool are_apart(const Zelt::Vec3& a, const Zelt::Vec3& b) {
    constexpr double touch = 0.01;
    return length(a - b) > touch;
}
static bool are_two(const std::vector<Zelt::Vec3>& places) {
    return places.size() == 2 && are_apart(places[0], places[1]);
}

static std::array<Vector3, 3> ask_ways(const Meeting& meeting, const Zelt::Vec3& to, const Zelt::Vec3& from) {
    Vector3 way = Math::to_vector(to - from);
    VEC3_unitize(way);
    const auto as_seen_by = [&](const Zelt::Shape& object) {
        const auto conic = Zelt::whole_conic(object);
        return Math::to_matrix((conic ? conic : Zelt::form(object))->at) * way;
    };
    return {way, as_seen_by(meeting.curve), as_seen_by(meeting.other)};
}

// Of two places, the one on its side. Who sees it turned least counts most.
static Zelt::Vec3 ask_own(const Meeting& meeting, const POINT_side_s& side) {
    const auto& places = meeting.places;
    const auto ways = ask_ways(meeting, places[1], places[0]);
    double votes = 0;
    for (int i = 0; i < std::ssize(ways); ++i) votes += std::pow(VEC3_dot(ways[i], side.ways[i]), 5);
    return places[votes > 0];
}

// In a face's own plane a curve meets its border. A place there doesn't go on from a straight edge to the next one.
static bool has_left_edge(const Meeting& meeting, const POINT_side_s& side, const Zelt::Vec3& own) {
    const Zelt::Form face = SO_checked(Zelt::form(meeting.other));
    if (face.kind != Zelt::a_plane) return false;
    const Zelt::Vec3& other = meeting.places[!are_apart(meeting.places[0], own)];
    const Vector3& seen = side.ways.back();
    const Zelt::Vec3 way = seen.x * face.at.x + seen.y * face.at.y + seen.z * face.at.z, across = cross(face.at.z, way);
    constexpr double noise = 1e-6, step = 1e-3;
    if (std::abs(dot(own - other, across)) <= noise) return false;
    const auto is_on_face = [&](const Zelt::Vec3& place) {
        return length(SO_checked(Zelt::project(meeting.other, place)).point - place) <= noise;
    };
    const Zelt::Vec3 next = other + step * way;  // still on the edge, if that runs there
    return is_on_face(next) && is_on_face(next + step * across) != is_on_face(next - step * across);
}

template <class Method> static Point3 find_place(const Method& method) {
    const Meeting meeting = meet(method, false);
    if (method.side && are_two(meeting.places)) {
        const Zelt::Vec3 own = ask_own(meeting, *method.side);
        if (has_left_edge(meeting, *method.side, own)) SO_fail(SO_off_the_geometry);
        return to_point(own);
    }
    const Zelt::Vec3 place = nearest_to_help(meeting.places, method);
    if (method.side && method.side->was_chosen && meeting.places.size() == 1) {
        const Meeting whole = meet(method, true);
        if (are_two(whole.places) && are_apart(ask_own(whole, *method.side), place)) SO_fail(SO_off_the_geometry);
    }
    return to_point(place);
}

template <class Method> static POINT_side_t find_side(const Method& method) {
    POINT_side_t side;
    SO_try([&] {
        Meeting meeting = meet(method, false);
        const Zelt::Vec3 own = nearest_to_help(meeting.places, method);
        const bool was_chosen = are_two(meeting.places);
        if (meeting.places.size() == 1) meeting = meet(method, true);
        if (!are_two(meeting.places)) return;
        const bool is_first = !are_apart(meeting.places[0], own);
        side = {ask_ways(meeting, own, meeting.places[is_first]), was_chosen};
    });
    return side;
}

POINT_two_curves_parms::POINT_two_curves_parms(tag_t first, tag_t second, tag_t help1, tag_t help2, bool extended,
                                               const Vector3& seen_along)
    : curve1(first),
      curve2(second),
      help_point1(help1),
      help_point2(help2),
      extension(extended),
      view_direction(seen_along),
      side(find_side(*this)) {}
Point3 POINT_two_curves_parms::compute() const { return find_place(*this); }
POINT_surface_curve_parms::POINT_surface_curve_parms(tag_t surface, tag_t path, tag_t help1, tag_t help2)
    : face(surface), curve(path), help_point1(help1), help_point2(help2), side(find_side(*this)) {}
Point3 POINT_surface_curve_parms::compute() const { return find_place(*this); }
