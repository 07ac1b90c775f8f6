// The dialogs of analyses that have no dialog of the library's own.
#include "application/nav/analysis_rows.h"
#include "application/sample_part.h"
#include "modelstore/context.h"
#include "modelstore/exp.h"
#include "modelstore/update.h"
#include "numerix/to_zelt.h"
#include "occtree/occ.h"
#include "qdutilsint/analysis/launchers.h"
#include "qdutilsint/analysis/section_dialog.h"
#include "shapeops/ao_draw.h"
#include "shapeops/deviation.h"
#include "tests/support/model.h"
#include "tests/support/script.h"
#include "undoledger/undo.h"
#include "widgetry/dialogs/message.h"
#include "widgetry/menus/uifw.h"

using namespace QDS;
using namespace ModlAOUI;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

namespace {

// gtest builds the fixture anew for each test, so a test starts from a freshly made shapes part
// without analyses. The part must be the root part before a dialog is launched, as the scripts
// pick entities in it by name.
class PlainDialogs : public Model {
protected:
    PlainDialogs() {
        part = create_shapes_part();
        CONTEXT_set_root_part(part);
    }
    // Plays the steps into the one dialog with this title. The script has to exist before launch()
    // and live until it returns, since the dialog is answered while launch() runs.
    static void run(void (*launch)(), const char* title, const std::vector<UI_script::Step>& steps) {
        UI_script::Act act{title, steps};
        UI_script user{act};
        launch();
    }
    // Returns the first entity that bears the name. ADD_FAILURE marks the test as failed but
    // doesn't end it, so after a miss the caller goes on with NULL_TAG.
    tag_t named(const std::string& name) const {
        for (const RM_entity* entity : RM_ask_entities_of_part(part))
            if (entity->GetUserObjectName() == name) return entity->tag();
        ADD_FAILURE() << name;
        return NULL_TAG;
    }
    // Asks the part anew on each call, because undoing, updating and suppressing change which
    // analyses there are.
    std::vector<AO*> analyses() const { return AO_ask_analyses_of_part(part); }
};

// One row for each dialog: how to start it, its title and the least that must be picked. Two rows
// also fill select and reference, for analyses that need a second set of objects; in the others
// both stay null.
constexpr struct {
    void (*launch)();
    const char *title, *pick, *select = nullptr, *reference = nullptr;
} kinds[] = {{CAAO_ui_main_dialog, "Curve Curvature", "pick oval"},
             {CCAO_ui_main_dialog, "Curve Continuity", "pick rail bend"},
             {SIAO_ui_main_dialog, "Surface Intersection", "pick Extrude(5) top", "press Select Second Faces",
              "pick Sphere(6) side"},
             {DDAO_ui_main_dialog_Orvane6, "Deviation Gauge", "pick ring", "press Select Reference", "pick ground"},
             {DAO_ui_main_dialog, "Draft Analysis", "pick Cone(2) side"},
             {DistanceAO_ui_main_dialog, "Distance Analysis", "pick Cone(2) side"},
             {RadiusAO_ui_main_dialog, "Radius Analysis", "pick Cone(2) side"},
             {ReflectionAO_ui_main_dialog, "Reflection Analysis", "pick Cone(2) side"},
             {SlopeAO_ui_main_dialog, "Slope Analysis", "pick Cone(2) side"},
             {FCAO_ui_main_dialog, "Face Curvature", "pick Body(8) face 1"},
             {HPAO_ui_main_dialog, "Highlight Lines", "pick Body(8) face 1"},
             {LRAO_ui_main_dialog, "Local Radius", "pick Sphere(3) side"},
             {SCAO_ui_main_dialog, "Surface Continuity", "pick Extrude(5) top"}};

// Makes one analysis for each row, opens it again with nothing but OK, and compares. The passes
// share one part, so each must end with no analysis left or the count at the start of the next
// would fail.
TEST_F(PlainDialogs, MakeAnalysesThatShowSomethingAndOpenAgainAsTheyWere) {
    for (const auto& [launch, title, pick, select, reference] : kinds) {
        SCOPED_TRACE(title);
        std::vector<UI_script::Step> steps{pick};
        // The two are added as a pair, so a row that gives select must give reference as well.
        if (select) steps.insert(steps.end(), {select, reference});
        steps.push_back("press OK");
        run(launch, title, steps);
        ASSERT_THAT(analyses(), SizeIs(1));
        AO* analysis = analyses()[0];
        EXPECT_FALSE(analysis->GetFigure().is_empty());

        // Settings, targets and guides are copied before the dialog opens, as the analysis itself
        // is the object that gets edited.
        const AO_values_t settings = analysis->GetSettings();
        const auto targets = analysis->GetTargets(), guides = analysis->GetGuides();
        UI_script user{{title, {"press OK"}}};
        ASSERT_TRUE(can_edit_analysis(*analysis));
        edit_analysis(analysis);
        EXPECT_EQ(analysis->GetSettings(), settings);
        EXPECT_EQ(analysis->GetTargets(), targets);
        EXPECT_EQ(analysis->GetGuides(), guides);

        // A single undo has to remove the analysis. Had the second dialog left an undo step of its
        // own, this would take back that step instead and the analysis would still be there.
        UNDO_undo_latest();
        EXPECT_THAT(analyses(), IsEmpty()) << "making it is one step, looking at it is none";
    }
}

// The analyses come from AO::Create with default parameters, not from a dialog, so a dialog may
// meet values it would not have chosen. OK must not replace them with its own.
TEST_F(PlainDialogs, LeaveSettingsAloneThatATemplateLeftOpen) {
    const auto check = [this](const char* title, const char* target, const auto& parms) {
        SCOPED_TRACE(title);
        // Analyses pile up in the part during this test. That does no harm, because each check
        // compares one analysis with its own earlier settings and never counts them.
        AO* analysis = AO::Create({named(target)}, parms);
        const AO_values_t settings = analysis->GetSettings();
        UI_script user{{title, {"press OK"}}};
        edit_analysis(analysis);
        EXPECT_EQ(analysis->GetSettings(), settings);
    };
    const char* face = "Body(8) face 1";
    check("Curve Curvature", "wave", CAAO_PARM_s());
    check("Curve Continuity", "wave", CCAO_PARM_s());
    check("Section Analysis", face, CSAO_PARM_s());
    check("Section Analysis", face, CSAO_PARM_s{.placement = 2});
    check("Surface Intersection", face, SIAO_PARM_s());
    check("Surface Continuity", face, SCAO_PARM_s());
    check("Deviation Gauge", face, DDAO_PARM_s());
    check("Draft Analysis", face, DRAO_PARM_s());
    check("Face Curvature", face, FCAO_PARM_s());
    check("Slope Analysis", face, FAAO_PARM_s());
    check("Highlight Lines", face, HPAO_PARM_s());
    check("Local Radius", face, LRAO_PARM_s());
}

// Works out as 10 / 25.4 = 0.3937 to four places and 100 / 25.4 = 3.93701 to five. The line break
// in the expected text ends the number, so a value with further digits would not match.
TEST_F(PlainDialogs, BeginWithTheSameLengthsInInches) {
    CONTEXT_set_root_part(PART_create("inches", "", PART_english));
    // Makes a step that looks at the last entry of UI_show() when the script gets to it, while the
    // dialog is open.
    const auto shows = [](const char* value) {
        return [=] { EXPECT_THAT(UI_show().back(), testing::HasSubstr(value)); };
    };
    run(CCAO_ui_main_dialog, "Curve Continuity", {shows("Distance Threshold: 0.3937\n"), "press Cancel"});
    run(DDAO_ui_main_dialog_Orvane6, "Deviation Gauge", {shows("Checking Distance: 3.93701\n"), "press Cancel"});
}

// Each dialog is tried three ways: with a whole body, with a feature from which one face is taken
// away, and with a feature picked before the dialog starts. The analysis is undone after each so
// that index 0 is the new one.
TEST_F(PlainDialogs, ABodyOrAFeatureMeansItsFaces) {
    const struct {
        void (*launch)();
        const char* title;
    } of_faces[] = {{SIAO_ui_main_dialog, "Surface Intersection"},
                    {DAO_ui_main_dialog, "Draft Analysis"},
                    {DistanceAO_ui_main_dialog, "Distance Analysis"},
                    {RadiusAO_ui_main_dialog, "Radius Analysis"},
                    {ReflectionAO_ui_main_dialog, "Reflection Analysis"},
                    {SlopeAO_ui_main_dialog, "Slope Analysis"},
                    {FCAO_ui_main_dialog, "Face Curvature"},
                    {HPAO_ui_main_dialog, "Highlight Lines"},
                    {SCAO_ui_main_dialog, "Surface Continuity"},
                    {DDAO_ui_main_dialog_Orvane6, "Deviation Gauge"}};
    // Six faces of the block itself and one that the dent adds.
    constexpr std::size_t faces_of_block = 7;  // with the dent
    for (const auto& [launch, title] : of_faces) {
        SCOPED_TRACE(title);
        run(launch, title, {"pick Extrude(5) body", "press OK"});
        ASSERT_THAT(analyses(), SizeIs(1));
        EXPECT_THAT(analyses()[0]->GetTargets(), SizeIs(faces_of_block));
        UNDO_undo_latest();
        // The feature owns six of the seven faces, as the dent belongs to another one. Without the
        // top five remain, which is 7 - 2.
        run(launch, title, {"pick Extrude(5)", "unpick Extrude(5) top", "press OK"});
        ASSERT_THAT(analyses(), SizeIs(1));
        EXPECT_THAT(analyses()[0]->GetTargets(), SizeIs(faces_of_block - 2)) << "the dent is another feature's";
        UNDO_undo_latest();
        // This pick is made before the launch and must survive. The cone is picked and unpicked
        // inside the dialog, so what is left is the cylinder with its top, bottom and side: three
        // faces.
        UI_do("pick Cylinder(1)");
        run(launch, title, {"pick Cone(2)", "unpick Cone(2)", "press OK"});
        ASSERT_THAT(analyses(), SizeIs(1));
        EXPECT_THAT(analyses()[0]->GetTargets(), SizeIs(3)) << "picked beforehand";
        UNDO_undo_latest();
        // Empties the selection, or the next row would start with the cylinder already picked and
        // its first count would be too high.
        UI_do("unpick");
    }
    // The same rule holds for the reference: the feature gives its own six faces as guides,
    // without the dent.
    run(DDAO_ui_main_dialog_Orvane6, "Deviation Gauge",
        {"pick ring", "press Select Reference", "pick Extrude(5)", "press OK"});
    EXPECT_THAT(analyses().at(0)->GetGuides(), SizeIs(faces_of_block - 1));
}

// Swaps the target of an existing analysis in the dialog. Whatever refers to the analysis by its
// tag must still find it afterwards.
TEST_F(PlainDialogs, StayTheSameObjectWhileTargetsAreReplaced) {
    UIFW_register_command("QDS::ModlAOUI::SectionAnalysis::SectionAnalysis", msao_ui_run_command);
    const tag_t face = named("Cone(2) side");
    // Both analyses are created before the first pass begins, since the list is built as a whole.
    for (AO* analysis : {AO::Create({face}, DRAO_PARM_s()), AO::Create({face}, MSAO_PARM_s())}) {
        const char* title = analysis->GetKind() == AO_grid ? "Section Analysis" : "Draft Analysis";
        UI_script user{{title, {"unpick Cone(2) side", "pick Sphere(3) side", "press OK"}}};
        const tag_t before = analysis->tag();
        edit_analysis(analysis);
        // A dialog that deleted the analysis and made another would leave this tag without an
        // object. The check also comes first because the lines below use the old pointer.
        ASSERT_TRUE(TAG_ask<AO>(before)) << title;
        EXPECT_THAT(analysis->GetTargets(), ElementsAre(TAG_ask<RM_entity>(named("Sphere(3) side"))));
        EXPECT_FALSE(analysis->IsAsleep());
    }
}

// Compares the numbers that the figures show with values found here by sampling the geometry.
TEST_F(PlainDialogs, LabelTheTrueExtremes) {
    run(DDAO_ui_main_dialog_Orvane6, "Deviation Gauge",
        {"pick oval", "press Select Reference", "pick Sphere(3) side", "set Measure In Plane",
         "set Projection Plane ZC Plane", "press OK"});
    const auto oval = Zelt::track(TAG_ask<RM_entity>(named("oval"))->GetShape());
    double nearest = INFINITY;  // to the ball, as both are seen from above
    // Dividing by 49 makes the 50 samples include both ends of the curve. The ball has its centre
    // at x 80, y 0 and a radius of 12, and z is left out as the measure is taken in the ZC plane.
    // A point at (100, 0) would be 20 - 12 = 8 away.
    for (int i = 0; i < 50; ++i) {
        const Zelt::Vec3 point = (*oval)(i / 49.).point;
        nearest = std::min(nearest, std::hypot(point.x - 80, point.y) - 12);
    }
    EXPECT_NEAR(analyses().at(0)->GetFigure().numbers.at(1).value, nearest, 1e-6);

    run(RadiusAO_ui_main_dialog, "Radius Analysis", {"pick Body(8) face 1", "set Radius Greatest", "press OK"});
    const Zelt::Shape face = TAG_ask<RM_entity>(named("Body(8) face 1"))->GetShape();
    const auto form = Zelt::form(face);
    double least = INFINITY;
    constexpr int steps = 200;
    // One counter runs over a grid of parameters: the whole division gives the step in u and the
    // remainder the step in v. For i = 401 these are 2 / 200 = 0.01 and 1 / 200 = 0.005 of the
    // way.
    for (int i = 0; i <= steps * steps; ++i) {
        const auto bend = Zelt::bend(face, std::lerp(form->u0, form->u1, double(i / steps) / steps),
                                     std::lerp(form->v0, form->v1, double(i % steps) / steps));
        // A radius is 1 over a curvature, so the smaller curvature gives the greater radius at a
        // point: 0.1 and 0.02 give 50. A curvature of zero gives infinity, which std::min passes
        // over.
        least = std::min(least, 1 / std::min(std::abs(bend->least), std::abs(bend->greatest)));
    }
    // Compared in one direction, because the samples may step over the true least radius. The
    // label may be smaller than what they found but not larger. The first analysis is still there,
    // hence index 1.
    EXPECT_LE(analyses().at(1)->GetFigure().numbers.at(0).value, least + 1e-6);
}

// Follows typed angles through their life: made with the analysis, kept when it is opened again,
// changed from outside, and deleted along with it.
TEST_F(PlainDialogs, AnglesThatAreTypedAreExpressions) {
    run(HPAO_ui_main_dialog, "Highlight Lines",
        {"pick Cone(2) side", "set Type By Angle", "set Number Of Angles 3", "set Start Angle 2*10", "set End Angle 60",
         "set End Angle missing", "press OK"});
    const tag_t analysis = analyses().at(0)->tag();
    const auto angles = [=] { return TAG_ask<AO>(analysis)->GetParms<HPAO_PARM_s>().iso_angles; };
    // "2*10" gives 20, and three angles up to 60 are (60 - 20) / 2 = 20 apart. The end stays at 60
    // although "missing" was typed after it.
    EXPECT_THAT(angles(), ElementsAre(20, 40, 60));
    {
        const AO_values_t settings = analyses().at(0)->GetSettings();
        UI_script user{{"Highlight Lines", {"press OK"}}};
        edit_analysis(analyses().at(0));
        EXPECT_EQ(analyses().at(0)->GetSettings(), settings);
    }
    // Finds an expression by the exact text of its formula, or gives nullptr. After an edit it
    // must be looked for by the new text, as is done with "44" below.
    const auto find = [this](const char* formula) -> EXP_generic* {
        for (EXP_generic* expression : EXP_ask_sorted_exps(part))
            if (expression->GetFormula() == formula) return expression;
        return nullptr;
    };
    ASSERT_TRUE(find("2*10"));
    ASSERT_TRUE(EXP_edit(find("2*10"), "44"));
    EXPECT_EQ(UPDATE_do_update(), 0);
    // The start is now 44 and the end still 60, so the step shrinks to (60 - 44) / 2 = 8.
    EXPECT_THAT(angles(), ElementsAre(44, 52, 60));
    // The deletion is only logged here. The analysis and its expression are gone after the update
    // that follows.
    UPDATE_log_entity_to_delete(analysis);
    EXPECT_EQ(UPDATE_do_update(), 0);
    EXPECT_FALSE(find("44")) << "it goes with its analysis";

    run(HPAO_ui_main_dialog, "Highlight Lines",
        {"pick Cone(2) side", "set Type By Angle", "set Number Of Angles 3", "set Start Angle 35", "set End Angle 60",
         "set End Angle", "press OK"});
    // An end angle of 60 would have given 35, 47.5 and 60. Emptying the field drops that end, and
    // the angles go on from 35 in steps of 50.
    EXPECT_THAT(analyses().at(0)->GetParms<HPAO_PARM_s>().iso_angles, ElementsAre(35, 85, 135)) << "as without any";
}

// The second pick takes the place of the first instead of joining it, so the cone is the one
// target left.
TEST_F(PlainDialogs, APlaceIsOnOneFace) {
    run(LRAO_ui_main_dialog, "Local Radius", {"pick Sphere(3) side", "pick Cone(2) side", "press OK"});
    ASSERT_THAT(analyses(), SizeIs(1));
    EXPECT_THAT(analyses()[0]->GetTargets(), ElementsAre(TAG_ask<RM_entity>(named("Cone(2) side"))));
}

TEST_F(PlainDialogs, TakeBackWhatWasNotConfirmed) {
    run(DAO_ui_main_dialog, "Draft Analysis", {"pick Cone(2) side", "press Cancel"});
    EXPECT_THAT(analyses(), IsEmpty());
    // Apply completes the first analysis and the next pick begins another. Cancel then takes back
    // just that second one.
    run(DAO_ui_main_dialog, "Draft Analysis",
        {"pick Cone(2) side", "press Apply", "pick Sphere(3) side", "press Cancel"});
    ASSERT_THAT(analyses(), SizeIs(1)) << "what was applied stays";
    // Two answers for the same title are used in turn: the first edit is cancelled and the second
    // confirmed. The limit stays at 3 after the one and becomes 20 after the other.
    UI_script user{{"Draft Analysis", {"set Limit Angle 20", "press Cancel"}},
                   {"Draft Analysis", {"set Limit Angle 20", "press OK"}}};
    const auto ask_limit = [this] { return analyses()[0]->GetParms<DRAO_PARM_s>().positive_limit; };
    edit_analysis(analyses()[0]);
    EXPECT_EQ(ask_limit(), 3);
    edit_analysis(analyses()[0]);
    EXPECT_EQ(ask_limit(), 20);
    // The confirmed edit is an undo step by itself, so this restores the limit and leaves the
    // analysis in place.
    UNDO_undo_latest();
    EXPECT_EQ(ask_limit(), 3);
}

// When an automatic value is switched off, the field must keep the value it had followed. The
// drawn lines show this for the scale: they have to be the same before and after.
TEST_F(PlainDialogs, WhatFollowsByItselfNoLongerStaysAsItWas) {
    const auto check = [](const char* title, AO* analysis) {
        SCOPED_TRACE(title);
        const std::vector<RM_figure_s::Line> before = analysis->GetFigure().lines;
        UI_script user{{title, {"press Auto Scale Factor", "press OK"}}};
        edit_analysis(analysis);
        const std::vector<RM_figure_s::Line>& after = analysis->GetFigure().lines;
        // Ends the check if the numbers of lines differ, which keeps before[i] in range in the
        // loop.
        ASSERT_EQ(after.size(), before.size());
        for (std::size_t i = 0; i < after.size(); ++i) EXPECT_EQ(after[i].points, before[i].points);
    };
    check("Curve Curvature", AO::Create({named("wave")}, CAAO_PARM_s{.shows_combs = true, .is_scale_automatic = true}));
    check("Section Analysis", AO::Create({named("Body(8) face 1")}, CSAO_PARM_s{.scaling = 1}));
    AO* crossing = AO::Create({named("Sphere(6) side")}, SIAO_PARM_s{.shows_combs = true, .is_scale_automatic = true});
    crossing->SetGuides({named("Extrude(5) top")});
    check("Surface Intersection", crossing);

    run(DAO_ui_main_dialog, "Draft Analysis",
        {"pick Cone(2) side", "set Limit Angle 20", "press Same Limit On Both Sides", "press OK"});
    // The negative limit had gone along to 20 while both sides were coupled, and it keeps that
    // when they are released.
    EXPECT_EQ(analyses().back()->GetParms<DRAO_PARM_s>().negative_limit, 20);
}

// The scale is first asked for while the needles show the default measure. Changing the measure
// must bring a new suggestion, equal to the one for radii. Before anything is picked the button
// refuses.
TEST_F(PlainDialogs, TakeANewScaleForNeedlesOfAnotherMeasure) {
    const auto need_picks = [] { EXPECT_THROW(UI_do("press Auto Scale Factor"), UI_refused); };
    run(CAAO_ui_main_dialog, "Curve Curvature",
        {need_picks, "pick wave", "press Auto Scale Factor", "set Needles Show Radius", "press OK"});
    // The vector is gone after this line, but the reference is to the analysis itself and not to
    // an element of the vector.
    const AO& analysis = *analyses().at(0);
    EXPECT_EQ(analysis.GetParms<CAAO_PARM_s>().scale,
              AO_suggest_scale(AO_ask_curves(analysis), {.measure = AO_by_radius}));
}

// Numbers beyond a limit are brought back to it and not refused: 150 becomes 100 percent, and a
// density of 5000 becomes 1000.
TEST_F(PlainDialogs, KeepNumbersWithinTheirBounds) {
    run(LRAO_ui_main_dialog, "Local Radius", {"pick Sphere(3) side", "set U Percent 150", "press OK"});
    EXPECT_EQ(analyses()[0]->GetParms<LRAO_PARM_s>().place[0], 100);
    run(CAAO_ui_main_dialog, "Curve Curvature", {"pick wave", "set Density 5000", "press OK"});
    EXPECT_EQ(analyses()[1]->GetParms<CAAO_PARM_s>().density, 1000);
}

TEST_F(PlainDialogs, TellWhatHasNothingToShow) {
    run(DDAO_ui_main_dialog_Orvane6, "Deviation Gauge", {"pick wave", "press OK"});
    EXPECT_EQ(MT_ask_status_area(), "The analysis has nothing to show without \"Reference\".");
}

TEST_F(PlainDialogs, SayThatTheModelCannotBeUpdated) {
    static int failure = UPDATE_in_circles;
    // The evaluator reads the variable on each call, and a static one needs no capture. So a
    // script step can end the failure later without registering anything again.
    UPDATE_register_evaluator(UPDATE_measures, [](const std::vector<tag_t>&) { return failure; });
    const auto refuse = [](void (*launch)(), const char* title, const std::vector<UI_script::Step>& answer) {
        SCOPED_TRACE(title);
        failure = UPDATE_in_circles;
        const UI_script::Act message{title, {"press OK"}};
        // The acts follow one another: OK fails, the message is confirmed, the dialog is back, and
        // the same happens once more. The third showing gets the answer that the caller passes.
        UI_script user{
            {title, {"pick Cone(2) side", "press OK"}}, message, {title, {"press OK"}}, message, {title, answer}};
        launch();
    };
    void (*const sections)() = [] { msao_ui_run_command({}); };
    for (const auto& [launch, title] :
         {std::pair{&DAO_ui_main_dialog, "Draft Analysis"}, {sections, "Section Analysis"}}) {
        refuse(launch, title, {"press Cancel"});
        EXPECT_THAT(analyses(), IsEmpty());
        // The failed attempts and the cancelled dialog must not leave an undo step behind.
        EXPECT_EQ(UNDO_QD_ask_latest_mark(), UNDO_no_mark);
        // The failure ends while the dialog is open for the third time. OK then succeeds without a
        // new pick, which shows that the picks outlived both failures.
        refuse(launch, title, {UI_script::Step([] { failure = 0; }), "press OK"});
        EXPECT_THAT(analyses(), SizeIs(1)) << "what was picked is still there";
        UNDO_undo_latest();
    }
}

// The root part is an assembly and the work part a turned component in it. The matrix sends the
// component's X to the assembly's Z, so the ZC plane that the user sees has the normal (1, 0, 0)
// in the component's own axes.
TEST_F(PlainDialogs, PlanesAreThoseThatTheUserSeesInATurnedComponent) {
    const tag_t assembly = PART_create("turned", "", PART_english);
    const Math::Matrix3 lying{{0, 0, 1}, {1, 0, 0}, {0, 1, 0}};  // its X points up
    ASSERT_EQ(OCC_add_instance(assembly, part, {{1, 2, 0}, lying}), 0);
    CONTEXT_set_root_part(assembly);
    CONTEXT_set_work_part(part);
    run(DAO_ui_main_dialog, "Draft Analysis",
        {"pick SHAPES: Cylinder(1) top", "set Parting Plane ZC Plane", "press OK"});
    ASSERT_THAT(analyses(), SizeIs(1));
    const Math::Vector3 up = analyses()[0]->GetParms<DRAO_PARM_s>().orientation.z;
    EXPECT_NEAR(VEC3_mag(up - Math::Vector3{1, 0, 0}), 0, 1e-9);
}

// The same part is placed twice, 300 apart. A face picked in the second place is the same entity,
// but the plane seen there is elsewhere than in the work component. The analysis must therefore
// get no ground from it.
TEST_F(PlainDialogs, APlaneFollowsOnlyWhatTheWorkComponentShows) {
    const tag_t assembly = PART_create("pair", "", PART_metric);
    for (const double x : {0, 300}) ASSERT_EQ(OCC_add_instance(assembly, part, {{x, 0, 0}, {}}), 0);
    CONTEXT_set_root_part(assembly);
    CONTEXT_set_work_part(part);
    for (const auto& [pick, follows] :
         {std::pair{"pick SHAPES: Cylinder(1) top", true}, {"pick SHAPES 2: Cylinder(1) top", false}}) {
        // Choosing General Plane opens a second dialog in the middle of the first. The script
        // needs an act for each showing: before, during and after.
        UI_script user{{"Draft Analysis", {"pick SHAPES: Cone(2) side", "set Parting Plane General Plane"}},
                       {"General Plane", {pick, "press OK"}},
                       {"Draft Analysis", {"press OK"}}};
        DAO_ui_main_dialog();
        EXPECT_EQ(analyses().back()->GetGround() != nullptr, follows) << pick;
    }
}

// Three analyses take their plane from one side of the gate. The test then changes the gate's
// width and angle, suppresses it and deletes it, and looks at what becomes of them.
TEST_F(PlainDialogs, APlaneThatLiesOnAFaceGoesAlongWithThat) {
    // The values are indices into the parameter list on the next line and must keep its order.
    enum { angle, depth, height, width };
    const MODL_feature* gate = make("Block", {}, {{"angle", 0}, {"depth", 10}, {"height", 10}, {"width", 10}}, "Gate");
    ASSERT_EQ(UPDATE_do_update(), 0);
    const auto analyse = [&](void (*launch)(), const char* title, const char* label) {
        // Kept in a variable so that the pointer from c_str() stays valid until the script has
        // run.
        const std::string choose = std::string("set ") + label + " General Plane";
        UI_script user{{title, {"pick Extrude(5) side 2", choose.c_str()}},  // at 30 along X
                       {"General Plane", {"pick Gate side 2", "set Distance 3", "press OK"}},
                       {title, {"press OK"}}};
        launch();
        return analyses().back();
    };
    AO* distance = analyse(DistanceAO_ui_main_dialog, "Distance Analysis", "Reference Plane");
    AO* slope = analyse(SlopeAO_ui_main_dialog, "Slope Analysis", "Reference Plane");
    const AO* sections = analyse([] { msao_ui_run_command({}); }, "Section Analysis", "Plane");
    const auto shown = [](const AO* analysis) { return analysis->GetFigure().numbers.at(0).value; };
    const auto place = [=] { return sections->GetParms<MSAO_PARM_s>().plane.origin.x; };
    // The gate is 10 wide and the plane stands 3 beyond its side, at 13. The picked face is at 30,
    // which leaves 17.
    EXPECT_NEAR(shown(distance), 30 - 13, 1e-9);
    EXPECT_NEAR(place(), 13, 1e-9);

    ASSERT_EQ(set(gate, width, "14"), 0);
    // With a width of 14 the plane moves to 14 + 3 = 17, and the distance falls to 13.
    EXPECT_NEAR(shown(distance), 30 - 17, 1e-9);
    EXPECT_NEAR(place(), 17, 1e-9);
    UI_script back{{"Distance Analysis", {"set Reference Plane General Plane"}},
                   {"General Plane", {"pick Gate side 2", "set Distance -1", "press OK"}},
                   {"Distance Analysis", {"press OK"}}};
    edit_analysis(distance);
    // The new offset is -1, so the plane stands at 14 - 1 = 13 and the distance is 17 again.
    EXPECT_NEAR(shown(distance), 30 - 13, 1e-9);

    ASSERT_EQ(set(gate, angle, "30"), 0);
    EXPECT_NEAR(shown(slope), 30, 1e-6);
    const auto turned = distance->GetParms<FAAO_PARM_s>();
    // Turned by 30 degrees, the normal is (cos 30, sin 30, 0), and cos 30 is the root of 0.75. The
    // plane's distance from the origin, measured along that normal, is still 13.
    EXPECT_NEAR(VEC3_mag(turned.direction - Math::Vector3{std::sqrt(0.75), 0.5, 0}), 0, 1e-9);
    EXPECT_NEAR(VEC3_dot(turned.origin - Math::Point3(), turned.direction), 13, 1e-9);

    const AO_values_t settings = slope->GetSettings();
    UI_script user{{"Slope Analysis", {"press OK"}}};
    edit_analysis(slope);
    EXPECT_EQ(slope->GetSettings(), settings);

    for (const bool is_away : {true, false}) {
        // The gate is held as a pointer to const, so the object is asked for again by its tag to
        // change it.
        TAG_ask<MODL_feature>(gate->tag())->SetSuppressed(is_away);
        ASSERT_EQ(UPDATE_do_update(), 0);
        // While the gate is suppressed its analyses are gone as well, and all three return with
        // it.
        EXPECT_THAT(analyses(), SizeIs(is_away ? 0 : 3));
    }
    // Deleting the gate brings up a notification, so its answer has to be ready before the command
    // is given.
    UI_script agree{{"Notification", {"press OK"}}};
    UI_do("delete Gate");
    EXPECT_THAT(analyses(), IsEmpty());
    UNDO_undo_latest();
    EXPECT_THAT(analyses(), SizeIs(3));
}

// Five faces are picked in one step, but the targets of this type are edges: four come out, and
// none of the picked faces is among them.
TEST_F(PlainDialogs, PairTheEdgesOfFacesThatMeet) {
    run(SCAO_ui_main_dialog, "Surface Continuity",
        {"set Type Edge To Edge",
         "pick Extrude(5) side 1 Extrude(5) top Extrude(5) bottom Extrude(5) side 2 Extrude(5) side 4", "press OK"});
    ASSERT_THAT(analyses(), SizeIs(1));
    EXPECT_THAT(analyses()[0]->GetTargets(), SizeIs(4));
    for (const RM_entity* edge : analyses()[0]->GetTargets()) EXPECT_EQ(edge->GetSubtype(), RM_edge);
}

}  // namespace
