// Bosses of one height that overlap, as the outline of a cam is built: their tops are one face.
#include "featureops/hole.h"
#include "featureops/missed.h"
#include "featureops/position.h"
#include "tests/support/model.h"
#include "tests/support/save_and_open.h"

using namespace QDS;
using testing::ElementsAre, testing::IsEmpty;

namespace {

class JoinedBosses : public Model {
protected:
    JoinedBosses() { EXPECT_EQ(UPDATE_do_update(), 0); }

    std::string add(const std::string& face, const Math::Point3& at, const char* diameter, bool is_boss = true) {
        const std::optional<std::string> height = is_boss ? std::optional("12") : std::nullopt;
        const auto made = MODL_create_hole({find(face), at, diameter, height, is_boss});
        EXPECT_TRUE(made);
        EXPECT_EQ(UPDATE_do_update(), 0);
        return (*made)->GetUserObjectName();
    }
    MODL_feature* named(const std::string& name) const {
        for (FEATURE_RECORD* feature : FREC_ask_features_of_part(part))
            if (feature->GetUserObjectName() == name) return static_cast<MODL_feature*>(feature);
        return nullptr;
    }

    MODL_feature* const disc = make("Cylinder", {}, {{"diameter", 60}, {"height", 6}}, "Disc");
};

// It counts from the disc, and not from the oldest of them.
TEST_F(JoinedBosses, AHoleThatStandsOnBothGoesAlongWithNeither) {
    const std::string left = add("Disc top", {-8, 0, 6}, "40"), right = add("Disc top", {8, 0, 6}, "40"),
                      bore = add(left + " top", {0, 3, 18}, "10", false);
    for (const auto& [left_x, right_x] : {std::pair("-11", "8"), {"-8", "13"}, {"-5", "0"}}) {
        EXPECT_TRUE(EXP_edit(named(left)->GetExpression("x"), left_x));
        EXPECT_TRUE(EXP_edit(named(right)->GetExpression("x"), right_x));
        EXPECT_EQ(UPDATE_do_update(), 0);
        EXPECT_NEAR(*named(bore)->GetParameter("y"), 3, 1e-6) << left_x;
        const Zelt::Ruler box = *Zelt::box(find(bore + " wall")->GetShape());
        EXPECT_NEAR((box.a.x + box.b.x) / 2, 0, 1e-4) << left_x;
        save_and_open(&part);
    }
}

TEST_F(JoinedBosses, PocketsThatTakeEachOthersPlacesInOneStepTakeTheirBoresAlong) {
    const char* places[] = {"-20", "0", "20"};
    std::vector<std::string> pockets, bores;
    for (const char* x : places) {
        EXPECT_TRUE(MODL_create_hole({find("Disc top"), {std::stod(x), 0, 6}, "6", "2", false}));
        EXPECT_EQ(UPDATE_do_update(), 0);
        pockets.push_back(FREC_ask_features_of_part(part).back()->GetUserObjectName());
        bores.push_back(add(pockets.back() + " bottom", {std::stod(x), 1, 4}, "2.5", false));
    }
    for (const std::array<int, 3>& order : {std::array{1, 0, 2}, {2, 1, 0}, {0, 2, 1}}) {
        for (int i = 0; i < 3; ++i) EXPECT_TRUE(EXP_edit(named(pockets[i])->GetExpression("x"), places[order[i]]));
        EXPECT_EQ(UPDATE_do_update(), 0);
        for (int i = 0; i < 3; ++i) {
            const RM_entity* wall = find(bores[i] + " wall");
            ASSERT_TRUE(wall && wall->GetShape()) << i;
            EXPECT_NEAR(Zelt::box(wall->GetShape())->a.x, std::stod(places[order[i]]) - 1.25, 1e-4) << i;
        }
    }
}

TEST_F(JoinedBosses, OneThatSlowlyPassesAnotherTakesItsBoreAlong) {
    const std::string stud = add("Disc top", {-20, 0, 6}, "16"), other = add("Disc top", {20, 0, 6}, "16"),
                      bore = add(stud + " top", {-20, 1, 18}, "2.5", false);
    for (const int x : {-3, 3, 20}) {
        EXPECT_TRUE(EXP_edit(named(stud)->GetExpression("x"), std::to_string(x)));
        EXPECT_TRUE(EXP_edit(named(other)->GetExpression("x"), std::to_string(-x)));
        EXPECT_EQ(UPDATE_do_update(), 0);
        EXPECT_NEAR(Zelt::box(find(bore + " wall")->GetShape())->a.x, x - 1.25, 1e-4);
        save_and_open(&part);
    }
}

TEST_F(JoinedBosses, StudsThatChangePlacesKeepTheirOwnBores) {
    const std::string stud = add("Disc top", {-20, -9, 6}, "6"), other = add("Disc top", {20, 9, 6}, "6"),
                      bore = add(stud + " top", {-20, -8, 18}, "2.5", false),
                      other_bore = add(other + " top", {20, 10, 18}, "2.5", false);
    for (const auto& [moved, x, y] : {std::tuple(stud, "20", "9"), {other, "-20", "-9"}}) {
        EXPECT_TRUE(EXP_edit(named(moved)->GetExpression("x"), x));
        EXPECT_TRUE(EXP_edit(named(moved)->GetExpression("y"), y));
        EXPECT_EQ(UPDATE_do_update(), 0);
    }
    for (const auto& [hole, x, y] : {std::tuple(bore, 20, 10), {other_bore, -20, -8}}) {
        const Zelt::Ruler wall = *Zelt::box(find(hole + " wall")->GetShape());
        EXPECT_NEAR(wall.a.x, x - 1.25, 1e-4);
        EXPECT_NEAR(wall.a.y, y - 1.25, 1e-4);
    }
}

TEST_F(JoinedBosses, ABoreOnTheYoungerOfTwoThatMeetCanBeChangedAndOpenedAgain) {
    const std::string older = add("Disc top", {-20, 0, 6}, "8"), younger = add("Disc top", {20, 0, 6}, "8");
    const std::string bore = add(younger + " top", {20, 1, 18}, "2", false);
    const auto edit = [&](const std::string& feature, const char* name, const char* formula) {
        EXPECT_TRUE(EXP_edit(named(feature)->GetExpression(name), formula));
        return UPDATE_do_update();
    };
    for (const char* x : {"20", "17"}) {  // at one place, and overlapping
        EXPECT_EQ(edit(older, "x", x), 0);
        EXPECT_EQ(edit(bore, "diameter", "3"), 0) << x;
        save_and_open(&part);
        EXPECT_EQ(edit(bore, "diameter", "2"), 0) << x;
        const Zelt::Ruler wall = *Zelt::box(find(bore + " wall")->GetShape());
        EXPECT_NEAR(wall.a.x, 19, 1e-4);
        EXPECT_NEAR(wall.b.y, 2, 1e-4);
        EXPECT_EQ(edit(older, "x", "-20"), 0);
        save_and_open(&part);
    }
}

TEST_F(JoinedBosses, GroovesKeepTheirPlacesWhereTheirBossStandsInOneOfItsSize) {
    const std::string older = add("Disc top", {-20, 0, 6}, "8"), younger = add("Disc top", {20, 0, 6}, "8");
    const auto cut = [&](const std::string& side, const std::string& rim, const char* end, const char* distance) {
        const auto made = MODL_create_groove({find(side), {24, 0, 12}, "2", "1"});
        EXPECT_TRUE(made);
        EXPECT_EQ(UPDATE_do_update(), 0);
        auto* groove = *made;
        const std::string name = groove->GetUserObjectName();
        RPO_dimension::Create(groove, RPO_horizontal, {find(rim), RPO_centre},
                              {find(younger + " side / " + name + " " + end), RPO_centre})
            ->Drive(EXP_create(part, std::string("from_") + end, distance));
        EXPECT_EQ(UPDATE_do_update(), 0);
        return name;
    };
    const std::string low = cut(younger + " side", "Disc top / " + younger + " side", "bottom", "1"),
                      high = cut(younger + " side at top", younger + " side / top", "top", "3");
    std::vector<tag_t> lost;
    const Connection heard = MODL_when_target_lost().connect([&](tag_t feature) { lost.push_back(feature); });
    struct Case {
        const char *x, *height;
        double top;
    };
    for (const Case& to : {Case{"-20", "12", 18}, {"-20", "20", 26}, {"-20", "9", 15}, {"20", "12", 18}}) {
        EXPECT_TRUE(EXP_edit(named(younger)->GetExpression("x"), to.x));
        for (const std::string& boss : {older, younger})
            EXPECT_TRUE(EXP_edit(named(boss)->GetExpression("height"), to.height));
        EXPECT_EQ(UPDATE_do_update(), 0);
        EXPECT_NEAR(Zelt::box(find(low + " wall")->GetShape())->a.z, 7, 1e-4) << to.x << ", " << to.height;
        EXPECT_NEAR(Zelt::box(find(high + " wall")->GetShape())->b.z, to.top - 3, 1e-4) << to.x << ", " << to.height;
        save_and_open(&part);
    }
    EXPECT_THAT(lost, IsEmpty());
}

TEST_F(JoinedBosses, WhatIsInAPocketStaysInItWhereThatJoinsOneOfItsSize) {
    const auto update = [&](const Zelt::Result<MODL_feature*>& made) {
        EXPECT_TRUE(made);
        EXPECT_EQ(UPDATE_do_update(), 0);
        return (*made)->GetUserObjectName();
    };
    const std::string older = update(MODL_create_hole({find("Disc top"), {-20, 0, 6}, "8", "4", false})),
                      younger = update(MODL_create_hole({find("Disc top"), {20, 0, 6}, "8", "4", false})),
                      bore = add(younger + " bottom", {21, 0, 2}, "2", false),
                      groove = update(MODL_create_groove({find(younger + " wall"), {24, 0, 4}, "1", "1"}));
    for (const auto& [x, depth] : {std::pair{-20, "4"}, {-20, "3"}, {-17, "3"}, {20, "3"}}) {
        EXPECT_TRUE(EXP_edit(named(younger)->GetExpression("x"), std::to_string(x)));
        for (const std::string& pocket : {older, younger})
            EXPECT_TRUE(EXP_edit(named(pocket)->GetExpression("depth"), depth));
        EXPECT_EQ(UPDATE_do_update(), 0);
        for (const auto& [hole, right] : {std::pair(bore, x + 2), {groove, x + 5}}) {
            const RM_entity* wall = find(hole + " wall");
            ASSERT_TRUE(wall && wall->GetShape()) << hole << " at " << x;
            EXPECT_NEAR(Zelt::box(wall->GetShape())->b.x, right, 1e-4) << hole << " at " << x;
        }
        save_and_open(&part);
    }
}

TEST_F(JoinedBosses, ABoreThatATallerBossCoversFails) {
    const std::string older = add("Disc top", {-20, 0, 6}, "8"), younger = add("Disc top", {20, 0, 6}, "6");
    add(younger + " top", {20, 0, 18}, "2", false);
    const auto edit = [&](const std::string& boss, const char* name, const char* formula) {
        EXPECT_TRUE(EXP_edit(named(boss)->GetExpression(name), formula));
        return UPDATE_do_update();
    };
    EXPECT_EQ(edit(younger, "height", "5"), 0);
    EXPECT_NE(edit(older, "x", "20"), 0);  // it would be hollow, unseen
    EXPECT_EQ(edit(older, "x", "-20"), 0);
}

TEST_F(JoinedBosses, ABoreOnASharedTopStaysWhereATallerBossCoversAnotherPartOfIt) {
    const std::string older = add("Disc top", {-20, 0, 6}, "8"), taller = add("Disc top", {0, 20, 6}, "6"),
                      younger = add("Disc top", {20, 0, 6}, "8");
    add(younger + " top", {22, 0, 18}, "2", false);
    const auto edit = [&](const std::string& boss, const char* name, const char* formula) {
        EXPECT_TRUE(EXP_edit(named(boss)->GetExpression(name), formula));
        return UPDATE_do_update();
    };
    EXPECT_EQ(edit(taller, "height", "14"), 0);
    EXPECT_EQ(edit(older, "x", "18"), 0);
    EXPECT_EQ(edit(taller, "x", "16"), 0);
    EXPECT_EQ(edit(taller, "y", "0"), 0);
}

TEST_F(JoinedBosses, ABoreThatOneClosesIsToldOnceWhicheverIsOlder) {
    const std::string boss = add("Disc top", {-10, 0, 6}, "8");
    const auto made = MODL_create_hole({find("Disc top"), {0, 0, 6}, "3", "2", false});
    EXPECT_TRUE(made);
    EXPECT_EQ(UPDATE_do_update(), 0);
    MODL_feature* bore = *made;
    std::vector<tag_t> closed;
    const Connection heard = MODL_when_closed().connect([&](tag_t feature) { closed.push_back(feature); });
    const auto edit = [](MODL_feature* feature, const char* diameter) {
        EXPECT_TRUE(EXP_edit(feature->GetExpression("diameter"), diameter));
        EXPECT_EQ(UPDATE_do_update(), 0);
    };
    for (const char* diameter : {"9", "30", "31"}) edit(named(boss), diameter);
    edit(bore, "2");
    EXPECT_THAT(closed, ElementsAre(bore->tag()));
    edit(named(boss), "8");
    add("Disc top", {0, 1, 6}, "10");
    EXPECT_THAT(closed, ElementsAre(bore->tag(), bore->tag()));
}

TEST_F(JoinedBosses, OneWhoseFacesAllWentIntoOthersHasChangedItsBody) {
    std::vector<tag_t> missed;
    const Connection heard = MODL_when_missed().connect([&](tag_t feature) { missed.push_back(feature); });
    add("Disc top", {0, 0, 6}, "40");
    const double before = volumes()["Disc body"];
    add("Disc top", {0, 0, 6}, "60");
    EXPECT_GT(volumes()["Disc body"], before + 1);
    EXPECT_THAT(missed, IsEmpty());
}

}  // namespace
