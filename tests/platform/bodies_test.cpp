// Parts with many bodies, booleans between them, and the order and suppression of features.
#include <numbers>

#include "application/sample_part.h"
#include "corebase/error.h"
#include "featureops/missed.h"
#include "tests/support/model.h"
#include "undoledger/undo.h"

using namespace QDS;
using std::numbers::pi;
using testing::DoubleNear;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;

namespace {

class Bodies : public Model {  // two cubes that overlap by a fifth
protected:
    MODL_feature* cube(const char* name, double x) {
        return make("Block", {}, {{"depth", 10}, {"height", 10}, {"width", 10}, {"x", x}}, name);
    }
    MODL_feature* drill(MODL_feature* body, double x) {
        return make("Hole", {body}, {{"depth", 10}, {"diameter", 2}, {"x", x}, {"y", 5}});
    }
    static auto body(const char* name, double volume) { return Pair(name, DoubleNear(volume, 1e-3)); }
    enum { depth, height, width, x };
    MODL_feature *a = cube("A", 0), *b = cube("B", 8);
    void SetUp() override { ASSERT_EQ(UPDATE_do_update(), 0); }
};

TEST_F(Bodies, EachIsBuiltByItself) {
    const Zelt::Shape first = a->GetBody()->GetShape();
    drill(b, 5);
    EXPECT_EQ(set(b, height, "20"), 0);
    EXPECT_THAT(volumes(), ElementsAre(body("A body", 1000), body("B body", 2000 - 10 * pi)));
    EXPECT_EQ(a->GetBody()->GetShape(), first);
    EXPECT_EQ(ES_solid_ask_body(find("Hole wall")->tag()), b->GetBody()->tag());
    EXPECT_EQ(ES_solid_ask_faces(a->GetBody()->tag()).size(), 6u);
}

TEST_F(Bodies, ABooleanUsesUpItsToolUntilItIsDeleted) {
    for (const auto& [type, volume, moved] :
         {std::tuple("Unite", 1800, 1500), {"Subtract", 800, 500}, {"Intersect", 200, 500}}) {
        const UNDO_change trial(type);
        MODL_feature* boolean = make(type, {a, b});
        EXPECT_EQ(UPDATE_do_update(), 0);
        EXPECT_THAT(volumes(), ElementsAre(body("A body", volume)));
        EXPECT_EQ(b->GetBody(), a->GetBody());
        EXPECT_EQ(set(b, x, "5"), 0);
        EXPECT_THAT(volumes(), ElementsAre(body("A body", moved)));
        UPDATE_log_entity_to_delete(boolean->tag());
        EXPECT_EQ(UPDATE_do_update(), 0);
        EXPECT_THAT(volumes(), ElementsAre(body("A body", 1000), body("B body", 1000)));
    }
}

TEST_F(Bodies, AFaceOfTheToolLivesOnInTheTarget) {
    const RM_entity* far_side = find("B side 2");
    MODL_feature* c = cube("C", -8);
    make("Unite", {a, b});
    make("Unite", {c, b});  // b stands for what it has gone into
    drill(b, 5);
    EXPECT_EQ(UPDATE_do_update(), 0);
    EXPECT_THAT(volumes(), ElementsAre(body("C body", 2600 - 10 * pi)));
    EXPECT_EQ(find("B side 2"), far_side);
    EXPECT_EQ(far_side->GetWhole(), c->GetBody());
    EXPECT_EQ(set(b, width, "20"), 0);
    EXPECT_THAT(volumes(), ElementsAre(body("C body", 3600 - 10 * pi)));
}

TEST_F(Bodies, TwoThatUseUpEachOtherAreRefused) {
    MODL_feature* first = make("Unite", {a, b}, {}, "First");
    first->SetSuppressed(true);
    make("Unite", {b, a}, {}, "Second");
    EXPECT_EQ(UPDATE_do_update(), 0);
    first->SetSuppressed(false);
    EXPECT_EQ(ERROR_decode(UPDATE_do_update()), "Second in model: Its body is used up by First.");
    EXPECT_THAT(volumes(), ElementsAre(body("B body", 1800)));
}

TEST_F(Bodies, OneWithoutHistoryTakesFeatures) {
    MODL_feature* dumb = MODL_create_body(part, "Body", Zelt::block(0, {{0, 50, 0}}, {10, 10, 10})->shape);
    make("Hole", {dumb}, {{"depth", 1}, {"diameter", 2}, {"x", 5}, {"y", 55}});  // starts at the height 0, and misses
    make("Subtract", {dumb, make("Sphere", {}, {{"diameter", 4}, {"y", 50}})});
    MODL_create_body(part, "Sheet", *Zelt::spline_face({{{0, 0, 0}, {0, 1, 0}}, {{1, 0, 0}, {1, 1, 1}}}));
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXPECT_NEAR(volumes().at("Body body"), 1000 - 4 * pi / 3, 1e-3);
    EXPECT_TRUE(find("Body face 6") && find("Sheet edge 4") && !find("Sheet edge 5"));
    EXPECT_TRUE(ES_solid_is_a_sheet_body(find("Sheet body")->tag()));
    MODL_create_body(part, "Line", *Zelt::line({}, {1}));
    EXPECT_EQ(ERROR_decode(UPDATE_do_update()), "Line in model: A body needs faces.");
}

TEST_F(Bodies, EachThatFallsApartIsReported) {
    std::vector<tag_t> cutting;
    const Connection heard = MODL_when_cut_apart().connect([&](tag_t feature) { cutting.push_back(feature); });
    MODL_feature* small = make("Hole", {a}, {{"depth", 10}, {"diameter", 1}, {"x", 5}, {"y", 1}});
    make("Boss", {a}, {{"diameter", 1}, {"height", 5}, {"x", 1}, {"y", 1}})->AddEdge(find("A top"));
    MODL_feature* unchanged = make("Hole", {a}, {{"depth", 10}, {"diameter", 9}, {"x", 5}, {"y", 6}});
    MODL_feature* other = drill(b, 5);
    EXPECT_EQ(UPDATE_do_update(), 0);
    EXPECT_THAT(cutting, IsEmpty());
    edit(small, 1, "4");
    EXPECT_EQ(set(other, 1, "11"), 0);
    EXPECT_THAT(cutting, ElementsAre(unchanged->tag(), other->tag()));
}

TEST_F(Bodies, SuppressionTakesWhatIsBuiltOnAFeatureAndGivesItBack) {
    MODL_feature *hole = drill(a, 5), *axis = make("Datum Axis", {hole}), *unite = make("Unite", {a, b});
    UPDATE_do_update();
    RM_entity* wall = find("Hole wall");
    wall->SetColor(7);
    const auto before = volumes();

    axis->SetSuppressed(true);
    a->SetSuppressed(true);
    EXPECT_TRUE(hole->IsSuppressed(SUP_by_dependency) && unite->IsSuppressed() && !b->IsSuppressed());
    EXPECT_EQ(UPDATE_do_update(), 0);
    EXPECT_THAT(volumes(), ElementsAre(body("B body", 1000)));
    EXPECT_TRUE(RM_ask_sleep_state(wall->tag()) && !wall->IsVisible());
    EXPECT_EQ(set(hole, 1, "-1"), 0);  // nobody builds it
    EXPECT_EQ(set(hole, 1, "2"), 0);

    a->SetSuppressed(false);
    EXPECT_EQ(UPDATE_do_update(), 0);
    EXPECT_EQ(volumes(), before);
    EXPECT_EQ(find("Hole wall"), wall);
    EXPECT_EQ(wall->GetColor(), 7);
    EXPECT_THAT(RM_ask_entities_of_feature(axis->tag()), IsEmpty());  // the user's own choice stays
}

TEST_F(Bodies, TheOrderOfFeaturesDecidesAndCanBeChanged) {
    MODL_feature *hole = drill(a, 8.5), *unite = make("Unite", {a, b});
    edit(hole, 1, "1");
    UPDATE_do_update();
    EXPECT_THAT(volumes(), ElementsAre(body("A body", 1800)));  // the tool fills the hole

    EXPECT_EQ(FREC_reorder(hole, a, false), FREC_out_of_order);
    EXPECT_EQ(FREC_reorder(b, unite, true), FREC_out_of_order);
    UNDO_QD_set_mark(UNDO_visible, "Reorder");
    EXPECT_EQ(FREC_reorder(hole, unite, true), 0);
    EXPECT_EQ(UPDATE_do_update(), 0);
    EXPECT_THAT(volumes(), ElementsAre(body("A body", 1800 - 2.5 * pi)));
    const MODL_feature* point = make("Point", {});
    EXPECT_THAT(FREC_ask_features_of_part(part), ElementsAre(a, b, unite, hole, point));
    EXPECT_EQ(FREC_sort_frecs(unite, hole), -1);
    UNDO_undo_latest();
    EXPECT_THAT(FREC_ask_features_of_part(part), ElementsAre(a, b, hole, unite));
    EXPECT_THAT(volumes(), ElementsAre(body("A body", 1800)));
}

TEST_F(Bodies, AChainLongerThanTheStackIsDeepIsSuppressedAndDeleted) {
    FEATURE_RECORD *head = FREC_create(part, "Link", "Head"), *last = head;
    for (int i = 0; i < 50000; ++i) {
        FEATURE_RECORD* next = FREC_create(part, "Link", "Link");
        next->AddParent(std::exchange(last, next));
    }
    head->SetSuppressed(true);
    EXPECT_TRUE(last->IsSuppressed());
    OM_delete_object(head);
    EXPECT_THAT(FREC_ask_features_of_part(part), ElementsAre(a, b));
}

TEST_F(Bodies, TheSamplePartsAreWhatTheirExpressionsSay) {
    part = create_shapes_part();
    EXPECT_THAT(volumes(),
                ElementsAre(body("Cone(2) body", pi * 10 * (225 + 75 + 25)), body("Cylinder(1) body", pi * 100 * 30),
                            body("Extrude(5) body", 30 * 30 * 15 - 2 * pi * 512 / 3),
                            body("Sphere(3) body", 4 * pi * 1728 / 3)));
    EXPECT_EQ(Zelt::form(find("Body(8) face 1")->GetShape())->kind, Zelt::a_spline_face);
    for (const char* name : {"Cone(2) bottom", "Cone(2) top"}) EXPECT_TRUE(find(name)) << name;
    part = create_inch_part();
    EXPECT_THAT(volumes(), ElementsAre(body("Cylinder(1) body", pi / 4 * (0.5625 - 0.0625) * 0.5)));
}

}  // namespace
