// The "Section Analysis" dialog: what it makes of picks, and what it leaves alone.
#include "qdutilsint/analysis/section_dialog.h"

#include "application/sample_part.h"
#include "modelstore/context.h"
#include "numerix/angles.h"
#include "numerix/rotation.h"
#include "numerix/wcs.h"
#include "qdutilsint/services/edited_list.h"
#include "shapeops/ao_draw.h"
#include "src/analysis/section_dialog.h"
#include "tests/support/model.h"
#include "tests/support/save_and_open.h"
#include "tests/support/script.h"
#include "viewkit/disp_obj.h"
#include "widgetry/dialogs/message.h"
#include "widgetry/gestures/git.h"
#include "widgetry/gestures/git_side.h"
#include "widgetry/menus/uifw.h"
#include "widgetry/selection/pscm.h"
#include "widgetry/windows/frame.h"
#include "widgetry/windows/uipos.h"

using namespace QDS;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::SizeIs;

namespace {

// Fixture for tests that run the dialog on the shapes part. The dialog carries settings from one
// run to the next, which several tests rely on, so the destructor calls msao_ui_end_dlg after each
// test.
class SectionDialog : public Model {
protected:
    SectionDialog() {
        part = create_shapes_part();
        CONTEXT_set_root_part(part);
    }
    ~SectionDialog() override { msao_ui_end_dlg(); }

