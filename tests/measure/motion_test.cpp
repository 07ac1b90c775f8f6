// Motions of the sample assembly. Its upper bracket is 25.4 above the lower one, and has to stay 15 from it.
#include "application/console/object_names.h"
#include "application/sample_part.h"
#include "gaugework/sequencing.h"
#include "modelstore/unit_table.h"
#include "motionseq/mseq.h"
#include "qdutilsint/measure/dlog_measure_asmo.h"
#include "qdutilsint/measure/dlog_measure_feedback.h"
#include "qdutilsint/measure/dlog_measure_requirement.h"
#include "tests/measure/session.h"
#include "viewkit/dss_prim.h"
#include "viewkit/dss_view.h"
#include "viewkit/shown.h"
#include "widgetry/dialogs/message.h"
#include "widgetry/menus/mb.h"
#include "widgetry/menus/toolbar_control.h"
#include "widgetry/session/ui_app.h"
#include "widgetry/windows/gwif.h"

using namespace QDS;
using testing::ElementsAre;

namespace {

// Plays motions of an assembly step by step and checks the measures that follow them. The fixture
// makes a distance with a required minimum through the dialogs, keeps its expression in gap, and
// builds a player on an empty sequence. A test adds steps, plays to an index, and compares the
// value evaluated for that step with the one the label shows. New measures are made at rest, so
// such tests call leave, use the menus, and then call begin before playing. Indices count from 0,
// and rewinding returns to the resting assembly.
class Motion : public MeasuringSession {
protected:
    Motion() {
        UI_do("menu Sample Assembly");
        upper = find("BRACKET 2");
        // The script lists the dialogs in the order they come up. Measure Distance appears twice
        // because it is still open once the requirement opened from it is finished.
        const UI_script user{{"Measure Distance",
                              {"pick BRACKET: Extrude(3) top", "pick BRACKET 2: Extrude(3) bottom",
                               "set Associative on", "press New Requirement"}},
                             {"Requirement", {"set Minimum 15", "press OK"}},
                             {"Measure Distance", {"press OK"}}};
        UI_do("menu Measure Distance");
        gap = MQC_ask_checks_of_part(CONTEXT_ask_work_part()).at(0)->GetExpression();
        // The player is given the address of the sequence inside its optional, so the sequence has
        // to exist first and must not be replaced while the player is used. Declared before the
        // player, it is also destroyed after it.
        player.emplace(&sequence.emplace(CONTEXT_ask_root_part()));
        begin();
    }
    // The body runs before the members are destroyed, so sequencing ends while sequence and player
    // still exist. It also runs after tests that have switched it off themselves.
    ~Motion() override { MEASURE_switch_sequencing(false); }

    static void begin() {
        UI_APP_enter_task_environment("QD_ASSY_SEQ_MOT");
        MEASURE_switch_sequencing(true);
    }
    // Undoes begin in the opposite order: sequencing ends first, then the environment noted at
    // construction is entered again.
    void leave() const {
        MEASURE_switch_sequencing(false);
        UI_APP_enter_task_environment(former_environment);
    }
    static std::string make(const char* step) {  // a point, say; answers its name
        UI_do(step);
        const auto& entities = RM_ask_entities_of_part(CONTEXT_ask_work_part());
        // Searches from the end for the newest entity that is not internal. The result is used
        // without a check, so the step has to leave at least one such entity in the work part.
        const auto seen = std::ranges::find_if(entities.rbegin(), entities.rend(), std::not_fn(&RM_entity::IsInternal));
        return OM_ask_user_name((*seen)->tag());
    }
    static tag_t find(const char* name) { return find_objects(UI_words(name)).at(0); }
    // The whole shift is spread over the steps, so after index i the bracket is i + 1 lower. The
    // gap at index 10, for instance, is 25.4 - 11 = 14.4.
    void lower_by_1_at_each_of(int steps) { sequence->AddMotion({upper, {0, 0, -1.0 * steps}, 0, steps}); }
    // Answers -1 when there is no value for the step, which cannot be mistaken for one of the
    // expected distances.
    double value() const { return MEASURE_ask_asmo_value(gap).value_or(-1); }
    // Asks for the number belonging to the label, by way of the measure's feature. Tests compare
    // it separately from value(), as the two could drift apart.
    double label() const { return DLOG__ask_feedback_value(SCALAR_ask_of_expression(gap)->GetFeature()); }
    // Answers whether the button could be used, which is false while no violation is waiting to be
    // ignored.
    static bool ignore() { return MB_activate_button(MB_ask_main_menubar(), DLOG_ignore_violations_button); }
    // Plays on from wherever the player stands and returns the indices at which the measures were
    // evaluated, in order. The result therefore depends on the calls made before.
    std::vector<int> evaluated_on_the_way_to(int index) {
        std::vector<int> steps;
        JAUTL_SINGLE_MEASURE_follow_sequencing([&](bool) { steps.push_back(player->GetShownIndex()); });
        EXPECT_EQ(player->PlayTo(index), 0);
        // The callback refers to the local vector, so it has to be taken away before this method
        // returns.
        JAUTL_SINGLE_MEASURE_follow_sequencing(nullptr);
        return steps;
    }

