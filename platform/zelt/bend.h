// How faces and curves bend.
#pragma once
#include <array>
#include <functional>

#include "zelt/geometry.h"

namespace QDS::Zelt {

// At a place on a face. Curvatures are positive where it bends towards its normal, as the wall of a hole does. In the
// tip of a cone there are none.
struct FaceBend {
    Vec3 point, normal;              // out of the body
    double greatest = 0, least = 0;  // of all directions; the two stand at right angles
    Vec3 along_greatest, along_least;
    double along_u = 0, along_v = 0;
    bool is_pole = false;  // the face collapses there, and bends as it does beside
};
Result<FaceBend> bend(const Shape& face, double u, double v);
using Bends = std::function<Result<FaceBend>(double u, double v)>;
Result<Bends> bends(const Shape& face);                    // for many places
double bend_along(const FaceBend& place, Vec3 direction);  // of which only what lies in the face counts

// The u and v of a face along one of its edges, from 0 to 1. An edge may have shrunk to a point, around which the bend
// changes nevertheless.
using Rim = std::function<std::array<double, 2>(double share)>;
Result<std::vector<Rim>> rims(const Shape& face);

// A line that can be asked how it bends: a curve, an edge, or a piece of a section.
struct Track {
    struct Place {
        Vec3 point, along;  // of length 1
        Vec3 bend;          // towards the centre of curvature, as long as the curvature
        Vec3 normal;        // of the face that it lies on, out of the body; none on a free curve
    };
    std::vector<Vec3> points{};                      // to paint it by
    double length = 0;                               // of these
    bool is_straight = false;                        // so that nobody has to look for bends
    std::function<Place(double share)> ask_place{};  // from 0 to 1, nearly even along its length

    Place operator()(double share) const { return ask_place(share); }
};
Result<Track> track(const Shape& curve, double from = 0, double to = 1);  // shares of its length
double true_length(const Track& track);
Result<Shape> curve_of(const Track& track);  // a line, an arc, or a spline that is off by some 1e-6 of the size

}  // namespace QDS::Zelt
