// Keeping measurements in the part, through the measure manager and its journal.
#include "featureops/modl.h"
#include "gaugework/measure.h"
#include "modelstore/collector.h"
#include "scriptrec/measure.h"
#include "tests/support/automation.h"
#include "tests/support/bracket.h"

using testing::ElementsAre;
using testing::HasSubstr;
using testing::StartsWith;

namespace {

// Measurements are created through the measure manager, and the tests check both the call that
// reaches its journal and what comes back to the caller. A record describes what to measure, and
// the fixture's caller receives the resulting measure and formula. Since the record points to that
// caller, the caller has to outlive the record, which as a member of the fixture it does. Tests of
// single operations read the journal, while tests of committed measures evaluate the formula after
// the part has changed.
class MeasureObject : public Bracket {
protected:
    // Starts a record whose results go to the fixture's caller. Method and result kind are filled
    // in after the initialization, which is told neither of them.
    DLOG__measurement_data_s begin(int type, int method, int result_kind) {
        DLOG__measurement_data_s record;
        DLOG__initialize_measurement_data(static_cast<DLOG_measurement_types>(type), 0, &caller, &record);
        record.method = method;
        record.result_kind = result_kind;
        return record;
    }
    DLOG__measurement_data_s begin_body(int result_kind) {
        DLOG__measurement_data_s record = begin(DLOG_MEASURE_MASS_PROPS, 0, result_kind);
        record.selection = {{.tag = body}};
        return record;
    }
    static std::string journal(int line) {  // without quotes
        std::string text = JAM_ask_journal().at(line);
        std::erase(text, '"');
        return text;
    }
    const tag_t body = find("Extrude(3) body"), axis = find("Datum Axis(7) axis");
    DLOG_measurement_data_t caller;
};

TEST_F(MeasureObject, TypeAndMethodChooseTheOperation) {
    // The collector is for the rows whose operation takes collectors instead of single objects.
    const tag_t set = QDS::SC_create_collector(part, {top}), rim = find("Extrude(3) side 1 / top");
    // The same type and method can lead to different calls. With type 0 and method 0, result kind
    // 3 only turns the flag to true, kind 2 asks for a local distance, and a null second input
    // makes it a length. For the angle the objects change places: top is given first, but bottom
    // is written first.
    const struct {
        int type, method, result_kind;
        tag_t first, second;
        const char* operation;
    } cases[] = {
        {0, 0, 1, top, bottom, "CreateDistance(bracket, null, 0, false, Extrude(3) top, Extrude(3) bottom)"},
        {0, 0, 3, top, bottom, "CreateDistance(bracket, null, 0, true, Extrude(3) top, Extrude(3) bottom)"},
        {0, 0, 2, top, bottom,
         "CreateLocalDistance(bracket, null, 0, Extrude(3) top, (0, 0, 0), Extrude(3) bottom, (0, 0, 0))"},
        {0, 0, 1, rim, NULL_TAG, "CreateLength(bracket, null, 0, [Extrude(3) side 1 / top])"},
        {0, 1, 3, top, bottom, "CreateCollectorDistance(bracket, null, 0, true, "},
        {0, 2, 5, top, bottom,
         "CreateProjectedDistance(bracket, null, 0, Extrude(3) top, Extrude(3) bottom, Datum Axis(7) axis, 2)"},
        {0, 6, 1, rim, NULL_TAG, "CreateArcSize(bracket, null, 0, false, Extrude(3) side 1 / top, (0, 0, 0))"},
        {1, 5, 1, NULL_TAG, NULL_TAG, "CreateCollectorLength(bracket, null, 0, "},
        {2, 0, 0, top, bottom, "CreateAngleOfPoints(bracket, null, 0, Extrude(3) bottom, Extrude(3) top, null, true)"},
        {14, 1, 0, top, bottom, "CreatePolarRadius(bracket, null, 0, 0, Extrude(3) top, "},
        {19, 0, 0, top, NULL_TAG, "CreatePoint(bracket, null, 0, Extrude(3) top, null)"},
    };
    for (const auto& [type, method, result_kind, first, second, operation] : cases) {
        DLOG__measurement_data_s record = begin(type, method, result_kind);
        // All inputs are filled for each row, so the choice has to come from type, method, result
        // kind and the null inputs, not from the axis or the collectors being there.
        record.inputs[0] = first, record.inputs[1] = second, record.direction_object = axis;
        record.collectors[0] = record.collectors[1] = set;
        tag_t object = NULL_TAG;
        JAM_ask_journal().clear();
        EXPECT_EQ(DLOG__create_measure_object(&record, false, &object), 0) << operation;
        // Only the beginning is compared, which lets a row stop before arguments that it doesn't
        // care about, such as the collectors.
        EXPECT_THAT(journal(0), StartsWith("OrvaneOpen.MeasureManager." + std::string(operation)));
    }
    // No object can be made for these types. The answer is -1, which differs from the manager's
    // own error numbers, such as the 100 in the next test.
    for (const int type : {12, 15, 20}) {
        DLOG__measurement_data_s record = begin(type, 0, 0);
        tag_t object = NULL_TAG;
        EXPECT_EQ(DLOG__create_measure_object(&record, false, &object), -1);
    }
}

TEST_F(MeasureObject, ErrorsOfTheManagerAreItsAnswer) {
    DLOG__measurement_data_s record = begin(0, 0, 1);
    // The second input is a tag that is meant to belong to no object. The manager's error comes
    // back unchanged, and the output stays null.
    record.inputs[0] = top, record.inputs[1] = 999999;
    tag_t object = NULL_TAG;
    EXPECT_EQ(DLOG__create_measure_object(&record, false, &object), 100);
    EXPECT_EQ(object, NULL_TAG);
    // A commit only answers true or false, so the 7 isn't seen here. What counts is that a failed
    // commit leaves the caller's earlier formula alone.
    JAM_fail_next("OrvaneOpen.MeasureManager.CreateMassProperties", 7);
    record = begin_body(DLOG_MASS);
    caller.formula = "kept";
    EXPECT_FALSE(DLOG__commit_body_measure_expression(&record));
    EXPECT_EQ(caller.formula, "kept");
}

TEST_F(MeasureObject, BodiesBecomeAFeatureWithAllResults) {
    DLOG__measurement_data_s record = begin_body(DLOG_VOLUME);
    EXPECT_TRUE(DLOG__commit_body_measure_feature(&record));
    FEATURE_RECORD* feature = MEASURE_ask_frec(caller.measure);
    std::vector<std::string> results;
    // The order is checked along with the names, because the formula picks its result by position
    // among these expressions.
    for (const QDS::EXP_generic* expression : SCALAR_ask(caller.measure)->GetExpressions())
        results.push_back(expression->GetDescription() + " in " + GetSymbol(expression->GetUnit()));
    EXPECT_THAT(results, ElementsAre("Surface Area in mm^2", "Volume in mm^3", "Mass in kg", "Radius of Gyration in mm",
                                     "Weight in N"));
    EXPECT_EQ(DLOG__find_measurement_type(feature, NULL_TAG), DLOG_MEASURE_MASS_PROPS);

    // The formula names the second expression, the volume.
    const double volume = value(caller.formula);
    set("height", "24");
    EXPECT_GT(value(caller.formula), 1.9 * volume);
    // The centroid is none of the five results above, so there is no expression to name and the
    // formula has to stay as it was.
    record.result_kind = DLOG_CENTROID;
    const std::string name = caller.formula;
    DLOG__set_result_expression_name(&record);
    EXPECT_EQ(caller.formula, name);
}

TEST_F(MeasureObject, ExpressionsHoldTheChosenResultAndCanBeRedefined) {
    DLOG__measurement_data_s record = begin_body(DLOG_MASS);
    caller.unit_type = AskObject(QDS::Part::Unit::GetType("g"));
    EXPECT_TRUE(DLOG__commit_body_measure_expression(&record));
    const double grams = value(caller.formula);
    // The full block has 38400 mm^3 and would weigh 301.44 g at 7.85 g per 1000 mm^3, just outside
    // the accepted 200 to 300 g. A result that ignores the holes therefore fails.
    EXPECT_NEAR(grams, 250, 50);  // 80 x 40 x 12 of steel, with holes

    FEATURE_RECORD* feature = nullptr;
    EXPECT_EQ(DLOG__find_measurement_type_of_formula(caller.formula), DLOG_MEASURE_MASS_PROPS);
    // The measure is found from its formula alone. It belongs to an expression and not to a
    // feature, so the feature stays null. It goes back to the caller for the second commit to work
    // on.
    caller.measure = DLOG__find_measure_from_formula(caller.formula, &feature, true, false);
    EXPECT_TRUE(caller.measure && !feature);
    // A cube of 10 mm has 1000 mm^3 and adds 7.85 g of steel. The part is updated before the cube
    // is asked for its body.
    auto* cube = MODL_create_body(part, "Cube", QDS::Zelt::block(1, {}, {10, 10, 10})->shape);
    EXPECT_EQ(UPDATE_do_update(), 0);
    record.selection = {{.tag = body}, {.tag = cube->GetBody()->tag()}, {.tag = body}};  // one body weighs once
    EXPECT_TRUE(DLOG__commit_body_measure_expression(&record));
    EXPECT_EQ(UPDATE_do_update(), 0);
    EXPECT_NEAR(value(caller.formula), grams + 7.85, 1e-6);
}

TEST_F(MeasureObject, BodiesAreMeasuredAsExactlyAsIsSet) {
    // Answers the journal line of a new body measure, so that the accuracy argument can be
    // compared before and after the setting changes.
    const auto create = [&] {
        DLOG__measurement_data_s record = begin_body(DLOG_MASS);
        record.collectors[0] = QDS::SC_create_collector(part, {body});
        tag_t object;
        JAM_ask_journal().clear();
        DLOG__create_measure_object(&record, false, &object);
        return journal(0);
    };
    EXPECT_THAT(create(), HasSubstr("Newton], [0.99], "));
    // Each value equals its index, so the journal shows which entries are used: with 1 as the
    // third argument they are 1 to 10, while the first and the last are left out.
    const double values[12] = {0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11};
    DLOG_set_measurement_tols(0.01, 0.99, 1, values);
    EXPECT_THAT(create(), HasSubstr("Newton], [1, 2, 3, 4, 5, 6, 7, 8, 9, 10], "));
}

TEST_F(MeasureObject, PointsAreKeptWithTheirCoordinates) {
    DLOG__measurement_data_s record = begin(DLOG_MEASURE_POINT, 0, 1);
    record.inputs[0] = find("Point(8) point");
    EXPECT_TRUE(DLOG__create_point_measure(&record));
    EXPECT_EQ(value(caller.formula), 60);
    record.inputs[0] = top;  // no point
    // Naming the existing feature makes this an attempt to change the first measure. It fails
    // because a face is no point, and the old formula must still give 60.
    caller.feature = MEASURE_ask_frec(caller.measure);
    EXPECT_FALSE(DLOG__create_point_measure(&record));
    EXPECT_EQ(value(caller.formula), 60);
}

TEST_F(MeasureObject, FormulasNameMeasuresOfFeaturesWhenExpressionsAreSearched) {
    DLOG__measurement_data_s record = begin_body(DLOG_VOLUME);
    DLOG__commit_body_measure_feature(&record);
    FEATURE_RECORD* feature = nullptr;
    // The last argument decides whether a formula that names an expression of a measure feature is
    // followed to that feature. With false the same formula finds nothing.
    EXPECT_EQ(DLOG__find_measure_from_formula(caller.formula, &feature, true, false), NULL_TAG);
    EXPECT_NE(DLOG__find_measure_from_formula(caller.formula, &feature, true, true), NULL_TAG);
    EXPECT_EQ(feature, MEASURE_ask_frec(caller.measure));
    // An ordinary parameter is no measure. The feature found before must be reset to null, or the
    // caller would go on with a stale one.
    EXPECT_EQ(DLOG__find_measure_from_formula("width", &feature, false, true), NULL_TAG);
    EXPECT_EQ(feature, nullptr);
    EXPECT_EQ(DLOG__find_measurement_type_of_formula(""), DLOG_MEASURE_NONE);
    EXPECT_FALSE(DLOG__is_measure_feature(nullptr));
}

}  // namespace
