/*
 * Evaluates and measures curves by handing the seen shape of a tag to the geometry kernel. The
 * routines with an output pointer return the kernel's error code and write their result only on
 * success. The others return their value directly and mostly use the kernel's answer unchecked, so
 * they need a tag with a usable shape. Parameters are the curve's own, and its form gives their
 * limits.
 */
#include "tracer/evc.h"

#include <cmath>

#include "modelaid/px.h"
#include "numerix/to_zelt.h"
#include "zelt/curve_tools.h"
#include "zelt/snaps.h"

using namespace QDS;

int EVC_ask_curve_limits(tag_t curve, double limits[2]) {
    const auto form = Zelt::form(PX_ask_seen_shape(curve));
    // On failure the limits keep what the caller had in them.
    if (form) limits[0] = form->u0, limits[1] = form->u1;
    return form.error.code;
}
int EVC_evaluate(tag_t curve, double parameter, Math::Point3* point) {
    const auto spot = Zelt::evaluate(PX_ask_seen_shape(curve), parameter);
    if (spot) *point = Math::to_point(spot->point);
    return spot.error.code;
}
// The binormal is built from the other two, so a place without a normal has a zero binormal too.
// DATUM_ask_frenet_of_curve looks for that zero normal.
int EVC_evaluate_unit_vectors(tag_t curve, double parameter, Math::Point3* point, Math::Vector3* tangent,
                              Math::Vector3* normal, Math::Vector3* binormal) {
    const auto spot = Zelt::evaluate(PX_ask_seen_shape(curve), parameter);
    if (!spot) return spot.error.code;
    *point = Math::to_point(spot->point);
    *tangent = Math::to_vector(spot->along_u);
    // The derivative's length depends on how the curve is parameterized, so it is brought to 1
    // before the cross product.
    VEC3_unitize(*tangent);
    *normal = Math::to_vector(spot->normal);
    *binormal = VEC3_cross(*tangent, *normal);
    return 0;
}
int EVC_ask_parm_of_closest_point_in_view(tag_t curve, const Math::Matrix3& view, const Math::Point3& point,
                                          double* parameter) {
    // Nearness is judged across the view's third axis, so the depth between curve and point does
    // not count.
    const auto spot = Zelt::nearest_as_seen(PX_ask_seen_shape(curve), to_zelt(point), to_zelt(view.z));
    if (spot) *parameter = spot->u;
    return spot.error.code;
}
int ev_cv_par_by_arcl(tag_t curve, double length, double* parameter) {
    const Zelt::Shape shape = PX_ask_seen_shape(curve);
    // The length is measured from the lower limit, which need not be parameter 0.
    const auto reached = Zelt::parameter_after(shape, Zelt::form(shape)->u0, length);
    if (reached) *parameter = *reached;
    return reached.error.code;
}

// The form is used unchecked, so the tag must have one.
static Zelt::Form form_of(tag_t curve) { return *Zelt::form(PX_ask_seen_shape(curve)); }

int EVC_ask_curve_type(tag_t curve) {
    static constexpr std::pair<Zelt::Kind, EVC_curve_type_e> types[] = {{Zelt::a_line, EVC_line},
                                                                        {Zelt::a_circle, EVC_circle},
                                                                        {Zelt::an_ellipse, EVC_ellipse},
                                                                        {Zelt::a_parabola, EVC_parabola},
                                                                        {Zelt::a_hyperbola, EVC_hyperbola}};
    const Zelt::Kind kind = form_of(curve).kind;
    for (const auto& [its_kind, type] : types)
        if (its_kind == kind) return type;
    // A curve that is not in the table counts as a spline, and what is no curve gives 0.
    return Zelt::is_curve(kind) ? EVC_spline : 0;
}
double EVC_normalize_parameter(tag_t curve, double parameter) {
    const Zelt::Form form = form_of(curve);
    // With limits 2 and 6, parameter 3 gives 0.25. Limits that coincide give 0 rather than a
    // division by zero.
    return form.u1 > form.u0 ? (parameter - form.u0) / (form.u1 - form.u0) : 0;
}
double EVC_unnormalize_parameter(tag_t curve, double share) {
    const Zelt::Form form = form_of(curve);
    // The reverse of EVC_normalize_parameter: 0.25 between 2 and 6 gives 3. Shares outside 0 to 1
    // go on beyond the limits in proportion.
    return std::lerp(form.u0, form.u1, share);
}
double ev_crv_length(tag_t curve, double from, double to) {
    return *Zelt::arc_length(PX_ask_seen_shape(curve), from, to);
}
double ev_crv_length(tag_t curve) {
    const Zelt::Form form = form_of(curve);
    return ev_crv_length(curve, form.u0, form.u1);
}

std::optional<double> em17a(tag_t curve, const Math::Point3& point) {
    const Zelt::Shape shape = PX_ask_seen_shape(curve);
    // The kind is tested first, because a face can be projected onto as well and its u would be no
    // curve parameter.
    if (!Zelt::is_curve(Zelt::form(shape)->kind)) return std::nullopt;
    const auto spot = Zelt::project(shape, Math::to_zelt(point));
    return spot ? std::optional(spot->u) : std::nullopt;
}
