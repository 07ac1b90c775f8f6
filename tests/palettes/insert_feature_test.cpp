// Features of a library do to the body that they are dropped on what they did to their own.
#include "application/palettes/insert_feature.h"

#include <cmath>
#include <numbers>

#include "application/start.h"
#include "corebase/cfi.h"
#include "featureops/datum.h"
#include "featureops/hole.h"
#include "featureops/position.h"
#include "groupwork/copied.h"
#include "modelstore/context.h"
#include "modelstore/part_file.h"
#include "modelstore/unit.h"
#include "tests/support/model.h"
#include "undoledger/undo.h"
#include "zelt/geometry.h"

using namespace QDS;
using testing::DoubleNear;
using testing::ElementsAre;

namespace {

class InsertFeature : public Model {
protected:
    const std::string file = CFI_ask_temporary_directory() + "/feature.prt";
    const Session session;
    const tag_t bracket = CONTEXT_ask_work_part();

    void keep(PART_units_t units, const std::function<void()>& build) {
        part = PART_create("feature", "", units);
        make("Block", {}, {{"width", 4}, {"depth", 4}, {"height", 1}});
        ASSERT_EQ(UPDATE_do_update(), 0);
        build();
        ASSERT_EQ(UPDATE_do_update(), 0);
        CFI_delete_file(file);
        ASSERT_EQ(PART_save_as(part, file), 0);
        PART_close(part);
        part = bracket;
    }
    EXP_generic* add_length(const std::string& name, const std::string& formula) {
        const Part::Unit::TypeRef unit = Part::Unit::GetBaseType(part, MEASURE_LENGTH);
        return EXP_create(part, name, formula, EXP_generic::Number, unit);
    }
    void hold(const std::string& boss, RPO_method_e method, const RPO_reference_s& target, const std::string& name,
              const std::string& formula) {
        const RPO_reference_s rim{find(boss + " side / top"), RPO_centre};
        RPO_dimension::Create(static_cast<MODL_feature*>(rim.piece->GetFeature()), method, target, rim)
            ->Drive(add_length(name, formula));
    }
    void keep_two_holes(PART_units_t units) {  // of which the second counts from the first
        keep(units, [&] {
            for (const double x : {1.0, 2.0})
                ASSERT_TRUE(MODL_create_hole({find("Block top"), {x, 1, 1}, "0.1", "0.1"}));
            add_length("apart", "1");
            ASSERT_EQ(UPDATE_do_update(), 0);  // a formula is written for a hole that is there
            const std::vector<FEATURE_RECORD*> holes = FREC_ask_features_of_part(part);
            for (const auto& [role, formula] : {std::pair("x", "hole2_x + apart"), {"y", "hole2_y"}})
                ASSERT_TRUE(EXP_edit(static_cast<MODL_feature*>(holes.back())->GetExpression(role), formula));
        });
    }
    int drop_on(const char* face, Math::Point3 at) {
        return insert_feature(file, {find(face)->tag(), at}, "Insert Feature");
    }
    std::vector<double> ask_volumes() const {
        std::vector<double> all;
        for (const auto& [name, volume] : volumes()) all.push_back(volume);
        return all;
    }
};

double cylinder(double diameter, double height) { return std::numbers::pi / 4 * diameter * diameter * height; }

TEST_F(InsertFeature, CutsAndJoinsTheBodyBelowIt) {
    for (const auto& [units, inch] : {std::pair{PART_metric, 1.0}, {PART_english, 25.4}}) {
        keep(units, [&] {
            ASSERT_TRUE(MODL_create_hole({find("Block top"), {1, 1, 1}, "0.5", "0.2", true}));
            ASSERT_EQ(UPDATE_do_update(), 0);
            ASSERT_TRUE(MODL_create_hole({find("Boss(2) top"), {1, 1, 1.2}, "0.2", "0.1"}));
            const auto made = MODL_create_hole({find("Block top"), {1.5, 1, 1}, "0.1", "0.1"});
            ASSERT_TRUE(made);
            ASSERT_TRUE(EXP_edit((*made)->GetExpression("x"), "1.3 + 2 * hole4_diameter"));
        });
        const double before = ask_volumes().at(0), added = cylinder(0.5, 0.2) - cylinder(0.2, 0.1) - cylinder(0.1, 0.1);
        ASSERT_EQ(drop_on("Extrude(3) top", {40, 8, 12}), 0);
        EXPECT_THAT(ask_volumes(), ElementsAre(DoubleNear(before + inch * inch * inch * added, 0.002)));
        const auto wall = *Zelt::box(find("Boss(9) side")->GetShape());
        EXPECT_NEAR((wall.a.x + wall.b.x) / 2, 40, 1e-6);
        EXPECT_NEAR(wall.a.z, 12, 1e-6);
        for (const auto& [face, x] : {std::pair("Boss(9) side", 40), {"Hole(10) wall", 0}})  // as for new ones
            EXPECT_NEAR(*static_cast<MODL_feature*>(find(face)->GetFeature())->GetParameter("x"), x, 1e-6);
        const auto beside = *Zelt::box(find("Hole(11) wall")->GetShape());
        EXPECT_NEAR((beside.a.x + beside.b.x) / 2, 40 + 0.5 * inch, 1e-6);
        EXPECT_EQ(UNDO_undo_latest(), "Insert Feature");
        EXPECT_THAT(ask_volumes(), ElementsAre(before));
    }
}

// Dimensions from its former block don't come along.
TEST_F(InsertFeature, KeepsThePlaceThatDimensionsGaveIt) {
    std::vector<std::string> fixed;
    const Connection listener = ASSY_when_fixed().connect([&](const auto& names) { fixed = names; });
    keep(PART_metric, [&] {
        for (const double x : {3.0, 3.5})
            ASSERT_TRUE(MODL_create_hole({find("Block top"), {x, 1, 1}, "0.2", "0.2", true}));
        ASSERT_EQ(UPDATE_do_update(), 0);
        hold("Boss(2)", RPO_perpendicular, {find("Block side 2 / top")}, "to_side", "1");
        hold("Boss(3)", RPO_horizontal, {find("Boss(2) side / top"), RPO_centre}, "to_boss", "0.5");
    });
    ASSERT_EQ(drop_on("Extrude(3) top", {20, 8, 12}), 0);
    EXPECT_THAT(fixed, ElementsAre("Boss(9)"));
    ASSERT_TRUE(EXP_edit(EXP_generic_ask_exp_of_var(part, "to_boss"), "0.75"));
    ASSERT_EQ(UPDATE_do_update(), 0);
    for (const auto& [side, x] : {std::pair("Boss(9) side", 20.), {"Boss(10) side", 20.75}}) {
        const auto box = *Zelt::box(find(side)->GetShape());
        EXPECT_NEAR((box.a.x + box.b.x) / 2, x, 1e-6);
    }
}

// A formula stays as it is, and counts from where that is true; a number says where its hole stands on the new block.
TEST_F(InsertFeature, BringsItsFormulasAsTheyAre) {
    keep(PART_metric, [&] {
        EXP_create(part, "pitch", "1.5");
        ASSERT_TRUE(MODL_create_hole({find("Block top"), {1, 1, 1}, "0.2", {}}));
        const auto second = MODL_create_hole({find("Block top"), {2.5, 1, 1}, "0.2", {}});
        ASSERT_TRUE(second);
        ASSERT_TRUE(EXP_edit((*second)->GetExpression("x"), "pitch + 1"));
        ASSERT_EQ(UPDATE_do_update(), 0);
    });
    ASSERT_EQ(drop_on("Extrude(3) top", {20, 8, 12}), 0);
    const std::vector<FEATURE_RECORD*> features = FREC_ask_features_of_part(part);
    const auto* first = static_cast<MODL_feature*>(features.at(features.size() - 2));
    auto* second = static_cast<MODL_feature*>(features.back());
    const double corner =
        MODL_ask_own_start(static_cast<MODL_feature*>(find("Extrude(3) top")->GetFeature()))->origin.x;
    EXPECT_NEAR(*first->GetParameter("x"), 20 - corner, 1e-6);
    EXPECT_EQ(second->GetExpression("x")->GetFormula(), "pitch + 1");
    for (const char* pitch : {"1.5", "4"}) {
        ASSERT_TRUE(EXP_edit(EXP_generic_ask_exp_of_var(part, "pitch"), pitch));
        ASSERT_EQ(UPDATE_do_update(), 0);
        EXPECT_NEAR(MODL_ask_own_start(second)->origin.x, 20 + std::stod(pitch), 1e-6);
    }
}

TEST_F(InsertFeature, SaysWhereItStandsOnWhatIsSuppressed) {
    keep(PART_metric, [&] {
        ASSERT_TRUE(MODL_create_hole({find("Block top"), {2, 2, 1}, "1", "0.5", true}));
        ASSERT_EQ(UPDATE_do_update(), 0);
        ASSERT_TRUE(MODL_create_hole({find("Boss(2) top"), {2, 2, 1.5}, "0.5", "0.5", true}));
        ASSERT_EQ(UPDATE_do_update(), 0);
        static_cast<MODL_feature*>(find("Boss(2) top")->GetFeature())->SetSuppressed(true);
    });
    ASSERT_EQ(drop_on("Extrude(3) top", {20, 8, 12}), 0);
    const std::vector<FEATURE_RECORD*> features = FREC_ask_features_of_part(part);
    const auto* upper = static_cast<MODL_feature*>(features.back());
    EXPECT_TRUE(upper->IsSuppressed(SUP_by_dependency));
    EXPECT_NEAR(*upper->GetParameter("x"), 0, 1e-6);
    features.at(features.size() - 2)->SetSuppressed(false);
    ASSERT_EQ(UPDATE_do_update(), 0);
    const auto wall = *Zelt::box(find("Boss(10) side")->GetShape());
    EXPECT_NEAR((wall.a.x + wall.b.x) / 2, 20, 1e-6);
}

// The second one counts as the first one does, though the post leans by then.
TEST_F(InsertFeature, GoesOnInARowOnThePostThatLeans) {
    keep(PART_metric, [&] { ASSERT_TRUE(MODL_create_hole({find("Block top"), {1, 1, 1}, "0.5", "0.2"})); });
    MODL_feature* const post =
        make("Sketch", {}, {{"depth", 90}, {"width", 40}, {"x", 100}, {"y", 60}, {"angle", 0}}, "Post base");
    make("Extrude", {post}, {{"height", 5}}, "Post");
    ASSERT_EQ(UPDATE_do_update(), 0);
    const auto drop = [&](const Math::Point3& at) {
        EXPECT_EQ(drop_on("Post top", at), 0);
        return static_cast<MODL_feature*>(FREC_ask_features_of_part(part).back());
    };
    const auto write = [](EXP_generic* expression, const std::string& formula) {
        EXPECT_TRUE(EXP_edit(expression, formula));
        EXPECT_EQ(UPDATE_do_update(), 0);
    };
    MODL_feature* const first = drop({120, 75, 5});
    EXP_rename(first->GetExpression("x"), "middle");
    EXP_rename(first->GetExpression("y"), "lowest");
    write(post->GetExpression("angle"), "30");
    MODL_feature* const next = drop({95, 110, 5});
    EXPECT_NEAR(MODL_ask_own_start(next)->origin.x, 95, 1e-6);
    EXPECT_NEAR(MODL_ask_own_start(next)->origin.y, 110, 1e-6);
    write(next->GetExpression("x"), "middle");
    write(next->GetExpression("y"), "lowest + 30");
    const Zelt::Vec3 way = MODL_ask_own_start(next)->origin - MODL_ask_own_start(first)->origin;
    EXPECT_NEAR(way.x, -30 * std::sin(std::numbers::pi / 6), 1e-6);
    EXPECT_NEAR(way.y, 30 * std::cos(std::numbers::pi / 6), 1e-6);
}

// Beside a hole that was drilled before the post leant.
TEST_F(InsertFeature, LiesAlongThePostThatLeansAsItsNumbersCount) {
    part = bracket;
    MODL_feature* const post =
        make("Sketch", {}, {{"depth", 90}, {"width", 80}, {"x", 100}, {"y", 60}, {"angle", 0}}, "Post base");
    make("Extrude", {post}, {{"height", 5}}, "Post");
    ASSERT_EQ(UPDATE_do_update(), 0);
    ASSERT_TRUE(MODL_create_hole({find("Post top"), {110, 65, 5}, "2", "2"}));
    ASSERT_TRUE(EXP_edit(post->GetExpression("angle"), "30"));
    ASSERT_EQ(UPDATE_do_update(), 0);
    for (const auto& [units, inch] : {std::pair{PART_metric, 1.0}, {PART_english, 25.4}}) {
        keep_two_holes(units);
        ASSERT_EQ(drop_on("Post top", {120, 110, 5}), 0);
        const std::vector<FEATURE_RECORD*> features = FREC_ask_features_of_part(part);
        const auto expect_apart = [&](double length) {
            const auto ask_place = [&](std::size_t from_end) {
                return MODL_ask_own_start(static_cast<MODL_feature*>(features.at(features.size() - from_end)))->origin;
            };
            const Zelt::Vec3 first = ask_place(2), way = ask_place(1) - first;
            EXPECT_NEAR(first.x, 120, 1e-6);
            EXPECT_NEAR(first.y, 110, 1e-6);
            EXPECT_NEAR(way.x, length * std::cos(std::numbers::pi / 6), 1e-6);
            EXPECT_NEAR(way.y, length * std::sin(std::numbers::pi / 6), 1e-6);
        };
        expect_apart(inch);
        ASSERT_TRUE(EXP_edit(EXP_generic_ask_exp_of_var(part, "apart"), "0.5"));
        ASSERT_EQ(UPDATE_do_update(), 0);
        expect_apart(inch / 2);
        while (UNDO_undo_latest() != "Insert Feature") {}
    }
}

// Its height counts on the angle, so no point of it stays, and the number of each hole counts from a place of its own.
TEST_F(InsertFeature, StaysAsFarApartInTheSideOfAPostThatLeansAndRises) {
    part = bracket;
    make("Sketch", {}, {{"depth", 10}, {"width", 10}, {"x", 100}, {"y", 0}}, "Foot");
    MODL_feature* const post = make("Sketch", {}, {{"depth", 90}, {"width", 80}}, "Post base");
    make("Extrude", {post}, {{"height", 5}}, "Post");
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXP_generic* const lean = EXP_create(part, "lean", "0");
    for (const auto& [method, formula] :
         {std::pair(RPO_angular, "lean"), {RPO_horizontal, "30"}, {RPO_vertical, "100 * tan(lean)"}})
        RPO_dimension::Create(post, method, {find("Foot side 1"), RPO_end}, {find("Post base side 1"), RPO_end})
            ->Drive(EXP_create(part, "held_" + std::to_string(method), formula));
    ASSERT_EQ(UPDATE_do_update(), 0);
    const auto ask_place_in_side = [&](double along) { return post->GetStart()(Math::Point3{along, 0, 2}); };
    ASSERT_TRUE(MODL_create_hole({find("Post side 1"), ask_place_in_side(10), "2", "2"}));
    ASSERT_TRUE(EXP_edit(lean, "30"));
    ASSERT_EQ(UPDATE_do_update(), 0);
    keep_two_holes(PART_metric);
    ASSERT_EQ(drop_on("Post side 1", ask_place_in_side(40)), 0);
    const std::vector<FEATURE_RECORD*> features = FREC_ask_features_of_part(part);
    const auto ask_place = [&](std::size_t from_end) {
        return MODL_ask_own_start(static_cast<MODL_feature*>(features.at(features.size() - from_end)))->origin;
    };
    for (const double apart : {1.0, 0.5}) {
        ASSERT_TRUE(EXP_edit(EXP_generic_ask_exp_of_var(part, "apart"), std::to_string(apart)));
        ASSERT_EQ(UPDATE_do_update(), 0);
        const Zelt::Vec3 way = ask_place(1) - ask_place(2);
        EXPECT_NEAR(way.x, apart * std::cos(std::numbers::pi / 6), 1e-6);
        EXPECT_NEAR(way.y, apart * std::sin(std::numbers::pi / 6), 1e-6);
    }
}

TEST_F(InsertFeature, IsTheFeatureAloneAlsoWhereThatDividesItsFace) {
    keep(PART_metric, [&] { ASSERT_TRUE(MODL_create_hole({find("Block top"), {2, 2, 1}, "4", "0.2", true})); });
    const double before = ask_volumes().at(0);
    ASSERT_EQ(drop_on("Extrude(3) top", {40, 8, 12}), 0);
    EXPECT_THAT(ask_volumes(), ElementsAre(DoubleNear(before + cylinder(4, 0.2), 0.002)));
}

TEST_F(InsertFeature, SubtractsTheBodiesThatItHasSubtracted) {
    keep(PART_metric, [&] {
        auto* tool = make("Cylinder", {}, {{"diameter", 1}, {"height", 0.5}, {"x", 1}, {"y", 1}, {"z", 0.7}});
        make("Subtract", {static_cast<MODL_feature*>(find("Block top")->GetFeature()), tool});
    });
    const double before = ask_volumes().at(0);
    ASSERT_EQ(drop_on("Extrude(3) top", {40, 8, 12}), 0);
    EXPECT_THAT(ask_volumes(), ElementsAre(DoubleNear(before - cylinder(1, 0.3), 0.002)));
}

TEST_F(InsertFeature, StandsThereAsABodyWhereItHasDoneNothingElse) {
    keep(PART_metric, [] {});
    const double before = ask_volumes().at(0);
    ASSERT_EQ(drop_on("Extrude(3) side 2", {80, 20, 6}), 0);
    EXPECT_THAT(ask_volumes(), testing::UnorderedElementsAre(before, 16));
    const auto top = *Zelt::box(find("Block top")->GetShape());
    EXPECT_NEAR(top.a.x, 81, 1e-6);
    EXPECT_NEAR(top.b.x, 81, 1e-6);
}

}  // namespace
