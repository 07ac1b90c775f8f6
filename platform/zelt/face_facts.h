// What listings tell of faces and edges beyond their form(), and what holds a sheet open.
#pragma once
#include <array>
#include <optional>

#include "zelt/geometry.h"

namespace QDS::Zelt {

Result<bool> fills_parameters(const Shape& face);  // it is the whole rectangle between the limits of its parameters
// It faces the other way than its surface: that of a hole points away from the axis. A plane goes with its face.
Result<bool> is_reversed(const Shape& face);
// Where a face that runs around an axis stands on it, with z along it. None for any other face.
std::optional<Frame> place_on_axis(const Form& face);
Result<double> offset_distance(const Shape& face);  // of an_offset, from the surface below it
Result<double> edge_tolerance(const Shape& shape);  // how far an edge, or one of a face, may lie off its faces

struct Bend {
    double radius = 0;   // of curvature; negative where the face bends away from its normal
    Vec3 point, normal;  // out of the body
};
// The tightest bend towards the normal, then the tightest one away from it: none where the face is flat, nor where it
// runs into a tip, which is as sharp as an edge. Of places that bend alike, the one in the middle of the face counts.
// Found from samples: a bend on a few hundredths of a free-form face may be missed.
Result<std::vector<Bend>> smallest_radii(const Shape& face);

Result<std::vector<Shape>> open_edges(const Shape& body);  // that bound one face only

struct Spline {
    int degree = 0, poles = 0, segments = 0;
    bool rational = false, periodic = false;
};
Result<Spline> spline_facts(const Shape& curve);                     // of a_spline
Result<std::array<Spline, 2>> spline_face_facts(const Shape& face);  // of a_spline_face, in u and in v

}  // namespace QDS::Zelt
