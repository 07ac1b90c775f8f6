// Coordinate systems and planes as entities.
#pragma once
#include "spacework/so_method.h"

// ---- Coordinate systems ----
struct CSYSTEM_value_s {
    QDS::Math::Point3 origin{};
    QDS::Math::Matrix3 axes{};
    int subtype = RM_cartesian;
    bool operator==(const CSYSTEM_value_s&) const = default;
    void fields(auto& archive) { archive(origin, axes, subtype); }
};
SO_description_s SO_describe(const CSYSTEM_value_s& csys);
namespace QDS {
using CSYSTEM = SO_valued<CSYSTEM_value_s>;
}

// Where the transform is; its scale doesn't count.
struct CSYSTEM_xform_parms {
    tag_t xform;
    int subtype = RM_cartesian;
    CSYSTEM_value_s compute() const;
    void fields(auto& archive) { archive(xform, subtype); }
};

// Its origin and axes, with a scale of 1; an occurrence's are those in its assembly. Throws for what is none.
QDS::Math::Transform v6062(tag_t csys);
tag_t CSYSTEM_ask_xform(tag_t csys);  // null for a fixed one; an occurrence goes by what it shows

// An internal one that only stands between a coordinate system and what is placed from it answers that coordinate
// system, or null when it is gone. Any other answers itself.
tag_t RetrieveParentCSYSTEMOfIntermediateCSYSTEM(tag_t csys);

// ---- Planes ----
struct PLANE_value_s {
    QDS::Math::Point3 origin{};
    QDS::Math::Vector3 normal{0, 0, 1};  // of length 1
    bool operator==(const PLANE_value_s&) const = default;
    void fields(auto& archive) { archive(origin, normal); }
};
SO_description_s SO_describe(const PLANE_value_s& plane);

struct PLANE_coincident_parms {
    tag_t planar;
    bool flip = false;
    PLANE_value_s compute() const;
    void fields(auto& archive) { archive(planar, flip); }
};

// Of a plane, a datum plane or a flat face, whose normal points out of its body. Throws for anything else.
PLANE_value_s DatumGetPlanarObjectData(tag_t planar);

// Axes of a plane: Z is its normal, X level where it can be.
QDS::Math::Matrix3 PLANE_ask_matrix(const QDS::Math::Vector3& normal);

// None where they have no single point in common.
std::optional<QDS::Math::Point3> PLANE_intersect(const PLANE_value_s& a, const PLANE_value_s& b,
                                                 const PLANE_value_s& c);
