// Angles, faces, bodies and extremes as their commands see them, held against closed formulas.
#include <cmath>
#include <numbers>

#include "corebase/cfi.h"
#include "corebase/error.h"
#include "featureops/exchange.h"
#include "gaugework/measure.h"
#include "modelstore/object_facts.h"
#include "modelstore/part_facts.h"
#include "modelstore/part_file.h"
#include "numerix/wcs.h"
#include "qdutilsint/measure/dlog_measure_ang.h"
#include "qdutilsint/measure/dlog_measure_info.h"
#include "qdutilsint/measure/dlog_measure_point.h"
#include "qdutilsint/measure/dlog_measure_props.h"
#include "scriptrec/jam.h"
#include "tests/support/model.h"
#include "tests/support/script.h"
#include "toolshelf/listwin.h"

using namespace QDS;
using Math::Point3;
using std::numbers::pi;
using testing::Contains;
using testing::DoubleNear;
using testing::HasSubstr;
using testing::UnorderedElementsAre;

namespace {

// Calls the measuring functions directly on a record and compares what they leave there with
// values worked out by hand. The fixture fills two shared structures: caller, which receives the
// value, its unit and the kept measure, and record, which holds inputs, selection and further
// results. A test begins a measurement, calculates, and where it wants the measure kept, calls the
// matching OK function. After that begin_again starts from the kept measure alone, so that what is
// read back cannot come from the earlier run.
class Measured : public Model {
protected:
    Measured() { CONTEXT_set_root_part(part); }
    tag_t add(const Zelt::Result<Zelt::Shape>& shape) const { return RM_create_entity(part, *shape)->tag(); }
    // Names the body by the current number of tags, then runs the update before asking the feature
    // for its body. The tag returned is the body's, not the feature's; to delete it, a test has to
    // go back to the feature.
    tag_t add_body(const Zelt::Shape& shape) const {
        MODL_feature* feature = MODL_create_body(part, ("Body " + std::to_string(tags().size())).c_str(), shape);
        EXPECT_EQ(UPDATE_do_update(), 0);
        return feature->GetBody()->tag();
    }
    // Clears caller first, so nothing from an earlier measurement in the same test remains. The
    // selection is filled after the initialization. Unit conversion is not set up here;
    // begin_angle and begin_again do that themselves.
    void begin(DLOG_measurement_types type, const std::vector<tag_t>& selected = {}, int flags = 0) {
        caller = {};
        DLOG__initialize_measurement_data(type, flags, &caller, &record);
        for (const tag_t object : selected) SEL_add_tag_to_list(&record.selection, object);
    }
    // The temporary is built from the old caller before it is assigned, so the measure survives
    // while value, unit and feature go back to their defaults.
    void begin_again() {  // with the measure that was kept
        caller = {.measure = caller.measure};
        DLOG__initialize_measurement_data(record.type, 0, &caller, &record);
        DLOG__initialize_distance_conversion(&record);
    }
    // Puts the record into the state it would have once both objects are chosen. The mode goes
    // into result_kind, and a pick that is left out is the origin.
    void begin_angle(int mode, tag_t first, tag_t second, Point3 first_pick = {}, Point3 second_pick = {}) {
        begin(DLOG_MEASURE_ANGLE);
        record.method = JA_ANGLE_OBJECTS;
        record.result_kind = mode;
        record.angle_state = DLOG_TWO_OBJECTS_GIVEN;
        record.inputs[0] = first, record.inputs[1] = second;
        record.input_points[0] = first_pick, record.input_points[1] = second_pick;
        record.input_kind[0] = record.input_kind[1] = JA_OBJECT_INPUT;
        DLOG__initialize_distance_conversion(&record);
    }
    // Reads the first result from the stored measure and not from caller.value, so it needs an OK
    // that has set caller.measure.
    double kept_value() const { return SCALAR_ask(caller.measure)->GetResult().values.at(0); }