    // Read before the constructor's body runs, and so before begin enters the sequencing
    // environment.
    const std::string former_environment = UI_APP_ask_task_environment_name();
    tag_t upper = NULL_TAG;
    EXP_generic* gap = nullptr;
    std::optional<MSEQ_sequence> sequence;
    std::optional<MSEQ_player> player;
};

TEST_F(Motion, StopsWhereTheRequirementFailsUntilThatIsIgnored) {
    UI_do("toolbar Measurement Update Frequency 1");
    UI_do("toolbar Measurement Violation Action Stop after Violation");
    // The gap is 15.4 at index 9 and 14.4 at index 10, so 10 is the first step below the required
    // 15. A second attempt to play on must stop at the same step.
    lower_by_1_at_each_of(13);
    EXPECT_FALSE(ignore());
    for (int again = 0; again < 2; ++again) {  // a rewind forgets what was ignored
        EXPECT_EQ(player->PlayTo(12), MOTO_requirement_violated);
        EXPECT_EQ(player->PlayTo(12), MOTO_requirement_violated);
        EXPECT_EQ(player->GetShownIndex(), 10);
        EXPECT_NEAR(value(), 14.4, 1e-6);
        EXPECT_NEAR(label(), 14.4, 1e-6);
        // While the motion is held by a violation, another action cannot be chosen from the
        // toolbar.
        EXPECT_THROW(UI_do("toolbar Measurement Violation Action Highlight Measurement"), UI_refused);

        EXPECT_TRUE(ignore());
        EXPECT_EQ(player->PlayTo(12), 0);
        // Ignoring lets the motion pass but does not remove the violation: the gap remains listed
        // until the rewind.
        EXPECT_THAT(DLOG__ask_current_constraint()->GetViolations(), ElementsAre(gap));
        player->Rewind();
        EXPECT_THAT(DLOG__ask_current_constraint()->GetViolations(), ElementsAre());
        EXPECT_NEAR(label(), 25.4, 1e-6);
    }
}

TEST_F(Motion, AViolationIsStillShownWhenTheRestingAssemblyIsRedrawn) {
    const auto look = [] { return MT_gwif_ask_labels().at(0)->item(0).tooltip; };
    lower_by_1_at_each_of(30);
    // Index 19 leaves 25.4 - 20 = 5.4, below 15. Index 29 gives 25.4 - 30 = -4.6, below a minimum
    // of 0, so the overlap has to count as a violation too.
    for (const auto& [least, last] : {std::pair{15.0, 19}, {0.0, 29}}) {  // too near, and 4.6 deep in one another
        MQC_ask_checks_of_part(CONTEXT_ask_work_part()).at(0)->SetRequirement({.least = least}, gap->GetUnit());
        EXPECT_EQ(player->PlayTo(last), 0);
        EXPECT_THAT(look(), testing::HasSubstr("on red"));
        // Zooming draws the view again without a step being played; the colour must not fall back
        // to that of the resting assembly.
        UI_do("zoom 2");
        EXPECT_THAT(look(), testing::HasSubstr("on red"));
    }
}

TEST_F(Motion, EveryResultOfAMeasureIsChecked) {
    // The limit is set on the Z coordinate, one of several results of a point measure. The hole's
    // centre starts at 49.4 and sinks by 1 a step, so index 3 with 45.4 is the first below 46. The
    // gap is still 21.4 there and cannot be what stops the motion.
    leave();
    const UI_script user{{"Measure Point",
                          {"click centre of BRACKET 2: Extrude(3) top / Hole(4) wall", "set Reference Absolute",
                           "set Associative on", "press New Requirement"}},
                         {"Requirement", {"set Coordinate Z", "set Minimum 46", "press OK"}},
                         {"Measure Point", {"press OK"}}};
    UI_do("menu Measure Point");
    // Check 0 is the fixture's gap, so the first one a test adds has index 1.
    const EXP_generic* height = MQC_ask_checks_of_part(CONTEXT_ask_work_part()).at(1)->GetExpression();
    begin();
    DLOG__set_frame_frequency(1);
    DLOG__set_violation_option(DLOG_stop_after_violation);
    lower_by_1_at_each_of(8);
    EXPECT_EQ(player->PlayTo(7), MOTO_requirement_violated);
    EXPECT_NEAR(MEASURE_ask_asmo_value(height).value_or(0), 49.4 - 4, 1e-6);
    // The two labels are joined because it does not matter which of them comes first.
    EXPECT_THAT(MT_gwif_ask_labels().front()->item(0).label + MT_gwif_ask_labels().back()->item(0).label,
                testing::HasSubstr("Z=45.4"));
}

TEST_F(Motion, StopsForRequirementsThatNoLabelShows) {
    UI_do("toolbar Measurement Update Frequency 1");
    UI_do("toolbar Measurement Violation Action Stop after Violation");
    // Takes the labels away; the stop at 14.4 must come from the requirement and not from what is
    // displayed.
    DLOG__clear_feedback(true);
    lower_by_1_at_each_of(13);
    EXPECT_EQ(player->PlayTo(12), MOTO_requirement_violated);
    EXPECT_NEAR(value(), 14.4, 1e-6);
    player->Rewind();

    // An expression that only refers to the measure. It falls below 10 as soon as the gap falls
    // below 20, at index 5 with 19.4 - 10 = 9.4, well before the gap's own limit is reached.
    EXP_generic* clearance = EXP_create(CONTEXT_ask_work_part(), "clearance", gap->GetVarName() + " - 10",
                                        EXP_generic::Number, gap->GetUnit());
    MQC_create_check(clearance, {.name = "Clearance", .least = 10});
    EXPECT_EQ(player->PlayTo(12), MOTO_requirement_violated);
    EXPECT_NEAR(MEASURE_ask_asmo_value(clearance).value_or(0), 9.4, 1e-6);
}

TEST_F(Motion, LeavesTheAssemblyAndTheLabelAsTheyWere) {
    // Remembered to show that playing and ending the sequence leave the part's revision unchanged.
    const auto revision = TAG_ask<PART_part>(CONTEXT_ask_root_part())->GetRevision();
    lower_by_1_at_each_of(20);
    EXPECT_EQ(player->PlayTo(19), 0);  // a violation is only highlighted
    EXPECT_NEAR(label(), 5.4, 1e-6);
    for (const DSS_shown_s& shown : DSS_VIEW_ask_shown(DSS_VIEW_ask_work_view())) {
        if (shown.component != upper) continue;
        // The bracket rests at 37.4 and is displayed 20 lower. Only the displayed place moves; the
        // revision compared at the end would tell of a change to the part.
        EXPECT_NEAR(shown.transform.origin.z, 17.4, 1e-6);
    }
    // Ending the sequencing without a rewind must also bring the label back to the resting value
    // and drop the current constraint.
    MEASURE_switch_sequencing(false);
    EXPECT_FALSE(DLOG__ask_current_constraint());
    EXPECT_NEAR(label(), 25.4, 1e-6);
    EXPECT_EQ(TAG_ask<PART_part>(CONTEXT_ask_root_part())->GetRevision(), revision);
}

TEST_F(Motion, StepsAreEvaluatedByTheFrequencyAndWhereItRests) {
    lower_by_1_at_each_of(23);
    // On the way forward the evaluations lie five steps apart. On the way back they do so too, and
    // the resting assembly is evaluated at the end.
    EXPECT_THAT(evaluated_on_the_way_to(22), ElementsAre(2, 7, 12, 17, 22));
    EXPECT_THAT(evaluated_on_the_way_to(MSEQ_no_step), ElementsAre(17, 12, 7, 2, 0, MSEQ_no_step));
    MEASURE_switch_asmo_feedback(false);
    // With the feedback off, the steps in between are passed over, but the step where the player
    // rests is still evaluated: 25.4 - 10 = 15.4.
    EXPECT_THAT(evaluated_on_the_way_to(9), ElementsAre(9));
    EXPECT_NEAR(value(), 15.4, 1e-6);
    // Switched off a second time and then on once: a single call must be enough to bring the
    // feedback back, however often it was switched off.
    MEASURE_switch_asmo_feedback(false);
    MEASURE_switch_asmo_feedback(true);
    EXPECT_THAT(evaluated_on_the_way_to(12), ElementsAre(10, 12));
    // Zero must not be used as a divisor or stop the evaluation. Going from 12 to 10, both steps
    // are evaluated, as with a frequency of 1.
    DLOG__set_frame_frequency(0);
    EXPECT_THAT(evaluated_on_the_way_to(10), ElementsAre(11, 10));
    EXPECT_NEAR(value(), 14.4, 1e-6);
}

TEST_F(Motion, AComponentStaysWhereAnEarlierStepLeftIt) {
    // Only the first step says where the bracket is; the seven after it are empty. Its place has
    // to be taken from the earlier step, and the shift of 3 counted once: 25.4 - 3 = 22.4.
    sequence->AddStep({{upper, {{0, 0, -3}}}});
    for (int step = 1; step < 8; ++step) sequence->AddStep({});
    for (const int index : {2, 7, 6}) {  // found by looking back, remembered, and found on the way back
        EXPECT_EQ(player->PlayTo(index), 0);
        EXPECT_NEAR(value(), 22.4, 1e-6) << index;
    }
}

TEST_F(Motion, SteppingBackAndOnAgainShowsEachStepAsItWas) {
    DLOG__set_frame_frequency(1);
    // The stack takes indices 0 and 1, the bracket 2 and 3. Going back from 3 to 0 reaches steps
    // that do not mention the bracket, so it must return to its resting place instead of staying 2
    // lower.
    sequence->AddMotion({find("STACK"), {10, 0, 0}, 0, 2});
    lower_by_1_at_each_of(2);
    for (const int index : {3, 0, 1}) {
        EXPECT_EQ(player->PlayTo(index), 0);
        EXPECT_NEAR(label(), index == 3 ? 23.4 : 25.4, 1e-6) << index;
        EXPECT_NEAR(value(), index == 3 ? 23.4 : 25.4, 1e-6) << index;
    }
}

TEST_F(Motion, ALabelOfAnExtremeOrAnAngleShowsTheStep) {
    leave();
    const UI_script user{{"Measure Extremes",
                          {"pick BRACKET 2", "set Type Largest Radius", "set Step Directions",
                           "pick BRACKET: Hole(4) wall", "set Associative on", "set Annotation Label", "press OK"}},
                         {"Measure Angle",
                          {"pick BRACKET: Extrude(3) side 1", "pick BRACKET 2: Extrude(3) side 2", "set Associative on",
                           "set Annotation Label", "press OK"}}};
    UI_do("menu Measure Extremes");
    UI_do("menu Measure Angle");
    using namespace Part::Unit;
    // Changes only the unit in which angles are shown. The label must follow it during the
    // sequence: 100 degrees is 1.74533 rad.
    SetInfoTypeOverride(CONTEXT_ask_work_part(), MEASURE_ANGLE, GetTypeWithName(MEASURE_ANGLE, "Radian"));
    begin();
    const auto texts = [] {
        std::vector<std::string> all;
        for (const auto& widget : MT_gwif_ask_labels()) all.push_back(widget->item(0).label);
        return all;
    };
    // The first motion shifts the bracket sideways, away from the axis of the radius; the second
    // turns it by 10, which takes the angle between the sides from 90 to 100.
    sequence->AddMotion({upper, {20, 0, 0}});
    sequence->AddMotion({upper, {}, 10});
    EXPECT_EQ(player->PlayTo(0), 0);
    EXPECT_THAT(texts(), testing::Contains(testing::StartsWith("R 81.3")));
    EXPECT_EQ(player->PlayTo(1), 0);
    EXPECT_THAT(texts(), testing::Contains("1.74533 rad"));  // 100 degrees
    player->Rewind();
    EXPECT_THAT(texts(), testing::Contains(testing::StartsWith("R 61.78530 mm")));
}

TEST_F(Motion, ADistanceBetweenCentresGoesWithTheBores) {
    leave();
    const UI_script user{
        {"Measure Distance",
         {"click centre of BRACKET: Extrude(3) top / Hole(4) wall",
          "click centre of BRACKET 2: Extrude(3) top / Hole(4) wall", "set Associative on", "press New Requirement"}},
        {"Requirement", {"press OK"}},
        {"Measure Distance", {"press OK"}}};
    UI_do("menu Measure Distance");
    gap = MQC_ask_checks_of_part(CONTEXT_ask_work_part()).at(1)->GetExpression();
    begin();
    // The centres lie above one another, 49.4 - 12 = 37.4 apart. Lowering by 7.4 leaves 30, and
    // the shift of 40 makes it the hypotenuse of 30 and 40, which is 50.
    sequence->AddMotion({upper, {0, 0, -7.4}});
    sequence->AddMotion({upper, {40, 0, 0}});
    for (const auto& [index, distance] : {std::pair{0, 30.}, {1, 50.}}) {
        EXPECT_EQ(player->PlayTo(index), 0);
        EXPECT_NEAR(value(), distance, 1e-6) << index;
        EXPECT_NEAR(label(), distance, 1e-6) << index;
    }
}

TEST_F(Motion, ADistanceToAPlaceOnAFaceGoesWithThat) {
    leave();
    // The script is written before the point exists. Its step refers to this variable and reads
    // the name only when it runs, by which time make has filled it.
    std::string point;
    const UI_script user{{"Point", {"set Type Point on Face", "pick BRACKET 2: Extrude(3) side 2", "press OK"}},
                         {"Measure Distance",
                          {"click centre of BRACKET: Extrude(3) top / Hole(4) wall",  // at (20, 20, 12)
                           [&] { UI_do("pick " + point); }, "set Associative on", "press New Requirement"}},
                         {"Requirement", {"press OK"}},
                         {"Measure Distance", {"press OK"}}};
    point = make("menu Point");
    UI_do("menu Measure Distance");
    gap = MQC_ask_checks_of_part(CONTEXT_ask_work_part()).at(1)->GetExpression();
    begin();
    // The point is 60 sideways from the hole's centre and 10 above the lower one after this
    // motion. The turn goes about the component's own origin, so the upper hole's centre moves
    // from (20, 20) to (-20, 20), and 40 is added across the 60.
    sequence->AddMotion({upper, {0, 0, -21.4}});
    sequence->AddMotion({upper, {}, 90});
    for (const auto& [index, distance] : {std::pair{0, std::hypot(60, 10)}, {1, std::hypot(40, 60, 10)}}) {
        EXPECT_EQ(player->PlayTo(index), 0);
        EXPECT_NEAR(value(), distance, 1e-6) << index;
    }
}

TEST_F(Motion, TheLineOfADistanceIsAsLongAsItsValueSays) {
    const std::vector<UI_script::Step> kinds[] = {
        {"set Type Projected Minimum", "pick BRACKET: Extrude(3) top", "pick BRACKET 2: Extrude(3) top",
         "pick BRACKET: Extrude(3) bottom"},
        {"set Type Projected Maximum", "pick BRACKET: Extrude(3) side 1", "pick BRACKET 2: Extrude(3) side 3",
         "pick BRACKET 2: Extrude(3) side 2"},
        {"set Type Minimum", "set Between Sets on", "pick BRACKET: Extrude(3) top", "set Step Second Set",
         "pick BRACKET 2: Extrude(3) top"}};
    leave();
    // Taken by value, because the common steps are appended to the copy.
    for (std::vector<UI_script::Step> steps : kinds) {
        steps.insert(steps.end(), {"set Associative on", "set Annotation Label", "press OK"});
        const UI_script user{{"Measure Distance", steps}};
        UI_do("menu Measure Distance");
    }
    begin();
    sequence->AddMotion({upper, {0, 0, 10}, 90});
    EXPECT_EQ(player->PlayTo(0), 0);

    std::vector<double> values, lines;
    // All features of the work part are asked, so the fixture's own distance is compared as well.
    for (const FEATURE_RECORD* feature : FREC_ask_features_of_part(CONTEXT_ask_work_part()))
        values.push_back(DLOG__ask_feedback_value(feature));
    std::vector<double> halves;
    for (const DSS_primitive_s& one : DSS_ask_picture())
        if (one.kind == DSS_primitive_s::arrow) halves.push_back(VEC3_mag(one.points[1] - one.points[0]));
    // A distance line is drawn as two arrows that follow one another in the picture, so their
    // lengths are added in pairs.
    for (std::size_t i = 1; i < halves.size(); i += 2) lines.push_back(halves[i - 1] + halves[i]);
    // Features and drawn lines need not come in the same order, so both lists are sorted. The
    // comparison also fails if their numbers differ, as with a line that is missing.
    std::ranges::sort(values);
    std::ranges::sort(lines);
    EXPECT_THAT(lines, testing::Pointwise(testing::DoubleNear(1e-4), values));
}

// A lens, its axis, and the place where that meets the wall.
TEST_F(Motion, ConstructedObjectsGoWithWhatTheyHangOn) {
    leave();
    std::vector<std::string> made;
    // Returns a step that looks up the name when it is played, since made is still empty while the
    // script is written. The index is copied because the step outlives this call.
    const auto pick = [&](int index) { return [&made, index] { UI_do("pick " + made.at(index)); }; };
    const char* const fixed = "click centre of BRACKET: Extrude(3) top / Hole(4) wall";
    const UI_script user{
        {"Vector", {"pick BRACKET 2: Extrude(3) side 2", "press OK"}},
        {"Point",
         {"set Type Arc/Ellipse/Sphere Center", "pick BRACKET 2: Extrude(3) top / Hole(4) wall",
          "set Offset Along Vector", pick(0), "set Distance 100", "press OK"}},
        {"Coordinate System", {"pick BRACKET 2: Extrude(3) side 2", "press OK"}},
        {"Measure Distance", {fixed, pick(1), "set Associative on", "press New Requirement"}},
        {"Requirement", {"press OK"}},
        {"Measure Distance", {"press OK"}},
        {"Measure Distance",
         {"set Type Projected", fixed, pick(1), pick(0), "set Associative on", "press New Requirement"}},
        {"Requirement", {"press OK"}},
        {"Measure Distance", {"press OK"}},
        {"Measure Point", {"set Reference Selected", fixed, pick(2), "set Associative on", "press New Requirement"}},
        {"Requirement", {"set Coordinate Y", "press OK"}},
        {"Measure Point", {"press OK"}}};
    // The order fixes the indices used by pick: 0 is the vector, 1 the point, 2 the coordinate
    // system. It must also match the order of the dialogs in the script.
    for (const char* step : {"menu Vector", "menu Point", "menu Coordinate System"}) made.push_back(make(step));
    for (const char* step : {"menu Measure Distance", "menu Measure Distance", "menu Measure Point"}) UI_do(step);
    const auto checks = MQC_ask_checks_of_part(CONTEXT_ask_work_part());
    const auto value_of = [&](int check) {
        return MEASURE_ask_asmo_value(checks.at(check)->GetExpression()).value_or(-1);
    };
    // Taken at rest, before sequencing begins, as the base for the third check.
    const double height = std::get<Formula::Number>(checks.at(3)->GetExpression()->GetValue()).value;
    begin();
    // After this the point is 100 out and 30 above the fixed centre. The turn then moves it 40
    // across, while the distance along the vector stays 100 because the vector turns too. The
    // coordinate system sinks with the bracket, so the fixed centre gains 7.4 in it, and turning
    // does not change that.
    sequence->AddMotion({upper, {0, 0, -7.4}});
    sequence->AddMotion({upper, {}, 90});
    for (const auto& [index, distance] : {std::pair{0, std::hypot(100, 30)}, {1, std::hypot(40, 100, 30)}}) {
        EXPECT_EQ(player->PlayTo(index), 0);
        EXPECT_NEAR(value_of(1), distance, 1e-6) << index;
        EXPECT_NEAR(value_of(2), 100, 1e-6) << index;  // along the vector, wherever that points
        EXPECT_NEAR(value_of(3), height + 7.4, 1e-6) << index;
    }
}

TEST_F(Motion, AConstructedPointGoesWithWhatMovesInsideItsComponent) {
    leave();
    std::string point;
    const UI_script user{{"Point",
                          {"set Type Arc/Ellipse/Sphere Center", "pick STACK 2/SPACER 2: Cylinder(1) side / top",
                           "press OK"}},  // at (40, 20, 37.4)
                         {"Measure Distance",
                          {"click centre of BRACKET: Extrude(3) top / Hole(4) wall",  // at (20, 20, 12)
                           [&] { UI_do("pick STACK 2: " + point); }, "set Associative on", "press New Requirement"}},
                         {"Requirement", {"press OK"}},
                         {"Measure Distance", {"press OK"}}};
    // The point is made with STACK 2 as the work component, though it hangs on a spacer inside it.
    // The measure belongs to the assembly, so the work component is taken back before it is made.
    CONTEXT_set_work_occ(find("STACK 2"));
    point = make("menu Point");
    CONTEXT_set_work_occ(NULL_TAG);
    UI_do("menu Measure Distance");
    gap = MQC_ask_checks_of_part(CONTEXT_ask_work_part()).at(1)->GetExpression();
    begin();
    // Moving the spacer alone brings the point over the hole: 37.4 - 12 = 25.4. Raising the whole
    // stack by 10 then adds to this, and the spacer's own shift has to be kept.
    sequence->AddMotion({find("STACK 2/SPACER 2"), {-20, 0, 0}});
    sequence->AddMotion({find("STACK 2"), {0, 0, 10}});
    for (const auto& [index, distance] : {std::pair{0, 25.4}, {1, 35.4}}) {
        EXPECT_EQ(player->PlayTo(index), 0);
        EXPECT_NEAR(value(), distance, 1e-6) << index;
        EXPECT_NEAR(label(), distance, 1e-6) << index;
    }
}

TEST_F(Motion, AComponentTurnsAboutItsOwnOriginAndGoesWithItsParent) {
    const tag_t spacer = find("STACK 2/SPACER");  // at (40, 20, 12)
    sequence->AddMotion({find("STACK 2"), {5, 0, 0}, 90});
    sequence->AddMotion({spacer, {1, 0, 0}});
    EXPECT_EQ(player->PlayTo(1), 0);
    // The point 1 beside the spacer's origin turns to (40, 21, 12), goes 5 along with the stack,
    // and 1 more with the spacer: x = 46. The spacer's shift runs along the assembly's x and not
    // along the turned one, which would give (45, 22, 12).
    EXPECT_NEAR(VEC3_mag(MSEQ_ask_displacement(spacer)(Math::Point3{41, 20, 12}) - Math::Point3{46, 21, 12}), 0, 1e-9);
    EXPECT_NEAR(value(), 25.4, 1e-6);
}

TEST_F(Motion, ANewViolationStopsItWhileAnotherIsIgnored) {
    DLOG__set_violation_option(DLOG_stop_after_violation);
    lower_by_1_at_each_of(2);
    // Violations are reported by hand, as two steps only bring the gap to 23.4. Once acknowledged,
    // the gap may be reported again without stopping the motion, but the other expression has not
    // been ignored and does stop it.
    DLOG_sequencing_add_volation(gap->tag());
    DLOG__acknowledge_violations();
    DLOG_sequencing_add_volation(gap->tag());
    DLOG_sequencing_add_volation(EXP_create(CONTEXT_ask_work_part(), "other", "1")->tag());
    EXPECT_EQ(player->PlayTo(1), MOTO_requirement_violated);
    player->Rewind();
    EXPECT_FALSE(ignore());
}

TEST_F(Motion, OnlyAPositiveNumberIsAFrequency) {
    DLOG_register_validate_ui();
    ASSERT_EQ(MT_ask_toolbar_controls().size(), 2u);
    MT_toolbar_control_s& box = MT_ask_toolbar_controls().back();
    // Text that is not made of digits alone is no number, which includes the sign in -3. Zero gets
    // the other message, and so does a number too large for an int.
    constexpr const char *not_positive = "Invalid frame rate - must be a positive integer.",
                         *no_number = "Frame rate must be a number";
    // The valid 12 has to come first: the refused entries after it must leave both the box and the
    // frequency at 12.
    const std::pair<const char*, const char*> cases[] = {
        {"12", ""}, {"0", not_positive}, {"-3", no_number}, {"99999999999", not_positive}, {"4x", no_number}};
    for (const auto& [text, complaint] : cases) {
        // Empties the status area, so that a message found there belongs to this entry.
        mtStatusAreaImmediate("");
        MT_send_toolbar_event(&box, {MT_TOOLBAR_LEFT, 0, box.text = text});
        EXPECT_EQ(MT_ask_status_area(), complaint);
        EXPECT_EQ(box.text, "12");
        EXPECT_EQ(DLOG__ask_frame_frequency(), 12);
    }
}

}  // namespace
