// Points that follow the model. Members that aren't explained are the tags of objects of that kind.
#pragma once
#include "spacework/so_method.h"

struct POINT_between_points_parms {
    tag_t point1, point2;
    tag_t fraction;  // a scalar: 0 at the first point, 1 at the second
    QDS::Math::Point3 compute() const;
    void fields(auto& archive) { archive(point1, point2, fraction); }
};
