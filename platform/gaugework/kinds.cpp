#include "gaugework/kinds.h"

#include <algorithm>

#include "gaugework/angles.h"
#include "gaugework/extremes.h"
#include "gaugework/points.h"
#include "gaugework/properties.h"
#include "gaugework/single_measure.h"
#include "modelaid/px.h"
#include "modelstore/context.h"
#include "modelstore/unit.h"

using QDS::Math::Point3;
using QDS::Math::Vector3;
using namespace QDS::Part::Unit;
using Definition = SCALAR_definition_s;
using Results = SCALAR_result_s;

// ---- How they are taken ----
static int measure_distance(const Definition& data, Results* results) {
    Vector3 direction;
    if (MEASURE_ask_way(&data).projects)
        if (const int error = JAUTL_ask_direction(data.inputs[2], &direction)) return error;
    const int error = JAUTL_SINGLE_MEASURE_setup_ruler(&data, true, results->points, &direction);
    results->approximate = JAUTL_SINGLE_MEASURE_ask_approximate(&data);
    results->values = {JAUTL_SINGLE_MEASURE_ruler_length(results->points, false, NULL_TAG, NULL_TAG)};
    return error;
}
static int measure_sets(const Definition& data, Results* results) {
    auto& [start, end, third] = results->points;
    return JAUTL_SINGLE_MEASURE_ask_collector_distance(&data, &results->values[0], &start, &end, &third);
}
static int measure_length(const Definition& data, Results* results) {
    const auto curves = JAUTL_ask_objects(&data);
    for (const tag_t curve : MEASURE_ask_present(curves)) {
        double length = 0;
        bool approximate = false;
        if (const int error =
                JAUTL_SINGLE_MEASURE_ask_arc_length(curve, NULL_TAG, NULL_TAG, data.exact, &length, &approximate))
            return error;
        results->values[0] += length;
        results->approximate |= approximate;
    }
    return curves.empty() ? MEASURE_input_lost : 0;
}
static int measure_bodies(const Definition& data, Results* results) {
    double values[5];
    Point3 label_point;
    Vector3 moments;
    QDS::Math::Matrix3 axes;
    const int error =
        JAUTL_MEASURE_BODIES_calculate_properties(&data, values, &results->points[1], &label_point, &moments, &axes);
    if (error) return error;
    results->values = {values[1], values[0], values[2], values[3], values[4]};
    results->as_steel = 0;
    std::vector<tag_t> all;
    for (const tag_t object : JAUTL_ask_objects(&data)) {  // an assembly is walked through only once for both
        const std::vector<tag_t> bodies = MEASURE_ask_solid_bodies(object);
        if (MEASURE_count_as_steel(bodies) > 0) ++*results->as_steel;
        std::ranges::copy(bodies, std::back_inserter(all));
    }
    results->doubled = MEASURE_find_doubled(all).size();
    return 0;
}
static int measure_faces(const Definition& data, Results* results) {
    return JAUTL_MEASURE_FACES_calculate_properties(&data, &results->values[0], &results->values[1]);
}
static int measure_point(const Definition& data, Results* results) {
    auto& [origin, point, third] = results->points;
    QDS::Math::Transform system;
    if (const int error = MEASURE_ask_point(data.inputs[0], &point)) return error;
    if (const int error = data.inputs[1] ? MEASURE_ask_coordinate_system(data.inputs[1], &system) : 0) return error;
    origin = system.origin;
    const auto [x, y, z] = system.axes * (point - origin);
    results->values = {x, y, z};
    return 0;
}

static int find_angle_of_objects(Definition data, Point3 angle[3]) {
    Vector3 arms[2];
    for (int i = 0, point_type; i < 2; ++i) {
        const tag_t object = data.inputs[i];
        if (!JAUTL_MEASURE_MANAGER_tag_ok(object)) return MEASURE_input_lost;
        if (!JAUTL_SINGLE_MEASURE_calculate_point_and_vector(object, PX_ask_point_on(object),
                                                             JA_qualifier_of_end(data.ends[i]), data.exact,
                                                             &data.input_points[i], &arms[i], &point_type))
            return MEASURE_no_direction;
    }
    if (data.result_kind == JA_TRUE_ANGLE)
        return JAUTL_SINGLE_MEASURE_calculate_true_angle(&data, angle) ? 0 : MEASURE_no_angle;
    angle[1] = data.input_points[0];
    angle[0] = angle[1] + arms[0];
    angle[2] = angle[1] + arms[1];
    return 0;
}
static int find_angle_of_points(const Definition& data, Point3 angle[3]) {
    for (int i = 0; i < 3; ++i)
        if (const int error = MEASURE_ask_point(data.inputs[i], &angle[i])) return error;
    return 0;
}
static int measure_angle(const Definition& data, Results* results) {
    Point3 angle[3];
    if (const int error =
            data.method == JA_ANGLE_POINTS ? find_angle_of_points(data, angle) : find_angle_of_objects(data, angle))
        return error;
    if (const int error = JAUTL_SINGLE_MEASURE_update_ruler_line(&data, angle, results->points)) return error;
    results->values = {Convert(GetTypeWithName(MEASURE_ANGLE, "Radian"),
                               GetBaseType(CONTEXT_ask_root_part(), MEASURE_ANGLE),
                               JAUTL_SINGLE_MEASURE_calculate_angle(&data, NULL_TAG, NULL_TAG, results->points))};
    return 0;
}

