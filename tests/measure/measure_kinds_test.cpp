// Each kind of measure, through the life that it has in a part.
#include <cmath>
#include <numbers>

#include "application/console/object_names.h"
#include "application/console/values.h"
#include "application/measure/measure_dialog.h"
#include "application/sample_part.h"
#include "application/start.h"
#include "featureops/modl.h"
#include "gaugework/measure.h"
#include "groupwork/copy.h"
#include "modelstore/behind.h"
#include "modelstore/unit_table.h"
#include "qdutilsint/dlog_comp/dlog_comp.h"
#include "shapeops/extract.h"
#include "tests/parts/folder.h"
#include "tests/support/script.h"
#include "toolshelf/listwin.h"

using std::numbers::pi;
using testing::Contains;
using testing::DoubleNear;
using testing::HasSubstr;
using testing::Pointwise;

namespace {

using Numbers = std::vector<double>;
using Steps = std::vector<UI_script::Step>;
// Turns radians into degrees, the unit in which most of the expected angles below are written.
constexpr double degrees = 180 / pi;
// Pointwise also compares the lengths, so a measure that gives one number too many or too few
// fails even if the others match.
auto Are(const Numbers& numbers) { return Pointwise(DoubleNear(1e-5), numbers); }

// Keeps the shared path short: a script drives the dialog, the measure becomes the last feature of
// the work part, and its expressions are read back as plain numbers.
class Measures : public PartFolder {
protected:
    static tag_t part() { return CONTEXT_ask_work_part(); }
    // at(0) throws on an empty list, so a misspelt name ends the test here instead of passing a
    // bad tag on.
    static tag_t find(const std::string& name) { return find_objects(UI_words(name)).at(0); }
    // Takes the last feature of the work part. A test that adds another feature there, or switches
    // to another part, gets a different answer from then on.
    static FEATURE_RECORD* measure() { return FREC_ask_features_of_part(part()).back(); }
    // Gives the numbers in the order of the measure's expressions, which the tests rely on when
    // they index them: for a body [1] is the volume, for a point [2] is z.
    static Numbers values() {
        Numbers all;
        for (const auto* expression : SCALAR_ask(measure()->tag())->GetExpressions())
            all.push_back(std::get<QDS::Formula::Number>(expression->GetValue()).value);
        return all;
    }
    // The dialog and its menu entry share one name. The script has to exist before the menu
    // command opens the dialog that it answers.
    static void run(const std::string& dialog, const Steps& steps) {
        const UI_script user{{dialog, steps}};
        UI_do("menu " + dialog);
    }
    // Adds the two steps that make the dialog keep its result. The steps are taken by value, so a
    // list that a caller uses again doesn't grow.
    static Numbers keep(const std::string& dialog, Steps steps) {
        steps.insert(steps.end(), {"set Associative on", "press OK"});
        run(dialog, steps);
        return values();
    }
    // The check is a step itself, so it runs while the dialog is open and after the steps before
    // it. The lambda keeps just the pointer, so the text must outlive the script, as a literal
    // does.
    static UI_script::Step shows(const char* text) {
        return [text] { EXPECT_THAT(UI_show(), Contains(HasSubstr(text))); };
    }
    // Runs the step inside the check, which catches the refusal, so that the script can go on with
    // its next step.
    static UI_script::Step refuses(const char* step, const char* reason) {
        return [=] { EXPECT_THAT([=] { UI_do(step); }, testing::ThrowsMessage<UI_refused>(HasSubstr(reason))); };
    }

