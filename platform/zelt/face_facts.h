// What listings tell of faces and edges beyond their form().
#pragma once
#include <array>

#include "zelt/geometry.h"

namespace QDS::Zelt {

Result<bool> fills_parameters(const Shape& face);   // it is the whole rectangle between the limits of its parameters
Result<double> offset_distance(const Shape& face);  // of an_offset, from the surface below it
Result<double> edge_tolerance(const Shape& edge);   // how far it may lie off its faces

struct Spline {
    int degree = 0, poles = 0, segments = 0;
    bool rational = false, periodic = false;
};
Result<Spline> spline_facts(const Shape& curve);                     // of a_spline
Result<std::array<Spline, 2>> spline_face_facts(const Shape& face);  // of a_spline_face, in u and in v

}  // namespace QDS::Zelt
