// Edges and curves.
#include <algorithm>
#include <cmath>
#include <numbers>

#include "modelaid/px_forms.h"
#include "modelstore/exp_text.h"
#include "numerix/eq.h"
#include "numerix/to_zelt.h"
#include "numerix/wcs.h"
#include "qdutilsint/information/solid_listings.h"
#include "sheetwork/sx.h"
#include "toolshelf/geometry_info.h"
#include "toolshelf/listwin.h"
#include "tracer/em.h"
#include "viewkit/dss_hilt.h"
#include "viewkit/dss_temp.h"
#include "zelt/face_facts.h"

using namespace QDS;
using Math::Point3;
using Math::Vector3;
using std::numbers::pi;

constexpr int marker = 4;
constexpr double nil = 1e-7;  // an angle that comes from rounding

static void list_point(tag_t curve, const char* label, const Point3& point) {
    base_ListWin_OutputSep(LISTWIN_empty_line);
    // The point is handed over twice, first mapped by map13 and then as it was given.
    base_ListWin_OutputPoint(curve, label, map13(point), point);
}

static std::string describe_type(int type) {
    static constexpr std::pair<int, const char*> texts[] = {{Zelt::a_line, "Line"},
                                                            {Zelt::a_circle, "Circle/Arc"},
                                                            {Zelt::an_ellipse, "Ellipse"},
                                                            {Zelt::a_parabola, "Parabola"},
                                                            {Zelt::a_hyperbola, "Hyperbola"},
                                                            {PX_intersection_curve, "Intersection Curve"},
                                                            {Zelt::a_spline, "##18Spline"},
                                                            {PX_tolerant_curve, "Tolerant Curve"},
                                                            {Zelt::other_curve, "Foreign Curve"},
                                                            {PX_constant_parameter_curve, "Constant Parameter Curve"}};
    // Polylines are handled ahead of the table because their text comes from the localization call
    // and not from nat110.
    if (type == PX_polyline)
        return System::L10N::Localize("modl_ui_info", "InfoObjectCurveTypePline", "Pline Curve",
                                      "Modeling:Menu->Information->Object")
            .to_locale();
    const auto* const found = std::ranges::find(texts, type, &std::pair<int, const char*>::first);
    // A type missing from the table is reported as unknown, so a new curve type needs a row here.
    return nat110(found == std::end(texts) ? "Unknown Curve Type" : found->second);
}

// ---- Edges ----
// A ring has none: nothing tells one of its places from the others.
static int count_vertices(tag_t edge, int type) {
    // An open edge has two vertices whatever its type. Of the closed ones, a circle or ellipse has
    // none and others, such as a closed spline, have one.
    if (em05(edge) == EM_open) return 2;
    return type == Zelt::a_circle || type == Zelt::an_ellipse ? 0 : 1;
}

// From the work coordinate system's X axis, and below pi: a line has no sense.
static double ask_line_angle(tag_t edge) {
    const auto [start, end] = em20(edge);
    const Vector3 way = mapvaw(end - start);
    // Keeps the division below away from zero. The test is on the x extent as a length, so an edge
    // this narrow counts as running along Y.
    if (std::abs(way.x) <= EQ_ask_length_tolerance()) return pi / 2;
    const double angle = std::atan(way.y / way.x);
    // atan gives values between -pi/2 and pi/2, and negative ones are moved up by pi. The
    // directions (1, -1) and (-1, 1) both give -pi/4 and so 3 pi/4. A tiny negative from rounding
    // becomes 0, not nearly pi.
    return angle < -nil ? angle + pi : std::max(angle, 0.0);
}

static void list_constant_parameter(tag_t edge) {
    const auto& [along_u, value] = PX_ask_facts(edge).constant_parameter;
    base_ListWin_OutputReal(edge,
                            along_u ? "Parameter Value in U Direction = " : "Parameter Value in V Direction = ", value,
                            MEASURE_LENGTH);
}

void MODL_ui_info_edge(tag_t edge) {
    int type = PX_curve_ask_type(edge);
    // A trimmed curve is treated as the curve it was cut from, so the tests on type below pick the
    // listing for that curve.
    if (type == PX_trimmed_curve) type = PX_ask_facts(edge).basis_type;
    base_ListWin_OutputString("Edge Geometry", describe_type(type));

    const Zelt::Shape shape = PX_ask_seen_shape(edge);
    // Circles are left out here because MODL_ui_info_arc writes their length as "Arc Length".
    if (type != Zelt::a_circle) {
        base_ListWin_OutputSep(LISTWIN_empty_line);
        if (type == Zelt::a_line) base_ListWin_OutputReal(edge, "Angle", ask_line_angle(edge), MEASURE_ANGLE);
        // The result may be empty, and then no length is listed.
        if (const auto length = Zelt::mass(shape, Zelt::its_edges))
            base_ListWin_OutputReal(edge, "Length", length->amount, MEASURE_LENGTH);
    }
    // With a count of 0 the ends are not even asked for, and the block with its closing empty line
    // is skipped.
    if (const int vertices = count_vertices(edge, type)) {
        const auto ends = em20(edge);
        list_point(edge, "Vertex 1", ends[0]);
        if (vertices == 2) list_point(edge, "Vertex 2", ends[1]);
        base_ListWin_OutputSep(LISTWIN_empty_line);
    }
    if (type == Zelt::a_circle) MODL_ui_info_arc(edge);
    if (type == Zelt::an_ellipse) MODL_ui_info_ellipse(edge);
    if (type == Zelt::a_spline) MODL_ui_info_spline(edge);
    // The tolerance is dereferenced without a test, which relies on a curve of this type having
    // one.
    if (type == PX_tolerant_curve)
        base_ListWin_OutputReal(edge, "Edge Tolerance      ", *Zelt::edge_tolerance(shape), MEASURE_LENGTH);
    if (type == PX_constant_parameter_curve) list_constant_parameter(edge);
    DSS_HILT_unhighlight_object(edge);
}