static int measure_extreme_point(const Definition& data, Results* results) {
    std::vector<Point3> all;
    Point3& point = results->points[0];
    const int error = JAUTL_SINGLE_MEASURE_ask_extreme_point(&data, &point, &all);
    results->values = {point.x, point.y, point.z};
    return error;
}
static int measure_polar(const Definition& definition, Results* results) {
    DLOG__ja_data_t data = definition;
    data.unit_type = NULL_TAG;  // results are kept in base units
    auto& [start, end, third] = results->points;
    double* value = &results->values[0];
    Vector3 axis;
    if (data.method == JA_EXTREME_ANGLE)
        return JAUTL_SINGLE_MEASURE_ask_extreme_angle(&data, value, &end, &third, &start, &axis);
    if (data.method == JA_EXTREME_AREA) return JAUTL_SINGLE_MEASURE_ask_extreme_area(&data, value, &start, &end, &axis);
    return JAUTL_SINGLE_MEASURE_ask_extreme_radius(&data, value, &start, &end, &axis);
}

// ---- Their rows ----
namespace {
struct Kind {
    SCALAR_kind_e kind;
    const char* title;
    std::vector<MEASURE_output_s> outputs;
    int (*measure)(const Definition& data, Results* results);
    MEASURE_rules_s rules;
};
}  // namespace
static const Kind& ask_kind(SCALAR_kind_e kind) {
    using Outputs = std::vector<MEASURE_output_s>;
    static const Outputs coordinates{{"X", MEASURE_LENGTH}, {"Y", MEASURE_LENGTH}, {"Z", MEASURE_LENGTH}},
        distance{{"Distance", MEASURE_LENGTH}}, length{{"Length", MEASURE_LENGTH}}, radius{{"Radius", MEASURE_LENGTH}},
        angle{{"Angle", MEASURE_ANGLE}}, of_faces{{"Area", MEASURE_AREA, 0}, {"Perimeter", MEASURE_LENGTH, 1}},
        of_bodies{{"Surface Area", MEASURE_AREA, 1},
                  {"Volume", MEASURE_VOLUME, 0},
                  {"Mass", MEASURE_MASS, 2},
                  {"Radius of Gyration", MEASURE_LENGTH, 3},
                  {"Weight", MEASURE_FORCE, 4}};

    using Rules = MEASURE_rules_s;
    static const Rules point{.topic = MEASURE_of_point, .inputs = 1, .needs_feature = true},
        extreme{.topic = MEASURE_of_extremes, .sets = 1, .needs_feature = true},
        curves{.topic = MEASURE_of_length, .sets = 1}, faces{.topic = MEASURE_of_faces, .sets = 1},
        bodies{.topic = MEASURE_of_bodies, .sets = 1, .is_weighed = true},
        round{.topic = MEASURE_of_distance, .inputs = 1},
        two_objects{
            .topic = MEASURE_of_distance, .inputs = 2, .ruler = MEASURE_ruler_checked, .is_gap = true, .moves = true},
        two_components{
            .topic = MEASURE_of_distance, .inputs = 2, .ruler = MEASURE_ruler_kept, .is_gap = true, .moves = true},
        two_sets{.topic = MEASURE_of_distance, .sets = 2, .ruler = MEASURE_ruler_kept, .is_gap = true, .moves = true},
        two_arms{.topic = MEASURE_of_angle, .inputs = 2, .moves = true},
        three_points{.topic = MEASURE_of_angle, .inputs = 3, .moves = true}, general{.topic = MEASURE_in_general},
        general_gap{.topic = MEASURE_in_general, .is_gap = true};
    static const auto in_one_place = [](int inputs) {
        Rules rules = two_objects;
        rules.inputs = inputs;
        rules.stays_in_place = true;
        return rules;
    };

    static const Kind kinds[] = {
        {SCALAR_point, "Measure Point", coordinates, measure_point, point},
        {SCALAR_extreme_point, "Measure Extreme", coordinates, measure_extreme_point, extreme},
        {SCALAR_polar_radius, "Measure Extreme", radius, measure_polar, extreme},
        {SCALAR_polar_area, "Measure Extreme", radius, measure_polar, extreme},
        {SCALAR_polar_angle, "Measure Extreme", angle, measure_polar, extreme},
        {SCALAR_component_sets, "Measure Distance", distance, measure_distance, two_components},
        {SCALAR_collectors, "Measure Distance", distance, measure_sets, two_sets},
        {SCALAR_projected_collectors, "Measure Distance", distance, measure_sets, two_sets},
        {SCALAR_length, "Measure Length", length, measure_length, curves},
        {SCALAR_distance, "Measure Distance", distance, measure_distance, two_objects},
        {SCALAR_maximum_distance, "Measure Distance", distance, measure_distance, two_objects},
        {SCALAR_projected_distance, "Measure Distance", distance, measure_distance, in_one_place(3)},
        {SCALAR_local_distance, "Measure Distance", distance, measure_distance, in_one_place(2)},
        {SCALAR_arc_diameter, "Measure Distance", distance, measure_distance, round},
        {SCALAR_arc_radius, "Measure Distance", distance, measure_distance, round},
        {SCALAR_angle, "Measure Angle", angle, measure_angle, two_arms},
        {SCALAR_angle_3_points, "Measure Angle", angle, measure_angle, three_points},
        {SCALAR_mass, "Measure Bodies", of_bodies, measure_bodies, bodies},
        {SCALAR_area, "Measure Faces", of_faces, measure_faces, faces},
        {SCALAR_generic, "Measure Distance", distance, measure_distance, general_gap},
        {SCALAR_generic_angle, "Measure Angle", angle, measure_angle, general},
        {SCALAR_generic_angle_3_points, "Measure Angle", angle, measure_angle, general}};
    return *std::ranges::find(kinds, kind, &Kind::kind);
}

