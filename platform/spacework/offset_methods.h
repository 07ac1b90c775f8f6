// Offsets that follow the model. Members that aren't explained are scalars; angles are in radians.
#pragma once
#include "spacework/so_method.h"

struct OFFSET_three_scalars_parms {
    tag_t scalars[3];
    QDS::Math::Vector3 compute() const;
    void fields(auto& archive) { archive(scalars); }
};
struct OFFSET_cylindrical_parms {
    tag_t radius, angle, zdelta;
    QDS::Math::Vector3 compute() const;
    void fields(auto& archive) { archive(radius, angle, zdelta); }
};
struct OFFSET_spherical_parms {
    tag_t radius;
    tag_t angle1, angle2;  // about Z from X; then up from the XY plane
    QDS::Math::Vector3 compute() const;
    void fields(auto& archive) { archive(radius, angle1, angle2); }
};
struct OFFSET_dir_dist_parms {
    tag_t direction;  // a direction
    tag_t distance;
    QDS::Math::Vector3 compute() const;
    void fields(auto& archive) { archive(direction, distance); }
};
struct OFFSET_extract_parms {  // an offset, turned and scaled by a transform
    tag_t offset, xform;
    QDS::Math::Vector3 compute() const;
    void fields(auto& archive) { archive(offset, xform); }
};
