// The command that is made of blocks.
#include <numbers>

#include "application/console/object_names.h"
#include "clipkit/clipboard.h"
#include "corebase/cfi.h"
#include "featureops/hole.h"
#include "featureops/missed.h"
#include "modelstore/part_file.h"
#include "modelstore/part_names.h"
#include "numerix/to_zelt.h"
#include "occtree/occ.h"
#include "scriptrec/hole.h"
#include "tests/blocks/blocks.h"
#include "tests/window/window.h"
#include "undoledger/undo.h"
#include "viewkit/dss_prim.h"
#include "widgetry/selection/pscm.h"

using namespace QDS;

namespace {

struct HoleCommand : Bracket {
    HoleCommand() {
        DLOG_register_ui_component();
        BLK_register_components();
    }
    static void drill(std::vector<UI_script::Step> steps) {
        UI_script user{{"Hole", steps}};
        UI_do("menu Hole");
    }
    static Zelt::Mass mass(tag_t object) { return *Zelt::mass(TAG_ask<RM_entity>(object)->GetShape()); }
    double volume() const { return mass(ES_solid_ask_body(top)).amount; }
    Zelt::Vec3 middle_of_wall() const { return mass(find("Hole(9) wall")).axes.origin; }
    const double before = volume();
};

TEST_F(HoleCommand, DrillsWhereTheFaceWasPickedFollowsItAndIsUndone) {
    drill({"pick Extrude(3) bottom", "press Face", "pick Extrude(3) side 2 at 80,20,4", "set Diameter height / 3",
           "set Depth 7", "press OK"});
    EXPECT_NEAR(before - volume(), std::numbers::pi * 2 * 2 * 7, 1e-6);
    EXPECT_THAT(Math::to_point(middle_of_wall()), IsAt(76.5, 20, 4));
    EXPECT_EQ(UNDO_undo_latest(), "Hole");
    EXPECT_NEAR(volume(), before, 1e-6);

    drill({"pick Extrude(3) side 2 at 80,20,4", "press OK"});
    EXPECT_EQ(set("width", "100"), 0);
    EXPECT_THAT(Math::to_point(middle_of_wall()), IsAt(95, 20, 4));
}

TEST_F(HoleCommand, ScriptsNeedNotAskForTheReason) {
    const auto create = [&](const char* diameter) {
        return OrvaneOpen::Hole.Create(top, {40, 8, 12}, diameter, nullptr, nullptr, nullptr);
    };
    EXPECT_NE(create("5 +"), 0);
    EXPECT_EQ(volume(), before);
    EXPECT_EQ(create("5"), 0);
    EXPECT_NEAR(before - volume(), std::numbers::pi * 2.5 * 2.5 * 12, 1e-6);
}

TEST_F(HoleCommand, GoesThroughTheBodyAtTheClickedCentre) {
    const auto tells = [] { EXPECT_THAT(MT_ask_status_area(), HasSubstr("is at (40, 8, 12)")) << "on the face"; };
    drill({"pick Extrude(3) top", "click 40,8,30", tells, "set Limit Through Body", "press OK"});
    EXPECT_NEAR(before - volume(), std::numbers::pi * 2.5 * 2.5 * 12, 1e-6);
    EXPECT_EQ(set("height", "16"), 0);
    EXPECT_THAT(Math::to_point(middle_of_wall()), IsAt(40, 8, 8));
}

TEST_F(HoleCommand, TakesThePointThatAPickedEdgeStandsFor) {
    const auto complains = [] { EXPECT_THAT(MT_ask_status_area(), HasSubstr("the centre stays")); };
    const auto tells = [] { EXPECT_THAT(MT_ask_status_area(), HasSubstr("is at (20, 20, 12)")); };
    drill({"pick Extrude(3) top at 40,8,12", "set Method Arc/Ellipse/Sphere Center", "pick Extrude(3) side 1 / top",
           complains, "pick 20,24,12", tells, "set Diameter 10", "press OK"});
    EXPECT_THAT(Math::to_point(middle_of_wall()), IsAt(20, 20, 7));
}

TEST_F(HoleCommand, IsCentredOnAnOpenArc) {
    drill({"pick Extrude(3) top at 40,2,12", "press OK"});  // runs over the edge
    const auto tells = [] { EXPECT_THAT(MT_ask_status_area(), HasSubstr("is at (40, 2, 12)")); };
    drill({"pick Extrude(3) top", "set Method Arc/Ellipse/Sphere Center", "pick Extrude(3) top / Hole(9) wall", tells,
           "press Cancel"});
}

TEST_F(HoleCommand, BeginsInTheFaceThatWasPickedBefore) {
    PSCM_tag_selected(find("Hole(4) wall"));  // isn't flat, and stays picked
    drill({"press Cancel"});
    EXPECT_THAT(SEL_PSCM_ask_tags_in_persistent_list(), ElementsAre(find("Hole(4) wall")));
    PSCM_tag_selected(find("Extrude(3) top"));
    drill({"click 40,8,12", "press OK"});
    EXPECT_NEAR(before - volume(), std::numbers::pi * 2.5 * 2.5 * 10, 1e-6);
    EXPECT_THAT(SEL_PSCM_ask_tags_in_persistent_list(), IsEmpty());
}

TEST_F(HoleCommand, ThePreviewFollowsTheDialogAndGoesWithIt) {
    static constexpr std::size_t axes = 4;  // from the corner, with their names
    const auto rim_at = [](double x) {
        return [x] {
            ASSERT_EQ(DSS_ask_picture().size(), axes + 1);
            EXPECT_THAT(DSS_ask_picture().back().points[0], IsAt(x, 8, 12));
        };
    };
    const auto axes_alone = [] {
        ASSERT_EQ(DSS_ask_picture().size(), axes);
        EXPECT_THAT(DSS_ask_picture()[0].points[0], IsAt(0, 0, 12));
    };
    drill({"pick Extrude(3) top at 40,8,12", rim_at(42.5), "set Diameter 8", rim_at(44), "press Preview", axes_alone,
           "press Preview", rim_at(44), "press Cancel"});
    EXPECT_THAT(DSS_ask_picture(), IsEmpty());
    EXPECT_EQ(volume(), before);
}

TEST_F(HoleCommand, ARefusedHoleLeavesNothingBehind) {
    const auto says = [](const char* text) { return [=] { EXPECT_THAT(UI_show().back(), HasSubstr(text)); }; };
    const std::size_t expressions = EXP_ask_sorted_exps(part).size();
    drill({"press OK", says("Pick the face"), "press OK", "pick Extrude(3) top at 40,8,12", "set Diameter 0",
           "press OK", says("diameter has to be above 0"), "press OK", "set Diameter 2", "press OK"});
    EXPECT_EQ(EXP_ask_sorted_exps(part).size(), expressions + 4);
    EXPECT_NEAR(before - volume(), std::numbers::pi * 10, 1e-6);
}

TEST_F(HoleCommand, TheCentreMeetsTheFaceOrWidensAnOpeningInIt) {
    const auto beside = [] { EXPECT_THAT(UI_show().back(), HasSubstr("beside the face")); };
    drill({"pick Extrude(3) top", "click 40,-1,12", "press OK", beside, "press OK", "click 40,8,12", "press OK"});
    drill({"pick Extrude(3) top", "click 40,8,12", "set Diameter 4", "press OK", beside, "press OK", "set Diameter 8",
           "set Depth 2", "press OK"});
    EXPECT_NEAR(before - volume(), std::numbers::pi * (2.5 * 2.5 * 8 + 4 * 4 * 2), 1e-6);
}

TEST_F(HoleCommand, OneThatComesToMissItsBodyIsReportedOnceAndNotOnTheClipboard) {
    std::vector<tag_t> missed;
    const Connection heard = MODL_when_missed().connect([&](tag_t feature) { missed.push_back(feature); });
    EXPECT_EQ(set("hole_distance", "500"), 0);
    EXPECT_THAT(missed, ElementsAre(find("Hole(4)")));
    EXPECT_EQ(CLIP_export({.part = part, .objects = {ES_solid_ask_body(top)}}), 0);
    EXPECT_EQ(set("pocket_depth", "5"), 0);
    EXPECT_EQ(set("hole_distance", "30"), 0);
    EXPECT_EQ(missed.size(), 1u);
}

TEST_F(HoleCommand, OneThatNewlyCutsItsBodyApartIsReported) {
    std::vector<tag_t> cutting;
    const Connection heard = MODL_when_cut_apart().connect([&](tag_t feature) { cutting.push_back(feature); });
    EXPECT_TRUE(MODL_create_hole({TAG_ask<RM_entity>(top), {48, 6, 12}, "2", "5"}));
    EXPECT_TRUE(MODL_create_hole({TAG_ask<RM_entity>(top), {48, 9, 12}, "10", "5", true}));  // closes that hole
    EXPECT_EQ(set("hole_diameter", "38"), 0);
    EXPECT_THAT(cutting, IsEmpty());
    EXPECT_EQ(set("hole_diameter", "42"), 0);
    EXPECT_THAT(cutting, ElementsAre(find("Hole(4)")));
    EXPECT_EQ(set("hole_diameter", "43"), 0);
    EXPECT_EQ(set("height", "14"), 0);
    EXPECT_EQ(cutting.size(), 1u);
    EXPECT_EQ(set("hole_diameter", "38"), 0);
    EXPECT_EQ(set("hole_diameter", "40"), 0);  // as wide as the plate: the pieces still touch
    EXPECT_EQ(cutting.size(), 2u);
}

TEST_F(HoleCommand, OneThatCutsItsBodyApartIsReportedAlsoWhereThatWasNarrowedOrItsFloorIsFlush) {
    std::vector<tag_t> cutting;
    const Connection heard = MODL_when_cut_apart().connect([&](tag_t feature) { cutting.push_back(feature); });
    const auto put = [&](const char* face, Math::Point3 at, const char* diameter, const char* depth, bool is_boss) {
        const auto* entity = TAG_ask<RM_entity>(find(face));
        EXPECT_TRUE(MODL_create_hole({entity, {at.x, at.y, at.z}, diameter, depth, is_boss}));
        EXPECT_EQ(UPDATE_do_update(), 0);
    };
    EXPECT_EQ(set("depth", "50"), 0);
    put("Extrude(3) top", {48, 20, 12}, "41", "12", false);
    EXPECT_THAT(cutting, IsEmpty());
    EXPECT_EQ(set("depth", "40"), 0);
    EXPECT_THAT(cutting, ElementsAre(find("Hole(9)")));

    put("Extrude(3) top at side 4", {10, 20, 12}, "4", "10", true);
    put("Boss(10) top", {10, 20, 22}, "12", "5", true);
    put("Boss(11) top", {10, 20, 27}, "6", "15", false);  // takes all of the lower boss
    EXPECT_THAT(cutting, ElementsAre(find("Hole(9)"), find("Hole(12)")));
}

TEST_F(HoleCommand, BossesThatComeToStandBesideTheirBodyAreReportedAlsoWhereTheyMeet) {
    std::vector<tag_t> missed;
    const Connection heard = MODL_when_missed().connect([&](tag_t feature) { missed.push_back(feature); });
    for (const double x : {50, 70, 73})
        EXPECT_TRUE(MODL_create_hole({TAG_ask<RM_entity>(top), {x, 6, 12}, "4", "5", true}));
    EXPECT_EQ(UPDATE_do_update(), 0);
    EXPECT_THAT(missed, IsEmpty());
    EXPECT_EQ(set("width", "60"), 0);
    EXPECT_THAT(missed, ElementsAre(find("Boss(10)"), find("Boss(11)")));
}

TEST_F(HoleCommand, TheMethodDecidesWhichClicksCount) {
    drill({"set Method Cursor Location", "press OK", "press OK", "pick Extrude(3) top at 40,8,12", "press OK"});
    drill({"pick Extrude(3) top at 40,30,12", "set Method Arc/Ellipse/Sphere Center",
           "click centre of Extrude(3) top / Hole(9) wall", "click 40,32,12",
           "click quadrant of Extrude(3) top / Hole(9) wall near 45,8,12", "set Diameter 8", "set Depth 2",
           "press OK"});
    EXPECT_THAT(Math::to_point(mass(find("Hole(10) wall")).axes.origin), IsAt(40, 8, 11));
}

TEST_F(HoleCommand, IsJournalledAndStillFollowsItsFaceAfterSavingAndOpening) {
    drill({"pick Extrude(3) side 2 at 80,20,4", "set Depth height / 2", "press OK"});
    EXPECT_THAT(JAM_ask_journal(), testing::Contains(testing::AllOf(HasSubstr("Hole.Create("),
                                                                    HasSubstr(R"((80, 20, 4), "5", "height / 2")"))));
    const std::string file = CFI_ask_temporary_directory() + "/drilled.prt";
    ASSERT_EQ(PART_save_as(part, file), 0);
    PART_close(part);
    tag_t opened = NULL_TAG;
    KQ_PART_load_status_s status;
    ASSERT_EQ(BASE_open_part(file, &opened, &status), 0);
    const auto wall = [] { return Math::to_point(mass(find_objects(UI_words("Hole(9) wall")).at(0)).axes.origin); };
    EXPECT_THAT(wall(), IsAt(77, 20, 4));
    EXPECT_TRUE(EXP_edit(EXP_generic_ask_exp_of_var(opened, "width"), "100"));
    EXPECT_EQ(UPDATE_do_update(), 0);
    EXPECT_THAT(wall(), IsAt(97, 20, 4));
}

TEST_F(HoleCommand, InAnAssemblyItDrillsTheWorkPartInItsOwnSpaceAndUnit) {
    PART_close(part);
    CONTEXT_set_root_part(create_sample_assembly());
    CONTEXT_set_work_part(PART_ask_part_of_filename_tol("spacer"));
    drill({"pick STACK 2/SPACER 2: Cylinder(1) top at 46.35,20,37.4", "set Diameter 0.1", "set Depth 0.2", "press OK"});
    const auto* wall = PART_ask_shown<RM_entity>(find_objects(UI_words("STACK 2/SPACER 2: Hole(3) wall")).at(0));
    const Zelt::Mass found = mass(wall->tag());
    EXPECT_NEAR(found.amount, std::numbers::pi * 0.1 * 0.2, 1e-6);
    EXPECT_NEAR(std::hypot(found.axes.origin.x, found.axes.origin.y), 0.25, 1e-6);
    EXPECT_NEAR(found.axes.origin.z, 0.4, 1e-6);
}

TEST_F(HoleCommand, StaysWhereARimOfAnotherComponentOfTheSamePartIs) {
    const tag_t pair = PART_create("pair", "", PART_metric);
    for (const double x : {0, 20}) ASSERT_EQ(OCC_add_instance(pair, part, {{x, 0, 0}}), 0);
    CONTEXT_set_root_part(pair);
    CONTEXT_set_work_part(part);
    const auto tells = [] {
        EXPECT_THAT(MT_ask_status_area(), HasSubstr("stays there when BRACKET 2 moves or changes"));
    };
    drill({"pick BRACKET: Extrude(3) top at 70,5,12", "set Method Arc/Ellipse/Sphere Center",
           "pick BRACKET 2: Extrude(3) top / Hole(4) wall", tells, "set Depth 2", "press OK"});
    EXPECT_THAT(Math::to_point(middle_of_wall()), IsAt(40, 20, 11));
}

}  // namespace
