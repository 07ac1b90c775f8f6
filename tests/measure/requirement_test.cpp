// Putting a requirement on a measurement: what the requirements library is handed, and what the user gets.
#include "application/measure/requirement.h"

#include "application/console/object_names.h"
#include "application/measure/measure_dialog.h"
#include "application/sample_part.h"
#include "corebase/libraries.h"
#include "featureops/modl.h"
#include "gaugework/measure.h"
#include "gaugework/overlap.h"
#include "modelstore/update.h"
#include "occtree/occ.h"
#include "scriptrec/expression.h"
#include "tests/measure/session.h"
#include "undoledger/undo.h"
#include "widgetry/windows/gwif.h"

using namespace QDS::Part::Unit;
using testing::ElementsAre;

namespace {

// Drives the measure and requirement dialogs with scripted answers and reads the outcome back as
// text, one line for each check of the work part. A UI_script lists the dialogs in the order in
// which they come up; it isn't passed to UI_do, so it has to exist before the command that opens
// them. Most tests start from the sample plate, 12 thick, whose first new feature gets number 9.
// Later ones build bodies of their own, where the distance alone would meet the limit and only the
// overlap of the parts decides.
class Requirement : public MeasuringSession {
protected:
    // Reads the checks anew at each call, so a text shows the state after the latest update or
    // undo. The tests count on the order in which the checks were made, with the newest at the
    // back.
    static std::vector<std::string> checks() {
        std::vector<std::string> texts;
        for (const auto* check : MQC_ask_checks_of_part(CONTEXT_ask_work_part()))
            texts.push_back(describe_check(check));
        return texts;
    }
    // Leaves one check, Thick, from 10 to 12 mm on a plate of 12 mm, so it passes right at its
    // upper limit. The first OK is refused because only the minimum has been set. The dialog then
    // comes up again, which is why it stands twice in the script, and it still has the name and
    // the minimum.
    static void require_thickness() {
        const UI_script user{
            {"Measure Distance",
             {"pick Extrude(3) top Extrude(3) bottom", "set Associative on", "press New Requirement"}},
            {"Requirement", {"set Name Thick", "set Limits Between", "set Minimum 10", "press OK"}},
            {"Requirement", {shows("The minimum is above the maximum."), "press OK", "set Maximum 12", "press OK"}},
            {"Measure Distance", {"press OK"}}};
        UI_do("menu Measure Distance");
    }
    // The newest feature of the work part, which is the measure only as long as nothing else has
    // been made after it.
    static FEATURE_RECORD* measure() { return FREC_ask_features_of_part(CONTEXT_ask_work_part()).back(); }
};

TEST_F(Requirement, IsMadeAndUndoneWithItsMeasure) {
    require_thickness();
    EXPECT_THAT(checks(), ElementsAre("Thick on Measure Distance(9): 12 mm, at least 10 mm, at most 12 mm, passed"));
    // A single undo has to take back the check as well, though it was set up in a dialog of its
    // own.
    UNDO_undo_latest();
    EXPECT_THAT(checks(), ElementsAre());
}

TEST_F(Requirement, GivenOnceItStaysUntilItIsWithdrawn) {
    for (const bool withdrawn : {false, true}) {
        // The second Requirement dialog is cancelled, so its minimum of 20 must leave the 10 given
        // before as it is. Withdrawing has to come before the OK, since that ends the measuring.
        std::vector<UI_script::Step> rest{"press OK"};
        if (withdrawn) rest.insert(rest.begin(), "press Withdraw Requirement");
        const UI_script user{{"Measure Distance",
                              {"pick Extrude(3) top Extrude(3) bottom", "set Associative on", "press New Requirement"}},
                             {"Requirement", {"set Name Thick", "set Minimum 10", "press OK"}},
                             {"Measure Distance", {"press New Requirement"}},
                             {"Requirement", {"set Minimum 20", "press Cancel"}},
                             {"Measure Distance", rest}};
        UI_do("menu Measure Distance");
        EXPECT_EQ(checks(),
                  withdrawn ? std::vector<std::string>()
                            : std::vector<std::string>{"Thick on Measure Distance(9): 12 mm, at least 10 mm, passed"});
        // Takes the measure away again, so that the second round starts without a check and its
        // measure is number 9, too.
        UI_do("undo");
    }
}

// 40/3 is a little more than 13.33333, which is what the label shows.
TEST_F(Requirement, ItsLabelGoesByTheValueNotByWhatItShows) {
    const UI_script user{
        {"Measure Distance", {"pick Extrude(3) top Extrude(3) bottom", "set Associative on", "press New Requirement"}},
        {"Requirement", {"set Limits At Most", "set Maximum 13.33333", "press OK"}},
        {"Measure Distance", {"press OK"}},
        {"Edit Parameters", {"set height 40/3", "press OK"}}};
    // Looks the label up at each call instead of keeping it, because an edit or an undo may have
    // drawn a new one. at(0) throws if there is none.
    const auto look = [] { return MT_gwif_ask_labels().at(0)->item(0).tooltip; };
    UI_do("menu Measure Distance");
    UI_do("pick Extrude(3)");
    UI_do("menu Edit Parameters");
    EXPECT_THAT(look(), testing::HasSubstr("on red"));
    // Moving the label and undoing that gives it two more occasions to be drawn. It must stay red
    // each time, though the excess over the maximum is only about 0.0000033.
    UI_do("label 1 to 0,0,50");
    UI_do("undo");
    EXPECT_THAT(look(), testing::HasSubstr("on red"));
}

TEST_F(Requirement, IsAddedInAnEditUnlessThatIsCancelled) {
    require_thickness();
    // Cancel has to come first: it leaves the count at 1, which the next round expects at its
    // start. After an OK there are two checks.
    for (const char* end : {"press Cancel", "press OK"}) {
        EXPECT_EQ(checks().size(), 1u);
        const UI_script user{{"Measure Distance", {"press New Requirement"}},
                             {"Requirement", {"set Minimum 13", "set Severity Warning", "press OK"}},
                             {"Measure Distance", {end}}};
        edit_measure(measure());
    }
    // 12 is below 13, but with this severity the check says warning where it would otherwise say
    // failed. Without a name given it is numbered, and it is the part's second.
    EXPECT_EQ(checks().at(1), "Requirement 2 on Measure Distance(9): 12 mm, at least 13 mm, warning");
}

TEST_F(Requirement, IsAddedFromTheExpressionsUnlessTheMeasuringIsCancelled) {
    require_thickness();
    // The measuring is started from within the expressions dialog, which itself ends with OK in
    // both rounds. So in the first round it is the inner Cancel alone that has to drop the new
    // check.
    for (const char* end : {"press Cancel", "press OK"}) {
        EXPECT_EQ(checks().size(), 1u);
        const UI_script user{{"Expressions", {"set Listed Expressions All", "select p12", "set Measure Distance"}},
                             {"Measure Distance", {"press New Requirement"}},
                             {"Requirement", {"set Minimum 13", "press OK"}},
                             {"Measure Distance", {end}},
                             {"Expressions", {"press OK"}}};
        UI_do("menu Expressions");
    }
    EXPECT_EQ(checks().size(), 2u);
}

TEST_F(Requirement, OnAFormulaIsOutOfDateWithTheMeasureThatThisUses) {
    require_thickness();
    const tag_t part = CONTEXT_ask_work_part();
    // The newest expression is the one that the measure has just made. Its name must be fetched
    // before twice is created, which would then be the newest itself.
    const std::string thickness = EXP_ask_sorted_exps(part, EXP_newest_first).front()->GetVarName();
    auto* twice = EXP_create(part, "twice", thickness + " * 2");
    // Two limits around the value of 24, so that one check passes and the other fails. Both have
    // to become unknown later, which shows that neither result is simply kept.
    for (const double least : {20, 30}) MQC_create_check(twice, {.name = "Twice", .least = least});
    EXPECT_EQ(checks().at(1), "Twice on twice: 24, at least 20, passed");
    EXPECT_EQ(checks().at(2), "Twice on twice: 24, at least 30, failed");
    // Without the plate the measure has no faces left. The formula can still be worked out from
    // the old 12, so the text keeps 24, but the result must not rest on it.
    TAG_ask<FEATURE_RECORD>(find_objects(UI_words("Extrude(3)")).at(0))->SetSuppressed(true);
    EXPECT_EQ(UPDATE_do_update(), 0);
    EXPECT_EQ(checks().at(1), "Twice on twice: 24, at least 20, unknown (out of date)");
    EXPECT_EQ(checks().at(2), "Twice on twice: 24, at least 30, unknown (out of date)");
    // Goes through the check on the thickness, too, and asks for the result itself, which the text
    // only describes.
    for (const auto* check : MQC_ask_checks_of_part(part)) EXPECT_EQ(check->GetResult(), JA_VALIDATION_unknown);
}

TEST_F(Requirement, ThatIsMetOnlySinceSomethingIsGoneSaysSo) {
    // The bottom lies at 0, the pocket's bottom at 12 - 4 = 8 and the top at 12. The smaller
    // distance, 8, counts and fails. Once the pocket is deleted only 12 is left, which passes
    // merely because an object is gone.
    const UI_script user{{"Measure Distance",
                          {"set Between Sets on", "pick Extrude(3) bottom", "set Step Second Set",
                           "pick Hole(5) bottom Extrude(3) top", "set Associative on", "press New Requirement"}},
                         {"Requirement", {"set Name Floor", "set Minimum 10", "press OK"}},
                         {"Measure Distance", {"press OK"}}};
    UI_do("menu Measure Distance");
    EXPECT_THAT(checks(), ElementsAre("Floor on Measure Distance(9): 8 mm, at least 10 mm, failed"));
    UPDATE_log_entity_to_delete(find_objects(UI_words("Hole(5)")).at(0));
    EXPECT_EQ(UPDATE_do_update(), 0);
    EXPECT_THAT(checks(), ElementsAre("Floor on Measure Distance(9): 12 mm, at least 10 mm, passed (incomplete)"));
}

TEST_F(Requirement, ThatIsMetAsBeforeWithoutSomethingSaysSo) {
    // The small hole's middle is 20 from side 4 and its radius 4, which gives 16. The pocket's
    // wall is 60 - 10 = 50 away, so the result is the same without it. The note must therefore
    // come from the missing object and not from a changed value.
    const UI_script user{{"Measure Distance",
                          {"set Between Sets on", "pick Hole(4) wall Hole(5) wall", "set Step Second Set",
                           "pick Extrude(3) side 4", "set Associative on", "press New Requirement"}},
                         {"Requirement", {"set Name Edge", "set Minimum 10", "press OK"}},
                         {"Measure Distance", {"press OK"}}};
    UI_do("menu Measure Distance");
    EXPECT_THAT(checks(), ElementsAre("Edge on Measure Distance(9): 16 mm, at least 10 mm, passed"));
    UI_do("pick Hole(5)");  // the farther one
    UI_do("menu Suppress Features");
    EXPECT_THAT(checks(), ElementsAre("Edge on Measure Distance(9): 16 mm, at least 10 mm, passed (incomplete)"));
    UI_do("undo");
    EXPECT_THAT(checks(), ElementsAre("Edge on Measure Distance(9): 16 mm, at least 10 mm, passed"));
}

TEST_F(Requirement, OneThatExistsServesOnlyItsKindOfValue) {
    require_thickness();
    {
        // The holes are 40 apart from middle to middle, less the radii 4 and 10, which makes 26.
        // The requirement made for the thickness serves here as well, since both values are
        // lengths, and it fails because its maximum is 12.
        const UI_script user{{"Measure Distance",
                              {"pick Hole(4) wall Hole(5) wall", "set Associative on", "press Existing Requirement"}},
                             {"Requirement", {"press OK"}},
                             {"Measure Distance", {"press OK"}}};
        UI_do("menu Measure Distance");
    }
    EXPECT_EQ(checks().at(1), "Thick on Measure Distance(10): 26 mm, at least 10 mm, at most 12 mm, failed");
    // An area can't take a requirement for a length. OK is refused as often as it is pressed, so
    // the dialog comes up again until it is cancelled, and neither a check nor a feature may be
    // left behind.
    const UI_script user{{"Measure Face", {"pick Extrude(3) top", "set Associative on", "press Existing Requirement"}},
                         {"Requirement", {"press OK"}},
                         {"Measure Face", {"press OK"}},
                         {"Measure Face", {shows("another kind of value"), "press OK"}},
                         {"Measure Face", {"press Cancel"}}};
    const FEATURE_RECORD* last = measure();
    UI_do("menu Measure Face");
    EXPECT_EQ(checks().size(), 2u);
    EXPECT_EQ(measure(), last);
}

TEST_F(Requirement, IsOneForAllThatHaveIt) {
    require_thickness();
    // The first three dialogs belong to the menu command and the last three to the edit. The
    // maximum is changed through the second measure only, yet the first has to show 30 as well,
    // because both hold the same requirement.
    const UI_script user{
        {"Measure Distance", {"pick Hole(4) wall Hole(5) wall", "set Associative on", "press Existing Requirement"}},
        {"Requirement", {"press OK"}},
        {"Measure Distance", {"press OK"}},
        {"Measure Distance", {"press Change Requirement"}},
        {"Requirement", {shows("for all values"), "set Maximum 30", "press OK"}},
        {"Measure Distance", {"press OK"}}};
    UI_do("menu Measure Distance");
    edit_measure(measure());
    EXPECT_THAT(checks(), ElementsAre("Thick on Measure Distance(9): 12 mm, at least 10 mm, at most 30 mm, passed",
                                      "Thick on Measure Distance(10): 26 mm, at least 10 mm, at most 30 mm, passed"));
    // Takes back the edit alone: both measures remain, and both have the old maximum again.
    UI_do("undo");
    EXPECT_THAT(checks(), testing::Each(testing::HasSubstr("at most 12 mm")));
}

TEST_F(Requirement, OnTwoValuesOfAMeasureChangesForBoth) {
    // The first three dialogs make the measure, the next five are the first edit and the last four
    // the second. In the first edit the minimum goes to 20 before Y takes the same requirement, so
    // Y has to get the changed one. The second edit meets one Requirement dialog more, now that
    // two values have a requirement.
    const UI_script user{
        {"Measure Extremes",
         {"pick Extrude(3) body", "set Step Directions", "pick Extrude(3) top Extrude(3) side 2 Extrude(3) side 3",
          "set Associative on", "press New Requirement"}},
        {"Requirement", {"set Name Far", "set Minimum 10", "press OK"}},
        {"Measure Extremes", {"press OK"}},
        {"Measure Extremes", {"press Change Requirement"}},
        {"Requirement", {"set Minimum 20", "press OK"}},
        {"Measure Extremes", {"press Existing Requirement"}},
        {"Requirement", {"set Coordinate Y", "press OK"}},
        {"Measure Extremes", {"press OK"}},
        {"Measure Extremes", {"press Change Requirement"}},
        {"Requirement", {"press OK"}},
        {"Requirement", {"set Minimum 30", "press OK"}},
        {"Measure Extremes", {"press OK"}}};
    UI_do("menu Measure Extremes");
    edit_measure(measure());
    EXPECT_THAT(checks(), testing::Each(testing::HasSubstr("at least 20 mm")));
    edit_measure(measure());
    // The farthest point is sought upwards, then towards side 2, then towards side 3. That side's
    // straight edge ends where the corner of radius 6 begins, so Y is 40 - 6 = 34 and not 40.
    EXPECT_THAT(checks(), ElementsAre("Far on X of Measure Extreme(9): 80 mm, at least 30 mm, passed",
                                      "Far on Y of Measure Extreme(9): 34 mm, at least 30 mm, passed"));
}

// The spacers share the face in the middle between the first two. The third bracket stands in the place of the first.
TEST_F(Requirement, OnAGapFailsWherePartsOverlapAndNotWhereTheyTouch) {
    const UI_script assembly{{"Select Part", {"set Part name bracket", "press OK"}}};
    for (const char* step : {"unpick", "menu Sample Assembly", "menu Add Component"}) UI_do(step);
    // Each distance meets its limit, so a failure can come only from an overlap. The spacers touch
    // in one face and pass. The two brackets fill the same space, which must show both between two
    // faces 12 apart and between the whole components at 0.
    constexpr const char* gaps[][2] = {
        {"pick STACK/SPACER: Cylinder(1) bottom STACK/SPACER 2: Cylinder(1) top", "set Minimum 5"},
        {"pick BRACKET: Extrude(3) top BRACKET 3: Extrude(3) bottom", "set Minimum 5"},
        {"pick BRACKET BRACKET 3", "set Minimum 0"}};
    for (const auto& [objects, limit] : gaps) {
        const UI_script user{{"Measure Distance", {objects, "set Associative on", "press New Requirement"}},
                             {"Requirement", {"set Name Gap", limit, "press OK"}},
                             {"Measure Distance", {"press OK"}}};
        for (const char* step : {"unpick", "menu Measure Distance"}) UI_do(step);
    }
    EXPECT_THAT(checks(), ElementsAre("Gap on Measure Distance(1): 25.4 mm, at least 5 mm, passed",
                                      "Gap on Measure Distance(2): 12 mm, at least 5 mm, failed (they overlap)",
                                      "Gap on Measure Distance(3): 0 mm, at least 0 mm, failed (they overlap)"));
    // Raised by the plate's thickness of 12, the third bracket only touches the first. The
    // distance is 0 as before, but now the check passes.
    OCC_set_place(find_objects(UI_words("BRACKET 3")).at(0), {{0, 0, 12}});  // lies on the first now
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXPECT_EQ(checks().back(), "Gap on Measure Distance(3): 0 mm, at least 0 mm, passed");
}

TEST_F(Requirement, OnAGapIsUnknownWhereNobodyCanTellWhetherPartsOverlap) {
    require_thickness();
    EXPECT_THAT(checks(), ElementsAre(testing::EndsWith("passed")));
    // Replaces the function that tells whether parts overlap. The checks ask it when they are
    // described, so no update is needed in between. The real one must be put back below, or the
    // tests that follow in the same process would get unknown, too.
    MQC_register_overlap([](tag_t) { return MQC_overlap_unknown; });
    EXPECT_THAT(checks(), ElementsAre(testing::EndsWith("unknown")));
    MQC_register_overlap(MEASURE_ask_overlap);
}

// A bar over a sheet of 1.5 mm whose upper face runs through the origin. From one that leans, the shortest way to the
// bar's end leads past the bar. The bar stands on edge, 5 * sqrt(2) to either side, and the sheet ends 20 aside. Faces
// 5 and 6 of a block are its bottom and its top.
TEST_F(Requirement, OnAGapFailsWhereABarHasPiercedASheet) {
    const struct {
        double lean, end, aside;  // end: how high the bar's lies; aside: where its middle is
        const char* result;
    } cases[] = {{0, 3, 0, "passed"},
                 {0, -1, 0, "failed (they overlap)"},
                 {0, -8, 0, "failed (they overlap)"},
                 {0.1, 3, 0, "passed"},
                 {0.1, -1, 0, "failed (they overlap)"},
                 {0.1, -8, 0, "failed (they overlap)"},
                 {0.4, -45, 0, "failed (they overlap)"},
                 {1, -45, 0, "failed (they overlap)"},
                 {0.4, -45, 22, "failed (they overlap)"},  // has only caught the border
                 {0.4, -45, 28, "passed"}};
    for (int number = 0; const auto& [lean, end, aside, result] : cases) {
        const std::string sheet = "Sheet " + std::to_string(++number), bar = "Bar " + std::to_string(number);
        const std::string pick = "pick " + sheet + " face 6 " + bar + " face 5";
        const double rise = std::cos(lean), run = std::sin(lean);
        const QDS::Zelt::Vec3 x{rise, 0, -run}, y{0, 1, 0}, z{run, 0, rise};
        // The sheet's axes are turned by lean, in radians, about Y. Starting 20, 20 and 1.5 back
        // along them puts the middle of the upper face at the origin whatever the angle, so end
        // tells directly how far the bar's end is above or below it.
        const auto plate = QDS::Zelt::block(1, {-20 * x - 20 * y - 1.5 * z, x, y, z}, {40, 40, 1.5});
        MODL_create_body(CONTEXT_ask_work_part(), sheet.c_str(), plate->shape);
        const double half = std::sqrt(0.5);
        // Turned by 45 degrees, the bar reaches 10 * half = 7.07 to either side of its middle, so
        // the corner starts that far before aside. At 22 it covers 14.9 to 29.1 and catches the
        // sheet's border at 20. At 28 it begins at 20.9 and stays clear.
        const QDS::Zelt::Frame corner{{0, aside - 10 * half, end}, {half, half, 0}, {-half, half, 0}, {0, 0, 1}};
        MODL_create_body(CONTEXT_ask_work_part(), bar.c_str(), QDS::Zelt::block(1, corner, {10, 10, 100})->shape);
        ASSERT_EQ(UPDATE_do_update(), 0);
        const UI_script user{{"Measure Distance", {pick.c_str(), "set Associative on", "press New Requirement"}},
                             {"Requirement", {"set Minimum 0.01", "press OK"}},
                             {"Measure Distance", {"press OK"}}};
        for (const char* step : {"unpick", "menu Measure Distance"}) UI_do(step);
        EXPECT_THAT(checks().back(), testing::EndsWith(result)) << sheet;
    }
}

// A screw of 8 over a plate of 20 whose upper face runs through the origin. Faces 2 and 3 of a cylinder are its ends,
// face 1 of a block is a side.
TEST_F(Requirement, OnAGapFailsWhereAScrewHasGoneRightThroughABodyAndNotInItsBore) {
    // The limit is 2 and the smallest distance is 3, from an end at -23 to the plate's lower face
    // at -20. So what fails does so by the overlap. An overlap alone doesn't decide, though: the
    // same screw and plate pass when the picked faces measure something other than the gap that
    // was pierced.
    const struct {
        double end, bore, lean;  // end: how high the screw's lies; bore: its radius in the plate, 0 without one
        const char* picks[2];
        const char* result;
    } cases[] = {{3, 0, 0, {"Screw face 2", "Plate body"}, "passed"},
                 {-23, 0, 0, {"Screw face 2", "Plate body"}, "failed (they overlap)"},
                 {-23, 0, 0, {"Plate body", "Screw face 2"}, "failed (they overlap)"},
                 {-40, 0, 0.4, {"Screw face 2", "Plate body"}, "failed (they overlap)"},
                 {-23, 4, 0, {"Screw face 2", "Plate body"}, "passed"},
                 {-23, 3.99, 0, {"Screw face 2", "Plate body"}, "passed"},  // pressed in
                 {-23, 3.4, 0, {"Screw face 2", "Plate body"}, "passed"},   // with its thread
                 {-10, 0, 0, {"Screw face 3", "Plate body"}, "passed"},     // sticks out so far
                 {-23, 0, 0, {"Plate face 1", "Screw body"}, "passed"},     // stands so far from the border
                 {-10, 0, 0, {"Plate face 5", "Screw face 1"}, "passed"},   // leaves so much below it
                 {-23, 3.4, 0, {"Plate face 1", "Screw face 2"}, "passed"}};
    for (int number = 0; const auto& [end, bore, lean, picks, result] : cases) {
        const std::string suffix = " " + std::to_string(++number);
        const double rise = std::cos(lean), run = std::sin(lean);
        const QDS::Zelt::Vec3 x{rise, 0, -run}, y{0, 1, 0}, z{run, 0, rise};
        auto plate = QDS::Zelt::block(1, {-30 * x - 30 * y - 20 * z, x, y, z}, {60, 60, 20});
        // The bore runs straight down from the origin for the plate's whole thickness. It doesn't
        // turn with lean, so a case with a bore must have a lean of 0.
        if (bore > 0) plate = QDS::Zelt::hole(2, *plate, {{}, {1, 0, 0}, {0, -1, 0}, {0, 0, -1}}, bore, 20);
        MODL_create_body(CONTEXT_ask_work_part(), ("Plate" + suffix).c_str(), plate->shape);
        MODL_create_body(CONTEXT_ask_work_part(), ("Screw" + suffix).c_str(),
                         QDS::Zelt::cylinder(1, {{0, 0, end}}, 4, 80)->shape);
        ASSERT_EQ(UPDATE_do_update(), 0);
        std::string pick = "pick";
        // Puts the number after the body's name: "Screw face 2" becomes "Screw 1 face 2". This
        // works because both names have five letters; a body with a longer or shorter name would
        // be cut in the wrong place.
        for (const std::string object : picks) pick += " " + object.substr(0, 5) + suffix + object.substr(5);
        const UI_script user{{"Measure Distance", {pick.c_str(), "set Associative on", "press New Requirement"}},
                             {"Requirement", {"set Minimum 2", "press OK"}},
                             {"Measure Distance", {"press OK"}}};
        for (const char* step : {"unpick", "menu Measure Distance"}) UI_do(step);
        EXPECT_THAT(checks().back(), testing::EndsWith(result)) << pick;
    }
}

// A screw of 8 in a nut with a bore of 6.8, and a core that isn't taken off its mould yet.
TEST_F(Requirement, OnAGapPassesFromAScrewsChamferedEndToItsNutAndFromAMouldToItsCore) {
    using namespace QDS::Zelt;
    // The chamfer runs from radius 3.2 at -13 to 4 at -12.2, where the shank begins. The nut
    // reaches from -8 to 0, so the screw sticks out 5 below it. Its radius of 4 in a bore of 3.4
    // is an overlap that must count as thread.
    const Body screw = *combine(unite, *cylinder(1, {{0, 0, -12.2}}, 4, 30), {*cone(2, {{0, 0, -13}}, 3.2, 4, 0.8)});
    const Body nut = *hole(2, *cylinder(1, {{0, 0, -8}}, 6.5, 8), {{}, {1, 0, 0}, {0, -1, 0}, {0, 0, -1}}, 3.4, 8);
    const std::pair<const char*, Shape> bodies[] = {{"Screw", screw.shape},
                                                    {"Nut", nut.shape},
                                                    {"Mould", block(1, {{100, 0, 0}}, {60, 60, 30})->shape},
                                                    {"Core", block(1, {{101, 1, 1}}, {58, 58, 28})->shape}};
    for (const auto& [name, shape] : bodies) MODL_create_body(CONTEXT_ask_work_part(), name, shape);
    ASSERT_EQ(UPDATE_do_update(), 0);
    for (const char* pick :
         {"pick Screw face 2 Nut body", "pick Screw face 4 Nut body", "pick Mould face 6 Core body"}) {
        const UI_script user{{"Measure Distance", {pick, "set Associative on", "press New Requirement"}},
                             {"Requirement", {"set Minimum 1", "press OK"}},
                             {"Measure Distance", {"press OK"}}};
        for (const char* step : {"unpick", "menu Measure Distance"}) UI_do(step);
        EXPECT_THAT(checks().back(), testing::EndsWith("passed")) << pick;
    }
}

// A pin of 10 in a bore that is tighter by 0.02, in a block whose upper face leans.
TEST_F(Requirement, OnHowDeepAPinSitsPassesBelowASlantingFace) {
    const double rise = std::cos(0.3), run = std::sin(0.3);
    const QDS::Zelt::Vec3 x{rise, 0, -run}, y{0, 1, 0}, z{run, 0, rise};
    const auto block = QDS::Zelt::block(1, {-30 * x - 30 * y - 40 * z, x, y, z}, {60, 60, 40});
    // The bore starts at 60, above the highest point of the slanting face, and is longer than the
    // block is thick. So it goes through everywhere, although it isn't at right angles to the
    // faces.
    const auto bored = QDS::Zelt::hole(2, *block, {{0, 0, 60}, {1, 0, 0}, {0, -1, 0}, {0, 0, -1}}, 4.99, 200);
    MODL_create_body(CONTEXT_ask_work_part(), "Block", bored->shape);
    MODL_create_body(CONTEXT_ask_work_part(), "Pin", QDS::Zelt::cylinder(1, {{0, 0, -10}}, 5, 60)->shape);
    ASSERT_EQ(UPDATE_do_update(), 0);
    // Measured square to the lower face, the pin's rim is 40 - 10 * cos(0.3) - 5 * sin(0.3) away,
    // about 29. That is far more than 5, so only the 0.01 by which the pin is too thick all round
    // could make this fail.
    const UI_script user{
        {"Measure Distance", {"pick Block face 5 Pin face 2", "set Associative on", "press New Requirement"}},
        {"Requirement", {"set Minimum 5", "press OK"}},
        {"Measure Distance", {"press OK"}}};
    UI_do("menu Measure Distance");
    EXPECT_THAT(checks(), ElementsAre(testing::EndsWith("passed")));
}

// The distance of the faces is 1, that of the bodies 0. Neither number tells that there was no gap.
TEST_F(Requirement, OnAGapThatFailedDoesntPassWithoutTheBar) {
    const tag_t part = CONTEXT_ask_work_part();
    MODL_create_body(part, "Sheet", QDS::Zelt::block(1, {{-20, -20, -2}}, {40, 40, 2})->shape);
    MODL_create_body(part, "Bar", QDS::Zelt::block(1, {{-5, -5, -1}}, {10, 10, 30})->shape);
    ASSERT_EQ(UPDATE_do_update(), 0);
    // The bar ends 1 below the sheet's upper face, so the faces are 1 apart and the bodies 0. Both
    // numbers meet the minimum of 0, which the requirement has when none is set.
    for (const char* pick : {"pick Sheet face 6 Bar face 5", "pick Sheet body Bar body"}) {
        const UI_script user{{"Measure Distance", {pick, "set Associative on", "press New Requirement"}},
                             {"Requirement", {"set Name Gap", "press OK"}},
                             {"Measure Distance", {"press OK"}}};
        for (const char* step : {"unpick", "menu Measure Distance"}) UI_do(step);
    }
    // The two bodies take the numbers 9 and 10, so the measures begin at 11. The same expectation
    // is used again after the undo, which has to bring the failure back.
    const auto failed = ElementsAre("Gap on Measure Distance(11): 1 mm, at least 0 mm, failed (they overlap)",
                                    "Gap on Measure Distance(12): 0 mm, at least 0 mm, failed (they overlap)");
    const auto unknown = ElementsAre("Gap on Measure Distance(11): 1 mm, at least 0 mm, unknown (out of date)",
                                     "Gap on Measure Distance(12): 0 mm, at least 0 mm, unknown (out of date)");
    EXPECT_THAT(checks(), failed);
    for (const char* step : {"unpick", "pick Bar", "menu Suppress Features"}) UI_do(step);
    // Without the bar nothing overlaps any more, and the old numbers 1 and 0 would meet the limit.
    // The result must become unknown and not passed. Deleting the bar further down has to do the
    // same as suppressing it.
    EXPECT_THAT(checks(), unknown);
    UI_do("undo");
    EXPECT_THAT(checks(), failed);
    UPDATE_log_entity_to_delete(find_objects(UI_words("Bar")).at(0));
    EXPECT_EQ(UPDATE_do_update(), 0);
    EXPECT_THAT(checks(), unknown);
}

// Two bars over a sheet whose upper face runs through the origin. The nearest pair is sound wherever the first bar is.
TEST_F(Requirement, OnAGapBetweenSetsFailsWhereAnyPairOverlaps) {
    // With ends at 3 and -8 the first bar gives the smallest distance, 3, while the second is the
    // one that goes through the sheet. Looking only at the nearest pair would pass this. An end at
    // 0 just touches and is no overlap.
    const struct {
        double first, second;  // how high the bars end
        const char* result;
    } cases[] = {
        {3, 5, "passed"}, {3, -8, "failed (they overlap)"}, {0, 5, "passed"}, {0, -1, "failed (they overlap)"}};
    for (int number = 0; const auto& [first, second, result] : cases) {
        const std::string name = " " + std::to_string(++number);
        const auto create = [&](const char* kind, const QDS::Zelt::Vec3& corner, const QDS::Zelt::Vec3& size) {
            MODL_create_body(CONTEXT_ask_work_part(), (kind + name).c_str(),
                             QDS::Zelt::block(1, {corner}, size)->shape);
        };
        create("Sheet", {-20, -20, -1.5}, {40, 40, 1.5});
        create("First", {-15, -5, first}, {10, 10, 30});
        create("Second", {5, -5, second}, {10, 10, 30});
        ASSERT_EQ(UPDATE_do_update(), 0);
        const std::string bars = "pick First" + name + " face 5 Second" + name + " face 5";
        const std::string sheet = "pick Sheet" + name + " face 6";
        const UI_script user{{"Measure Distance",
                              {"set Between Sets on", bars.c_str(), "set Step Second Set", sheet.c_str(),
                               "set Associative on", "press New Requirement"}},
                             {"Requirement", {"press OK"}},
                             {"Measure Distance", {"press OK"}}};
        for (const char* step : {"unpick", "menu Measure Distance"}) UI_do(step);
        EXPECT_THAT(checks().back(), testing::EndsWith(result)) << first << " " << second;
    }
}

TEST_F(Requirement, OfAnInchPartIsInInches) {
    CONTEXT_set_root_part(create_inch_part());
    // The maximum must be taken in inches. If 0.6 were read as millimetres, about 0.024 in, the
    // label would be red before the height is changed. At 0.75 in the limit is exceeded and it
    // turns red.
    const UI_script user{{"Measure Distance",
                          {"pick Cylinder(1) top Cylinder(1) bottom", "set Associative on", "press New Requirement"}},
                         {"Requirement", {shows("Minimum (in)"), "set Limits At Most", "set Maximum 0.6", "press OK"}},
                         {"Measure Distance", {"press OK"}},
                         {"Edit Parameters", {"set height 0.75", "press OK"}}};
    const auto look = [] { return MT_gwif_ask_labels().at(0)->item(0).tooltip; };
    UI_do("menu Measure Distance");
    EXPECT_THAT(look(), testing::HasSubstr("on white"));
    UI_do("pick Cylinder(1)");
    UI_do("menu Edit Parameters");
    EXPECT_THAT(checks(), ElementsAre("Requirement 1 on Measure Distance(3): 0.75 in, at most 0.6 in, failed"));
    EXPECT_THAT(look(), testing::HasSubstr("on red"));
}

TEST_F(Requirement, OfAComponentIsListedInTheAssemblyUnlessItIsSurelyMet) {
    const tag_t bracket = CONTEXT_ask_work_part(), skeleton = PART_create("skeleton", "", PART_metric);
    EXP_create(skeleton, "width", "12");
    auto* divisor = EXP_create(bracket, "divisor", "1");
    // Four checks that ask for at least 10, one for each way a result can turn out. They are
    // created while the divisor is still 1 and the skeleton open, so that every formula has a
    // value at first.
    for (const auto& [name, formula] :
         {std::pair{"met", "12"}, {"broken", "8"}, {"lost", "12 / divisor"}, {"closed", "\"skeleton\"::width"}})
        MQC_create_check(EXP_create(bracket, name, formula), {.name = name, .least = 10});
    // Dividing by 0 leaves lost without a value. The update has to run before the skeleton is
    // closed, so that closed keeps 12 from it. That one passes, but only by a value that can't be
    // looked up any more, so it is listed, while met is left out.
    EXP_edit(divisor, "0");
    ASSERT_EQ(UPDATE_do_update(), 0);
    PART_close(skeleton);
    UI_do("menu Sample Assembly");  // has two brackets
    // Empties what the commands have said so far, so that the comparison below sees the list
    // alone.
    UI_take_answers();
    UI_do("menu Check Requirements");
    EXPECT_EQ(UI_take_answers(),
              "The work part has no requirement yet.\n"
              "bracket: broken on broken: 8, at least 10, failed\n"
              "bracket: lost on lost: unknown\n"
              "bracket: closed on closed: 12, at least 10, passed (last known)\n");
}

// A bar that has pierced its sheet.
TEST_F(Requirement, OfAComponentIsListedInTheAssemblyWhereItCountsOnAnOverlap) {
    const tag_t bracket = CONTEXT_ask_work_part();
    MODL_create_body(bracket, "Sheet", QDS::Zelt::block(1, {{-20, -20, -2}}, {40, 40, 2})->shape);
    MODL_create_body(bracket, "Bar", QDS::Zelt::block(1, {{-5, -5, -1}}, {10, 10, 30})->shape);
    ASSERT_EQ(UPDATE_do_update(), 0);
    const UI_script user{
        {"Measure Distance", {"pick Sheet face 6 Bar face 5", "set Associative on", "press New Requirement"}},
        {"Requirement", {"set Name Gap", "press OK"}},
        {"Measure Distance", {"press OK"}}};
    for (const char* step : {"unpick", "menu Measure Distance"}) UI_do(step);
    // The newest check is the one on the gap, and its expression is the one that the formula has
    // to use.
    const std::string gap = MQC_ask_checks_of_part(bracket).back()->GetExpression()->GetVarName();
    // The gap is 1, so the formula takes its second branch and gives 20, which meets the 10. The
    // check is listed all the same, because its value comes from a measure whose parts overlap.
    MQC_create_check(EXP_create(bracket, "clear", "if (" + gap + " < 0) (0) else (20)"),
                     {.name = "Clear", .least = 10});
    UI_do("menu Sample Assembly");
    UI_take_answers();
    UI_do("menu Check Requirements");
    EXPECT_THAT(UI_take_answers(),
                testing::HasSubstr("bracket: Clear on clear: 20, at least 10, passed (they overlap)"));
}

TEST_F(Requirement, LimitsKeepTheirLengthInAnotherUnit) {
    const tag_t part = CONTEXT_ask_work_part();
    auto* gap = EXP_create(part, "gap", "10", QDS::EXP_generic::Number, GetType("mm"));
    auto* check = MQC_create_check(gap, {.name = "Wide", .least = 10});
    // The same name and limit as above make this share its requirement with the first check, which
    // the last expectation relies on.
    const auto* in_mm = MQC_create_check(EXP_create(part, "other", "20", QDS::EXP_generic::Number, GetType("mm")),
                                         {.name = "Wide", .least = 10});
    std::string reason;
    // 10 / 25.4 in are the same 10 mm as before and must pass right at the limit, in spite of
    // rounding. 0.39 in are 9.906 mm and fail. If the limit stayed a bare 10 it would mean 10 in,
    // and both would fail.
    for (const auto& [formula, result] :
         {std::pair{"10 / 25.4", JA_VALIDATION_passed}, {"0.39", JA_VALIDATION_failed}}) {
        ASSERT_EQ(OrvaneOpen::Expression.EditWithUnits(gap->tag(), AskObject(GetType("in"))->tag(), formula, &reason),
                  0)
            << reason;
        UPDATE_do_update();
        EXPECT_EQ(check->GetResult(), result) << formula;
    }
    EXPECT_NEAR(check->GetRequirement().least, 10 / 25.4, 1e-12);
    // A side without a limit has to keep its preset value and must not be converted like the
    // other.
    EXPECT_EQ(check->GetRequirement().most, MQC_requirement_s().most);
    // Given as 1 in through the first check, the limit reads 25.4 in the second, whose expression
    // is in millimetres.
    check->SetRequirement({.name = "Wide", .least = 1}, GetType("in"));
    EXPECT_NEAR(in_mm->GetRequirement().least, 25.4, 1e-12);
}

TEST_F(Requirement, LimitsAreInTheUnitOfTheResult) {
    const std::tuple<DLOG_measurement_types, int, const char*> cases[] = {
        {DLOG_MEASURE_CENTROID, 0, "mm"}, {DLOG_MEASURE_MASS_PROPS, DLOG_MASS, "kg"},
        {DLOG_MEASURE_MASS_PROPS, 6, ""}, {DLOG_MEASURE_FACE_PROPS, DLOG_FACE_PERIMETER, "mm"},
        {DLOG_MEASURE_FACE_PROPS, 2, ""}, {DLOG_MEASURE_WEIGHT, 0, "N"},
        {DLOG_MEASURE_EXTREMES, 0, "mm"}, {DLOG_MEASURE_GENERIC, 0, ""}};
    for (const auto& [type, result, symbol] : cases) {
        DLOG__measurement_data_s record;
        record.type = type;
        record.result_kind = result;
        // A null type means that the value has no unit, which the table writes as an empty symbol.
        // For one type of measure the unit can depend on which of its results is wanted, so the
        // table has some types twice.
        const Type* unit = DLOG__ask_requirement_unit_type(&record);
        EXPECT_STREQ(unit ? GetSymbol(unit->GetRef()) : "", symbol) << type;
    }
}

TEST_F(Requirement, TheCheckIsMadeAtOnceOnlyForAKeptMeasureThatEndsWithOk) {
    // The functions offered below are plain function pointers and can't capture anything, so they
    // exchange their values with the test through statics.
    static int response, kind;
    static std::string checked;
    using Entry = int(DLOG__requirement_s*);
    SYS_offer_entry<Entry>("Reqtwerkint", "REQT_launch_AdHocRequirement_dialog", [](DLOG__requirement_s* exchange) {
        kind = exchange->requirement_kind;
        // The dialog hands back a requirement by setting this pointer. The exchange itself serves
        // as one, since the test needs only something that isn't null.
        exchange->requirement_result = exchange;
        return response;
    });
    SYS_offer_entry<Entry>("Reqtwerkint", "REQT_create_check_from_outside_gadget", [](DLOG__requirement_s* exchange) {
        checked = exchange->requirement_text;
        return 0;
    });
    {
        const UI_script user{
            {"Measure Distance", {"pick Hole(4) wall Hole(5) wall", "set Associative on", "press OK"}}};
        UI_do("menu Measure Distance");
    }
    const std::string name = SCALAR_ask(measure()->tag())->GetExpressions()[0]->GetVarName();
    // A kind of -1 means that the dialog wasn't opened. The case that makes a check must stay
    // last, because checked is not emptied between the cases and would still hold the name in a
    // later one.
    const struct {
        DLOG_measurement_types type;
        bool requested, uses_ok;
        int response, kind;
        bool pending, made;
    } cases[] = {{DLOG_MEASURE_DISTANCE, false, true, MT_OK, -1, false, false},
                 {DLOG_MEASURE_DISTANCE, true, true, MT_CANCEL, 0, false, false},
                 {DLOG_MEASURE_POINT, true, false, MT_OK, 4, true, false},
                 {DLOG_MEASURE_DISTANCE, true, true, MT_OK, 0, false, true}};
    for (const auto& one : cases) {
        DLOG_measurement_data_t caller{.feature = measure()};
        DLOG__measurement_data_s record;
        DLOG__initialize_measurement_data(one.type, one.uses_ok ? DLOG_USES_OK : 0, &caller, &record);
        // Set only after the record has been initialized, which fills it from the type, the
        // options and the caller's data.
        record.requirement_requested = one.requested;
        response = one.response, kind = -1;
        DLOG__req_dialog(nullptr, &record);
        EXPECT_EQ(kind, one.kind);
        EXPECT_EQ(record.requirement_pending, one.pending);
        EXPECT_EQ(checked, one.made ? name : "");
        EXPECT_EQ(caller.measure, NULL_TAG);
    }
}

}  // namespace
