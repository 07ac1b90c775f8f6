// Where a feature stands in its plane, from the dimensions that position it. First they turn it, then the point is
// found where lines and circles of the plane meet. All is in the plane's own coordinates, angles are in radians.
#pragma once
#include <optional>

#include "featureops/modl.h"

enum RPO_method_e {  // in the order of the Positioning dialog
    RPO_horizontal,
    RPO_vertical,
    RPO_parallel,
    RPO_perpendicular,
    RPO_parallel_at_distance,
    RPO_angular,
    RPO_point_onto_point,
    RPO_point_onto_line,
    RPO_line_onto_line
};
constexpr RPO_method_e last_of(RPO_method_e) { return RPO_line_onto_line; }
constexpr bool RPO_joins_lines(RPO_method_e method) {
    return method == RPO_parallel_at_distance || method == RPO_angular || method == RPO_line_onto_line;
}
constexpr bool RPO_needs_line(RPO_method_e method) {  // of the target
    return RPO_joins_lines(method) || method == RPO_perpendicular || method == RPO_point_onto_line;
}
constexpr bool RPO_is_onto(RPO_method_e method) { return method >= RPO_point_onto_point; }  // its value is always 0

struct RPO_piece_s {        // a point, a line or a circle, as it lies in the plane
    QDS::Zelt::Vec3 point;  // of a tool as it lies when the feature stands at 0 and isn't turned
    QDS::Zelt::Vec3 along;  // from RPO_ask_line_direction; 0 for what is no line
    double radius = 0;      // of a circle whose near side is meant
    int sense = 0;          // 1 where `along` runs as the piece itself does, else -1
    double turn = 0;        // of a target: how the piece itself lies, and turns
};

QDS::Zelt::Vec3 RPO_ask_line_direction(QDS::Zelt::Vec3 along);

struct RPO_constraint_s {
    RPO_method_e method;
    RPO_piece_s target, tool;
    int side = 1;  // on which the tool lies of the target while the value is above 0
    double value = 0;
    std::string name{};  // for messages
    double turn = 0;     // from the plane's x axis to what is horizontal
};

struct RPO_solution_s {
    MODL_place_s place;
    int open = 0;               // directions that the dimensions leave to the user
    bool has_needless = false;  // a dimension that fixes nothing which wasn't fixed already
};
// What is left open stays as near to the start as possible, and on its side. Throws a Zelt::Failure that names the
// dimension which can't hold together with the others. Whatever is round can't be turned.
RPO_solution_s RPO_solve(const std::vector<RPO_constraint_s>& constraints, const MODL_place_s& start, bool is_round);

// Of what is horizontal, or vertical.
QDS::Zelt::Vec3 RPO_ask_axis(RPO_method_e method, double turn);
// Of a distance: the way in which the tool goes as the value grows; 0 where that may be any.
QDS::Zelt::Vec3 RPO_ask_measured_direction(const RPO_constraint_s& constraint);

// The value that the dimension would have with the feature there; on the other side it is negative.
double RPO_measure(const RPO_constraint_s& constraint, const MODL_place_s& place);
// The tool's point there: for a line's foot, and to draw it.
QDS::Zelt::Vec3 RPO_ask_tool_point(const RPO_constraint_s& constraint, const MODL_place_s& place);
QDS::Zelt::Vec3 RPO_ask_target_point(const RPO_constraint_s& constraint, QDS::Zelt::Vec3 tool_point);
