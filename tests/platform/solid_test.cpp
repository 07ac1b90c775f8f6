// The features of a part build its solid body, whose faces and edges keep their tags through changes and undo.
#include <gmock/gmock.h>

#include <cmath>

#include "corebase/error.h"
#include "scriptrec/update.h"
#include "tests/support/model.h"
#include "undoledger/undo.h"

using QDS::EXP_generic;
using testing::AllOf;
using testing::Contains;
using testing::ElementsAre;
using testing::IsSupersetOf;
using testing::Key;
using testing::Not;
using testing::Pair;
using testing::StartsWith;

namespace {

const double pi = std::acos(-1.0);

class Solid : public Model {
protected:
    MODL_feature* sketch = make("Sketch", {make("Datum Plane", {})}, {{"width", 80}, {"depth", 40}});
    MODL_feature* block = make("Extrude", {sketch}, {{"height", 12}});
    MODL_feature* hole = drill("Hole", 20);

    MODL_feature* drill(const char* name, double x) {
        return make("Hole", {block}, {{"depth", 12}, {"diameter", 8}, {"x", x}, {"y", 20}}, name);
    }
    double volume() const { return mass(find("Extrude body")->GetShape())->amount; }
};

TEST_F(Solid, FollowsItsExpressionsWithTheSameFacesAndEdges) {
    ASSERT_EQ(UPDATE_do_update(), 0);
    const auto before = tags();
    EXPECT_EQ(before.size(), 1 + 4 + 1 + 7 + 14);  // plane, lines, body, faces, edges
    EXPECT_NEAR(volume(), 80 * 40 * 12 - pi * 16 * 12, 1e-6);
    EXPECT_EQ(set(sketch, 1, "100"), 0);
    EXPECT_EQ(set(hole, 1, "10"), 0);
    EXPECT_NEAR(volume(), 100 * 40 * 12 - pi * 25 * 12, 1e-6);
    EXPECT_EQ(tags(), before);
    EXPECT_EQ(set(hole, 0, "6"), 0);  // through no longer
    EXPECT_NEAR(volume(), 100 * 40 * 12 - pi * 25 * 6, 1e-6);
    EXPECT_EQ(find("Extrude top / Hole wall")->tag(), before.at("Extrude top / Hole wall"));
    EXPECT_EQ(find("Extrude top / Hole wall")->GetFeature(), hole);
    EXPECT_TRUE(find("Hole bottom") && !find("Extrude bottom / Hole wall"));
}

TEST_F(Solid, LeavesAloneWhatAFeatureDoesNotTouch) {
    UPDATE_do_update();
    const auto before = shapes();
    set(hole, 1, "10");
    std::vector<std::string> changed;
    for (const auto& [name, tag] : tags())
        if (before.at(tag) != shapes().at(tag)) changed.push_back(name);
    EXPECT_THAT(changed, ElementsAre("Extrude body", "Extrude bottom", "Extrude bottom / Hole wall", "Extrude top",
                                     "Extrude top / Hole wall", "Hole wall"));
}

TEST_F(Solid, HolesComeAndGoWithTheirFacesOnly) {
    UPDATE_do_update();
    const auto one = tags();
    MODL_feature* second = drill("Second", 60);
    UPDATE_do_update();
    EXPECT_NEAR(volume(), 80 * 40 * 12 - 2 * pi * 16 * 12, 1e-6);
    const auto two = tags();
    EXPECT_THAT(two, IsSupersetOf(one));
    EXPECT_EQ(two.size(), one.size() + 3);

    const int mark = UNDO_QD_set_mark(UNDO_visible, "Delete");
    const auto before = shapes();
    UPDATE_log_entity_to_delete(hole->tag());  // the first: its neighbour is cut anew
    EXPECT_EQ(UPDATE_do_update(), 0);
    EXPECT_NEAR(volume(), 80 * 40 * 12 - pi * 16 * 12, 1e-6);
    EXPECT_TRUE(find("Second wall") && !find("Hole wall"));
    UNDO_QD_undo_to_mark(mark);
    EXPECT_EQ(tags(), two);
    EXPECT_EQ(shapes(), before);
    UPDATE_do_update();
    EXPECT_EQ(shapes(), before);  // nothing was built again

    UPDATE_log_entity_to_delete(second->tag());
    UPDATE_do_update();
    EXPECT_EQ(tags(), one);
    UPDATE_log_entity_to_delete(block->tag());
    UPDATE_do_update();
    EXPECT_EQ(tags().size(), 1 + 4);
}

TEST_F(Solid, GoesWithItsFeatureOnly) {
    UPDATE_do_update();
    const auto before = tags();
    const auto& add = OrvaneOpen::Update.AddToDeleteList;
    for (const char* name : {"Extrude body", "Extrude top", "Extrude top / Hole wall", "Sketch side 1"})
        EXPECT_EQ(add(before.at(name)), JA_UPDATE_goes_with_feature) << name;
    EXPECT_EQ(add(part), JA_UPDATE_is_part);
    EXPECT_TRUE(UPDATE_is_delete_list_empty());
    const tag_t free = RM_create_entity(part, *QDS::Zelt::point({1, 2, 3}))->tag();
    for (const tag_t object : {free, hole->tag()}) EXPECT_EQ(add(object), 0);
    EXPECT_EQ(UPDATE_do_update(), 0);
    EXPECT_FALSE(TAG_ask_pointer_of_tag(free) || find("Hole wall"));
}

TEST_F(Solid, ASplitFaceIsBackOnceItIsHealed) {
    UPDATE_do_update();
    const auto before = tags();
    set(hole, 2, "40");
    set(hole, 1, "50");  // cuts the plate in two
    const auto split = tags();
    EXPECT_THAT(split, AllOf(Contains(Key("Extrude top at side 2")), Contains(Key("Extrude top at side 4")),
                             Not(Contains(Key("Extrude top")))));
    EXPECT_THAT(split, Not(Contains(Pair(StartsWith("Extrude top at side "), before.at("Extrude top")))));
    set(hole, 1, "8");
    EXPECT_EQ(find("Extrude top")->tag(), before.at("Extrude top"));
    EXPECT_EQ(tags().size(), before.size());
}

TEST_F(Solid, AFeatureThatFailsChangesNothing) {
    UPDATE_do_update();
    MODL_feature* blend = make("Edge Blend", {block}, {{"radius", 3}});
    for (const char* edge : {"Extrude side 1 / side 2", "Extrude side 3 / side 4"}) blend->AddEdge(find(edge));
    EXPECT_EQ(UPDATE_do_update(), 0);
    EXPECT_NEAR(volume(), 80 * 40 * 12 - pi * 16 * 12 - 2 * (9 - pi * 9 / 4) * 12, 1e-6);
    EXPECT_TRUE(find("Edge Blend (Extrude side 1 / side 2)"));
    const auto before = shapes();
    for (const auto& [radius, reason] :
         {std::pair("41", "Edge Blend in model: The "), {"0", "Edge Blend in model: Its radius has to"}}) {
        const int error = set(blend, 0, radius);
        EXPECT_EQ(error, UPDATE_failed);
        EXPECT_THAT(ERROR_decode(error), StartsWith(reason));
        EXPECT_EQ(shapes(), before);
    }
    EXPECT_EQ(set(blend, 0, "3"), 0);
    EXPECT_EQ(shapes(), before);
    UPDATE_log_entity_to_delete(hole->GetExpressions()[1]->tag());
    EXPECT_EQ(ERROR_decode(UPDATE_do_update()), "Hole in model: Its diameter is missing.");
}

TEST_F(Solid, TakesLengthsInAnyUnit) {
    MODL_feature* second = make("Hole", {block}, {{"diameter", 8}, {"x", 60}, {"y", 20}}, "Second");
    const auto inch = QDS::Part::Unit::GetType("in");
    second->AddParameter("depth", EXP_create(part, "inches", "0.25", EXP_generic::Number, inch));
    UPDATE_do_update();
    EXPECT_NEAR(volume(), 80 * 40 * 12 - pi * 16 * (12 + 6.35), 1e-6);
}

}  // namespace
