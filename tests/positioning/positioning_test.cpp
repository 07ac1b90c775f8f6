// A boss is put on the plate and positioned, and its dimensions are edited.
#include "qdutilsint/positioning/positioning.h"
#include "application/start.h"
#include "corebase/c_msg.h"
#include "dimplacer/rpo.h"
#include "featureops/hole.h"
#include "modelstore/update_failure.h"
#include "numerix/to_zelt.h"
#include "numerix/wcs.h"
#include "occtree/occ.h"
#include "scriptrec/jam.h"
#include "shapeops/link_facts.h"
#include "tests/support/bracket.h"
#include "tests/support/script.h"
#include "tests/window/window.h"
#include "undoledger/undo.h"
#include "viewkit/dss_hilt.h"
#include "widgetry/dialogs/message.h"

using namespace QDS;

namespace {

// A fixture that drives the positioning menus by script on the bracket part, which the tests
// expect to have 8 features before they add one. A test sets up a UI_script of dialog titles and
// steps, starts a menu with UI_do, and the dialogs then take their entries in the listed order.
// What is left over is checked on geometry, dimensions and messages, so an entry too many or too
// few shifts the steps that follow it.
class PositioningDialog : public Bracket {
protected:
    const Session session;

    // Returns a step for a script, not a check made on the spot: the status is compared when its
    // dialog comes up. The text is captured by copy because the argument is gone by then.
    static auto says(const std::string& status) {
        return [status] { EXPECT_EQ(MT_ask_status_area(), status); };
    }
    // Reads the origin of the face's or edge's own form, so for a boss or hole the name of its
    // round side or rim gives a point on its axis.
    Zelt::Vec3 centre(const char* side) const { return form(TAG_ask<RM_entity>(find(side))->GetShape())->at.origin; }
    // 15 from the left edge, 10 from the front one.
    void put_boss() {
        // Runs in the second Positioning dialog, when one dimension exists, and checks that its
        // figure already shows the 15 that was just entered.
        const auto labelled = [] {
            const RPO_dimension* dimension = RPO_ask_dimensions(FREC_ask_global_feature_record()).front();
            EXPECT_NEAR(dimension->GetFigure().numbers.front().value, 15, 1e-6);
        };
        // The script ends with the second Create Expression, without a third Positioning entry:
        // two distances in different directions fix a round boss, and the menu closes by itself.
        // The picks name just the target edges, since a new boss is measured at its own axis. Side
        // 4 lies at x = 0 and side 1 at y = 0, so 15 and 10 put the axis at 15,10.
        const UI_script user{
            {"Boss", {"pick Extrude(3) top at 40,10,12", "set Diameter 6", "set Height 5", "press OK"}},
            {"Positioning", {says("Feature position is underspecified"), "press Perpendicular"}},
            {"Perpendicular", {"pick Extrude(3) side 4 / top"}},
            {"Create Expression", {"set Formula 15", "press OK"}},
            {"Positioning", {labelled, "press Perpendicular"}},
            {"Perpendicular", {"pick Extrude(3) side 1 / top"}},
            {"Create Expression", {"set Formula 10", "press OK"}}};
        UI_do("menu Boss");
    }
};

TEST_F(PositioningDialog, ABossIsPutWhereTwoDimensionsMeet) {
    put_boss();
    const Zelt::Vec3 at = centre("Boss(9) side");
    EXPECT_NEAR(at.x, 15, 1e-6);
    EXPECT_NEAR(at.y, 10, 1e-6);
    // The face the boss was put on must not stay highlighted once the menu has ended.
    EXPECT_FALSE(DSS_HILT_is_highlighted(find("Extrude(3) top")));
    // One undo takes the boss and both its dimensions away together, which brings the count from 9
    // back to 8.
    UI_do("undo");
    EXPECT_EQ(FREC_ask_features_of_part(part).size(), 8u);
}

TEST_F(PositioningDialog, WhatIsHorizontalIsAskedOnce) {
    // Horizontal asks for a reference first, and Vertical later goes straight to its target
    // because it uses the same one. Side 4 stands at x = 0 and runs along y, so horizontal means y
    // here: 8 from the edge of side 1 gives y = 8, and the vertical 15 from the edge of side 4
    // gives x = 15.
    const UI_script user{{"Boss", {"pick Extrude(3) top at 40,10,12", "set Diameter 6", "set Height 5", "press OK"}},
                         {"Positioning", {"press Horizontal"}},
                         {"Horizontal Reference", {"pick Extrude(3) side 4"}},
                         {"Horizontal", {"pick Extrude(3) side 1 / top"}},
                         {"Create Expression", {"set Formula 8", "press OK"}},
                         {"Positioning", {"press Vertical"}},
                         {"Vertical", {"pick Extrude(3) side 4 / top"}},
                         {"Create Expression", {"set Formula 15", "press OK"}}};
    UI_do("menu Boss");
    const Zelt::Vec3 at = centre("Boss(9) side");
    EXPECT_NEAR(at.x, 15, 1e-6);
    EXPECT_NEAR(at.y, 8, 1e-6);
}

TEST_F(PositioningDialog, WhatIsHorizontalTurnsWithItsReferenceAlsoInAComponent) {
    // The plate is placed in an assembly that becomes the root, while the plate's occurrence is
    // the work occurrence. Picks therefore carry the PLATE prefix, but the new boss still goes
    // into the plate's own part.
    const tag_t assembly = PART_create("assembly", "", PART_english);
    tag_t instance = NULL_TAG;
    ASSERT_EQ(OCC_add_instance(assembly, part, {}, "PLATE", &instance), 0);
    CONTEXT_set_root_part(assembly);
    CONTEXT_set_work_occ(OCC_find_child_part_occ_for_instance(OCC_ask_root_of_occ_part(assembly), instance));
    const UI_script user{{"Boss", {"pick PLATE: Extrude(3) top", "press OK"}},
                         {"Positioning", {"press Horizontal"}},
                         {"Horizontal Reference", {"pick PLATE: Extrude(3) side 4"}},
                         {"Horizontal", {"pick PLATE: Extrude(3) side 1 / top"}},
                         {"Create Expression", {"press OK"}},
                         {"Positioning", {"press OK"}}};
    UI_do("menu Boss");
    const RPO_dimension* dimension = RPO_ask_dimensions(FREC_ask_features_of_part(part).back()).front();
    // The pick was made on the occurrence, yet the dimension has to hold the face in the part
    // itself. That is why the name to compare with has no PLATE prefix.
    EXPECT_EQ(dimension->GetReference(), TAG_ask<RM_entity>(find("Extrude(3) side 4")));
}

TEST_F(PositioningDialog, TheUserHearsWhereItWillStandAndTheNextDimensionIsMeasuredThere) {
    // Makes a step that looks for the place in the answers given so far. It takes them, so it has
    // to run once, in the dialog that follows the move it is about.
    const auto tells = [](const char* place) {
        return [place] { EXPECT_THAT(UI_take_answers(), testing::HasSubstr(place)); };
    };
    // A sketch can also turn, so it needs an angle besides its distances, and its own side is
    // picked as well as the target. At 90 degrees Width goes from X to Y and Depth from Y to -X.
    // The second distance is accepted with OK alone, so it keeps the value that was measured when
    // it was offered.
    const UI_script user{
        {"Sketch", {"pick Datum Plane(1)", "set Width 30", "set Depth 10", "press OK"}},
        {"Position Sketch", {"set List Sketch(9)", "press OK"}},
        {"Positioning", {tells("Sketch(9): From 0,0,0, Width along X and Depth along Y"), "press Angular"}},
        {"Angular", {"pick Extrude(3) bottom / side 1"}},
        {"Angular", {"pick Sketch(9) side 1"}},
        {"Create Expression", {"set Formula 90", "press OK"}},
        {"Positioning", {tells("Sketch(9): From 0,0,0, Width along Y and Depth along -X"), "press Perpendicular"}},
        {"Perpendicular", {"pick Extrude(3) side 4 / top"}},
        {"Perpendicular", {"pick Sketch(9) side 3"}},
        {"Create Expression", {"press OK"}},
        {"Positioning", {"press OK"}},
        {"Groove", {"pick Hole(4) wall", "set Width 2", "set Depth 1", "press OK"}},
        {"Position Groove", {tells("Groove(10): From 20,20,"), "press OK"}}};
    UI_do("menu Sketch");
    UI_do("menu Position Sketch");
    // Side 3 is the side across the depth of 10. After the turn the depth runs along -X from the
    // origin, which puts this side at x = -10.
    const Zelt::Shape far_side = TAG_ask<RM_entity>(find("Sketch(9) side 3"))->GetShape();
    EXPECT_NEAR(Zelt::box(far_side)->a.x, -10, 1e-4);
    // Dimensions are listed in the order they were made, so the last one is the distance from side
    // 4 and the first one the angle.
    const RPO_dimension* from_side_4 = RPO_ask_dimensions(FREC_ask_features_of_part(part).back()).back();
    EXPECT_NEAR(*from_side_4->Measure(), -10, 1e-4);  // above 0 is where the user saw it while he picked
    UI_do("menu Groove");
}

TEST_F(PositioningDialog, DimensionsArePickedAndChanged) {
    put_boss();
    {
        // The distance from side 4 is p0 and the one from side 1 is p1. With two dimensions to
        // choose from, a value is edited after a pick, and the OK that follows leads back to the
        // choice of actions. Both the edit and the deletion happen in a single run of the menu.
        const UI_script user{
            {"Edit Positioning", {"set List Boss(9)", "press OK"}},
            {"Edit Positioning", {says("Feature position is fully specified"), "press Edit Dimension Value"}},
            {"Edit Positioning", {"pick Perpendicular p0"}},
            {"Edit Expression", {"set Formula 20", "press OK"}},
            {"Edit Positioning", {"press OK"}},
            {"Edit Positioning", {"press Delete Dimension"}},
            {"Remove Positioning", {"pick Perpendicular p1"}},
            {"Remove Positioning", {"press OK"}}};
        UI_do("menu Edit Positioning");
    }
    const auto* boss = FREC_ask_features_of_part(part).back();
    EXPECT_EQ(RPO_ask_dimensions(boss).size(), 1u);
    // The menu shows the dimensions so that they can be picked, and has to hide them again when it
    // ends.
    EXPECT_FALSE(RPO_are_dimensions_shown(boss));
    EXPECT_NEAR(centre("Boss(9) side").x, 20, 1e-6);
    // Deleting p1 frees the boss in y but doesn't move it: it stays at the 10 that the dimension
    // had given it.
    EXPECT_NEAR(centre("Boss(9) side").y, 10, 1e-6);
}

TEST_F(PositioningDialog, OnlyValuesAreEditedDuringAnUpdate) {
    put_boss();
    // Answering a failure with UPDATE_edit passes the failed feature on to the editor set below,
    // which runs while the update is still going on.
    UPDATE_set_failure_handler([](auto...) -> int { return UPDATE_edit; });
    UPDATE_set_failure_editor([](tag_t failed) {
        auto* boss = TAG_ask<MODL_feature>(failed);
        // Adding a dimension must not be offered here, as opposed to the same menu outside an
        // update. The step reads the dialog that is on top at that moment.
        const auto offers = [] { EXPECT_THAT(UI_show().back(), testing::Not(testing::HasSubstr("Add Dimension"))); };
        const UI_script user{{"Edit Positioning", {offers, "press Edit Dimension Value"}},
                             {"Edit Positioning", {"pick Perpendicular p0"}},
                             {"Edit Expression", {"set Formula 20", "press OK"}},
                             {"Edit Positioning", {"press Back"}},
                             {"Edit Positioning", {"press OK"}}};
        int response = 0;
        edit_rpos_of_feature(NULL_TAG, boss, &response);
        // The height is what made the boss fail, so it has to be repaired before the editor
        // returns. Without this the update would meet the same failure again.
        EXP_edit(boss->GetExpression("height"), "5");
    });
    // A height of 0 can't be built, which is what brings the update to the failure handler.
    EXP_edit(TAG_ask<MODL_feature>(find("Boss(9)"))->GetExpression("height"), "0");
    EXPECT_EQ(UPDATE_do_update(), 0);
    EXPECT_NEAR(centre("Boss(9) side").x, 20, 1e-6);
}

TEST_F(PositioningDialog, SomeFeaturesCantBeRepositionedNow) {
    // A row names a feature, the fact that forbids moving it, and the title and part of the
    // message expected. The fact is a pointer to member, so one loop can set a different flag for
    // each row.
    const struct {
        const char* feature;
        bool RPO_facts_s::*fact;
        const char *title, *line;
    } cases[] = {
        {"Sketch(2)", &RPO_facts_s::is_constrained_from_outside, "Edit Positioning", "constrained to other objects"},
        {"Sketch(2)", &RPO_facts_s::has_associated_origin, "Edit Positioning", "by its origin"},
        {"Sketch(2)", &RPO_facts_s::is_on_path, "Edit Positioning", "on a path"},
        {"Hole(4)", &RPO_facts_s::is_model_later, "Reposition Feature", "not in the same state"}};
    for (const auto& one : cases) {
        auto* feature = TAG_ask<FEATURE_RECORD>(find(one.feature));
        RPO_facts(feature).*one.fact = true;
        tag_t sketch = feature->GetType() == "Sketch" ? feature->tag() : NULL_TAG;
        const UI_script user{
            {one.title, {[&] { EXPECT_THAT(UI_show().back(), testing::HasSubstr(one.line)); }, "press OK"}}};
        int response = 0;
        // A sketch goes in by its tag through the sketch's own menu, other features through the
        // general one. Both have to tell the reason and answer with a cancel.
        if (sketch)
            edit_rpo_dim_menu(&sketch, &response);
        else
            edit_rpos_of_feature(NULL_TAG, feature, &response);
        EXPECT_EQ(response, RESPONSE_CANCEL);
        // The facts are cleared because the next row may use the same feature. Sketch(2) comes
        // three times, and a flag left on could bring up the message of an earlier row.
        RPO_facts(feature) = {};
    }
}

TEST_F(PositioningDialog, ARefusedSizeLeavesTheDialogAndBackTakesOnlyTheLastDimension) {
    // A diameter of 0 brings a message and then the Boss dialog again, not the end of the menu.
    // Later, Back in Parallel drops the pick that was begun, and Back in Positioning drops the
    // finished distance of 15. The last distance, 8 from side 1, is then the one dimension left.
    const UI_script user{{"Boss", {"pick Extrude(3) top at 40,10,12", "set Diameter 0", "press OK"}},
                         {"Boss", {"press OK"}},  // told why
                         {"Boss", {"set Diameter 6", "press OK"}},
                         {"Positioning", {"press Perpendicular"}},
                         {"Perpendicular", {"pick Extrude(3) side 4 / top"}},
                         {"Create Expression", {"set Formula 15", "press OK"}},
                         {"Positioning", {"press Parallel"}},
                         {"Parallel", {"press Back"}},
                         {"Positioning", {"press Back"}},
                         {"Positioning", {"press Perpendicular"}},
                         {"Perpendicular", {"pick Extrude(3) side 1 / top"}},
                         {"Create Expression", {"set Formula 8", "press OK"}},
                         {"Positioning", {"press OK"}}};
    UI_do("menu Boss");
    const Zelt::Vec3 at = centre("Boss(9) side");
    // With the distance from side 4 taken back, nothing holds x, and the boss stands at the 40 of
    // the pick again.
    EXPECT_NEAR(at.x, 40, 1e-6);
    EXPECT_NEAR(at.y, 8, 1e-6);
}

TEST_F(PositioningDialog, BackFromTheFirstDimensionLeadsToTheSizes) {
    // The menu moves the coordinate system while it runs, so its state is kept here to compare
    // with at the end.
    const WCS_s before = wcs;
    // While the boss is being positioned the origin lies on the face it stands on, at z = 12. Back
    // with no dimension made yet reopens the sizes, and the diameter goes from 6 to 8.
    const UI_script user{{"Boss", {"pick Extrude(3) top at 40,10,12", "set Diameter 6", "press OK"}},
                         {"Positioning", {[] { EXPECT_NEAR(wcs.origin.z, 12, 1e-6); }, "press Back"}},
                         {"Boss", {"set Diameter 8", "press OK"}},
                         {"Positioning", {"press OK"}}};
    UI_do("menu Boss");
    // Going back to the sizes must not leave a second boss behind: 8 features and the one boss
    // make 9. Its radius is 4, from the second diameter.
    EXPECT_EQ(FREC_ask_features_of_part(part).size(), 9u);
    EXPECT_NEAR(form(TAG_ask<RM_entity>(find("Boss(9) side"))->GetShape())->radius, 4, 1e-6);
    EXPECT_EQ(wcs.origin, before.origin);
    // The detour over Back is part of the same step, so one undo is still enough.
    UI_do("undo");
    EXPECT_EQ(FREC_ask_features_of_part(part).size(), 8u);
}

TEST_F(PositioningDialog, AnAngleRunsBetweenTheEndsThatWerePicked) {
    auto* sketch = TAG_ask<MODL_feature>(find("Sketch(2)"));
    auto *axis = TAG_ask<RM_entity>(RM_create_entity(part, *Zelt::line({0, 0, 0}, {10, 0, 0}))->tag()),
         *side = TAG_ask<RM_entity>(find("Sketch(2) side 1"));
    // Measures the angle between a line along x and a side of the sketch, with a point on each
    // that tells which end is meant. The sign depends on the sense of turning and is left out,
    // because 180 and -180 are the same here.
    const auto measure = [&](double at, double on_side) {
        const auto* dimension =
            RPO_dimension::Create(sketch, RPO_angular, RPO_refer(sketch, axis, RPO_whole, {at, 0, 0}),
                                  RPO_refer(sketch, side, RPO_whole, {on_side, 0, 0}));
        return std::abs(*dimension->Measure());
    };
    // Both far ends make two directions along +x, so 0. Taking the near end of the axis turns that
    // one round and gives 180, and taking both near ends turns both round and gives 0 again.
    EXPECT_NEAR(measure(10, 80), 0, 1e-6);
    EXPECT_NEAR(measure(0, 80), 180, 1e-6);
    EXPECT_NEAR(measure(0, 0), 0, 1e-6);
}

TEST_F(PositioningDialog, NothingIsCheckedForWhileNothingIsPositioned) {
    auto* rim = TAG_ask<RM_entity>(find("Extrude(3) top / Hole(4) wall"));
    auto* dimension = RPO_dimension::Create(TAG_ask<MODL_feature>(find("Hole(4)")), RPO_perpendicular,
                                            {TAG_ask<RM_entity>(find("Extrude(3) side 4 / top"))}, {rim, RPO_centre});
    // The check goes by the global feature record. The dimension itself is sound and belongs to
    // Hole(4), but with no record set both kinds of distance must come back with
    // RPO_not_on_feature.
    FREC_set_global_feature_record(nullptr);
    for (const RPO_parms_e parms : {PERP_DIST_PARMS, PARA_DIST_PARMS}) {
        tag_t objects[2];
        bool tool_flags[2];
        int error = 0;
        check_rpo_dim_entity(0, parms, dimension->tag(), objects, tool_flags, false, &error);
        EXPECT_EQ(error, RPO_not_on_feature);
    }
}

TEST_F(PositioningDialog, ABossUsesWhatItIsMeasuredFromAndNotItself) {
    put_boss();
    // Asks which features depend on an edge. The edge of side 4 must list the boss once. The
    // boss's own rim must list nobody, or the boss would depend on itself.
    const auto users = [&](const char* edge) { return CM_ask_dependent_frecs({TAG_ask<PART_member>(find(edge))}); };
    EXPECT_EQ(users("Extrude(3) side 4 / top"), std::vector{TAG_ask<FEATURE_RECORD>(find("Boss(9)"))});
    EXPECT_EQ(users("Extrude(3) top / Boss(9) side"), std::vector<FEATURE_RECORD*>());
}

TEST_F(PositioningDialog, BackFromAPickLeadsToTheOneBefore) {
    // Hole(5) has no dimensions yet, so Edit Positioning goes straight on to Positioning. Back
    // undoes one pick at a time: from the second object to the first, from the second object to
    // the arc position of the first, and from the arc position of the second to its pick.
    const UI_script user{{"Edit Positioning", {"set List Hole(5)", "press OK"}},
                         {"Positioning", {"press Parallel"}},
                         {"Parallel", {"pick Extrude(3) side 4 / top"}},
                         {"Parallel", {"press Back"}},
                         {"Parallel", {"pick Extrude(3) top / Hole(4) wall"}},  // another target
                         {"Set Arc Position", {"press Arc Center"}},
                         {"Parallel", {"press Back"}},
                         {"Set Arc Position", {"press Arc Center"}},
                         {"Parallel", {"pick Extrude(3) top / Hole(5) wall"}},
                         {"Set Arc Position", {"press Back"}},
                         {"Parallel", {"pick Extrude(3) top / Hole(5) wall"}},  // the target holds
                         {"Set Arc Position", {"press Arc Center"}},
                         {"Create Expression", {"set Formula 35", "press OK"}},
                         {"Positioning", {"press OK"}},
                         {"Edit Positioning", {"press OK"}}};
    UI_do("menu Edit Positioning");
    // The centre of Hole(4) is at x = 20 and stayed the target through the last Back, so a
    // distance of 35 gives 55.
    EXPECT_NEAR(centre("Hole(5) wall").x, 55, 1e-6);
    EXPECT_EQ(JAM_ask_journal().front(), "OrvaneOpen.Features.Feature.Reposition(\"Hole(5)\", true)");
}

TEST_F(PositioningDialog, CancelTakesEditsBackButNotWhatCameBeforeMoreDimensions) {
    put_boss();
    const auto* boss = FREC_ask_features_of_part(part).back();
    {
        // One script serves two runs of the menu, the deletion and the edit. In the second run
        // Edit Dimension Value opens the expression without a pick, since p0 is the one dimension
        // left.
        const UI_script user{{"Edit Positioning", {"set List Boss(9)", "press OK"}},
                             {"Edit Positioning", {"press Delete Dimension"}},
                             {"Remove Positioning", {"pick Perpendicular p1", "press OK"}},
                             {"Edit Positioning", {"set List Boss(9)", "press OK"}},
                             {"Edit Positioning", {"press Edit Dimension Value"}},
                             {"Edit Expression", {"set Formula 30", "press OK"}},
                             {"Edit Positioning", {"press Cancel"}}};
        UI_do("menu Edit Positioning");
        UI_do("menu Edit Positioning");
        EXPECT_EQ(MT_ask_status_area(), "The changes to the positioning dimensions were taken back");
    }
    // Cancel brings x back from 30 to 15. The latest visible mark is then that of the first run,
    // so the cancelled run has left none of its own.
    EXPECT_NEAR(centre("Boss(9) side").x, 15, 1e-6);
    EXPECT_EQ(UNDO_QD_ask_mark_name(UNDO_QD_ask_latest_mark(UNDO_visible)), "Edit Positioning");  // the deletion
    {
        // Here the boss's rim has to be picked too, unlike when the boss is created. The distance
        // of 25 is finished before Cancel is pressed in the next pick, so it stays: two
        // dimensions, and y = 25.
        const UI_script user{{"Edit Positioning", {"set List Boss(9)", "press OK"}},
                             {"Edit Positioning", {"press Add Dimension"}},
                             {"Positioning", {"press Perpendicular"}},
                             {"Perpendicular", {"pick Extrude(3) side 1 / top"}},
                             {"Perpendicular", {"pick Extrude(3) top / Boss(9) side"}},
                             {"Set Arc Position", {"press OK"}},
                             {"Create Expression", {"set Formula 25", "press OK"}},
                             {"Positioning", {"press Parallel"}},
                             {"Parallel", {"press Cancel"}}};
        UI_do("menu Edit Positioning");
    }
    EXPECT_EQ(RPO_ask_dimensions(boss).size(), 2u);
    EXPECT_NEAR(centre("Boss(9) side").y, 25, 1e-6);
    {
        // Add Dimension closes the edits made before it. The Cancel that follows can't take back
        // the change of p0 to 20.
        const UI_script user{{"Edit Positioning", {"set List Boss(9)", "press OK"}},
                             {"Edit Positioning", {"press Edit Dimension Value"}},
                             {"Edit Positioning", {"pick Perpendicular p0"}},
                             {"Edit Expression", {"set Formula 20", "press OK"}},
                             {"Edit Positioning", {"press OK"}},
                             {"Edit Positioning", {"press Add Dimension"}},
                             {"Positioning", {"press Cancel"}}};
        UI_do("menu Edit Positioning");
    }
    EXPECT_NEAR(centre("Boss(9) side").x, 20, 1e-6);
}

TEST_F(PositioningDialog, WhatBelongsToNoFeatureIsNoTarget) {
    RM_create_entity(part, *Zelt::point({20, 20, 12}));  // it might follow the hole
    ASSERT_EQ(UPDATE_do_update(), 0);
    const std::string point = RM_ask_entities_of_part(part).back()->GetUserObjectName();
    // The refusal comes after both objects are picked. It is a message that also bears the title
    // Positioning, so the first of the two entries closes the message and the second one the menu.
    const UI_script user{
        {"Edit Positioning", {"set List Hole(4)", "press OK"}},
        {"Positioning", {"press Parallel"}},
        {"Parallel", {[&] { UI_do("pick " + point); }}},
        {"Parallel", {"pick Extrude(3) top / Hole(4) wall"}},
        {"Set Arc Position", {"press OK"}},
        {"Positioning", {[] { EXPECT_THAT(UI_show().back(), testing::HasSubstr("no feature")); }, "press OK"}},
        {"Positioning", {"press OK"}}};
    UI_do("menu Edit Positioning");
}

TEST_F(PositioningDialog, AnArcThatStandsForAThreadIsNoTarget) {
    // The flag is set on an edge that other tests use as a target, so the refusal can come from
    // nothing but the flag.
    IP_facts(find("Extrude(3) side 4 / top")).thread_curve = true;
    const UI_script user{
        {"Edit Positioning", {"set List Hole(4)", "press OK"}},
        {"Positioning", {"press Perpendicular"}},
        {"Perpendicular", {"pick Extrude(3) side 4 / top"}},
        {"Perpendicular", {[] { EXPECT_THAT(UI_show().back(), testing::HasSubstr("not allowed")); }, "press OK"}},
        {"Positioning", {"press Cancel"}}};
    UI_do("menu Edit Positioning");
}

TEST_F(PositioningDialog, WhereARimIsCutCantBeMeant) {
    // The new hole enters side 4 at the height of the top face and crosses Hole(4). That cuts the
    // top rim of Hole(4) into pieces, hence the (1) in the name picked below, while the rim at the
    // bottom stays whole.
    ASSERT_TRUE(MODL_create_hole({TAG_ask<RM_entity>(find("Extrude(3) side 4")), {0, 20, 12}, "2", "40"}));
    ASSERT_EQ(UPDATE_do_update(), 0);
    const UI_script user{
        {"Edit Positioning", {"set List Hole(5)", "press OK"}},
        {"Positioning", {"press Parallel"}},
        {"Parallel", {"pick Extrude(3) top / Hole(4) wall (1)"}},
        {"Set Arc Position", {"press End Point"}},
        {"Parallel", {says("Here the whole rim counts, not where it is cut"), "pick Extrude(3) bottom / Hole(4) wall"}},
        {"Set Arc Position", {"press End Point"}},
        {"Parallel", {"press Cancel"}}};
    UI_do("menu Edit Positioning");
}

TEST_F(PositioningDialog, AGivenSketchIsLeftByOkOrCancelAlone) {
    tag_t sketch = find("Sketch(2)");
    // The sketch gets a driven dimension so that the menu has something to edit.
    auto* dimension =
        RPO_dimension::Create(TAG_ask<MODL_feature>(sketch), RPO_horizontal, {RM_create_entity(part, *Zelt::point({}))},
                              {TAG_ask<RM_entity>(find("Sketch(2) side 1"))});
    dimension->Drive(EXP_create(part, "off", "3"));
    // The sketch was given by the caller, so there is no list to go back to: Back shows the same
    // dialog again, and OK then ends it.
    const UI_script user{{"Reposition Sketch", {"press Back"}}, {"Reposition Sketch", {"press OK"}}};
    int response = 0;
    edit_rpo_dim_menu(&sketch, &response);
    EXPECT_EQ(response, RESPONSE_OK);
}

TEST_F(PositioningDialog, APatternStandsWhereItsMasterDoes) {
    FEATURE_RECORD* pattern = FREC_create(part, "LINEAR_ISET", "Pattern");
    pattern->AddParent(TAG_ask<FEATURE_RECORD>(find("Hole(4)")));
    bool changed = true;
    int response = 0;
    const UI_script user{{"Positioning", {"press OK"}}};
    // The pattern goes in by address because the menu replaces it with its master, Hole(4).
    // Nothing is added before OK, so changed has to turn from true to false.
    add_rpo_dim_menu(false, NULL_TAG, &pattern, &changed, &response);
    EXPECT_EQ(pattern->GetUserObjectName(), "Hole(4)");
    EXPECT_EQ(response, RESPONSE_OK);
    EXPECT_FALSE(changed);
}

TEST_F(PositioningDialog, OtherLibrariesGetTheSpotsThatAreMeant) {
    // Stands for the feature being positioned, so the second pick has to be on Hole(4) and the
    // first on something else.
    FREC_set_global_feature_record(TAG_ask<FEATURE_RECORD>(find("Hole(4)")));
    const UI_script user{{"Parallel", {"pick Extrude(3) top / Hole(5) wall"}},
                         {"Set Arc Position", {"press Tangent Point"}},
                         {"Parallel", {"pick Extrude(3) top / Hole(4) wall"}},
                         {"Set Arc Position", {"press Arc Center"}}};
    ANN_ASSOC_object_s target{}, tool{};
    RPO_select_objects(RPO_create_distance, RPO_kind_parallel, false, &target, &tool);
    EXPECT_EQ(target.type, 10);
    // Which tangent point is meant depends on the second object, picked later. Hole(4) is at x =
    // 20, so of the two sides of Hole(5) the one at x = 50 is taken.
    EXPECT_NEAR(target.point[0], 50, 1e-6);  // the side that is nearer to the other hole
    EXPECT_NEAR(target.point[1], 20, 1e-6);
    EXPECT_EQ(tool.type, 8);
    EXPECT_EQ(tool.end, -101);
}

TEST_F(PositioningDialog, WhatCantBeMovedEndsTheMenuWithItsErrorEachTime) {
    auto* hole = TAG_ask<MODL_feature>(find("Hole(4)"));
    auto* rim = TAG_ask<RM_entity>(find("Extrude(3) top / Hole(4) wall"));
    // Spelling out the first pair gives the list its element type, so the second can be written in
    // plain braces. Both distances run along x, from opposite sides of the plate, and 15 from one
    // and 20 from the other can't hold together.
    for (const auto& [edge, distance] : {std::pair("Extrude(3) side 4 / top", "15"), {"Extrude(3) side 2 / top", "20"}})
        RPO_dimension::Create(hole, RPO_perpendicular, {TAG_ask<RM_entity>(find(edge))}, {rim, RPO_centre})
            ->Drive(EXP_create(part, std::string("to_") + distance, distance));
    FREC_set_global_feature_record(hole);
    double matrix[] = {2, 0, 0, 0, 2, 0, 0, 0, 2}, origin[3] = {};
    // The second round shows that the first error leaves nothing behind that would let the same
    // call succeed. The hole must stay at x = 20 both times, halfway to neither distance.
    for (int round = 0; round < 2; ++round) {
        const int creating = 1;
        int response = 0, error = 0;
        create_rpo_dim_menu(&creating, matrix, origin, &response, &error);
        EXPECT_NE(error, 0) << round;
        EXPECT_NEAR(centre("Hole(4) wall").x, 20, 1e-6);
    }
    // The matrix went in with 2 on its diagonal and must come out with axes of length 1.
    EXPECT_THAT(matrix, testing::ElementsAre(1, 0, 0, 0, 1, 0, 0, 0, 1));
}

TEST_F(PositioningDialog, AGrooveIsMeasuredAlongItsAxisByAnEdge) {
    put_boss();
    const auto refuses = [](const char* reason) {
        return [reason] { EXPECT_THAT(UI_show().back(), testing::HasSubstr(reason)); };
    };
    // A groove is placed by two picks, first the target and then an edge of the groove. The first
    // try fails on its second pick, a face of the groove, and the second try on its target, the
    // cylindrical wall of Hole(4). After either message the picks start again with the target.
    const UI_script user{{"Groove", {"pick Boss(9) side", "set Width 2", "set Depth 1", "press OK"}},
                         {"Position Groove", {"pick Extrude(3) top / Boss(9) side"}},
                         {"Position Groove", {"press Identify Solid Face"}},
                         {"Identify Solid Face", {"pick Groove(10) wall"}},
                         {"Positioning", {refuses("not by a face"), "press OK"}},
                         {"Position Groove", {"press Identify Solid Face"}},
                         {"Identify Solid Face", {"pick Hole(4) wall"}},
                         {"Position Groove", {"pick Boss(9) side / Groove(10) bottom"}},
                         {"Positioning", {refuses("from a cylinder"), "press OK"}},
                         {"Position Groove", {"press Cancel"}}};
    UI_do("menu Groove");
}

TEST_F(PositioningDialog, WhatDoesntFitIsToldAndCancelLeavesNothing) {
    // The rim of a hole can't be selected for a perpendicular distance at all, so the pick itself
    // throws. The datum plane can be picked and is turned down afterwards by a message.
    const auto is_refused = [] { EXPECT_THROW(UI_do("pick Extrude(3) top / Hole(4) wall"), UI_refused); };
    const UI_script user{{"Boss", {"pick Extrude(3) top at 40,10,12", "press OK"}},
                         {"Positioning", {"press Perpendicular"}},
                         {"Perpendicular", {is_refused, "pick Datum Plane(1)"}},
                         {"Positioning", {"press OK"}},
                         {"Positioning", {"press Perpendicular"}},
                         {"Perpendicular", {"pick Extrude(3) side 4 / top"}},
                         {"Create Expression", {"press OK"}},
                         {"Positioning", {"press Cancel"}}};
    UI_do("menu Boss");
    // Cancel while creating takes the boss away along with the dimension already finished, so the
    // count is 8 without an undo.
    EXPECT_EQ(FREC_ask_features_of_part(part).size(), 8u);
    EXPECT_EQ(MT_ask_status_area(), "");  // it isn't only its dimension that has gone
}

}  // namespace
