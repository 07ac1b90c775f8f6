// Measuring in the sample assembly: two brackets 12 high, at z = 0 and 37.4, and between them stacks, in inches, of two
// spacers half an inch high, at x = 20 and 40.
#include "application/console/object_names.h"
#include "application/sample_part.h"
#include "gaugework/asmo.h"
#include "gaugework/measure.h"
#include "modelstore/collector.h"
#include "modelstore/object_facts.h"
#include "modelstore/part_names.h"
#include "qdutilsint/measure/dlog_measure_dist.h"
#include "tests/parts/folder.h"
#include "tests/support/script.h"
#include "widgetry/session/ui_app.h"

using testing::HasSubstr;

namespace {

// From bottom to top, the lower bracket ends at 12, the spacers of a stack end at 24.7 and 37.4,
// and the upper bracket starts there. The gap between the brackets is thus 25.4.
constexpr const char *lower = "BRACKET", *upper = "BRACKET 2", *face = "BRACKET: Extrude(3) top",
                     *spacer = "STACK 2/SPACER 2", *spacer_top = "STACK 2/SPACER 2: Cylinder(1) top",
                     *spacer_bottom = "STACK 2/SPACER 2: Cylinder(1) bottom";

// Drives the measuring dialog's functions without its window. Inputs and choices go into record,
// while the value, the formula and the kept feature come back in caller, which is tied to record
// on initialisation. A test gives two objects, measures, and may keep the result and load it
// again.
class AssemblyMeasure : public PartFolder {
protected:
    AssemblyMeasure() {
        EXPECT_EQ(CFI_set_default_directory(folder), 0);
        CONTEXT_set_root_part(stand = create_sample_assembly());
    }
    static tag_t find(const std::string& name) { return find_objects(UI_words(name)).at(0); }
    static tag_t part(const char* name) { return PART_ask_part_of_filename_tol(name); }

    void give(tag_t first, tag_t second, int flags = 0) {
        caller = {};
        // Initialisation comes first, so that it cannot overwrite the method and inputs set below
        // it. Clearing caller also forgets the measurement kept last, so load() has to come before
        // the next give().
        DLOG__initialize_measurement_data(DLOG_MEASURE_DISTANCE, flags, &caller, &record);
        record.method = JA_DISTANCE_OBJECTS;
        record.result_kind = JA_MINIMUM;
        record.inputs[0] = first, record.inputs[1] = second;
        record.input_kind[0] = record.input_kind[1] = JA_OBJECT_INPUT;
    }
    double measure() {
        DLOG__update_math_and_geometry(true, false, &record);
        return caller.value;
    }
    std::string keep(const char* first, const char* second, int flags = 0) {  // the formula
        give(find(first), find(second), flags);
        measure();
        EXPECT_TRUE(DLOG__process_dist_ok(nullptr, &record));
        return caller.formula;
    }
    // Loads the measurement that caller still names from the last OK, so one has to be kept first.
    // Without a warning text, an empty script stands by, which has no answer for a message; with
    // one, the message has to contain it.
    int load(const char* warning = nullptr) {
        DLOG__initialize_measurement_data(DLOG_MEASURE_DISTANCE, 0, &caller, &record);
        if (!warning) {
            const UI_script nobody{};
            return DLOG__initialize_edit_distance(&record, false, true);
        }
        const UI_script user{{"Measurement", {[=] { EXPECT_THAT(UI_show().back(), HasSubstr(warning)); }, "press OK"}}};
        return DLOG__initialize_edit_distance(&record, false, true);
    }