    DLOG_measurement_data_t caller;
    DLOG__measurement_data_s record;
};

// ---- Angles ----
TEST_F(Measured, AQualifierTellsWhereAnObjectWasPicked) {
    const tag_t line = add(Zelt::line({}, {8, 0, 0})), plane = add(Zelt::datum_plane({}, {0, 0, 1}));
    const tag_t face = ES_solid_ask_faces(add_body(Zelt::block(1, {}, {10, 10, 10})->shape)).at(0);
    const Zelt::Shape shape = TAG_ask<RM_entity>(face)->GetShape();
    const auto form = Zelt::form(shape);
    // The pick lies inside the face at 0.3 of the u range and 0.1 of the v range. The fractions
    // differ so that an exchange of u and v would be noticed.
    const auto [x, y, z] =
        Zelt::evaluate(shape, std::lerp(form->u0, form->u1, 0.3), std::lerp(form->v0, form->v1, 0.1))->point;
    // On the line of length 8 a linear qualifier is 100 plus thousandths of the length: a pick at
    // 2 gives 100 + 1000 * 2/8 = 350, and picks beyond the ends are held at 100 and 1100.
    // Otherwise the nearer end counts, 2 for the start and 3 for the end, and reverse exchanges
    // them. A point has no ends to exchange and stays at 2.
    const struct {
        tag_t object;
        Point3 pick;
        bool reverse, linear;
        int qualifier;
    } cases[] = {{line, {2, 0, 0}, false, true, 350},       {line, {-1, 0, 0}, false, true, 100},
                 {line, {9, 0, 0}, false, true, 1100},      {line, {2, 0, 0}, false, false, 2},
                 {line, {2, 0, 0}, true, false, 3},         {line, {6, 0, 0}, false, false, 3},
                 {plane, {0, 700, 0}, false, true, 502999}, {plane, {-4, -600, 0}, false, false, 506001},
                 {face, {x, y, z}, false, false, 102300},   {add(Zelt::point({})), {}, true, false, 2}};
    for (const auto& [object, pick, reverse, linear, qualifier] : cases)
        EXPECT_EQ(DLOG__get_new_qualifier(object, true, pick, reverse, linear), qualifier);
}

TEST_F(Measured, AnAngleIsKeptWithTheEndsThatWerePicked) {
    const tag_t line = add(Zelt::line({}, {8, 0, 0})), slanted = add(Zelt::line({}, {3, std::sqrt(3.0), 0}));
    const tag_t wall = add(Zelt::datum_plane({}, {1, 0, 0})), arc = add(Zelt::arc({{0, 5, 0}}, 5, -pi / 2, 0));
    // The slanted line rises 30 degrees from x. A pick at 7 of 8 is nearer the far end, which
    // turns that line's direction round and gives 180 - 30 = 150. Against the wall, whose normal
    // is x, the 3D angle is taken to the normal (30) and the true angle to the plane itself (60).
    // The arc starts at the origin with its tangent along x, hence 30 again.
    const struct {
        int mode;
        tag_t other;
        Point3 pick;
        double degrees;
    } cases[] = {{JA_ANGLE_3D, line, {1, 0, 0}, 30},    {JA_ANGLE_3D, line, {7, 0, 0}, 150},
                 {JA_ANGLE_3D, wall, {}, 30},           {JA_TRUE_ANGLE, wall, {}, 60},
                 {JA_TRUE_ANGLE, line, {7, 0, 0}, 150}, {JA_TRUE_ANGLE, arc, {}, 30}};
    for (const auto& [mode, other, pick, degrees] : cases) {
        begin_angle(mode, slanted, other, {}, pick);
        ASSERT_TRUE(DLOG__get_angle_save_state(&record));
        ASSERT_TRUE(DLOG__process_ang_ok(nullptr, &record));
        EXPECT_NEAR(kept_value(), degrees, 1e-4);
        // With JA_ANGLE_3D being 0 the subtraction gives the other of the two modes. The
        // remembered choices now differ from the kept measure in mode and objects, so editing
        // passes only if it takes both from the feature.
        begin_angle(JA_TRUE_ANGLE - mode, line, line);  // the user's last choice is another
        DLOG__remember_measure_choices(&record);
        // begin_angle has cleared caller, so the measure is fetched again as the part's last
        // feature.
        caller.measure = FREC_ask_features_of_part(part).back()->tag();
        begin_again();
        ASSERT_TRUE(DLOG__initialize_edit_angle(&record, false, false));
        DLOG__update_angle_geometry(&record, true, false);
        EXPECT_NEAR(caller.value, degrees, 1e-4);
        // Zeroed so that the value found afterwards must have been written by the refresh and is
        // not left over from the update above.
        caller.value = 0;
        DLOG__refresh_stored_angle(caller.feature, &record);
        EXPECT_NEAR(caller.value, degrees, 1e-4);
    }
}

TEST_F(Measured, LinesThatShareAnEndCountAsPickedThere) {
    const tag_t first = add(Zelt::line({}, {8, 0, 0})), second = add(Zelt::line({8, 0, 0}, {4, 4, 0}));
    // Both picks are nearer the ends that are not shared. Seen from (8, 0, 0) the lines run along
    // (-1, 0) and (-1, 1), which is 45 degrees; if just one of the picks were moved to the shared
    // end, the result would be 135.
    begin_angle(JA_ANGLE_3D, first, second, {1, 0, 0}, {5, 3, 0});
    for (const int which : {0, 1}) DLOG__adjust_for_intersection(&record, which);
    DLOG__update_angle_geometry(&record, true, false);
    EXPECT_NEAR(caller.value, 45, 1e-9);
    EXPECT_EQ(record.points[1], (Point3{8, 0, 0}));
    // This line has no end in common with the first, so the pick has to stay where it was made.
    begin_angle(JA_ANGLE_3D, first, add(Zelt::line({0, 1, 0}, {4, 4, 0})), {1, 0, 0});
    DLOG__adjust_for_intersection(&record, 0);
    EXPECT_EQ(record.input_points[0], (Point3{1, 0, 0}));
}

TEST_F(Measured, WhichAnglesCanBeKept) {
    const tag_t line = add(Zelt::line({}, {8, 0, 0})), arc = add(Zelt::arc({}, 5)),
                preview = add(Zelt::line({}, {0, 1, 0}));
    const tag_t plane = add(Zelt::datum_plane({}, {0, 0, 1})), axis = add(Zelt::datum_axis({}, {0, 1, 0}));
    // The flag is what sets this line apart: an angle between two ordinary lines can be kept in 3D
    // mode.
    RM_facts(preview).transient = true;
    // An arc is accepted for a true angle with a line, but not in 3D mode and not with a plane.
    // Axis and plane can be kept in 3D mode but not as a true angle, and an angle in the work
    // plane is refused even for a line and an axis.
    const std::tuple<int, tag_t, tag_t, bool> cases[] = {
        {JA_ANGLE_3D, plane, axis, true},    {JA_ANGLE_3D, line, arc, false},
        {JA_TRUE_ANGLE, line, arc, true},    {JA_TRUE_ANGLE, plane, arc, false},
        {JA_TRUE_ANGLE, axis, plane, false}, {JA_TRUE_ANGLE, line, plane, true},
        {JA_ANGLE_3D, line, preview, false}, {JA_ANGLE_IN_WCS_PLANE, line, axis, false}};
    for (const auto& [mode, first, second, can] : cases) {
        begin_angle(mode, first, second);
        EXPECT_EQ(DLOG__get_angle_save_state(&record), can)
            << mode << OM_ask_user_name(first) << OM_ask_user_name(second);
    }
}

TEST_F(Measured, AnAngleInTheWorkPlaneIsListedWithoutTheJournal) {
    // The second line counts as (1, 1) once its z is dropped, which gives 45 degrees. In space the
    // angle would be about 82, so the listed number shows that the projection took place.
    begin_angle(JA_ANGLE_IN_WCS_PLANE, add(Zelt::line({}, {8, 0, 0})), add(Zelt::line({}, {1, 1, 7})));
    JAM_ask_journal().clear();
    DLOG__output_angle_info(&record);
    EXPECT_THAT(LISTWIN_ask_lines(), Contains(HasSubstr("45.00000")));
    EXPECT_THAT(JAM_ask_journal(), testing::IsEmpty());
}

// ---- Faces and bodies ----
TEST_F(Measured, ConeTorusAndSphere) {
    // The cone has slant height 5, so its area is 15 pi for the side and 9 pi for the base, and
    // its centre lies at a quarter of the height 4. Its rim of 6 pi bounds two faces and is
    // counted for both, which makes 12 pi. Torus and sphere are closed, so their seams must add
    // nothing to the perimeter.
    const struct {
        Zelt::Shape shape;
        double volume, area, perimeter, height_of_centre;
    } cases[] = {{Zelt::cone(1, {}, 3, 0, 4)->shape, 12 * pi, 24 * pi, 12 * pi, 1},
                 {Zelt::torus(1, {}, 10, 2)->shape, 80 * pi * pi, 80 * pi * pi, 0, 0},
                 {Zelt::sphere(1, {0, 0, 7}, 3)->shape, 36 * pi, 36 * pi, 0, 7}};
    for (const auto& [shape, volume, area, perimeter, height_of_centre] : cases) {
        const tag_t body = add_body(shape);
        begin(DLOG_MEASURE_MASS_PROPS, {body});
        DLOG__calculate_mass_props(&record, &record.selection, false);
        EXPECT_NEAR(caller.value, volume, 1e-6);
        EXPECT_NEAR(record.results[DLOG_SURFACE_AREA], area, 1e-6);
        EXPECT_NEAR(record.centroid.z, height_of_centre, 1e-6);
        begin(DLOG_MEASURE_FACE_PROPS, ES_solid_ask_faces(body));
        DLOG__calculate_face_props(&record, &record.selection, false);
        EXPECT_NEAR(caller.value, area, 1e-6);
        // Changes which of the results already calculated is given to the caller; the faces are
        // not measured again.
        DLOG__switch_result(&record, DLOG_FACE_PERIMETER);
        EXPECT_NEAR(caller.value, perimeter, 1e-6);
    }
}

TEST_F(Measured, AValueIsInTheUnitThatTheCallerIsTold) {
    using namespace QDS::Part::Unit;
    const tag_t body = add_body(Zelt::block(1, {}, {10, 10, 10})->shape);
    // The block has 1000 cubic millimetres. Without DLOG_FOR_EXPRESSION the value stays 1000
    // although the caller came with cubic metres; with it the value is 1e-6 in the caller's own
    // unit. In both cases unit and value must fit together after the OK, which the conversion back
    // to 1000 checks.
    const std::pair<int, double> cases[] = {{DLOG_USES_OK, 1000}, {DLOG_USES_OK | DLOG_FOR_EXPRESSION, 1e-6}};
    for (const auto& [flags, expected] : cases) {
        // begin cannot be used here, because it would clear the unit that the caller brings along.
        caller = {.unit_type = AskObject(GetTypeWithName(MEASURE_VOLUME, "CubicMeter"))};
        DLOG__initialize_measurement_data(DLOG_MEASURE_MASS_PROPS, flags, &caller, &record);
        DLOG__initialize_distance_conversion(&record);
        SEL_add_tag_to_list(&record.selection, body);
        DLOG__calculate_mass_props(&record, &record.selection, false);
        EXPECT_NEAR(caller.value, expected, 1e-9);
        ASSERT_TRUE(DLOG__process_mass_ok(nullptr, &record));
        const TypeRef cubic_mm = GetBaseType(Metric, MEASURE_VOLUME);
        EXPECT_NEAR(Convert(caller.unit_type->GetRef(), cubic_mm, caller.value), 1000, 1e-6);
    }
}

TEST_F(Measured, ABlockFromAFileHasItsMomentsAndASheetIsLeftOut) {
    const std::string file = CFI_ask_temporary_directory() + "/block.step";
    add_body(Zelt::block(1, {}, {10, 20, 30})->shape);
    ASSERT_EQ(PART_save_as(part, file), 0);
    KQ_PART_load_status_s status;
    ASSERT_EQ(PART_load(file, &part, &status), 0);
    // PART_load has made part point to the loaded part, so the context has to follow, and the
    // block is looked up again through its feature.
    CONTEXT_set_root_part(part);
    const tag_t block = static_cast<MODL_feature*>(FREC_ask_features_of_part(part).at(0))->GetBody()->tag();
    const tag_t sheet = add_body(*Zelt::spline_face({{{0, 0, 0}, {1, 0, 0}}, {{0, 1, 0}, {1, 1, 1}}}));
    // The sheet encloses no volume. It comes first in the selection, so leaving it out must not
    // end the calculation before the block is reached.
    begin(DLOG_MEASURE_MASS_PROPS, {sheet, block});
    DLOG__calculate_mass_props(&record, &record.selection, false);
    EXPECT_THAT(ERROR_ask_log(), Contains("Some of the selected entities are invalid for mass properties"));
    EXPECT_EQ(record.measured_count, 1);
    const double mass = 6000 * 7.85e-6;
    // Moment of a box about an axis through its centre, with a and b the sides across that axis:
    // for 10 and 20 it is 0.0471 * 500 / 12 = 1.9625.
    const auto moment = [mass](double a, double b) { return DoubleNear(mass * (a * a + b * b) / 12, 1e-9); };
    EXPECT_NEAR(record.results[DLOG_MASS], mass, 1e-12);
    // Compared without order, since which principal axis comes first is not laid down.
    EXPECT_THAT((std::vector{record.moments.x, record.moments.y, record.moments.z}),
                UnorderedElementsAre(moment(10, 20), moment(10, 30), moment(20, 30)));
    const auto& [x, y, z] = record.body_axes.value();
    // For unit vectors this product is 1 only if they are perpendicular and right-handed; a
    // left-handed set would give -1.
    EXPECT_NEAR(VEC3_dot(z, VEC3_cross(x, y)), 1, 1e-9);
}

TEST_F(Measured, StoredPropertiesAreReadFromTheirExpressionsAndLostBodiesAreDropped) {
    const tag_t first = add_body(Zelt::block(1, {}, {10, 10, 10})->shape),
                second = add_body(Zelt::block(1, {}, {1, 1, 1})->shape);
    begin(DLOG_MEASURE_MASS_PROPS, {first, second});
    DLOG__calculate_mass_props(&record, &record.selection, false);
    ASSERT_TRUE(DLOG__process_mass_ok(nullptr, &record));
    begin_again();
    // Only the small block is selected now. Volume 1001 and area 606 can therefore come only from
    // the stored expressions for both blocks, while the centroid at 0.5 is that of the selection
    // alone; for both together it would be near 5.
    record.selection = {{.tag = second}};
    DLOG__refresh_stored_body(&record, caller.feature, &record.selection, false);
    EXPECT_NEAR(caller.value, 1001, 1e-6);
    EXPECT_NEAR(record.results[DLOG_SURFACE_AREA], 606, 1e-6);
    EXPECT_NEAR(record.centroid.x, 0.5, 1e-6);

    OM_delete_object(TAG_ask<RM_entity>(second)->GetFeature());
    ASSERT_EQ(UPDATE_do_update(), 0);
    DLOG__output_mass_prop_info(&record);
    EXPECT_EQ(LISTWIN_ask_lines().back(), "Invalid measurement objects - information not available");
    begin_again();
    // The script must exist before the edit starts, because the message about the lost body is
    // answered from it while the edit is running.
    const UI_script user{
        {"Measurement", {[] { EXPECT_THAT(UI_show(), Contains(HasSubstr("Some bodies"))); }, "press OK"}}};
    EXPECT_TRUE(DLOG__initialize_edit_volume(&record, false, true));
    EXPECT_EQ(SEL_ask_tags_in_list(&record.selection), std::vector{first});
}

TEST_F(Measured, APartForAnalysisGetsTheAreaAsText) {
    begin(DLOG_MEASURE_FACE_PROPS, ES_solid_ask_faces(add_body(Zelt::block(1, {}, {1, 2, 3})->shape)));
    // With this kind of part the OK succeeds without keeping a measure: the area 2 * (2 + 3 + 6) =
    // 22 goes back as text in formula.
    PART_facts(part).kind = PART_kind::fem;
    DLOG__calculate_face_props(&record, &record.selection, false);
    EXPECT_NEAR(record.points[1].z, 1.5, 1e-6);
    EXPECT_TRUE(DLOG__process_face_ok(nullptr, &record));
    EXPECT_EQ(caller.formula, "22.000000");
    EXPECT_EQ(caller.measure, NULL_TAG);
}

// ---- Points and extremes ----
TEST_F(Measured, APointInTheWorkSystemIsShownButNotKept) {
    begin(DLOG_MEASURE_POINT, {}, DLOG_USES_OK);
    record.inputs[0] = add(Zelt::point({3, 4, 0}));
    // The work system sits at (3, 0, 0) with its x axis along the absolute y, so the point (3, 4,
    // 0) becomes (4, 0, 0) there. In absolute terms its distance from the origin is 5, and only
    // then may it be kept.
    wcs = {{3, 0, 0}, {{0, 1, 0}, {-1, 0, 0}, {0, 0, 1}}};
    DLOG__calculate_point_measurement(&record);
    EXPECT_EQ(record.point_coordinates, (Point3{4, 0, 0}));
    EXPECT_FALSE(DLOG__get_point_ok_state(&record));
    record.result_kind = JA_POINT_ABSOLUTE;
    DLOG__calculate_point_measurement(&record);
    EXPECT_EQ(caller.value, 5);
    EXPECT_TRUE(DLOG__get_point_ok_state(&record));
}

TEST_F(Measured, TheSmallestCircleAroundATriangle) {
    // The corners are (-3, 0), (3, 0) and the apex. With apex 4 the triangle is acute and the
    // circle passes through all three: 5 * 5 * 6 / (4 * 12) = 25/8. With apex 1 it is obtuse, so
    // the base is the diameter and the radius 3, not the 5 of the circle through the corners.
    for (const auto& [apex, radius] : {std::pair{4.0, 25.0 / 8}, {1.0, 3.0}}) {
        begin(DLOG_MEASURE_EXTREMES);
        record.method = JA_EXTREME_AREA;
        record.objects = {add(Zelt::line({-3, 0, 0}, {0, 0, apex})), add(Zelt::line({0, 0, apex}, {3, 0, 0}))};
        DLOG__calculate_extremes(&record);
        EXPECT_NEAR(caller.value, radius, 1e-7);
    }
}

}  // namespace