    // One call is one showing of the dialog. To edit an existing analysis, msao_ui_begin_dlg has
    // to be called with its tag first; otherwise a pick makes a new one.
    static void run(const std::vector<UI_script::Step>& steps) {
        UI_script::Act act{"Section Analysis", steps};
        UI_script user{act};
        msao_ui_main_dialog();
    }
    // Wraps the words in a callable step, so that they go through UI_do while the handle picked
    // just before is still active.
    static UI_script::Step beside(const char* words) {  // in the fields beside a handle
        return [=] { UI_do(words); };
    }
    std::vector<AO*> analyses() const { return AO_ask_analyses_of_part(part); }
    tag_t face() const { return find("Body(8) face 1")->tag(); }
};

// Goes through the grid types by number, opens an analysis of each and presses OK. The scale,
// intervals and origin are uneven numbers, so a field that wrote back a rounded or default value
// would show up in the comparison.
TEST_F(SectionDialog, ChangesNothingOfAnAnalysisThatIsOnlyLookedAt) {
    for (const int type : {0, 1, 2, 3, 10, 11, 12, 13, 20, 21, 22, 23, 30, 31, 32, 40, 41, 42, 43, 44, 45, 50, 51}) {
        SCOPED_TRACE(type);
        MSAO_PARM_s parms{.grid_type = type, .scale = 12.25, .counts = {4, 3, 3}, .intervals = {0.5, 0.25, 0.125}};
        parms.plane.origin = {60.1, 40.2, 1.3};
        AO* analysis = AO::Create({face()}, parms);
        analysis->SetGuides({find("Body(8) edge 1")->tag()});
        const AO_values_t before = analysis->GetSettings();
        msao_ui_begin_dlg(analysis->tag());
        run({"press OK"});
        EXPECT_EQ(analysis->GetSettings(), before);
        EXPECT_THAT(analysis->GetTargets(), ElementsAre(find("Body(8) face 1")));
    }
}

// With its starting interval the dialog cuts the face once. Asking for a number gives five
// sections, and that number is used again for the next target after Apply, where the spacing is
// worked out anew for the other face.
TEST_F(SectionDialog, SpreadsSectionsOverWhatIsPickedEachTime) {
    const auto sections = [this] { return AO_ask_sections(*analyses().at(0)); };
    run({"pick Body(8) face 1", [&] { EXPECT_THAT(sections(), SizeIs(1)) << "the interval is larger than the face"; },
         "press X Specify Number", "press Apply", "pick Extrude(5) top", "press OK"});
    ASSERT_THAT(analyses(), SizeIs(2));
    for (const AO* analysis : analyses()) EXPECT_THAT(AO_ask_sections(*analysis), SizeIs(5));
    run({"pick Cone(2) side", "press Apply", "pick Body(8) face 1", "press Cancel"});
    // Two analyses come from the first run. The second adds the applied one for the cone and loses
    // the unconfirmed one, so there are three.
    EXPECT_THAT(analyses(), SizeIs(3)) << "what was applied stays";
}

// Lengths are remembered as lengths and not as bare numbers: 12.7 mm reads 0.5 in the inch part,
// and 6.35 mm reads 0.25.
TEST_F(SectionDialog, IntervalsAndStepsAreAsLongInTheNextPartWhateverItsUnit) {
    const auto shows = [](const char* text) { return [=] { EXPECT_THAT(UI_show(), Contains(HasSubstr(text))); }; };
    run({"pick Body(8) face 1", "set X Interval 12.7", "pick arrow 1", beside("set Snap 6.35"), "press OK"});
    CONTEXT_set_root_part(create_inch_part());
    run({"pick Cylinder(1) side", shows("X Interval: 0.5"), "pick arrow 1", shows("Snap: 0.25"), "press Cancel"});
}

// The work axes are turned by 30 degrees first, so a dialog that used the part's own axes would
// miss the expected normals by far.
TEST_F(SectionDialog, CutsAcrossTheAxesOfTheWorkCoordinateSystem) {
    wcs.axes = MTX3_rot_about_axis({0, 0, 1}, 30 * Math::degree);
    const auto cuts_across = [this](const Math::Vector3& axis) {
        return [=, this] {
            const auto parms = analyses().at(0)->GetParms<MSAO_PARM_s>();
            // In the order of parms.families: the first family is cut across the plane's x, the
            // second across its y and the third across the normal of both. Families that are
            // switched off are passed over.
            const Math::Vector3 normals[] = {parms.plane.x, parms.plane.y, VEC3_cross(parms.plane.x, parms.plane.y)};
            for (int i = 0; i < 3; ++i)
                if (parms.families[i]) EXPECT_NEAR(VEC3_mag(normals[i] - axis), 0, 1e-9) << i;
        };
    };
    // The YC plane chosen for parallel planes must still be there after a visit to the
    // quadrilateral grid, where XC was chosen. Changing the type to XYZ Planes then brings back
    // the X axis.
    run({"pick Body(8) face 1", cuts_across(wcs.axes.x), "set Plane YC Plane", cuts_across(wcs.axes.y),
         "press Quadrilateral Grid", "set Plane XC Plane", "press Parallel Planes", cuts_across(wcs.axes.y),
         "set Type XYZ Planes", cuts_across(wcs.axes.x), "press Cancel"});
}

// Each method has its own plane and numbers. They outlast a change to another method and back, and
// also the end of the dialog: the second run finds XC Plane and the number 9 from the first.
TEST_F(SectionDialog, LeavesOtherMethodsAsTheyWere) {
    const auto shows = [](const char* text) { return [=] { EXPECT_THAT(UI_show(), Contains(HasSubstr(text))); }; };
    run({"pick Body(8) face 1", "press Quadrilateral Grid", "set Plane XC Plane", "press Isoparametric Grid",
         "press Quadrilateral Grid", shows("[XC Plane]"), "set Type Square", "set H Number 9", "press OK"});
    run({"pick Body(8) face 1", "press Triangular Grid", "press Quadrilateral Grid", shows("[XC Plane]"),
         shows("H Number: 9"), "press Cancel"});
    // Cancel follows at once, yet the reset stays in force. The next run depends on that.
    run({"press Reset", "press Cancel"});
    // Index 1 is the analysis being made now. The first run left one behind, and the runs between
    // were cancelled.
    run({"pick Body(8) face 1", [this] { EXPECT_EQ(analyses().at(1)->GetParms<MSAO_PARM_s>().plane.x.x, 1); },
         "press Cancel"});
}

// Picking a target usually places the plane on it. A position or plane that was chosen before the
// pick must win over that, for each of the three ways tried here.
TEST_F(SectionDialog, KeepsThePlaneThatIsChosenBeforeTheTargets) {
    const auto shows = [](const char* text) { return [=] { EXPECT_THAT(UI_show(), Contains(HasSubstr(text))); }; };
    // The second round meets the settings that the first left behind, so a choice must also hold
    // when it repeats a remembered one.
    for (int times = 0; times < 2; ++times) {  // the second begins as the first was left
        run({"set Position 60", "pick Body(8) face 1", shows("Position: 60"), "press Cancel"});
        run({"view trimetric", "set Plane View Plane", "pick Body(8) face 1", shows("[View Plane]"), "press Cancel"});
        run({"press Quadrilateral Grid", "set Plane XC Plane", "pick Body(8) face 1", shows("[XC Plane]"),
             shows("H Number: 5"), "press Cancel"});
        run({"pick Body(8) face 1", "press OK"});
    }
}

// Makes three analyses in one showing. The plane is put below the top face for the first and the
// third, while the second is left to place itself. It must not inherit the tie to the top face
// from the first.
TEST_F(SectionDialog, OnlySectionsThatTheUserPutsOnAFaceFollowIt) {
    // The top is at 15, so a distance of -3 puts the plane at 12.
    const UI_script::Act below_top{"General Plane", {"pick Extrude(5) top", "set Distance -3", "press OK"}};  // at 15
    UI_script user{{"Section Analysis", {"pick Extrude(5) side 1", "set Plane General Plane"}},
                   below_top,
                   {"Section Analysis",
                    {"press Z Specify Number", "set Z Number 1", "press Apply", "pick Extrude(5) side 2", "press Apply",
                     "set Plane General Plane"}},
                   below_top,
                   {"Section Analysis", {"pick Extrude(5) side 3", "press OK"}}};
    msao_ui_main_dialog();
    const RM_entity* top = find("Extrude(5) top");
    const struct {
        double height;
        // Side 2 reaches from 0 to 15 and its middle is at 7.5. The null ground means that these
        // sections follow no face.
        const RM_entity* ground;
    } expected[] = {{12, top}, {7.5, nullptr}, {12, top}};  // the second goes through the middle of its face
    ASSERT_THAT(analyses(), SizeIs(3));
    for (int i = 0; i < 3; ++i) {
        SCOPED_TRACE(i);
        const auto parms = analyses()[i]->GetParms<MSAO_PARM_s>();
        // The height is taken at the anchor, because a single section stands there and the plane's
        // origin may be elsewhere on the plane.
        EXPECT_NEAR((parms.plane.origin + parms.anchor.u * parms.plane.x + parms.anchor.v * parms.plane.y).z,
                    expected[i].height, 1e-9);
        EXPECT_EQ(analyses()[i]->GetGround(), expected[i].ground);
    }
}

// The first part checks that the plane for a sphere stands at its centre, x = 80. The rest cuts
// across a closed rim, where 0 and 100 percent are the same place and must not get a section each.
TEST_F(SectionDialog, StandsInTheTrueMiddleAndOnlyOnceAcrossARim) {
    MSAO_PARM_s::Plane middle;
    MSAO_calc_plane_n_size(true, {find("Sphere(3) side")->tag()}, &middle);
    EXPECT_NEAR(middle.origin.x, 80, 1e-9);
    // How the sections are held along the rim. The defaults mean an anchor between the ends, no
    // fixed interval, and the rim used up to its end at 100 percent.
    struct Held {
        int location = 1;
        double interval = 0, end = 100;
    };
    // Returns the directions, in whole degrees, in which the sections meet the cylinder. A plane
    // across the rim contains the axis and meets both sides, so it adds two directions, and planes
    // that coincide add none. An interval above zero is locked and takes the place of the count.
    const auto cut_around = [this](double anchor, int count, const Held& held = {}) {
        AO* around = AO::Create({find("Cylinder(1) side")->tag()}, MSAO_PARM_s{.grid_type = 40,
                                                                               .anchor = {anchor, 0},
                                                                               .anchor_location = held.location,
                                                                               .vertices = {{0, 0}, {held.end, 0}},
                                                                               .counts = {count},
                                                                               .locked = {held.interval > 0},
                                                                               .intervals = {held.interval}});
        EXPECT_TRUE(around->SetGuides({find("Cylinder(1) bottom / side")->tag()}));
        std::set<long> angles;  // each plane goes through both sides
        for (const AO_tracks_t& section : AO_ask_sections(*around))
            for (const Zelt::Track& track : section)
                angles.insert(std::lround(std::atan2(track(0.5).point.y, track(0.5).point.x) / Math::degree));
        return angles;
    };
    // Three planes stand 120 degrees apart and give six directions. Spread from 0 to 100 percent
    // they would be at 0, 180 and 360 degrees, which is one plane and two directions.
    EXPECT_THAT(cut_around(50, 3), SizeIs(6));
    // Five planes are 72 degrees apart. The counts are odd, so no plane meets the opposite side
    // where another one stands.
    EXPECT_THAT(cut_around(30, 5), SizeIs(10));
    // A quarter of the way round is 90 degrees, and the same plane comes out at -90.
    EXPECT_THAT(cut_around(25, 1), ElementsAre(-90, 90));
    EXPECT_THAT(cut_around(50, 0), IsEmpty());
    // Values of anchor_location: the anchor is held at the first or at the last end of the
    // sections instead of between them.
    constexpr int first_end = 2, last_end = 3;
    EXPECT_THAT(cut_around(0, 3, {first_end}), SizeIs(6));
    EXPECT_THAT(cut_around(100, 5, {last_end}), SizeIs(10));
    EXPECT_THAT(cut_around(25, 1, {last_end}), ElementsAre(-90, 90));
    // The rim must still count as complete when rounding has left its end a little short of 100.
    EXPECT_THAT(cut_around(50, 3, {1, 0, 100 - 1e-12}), SizeIs(6)) << "an end was moved there and back";
    // Half the rim is 31.4, so one step of 20 fits on each side of the anchor: three planes and
    // six directions.
    EXPECT_THAT(cut_around(30, 0, {1, 20}), SizeIs(6)) << "both ways, of 62.8";
    // Counted from the anchor in one direction there are places at 0, 20, 40 and 60, all below
    // 62.8: four planes and eight directions.
    EXPECT_THAT(cut_around(30, 0, {first_end, 20}), SizeIs(8)) << "from the anchor on";
}

// A number and an interval may both be given. The dialog must not drop one for the other: there
// are three sections, and they stand 10 apart.
TEST_F(SectionDialog, TakesANumberTogetherWithAnInterval) {
    run({"pick Body(8) face 1", "press X Specify Number", "set X Number 3", "set X Interval 10", "press OK"});
    std::vector<double> places;
    // The planes stand across X, so the x of a point in the middle of a section's first track
    // tells where its plane is.
    for (const AO_tracks_t& section : AO_ask_sections(*analyses().at(0))) places.push_back(section[0](0.5).point.x);
    ASSERT_THAT(places, SizeIs(3));
    for (const int i : {1, 2}) EXPECT_NEAR(places[i] - places[i - 1], 10, 1e-6);
}

TEST_F(SectionDialog, StepsItsScaleByItsPowerOfTen) {
    const struct {
        double from;
        const char* way;
        double to;
    } steps[] = {{100, "up", 200}, {250, "up", 350}, {90, "down", 80}, {100, "down", 90},
                 {10, "down", 9},  {1, "down", 0.9}, {0.5, "up", 1.5}, {1e8, "up", 1e8}};
    run({"pick Body(8) face 1",
         [&] {
             for (const auto& [from, way, to] : steps) {
                 UI_do(UString::format("set Scale %.10g", from).to_locale());
                 // At the upper limit the spin button refuses. That is accepted just for the row
                 // where the value is meant to stay, and the scale is compared afterwards in
                 // either case.
                 try {
                     UI_do(std::string("spin Scale ") + way);
                 } catch (const UI_refused&) { EXPECT_EQ(from, to); }
                 EXPECT_NEAR(analyses().at(0)->GetParms<MSAO_PARM_s>().scale, to, 1e-9) << from << way;
             }
         },
         "press Cancel"});
}

// Two analyses are selected, and the dialog takes the one selected first. That is an older kind,
// which is converted when the dialog opens, so its tag has no object while the script runs. The
// other must come through untouched.
TEST_F(SectionDialog, EditsTheFirstOfSeveralAnalyses) {
    const tag_t old = AO::Create({face()}, SSAO_PARM_s{.density = 4})->tag(),
                grid = AO::Create({face()}, MSAO_PARM_s())->tag();
    PSCM_tag_selected(old);
    PSCM_tag_selected(grid);
    UI_script user{{"Section Analysis", {[=] { EXPECT_FALSE(TAG_ask<AO>(old)); }, "press Cancel"}}};
    UIFW_register_command("QDS::ModlAOUI::SectionAnalysis::SectionAnalysis", msao_ui_run_command);
    msao_ui_main_dialog_orvane6();
    EXPECT_TRUE(TAG_ask<AO>(grid));
}

// Values outside the known ranges must not be used to look anything up. The script visits the
// other methods and returns to parallel planes, so that each has to cope with the odd type, and a
// proper type must come out.
TEST_F(SectionDialog, TakesOnlyTypesAndAnchorsThatThereAre) {  // as a file may claim any
    for (const int type : {2'000'000'000, -1, 14, 29, 60}) {
        SCOPED_TRACE(type);
        AO* analysis = AO::Create({face()}, MSAO_PARM_s{.grid_type = type, .anchor_location = type});
        msao_ui_begin_dlg(analysis->tag());
        run({"press Quadrilateral Grid", "press Triangular Grid", "press Parallel Planes", "press OK"});
        EXPECT_EQ(analysis->GetParms<MSAO_PARM_s>().grid_type, 51);
    }
}

// The edge and the ring make no profile together. That matters to the method that needs a profile,
// and it must not block OK after a change to parallel planes.
TEST_F(SectionDialog, LeavesAProfileThatIsNoneWithItsMethod) {
    run({"pick Body(8) face 1", "press Perpendicular To Curve", "press Select Curve", "pick Body(8) edge 1",
         "pick ring", "press Parallel Planes", "press OK"});
    EXPECT_EQ(analyses().at(0)->GetParms<MSAO_PARM_s>().grid_type, 51);
}

// The snap methods are one setting for all handles. Ends are switched off once and must be off at
// the origin, at a corner, under another method and in the next run, until they are switched on
// again.
TEST_F(SectionDialog, HasOneSnapToolbarThatIsRemembered) {
    const auto has_ends = [](bool on) {
        return [=] {
            // Asks for the selection that would receive a gesture now, so the handle must be
            // picked before this step.
            const QDUI_selection_s* selection = GIT_ask_receiver_of({}).selection;
            EXPECT_TRUE(selection->snap_toolbar_shown);
            EXPECT_EQ(bool(selection->snap_methods & INFER_PT_end_points), on);
        };
    };
    run({"pick Body(8) face 1", "snap ends off", "pick origin", has_ends(false), "press Quadrilateral Grid",
         "pick dot 3", has_ends(false), "press OK"});
    run({has_ends(false), "pick Body(8) face 1", "pick arrow 1", has_ends(false), "snap ends on", has_ends(true),
         "press Cancel"});
}

// Out of range values are moved to the nearest limit: 250 sections become 200, and a density of 5
// becomes 10.
TEST_F(SectionDialog, CorrectsNumbersInTheirFields) {
    run({"pick Body(8) face 1", "press X Specify Number", "set X Number 250", "set Density 5", "press OK"});
    const auto parms = analyses().at(0)->GetParms<MSAO_PARM_s>();
    EXPECT_EQ(parms.counts[0], 200);
    EXPECT_EQ(parms.density, 10);
}

// With both numbers at zero the grid has no sections. OK still ends the dialog, and the status
// line says why nothing is seen.
TEST_F(SectionDialog, TellsThatThereIsNothingToShow) {
    run({"pick Body(8) face 1", "press Circular Grid", "set Angle Number 0", "set Radius Number 0",
         "press Create Section Curves", "press OK"});
    EXPECT_EQ(MT_ask_status_area(), "The analysis has nothing to show.");
}

// The interval changes after the scale has become automatic. The stored scale must be the one
// suggested for the sections as they are at the end, and not for those there were when the button
// was pressed.
TEST_F(SectionDialog, TellsTheScaleThatItsCombsHave) {
    run({"pick Body(8) face 1", "press Auto Scale Factor", "set X Interval 5", "press OK"});
    const AO& analysis = *analyses().at(0);
    AO_needles_s needles;
    EXPECT_EQ(analysis.GetParms<MSAO_PARM_s>().scale, AO_suggest_scale(AO_ask_sections(analysis), needles));
}

// Typing a scale ends the automatic one, and a later change of the interval must leave the typed
// value alone. The second part repeats this and then spins from 50 by 10 to 60.
TEST_F(SectionDialog, TakesAScaleThatIsTyped) {
    const auto has = [this](double scale, bool is_automatic) {
        return [=, this] {
            const auto parms = analyses().at(0)->GetParms<MSAO_PARM_s>();
            EXPECT_EQ(parms.scale, scale);
            EXPECT_EQ(parms.is_scale_automatic, is_automatic);
        };
    };
    run({"pick Body(8) face 1", "press Auto Scale Factor", "set Scale 50", has(50, false), "set X Interval 5",
         has(50, false), "press Auto Scale Factor", "set Scale 50", "spin Scale up", has(60, false), "press Cancel"});
}

// An older analysis is turned into a grid as soon as it is opened. Cancel has to undo that too:
// one analysis is left, and it has its old kind.
TEST_F(SectionDialog, GivesBackAnOlderAnalysisThatWasConvertedInVain) {
    msao_ui_begin_dlg(AO::Create({face()}, SSAO_PARM_s{.density = 4})->tag());
    run({[this] { EXPECT_EQ(analyses().at(0)->GetKind(), AO_grid); }, "press Cancel"});
    ASSERT_THAT(analyses(), SizeIs(1));
    EXPECT_EQ(analyses()[0]->GetKind(), AO_old_section);
}

// Without a target the analysis leaves the part while the dialog stays open. The next pick brings
// it back with the type that was chosen, and not with a default one.
TEST_F(SectionDialog, KeepsASquareSquareAndFollowsItsTargets) {
    run({"pick Body(8) face 1", "press Quadrilateral Grid", "set Type Square", "unpick Body(8) face 1",
         [this] { EXPECT_THAT(analyses(), IsEmpty()) << "it shows nothing"; }, "pick Body(8) face 1", "press OK"});
    const auto parms = analyses().at(0)->GetParms<MSAO_PARM_s>();
    EXPECT_EQ(parms.grid_type, 3);
    // Corner 2 lies opposite corner 0, so equal u and v mean equal sides.
    EXPECT_NEAR(parms.vertices[2].u, parms.vertices[2].v, 1e-9);
}

// Changes a grid by a number, a drag and a button, then compares its settings twice: after saving
// and opening the part, and after a look through the dialog.
TEST_F(SectionDialog, OpensASavedAnalysisAsItWasMade) {
    run({"pick Body(8)", "press Circular Grid", "pick dot 2", beside("set Radius 2 12"), "drag arrow 1 by 4",
         "press Curvature", "press OK"});
    const AO_values_t before = analyses().at(0)->GetSettings();
    EXPECT_EQ(analyses()[0]->GetParms<MSAO_PARM_s>().radii[1], 12);
    // This puts the opened part into the variable. The root part has to be set again and the
    // analysis asked for anew, as earlier pointers belong to the part before.
    save_and_open(&part);
    CONTEXT_set_root_part(part);
    EXPECT_EQ(analyses().at(0)->GetSettings(), before);
    msao_ui_begin_dlg(analyses()[0]->tag());
    run({"press OK"});
    EXPECT_EQ(analyses().at(0)->GetSettings(), before);
}

// Runs the dialog as a piece of another command. Here Apply doesn't begin a new analysis: the
// density set after it goes to the same one, so there is a single analysis in the end.
TEST_F(SectionDialog, KeepsItsAnalysisInsideAnotherCommand) {
    const UI_script user{{"Section Analysis",
                          {[] { EXPECT_FALSE(qdUIisInSpecial()) << "that command has seen to it"; },
                           "pick Body(8) face 1", "press Apply", "set Density 20", "press OK"}}};
    EXPECT_EQ(msao_ui__dialog_loop(true, false), MT_OK);
    ASSERT_THAT(analyses(), SizeIs(1));
    EXPECT_EQ(analyses()[0]->GetParms<MSAO_PARM_s>().density, 20);
}

// With this flag a run without any pick carries on with the analysis of the run before. An
// ordinary run in between breaks that link even if it is cancelled, and the next pick then makes a
// second analysis.
TEST_F(SectionDialog, GoesOnWithTheLastAnalysisIfItIsAskedTo) {
    const auto go_on = [](const std::vector<UI_script::Step>& steps) {
        UI_script user{{"Section Analysis", steps}};
        msao_ui__dialog_loop(false, true);
    };
    go_on({"pick Body(8) face 1", "press OK"});
    go_on({"set Density 20", "press OK"});
    ASSERT_THAT(analyses(), SizeIs(1));
    EXPECT_EQ(analyses()[0]->GetParms<MSAO_PARM_s>().density, 20);
    run({"press Cancel"});  // which forgets it
    go_on({"pick Body(8) face 1", "press OK"});
    EXPECT_THAT(analyses(), SizeIs(2));
}

// ---- Handles ----
class SectionHandles : public SectionDialog {
protected:
    // Seen from the top, a drag on the screen is a move in X and Y.
    SectionHandles() { UI_do("view top"); }

    MSAO_PARM_s shown() const { return analyses().at(0)->GetParms<MSAO_PARM_s>(); }
    // The corners in parms.vertices are measured from this point and not from the plane's origin.
    Math::Point3 ask_anchor() const {
        const MSAO_PARM_s parms = shown();
        return parms.plane.origin + parms.anchor.u * parms.plane.x + parms.anchor.v * parms.plane.y;
    }
    // Writes the corners as text, so that one string can stand for a whole outline. Rounding to
    // six places lets 27.9999999999 read as 28. A blank follows each corner, the last one too, and
    // expected strings must have it.
    static std::string corners(const MSAO_PARM_s& parms) {
        std::string text;
        for (const auto& [u, v] : parms.vertices)
            text += UString::format("%g,%g ", std::round(u * 1e6) / 1e6, std::round(v * 1e6) / 1e6).to_locale();
        return text;
    }
    // Makes a step that compares the outline when the script gets there, so it sees the effect of
    // the steps before it.
    UI_script::Step expect(const char* outline) const {
        return [=, this] { EXPECT_EQ(corners(shown()), outline); };
    }
    // Checks the number of sections and then the place of each, given as a share of the edge's
    // length from 0 to 1. The count comes first, to keep the index in range.
    void expect_sections_at(const std::vector<double>& shares) const {  // of "Body(8) edge 1"
        const auto edge = Zelt::track(find("Body(8) edge 1")->GetShape());
        const std::vector<AO_tracks_t> sections = AO_ask_sections(*analyses().at(0));
        ASSERT_THAT(sections, SizeIs(shares.size()));
        for (std::size_t i = 0; i < shares.size(); ++i) {
            const Zelt::Vec3 place = (*edge)(shares[i]).point;
            const Zelt::Track& section = sections[i][0];
            // A section may run in either direction, so the nearer of its two ends is compared
            // with the place on the edge.
            EXPECT_NEAR(std::min(length(section(0).point - place), length(section(1).point - place)), 0, 0.05) << i;
        }
    }
};

// A corner's H and V count from the middle of the face: 10 + 18 gives 28 and 5 + 15 gives 20.
// Those of a side's middle count from the anchor, so 14 gives 14. With a micro step of 0.1, a drag
// from 20 towards 30 gets to 21. Setting the side's middle from 10.5 to 12 shifts both of its
// corners by 1.5.
TEST_F(SectionHandles, MoveTheOutlineByDragsAndNumbers) {
    // The face is 36 wide and 30 high. The anchor stands at the first corner.
    run({"pick Body(8) face 1",
         "press Quadrilateral Grid",
         "pick dot 3",
         expect("0,0 36,0 36,30 0,30 "),
         beside("set H 10"),
         expect("0,0 28,0 28,30 0,30 "),
         beside("set V 5"),
         expect("0,0 28,0 28,20 0,20 "),
         "pick dot 6",
         beside("set H 14"),
         expect("0,0 14,0 14,20 0,20 "),
         "drag dot 3 to 70,55,4 with control",
         expect("0,0 20,0 20,20 0,20 "),
         "press Micro Position",
         "set Micro Step 0.1",
         "drag dot 3 to 80,60,4",
         expect("0,0 21,0 21,21 0,21 "),
         "pick dot 6",
         "set Type Arbitrary",
         beside("set V 12"),  // a side that can go anywhere has two numbers
         expect("0,0 21,1.5 21,22.5 0,21 "),
         "drag dot 3 to centre of ring",
         [this] {  // where it snaps, it goes all the way
             const Zelt::Vec3 centre = Zelt::form(find("ring")->GetShape())->at.origin;
             // The anchor is at x 50 and y 30, and corners are measured from it, so both are taken
             // off the ring's centre.
             EXPECT_NEAR(shown().vertices[2].u, centre.x - 50, 1e-9);
             EXPECT_NEAR(shown().vertices[2].v, centre.y - 30, 1e-9);
         },
         "press OK"});
}

// The end that was moved stays where it was put and the other follows. A half circle whose end
// goes to 200 begins at 20; if its start then goes to 30 it ends at 210. As a quarter circle it
// keeps the start and ends at 120.
TEST_F(SectionHandles, KeepAFormByWhicheverEndHasMoved) {
    const auto has_angles = [this](double from, double to) {
        return [=, this] {
            EXPECT_NEAR(shown().angles[0], from, 1e-9);
            EXPECT_NEAR(shown().angles[1], to, 1e-9);
        };
    };
    run({"pick Body(8) face 1", "press Circular Grid", "set Type Half Circle", has_angles(0, 180), "pick dot 3",
         beside("set Angle 200"), has_angles(20, 200), "pick dot 1", beside("set Angle 30"), has_angles(30, 210),
         "set Type Quarter Circle", has_angles(30, 120), "press Triangular Grid", "set Type Equilateral", "pick dot 3",
         beside("set H 0"), beside("set V 20"),
         [this] {
             // Binding to a member keeps the whole temporary from shown() alive for the block, so
             // the names stay valid.
             const auto& [first, second, tip, unused] = shown().vertices;
             const double side = std::hypot(tip.u - first.u, tip.v - first.v);
             // The field counts from the plane's origin while the tip is stored from the anchor,
             // so the anchor's part is added.
             EXPECT_NEAR(shown().anchor.v + tip.v, 20, 1e-9);
             EXPECT_NEAR(std::hypot(second.u - first.u, second.v - first.v), side, 1e-9);
             EXPECT_NEAR(std::hypot(second.u - tip.u, second.v - tip.v), side, 1e-9);
         },
         "press OK"});
}

// The handle in the middle of a side sets where that middle lies. The corners have to move so that
// it gets to (5, 10) while the two equal sides stay equal.
TEST_F(SectionHandles, TakeATriangleAlongByTheMiddleOfASide) {
    run({"pick Body(8) face 1", "press Triangular Grid", "set Type Isosceles", "pick dot 5", beside("set H 5"),
         beside("set V 10"),
         [this] {
             const auto& [first, second, tip, unused] = shown().vertices;
             EXPECT_NEAR((second.u + tip.u) / 2, 5, 1e-9);
             EXPECT_NEAR((second.v + tip.v) / 2, 10, 1e-9);
             EXPECT_NEAR(std::hypot(second.u - tip.u, second.v - tip.v), std::hypot(first.u - tip.u, first.v - tip.v),
                         1e-9);
         },
         "press OK"});
}

// U and V are percentages of the face here, and the handles have to sit on the curved face instead
// of a plane. That is checked after a drag, after typed numbers and after the anchor has moved.
TEST_F(SectionHandles, LieOnTheFaceOfAnIsoparametricGrid) {
    const auto lies_on_face = [this] {
        // The handles are asked for again at each check, and each is projected onto the face. A
        // handle on the face coincides with its own projection.
        for (const tag_t handle : DISP_OBJ_ask_handles()) {
            const Math::Point3 place = DISP_OBJ_ask_location_for_handle(handle, NULL_TAG);
            const auto spot = Zelt::project(find("Body(8) face 1")->GetShape(), {place.x, place.y, place.z});
            EXPECT_NEAR(length(spot->point - Zelt::Vec3{place.x, place.y, place.z}), 0, 1e-6);
        }
    };
    // Corner 3 starts at 100 in both directions, so a value below 99 in each shows that the drag
    // changed U as well as V.
    const auto has_gone_both_ways = [this] {
        EXPECT_LT(shown().vertices[2].u, 99);
        EXPECT_LT(shown().vertices[2].v, 99);
    };
    // Putting the origin in the centre leaves the outline in place and rewrites its corners from
    // -20 to 20 and -25 to 25. Moving the origin to 70 then carries the grid along, from U 0 to 40
    // over to U 50 to 90.
    run({"pick Body(8) face 1", "press Isoparametric Grid", lies_on_face, "drag dot 3 to 70,50,4 with control",
         has_gone_both_ways, "pick dot 3", beside("set U 40"), beside("set V 50"), expect("0,0 40,0 40,50 0,50 "),
         lies_on_face, "popup origin Center", expect("-20,-25 20,-25 20,25 -20,25 "), "pick origin", beside("set U 70"),
         [this] { EXPECT_EQ(shown().anchor.u, 70); }, lies_on_face, "press OK"});
    for (const AO_tracks_t& section : AO_ask_sections(*analyses()[0]))
        for (const double end : {0., 1.}) EXPECT_GT(section[0](end).point.x, 60) << "the grid has gone along";
}

// The end of the range is dragged to the middle of the edge, and the anchor follows to the middle
// of what is left, at 25. With the start at 20, three sections divide 20 to 50 into equal steps:
// 20, 35 and 50.
TEST_F(SectionHandles, SayHowMuchOfAProfileHasSections) {
    run({"pick Body(8) face 1", "press Perpendicular To Curve", "press Select Curve", "pick Body(8) edge 1",
         "press Select Curve", "drag dot 2 to 90,45,0",
         [this] {
             EXPECT_NEAR(shown().vertices[1].u, 50, 0.1);
             EXPECT_NEAR(shown().anchor.u, 25, 0.1);
         },
         "pick dot 1", beside("set U 20"), "set U Number 3", "press OK"});
    expect_sections_at({0.2, 0.35, 0.5});
}

// Places are percentages of the edge. The anchor changes from the middle section to the first and
// then to the last without moving the sections. Setting the position afterwards shifts them all:
// from 0, 25, 50 to 40, 65, 90. With a number of 1 the section stands at the anchor, and 130 is
// brought back to 100.
TEST_F(SectionHandles, HoldAProfilesSectionsAtTheirMiddleOrAnEnd) {
    const auto stands_at = [this](double anchor, const std::vector<double>& shares) {
        return [=, this] {
            EXPECT_NEAR(shown().anchor.u, anchor, 1e-9);
            expect_sections_at(shares);
        };
    };
    run({"pick Body(8) face 1",
         "press Perpendicular To Curve",
         "press Select Curve",
         "pick Body(8) edge 1",
         "press Select Curve",
         "set U Number 3",
         "set Position 30",
         "pick dot 2",
         beside("set U 60"),
         stands_at(30, {0.3, 0.6}),  // the one at the end of the edge only touches the face
         "pick dot 1",
         "popup Anchor Vertex 1",
         stands_at(0, {0.3, 0.6}),
         [] { EXPECT_THROW(UI_do("set U 10"), UI_refused) << "its fields are gone"; },
         [] { EXPECT_THROW(UI_do("pick dot 1"), UI_refused) << "it goes with the anchor"; },
         "pick dot 2",
         beside("set U 50"),
         stands_at(0, {0.25, 0.5}),
         "set Position 40",
         stands_at(40, {0.4, 0.65, 0.9}),
         "popup Anchor Vertex 2",
         stands_at(90, {0.4, 0.65, 0.9}),
         "set U Number 1",
         stands_at(90, {0.9}),
         "pick origin",
         beside("set U 130"),
         stands_at(100, {}),
         "set Position 90",
         "set U Number 3",
         "press OK"});

    save_and_open(&part);
    CONTEXT_set_root_part(part);
    // Taken after the part was opened, so this compares a look through the dialog with the
    // analysis as it came from the file.
    const AO_values_t before = analyses().at(0)->GetSettings();
    msao_ui_begin_dlg(analyses()[0]->tag());
    run({"press OK"});
    EXPECT_EQ(analyses().at(0)->GetSettings(), before);
    // Choosing the same vertex again releases the anchor. It returns to the middle of the range,
    // (40 + 90) / 2 = 65, and the sections stay.
    run({"popup Anchor Vertex 2", stands_at(65, {0.4, 0.65, 0.9}), "press OK"});
}

// A turn of 50 is rounded to the first step of 45. The step is then set to 10 and remembered, as
// is the direction: in the next run 52 becomes 50 and is added to the 45. Steps are limited to 180
// degrees and to a length of 1000.
TEST_F(SectionHandles, TurnInStepsThatAreRemembered) {
    const auto is_turned_by = [this](double degrees) {
        return [=, this] {
            const Math::Vector3 x = analyses().back()->GetParms<MSAO_PARM_s>().plane.x;
            EXPECT_NEAR(std::atan2(x.y, x.x) / Math::degree, degrees, 1e-6);
        };
    };
    run({"pick Body(8) face 1", "drag ball 3 by 50", is_turned_by(45), "pick ball 3", beside("set Snap 10"),
         "press OK"});
    run({"pick Body(8) face 1", "drag ball 3 by 52", is_turned_by(45 + 50), "press OK"});
    const auto shows = [](const char* text) { return [=] { EXPECT_THAT(UI_show(), Contains(HasSubstr(text))); }; };
    run({"pick Body(8) face 1", "pick ball 3", beside("set Snap 400"), shows("Snap: 180"), "pick arrow 1",
         beside("set Snap 2000"), shows("Snap: 1000"), "press Cancel"});
}

// The move is rounded to the nearest multiple of the step, in either direction: 7 becomes 10, 4
// becomes 0 and -16 becomes -20. With alt there is no rounding.
TEST_F(SectionHandles, SnapToTheNearestStep) {
    const auto ask_position = [this] { return ask_anchor().x; };
    const auto ask_angle = [this] { return std::atan2(shown().plane.x.y, shown().plane.x.x) / Math::degree; };
    // Measures the change and not the place, so that the checks can follow one another without
    // going back.
    const auto check = [](const auto& ask, const char* drag, double moved) {
        const double before = ask();
        UI_do(drag);
        EXPECT_NEAR(ask() - before, moved, 1e-9) << drag;
    };
    run({"pick Body(8) face 1", "pick arrow 1", beside("set Snap 10"),
         [&] {
             check(ask_position, "drag arrow 1 by 7", 10);
             check(ask_position, "drag arrow 1 by 4", 0);
             check(ask_position, "drag arrow 1 by -16", -20);
             check(ask_position, "drag arrow 1 by 7 with alt", 7);
         },
         "press Micro Position", [&] { check(ask_position, "drag arrow 1 by 14", 10); },  // by half of it
         "set Plane XC Plane", "pick ball 3", beside("set Snap 10"),
         [&] {
             check(ask_angle, "drag ball 3 by 6", 10);
             check(ask_angle, "drag ball 3 by 4", 0);
             check(ask_angle, "drag ball 3 by -26", -30);
         },
         "press Cancel"});
}

// A drag to a point of a curve puts the plane exactly there, and a typed coordinate does the same.
// Dragging the origin differs: it moves within the plane, and the height of the target is ignored.
TEST_F(SectionHandles, MoveThePlaneToWhereTheyAreDragged) {
    const auto x_is = [this](double value) { return [=, this] { EXPECT_NEAR(ask_anchor().x, value, 1e-6); }; };
    // Declared outside the script because one step fills it and a later step reads it.
    Math::Point3 before;
    const double end = Zelt::track(find("rail")->GetShape())->ask_place(1).point.x;
    run({"pick Body(8) face 1", "drag arrow 1 to end of rail", x_is(end), "pick origin", beside("set XC 7"), x_is(7),
         "set Plane ZC Plane", "view trimetric", "drag arrow 3 by 4", "press Quadrilateral Grid",
         [&] { before = ask_anchor(); }, "drag origin to 20,15,12",
         [&] {
             EXPECT_GT(VEC3_mag(ask_anchor() - before), 1);
             EXPECT_NEAR(ask_anchor().z, before.z, 1e-9) << "it stays on the plane";
         },
         "press OK"});
}

// Sends the parts of a drag one at a time, since the texts to be checked are shown while the
// button is still down.
TEST_F(SectionHandles, TellWhereTheyAreWhileTheyAreDragged) {
    const auto drag = [](int code, const Math::Point3& to) {
        // Index 2 is the handle of vertex 3. It is looked up again for each part of the drag, as
        // is its present place, from which the gesture starts.
        const tag_t view = DSS_VIEW_ask_work_view(), handle = DISP_OBJ_ask_handles().at(2);
        const int vseq = DSS_VIEW_ask_active_vseq_of_tag(view);
        const Math::Point3 start = MAP_abs_to_vdc(vseq, DISP_OBJ_ask_location_for_handle(handle, view));
        SEL_gesture_s gesture{code, vseq, start, MAP_abs_to_vdc(vseq, to)};
        gesture.object = SEL_make_selected_object(handle);
        // An empty text means that the gesture was accepted.
        EXPECT_EQ(SEL_deliver(gesture), "");
    };
    run({"pick Body(8) face 1", "press Quadrilateral Grid",
         [&] {
             drag(SEL_DRAG_BEGIN, {});
             EXPECT_EQ(MT_ask_prompt_area(), "Drag MB1 to reposition vertex 3 on reference plane");
             drag(SEL_DRAG_MOVE, {70, 50, 0});
             // The third coordinate is left out of the comparison, as it depends on the height of
             // the plane.
             EXPECT_THAT(MT_ask_status_area(), testing::StartsWith("Vertex 3 = ( 70.0000, 50.0000, "));
             drag(SEL_DRAG_END, {70, 50, 0});
             // The coordinates are cleared when the drag ends, so that no outdated place stays on
             // the status line.
             EXPECT_EQ(MT_ask_status_area(), "");
         },
         "press OK"});
}

}  // namespace
