// Curves and edges as functions of a parameter, as the user sees them in the displayed part. 0, or an error code.
#pragma once
#include <optional>

#include "corebase/om.h"
#include "numerix/mtx3.h"

int EVC_ask_curve_limits(tag_t curve, double limits[2]);
int EVC_evaluate(tag_t curve, double parameter, QDS::Math::Point3* point);
// Each of length 1, or 0 where there is none. The normal points to the centre of curvature.
int EVC_evaluate_unit_vectors(tag_t curve, double parameter, QDS::Math::Point3* point, QDS::Math::Vector3* tangent,
                              QDS::Math::Vector3* normal, QDS::Math::Vector3* binormal);
// Where the curve looks nearest to the point, along the third of the view's axes.
int EVC_ask_parm_of_closest_point_in_view(tag_t curve, const QDS::Math::Matrix3& view, const QDS::Math::Point3& point,
                                          double* parameter);
int ev_cv_par_by_arcl(tag_t curve, double length, double* parameter);  // so far from its start

// ---- These answer 0 for what is no curve ----
enum EVC_curve_type_e { EVC_line = 2, EVC_circle, EVC_ellipse, EVC_parabola, EVC_hyperbola, EVC_spline = 8 };
int EVC_ask_curve_type(tag_t curve);
double EVC_normalize_parameter(tag_t curve, double parameter);  // 0 at its start, 1 at its end
double EVC_unnormalize_parameter(tag_t curve, double share);
double ev_crv_length(tag_t curve, double from, double to);  // between two parameters; negative backwards
double ev_crv_length(tag_t curve);

// The parameter of the place that is nearest to the point; none for what is no curve.
std::optional<double> em17a(tag_t curve, const QDS::Math::Point3& point);