    tag_t stand = NULL_TAG;
    DLOG_measurement_data_t caller;
    DLOG__measurement_data_s record;
};

TEST_F(AssemblyMeasure, WarnsOnlyOfALengthThatWillNotFollow) {
    const auto measure_rail = [&] {
        DLOG__initialize_measurement_data(DLOG_MEASURE_LENGTH, 0, &caller, &record);
        record.associative = true;
        record.selection.push_back({.tag = find("SHAPES: rail")});
        DLOG__compute_arc_length(&record, &record.selection);
    };
    const UI_script nobody{};
    // The rail can be followed while the whole assembly is the work part. Once the lower bracket
    // is, the rail lies outside it, and the same measurement brings up the message that the second
    // script answers.
    measure_rail();
    CONTEXT_set_work_occ(find(lower));
    const UI_script user{{"Measurement", {"press OK"}}};
    measure_rail();
}

TEST_F(AssemblyMeasure, AComponentIsKeptOnlyWithSomethingWhole) {
    const tag_t empty = OCC_find_occurrence(OCC_ask_root_of_occ_part(stand), add(stand, create("empty")));
    // A component goes with another component, a body or a datum plane, but not with a single face
    // or edge, nor with a component that is empty.
    const std::pair<tag_t, bool> cases[] = {{find(upper), true},
                                            {find("BRACKET 2: Extrude(3) body"), true},
                                            {find("BRACKET 2: Datum Plane(1) plane"), true},
                                            {find("BRACKET 2: Extrude(3) top"), false},
                                            {find("BRACKET 2: Extrude(3) side 1 / top"), false},
                                            {empty, false}};
    for (const auto& [other, can_be_kept] : cases) {
        give(find(lower), other);
        EXPECT_EQ(DLOG__get_dist_save_sensitivity(&record), can_be_kept) << OM_ask_user_name(other);
        // Tries the pair the other way round, since the answer may not depend on which object was
        // given first.
        give(other, find(lower));
        EXPECT_EQ(DLOG__get_dist_save_sensitivity(&record), can_be_kept) << OM_ask_user_name(other);
    }
    EXPECT_EQ(MT_ask_status_area(), "The component does not contain any bodies");
    const UI_script user{
        {"Measurement", {[] { EXPECT_THAT(UI_show().back(), HasSubstr("no bodies could be found")); }, "press OK"}}};
    // The record still holds the last case, the empty component and the lower bracket, so
    // measuring it now has to explain itself.
    measure();
}

TEST_F(AssemblyMeasure, SetsOfComponents) {
    const tag_t set = QDS::SC_create_collector(stand, {find(upper), find(spacer)});
    RM_facts(set).kind = {RM_component_set};
    give(set, find(lower));
    record.method = JA_DISTANCE_COMPONENT_SETS;
    // The nearest member of the set counts: the spacer starts at 24.7, which is 12.7 above the
    // lower bracket, while the upper bracket is 25.4 away.
    EXPECT_NEAR(measure(), 12.7, 1e-6);
    EXPECT_TRUE(DLOG__get_dist_save_sensitivity(&record));
    ASSERT_TRUE(DLOG__process_dist_ok(nullptr, &record));
    EXPECT_NEAR(value(stand, caller.formula), 12.7, 1e-6);
    EXPECT_EQ(load(), DLOG_LOADED_DISTANCE);
    EXPECT_EQ(record.method, JA_DISTANCE_COMPONENT_SETS);
}

TEST_F(AssemblyMeasure, ComponentsInMotionAreMeasuredByTheirBodies) {
    keep(lower, upper);
    load();
    // Static, so that the callback can use it without a capture.
    static const tag_t lifted = find("BRACKET 2: Extrude(3) body");
    MEASURE_register_asmo_transform_cb([](tag_t object, double transform[16]) {
        // Element 11 is the shift along z. Raising the body of the upper bracket by 10 widens the
        // gap from 25.4 to 35.4, although the component itself stays in place.
        if (object == lifted) transform[11] = 10;
        return object == lifted;
    });
    record.transformed[1] = true;
    DLOG__refresh_stored_distance(caller.feature, &record);
    EXPECT_NEAR(caller.value, 35.4, 1e-6);
    EXPECT_FALSE(record.approximate);
}

TEST_F(AssemblyMeasure, AWorkPartInInchesKeepsItsOwnFacesAndFollowsThemAlone) {
    CONTEXT_set_work_occ(find(spacer));
    const std::string name = keep(spacer_top, spacer_bottom);
    EXPECT_NEAR(caller.value, 0.5, 1e-9);
    // Dividing by 1[in] turns the length into a bare number of inches, whatever units the part
    // calculates in.
    EXPECT_NEAR(value(part("spacer"), name + " / 1[in]"), 0.5, 1e-9);

    CONTEXT_set_work_occ(find("STACK/SPACER"));  // the same part, elsewhere
    EXPECT_EQ(load(), DLOG_LOADED_DISTANCE);
    // The measurement is kept in the spacer's part, so loading it finds the faces in the component
    // that is now the work part and not in the one they were picked from. The top of that spacer
    // is at 12 + 12.7.
    EXPECT_EQ(record.inputs[0], find("STACK/SPACER: Cylinder(1) top"));
    DLOG__refresh_stored_distance(caller.feature, &record);
    EXPECT_NEAR(record.points[0].z, 12 + 12.7, 1e-6);

    const tag_t alone = reopen("spacer");
    set(alone, "height", "0.75");
    EXPECT_NEAR(value(alone, name + " / 1[in]"), 0.75, 1e-9);
}

TEST_F(AssemblyMeasure, ASubassemblyFollowsItsOwnComponents) {
    CONTEXT_set_work_occ(find("STACK"));
    const std::string name = keep("STACK/SPACER: Cylinder(1) bottom", "STACK/SPACER 2: Cylinder(1) top");
    EXPECT_NEAR(value(part("stack"), name + " / 1[in]"), 1, 1e-9);
    EXPECT_EQ(load(), DLOG_LOADED_DISTANCE);
    EXPECT_EQ(record.inputs[1], find("STACK/SPACER 2: Cylinder(1) top"));
    set(part("spacer"), "height", "0.75");
    // The second spacer keeps its place half an inch up, and the first one grows into it. The
    // total is therefore 0.5 + 0.75 = 1.25 and not twice 0.75.
    EXPECT_NEAR(value(part("stack"), name + " / 1[in]"), 1.25, 1e-9);
}

TEST_F(AssemblyMeasure, WhatIsOutsideTheWorkPartGivesAnExpressionOnlyItsValue) {
    CONTEXT_set_work_occ(find(upper));
    cdUIsetInterpart(false);
    give(find("BRACKET 2: Extrude(3) bottom"), find(face), DLOG_FOR_EXPRESSION);
    // The second face belongs to the other bracket, so OK depends on whether links between parts
    // are allowed. When they are, the expression receives the bare number, while two faces of the
    // same bracket give a measurement that can be found by name.
    EXPECT_FALSE(DLOG__get_dist_ok_sensitivity(&record));
    cdUIsetInterpart(true);
    EXPECT_EQ(keep("BRACKET 2: Extrude(3) bottom", face, DLOG_FOR_EXPRESSION), "25.4000000000");
    EXPECT_STREQ(record.requirement.requirement_text, "");
    EXPECT_TRUE(MEASURE_get_so_of_name(
        part("bracket"), keep("BRACKET 2: Extrude(3) bottom", "BRACKET 2: Extrude(3) top", DLOG_FOR_EXPRESSION)));

    give(find("BRACKET 2: Extrude(3) bottom"), find(face));
    // Outside an expression, a bare number will not do, and keeping is refused even with links
    // between parts allowed.
    EXPECT_FALSE(DLOG__process_dist_ok(nullptr, &record));
    EXPECT_EQ(record.commit_error, MEASURE_in_other_part);
}

TEST_F(AssemblyMeasure, TheUserIsToldWhatHasBecomeOfTheComponents) {
    const std::string name = keep(face, spacer_top);
    EXPECT_EQ(load(), DLOG_LOADED_DISTANCE);
    const tag_t component = find(spacer);
    // The stack is in inches, so the top of the spacer is now 1.5 + 0.5 = 2 inches above the lower
    // bracket. That is the 2 * 25.4 expected once the component is back from suppression.
    OCC_set_place(component, {{0, 0, 1.5}});
    EXPECT_EQ(load("have moved since"), DLOG_LOADED_DISTANCE);

    OCC_suppress_component(component);
    UPDATE_do_update();
    EXPECT_TRUE(MEASURE_is_out_of_date(caller.measure));
    // With its component suppressed, the measurement still loads and the user is warned. Once the
    // spacer's part is closed, it does not load at all.
    EXPECT_EQ(load("could not be identified"), DLOG_LOADED_DISTANCE);
    OCC_unsuppress_component(component);
    UPDATE_do_update();
    EXPECT_NEAR(value(stand, name), 2 * 25.4, 1e-6);

    PART_close(part("spacer"));
    EXPECT_TRUE(MEASURE_is_out_of_date(caller.measure)) << "at once";
    UPDATE_do_update();
    EXPECT_TRUE(MEASURE_is_out_of_date(caller.measure));
    EXPECT_EQ(load("were not found"), DLOG_NOT_LOADED);
}

TEST_F(AssemblyMeasure, AMeasureOfWhatWasDeletedIsStillOutOfDateTheNextDay) {
    keep(face, spacer_top);
    UPDATE_log_entity_to_delete(OCC_ask_instance_of_part_occ(find("STACK 2")));
    ASSERT_EQ(UPDATE_do_update(), 0);
    // The measurement was made last and is therefore the last feature of the reopened part.
    const FEATURE_RECORD* feature = FREC_ask_features_of_part(reopen("stand")).back();
    EXPECT_TRUE(DLOG__measure_inputs_lost(feature));
    EXPECT_TRUE(MEASURE_is_out_of_date(feature->tag()));
}

TEST_F(AssemblyMeasure, AComponentThatWasDeletedWhileTheAssemblyWasClosedIsNotWaitedFor) {
    keep(face, spacer_top);
    save_all();
    close_all();
    const tag_t stack = open("stack");
    // Deletes the second spacer from the stack while the stand, which holds the measurement, is
    // closed. The stand can discover the loss only on being opened again, and has to report the
    // input as lost and not as merely unloaded.
    UPDATE_log_entity_to_delete(OCC_ask_instances_of_part(stack).at(1));
    ASSERT_EQ(UPDATE_do_update(), 0);
    const FEATURE_RECORD* feature = FREC_ask_features_of_part(reopen("stand")).back();
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXPECT_EQ(SCALAR_ask(feature->tag())->GetResult().error, MEASURE_input_lost);
}

}  // namespace
