// What features stand on, and who uses an object.
#include "featurecore/references.h"
#include "featureops/history.h"
#include "modelstore/solid_pieces.h"
#include "spacework/point_methods.h"
#include "tests/support/model.h"
#include "tests/support/save_and_open.h"
#include "undoledger/undo.h"

using namespace QDS;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class References : public Model {  // a block with a hole in its top, and one of its upright edges blended
protected:
    References() {
        hole->AddFace(find("Block top"));
        blend->AddEdge(edge);
        EXPECT_EQ(UPDATE_do_update(), 0);
    }
    static std::vector<std::string> stands_on(const MODL_feature* feature) {
        std::vector<std::string> names;
        for (const auto& [role, object] : feature->GetReferences())
            names.push_back(role + ": " + object->GetUserObjectName());
        return names;
    }
    static std::vector<std::string> names(const auto& objects) {
        std::vector<std::string> names;
        for (const PART_member* object : objects) names.push_back(object->GetUserObjectName());
        return names;
    }
    std::vector<std::string> users(const char* name) const { return names(CM_ask_users(find(name))); }

    MODL_feature* block = make("Block", {}, {{"depth", 20}, {"height", 10}, {"width", 40}});
    RM_entity* edge = (UPDATE_do_update(), find("Block side 1 / side 2"));
    MODL_feature* hole = make("Hole", {block}, {{"diameter", 6}, {"x", 10}, {"y", 10}});
    MODL_feature* blend = make("Edge Blend", {block}, {{"radius", 3}});
};

TEST_F(References, ABlendedEdgeSleepsAndComesBack) {
    EXPECT_THAT(stands_on(hole), ElementsAre("face: Block top", "body: Block body"));
    EXPECT_THAT(stands_on(blend), ElementsAre("edge 1: Block side 1 / side 2", "body: Block body"));
    EXPECT_THAT(users("Block top"), ElementsAre("Hole"));
    EXPECT_THAT(users("Block bottom"), IsEmpty());
    EXPECT_THAT(users("Block body"), ElementsAre("Hole", "Edge Blend"));

    ASSERT_TRUE(RM_ask_sleep_state(edge->tag()));
    EXPECT_FALSE(find("Block side 1 / side 2"));
    EXPECT_THAT(names(CM_ask_users(edge)), ElementsAre("Edge Blend"));
    EXPECT_THAT(names(EREF_ask_frefs_of_eref(edge)), ElementsAre("Block side 1", "Block side 2"));
    EXPECT_THAT(EREF_ask_frecs_of_eref(edge), ElementsAre(block, block));

    UNDO_QD_set_mark(UNDO_visible, "Delete");
    UPDATE_log_entity_to_delete(blend->tag());
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXPECT_EQ(find("Block side 1 / side 2"), edge);
    EXPECT_THAT(CM_ask_users(edge), IsEmpty());
    UNDO_undo_latest();
    EXPECT_TRUE(RM_ask_sleep_state(edge->tag()));
    EXPECT_THAT(names(CM_ask_users(edge)), ElementsAre("Edge Blend"));
}

TEST_F(References, ARimLiesBetweenTwoFeatures) {
    RM_entity* rim = find("Block top / Hole wall");
    EXPECT_THAT(names(EREF_ask_frefs_of_eref(rim)), ElementsAre("Block top", "Hole wall"));
    EXPECT_THAT(EREF_ask_frecs_of_eref(rim), ElementsAre(block, hole));
    EXPECT_EQ(FREF_ask_frec_of_fref(find("Hole wall")), hole);
    EXPECT_THAT(names(FREC_traverse_frefs_of_frec(hole)), ElementsAre("Hole wall"));
    EXPECT_EQ(FREC_traverse_erefs_of_frec(hole).size(), 2u);
    EXPECT_THAT(BREF_ask_all_frecs_of_bref(find("Block body")), ElementsAre(block, hole, blend));
}

TEST_F(References, AreSavedAndCopied) {
    save_and_open(&part);
    EXPECT_FALSE(PART_ask_modified(part));
    std::vector<tag_t> features;
    for (const FEATURE_RECORD* feature : FREC_ask_features_of_part(part)) features.push_back(feature->tag());
    EXPECT_THAT(stands_on(TAG_ask<MODL_feature>(features[1])), ElementsAre("face: Block top", "body: Block body"));
    EXPECT_THAT(users("Block top"), ElementsAre("Hole"));

    MODL_history_copy copy(part);
    copy.copy(MODL_history_copy::ask_copiable(features, part), {}, [&](const EXP_generic* parameter) {
        return EXP_create(part, parameter->GetVarName() + "_copy", parameter->GetFormula());
    });
    ASSERT_EQ(UPDATE_do_update(), 0);
    const auto* copied_blend = dynamic_cast<MODL_feature*>(FREC_ask_features_of_part(part).back());
    ASSERT_NE(copied_blend->tag(), features.back());
    EXPECT_THAT(stands_on(copied_blend), ElementsAre("edge 1: Block side 1 / side 2", "body: Block body"));
}

// What stands in for an object, or comes between, is no end of the way.
TEST_F(References, AreFollowedThroughSmartObjects) {
    const RM_entity* rim = find("Block top / Hole wall");
    tag_t step, inner, outer;
    ASSERT_EQ(SO_create_fixed(part, Math::Vector3{0, 0, 5}, &step), 0);
    ASSERT_EQ(SO_create(part, POINT_center_of_conic_parms{rim->tag()}, SO_after_modeling, &inner), 0);
    ASSERT_EQ(SO_create(part, POINT_offset_parms{step, inner}, SO_after_modeling, &outer), 0);
    SO_set_internal(outer, false);
    EXPECT_THAT(CM_ask_users(rim), ElementsAre(TAG_ask<PART_member>(outer)));
    EXPECT_THAT(CM_ask_dependent_frecs({rim}), IsEmpty());
    EXPECT_THAT(CM_ask_dependent_frecs({rim, find("Block top")}), ElementsAre(hole));
}

}  // namespace