// ---- Arcs ----
namespace {
// What the arc listing needs, worked out once by ask_arc. Without has_angles, start and end are
// the curve's own parameters, so their difference is the sweep in either case.
struct Arc {
    double radius, start, end;  // in radians
    Point3 centre, start_point, end_point;
    bool has_angles = false;  // it lies flat in the work coordinate system, and is measured there
};
}  // namespace

static double turned_up(double angle) {  // 0 to 2 pi
    // Takes results of atan2: -pi/2 becomes 3 pi/2, while a rounding error such as -1e-9 becomes 0
    // instead of almost a full turn.
    return angle < -nil ? angle + 2 * pi : std::max(angle, 0.0);
}

static Arc ask_arc(const Zelt::Shape& shape) {
    const Zelt::Form form = *Zelt::form(shape);
    const auto point_at = [&](double angle) { return Math::to_point(Zelt::evaluate(shape, angle)->point); };
    Arc arc{form.radius, form.u0, form.u1, Math::to_point(form.at.origin), point_at(form.u0), point_at(form.u1)};
    const Vector3 axis = Math::to_vector(form.at.z);
    // Parallel covers the opposite direction too, which the sign test below sorts out.
    arc.has_angles = VEC3_is_parallel(axis, wcs.axes.z, 1e-6);
    if (!arc.has_angles) return arc;
    // Seen from the other side the arc runs backwards, so its ends change places. A quarter about
    // -Z from (1, 0) to (0, -1) now starts at (0, -1), that is at 3 pi/2, and ends at 2 pi.
    if (VEC3_dot(axis, wcs.axes.z) < 0) std::swap(arc.start_point, arc.end_point);  // angles grow from X to Y
    const Vector3 to_start = mapvaw(arc.start_point - arc.centre);
    arc.start = turned_up(std::atan2(to_start.y, to_start.x));
    // Found from the sweep and not from the end point, because the ends of a full circle coincide
    // and would give a sweep of 0. The end may therefore pass 2 pi: a start of 3 pi/2 and a sweep
    // of pi give 5 pi/2.
    arc.end = arc.start + form.u1 - form.u0;
    return arc;
}

void MODL_ui_info_arc(tag_t curve) {
    const Arc arc = ask_arc(PX_ask_seen_shape(curve));
    const double sweep = std::abs(arc.end - arc.start);
    base_ListWin_OutputReal(curve, "Radius", arc.radius, MEASURE_LENGTH);
    base_ListWin_OutputReal(curve, "Diameter", 2 * arc.radius, MEASURE_LENGTH);
    // Holds because the sweep is in radians: pi/2 at radius 10 gives about 15.7.
    base_ListWin_OutputReal(curve, "Arc Length", sweep * arc.radius, MEASURE_LENGTH);
    base_ListWin_OutputReal(curve, "Delta Angle", sweep, MEASURE_ANGLE);
    // For an arc tilted against the work plane, start and end are bare curve parameters and would
    // mean nothing as angles there, so only the sweep is listed.
    if (arc.has_angles) {
        base_ListWin_OutputReal(curve, "Start Angle", arc.start, MEASURE_ANGLE);
        base_ListWin_OutputReal(curve, "End Angle", arc.end, MEASURE_ANGLE);
    }
    list_point(curve, "Center Point", arc.centre);
    list_point(curve, "Start Point", arc.start_point);
    list_point(curve, "##25End Point", arc.end_point);
    DSS_TEMP_display_markers({arc.centre}, marker);
    base_ListWin_OutputSep(LISTWIN_empty_line);
    const PX_facts_s& facts = PX_ask_facts(curve);
    // Written only for a curve that carries a rho value.
    if (facts.rho) base_ListWin_OutputString("Rho Value", EXP_format_value(*facts.rho));
    if (SX_ask_line_of_curve(curve)) INFO_section_line(curve);
}

// ---- Other curves ----
void MODL_ui_info_ellipse(tag_t curve) {
    const Zelt::Form form = *Zelt::form(PX_ask_seen_shape(curve));
    const Point3 centre = Math::to_point(form.at.origin);
    DSS_TEMP_display_markers({centre}, marker);
    // Two temporary lines from the centre show the radii in the picture: form.radius goes with the
    // x axis of the form and form.second with its y axis, as in the two values listed below.
    DSS_TEMP_display_polyline({centre, centre + form.radius * Math::to_vector(form.at.x)});
    DSS_TEMP_display_polyline({centre, centre + form.second * Math::to_vector(form.at.y)});
    base_ListWin_OutputReal(curve, "Major Radius", form.radius, MEASURE_LENGTH);
    base_ListWin_OutputReal(curve, "Minor Radius", form.second, MEASURE_LENGTH);
    list_point(curve, "Center", centre);
}

// Passes the tag on unchanged, so an edge that is a spline and a spline asked about directly get
// the same listing.
void MODL_ui_info_spline(tag_t curve) { INFO_spline(curve); }
