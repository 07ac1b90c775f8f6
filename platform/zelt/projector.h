// The closest spots on an object for many points: what has to be known of the object is found out once.
#pragma once
#include "zelt/geometry.h"

namespace QDS::Zelt {

class Projector {
public:
    explicit Projector(const Shape& shape);
    Result<Spot> project(Vec3 point) const;
    Result<Spot> evaluate(double u, double v) const;  // on a face; whether that is cut away there or not
    bool has(double u, double v) const;               // on a face: whether it isn't; faster than projecting
    double least_distance(Vec3 point) const;          // the object may be farther off, but no nearer; found at once

private:
    struct Object;
    Result<std::shared_ptr<Object>> m_object;
};

}  // namespace QDS::Zelt
