// What features are called, which they can do without, and how a part is rolled back.
#include "featurecore/delete_cm.h"
#include "featurecore/frec_names.h"
#include "featureops/history.h"
#include "tests/support/model.h"
#include "tests/support/save_and_open.h"
#include "undoledger/undo.h"

using testing::ElementsAre;

namespace {

class FeatureRecord : public Model {
protected:
    // Members are initialised in the order they are declared, so the features are made first, and
    // their places in the part are block, datum and hole.
    MODL_feature* const block = make("Block", {}, {{"depth", 10}, {"height", 10}, {"width", 10}}, "Block(1)");
    MODL_feature* const datum = make("Datum Plane", {}, {}, "Datum Plane(2)");
    MODL_feature* const hole = make("Hole", {block}, {{"depth", 10}, {"diameter", 2}, {"x", 5}, {"y", 5}}, "Hole(3)");
    double volume() const {
        EXPECT_EQ(UPDATE_do_update(), 0);
        return volumes().at("Block(1) body");
    }
    // This has to stay the last member, as it runs an update and measures the block with the hole
    // already in it. The bare block holds 10 * 10 * 10 = 1000.
    const double drilled = volume();
};

TEST_F(FeatureRecord, HasANameOfItsOwnUntilItGetsTheDefaultOneBack) {
    hole->SetName("Vent");
    EXPECT_EQ(hole->GetUserObjectName(), "Vent");
    EXPECT_EQ(hole->GetDefaultName(), "Hole(3)");
    // Only the case differs from the default name, so the name is taken as the default one and the
    // feature's own name becomes empty.
    hole->SetName("HOLE(3)");
    EXPECT_EQ(hole->GetUserObjectName(), "Hole(3)");
    EXPECT_EQ(hole->GetOwnName(), "");
}

TEST_F(FeatureRecord, IsCopiedWithBothNames) {
    block->SetName("Base");
    MODL_history_copy copy(part);
    copy.copy({block}, {}, [](const QDS::EXP_generic* original) {
        return EXP_create(original->GetPart()->tag(), original->GetVarName() + "c", original->GetFormula());
    });
    // The copy is the last feature of the part. It is the fourth, which gives "Block(4)", while
    // "Base" is taken over unchanged.
    const FEATURE_RECORD* made = FREC_ask_features_of_part(part).back();
    EXPECT_EQ(made->GetOwnName(), "Base");
    EXPECT_EQ(made->GetDefaultName(), "Block(4)");
}

TEST_F(FeatureRecord, OutlivesWhatItOnlyLooksTo) {
    // The block is a true parent of the hole as well, and is still listed just once, ahead of the
    // datum.
    hole->SetOutlivedParents({datum, block});
    EXPECT_THAT(hole->GetParents(), ElementsAre(block, datum));
    EXPECT_THAT(datum->GetChildren(), ElementsAre(hole));
    EXPECT_EQ(FREC_reorder(hole, datum, false), FREC_out_of_order);

    datum->SetSuppressed(true);
    EXPECT_FALSE(hole->IsSuppressed());
    QDS::OM::Set deleted;
    DELETE_CM_ask_objects_to_be_deleted({datum}, &deleted);
    EXPECT_THAT(deleted, ElementsAre(datum->tag()));
    // The tag is taken before the deletion, so that the hole can be looked up afterwards without
    // relying on its pointer.
    const tag_t tag = hole->tag();
    OM_delete_object(datum);
    EXPECT_TRUE(TAG_ask<FEATURE_RECORD>(tag));
    EXPECT_EQ(volume(), drilled);
}

TEST_F(FeatureRecord, IsLeftOutAfterTheCurrentOne) {
    EXPECT_EQ(CM_part_get_current_feature(part), hole);
    // One mark stands before both moves of the current feature and the suppression, so a single
    // undo takes all of them back.
    UNDO_QD_set_mark(UNDO_visible, "Roll back");
    CM_part_set_current_feature(block);
    EXPECT_EQ(volume(), 1000);
    EXPECT_EQ(CM_part_get_current_feature(part), block);

    // A feature the user suppressed stays out even when it becomes the current one again, hence
    // still 1000 below.
    hole->SetSuppressed(true);  // by the user, beside
    CM_part_set_current_feature(hole);
    EXPECT_EQ(volume(), 1000);
    UNDO_undo_latest();
    EXPECT_EQ(CM_part_get_current_feature(part), hole);
    EXPECT_EQ(volume(), drilled);
}

TEST_F(FeatureRecord, IsStoredAsItIs) {
    hole->SetName("Vent");
    hole->SetOutlivedParents({datum});
    CM_part_set_current_feature(datum);
    ASSERT_EQ(UPDATE_do_update(), 0);
    save_and_open(&part);

    // The part was opened anew, so features are asked for again instead of using the fixture's
    // pointers.
    const auto features = FREC_ask_features_of_part(part);
    EXPECT_EQ(CM_part_get_current_feature(part), features[1]);
    EXPECT_EQ(features[2]->GetUserObjectName(), "Vent");
    EXPECT_TRUE(features[2]->Outlives(features[1]));
    CM_part_set_current_feature(features[2]);
    EXPECT_EQ(volume(), drilled);
}

}  // namespace
