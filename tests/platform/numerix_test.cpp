// Vectors and orientations, and the conventions that all libraries rely on.
#include <gmock/gmock.h>

#include <cmath>

#include "modelstore/part.h"
#include "numerix/mtx3.h"

using QDS::Math::Matrix3;
using QDS::Math::Point3;
using QDS::Math::Vector3;

namespace {

const double pi = std::acos(-1.0);
const Vector3 x{1, 0, 0}, y{0, 1, 0}, z{0, 0, 1};

TEST(Numerix, RowsOfAMatrixAreTheAxesOfItsSpace) {
    const Matrix3 turned{y, -x, z};  // a quarter turn about z
    const Matrix3 tilted{x, z, -y};  // a quarter turn about x
    EXPECT_EQ((Point3{10, 0, 0} + Vector3{2, 3, 4} * turned), (Point3{7, 2, 4}));
    EXPECT_EQ((turned * Vector3{-3, 2, 4}), (Vector3{2, 3, 4}));
    // The tilted axes stand in the turned space: their y is its z, their z its -y, which is x.
    EXPECT_EQ(MTX3_multiply(turned, tilted), (Matrix3{y, z, x}));
}

TEST(Numerix, AnglesHaveASignAboutTheirAxis) {
    EXPECT_DOUBLE_EQ(VEC3_angle_between(x, y, z), pi / 2);
    EXPECT_DOUBLE_EQ(VEC3_angle_between(y, 3 * x, z), -pi / 2);
    EXPECT_DOUBLE_EQ(VEC3_angle_between(x, -x, z), pi);
    EXPECT_NEAR(VEC3_angle_between(x, {1, 1e-9, 0}, z), 1e-9, 1e-20);  // where a cosine would see nothing
}

TEST(Numerix, WhatHasNoDirectionStaysAsItIs) {
    Vector3 none{1e-11, 0, 0}, some{0, 3, 4};
    EXPECT_EQ(VEC3_unitize(none), 0);
    EXPECT_EQ(none.x, 1e-11);
    EXPECT_EQ(VEC3_unitize(some), 5);
    EXPECT_EQ(some, (Vector3{0, 0.6, 0.8}));
    Matrix3 axes;
    EXPECT_FALSE(MTX3_init(axes, x, -2 * x));
    EXPECT_TRUE(MTX3_init(axes, 2 * y, {-1e-6, 5, 0}));
    EXPECT_EQ(axes, (Matrix3{y, -x, z}));
}

TEST(Numerix, ParallelAndPerpendicularWithinAnAngle) {
    EXPECT_TRUE(VEC3_is_parallel(x, {-1e6, 1e-5, 0}, 1e-10));
    EXPECT_FALSE(VEC3_is_parallel(x, {1, 1e-9, 0}, 1e-10));
    EXPECT_TRUE(VEC3_is_perpendicular(x, {1e-5, 1, 0}, 1.75e-5));
    EXPECT_FALSE(VEC3_is_perpendicular(x, {2e-5, 1, 0}, 1.75e-5));
}

TEST(Context, AdjustsBetweenTheUnitsOfThePartsOnly) {
    CONTEXT_set_root_part(PART_create("frame", "", PART_metric));
    Point3 point{1, 2, 4};
    CONTEXT_adjust_point(CONTEXT_work_space, point, CONTEXT_displayed_space, point);
    EXPECT_EQ(point, (Point3{1, 2, 4}));
    CONTEXT_set_work_part(PART_create("bolt", "", PART_english));
    CONTEXT_adjust_point(CONTEXT_work_space, point, CONTEXT_displayed_space, point);
    EXPECT_EQ(point, (Point3{25.4, 50.8, 101.6}));
    CONTEXT_adjust_point(CONTEXT_displayed_space, point, CONTEXT_work_space, point);
    EXPECT_EQ(point, (Point3{1, 2, 4}));
    Vector3 direction;
    CONTEXT_adjust_direction(CONTEXT_work_space, z, CONTEXT_displayed_space, direction);
    EXPECT_EQ(direction, z);
}

}  // namespace