    // Members are initialised in the order of their declaration, so the default directory is set
    // before the session starts. Swapping the two lines would reverse that.
    const int m_failure = CFI_set_default_directory(folder);
    const Session session;
};

// The bracket's pocket has its floor at (60, 20, 8) and a radius of 10. With a height of 18 and a depth of 48, it is at
// (60, 24, 12) with a radius of 12.
struct Life {
    // The name becomes part of the test's name, so it must be unique and hold just letters, digits
    // and underscores.
    const char *name, *dialog;
    std::vector<const char*> steps;
    Numbers before, after;
};
// PrintToStringParamName prints the parameter to name the test, and GoogleTest finds this overload
// through the type's namespace.
void PrintTo(const Life& life, std::ostream* out) { *out << life.name; }
double slope(double along, double across) { return std::atan2(across, along) * degrees; }

// The hole's axis is 40 from the pocket's centre. Measured from it, the pocket reaches from 40 -
// 10 = 30 to 40 + 10 = 50, and later from 28 to 52. A tangent from the axis to the pocket makes an
// angle with the sine 10 / 40 = 0.25, later 12 / 40 = 0.3. A face gives its area and then its
// perimeter: 100 pi and 20 pi for a radius of 10. The reflex angle is 360 - 90 = 270.
const Life lives[] = {
    {"Angle", "Measure Angle", {"pick Hole(5) bottom Extrude(3) side 1", "set Reflex on"}, {270}, {270}},
    {"TrueAngle", "Measure Angle", {"set Type True Angle", "pick Hole(5) bottom Extrude(3) top"}, {180}, {180}},
    {"ThreePoints",
     "Measure Angle",
     {"set Type Three Points", "click centre of Hole(5) bottom / wall",
      "click centre of Extrude(3) bottom / Hole(4) wall", "pick Point(8) point"},
     {slope(40, 12) - slope(40, 8)},
     {slope(40, 18) - slope(40, 12)}},
    {"Face", "Measure Face", {"pick Hole(5) bottom"}, {100 * pi, 20 * pi}, {144 * pi, 24 * pi}},
    {"Point",
     "Measure Point",
     {"set Reference Absolute", "click centre of Hole(5) bottom / wall"},
     {60, 20, 8},
     {60, 24, 12}},
    {"PointInSystem",
     "Measure Point",
     {"set Reference Selected", "click quadrant of Hole(5) bottom / wall near 99,20,8", "pick Datum Plane(1) plane"},
     {70, 20, 8},
     {72, 24, 12}},
    {"ExtremePoint",
     "Measure Extremes",
     {"pick Hole(5) bottom", "set Step Directions", "pick Extrude(3) side 1 Extrude(3) side 2 Extrude(3) top"},
     {60, 10, 8},
     {60, 12, 12}},
    {"LargestRadius",
     "Measure Extremes",
     {"set Type Largest Radius", "pick Hole(5) bottom", "set Step Directions", "pick Hole(4) wall"},
     {50},
     {52}},
    {"SmallestRadius",
     "Measure Extremes",
     {"set Type Smallest Radius", "pick Hole(5) bottom", "set Step Directions", "pick Hole(4) wall"},
     {30},
     {28}},
    {"LargestAngle",
     "Measure Extremes",
     {"set Type Largest Angle", "pick Hole(5) bottom", "set Step Directions", "pick Hole(4) wall Extrude(3) side 2"},
     {std::asin(0.25) * degrees},
     {std::asin(0.3) * degrees}},
    {"SmallestAngle",
     "Measure Extremes",
     {"set Type Smallest Angle", "pick Hole(5) bottom", "set Step Directions", "pick Hole(4) wall Extrude(3) side 2"},
     {-std::asin(0.25) * degrees},
     {-std::asin(0.3) * degrees}},
    {"Circle", "Measure Extremes", {"set Type Enclosing Circle", "pick Hole(5) bottom"}, {10}, {12}}};

class MeasureLife : public Measures, public testing::WithParamInterface<Life> {};
INSTANTIATE_TEST_SUITE_P(Kinds, MeasureLife, testing::ValuesIn(lives), testing::PrintToStringParamName());

// Takes each row through the same stages. They build on each other: the undo must restore the
// first numbers before the changes that are saved can lead to the last ones.
TEST_P(MeasureLife, KeptEditedChangedLostUndoneAndSaved) {
    const auto& [name, dialog, steps, before, after] = GetParam();
    ASSERT_THAT(keep(dialog, {steps.begin(), steps.end()}), Are(before));

    // Clears the modified state that keeping the measure caused, so that the check after the edit
    // tells about the edit alone.
    TAG_ask<PART_part>(part())->SetSaved(true);
    {
        // OK without any change must neither alter the numbers nor mark the part as modified. The
        // block ends this script before the part is changed.
        const UI_script user{{dialog, {"press OK"}}};
        edit_measure(measure());
    }
    EXPECT_THAT(values(), Are(before));
    EXPECT_FALSE(PART_ask_modified(part()));

    // Set before the first change, so that one undo takes back all three settings below.
    const int mark = UNDO_QD_set_mark(UNDO_visible, "Change");
    set(part(), "pocket_depth", "30");  // through the plate
    // The plate is 12 high, so a depth of 30 leaves the pocket no floor. The measure stays in the
    // part and reports the loss.
    EXPECT_TRUE(MEASURE_is_out_of_date(measure()->tag()));
    EXPECT_TRUE(DLOG__measure_inputs_lost(measure()));
    set(part(), "pocket_depth", "height / 3");
    // The formula gives 12 / 3 = 4 again and the floor is back at 12 - 4 = 8, so the measure must
    // find its inputs without being edited.
    EXPECT_FALSE(MEASURE_is_out_of_date(measure()->tag()));
    set(part(), "depth", "48");
    UNDO_QD_undo_to_mark(mark);
    EXPECT_THAT(values(), Are(before));

    set(part(), "height", "18");
    // The height is changed before the part is reopened and the depth after it, so the last
    // numbers come out right only if the measure follows its inputs in the loaded part too.
    CONTEXT_set_root_part(reopen("bracket"));
    set(part(), "depth", "48");
    EXPECT_THAT(values(), Are(after));
}

TEST_F(Measures, ABodyKeptEditedChangedLostUndoneAndSaved) {
    CONTEXT_set_root_part(create_inch_part());
    // A ring with the radii 0.375 and 0.125 in. With a height of 1 the result is also the number
    // of the ring's area, which the surface below makes use of.
    const auto volume = [](double height) { return pi * (0.375 * 0.375 - 0.125 * 0.125) * height; };
    // Steel of 7.85e-6 kg per cubic millimetre, taken to cubic inches by 25.4 cubed and to pounds
    // by 0.45359237: about 0.2836.
    constexpr double pounds_per_cubic_inch = 7.85e-6 * 25.4 * 25.4 * 25.4 / 0.45359237;
    // The radius of gyration about the centroid as a point, not about one axis: its square is half
    // the sum of the three principal moments, divided by the mass. For this ring it is about
    // 0.3146 in.
    const double gyration = std::sqrt((0.375 * 0.375 + 0.125 * 0.125) / 2 + 0.5 * 0.5 / 12);
    const double mass = volume(0.5) * pounds_per_cubic_inch;
    // The surface is two ring faces and both walls: 2 pi (0.375 + 0.125) times the height of 0.5
    // makes pi * 0.5.
    const Numbers before{2 * volume(1) + pi * 0.5, volume(0.5), mass, gyration, mass};
    ASSERT_THAT(keep("Measure Body", {"pick Cylinder(1) body", shows("Centroid=(0, 0, 0.25) in")}), Are(before));
    TAG_ask<PART_part>(part())->SetSaved(true);
    const UI_script user{{"Measure Body", {"press OK"}}};
    edit_measure(measure());
    EXPECT_FALSE(PART_ask_modified(part()));

    const int mark = UNDO_QD_set_mark(UNDO_visible, "Delete");
    // The deletion is logged here and carried out by the update that follows.
    UPDATE_log_entity_to_delete(find("Cylinder(1)"));
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXPECT_TRUE(MEASURE_is_out_of_date(measure()->tag()));
    UNDO_QD_undo_to_mark(mark);
    set(part(), "height", "1");
    // Shows that the measure brought back by the undo still follows the body: twice the height
    // gives twice the volume.
    EXPECT_NEAR(values()[1], volume(1), 1e-9);
    CONTEXT_set_root_part(reopen("spacer"));
    set(part(), "height", "2");
    EXPECT_NEAR(values()[1], volume(2), 1e-9);
}

TEST_F(Measures, OnAComponentInInchesAndInsideIt) {
    CONTEXT_set_root_part(create_sample_assembly());
    // The spacer is made in inches and the assembly measures in millimetres, so an area takes the
    // factor 25.4 twice and a volume three times.
    const double ring = pi * (0.375 * 0.375 - 0.125 * 0.125), inch = 25.4;
    const char* top = "pick STACK 2/SPACER 2: Cylinder(1) top";
    const Steps centre{"set Reference Absolute", "click centre of STACK 2/SPACER 2: Cylinder(1) side / top"};
    const Steps radius{"set Type Largest Radius", top, "set Step Directions", "pick STACK 2/SPACER 2: Hole(2) wall"};
    EXPECT_THAT(keep("Measure Face", {top}), Are({ring * inch * inch, pi * inch}));
    // The stack holds two spacers of 0.5 in each, which together have the volume of a ring 1 in
    // high.
    EXPECT_NEAR(keep("Measure Body", {"pick STACK 2"})[1], ring * inch * inch * inch, 1e-5);
    EXPECT_THAT(keep("Measure Extremes", radius), Are({0.375 * inch}));
    // The stack stands at a height of 12 mm and its upper spacer ends 1 in above that: 12 + 25.4 =
    // 37.4.
    EXPECT_NEAR(keep("Measure Point", centre)[2], 12 + inch, 1e-6);
    // The place is given in inches. The spacer now starts at 1.5 and ends at 2 in, so the point
    // measured last moves to 12 + 50.8 = 62.8.
    OCC_set_place(find("STACK 2/SPACER 2"), {{0, 0, 1.5}});
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXPECT_NEAR(values()[2], 12 + 2 * inch, 1e-6);

    // From here the spacer is the work part inside the assembly. The same picks now give inches,
    // and points in the spacer's own system, where its top is at 0.5.
    CONTEXT_set_work_occ(find("STACK 2/SPACER 2"));
    EXPECT_THAT(keep("Measure Face", {top, shows("Perimeter=3.14159 in")}), Are({ring, pi}));
    EXPECT_THAT(keep("Measure Point", centre), Are({0, 0, 0.5}));
    EXPECT_THAT(
        keep("Measure Distance", {"pick STACK 2/SPACER 2: Cylinder(1) top", "pick STACK 2/SPACER 2: Cylinder(1) bottom",
                                  shows("0.50000 in, from ("), shows(") mm to (")}),
        Are({0.5}));
    // A copy, as the check has to come after the picks and before the steps that keep adds.
    Steps shown = radius;
    shown.push_back(shows("0.37500 in"));
    EXPECT_THAT(keep("Measure Extremes", shown), Are({0.375}));
}

TEST_F(Measures, AnExtremeOfAnotherTypeGetsOtherResultsUnlessTheOldOnesAreInUse) {
    // Without a refusal one dialog is enough. With one, the dialog comes back with the reason, is
    // refused again on a second OK, and is then cancelled, so three scripts are needed.
    const auto edit = [](const UI_script::Step& type, const char* refusal = nullptr) {
        if (refusal) {
            const UI_script user{{"Measure Extremes", {type, "press OK"}},
                                 {"Measure Extremes", {shows(refusal), "press OK"}},
                                 {"Measure Extremes", {"press Cancel"}}};
            return edit_measure(measure());
        }
        const UI_script user{{"Measure Extremes", {type, "press OK"}}};
        edit_measure(measure());
    };
    const Numbers point = keep("Measure Extremes", {"pick Hole(5) bottom", "set Step Directions",
                                                    "pick Hole(4) wall Extrude(3) side 1 Extrude(3) side 2"});
    const std::string x = SCALAR_ask(measure()->tag())->GetExpressions()[0]->GetVarName();
    // This expression uses the first result, so the measure can't give up its three coordinates
    // for a single radius until it is deleted.
    auto* user = EXP_create(part(), "twice", "2 * " + x);
    edit("set Type Largest Radius", "use its results");
    EXPECT_THAT(values(), Are(point));
    OM_delete_object(user);
    edit("set Type Largest Radius");
    EXPECT_THAT(values(), Are({50}));
    edit("set Type Smallest Radius");
    EXPECT_THAT(values(), Are({30}));
    // One step may be a function that does several things, which lets edit take the three commands
    // as a single step.
    edit([] {
        for (const char* step : {"set Type Point", "set Step Directions", "pick Extrude(3) side 1"}) UI_do(step);
    });
    EXPECT_EQ(values().size(), 3u);
    // Counted at the feature as well as at the scalar, so that a result left over from the radius
    // would show.
    EXPECT_EQ(measure()->GetExpressions().size(), 3u);
}

// Seen from side 4 the pocket lies at 180 degrees, where angles could wrap. With a half width of
// 14.48 they must come out as 194.48 and 165.52, not as -165.52 and 165.52.
TEST_F(Measures, TheLargestAngleIsAboveTheSmallestOneOppositeToZeroToo) {
    Steps steps{"set Type Largest Angle", "pick Hole(5) bottom", "set Step Directions",
                "pick Hole(4) wall Extrude(3) side 4"};
    const double half = std::asin(0.25) * degrees;
    EXPECT_THAT(keep("Measure Extremes", steps), Are({180 + half}));
    steps[0] = "set Type Smallest Angle";
    EXPECT_THAT(keep("Measure Extremes", steps), Are({180 - half}));
}

// The text names the axis it turns round, and that decides the sign: the spindle gives Z, the
// cylinder's side -Z. Both runs end with Cancel, so no measure is kept.
TEST_F(Measures, AnAngleSaysWhichWayItTurns) {
    CONTEXT_set_root_part(create_shapes_part());
    run("Measure Angle", {"pick spindle Cylinder(1) side", shows("180.00000 degrees from Z to -Z,"), "press Cancel"});
    run("Measure Extremes",
        {"set Type Largest Angle", "pick Extrude(5) body", "set Step Directions", "pick spindle Extrude(5) side 2",
         shows("90.00000 degrees from X round Z,"), "unpick", "pick Cylinder(1) side Extrude(5) side 2",
         shows("-45.00000 degrees from X round -Z,"), "press Cancel"});
}

TEST_F(Measures, AMassIsOutOfDateWhileOneOfItsComponentsIsClosed) {
    const tag_t stand = create_sample_assembly();
    CONTEXT_set_root_part(stand);
    const Numbers all = keep("Measure Body", {"pick BRACKET STACK"});
    // Saved before the spacer is closed, so that it can be opened again from its file with the
    // same shape.
    save_all();
    PART_close(PART_ask_part_of_filename_tol("spacer"));
    set(stand, EXP_create(stand, "any", "1")->GetVarName().c_str(), "2");
    // Changing an unrelated expression brings an update while the spacer is closed. The measure
    // must then count as out of date but hold its old numbers, not a sum without the spacer.
    EXPECT_TRUE(MEASURE_is_out_of_date(measure()->tag()));
    EXPECT_THAT(values(), Are(all));
    open("spacer");
    CONTEXT_set_root_part(stand);
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXPECT_FALSE(MEASURE_is_out_of_date(measure()->tag()));
    EXPECT_THAT(values(), Are(all));
}

TEST_F(Measures, AMassTellsWhenAllItsComponentsAreDeleted) {
    const tag_t stand = create_sample_assembly();
    CONTEXT_set_root_part(stand);
    keep("Measure Body", {"pick BRACKET STACK"});
    // Both components are logged before the one update, so the measure loses everything it weighs
    // at once.
    for (const char* component : {"BRACKET", "STACK"}) UPDATE_log_entity_to_delete(find(component));
    ASSERT_EQ(UPDATE_do_update(), 0);
    const UI_script user{{"Measurement", {shows("have been dropped from the measurement"), "press OK"}},
                         {"Measure Body", {"press OK"}}};
    edit_measure(measure());
}

// Its name means all of it, though a component is called so. A copy counts what was copied.
TEST_F(Measures, AMassOfTheDisplayedPartCountsWhatComesLater) {
    const tag_t stand = create_sample_assembly(), bracket = PART_ask_part_of_filename_tol("bracket");
    CONTEXT_set_root_part(stand);
    // The stand is measured last, which makes its mass the measure that values() reads in the
    // steps below.
    const double one = keep("Measure Body", {"pick BRACKET"})[1], all = keep("Measure Body", {"pick stand"})[1];
    // The count is the number of brackets added since the start, not by this call. The component
    // gets the name of the whole assembly on purpose.
    const auto add = [&](tag_t assembly, int count) {
        tag_t component = NULL_TAG;
        EXPECT_EQ(OCC_add_instance(assembly, bracket, {}, "stand", &component), 0);
        EXPECT_EQ(UPDATE_do_update(), 0);
        EXPECT_NEAR(values()[1], all + count * one, 1e-5);
        return component;
    };
    const tag_t added = add(stand, 1);
    // Picks the same name again now that a component has it too: the result must be the whole, not
    // one bracket. This newer measure is the one read from here on.
    EXPECT_NEAR(keep("Measure Body", {"pick stand"})[1], all + one, 1e-5);
    // One bracket added to the stack appears in both of its places, so the total goes from one to
    // three.
    add(PART_ask_part_of_filename_tol("stack"), 3);  // which is there twice

    const tag_t plate = PART_create("plate", "", PART_english);
    ASSERT_EQ(ASSY_copy_objects(ASSY_ask_contents_of_part(stand), plate, {}), 0);
    // Deleted after the copy was made: the stand falls back to two added brackets while the plate
    // keeps all three.
    UPDATE_log_entity_to_delete(added);
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXPECT_NEAR(values()[1], all + 2 * one, 1e-5);
    CONTEXT_set_root_part(plate);
    EXPECT_NEAR(values()[1], all + 3 * one, 1e-5);
}

// A linked face that has lost its source weighs nothing, a linked body does.
TEST_F(Measures, AMassIsOutOfDateOnlyWithWhatItWeighs) {
    const tag_t stand = create_sample_assembly(), shapes = PART_ask_part_of_filename_tol("shapes");
    for (const char* source : {"BRACKET: Hole(4) wall", "BRACKET: Extrude(3) body"}) {
        CONTEXT_set_root_part(stand);
        EXTRACT_link* link = nullptr;
        ASSERT_EQ(EXTRACT_create({.part = shapes, .sources = {find(source)}}, &link), 0);
        ASSERT_EQ(UPDATE_do_update(), 0);
        // One mass of the component, one of the whole assembly and one inside the part itself,
        // since the lost source has to reach each of them.
        std::vector<tag_t> masses;
        for (const auto& [part, picked] :
             {std::pair{stand, "pick SHAPES"}, {stand, "pick stand"}, {shapes, "pick shapes"}}) {
            // Has to come before the measure is kept, as measure() looks in the work part.
            CONTEXT_set_root_part(part);
            keep("Measure Body", {picked});
            masses.push_back(measure()->tag());
        }
        const bool is_weighed = ES_solid_is_a_solid_body(link->GetOutputs().at(0));
        // The feature behind the link's source. Suppressing it takes the source away without
        // deleting anything.
        auto* followed = static_cast<FEATURE_RECORD*>(TAG_ask<QDS::RM_entity>(link->GetSources()[0])->GetFeature());
        // Suppressed first and then released, so that each mass has to recover and the next source
        // starts from a complete part.
        for (const bool is_suppressed : {true, false}) {
            followed->SetSuppressed(is_suppressed);
            ASSERT_EQ(UPDATE_do_update(), 0);
            for (const tag_t mass : masses) EXPECT_EQ(DUC_is_behind(mass), is_suppressed && is_weighed) << source;
        }
    }
}

TEST_F(Measures, WhatIsInAClosedPartCountsOnWhileOthersAreAdded) {
    const struct {
        const char *dialog, *closed, *added;
    } cases[] = {{"Measure Body", "pick BRACKET", "pick STACK"},
                 {"Measure Body", "pick BRACKET: Extrude(3) body", "pick STACK"},
                 {"Measure Face", "pick BRACKET: Extrude(3) top", "pick STACK/SPACER: Cylinder(1) top"}};
    const tag_t stand = create_sample_assembly();
    CONTEXT_set_root_part(stand);
    save_all();
    for (const auto& [dialog, closed, added] : cases) {
        const Numbers all = keep(dialog, {closed, added});
        // Kept after the larger one, so this is the measure that gets edited. The larger one just
        // supplies the numbers expected at the end.
        const Numbers one = keep(dialog, {closed});
        PART_close(PART_ask_part_of_filename_tol("bracket"));
        // A message about the closed part comes up before the dialog, so its script has to stand
        // first.
        const auto edit = [&](const Steps& steps) {
            const UI_script user{{"Measurement", {shows("could not be identified"), "press OK"}}, {dialog, steps}};
            edit_measure(measure());
        };
        edit({added, "press OK"});
        // Unpicking clears what can be seen, not the object in the closed part. That is why the
        // final numbers are those of both objects.
        edit({"unpick", added, "press OK"});
        EXPECT_TRUE(MEASURE_is_out_of_date(measure()->tag())) << dialog;
        // The sum can't be worked out while the bracket is closed, so the numbers from before the
        // edits stay.
        EXPECT_THAT(values(), Are(one)) << dialog;
        open("bracket");
        CONTEXT_set_root_part(stand);
        ASSERT_EQ(UPDATE_do_update(), 0);
        EXPECT_THAT(values(), Are(all)) << dialog;
    }
}

TEST_F(Measures, AnAngleBetweenComponentsFollowsThemAndIsEditedAsItIs) {
    CONTEXT_set_root_part(create_sample_assembly());
    const std::string lower = "STACK 2/SPACER: Cylinder(1) ", upper = "STACK 2/SPACER 2: Cylinder(1) ";
    EXPECT_THAT(keep("Measure Angle", {("pick " + lower + "bottom " + upper + "top").c_str()}), Are({180}));
    const double sine = 0.5, cosine = std::sqrt(0.75);
    // Tilts the upper spacer by 30 degrees about X, as its sine is 0.5, so the angle between the
    // two faces goes from 180 to 150.
    OCC_set_place(find("STACK 2/SPACER 2"), {{0, 0, 1.5}, {{1, 0, 0}, {0, cosine, sine}, {0, -sine, cosine}}});
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXPECT_THAT(values(), Are({150}));
    {
        // OK with nothing picked again must keep the angle as it is now, not go back to the 180 it
        // was made with.
        const UI_script user{{"Measure Angle", {shows("150.00000"), "press OK"}}};
        edit_measure(measure());
    }
    EXPECT_THAT(values(), Are({150}));

    CONTEXT_set_work_occ(find("STACK 2/SPACER 2"));
    // The second point is the vertex. Seen from the centre of the bottom, the rim of the top is
    // 0.5 along and 0.375 across, which makes 36.87 degrees.
    const double diagonal = slope(0.5, 0.375);
    EXPECT_THAT(keep("Measure Angle", {"set Type Three Points", ("click centre of " + upper + "side / top").c_str(),
                                       ("click centre of " + upper + "bottom / side").c_str(),
                                       ("click start of " + upper + "side / top").c_str()}),
                Are({diagonal}));
    const UI_script user{{"Measure Angle", {shows("36.86990"), "press OK"}}};
    edit_measure(measure());
    EXPECT_THAT(values(), Are({diagonal}));
}

TEST_F(Measures, ArcsThatArePickedByTheirNamesMeetAtTheEndThatTheyShare) {
    set(part(), "hole_diameter", "10");
    // The centres are 6 apart and the radii are 5, so the arcs meet 3 along and 4 across from
    // either centre.
    run("Hole", {"pick Extrude(3) top at 26,20,12", "set Diameter 10", "press OK"});
    for (const char* type : {"set Type Objects", "set Type True Angle"})
        run("Measure Angle", {type, "pick Extrude(3) top / Hole(4) wall", "pick Extrude(3) top / Hole(9) wall",
                              shows("106.26020"), "press Cancel"});  // twice the angle whose tangent is 4 / 3
}

TEST_F(Measures, AQuadrantPointStaysOneWhereItsBoreRunsOverAnEdge) {
    run("Hole", {"pick Extrude(3) top at 40,8,12", "press OK"});
    EXPECT_THAT(keep("Measure Point",
                     {"set Reference Absolute", "click quadrant of Extrude(3) top / Hole(9) wall near 40,10.5,12"}),
                Are({40, 10.5, 12}));
    set(part(), "hole9_y", "1");
    // The radius is 2.5 and the centre now 1 from the edge, so the circle is cut open. The picked
    // quadrant is still at 1 + 2.5 = 3.5.
    EXPECT_THAT(values(), Are({40, 3.5, 12}));
    // The other way round: this point is picked on the open arc and must still be a quadrant once
    // the circle is whole again.
    EXPECT_THAT(keep("Measure Point",
                     {"set Reference Absolute", "click quadrant of Extrude(3) top / Hole(9) wall near 42.5,1,12"}),
                Are({42.5, 1, 12}));
    set(part(), "hole9_y", "8");
    EXPECT_THAT(values(), Are({42.5, 8, 12}));
}

TEST_F(Measures, ADeletedMeasureTakesItsPointsAndCollectorsAlong) {
    const std::pair<const char*, Steps> kinds[] = {
        {"Measure Point", {"set Reference Absolute", "click centre of Hole(5) bottom / wall"}},
        {"Measure Extremes", {"set Type Enclosing Circle", "pick Hole(5) bottom"}}};
    for (const auto& [dialog, steps] : kinds) {
        const Numbers kept = keep(dialog, steps);
        // The first input is the point or collector that the dialog made for this measure. Its tag
        // is taken now, as the measure can't be asked once it is deleted.
        const tag_t helper = SCALAR_ask(measure()->tag())->GetDefinition().all_inputs().at(0);
        const int mark = UNDO_QD_set_mark(UNDO_visible, "Delete");
        UPDATE_log_entity_to_delete(measure()->tag());
        ASSERT_EQ(UPDATE_do_update(), 0);
        EXPECT_FALSE(TAG_ask_pointer_of_tag(helper)) << dialog;
        // Must bring the helper back with the measure. The update that follows shows that the two
        // still work together, and the pocket's numbers stay as they were.
        UNDO_QD_undo_to_mark(mark);
        set(part(), "hole_diameter", "9");
        EXPECT_FALSE(MEASURE_is_out_of_date(measure()->tag()));
        EXPECT_THAT(values(), Are(kept));
    }
}

// Two ways of saying no: a pick that can never fit is refused at once, while picks that fail only
// in combination are accepted and the dialog shows the reason.
TEST_F(Measures, WhatCantBeMeasuredSoIsRefusedWithTheReason) {
    CONTEXT_set_root_part(create_shapes_part());
    run("Measure Body",
        {refuses("pick Body(8) body", "a sheet has no volume"), refuses("pick rail", "no solid body"), "press Cancel"});
    run("Measure Face", {refuses("pick ground", "it is no face"), "press Cancel"});
    run("Measure Point", {refuses("pick rail", "it is no point"), "press Cancel"});
    run("Measure Angle", {refuses("pick mark", "no direction"), "set Type True Angle", "pick ground wave",
                          shows("make no angle"), "press Cancel"});
    run("Measure Extremes",
        {refuses("pick ground", "a datum has no end"), "pick Extrude(5) body", "set Step Directions", "pick rail",
         shows("Several points"), "set Type Enclosing Circle", shows("do not lie in one plane"),
         "set Type Largest Angle", "unpick", "pick spindle ground", shows("runs along the axis"), "unpick",
         "pick Extrude(5) top rail", "press Cancel"});
}

TEST_F(Measures, ListingLeavesThePartAsItIs) {
    const Steps picks[] = {{"pick Extrude(3) body"},
                           {"pick Hole(5) bottom"},
                           {"pick Extrude(3) top Extrude(3) side 1"},
                           {"pick Extrude(3) top Extrude(3) bottom"}};
    const char* dialogs[] = {"Measure Body", "Measure Face", "Measure Angle", "Measure Distance"};
    const char* lines[] = {"kg*mm^2", "314.15927 mm^2", "90.00000", "12.00000 mm"};
    for (int i = 0; i < 4; ++i) {
        // Cleared in each round, so that a line from an earlier dialog can't satisfy the check.
        LISTWIN_clear();
        // Associative isn't switched on, so OK closes the dialog without keeping a feature, and
        // the part must stay unmodified.
        run(dialogs[i], {picks[i][0], "press Information", "press OK"});
        EXPECT_THAT(LISTWIN_ask_lines(), Contains(HasSubstr(lines[i])));
    }
    EXPECT_FALSE(PART_ask_modified(part()));
}

TEST_F(Measures, ASmallVolumeIsListedWithItsDigits) {
    using namespace QDS::Part::Unit;
    const TypeRef cubic_metres = GetTypeWithName(MEASURE_VOLUME, "CubicMeter");
    EXPECT_EQ(write_value(3.61693e-5, cubic_metres), "3.6169e-05 m^3");
    // A length as small as this is written as zero, while the volume above keeps its digits in the
    // form with an exponent.
    EXPECT_EQ(write_value(3.61693e-12, GetTypeWithName(MEASURE_LENGTH, "Meter")), "0 m");
    SetInfoTypeOverride(part(), MEASURE_VOLUME, cubic_metres);
    run("Measure Body", {"pick Extrude(3) body", "press Information", "press OK"});
    EXPECT_THAT(LISTWIN_ask_lines(), Contains(HasSubstr("0.000036169 m^3")));
}

TEST_F(Measures, AnAngleOnTheScreenIsListedButNeverKept) {
    // Comes first, as an angle on the screen depends on the view. From the top the different
    // heights of the three points drop out.
    UI_do("view top");
    run("Measure Angle",
        {"set Type On Screen", "click quadrant of Hole(5) bottom / wall near 60,99,8",
         "click centre of Extrude(3) bottom / Hole(4) wall", "pick Point(8) point", shows("14.03624 degrees"),
         shows("Associative  (not now)"), "press Information", "press Cancel"});  // 10 across, 40 along
    EXPECT_THAT(LISTWIN_ask_lines(), Contains(HasSubstr("14.03624")));
}

TEST_F(Measures, AnAngleFieldGetsAnExpressionInItsUnitAndEditsIt) {
    // The two scripts answer the two calls below in turn: the first makes pi / 2, the second turns
    // it into 2 pi - pi / 2 = 1.5 pi.
    const UI_script user{{"Measure Angle", {"pick Extrude(3) top Extrude(3) side 1", "press OK"}},
                         {"Measure Angle", {shows("1.57080"), "set Reflex on", "press OK"}}};
    const int flags = DLOG_FOR_EXPRESSION | DLOG_USES_OK | DLOG_GENERIC_ANGLE;
    DLOG_measurement_data_t made{.unit_type = AskObject(QDS::Part::Unit::GetTypeWithName(MEASURE_ANGLE, "Radian"))};
    DLOG_measure(DLOG_MEASURE_GENERIC, flags, &made);
    EXPECT_NEAR(made.value, pi / 2, 1e-9);
    DLOG_measurement_data_t edited{.unit_type = made.unit_type, .formula = made.formula};
    DLOG_measure(DLOG_MEASURE_FROM_MEASURE, flags, &edited);
    // Looks the expression up by the name from the first call, which proves that the edit changed
    // that same expression.
    const auto& result = EXP_generic_ask_exp_of_var(part(), made.formula)->GetValue();
    EXPECT_NEAR(std::get<QDS::Formula::Number>(result).value, 1.5 * pi, 1e-9);
}

TEST_F(Measures, ForAForceABodyIsWeighed) {
    const UI_script user{{"Measure Body", {"pick Extrude(3) body", "press OK"}}};
    DLOG_measurement_data_t made{.unit_type = AskObject(QDS::Part::Unit::GetType("N"))};
    // The dialog is the one for mass properties. The unit of force makes it hand over the weight
    // instead of the mass.
    DLOG_measure(DLOG_MEASURE_MASS_PROPS, DLOG_FOR_EXPRESSION | DLOG_USES_OK, &made);
    const auto* weight = EXP_generic_ask_exp_of_var(part(), made.formula);
    ASSERT_TRUE(weight);
    EXPECT_EQ(weight->GetUnit(), QDS::Part::Unit::GetType("N"));
    // At 7.85 g per cubic centimetre the body has about 0.28 kg and weighs about 2.8 N, so the
    // mass by mistake would fall below this range.
    EXPECT_GT(made.value, 1);
    EXPECT_LT(made.value, 10);  // 36 cm^3 of steel
}

TEST(MeasureKinds, EachHasItsRow) {
    // last_of gives the last kind itself, hence the <=. A kind added to the enumeration without
    // its outputs fails here.
    for (int kind = 0; kind <= last_of(SCALAR_kind_e()); ++kind)
        EXPECT_FALSE(MEASURE_ask_outputs(SCALAR_kind_e(kind)).empty()) << kind;
}

TEST_F(Measures, AnAngleFieldMeasuresFromItsPopup) {
    // The field works on this buffer, and the name of the new expression is written over the 5, so
    // it needs the full size and has to outlive the dialog.
    char formula[MAX_EXP_BUFSIZE] = "5";
    DLOG_data_t field;
    field.formula = formula;
    field.type = "Number";
    field.dimensionality = QDS::Part::Unit::MeasureRef(MEASURE_ANGLE);
    // The scripts alternate as the dialogs do: Slot opens the measure dialog from its popup and
    // goes on after it closes. The second time the popup edits the measure made the first time,
    // from 90 to 270.
    const UI_script user{{"Slot", {"popup Turn Measure..."}},
                         {"Measure Angle", {"pick Extrude(3) top Extrude(3) side 1", "press OK"}},
                         {"Slot", {shows("Turn: 90.00000"), "popup Turn Measure..."}},
                         {"Measure Angle", {shows("90.00000"), "set Reflex on", "press OK"}},
                         {"Slot", {shows("Turn: 270.00000"), "press OK"}}};
    mtDialogExtended("", "Slot", {{DLOG_EXPRESSION, "Turn", &field}});
    EXPECT_TRUE(MEASURE_ask_of_variable(part(), formula));
}

}  // namespace
