// What is measured, and how: the record that the functions for a single measurement (JAUTL_SINGLE_MEASURE_…) read. It
// is a part of the working record of every measure dialog.
#pragma once
#include <vector>

#include "corebase/om.h"
#include "numerix/vec3.h"

// ---- The kinds of a distance: its method ----
enum {
    JA_DISTANCE_OBJECTS = 0,
    JA_DISTANCE_COLLECTORS = 1,
    JA_DISTANCE_PROJECTED = 2,
    JA_DISTANCE_PROJECTED_COLLECTORS = 3,
    JA_DISTANCE_SCREEN = 4,
    JA_DISTANCE_LENGTH = 5,  // of curves
    JA_DISTANCE_RADIUS = 6,
    JA_DISTANCE_DIAMETER = 7,
    JA_DISTANCE_PATH_BETWEEN_POINTS = 8,
    JA_DISTANCE_PATH_ALONG_OBJECTS = 9,
    JA_DISTANCE_COMPONENT_SETS = 10
};
enum {  // its result
    JA_NO_MODE = 0,
    JA_MINIMUM = 1,
    JA_LOCAL_MINIMUM = 2,  // near the points where the objects were picked
    JA_MAXIMUM = 3,
    JA_PROJECTED_MINIMUM = 4,
    JA_PROJECTED_MAXIMUM = 5
};
enum {  // how an input was given
    JA_NO_INPUT = 0,
    JA_POINT_INPUT = 1,  // by its coordinates: a point made for this measurement
    JA_OBJECT_INPUT = 2,
    JA_DIRECTION_INPUT = 3,  // of an angle: an object that is a direction and nothing else
    JA_VECTOR_INPUT = 4
};

// ---- Angles ----
enum { JA_ANGLE_POINTS, JA_ANGLE_OBJECTS, JA_ANGLE_SCREEN };  // the method
enum { JA_ANGLE_3D, JA_ANGLE_IN_WCS_PLANE, JA_TRUE_ANGLE };   // the result
enum { JA_NEAR_START = 2, JA_NEAR_END = 3 };                  // the qualifier of a curve: where it was picked
enum { JA_NO_END, JA_FROM_END, JA_FROM_START };               // what a measure keeps of that: where the arm begins
constexpr int JA_qualifier_of_end(int end) {
    return end == JA_FROM_START ? JA_NEAR_START : end == JA_FROM_END ? JA_NEAR_END : 0;
}

// ---- Extremes and points ----
enum { JA_EXTREME_POINT, JA_EXTREME_RADIUS, JA_EXTREME_ANGLE, JA_EXTREME_AREA };  // the method
enum { JA_LEAST, JA_GREATEST };                                                   // the result
enum { JA_POINT_IN_WCS, JA_POINT_ABSOLUTE, JA_POINT_IN_CSYS };                    // the result of a point
enum { JA_KIND_POLAR_RADIUS = 13, JA_KIND_POLAR_ANGLE, JA_KIND_EXTREME_POINT, JA_KIND_POLAR_AREA, JA_KIND_POINT = 20 };

constexpr double JA_exact_enough = 1e-6;  // facets that are as accurate count as exact

struct DLOG__ja_data_t {
    int ja_kind = 0;  // of a stored extreme or point: JA_KIND_...
    int method = 0;
    int create_option = 0;  // of an angle: 1 for the reflex one
    int result_kind = 0;
    int input_kind[3] = {};
    tag_t inputs[3] = {};
    QDS::Math::Point3 input_points[3];  // where the inputs were picked
    std::vector<tag_t> objects;         // the first set: members of its collector, or curves
    tag_t unit_type = NULL_TAG;         // of the result
    tag_t area_unit = NULL_TAG, volume_unit = NULL_TAG, mass_unit = NULL_TAG, length_unit = NULL_TAG,
          weight_unit = NULL_TAG;  // of the results of a body
    tag_t work_part = NULL_TAG;    // when the measurement began
    QDS::Math::Point3 screen_points[3];
    double display_factors[13] = {0.99, 0.99, 1, 1};  // accuracy: of faces the first, of bodies the other twelve
    int inner_option = 1;                             // of bodies: how those twelve are meant
    bool exact = true;                                // no input is a component in a simplified representation
    tag_t collectors[2] = {};                         // take the place of the two sets of objects
    std::vector<tag_t> objects2;

    bool operator==(const DLOG__ja_data_t&) const = default;
    void fields(auto& archive) {
        archive(ja_kind, method, create_option, result_kind, input_kind, inputs, input_points, objects, unit_type,
                area_unit, volume_unit, mass_unit, length_unit, weight_unit, work_part, screen_points, display_factors,
                inner_option, exact, collectors, objects2);
    }
};
