// Distances of the bracket's objects against closed formulas.
#include <cmath>

#include "distance.h"
#include "featureops/modl.h"
#include "gaugework/asmo.h"
#include "modelaid/px.h"
#include "modelstore/object_facts.h"
#include "tests/support/script.h"
#include "viewkit/dss_view.h"

using QDS::Math::Point3;

namespace {

constexpr const char *upper = "Extrude(3) top", *lower = "Extrude(3) bottom", *front = "Extrude(3) side 1",
                     *back = "Extrude(3) side 3", *hole = "Hole(4) wall", *pocket = "Hole(5) wall",
                     *axis = "Datum Axis(7) axis", *point = "Point(8) point";

TEST_F(Distance, ClosedFormulas) {
    const double across = 2 * (std::hypot(34, 14) + 6);
    const struct {
        int method, mode;
        std::vector<std::string> objects;
        double value;
    } cases[] = {
        {JA_DISTANCE_OBJECTS, JA_MINIMUM, {upper, lower}, 12},
        {JA_DISTANCE_OBJECTS, JA_MINIMUM, {front, back}, 40},
        {JA_DISTANCE_OBJECTS, JA_MINIMUM, {hole, pocket}, 40 - 4 - 10},
        {JA_DISTANCE_OBJECTS, JA_MAXIMUM, {hole, pocket}, std::hypot(40 + 4 + 10, 12)},
        {JA_DISTANCE_OBJECTS, JA_MAXIMUM, {upper, lower}, std::hypot(across, 12)},
        {JA_DISTANCE_OBJECTS, JA_MINIMUM, {point, hole}, 40 - 4},
        {JA_DISTANCE_RADIUS, JA_MINIMUM, {hole}, 4},
        {JA_DISTANCE_DIAMETER, JA_MINIMUM, {pocket}, 20},
        {JA_DISTANCE_RADIUS, JA_MINIMUM, {"Extrude(3) top / Hole(4) wall"}, 4},
    };
    for (const auto& [method, mode, objects, value] : cases) {
        EXPECT_NEAR(measure(method, mode, objects), value, 1e-6)
            << objects.front() << ", method " << method << ", mode " << mode;
        EXPECT_EQ(record.error_code, 0);
    }
}

MATCHER_P3(IsAt, x, y, z, "") { return VEC3_mag(arg - Point3{double(x), double(y), double(z)}) < 1e-6; }

TEST_F(Distance, ProjectedDistances) {
    const std::string corner = "Extrude(3) side 2 / Edge Blend(6) (Extrude(3) side 1 / side 2)";  // at (80, 6)
    const struct {
        int mode;
        std::vector<std::string> objects;
        double value;
    } cases[] = {{JA_MINIMUM, {point, corner}, 20},
                 {JA_PROJECTED_MINIMUM, {hole, pocket}, 26},
                 {JA_PROJECTED_MAXIMUM, {hole, pocket}, 54},
                 {JA_PROJECTED_MINIMUM, {hole, front}, 0}};
    for (const auto& [mode, objects, value] : cases) {
        begin(JA_DISTANCE_PROJECTED, mode, objects);
        record.direction_object = find("Extrude(3) bottom / side 1");
        record.direction = {-2, 0, 0};
        EXPECT_NEAR(measure(), value, 1e-6) << objects.front() << ", mode " << mode;
        if (objects[1] != corner) continue;
        EXPECT_THAT(record.points[1], IsAt(80, 20, record.points[0].z));
        EXPECT_THAT(record.points[2], IsAt(80, 6, record.points[0].z));
    }
}

TEST_F(Distance, ScreenDistancesAreMeasuredInTheViewsPlane) {
    DSS_VIEW_change(DSS_VIEW_ask_work_view(), {.axes = {{0, 1, 0}, {0, 0, 1}, {1, 0, 0}}, .centre = {7, 0, 0}});
    begin(JA_DISTANCE_SCREEN, JA_MINIMUM, {});
    record.input_kind[0] = record.input_kind[1] = JA_POINT_INPUT;
    const Point3 from{100, 3, 1}, to{-100, 3, 5};
    DLOG__convert_point_to_vdc(&from, &record.vdc_points[0]);
    DLOG__convert_point_to_vdc(&to, &record.vdc_points[1]);
    EXPECT_NEAR(measure(), 4, 1e-9);
    EXPECT_THAT(record.points[1], IsAt(7, 3, 5));
}

// ---- Objects that assembly motion has taken elsewhere ----
tag_t moved_object;
double motion[16];
void move(tag_t object, std::initializer_list<double> transform) {
    moved_object = object;
    std::ranges::copy(transform, motion);
    MEASURE_register_asmo_transform_cb([](tag_t asked, double found[16]) {
        if (asked != moved_object) return false;
        std::ranges::copy(motion, found);
        return true;
    });
}

TEST_F(Distance, DisplacedObjectsAreMeasuredWhereTheyAreSeen) {
    move(find(hole), {1, 0, 0, -10, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1});
    const struct {
        int method, mode;
        std::vector<std::string> objects;
        double value;
    } cases[] = {
        {JA_DISTANCE_OBJECTS, JA_MINIMUM, {hole, pocket}, 36},
        {JA_DISTANCE_OBJECTS, JA_MAXIMUM, {pocket, hole}, std::hypot(64, 12)},
        {JA_DISTANCE_OBJECTS, JA_MINIMUM, {point, hole}, 46},
        {JA_DISTANCE_RADIUS, JA_MINIMUM, {hole}, 4},
    };
    for (const auto& [method, mode, objects, value] : cases) {
        begin(method, mode, objects);
        for (int i = 0; i < 2; ++i) record.transformed[i] = record.inputs[i] == moved_object;
        record.input_points[0] = PX_ask_point_on(record.inputs[0]);
        EXPECT_NEAR(measure(), value, 1e-6) << objects.front() << ", method " << method << ", mode " << mode;
        EXPECT_FALSE(DLOG__get_dist_save_sensitivity(&record));
    }
}

TEST_F(Distance, PointsMayBeGivenByTheirCoordinates) {
    move(find(pocket), {1, 0, 0, 5, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1});
    for (const bool displaced : {false, true}) {
        begin(JA_DISTANCE_OBJECTS, JA_MINIMUM, {pocket});
        record.input_kind[1] = JA_POINT_INPUT;
        record.input_points[1] = {20, 20, 10};
        record.transformed[0] = displaced;
        EXPECT_NEAR(measure(), displaced ? 35 : 30, 1e-6);
        EXPECT_THAT(record.points[1], IsAt(20, 20, 10));
    }
}

TEST_F(Distance, DatumAxes) {
    MODL_create_feature(part, "Datum Axis", "Datum Axis(9)", {TAG_ask<MODL_feature>(find("Hole(5)"))});
    UPDATE_do_update();
    const tag_t other = find("Datum Axis(9) axis");
    begin(JA_DISTANCE_OBJECTS, JA_MINIMUM, {axis, "Datum Axis(9) axis"});
    record.transformed[1] = true;

    move(other, {1, 0, 0, 0, 0, 0, -1, 0, 0, 1, 0, 0, 0, 0, 0, 1});  // now along y, at (60, ., 20)
    EXPECT_NEAR(measure(), 40, 1e-9);
    EXPECT_THAT(record.points[0], IsAt(20, 20, 20));
    EXPECT_THAT(record.points[1], IsAt(60, 20, 20));

    move(other, {1, 0, 0, -40, 0, 0, -1, 0, 0, 1, 0, 0, 0, 0, 0, 1});  // through the first
    EXPECT_NEAR(measure(), 0, 1e-9);

    move(other, {1, 0, 0, 0, 0, 1, 0, 30, 0, 0, 1, 0, 0, 0, 0, 1});  // parallel
    EXPECT_NEAR(measure(), 50, 1e-9);
}

TEST_F(Distance, TheAxisOfAFaceGoesWhereTheFaceHasGone) {
    const tag_t line = RM_create_entity(part, *QDS::Zelt::line({20, 20, 0}, {20, 20, 12}))->tag();
    RM_facts(line).axis_face = find(hole);
    move(find(hole), {1, 0, 0, -10, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1});
    const std::size_t count = RM_ask_entities_of_part(part).size();
    begin(JA_DISTANCE_OBJECTS, JA_MINIMUM, {pocket, hole});
    record.inputs[1] = line;
    record.transformed[1] = true;
    EXPECT_NEAR(measure(), 60 - 10 - 10, 1e-6);
    UPDATE_do_update();
    EXPECT_EQ(RM_ask_entities_of_part(part).size(), count);
}

TEST_F(Distance, DisplacedFacetsAreApproximateAndWhatFollowsIsNot) {
    RM_facts(find(hole)).kind = {RM_facet_body};
    for (const char* object : {hole, front}) {
        const bool before = record.approximate;
        begin(JA_DISTANCE_OBJECTS, JA_MINIMUM, {object, pocket});
        record.approximate = before;
        record.transformed[0] = true;
        measure();
        EXPECT_EQ(record.approximate, object == hole) << object;
    }
}

TEST_F(Distance, FailuresAreToldAndLeaveNoResultBehind) {
    begin(JA_DISTANCE_RADIUS, JA_MINIMUM, {upper}, DLOG_USES_OK);
    {
        UI_script user{
            {"Measurement",
             {[] { EXPECT_THAT(UI_show().back(), testing::HasSubstr("unsuitable entities")); }, "press OK"}}};
        measure();
    }
    EXPECT_NE(record.error_code, 0);
    EXPECT_FALSE(DLOG__get_dist_ok_sensitivity(&record));
    record.inputs[0] = find(hole);
    EXPECT_NEAR(measure(), 4, 1e-9);
    EXPECT_TRUE(DLOG__get_dist_ok_sensitivity(&record));
}

}  // namespace
