// What the numbered routines ask about curves, edges and surfaces, as the user sees them in the displayed part.
#pragma once
#include <array>
#include <optional>
#include <vector>

#include "corebase/om.h"
#include "numerix/vec3.h"
#include "zelt/geometry.h"

// ---- Curves ----
enum { EM_start = 1, EM_end = 2 };
struct EM_end_s {
    QDS::Math::Point3 point{};
    QDS::Math::Vector3 outwards{};  // the tangent that leads away from the curve, of length 1
    double parameter = 0;
};
EM_end_s em23(tag_t curve, int end);
std::array<QDS::Math::Point3, 2> em20(tag_t curve);    // its start and its end
int em21(tag_t curve, const QDS::Math::Point3& pick);  // the nearer end
bool em19(tag_t curve);                                // whether it lies in the plane of the work coordinate system
enum { EM_open = 1, EM_closed = 2 };
int em05(tag_t curve);
QDS::Math::Point3 em0210(tag_t curve);  // the centre of a circle or an ellipse
QDS::Math::Point3 em0220(tag_t curve);  // halfway along it
int EM_ask_curve_type(tag_t curve);     // a Zelt::Kind

// ---- Circles and ellipses, all round. Angles are in degrees from their X; nothing for any other curve. ----
std::optional<QDS::Math::Point3> em0230(tag_t conic, double angle);
std::optional<double> em0240(tag_t conic, const QDS::Math::Point3& pick);  // the quadrant that is nearest to the pick

// ---- Intersections: the one that is nearest to the pick ----
// Failing a true one, where they would meet if they went on, or else seem to meet from above the work plane.
std::optional<QDS::Math::Point3> em10(tag_t curve, tag_t other, const QDS::Math::Point3& pick);
// Such a curve meets the surface at no one place.
bool EM_lies_in(const QDS::Zelt::Shape& curve, const QDS::Zelt::Shape& surface);
// Failing one on the curve, where it would meet them if it went on.
std::optional<QDS::Math::Point3> ComputeIntersectionPoint(tag_t curve, const std::vector<tag_t>& faces,
                                                          const QDS::Math::Point3& pick);

// ---- Splines ----
std::vector<QDS::Math::Point3> BCEV_eval_unique_knot_points(tag_t curve);  // none unless it is a spline
bool bc_is_spline_parameterized(tag_t curve);                              // it remembers its defining points
struct BC_df_data_s {
    int dimension;
    std::vector<double> coordinates;  // in the curve's own part
};
BC_df_data_s BC_read_df_data(tag_t curve);

// ---- Any object ----
// The control point of a curve that is nearest to the pick; the middle of a face; the nearest point of anything else.
QDS::Math::Point3 b405(tag_t object, const QDS::Math::Point3& pick);

// ---- Surfaces ----
struct EM_normal_s {
    QDS::Math::Point3 point{};
    QDS::Math::Vector3 normal{};
    int sense = 1;  // -1: the surface has been reversed
};
[[nodiscard]] int sp314(tag_t surface, EM_normal_s* normal);  // of a body, its first face. 0, or an error code
void es1619(tag_t surface);                                   // reverses it

// ---- The boundary that a command gathers, curve by curve ----
enum { ES_first_of_chain = 2, ES_next_of_chain = 3 };
struct bedat_s {
    int state;
    double from, to;  // parameters, in the direction of the chain
    tag_t curve;
};
void es1411(const bedat_s& link);  // the first of a chain begins a new boundary
const std::vector<bedat_s>& ES_ask_boundary();
