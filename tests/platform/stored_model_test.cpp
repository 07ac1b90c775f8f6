// A model that was saved and opened is as it was, and builds nothing until it has to.
#include "application/sample_part.h"
#include "modelstore/layer_states.h"
#include "tests/support/model.h"
#include "tests/support/save_and_open.h"
#include "undoledger/undo.h"

using namespace QDS;

namespace {

class StoredModel : public Model {
protected:
    StoredModel() { part = create_shapes_part(); }
    FEATURE_RECORD* feature(std::size_t place) const { return FREC_ask_features_of_part(part).at(place); }
};

TEST_F(StoredModel, KeepsLooksLayersOrderAndWhatSleeps) {
    find("Cone(2) side")->SetColor(9);
    find("wave")->SetUserAttribute("Pitch", 2.5);
    feature(1)->SetSuppressed(true);
    PART_set_layer_state(part, 7, LAYER_work);
    ASSERT_EQ(FREC_reorder(feature(2), feature(0), false), 0);
    save_and_open(&part);

    EXPECT_EQ(feature(0)->GetUserObjectName(), "Sphere(3)");
    EXPECT_EQ(PART_ask_work_layer(part), 7);
    EXPECT_EQ(find("wave")->GetUserAttribute("Pitch"), Attr::Value(2.5));
    EXPECT_TRUE(Zelt::form(find("ground")->GetShape())->endless);
    EXPECT_FALSE(find("Cone(2) side"));
    feature(2)->SetSuppressed(false);
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXPECT_EQ(find("Cone(2) side")->GetColor(), 9);
}

TEST_F(StoredModel, BuildsOnlyTheBodyThatChangesAndNothingAfterAnUndo) {
    const auto volumes_before = volumes();
    save_and_open(&part);
    const auto opened = shapes();
    const auto names = tags();
    EXPECT_EQ(volumes(), volumes_before);

    UNDO_QD_set_mark(UNDO_visible, "Edit");
    feature(0)->SetName("Post");
    EXPECT_TRUE(EXP_edit(EXP_generic_ask_exp_of_var(part, "dent_diameter"), "10"));
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXPECT_GT(volumes().at("Extrude(5) body"), volumes_before.at("Extrude(5) body"));
    EXPECT_EQ(find("Sphere(6) side")->tag(), names.at("Sphere(6) side"));
    EXPECT_EQ(find("Post body")->GetShape().get(), opened.at(names.at("Cylinder(1) body")));

    UNDO_undo_latest();
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXPECT_EQ(shapes(), opened);
    EXPECT_FALSE(PART_ask_modified(part));
}

// Parts that are closed may refer to it.
TEST_F(StoredModel, AFaceThatWasGoneWhenItWasSavedIsTheSameOneAgain) {
    save_and_open(&part);
    const PART_identity side = find("Cone(2) side")->GetIdentity();
    for (const bool suppressed : {true, false}) {
        feature(1)->SetSuppressed(suppressed);
        ASSERT_EQ(UPDATE_do_update(), 0);
        EXPECT_EQ(!find("Cone(2) side"), suppressed);
        save_and_open(&part);
    }
    EXPECT_EQ(find("Cone(2) side")->GetIdentity(), side);
}

}  // namespace
