// Measures in the part: they follow what they measure, and can drive other features.
#include <cmath>
#include <tuple>

#include "corebase/cfi.h"
#include "featurecore/update_marks.h"
#include "featureops/modl.h"
#include "gaugework/measure.h"
#include "gaugework/self_measure.h"
#include "modelstore/duc.h"
#include "modelstore/exp_errors.h"
#include "modelstore/part_file.h"
#include "modelstore/update_outcome.h"
#include "modelstore/update_trial.h"
#include "navpanel/partnav_relations.h"
#include "scriptrec/measure.h"
#include "tests/support/bracket.h"
#include "undoledger/undo.h"

using namespace OrvaneOpen;
using testing::DoubleNear;
using testing::ElementsAre;

namespace {

// Puts measures into the bracket part, changes the expressions that shape it and checks that the
// measured values follow. A measure has an expression, other formulas can use its name, and these
// formulas move faces that may be measured in turn; most of what follows is about that loop being
// followed when it is open and refused when it is closed. The helper measure makes a distance,
// returns the name of its expression and leaves its feature in a field that the next call
// overwrites. RedefinedMeasure adds blocks to be driven and a way to lead a measure elsewhere, and
// CountedTrials counts the updates that a check costs.
class StoredMeasure : public Bracket {
protected:
    // Creates the measure object, makes a feature from it and then disposes of the object; the
    // feature goes on without it. A test that needs the feature of an earlier call has to copy the
    // pointer first.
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
    // Both faces belong to the one extrusion, so it is the single parent.
    EXPECT_THAT(feature->GetParents(), ElementsAre(TAG_ask<FEATURE_RECORD>(find("Extrude(3)"))));
    EXPECT_EQ(value(height), 12);
    const int mark = UNDO_QD_set_mark(UNDO_visible, "Height");
    EXPECT_EQ(set("height", "20.5"), 0);
    EXPECT_EQ(value(height), 20.5);
    UNDO_QD_undo_to_mark(mark);
    EXPECT_EQ(value(height), 12);
    // Changed once more after the undo, to show that the measure is still tied to its faces and
    // hasn't just got its old number back.
    EXPECT_EQ(set("height", "14"), 0);
    EXPECT_EQ(value(height), 14);
}

TEST_F(StoredMeasure, StaysInItsUnitWhereAnotherPartIsDisplayed) {
    const std::string height = measure(top, bottom);
    // The displayed part is in inches while the work part stays metric. A value taken in the
    // displayed unit would read 20 / 25.4, about 0.787, where 20 is expected.
    CONTEXT_set_root_part(PART_create("frame", "", PART_english));
    CONTEXT_set_work_part(part);
    EXPECT_EQ(set("height", "20"), 0);
    EXPECT_NEAR(value(height), 20, 1e-9);
}

TEST_F(StoredMeasure, DrivesFeaturesWithinOneUpdate) {
    const std::string height = measure(top, bottom);
    // The pocket becomes 12 / 4 = 3 deep. With height 16 the first measure, the pocket and the
    // second measure have to be worked out in this order to arrive at 4.
    EXPECT_EQ(set("pocket_depth", height + " / 4"), 0);
    const std::string depth = measure(top, find("Hole(5) bottom"));
    EXPECT_EQ(value(depth), 3);
    EXPECT_EQ(set("height", "16"), 0);
    EXPECT_THAT(value(depth), DoubleNear(4, 1e-9));
}

TEST_F(StoredMeasure, DrivesAChainOfAnyLength) {
    constexpr int links = 15;
    std::string length = measure(top, bottom);
    // Each block is one larger than the measure before it and is then measured itself, so 15 links
    // turn a height of 20 into 35. An update with a fixed small number of passes would stop short
    // of the last block.
    for (int i = 0; i < links; ++i) {
        const std::string name = "Block " + std::to_string(i);
        MODL_feature* block = MODL_create_feature(part, "Block", name.c_str(), {});
        for (const char* role : {"depth", "width", "height"})
            block->AddParameter(role, EXP_create(part, std::string(role) + std::to_string(i), length + " + 1"));
        // The faces that find looks for below come into being with this update.
        ASSERT_EQ(UPDATE_do_update(), 0);
        length = measure(find(name + " top"), find(name + " bottom"));
    }
    EXPECT_EQ(set("height", "20"), 0);
    EXPECT_NEAR(value(length), 20 + links, 1e-9);
}

TEST_F(StoredMeasure, CantDriveWhatItMeasures) {
    const std::string depth = measure(top, find("Hole(5) bottom"));
    const int mark = UNDO_QD_set_mark(UNDO_visible, "Circle");
    // The 0.1 keeps the two from ever agreeing: a depth of 4 asks for 4.1, which measures 4.1 and
    // asks for 4.2. Without it they would settle at once and the update would have nothing to
    // refuse.
    EXPECT_EQ(set("pocket_depth", depth + " + 0.1"), UPDATE_in_circles);
    UNDO_QD_undo_to_mark(mark);
    EXPECT_EQ(value(depth), 4);
}

TEST_F(StoredMeasure, CantDriveWhatItMeasuresByWayOfAnotherPart) {
    // Another part reaches the expression by the name of the part in quotes, two colons and the
    // name of the expression.
    const std::string measured = "\"bracket\"::" + measure(top, bottom);
    EXP_create(PART_create("frame", "", PART_metric), "gap", measured);
    EXPECT_EQ(set("height", "\"frame\"::gap"), 0);  // they agree, and so no update fails
    // Finds the circle by way of the frame although the update went through: height takes gap, gap
    // takes the measure and the measure takes height.
    EXPECT_EQ(MEASURE_check_not_measured_on_itself(EXP_generic_ask_exp_of_var(part, "height")), EXP_circular);
    // A plain number opens the circle again. The pocket may then follow the same measure, as its
    // depth doesn't move the top or the bottom.
    EXPECT_EQ(set("height", "12"), 0);
    EXPECT_EQ(set("pocket_depth", "\"frame\"::gap / 3"), 0);
    EXPECT_EQ(MEASURE_check_not_measured_on_itself(EXP_generic_ask_exp_of_var(part, "pocket_depth")), 0);
}

class RedefinedMeasure : public StoredMeasure {
protected:
    // Names each expression after the block and the role, as in blockheight, and tests look them
    // up by that name. The block is 10 by 10; height and z may be formulas. It ends with an
    // update, so its faces can be found right after.
    void add_block(const std::string& name, const std::string& height, const std::string& z = "0") {
        MODL_feature* block = MODL_create_feature(part, "Block", name.c_str(), {});
        const std::pair<const char*, std::string> sizes[]{
            {"depth", "10"}, {"width", "10"}, {"height", height}, {"z", z}};
        for (const auto& [role, formula] : sizes) block->AddParameter(role, EXP_create(part, name + role, formula));
        EXPECT_EQ(UPDATE_do_update(), 0);
    }
    // Points an existing measure at two other faces, so that its expression keeps its name and the
    // formulas that use it stay as they are. Returns an error code, UPDATE_in_circles where the
    // new faces depend on the measure.
    int lead(const FEATURE_RECORD* measure, const std::string& first, const std::string& second) {
        return MeasureManager.Distance.Edit(part, measure->tag(), false, find(first), find(second));
    }
};

class CountedTrials : public RedefinedMeasure {
protected:
    CountedTrials() {
        // Runs at the start of each update, trials included. It captures nothing, so the counter
        // it reaches has to be static.
        const auto count_one = [](int, void*, void*) -> void* {
            ++updates;
            return nullptr;
        };
        UPDATE_add_start_cb(count_one, nullptr);
    }
    // Starts from zero, expects the change to succeed and returns how many updates began during
    // it. Tests compare such counts with each other rather than with fixed numbers.
    static int count(const std::function<int()>& change) {
        updates = 0;
        EXPECT_EQ(change(), 0);
        return updates;
    }
    inline static int updates = 0;
};

// Else who leads a supplier's measures to his next file would wait for every bore.
TEST_F(CountedTrials, AreAsManyForManyFormulasAsForOneWhenAMeasureIsLedElsewhere) {
    const std::string depth = measure(top, find("Hole(5) bottom"));
    add_block("first", depth + " + 1");
    const int of_one = count([&] { return lead(feature, "Extrude(3) top", "Extrude(3) bottom"); });
    // Two counts of zero would be equal as well and prove nothing.
    EXPECT_GT(of_one, 0);
    for (const char* name : {"second", "third", "fourth"}) add_block(name, depth + " + 2");
    // Led back to where it was at first, now with four formulas behind it instead of one.
    EXPECT_EQ(count([&] { return lead(feature, "Extrude(3) top", "Hole(5) bottom"); }), of_one);
}

// As an expressions file or a parameter table brings them. What follows a formula among them takes one trial more.
TEST_F(CountedTrials, AreAsManyForManyNewFormulasAsForAFew) {
    std::vector<QDS::EXP_generic*> formulas;
    const auto add = [&](const char* name, const std::string& height) {
        add_block(name, height);
        formulas.push_back(EXP_generic_ask_exp_of_var(part, name + std::string("height")));
    };
    // Refers to the list and doesn't copy it, so each call checks whatever has been added by then.
    const auto check = [&] { return MEASURE_check_none_measured_on_itself(formulas); };
    const std::string height = measure(top, bottom);
    add("first", height + " + 1");
    const int of_one = count(check);
    EXPECT_GT(of_one, 0);
    for (const char* name : {"second", "third"}) add(name, height + " + 2");
    EXPECT_EQ(count(check), of_one);
    // This measure depends on a formula that is itself in the list. The three blocks that use it
    // can't be judged in the same trial as the first one, which makes two rounds in all, however
    // many blocks there are in each.
    const std::string of_first = measure(find("first top"), find("first bottom"));
    for (const char* name : {"fourth", "fifth", "sixth"}) add(name, of_first + " + 3");
    EXPECT_EQ(count(check), 2 * of_one);

    // The third block is 12 + 2 = 14 high and is now told to be as high as it measures. That
    // agrees, so the update succeeds, and the circle is left for the check to find.
    EXPECT_EQ(set("thirdheight", measure(find("third top"), find("third bottom"))), 0);
    EXPECT_EQ(check(), EXP_circular);
}

// Both follow it by the same number, and so keep their distance.
TEST_F(RedefinedMeasure, CantDriveBothThingsBetweenWhichItIsTaken) {
    const std::string height = measure(top, bottom);
    // With the height at 12 the low block ends at 20.12, and the high one starts there and ends at
    // 30.12. The distance between their tops is 10 whatever the measure says, so a trial that
    // looked at the distance alone would see no change.
    add_block("low", "20 + " + height + " / 100");
    add_block("high", "10", "20 + " + height + " / 100");
    EXPECT_EQ(lead(feature, "low top", "high top"), UPDATE_in_circles);
    // A refused redefinition leaves the measure on its old faces.
    EXPECT_EQ(value(height), 12);
    EXPECT_EQ(lead(feature, "Extrude(3) top", "Hole(5) bottom"), 0);
    // Needed before the value is read: the redefinition has been accepted, and the update brings
    // the new distance, 4.
    EXPECT_EQ(UPDATE_do_update(), 0);
    EXPECT_EQ(value(height), 4);
}

// The first one can't show that it moves the block, since the second one moves as much with it.
TEST_F(RedefinedMeasure, ShowsACircleThroughAnotherMeasure) {
    const std::string first = measure(top, bottom);
    // Copied, as the next call of measure puts its own feature into the field.
    const FEATURE_RECORD* const redefined = feature;
    const std::string second = measure(top, bottom);
    const FEATURE_RECORD* const other = feature;
    add_block("block", "20");
    EXPECT_EQ(lead(redefined, "block top", "block bottom"), 0);
    EXPECT_EQ(lead(other, "block top", "block bottom"), 0);
    // Both measures read 20 here, so their difference is 0 and the height stays 20, which lets the
    // formula pass.
    EXPECT_EQ(set("blockheight", "20 + (" + first + " - " + second + ") / 100"), 0);
    // With the first measure back at 12 the second no longer cancels against it: the block's
    // height depends on the second measure, which is taken on that very block. The refusal names a
    // circle that doesn't run through the measure being led.
    EXPECT_EQ(lead(redefined, "Extrude(3) top", "Extrude(3) bottom"), UPDATE_in_circles);
}

// The trials for a circle are updates, too.
TEST_F(StoredMeasure, LeavesToTheUpdateWhatWaitsForIt) {
    const std::string height = measure(top, bottom);
    QDS::EXP_generic* const depth = EXP_generic_ask_exp_of_var(part, "pocket_depth");
    const tag_t axis = find("Datum Axis(7)");
    // Two kinds of change wait here, a deletion and an edited formula. A trial that ran them for
    // good, or cleared the list behind it, would lose one or the other.
    UPDATE_log_entity_to_delete(axis);
    EXPECT_TRUE(EXP_edit(depth, height + " / 4"));
    const auto waiting = UPDATE_ask_waiting_changes();
    EXPECT_TRUE(waiting.contains(depth->tag()));
    EXPECT_EQ(MEASURE_check_not_measured_on_itself(depth), 0);
    // The same set as before the check, and the deletion must still happen in the update below.
    EXPECT_EQ(UPDATE_ask_waiting_changes(), waiting);
    EXPECT_EQ(UPDATE_do_update(), 0);
    EXPECT_FALSE(TAG_ask_pointer_of_tag(axis));
}

TEST_F(StoredMeasure, NobodyHearsWhatComesOfTrials) {
    // Static, because neither of the two lambdas below captures anything.
    static int told = 0;
    QDS::EXP_generic* const depth = EXP_generic_ask_exp_of_var(part, "pocket_depth");
    EXPECT_TRUE(EXP_edit(depth, measure(top, bottom) + " / 4"));
    // Stands in at the stage of the measures and announces an outcome each time it is run. During
    // trials such announcements have to be dropped; after a real update they are delivered.
    UPDATE_register_evaluator(UPDATE_measures, [](const std::vector<tag_t>& changed) {
        UPDATE_tell_outcome(changed.front(), [] { ++told; });
        return 0;
    });
    EXPECT_EQ(MEASURE_check_not_measured_on_itself(depth), 0);
    EXPECT_EQ(told, 0);
    EXPECT_EQ(UPDATE_do_update(), 0);
    EXPECT_GT(told, 0);
}

TEST_F(StoredMeasure, StaysAsSavedWherePartsWereChangedApartAndFollowEachOther) {
    const auto file = [](const char* name) { return CFI_ask_temporary_directory() + "/" + name + ".prt"; };
    const auto value_in = [](tag_t part, const char* name) {
        // Expects a number; std::get throws for a value of another kind.
        return std::get<QDS::Formula::Number>(EXP_generic_ask_exp_of_var(part, name)->GetValue()).value;
    };
    EXPECT_EQ(set("blend_radius", "3"), 0);  // which goes with any height
    const std::string measured = measure(top, bottom);
    ASSERT_EQ(PART_save_as(part, file("bracket")), 0);
    tag_t frame = PART_create("frame", file("frame").c_str(), PART_metric);
    EXP_create(frame, "gap", "\"bracket\"::" + measured);
    QDS::EXP_generic* wanted = EXP_create(frame, "wanted", "12");
    // From here height takes wanted from the frame, while gap takes the measured height from the
    // bracket. That is no circle yet, as wanted is a plain 12.
    EXPECT_EQ(set("height", "\"frame\"::wanted"), 0);
    ASSERT_EQ(PART_save(part), 0);
    PART_close(part);
    // The bracket is closed, so gap has its last value and wanted becomes 12 + 20 = 32. The circle
    // is closed on disk without any update having seen both halves of it.
    EXPECT_TRUE(EXP_edit(wanted, "gap + 20"));
    EXPECT_EQ(UPDATE_do_update(), 0);
    ASSERT_EQ(PART_save(frame), 0);
    PART_close(frame);

    KQ_PART_load_status_s status;
    // Loading the frame brings the bracket along, and the two no longer agree: height is 12 where
    // wanted says 32. Going round would add 20 each time, so the load reports it and leaves both
    // as saved.
    ASSERT_EQ(PART_load(file("frame"), &frame, &status), 0);
    const tag_t bracket = PART_ask_part_of_filename(file("bracket"));
    ASSERT_TRUE(bracket);
    ASSERT_EQ(status.entries.size(), 1u);
    EXPECT_EQ(status.entries[0].code, UPDATE_in_circles);
    EXPECT_THAT(ERROR_decode(UPDATE_in_circles),
                testing::AllOf(testing::HasSubstr("height=\"frame\"::wanted in bracket"),
                               testing::HasSubstr("gap=\"bracket\"::")));
    EXPECT_EQ(value_in(bracket, "height"), 12);
    EXPECT_EQ(value_in(frame, "wanted"), 32);
    // Neither counts as modified, while the height is marked as out of date, so the disagreement
    // is known without a change to save.
    EXPECT_FALSE(PART_ask_modified(bracket) || PART_ask_modified(frame));
    EXPECT_TRUE(DUC_is_object_out_of_date(EXP_generic_ask_exp_of_var(bracket, "height")->tag()));
    EXPECT_THAT(FREC_ask_parts_out_of_date(bracket), ElementsAre(bracket));

    // Edits, updates and keeps the change if the update succeeds. Otherwise the change is taken
    // back when it goes out of scope, and the refused formula doesn't stay behind.
    const auto edit = [](tag_t part, const char* name, const char* formula) {
        UNDO_change change("Edit");
        EXPECT_TRUE(EXP_edit(EXP_generic_ask_exp_of_var(part, name), formula));
        const int error = UPDATE_do_update();
        if (!error) change.keep();
        return error;
    };
    EXPECT_EQ(edit(bracket, "hole_diameter", "9"), 0);  // has nothing to do with it
    EXPECT_EQ(edit(frame, "wanted", "gap + 21"), UPDATE_in_circles);
    EXPECT_EQ(edit(bracket, "hole_diameter", "8"), 0);  // what was refused doesn't stand in the way
    {
        const UNDO_change change("Edit");
        // Edited without an update, and saved in that state. The new formula gives 12 + 21 = 33
        // from the gap as it stands, and the height doesn't follow. The change isn't kept, so the
        // block ends with the old formula.
        EXPECT_TRUE(EXP_edit(EXP_generic_ask_exp_of_var(frame, "wanted"), "gap + 21"));
        EXPECT_EQ(PART_save(frame), 0);  // nobody's work is kept from the disk
        EXPECT_EQ(value_in(frame, "wanted"), 33);
        EXPECT_EQ(value_in(bracket, "height"), 12);  // and none gets how far it went round
        EXPECT_TRUE(DUC_is_object_out_of_date(EXP_generic_ask_exp_of_var(bracket, "height")->tag()));
    }
    ASSERT_EQ(PART_save_as(frame, file("another_frame")), 0);
    EXPECT_EQ(edit(bracket, "hole_diameter", "9"), 0);  // a new name doesn't stand in the way either
    EXPECT_EQ(PART_save(bracket), 0);
    EXPECT_EQ(edit(bracket, "hole_diameter", "8"), 0);  // nor does a save
    // A plain number opens the circle, and the height that was left at 12 catches up.
    EXPECT_EQ(edit(frame, "wanted", "25"), 0);
    EXPECT_EQ(value_in(bracket, "height"), 25);
}

TEST_F(StoredMeasure, IsAmongTheUsersOfAFaceAndOfItsPieces) {
    const tag_t side = find("Extrude(3) side 1");
    measure(side, top);
    EXPECT_THAT(PARTNAV_ask_children_features_of_general_object(side), ElementsAre(feature));
    EXPECT_EQ(set("pocket_depth", "height"), 0);
    // The pocket now goes right through and is wider than the body at this side, which cuts the
    // face in two. Its pieces are other entities than the one measured, and still each of them has
    // to lead to the measure.
    EXPECT_EQ(set("pocket_diameter", "45"), 0);
    const auto pieces = RM_ask_present(TAG_ask<QDS::RM_entity>(side));
    EXPECT_EQ(pieces.size(), 2u);
    for (const QDS::RM_entity* piece : pieces)
        EXPECT_THAT(PARTNAV_ask_children_features_of_general_object(piece->tag()), ElementsAre(feature));
}

TEST_F(StoredMeasure, PiecesThatHaveGrownTogetherCountOnce) {
    // Finds the pieces by name and expects two, so it must be called while the pocket is wide
    // enough to split the side.
    const auto pieces_of = [this](const std::string& whole) {
        std::vector<tag_t> pieces;
        for (const QDS::RM_entity* entity : RM_ask_entities_of_part(part))
            if (entity->GetUserObjectName().starts_with(whole + " at ")) pieces.push_back(entity->tag());
        EXPECT_EQ(pieces.size(), 2u) << whole;
        return pieces;
    };
    // Depth first, then diameter: a pocket that goes all the way through splits the whole height
    // of the side.
    EXPECT_EQ(set("pocket_depth", "height"), 0);
    EXPECT_EQ(set("pocket_diameter", "45"), 0);
    tag_t faces = NULL_TAG, curves = NULL_TAG, area = NULL_TAG, length = NULL_TAG;
    ASSERT_EQ(MeasureManager.FaceProperties.Create(part, NULL_TAG, 0, {NULL_TAG, NULL_TAG}, 1,
                                                   pieces_of("Extrude(3) side 1"), &faces),
              0);
    ASSERT_EQ(MeasureManager.Length.Create(part, NULL_TAG, 0, pieces_of("Extrude(3) side 1 / top"), &curves), 0);
    ASSERT_EQ(MeasureFaces.CreateFeature(faces, &area), 0);
    ASSERT_EQ(MeasureLength.CreateFeature(curves, &length), 0);
    const double gap = 2 * std::sqrt(22.5 * 22.5 - 20 * 20);
    // At diameter 20 the two measured pieces are one face again, and its 68 must count once and
    // not as 136. Its area is 12 * 68 = 816 and its perimeter 2 * 68 + 12 * 2 = 160. At 45 about
    // 47.38 of the length remains, with four upright ends instead of two. The return to 20 shows
    // that the pieces can part and join repeatedly.
    for (const auto& [diameter, sum, ends] : {std::tuple("20", 68.0, 2), {"45", 68 - gap, 4}, {"20", 68.0, 2}}) {
        EXPECT_EQ(set("pocket_diameter", diameter), 0);
        EXPECT_THAT(SCALAR_ask(length)->GetResult().values, ElementsAre(DoubleNear(sum, 1e-6)));
        EXPECT_THAT(SCALAR_ask(area)->GetResult().values,
                    ElementsAre(DoubleNear(12 * sum, 1e-6), DoubleNear(2 * sum + 12 * ends, 1e-6)));
    }
}

TEST_F(StoredMeasure, HasOnlyTheResultsThatOneCanChoose) {
    // Faces have two results, area and perimeter, so 0 and 1 can be chosen and the neighbours on
    // both sides are refused. A refusal leaves the name empty.
    for (const auto& [choice, is_one] : {std::pair(-1, false), {0, true}, {1, true}, {2, false}}) {
        tag_t object = NULL_TAG;
        std::string name;
        ASSERT_EQ(MeasureManager.FaceProperties.Create(part, NULL_TAG, 0, {NULL_TAG, NULL_TAG}, 1, {top}, &object), 0);
        EXPECT_EQ(MeasureFaces.CreateExpression(object, choice, &name) == 0, is_one) << choice;
        EXPECT_EQ(name.empty(), !is_one) << choice;
    }
}

TEST_F(StoredMeasure, OutlivesWhatItMeasures) {
    const std::string gap = measure(find("Hole(4) wall"), find("Hole(5) wall"));
    EXPECT_FALSE(DLOG__measure_inputs_lost(feature));
    const double before = value(gap);
    const int mark = UNDO_QD_set_mark(UNDO_visible, "Delete");
    // Deletes the feature that owns one of the two walls. The measure remains, reports its loss
    // and keeps its last value, so that formulas using it still have a number.
    UPDATE_log_entity_to_delete(find("Hole(4)"));
    EXPECT_EQ(UPDATE_do_update(), 0);
    EXPECT_TRUE(DLOG__measure_inputs_lost(feature));
    EXPECT_EQ(value(gap), before);
    UNDO_QD_undo_to_mark(mark);
    EXPECT_FALSE(DLOG__measure_inputs_lost(feature));
    // Shows that the undo tied the measure to its wall again, and didn't merely clear the report.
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
    // Tags are taken before the deletion, since the pointers can't be used after it; a tag can
    // still be asked and then gives null.
    const tag_t scalar = SCALAR_ask(feature->tag())->tag();
    OM_delete_object(feature);
    OM_delete_object(EXP_generic_ask_exp_of_var(part, name));
    EXPECT_FALSE(TAG_ask_pointer_of_tag(scalar) || TAG_ask_pointer_of_tag(object));
}

}  // namespace