const MEASURE_rules_s& MEASURE_ask_rules(SCALAR_kind_e kind) { return ask_kind(kind).rules; }
const std::vector<MEASURE_output_s>& MEASURE_ask_outputs(SCALAR_kind_e kind) { return ask_kind(kind).outputs; }
const char* MEASURE_ask_title(SCALAR_kind_e kind) { return ask_kind(kind).title; }
std::size_t MEASURE_ask_output(SCALAR_kind_e kind, int result_kind) {
    const std::vector<MEASURE_output_s>& outputs = MEASURE_ask_outputs(kind);
    if (outputs.front().result_kind < 0) return 0;
    return std::ranges::find(outputs, result_kind, &MEASURE_output_s::result_kind) - outputs.begin();
}
int MEASURE_compute(const Definition& definition, Results* results) {
    const Kind& kind = ask_kind(definition.kind);
    results->values.resize(kind.outputs.size());
    return kind.measure(definition, results);
}

// ---- Distances ----
const MEASURE_way_s& MEASURE_ask_way(int method) {
    static constexpr MEASURE_way_s ways[] = {
        {.method = JA_DISTANCE_OBJECTS, .takes = MEASURE_takes_two, .displaced = JA_LOCAL_MINIMUM},
        {.method = JA_DISTANCE_COLLECTORS, .takes = MEASURE_takes_sets, .displaced = JA_PROJECTED_MAXIMUM},
        {.method = JA_DISTANCE_PROJECTED, .takes = MEASURE_takes_two, .projects = true, .displaced = JA_MINIMUM},
        {.method = JA_DISTANCE_PROJECTED_COLLECTORS, .takes = MEASURE_takes_sets, .projects = true},
        {.method = JA_DISTANCE_SCREEN, .takes = MEASURE_takes_places},
        {.method = JA_DISTANCE_LENGTH, .takes = MEASURE_takes_curves},
        {.method = JA_DISTANCE_RADIUS,
         .takes = MEASURE_takes_round,
         .displaced = JA_PROJECTED_MAXIMUM,
         .line_style = -1,
         .sign = "R ",
         .find_ends = JAUTL_SINGLE_MEASURE_ask_radius},
        {.method = JA_DISTANCE_DIAMETER,
         .takes = MEASURE_takes_round,
         .displaced = JA_PROJECTED_MAXIMUM,
         .line_style = 1,
         .sign = "D ",
         .find_ends = JAUTL_SINGLE_MEASURE_ask_diameter},
        {.method = JA_DISTANCE_PATH_BETWEEN_POINTS, .takes = MEASURE_takes_its_ends},
        {.method = JA_DISTANCE_PATH_ALONG_OBJECTS, .takes = MEASURE_takes_path},
        {.method = JA_DISTANCE_COMPONENT_SETS, .takes = MEASURE_takes_components}};
    static constexpr MEASURE_way_s unknown{.method = -1, .takes = MEASURE_takes_nothing};
    const auto found = std::ranges::find(ways, method, &MEASURE_way_s::method);
    return found == std::end(ways) ? unknown : *found;
}
