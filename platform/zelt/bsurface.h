// The poles and knots of a spline face.
#pragma once
#include "zelt/geometry.h"

namespace QDS::Zelt {

struct BSurface {
    struct Knot {
        double parameter;
        int continuity;  // the degree less its multiplicity
    };
    std::vector<std::vector<Vec3>> poles;  // for each in u, those in v
    std::vector<Knot> knots[2];            // in u and in v
    bool closed[2] = {};
};
Result<BSurface> bsurface(const Shape& face);

}  // namespace QDS::Zelt
