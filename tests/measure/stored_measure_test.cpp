// Measures in the part: they follow what they measure, and can drive other features.
#include "gaugework/measure.h"
#include "scriptrec/measure.h"
#include "tests/support/bracket.h"
#include "undoledger/undo.h"

using namespace OrvaneOpen;
using testing::DoubleNear;
using testing::ElementsAre;

namespace {

class StoredMeasure : public Bracket {
protected:
    std::string measure(tag_t first, tag_t second) {  // and the name of its expression
        tag_t object = NULL_TAG, measure = NULL_TAG;
        EXPECT_EQ(MeasureManager.Distance.Create(part, NULL_TAG, 0, false, first, second, &object), 0);
        EXPECT_EQ(MeasureDistance.CreateFeature(object, &measure), 0);
        EXPECT_EQ(GenericMeasure.Dispose(object), 0);
        feature = MEASURE_ask_frec(measure);
        return SCALAR_ask(measure)->GetExpressions().at(0)->GetVarName();
    }
    FEATURE_RECORD* feature = nullptr;
};

TEST_F(StoredMeasure, FollowsTheModelForthAndBack) {
    const std::string height = measure(top, bottom);
    EXPECT_EQ(feature->GetUserObjectName(), "Measure Distance(9)");
    EXPECT_THAT(feature->GetParents(), ElementsAre(TAG_ask<FEATURE_RECORD>(find("Extrude(3)"))));
    EXPECT_EQ(value(height), 12);
    const int mark = UNDO_QD_set_mark(UNDO_visible, "Height");
    EXPECT_EQ(set("height", "20.5"), 0);
    EXPECT_EQ(value(height), 20.5);
    UNDO_QD_undo_to_mark(mark);
    EXPECT_EQ(value(height), 12);
    EXPECT_EQ(set("height", "14"), 0);
    EXPECT_EQ(value(height), 14);
}

TEST_F(StoredMeasure, StaysInItsUnitWhereAnotherPartIsDisplayed) {
    const std::string height = measure(top, bottom);
    CONTEXT_set_root_part(PART_create("frame", "", PART_english));
    CONTEXT_set_work_part(part);
    EXPECT_EQ(set("height", "20"), 0);
    EXPECT_NEAR(value(height), 20, 1e-9);
}

TEST_F(StoredMeasure, DrivesFeaturesWithinOneUpdate) {
    const std::string height = measure(top, bottom);
    EXPECT_EQ(set("pocket_depth", height + " / 4"), 0);
    const std::string depth = measure(top, find("Hole(5) bottom"));
    EXPECT_EQ(value(depth), 3);
    EXPECT_EQ(set("height", "16"), 0);
    EXPECT_THAT(value(depth), DoubleNear(4, 1e-9));
}

TEST_F(StoredMeasure, CantDriveWhatItMeasures) {
    const std::string depth = measure(top, find("Hole(5) bottom"));
    const int mark = UNDO_QD_set_mark(UNDO_visible, "Circle");
    EXPECT_EQ(set("pocket_depth", depth + " + 0.1"), UPDATE_in_circles);
    UNDO_QD_undo_to_mark(mark);
    EXPECT_EQ(value(depth), 4);
}

TEST_F(StoredMeasure, OutlivesWhatItMeasures) {
    const std::string gap = measure(find("Hole(4) wall"), find("Hole(5) wall"));
    EXPECT_FALSE(DLOG__measure_inputs_lost(feature));
    const double before = value(gap);
    const int mark = UNDO_QD_set_mark(UNDO_visible, "Delete");
    UPDATE_log_entity_to_delete(find("Hole(4)"));
    EXPECT_EQ(UPDATE_do_update(), 0);
    EXPECT_TRUE(DLOG__measure_inputs_lost(feature));
    EXPECT_EQ(value(gap), before);
    UNDO_QD_undo_to_mark(mark);
    EXPECT_FALSE(DLOG__measure_inputs_lost(feature));
    EXPECT_EQ(set("hole_distance", "10"), 0);
    EXPECT_NEAR(value(gap), before + 10, 1e-9);
}

TEST_F(StoredMeasure, GoesWithItsFeatureOrItsExpression) {
    measure(top, bottom);
    tag_t object = NULL_TAG;
    std::string name;
    EXPECT_EQ(MeasureManager.ArcSize.Create(part, NULL_TAG, 0, true, find("Hole(4) wall"), {}, &object), 0);
    EXPECT_EQ(MeasureDistance.CreateExpression(object, 0, &name), 0);
    EXPECT_NEAR(value(name), 8, 1e-9);
    const tag_t scalar = SCALAR_ask(feature->tag())->tag();
    OM_delete_object(feature);
    OM_delete_object(EXP_generic_ask_exp_of_var(part, name));
    EXPECT_FALSE(TAG_ask_pointer_of_tag(scalar) || TAG_ask_pointer_of_tag(object));
}

}  // namespace
