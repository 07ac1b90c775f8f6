// Keeping a measured distance or length in the part, and going on with it later.
#include "distance.h"
#include "gaugework/measure.h"
#include "modelstore/collector.h"
#include "modelstore/object_facts.h"
#include "scriptrec/jam.h"
#include "tests/support/automation.h"
#include "tests/support/script.h"
#include "viewkit/dss_hilt.h"
#include "viewkit/dss_view.h"
#include "widgetry/session/ui_app.h"

using testing::ElementsAre;
using testing::HasSubstr;

namespace {

constexpr const char *hole = "Hole(4) wall", *pocket = "Hole(5) wall", *edge = "Extrude(3) bottom / side 1";

class DistanceOk : public Distance {
protected:
    bool press_ok() { return DLOG__process_dist_ok(nullptr, &record); }

    // Starts anew with what was kept.
    int load(bool warn = true) {
        DLOG__initialize_measurement_data(DLOG_MEASURE_DISTANCE, 0, &caller, &record);
        return DLOG__initialize_edit_distance(&record, true, warn);
    }
};

TEST_F(DistanceOk, AKeptDistanceFollowsThePartAndCanBeChanged) {
    const struct {
        int method, mode;
        double before, after;  // the pocket gets wider by 2
    } cases[] = {{JA_DISTANCE_OBJECTS, JA_MINIMUM, 26, 25},
                 {JA_DISTANCE_OBJECTS, JA_MAXIMUM, std::hypot(54, 12), std::hypot(55, 12)},
                 {JA_DISTANCE_PROJECTED, JA_PROJECTED_MAXIMUM, 54, 55},
                 {JA_DISTANCE_RADIUS, JA_MINIMUM, 10, 11}};
    for (const auto& [method, mode, before, after] : cases) {
        begin(method, mode, {pocket, hole});
        record.direction_object = find(edge);
        measure();
        ASSERT_TRUE(press_ok());
        const std::string name = caller.formula;
        EXPECT_NEAR(value(name), before, 1e-6);
        set("pocket_diameter", "22");
        EXPECT_NEAR(value(name), after, 1e-6) << "method " << method << ", mode " << mode;

        EXPECT_EQ(load(), DLOG_LOADED_DISTANCE);
        EXPECT_EQ(record.method, method);
        EXPECT_EQ(record.result_kind, mode);
        EXPECT_NEAR(measure(), after, 1e-6);
        record.method = JA_DISTANCE_DIAMETER;
        EXPECT_TRUE(press_ok());
        set("pocket_diameter", "20");
        EXPECT_NEAR(value(name), 20, 1e-6);
    }
}

TEST_F(DistanceOk, SetsOfObjects) {
    const tag_t side = find("Extrude(3) side 2");
    for (const int flags : {0, int(DLOG_FOR_EXPRESSION)}) {
        begin(JA_DISTANCE_COLLECTORS, JA_MAXIMUM, {}, flags);
        record.objects = {find(hole)};
        record.objects2 = {find(pocket), side};
        record.collectors[0] = QDS::SC_create_collector(part, record.objects);
        record.collectors[1] = QDS::SC_create_collector(part, record.objects2);
        EXPECT_NEAR(measure(), std::hypot(std::hypot(60, 14) + 4, 12), 1e-6);
        record.result_kind = JA_MINIMUM;
        EXPECT_NEAR(measure(), 26, 1e-6);
        ASSERT_TRUE(press_ok());
        EXPECT_NEAR(value(caller.formula), 26, 1e-6);
        EXPECT_EQ(load(), DLOG_LOADED_DISTANCE);
        EXPECT_THAT(record.objects2, ElementsAre(find(pocket), side));
    }
}

TEST_F(DistanceOk, OneCurveAloneIsALength) {
    begin(JA_DISTANCE_OBJECTS, JA_MINIMUM, {edge}, DLOG_USES_OK);
    EXPECT_TRUE(DLOG__get_dist_ok_sensitivity(&record));
    ASSERT_TRUE(press_ok());
    EXPECT_NEAR(value(caller.formula), 80 - 2 * 6, 1e-6);
    EXPECT_EQ(load(), DLOG_LOADED_LENGTH);
    EXPECT_EQ(record.type, DLOG_MEASURE_LENGTH);
    EXPECT_EQ(record.selection.size(), 1u);
    EXPECT_THAT(DSS_HILT_ask_highlighted(), ElementsAre(find(edge)));
}

TEST_F(DistanceOk, WhatCanBeKept) {
    const auto ask = [&](int method, int mode, const std::vector<std::string>& objects, int flags = DLOG_USES_OK) {
        begin(method, mode, objects, flags);
        record.direction_object = find(edge);
        return DLOG__get_dist_ok_sensitivity(&record);
    };
    EXPECT_TRUE(ask(JA_DISTANCE_OBJECTS, JA_MINIMUM, {hole, pocket}));
    EXPECT_FALSE(ask(JA_DISTANCE_OBJECTS, JA_NO_MODE, {hole, pocket}));
    EXPECT_FALSE(ask(JA_DISTANCE_OBJECTS, JA_MINIMUM, {hole}));
    EXPECT_FALSE(ask(JA_DISTANCE_PROJECTED, JA_MINIMUM, {edge}));
    EXPECT_TRUE(ask(JA_DISTANCE_PROJECTED, JA_MINIMUM, {hole, pocket}));
    EXPECT_FALSE(ask(JA_DISTANCE_PROJECTED, JA_MAXIMUM, {hole, pocket}));
    EXPECT_TRUE(ask(JA_DISTANCE_PROJECTED, JA_MAXIMUM, {hole, pocket}, DLOG_USES_OK | DLOG_DISPLAY_ONLY));
    EXPECT_FALSE(ask(JA_DISTANCE_COLLECTORS, JA_MINIMUM, {}));

    ask(JA_DISTANCE_OBJECTS, JA_MINIMUM, {hole, pocket}, 0);
    EXPECT_TRUE(DLOG__get_dist_save_sensitivity(&record));
    EXPECT_TRUE(DLOG__get_line_sensitivity(&record));
    UI_APP_enter_task_environment("QD_ASSY_SEQ_MOT");
    EXPECT_FALSE(DLOG__get_dist_save_sensitivity(&record));
    EXPECT_FALSE(DLOG__get_line_sensitivity(&record));
}

TEST_F(DistanceOk, AFailureLeavesTheRulerAndTheCallersRecord) {
    begin(JA_DISTANCE_OBJECTS, JA_MINIMUM, {hole, pocket}, DLOG_FOR_EXPRESSION);
    caller.formula = "before";
    measure();
    JAM_fail_next("OrvaneOpen.MeasureManager.CreateDistance", 670024);
    EXPECT_FALSE(press_ok());
    EXPECT_NE(record.draw_object, NULL_TAG);
    EXPECT_EQ(caller.formula, "before");
}

TEST_F(DistanceOk, InputsThatCannotBeFollowedAreOnlyShown) {
    const tag_t input = find(hole), parent = find(edge), grandparent = top, sketch = find("Sketch(2)");
    const RM_facts_s facet_face{.kind = {{RM_facet_body, RM_facet_face}}}, transient{.transient = true};
    const RM_facts_s on_parent{.smart = true, .parents = {NULL_TAG, parent}};
    const RM_facts_s in_sketch{.smart = true, .sketches = {sketch}};
    const struct {
        const char* what;
        int kind;
        std::map<tag_t, RM_facts_s> facts;
        bool can_be_kept;
    } cases[] = {
        {"facet body", JA_OBJECT_INPUT, {{input, {.kind = {{RM_facet_body}}}}}, true},
        {"facet face", JA_OBJECT_INPUT, {{input, facet_face}}, false},
        {"preview", JA_OBJECT_INPUT, {{input, transient}}, false},
        {"extracted curve", JA_OBJECT_INPUT, {{input, {.extracted = true}}}, false},
        {"axis", JA_OBJECT_INPUT, {{input, {.axis_face = parent}}}, true},
        {"axis of facets", JA_OBJECT_INPUT, {{input, {.axis_face = parent}}, {parent, {.sub_body = true}}}, false},
        {"point", JA_POINT_INPUT, {{input, on_parent}}, true},
        {"preview point", JA_POINT_INPUT, {{input, transient}}, false},
        {"point on facets", JA_POINT_INPUT, {{input, on_parent}, {parent, facet_face}}, false},
        {"point in a sketch", JA_POINT_INPUT, {{input, on_parent}, {parent, in_sketch}}, false},
        {"in an extracted one",
         JA_POINT_INPUT,
         {{input, on_parent}, {parent, in_sketch}, {sketch, {.extracted = true}}},
         true},
        {"far from a preview",
         JA_POINT_INPUT,
         {{input, on_parent}, {parent, {.smart = true, .parents = {grandparent}}}, {grandparent, transient}},
         false},
    };
    for (const auto& [what, kind, facts, can_be_kept] : cases) {
        for (const auto& [object, fact] : facts) RM_facts(object) = fact;
        for (const int method : {JA_DISTANCE_OBJECTS, JA_DISTANCE_RADIUS}) {
            begin(method, JA_MINIMUM, {hole, pocket}, DLOG_USES_OK);
            record.input_kind[0] = kind;
            EXPECT_EQ(DLOG__get_dist_ok_sensitivity(&record), can_be_kept) << what;
            record.display_only = true;
            EXPECT_TRUE(DLOG__get_dist_ok_sensitivity(&record)) << what;
        }
        for (const auto& [object, fact] : facts) RM_facts(object) = {};
    }
}

TEST_F(DistanceOk, AFeatureThatIsEditedForAnExpressionGoesOnFollowing) {
    begin(JA_DISTANCE_OBJECTS, JA_MINIMUM, {hole, pocket});
    measure();
    ASSERT_TRUE(press_ok());
    const std::string name = caller.formula;
    caller = {.feature = MEASURE_ask_frec(caller.measure)};
    DLOG__initialize_measurement_data(DLOG_MEASURE_DISTANCE, DLOG_FOR_EXPRESSION, &caller, &record);
    ASSERT_EQ(DLOG__initialize_edit_distance(&record, false), DLOG_LOADED_DISTANCE);
    measure();
    ASSERT_TRUE(press_ok());
    EXPECT_EQ(caller.formula, name);
    set("pocket_diameter", "22");
    EXPECT_NEAR(value(name), 25, 1e-6);
}

TEST_F(DistanceOk, AMeasureOfWhatIsGoneIsNotLoaded) {
    begin(JA_DISTANCE_OBJECTS, JA_MINIMUM, {pocket, hole});
    measure();
    ASSERT_TRUE(press_ok());
    OM_delete_object(TAG_ask_pointer_of_tag(find("Hole(5)")));
    UPDATE_do_update();
    {
        const UI_script nobody{};
        EXPECT_EQ(load(false), DLOG_NOT_LOADED);
    }
    const UI_script user{
        {"Measurement", {[] { EXPECT_THAT(UI_show().back(), HasSubstr("were not found")); }, "press OK"}}};
    EXPECT_EQ(load(), DLOG_NOT_LOADED);
}

TEST_F(DistanceOk, AStoredResultIsTakenAsItIsUnlessItsExpressionDisagrees) {
    begin(JA_DISTANCE_OBJECTS, JA_MINIMUM, {hole, pocket});
    measure();
    ASSERT_TRUE(press_ok());
    load();
    const auto refresh = [&](const char* stored) {
        EXP_edit(EXP_generic_ask_exp_of_var(part, caller.formula), stored);
        UPDATE_do_update();
        record.result_kind = JA_MAXIMUM;  // what measuring again would find
        DLOG__refresh_stored_distance(caller.feature, &record);
        return caller.value;
    };
    EXPECT_NEAR(refresh("26.0005"), 26, 1e-6);
    EXPECT_NEAR(refresh("26.002"), std::hypot(54, 12), 1e-6);
}

}  // namespace
