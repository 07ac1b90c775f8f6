// Features of a library do to the body that they are dropped on what they did to their own.
#include "application/palettes/insert_feature.h"

#include <cmath>
#include <numbers>

#include "application/start.h"
#include "corebase/cfi.h"
#include "featureops/hole.h"
#include "modelstore/context.h"
#include "modelstore/part_file.h"
#include "tests/support/model.h"
#include "undoledger/undo.h"
#include "zelt/geometry.h"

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
    int drop_on(const char* face, QDS::Math::Point3 at) {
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
            ASSERT_EQ(MODL_create_hole({find("Block top"), {1, 1, 1}, "0.5", "0.2", true}), "");
            ASSERT_EQ(UPDATE_do_update(), 0);
            ASSERT_EQ(MODL_create_hole({find("Boss(2) top"), {1, 1, 1.2}, "0.2", "0.1"}), "");
            ASSERT_EQ(MODL_create_hole({find("Block top"), {1.5, 1, 1}, "0.1", "0.1"}), "");
        });
        const double before = ask_volumes().at(0), added = cylinder(0.5, 0.2) - cylinder(0.2, 0.1) - cylinder(0.1, 0.1);
        ASSERT_EQ(drop_on("Extrude(3) top", {40, 8, 12}), 0);
        EXPECT_THAT(ask_volumes(), ElementsAre(DoubleNear(before + inch * inch * inch * added, 0.002)));
        const auto wall = *QDS::Zelt::box(find("Boss(9) side")->GetShape());
        EXPECT_NEAR((wall.a.x + wall.b.x) / 2, 40, 1e-6);
        EXPECT_NEAR(wall.a.z, 12, 1e-6);
        for (const char* face : {"Boss(9) side", "Hole(10) wall"})  // their numbers say where they stand
            EXPECT_NEAR(*static_cast<MODL_feature*>(find(face)->GetFeature())->GetParameter("x"), 40, 1e-6);
        EXPECT_EQ(UNDO_undo_latest(), "Insert Feature");
        EXPECT_THAT(ask_volumes(), ElementsAre(before));
    }
}

TEST_F(InsertFeature, IsTheFeatureAloneAlsoWhereThatDividesItsFace) {
    keep(PART_metric, [&] { ASSERT_EQ(MODL_create_hole({find("Block top"), {2, 2, 1}, "4", "0.2", true}), ""); });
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
    const auto top = *QDS::Zelt::box(find("Block top")->GetShape());
    EXPECT_NEAR(top.a.x, 81, 1e-6);
    EXPECT_NEAR(top.b.x, 81, 1e-6);
}

}  // namespace
