// Closest points of objects as the user sees them: in the space and unit of the displayed part, and where they have
// been moved to. A transform is a 4x4 matrix by rows, or null.
#pragma once
#include "modelstore/solid.h"
#include "zelt/weigh.h"

QDS::Math::Transform PX_ask_seen_transform(tag_t object);  // from its own space, or its prototype's
// As its part has it, and where it stands. Of a component, all its bodies; none for what has no shape.
std::vector<QDS::Zelt::Placed> PX_ask_placed(tag_t object);
// Of a component, all its bodies.
QDS::Zelt::Shape PX_ask_seen_shape(tag_t object, const double* transform = nullptr);  // null for what has none
QDS::Math::Point3 PX_ask_point_on(tag_t object);  // near its middle, where one would point at it

// 0, or an error code with the points as they were. Of equal distances the one nearest to the help points counts.
int pxclso_xfrm(tag_t a, const QDS::Math::Point3& near_a, const double* transform_a, tag_t b,
                const QDS::Math::Point3& near_b, const double* transform_b, QDS::Math::Point3 closest[2]);
int pxclpt_xfrm(const QDS::Math::Point3& point, tag_t object, const double* transform, QDS::Math::Point3* closest);
