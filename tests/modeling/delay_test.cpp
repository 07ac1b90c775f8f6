// While a part's model update is delayed, its features wait with changed values.
#include "corebase/cfi.h"
#include "featurecore/update_marks.h"
#include "groupwork/group.h"
#include "modelstore/behind.h"
#include "modelstore/duc.h"
#include "modelstore/part_file.h"
#include "qdutilsint/modeling/delay_messages.h"
#include "tests/support/model.h"
#include "toolshelf/feature_info.h"
#include "toolshelf/listwin.h"
#include "undoledger/undo.h"
#include "widgetry/session/answer.h"

using namespace QDS::ModlUtilsUI;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

// Each test starts from a part that is built and then delayed, so edits made through set() or
// height() wait until end() is called.
class Delay : public Model {
protected:
    Delay() {
        CONTEXT_set_root_part(part);
        // block and ball are made by their member initializers before this body runs, so this
        // update builds them. The delay is turned on only afterwards; otherwise the tests would
        // not start from finished shapes.
        EXPECT_EQ(UPDATE_do_update(), 0);
        DUC_delay_model(part, true);
    }
    // Lifting the delay and updating belong together here: the update builds what waited, and its
    // error code is returned, so a bad value accepted earlier shows up at this point.
    int end() const {
        DUC_delay_model(part, false);
        return UPDATE_do_update();
    }
    // Looks the body up by name, and at() throws if there is none. After the block is renamed its
    // body must be asked for under the new name.
    double volume() const { return volumes().at("Block body"); }
    // Index 1 is the height in the list given to make() below. With depth 20 and width 40, each
    // unit of height adds 800 to the volume, so the initial 10 gives 8000.
    int height(const std::string& formula) const { return set(block, 1, formula); }
    // Takes the answers that are already there first, so that the returned text comes from show()
    // alone.
    static std::string told(void (*show)()) {
        UI_take_answers();
        show();
        return UI_take_answers();
    }

    MODL_feature* const block = make("Block", {}, {{"depth", 20}, {"height", 10}, {"width", 40}});
    MODL_feature* const ball = make("Sphere", {}, {{"diameter", 2}, {"x", 100}});
};

TEST_F(Delay, ManyValuesChangeAndThePartIsBuiltOnce) {
    const auto before = shapes();
    // Four edits of one feature leave a single entry for it in the waiting list, and none of them
    // touches the shapes.
    for (const char* formula : {"11", "12", "13", "14"}) EXPECT_EQ(height(formula), 0);
    EXPECT_EQ(set(ball, 0, "4"), 0);
    EXPECT_EQ(shapes(), before);
    EXPECT_THAT(DUC_ask_waiting(part), testing::UnorderedElementsAre(block->tag(), ball->tag()));
    // The list window is cleared first, so that the lines returned are about this feature only.
    const auto status = [](FEATURE_RECORD* feature) {
        LISTWIN_clear();
        JAUTL_FEATURE_INFO_output_feature_info(feature);
        return LISTWIN_ask_lines();
    };
    EXPECT_THAT(status(ball), testing::Contains(testing::MatchesRegex("Status +Out of Date")));
    // Going back to the built diameter of 2 takes the ball off the waiting list without any build.
    EXPECT_EQ(set(ball, 0, "2"), 0);  // as it was
    EXPECT_THAT(status(ball), testing::Contains(testing::MatchesRegex("Status +Up to Date")));
    EXPECT_THAT(DUC_ask_waiting(part), testing::ElementsAre(block->tag()));
    // The new name reaches the body at once, which is why "Plate body" is looked up below. The
    // rename neither adds to the waiting list nor makes the update build what is on it.
    block->SetName("Plate");  // nothing to build for
    EXPECT_EQ(UPDATE_do_update(), 0);
    EXPECT_EQ(shapes(), before);
    EXPECT_EQ(end(), 0);
    // Only the last height, 14, counts; 11 to 13 were never built.
    EXPECT_EQ(volumes().at("Plate body"), 20 * 14 * 40);
    // The delay is off now, so this edit is built without a call of end().
    EXPECT_EQ(height("5"), 0);
    EXPECT_EQ(volumes().at("Plate body"), 20 * 5 * 40);
}

TEST_F(Delay, WhatComesToUseSomethingOutOfDateIsSoTooUntilUndone) {
    EXPECT_EQ(height("11"), 0);
    // The update runs inside the undo change and keep() retains it, so one undo takes back the
    // group together with its state.
    const auto make_group = [&](const char* member) {
        UNDO_change change("Group");
        const tag_t group = GROUP_create(part, "GROUP", {tags().at(member)});
        EXPECT_EQ(UPDATE_do_update(), 0);
        change.keep();
        return group;
    };
    // The sphere was not edited, so a group of its body is up to date although the block is
    // waiting.
    EXPECT_FALSE(DUC_is_behind(make_group("Sphere body")));
    const tag_t group = make_group("Block body");
    EXPECT_TRUE(DUC_is_behind(group));
    // The tag is kept over undo and redo: a group that is undone does not count as behind, and the
    // redo brings its state back too.
    UNDO_undo_latest();
    EXPECT_FALSE(DUC_is_behind(group));
    UNDO_redo_latest();
    EXPECT_TRUE(DUC_is_behind(group));
    // With the built height of 10 restored, the block no longer waits, and the group that uses its
    // body is cleared along with it.
    EXPECT_EQ(height("10"), 0);  // as it was
    EXPECT_FALSE(DUC_is_behind(group));
}

TEST_F(Delay, AnyOtherChangeBuildsAllThatWaits) {
    // Creating, suppressing and deleting a feature each make the next update build the waiting
    // height as well, although the delay is still on.
    const std::function<void()> changes[] = {
        [&] {
            // This hole takes away less than a millionth of a unit of volume, so the volumes below
            // can ignore it.
            make("Hole", {block}, {{"depth", 1}, {"diameter", 0.001}, {"x", 5}, {"y", 5}});
        },
        [&] { ball->SetSuppressed(true); },
        [&] { UPDATE_log_entity_to_delete(OM_ask_object_tag(FREC_ask_features_of_part(part).back())); },
    };
    int size = 10;
    for (const auto& change : changes) {
        EXPECT_EQ(height(std::to_string(++size)), 0);
        // The edit is still waiting here: in the first round size is 11 and the volume is still
        // 8000, below 8799. After the change and the update it is 8800.
        EXPECT_LT(volume(), 800 * size - 1);
        change();
        EXPECT_EQ(UPDATE_do_update(), 0);
        EXPECT_NEAR(volume(), 800 * size, 0.1);
        EXPECT_THAT(DUC_ask_waiting(part), IsEmpty());
    }
}

TEST_F(Delay, WhatStandsOnAFeatureWaitsWithIt) {
    // A new feature is built by the update in spite of the delay, so the hole starts out up to
    // date.
    const auto* hole = make("Hole", {block}, {{"depth", 1}, {"diameter", 2}, {"x", 5}, {"y", 5}});
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXPECT_FALSE(FREC_is_out_of_date(hole));
    EXPECT_EQ(height("11"), 0);
    EXPECT_TRUE(FREC_is_out_of_date(hole));
    EXPECT_FALSE(FREC_is_out_of_date(ball));
    // Asks by the tag of a face or body found by its name, whereas FREC_is_out_of_date() is given
    // the feature itself.
    const auto is_seen = [this](const char* name) { return FREC_is_seen_out_of_date(find(name)->tag()); };
    EXPECT_TRUE(is_seen("Hole wall") && is_seen("Block side 1") && is_seen("Block body"));
    EXPECT_FALSE(is_seen("Sphere body"));
    EXPECT_EQ(end(), 0);
    EXPECT_FALSE(FREC_is_out_of_date(hole));
    EXPECT_FALSE(is_seen("Block body"));
}

TEST_F(Delay, ReachesTheBodyOfAHoleThatALargerOneHasSwallowed) {
    const auto* small = make("Hole", {block}, {{"depth", 1}, {"diameter", 2}, {"x", 9}, {"y", 9}}, "Small");
    // Same centre and depth but twice the diameter, so no wall of the small hole is left. The body
    // must then be reached without going through a face of that hole.
    make("Hole", {block}, {{"depth", 1}, {"diameter", 4}, {"x", 9}, {"y", 9}}, "Large");
    ASSERT_EQ(UPDATE_do_update(), 0);
    ASSERT_FALSE(find("Small wall"));
    const tag_t body = find("Block body")->tag();
    EXPECT_FALSE(DUC_is_behind(body));
    // Index 1 is the diameter. The edit only waits, but the body has to count as behind from now
    // on.
    EXPECT_EQ(set(small, 1, "6"), 0);
    EXPECT_TRUE(DUC_is_behind(body));
}

TEST_F(Delay, IsUndoneWithWhatWaits) {
    // The number of this mark is kept so that the test can later go back past "End" to the state
    // before the edit.
    const int first = UNDO_QD_set_mark(UNDO_visible, "Edit");
    EXPECT_EQ(height("20"), 0);
    UNDO_QD_set_mark(UNDO_visible, "End");
    EXPECT_EQ(end(), 0);
    EXPECT_EQ(volume(), 16000);
    // Goes back to "End", which restores the old shape, the delay and the waiting height. The
    // update after it therefore builds nothing and the volume stays 8000.
    UNDO_undo_latest();
    EXPECT_EQ(UPDATE_do_update(), 0);
    EXPECT_TRUE(DUC_AreModelUpdatesDelayed());
    EXPECT_EQ(volume(), 8000);
    EXPECT_THAT(DUC_ask_waiting(part), testing::ElementsAre(block->tag()));
    // Now the edit itself is gone too, so the end() below has nothing to build.
    EXPECT_EQ(UNDO_QD_undo_to_mark(first), 0);
    EXPECT_THAT(DUC_ask_waiting(part), IsEmpty());
    EXPECT_EQ(end(), 0);
    EXPECT_EQ(volume(), 8000);
}

TEST_F(Delay, AValueThatFailsDoesSoAtItsEnd) {
    // The negative height is accepted for now, because nothing is built from it until end().
    EXPECT_EQ(height("-1"), 0);
    EXPECT_EQ(set(ball, 0, "4"), 0);
    // The failed end is taken back to this mark, which also turns the delay on again. The user can
    // then correct the value and end once more.
    const int mark = UNDO_QD_set_mark(UNDO_hidden, "End");
    EXPECT_EQ(end(), UPDATE_failed);
    EXPECT_EQ(UNDO_QD_undo_to_mark(mark), 0);
    UNDO_QD_delete_mark(mark);
    EXPECT_TRUE(DUC_is_model_delayed(part));
    // Replaces the failing value. The ball's edit has survived the undo and is built along with
    // it: diameter 4 gives 4/3 * pi * 8 = 33.510.
    EXPECT_EQ(height("20"), 0);
    EXPECT_EQ(end(), 0);
    EXPECT_EQ(volume(), 16000);
    EXPECT_NEAR(volumes().at("Sphere body"), 33.510, 0.001);
}

TEST_F(Delay, WaitsOnAfterThePartWasSavedAndOpenedAgain) {
    EXPECT_EQ(height("20"), 0);
    const std::string file = CFI_ask_temporary_directory() + "/delay.prt";
    TAG_ask<PART_part>(part)->SetFile("delay", file);
    ASSERT_EQ(PART_save(part), 0);
    PART_close(part);
    // Loading writes the new tag into the fixture's part, so volume() and end() work on the opened
    // part. block and ball belong to the closed one and must not be used from here on.
    ASSERT_EQ(PART_load(file, &part, nullptr), 0);
    EXPECT_EQ(volume(), 8000);
    EXPECT_EQ(DUC_ask_waiting(part).size(), 1u);
    // Opening a part with waiting features does not count as a modification of it.
    EXPECT_FALSE(PART_ask_modified(part));
    EXPECT_EQ(end(), 0);
    EXPECT_EQ(volume(), 16000);
}

// ---- What the user is told ----
TEST_F(Delay, TheUserHearsOfAPartThatMustBeBuiltFirst) {
    EXPECT_EQ(told(ShowIncompatiblePmarkMessageIfRequired), "");
    FREC_SetVersionCompatiblePmarks(ball, false);
    EXPECT_THAT(told(ShowIncompatiblePmarkMessageIfRequired),
                HasSubstr("Delay Model Update: model lacks data necessary for delayed model update."));
    // The ball lacks the data for a delay, so its edit is built at once even though the delay is
    // on; diameter 4 gives 33.510.
    EXPECT_EQ(set(ball, 0, "4"), 0);  // which builds it
    EXPECT_NEAR(volumes().at("Sphere body"), 33.510, 0.001);
    EXPECT_EQ(FindPartWithIncompatiblePmarks(), NULL_TAG);
    FREC_SetVersionCompatiblePmarks(ball, false);
    EXPECT_EQ(end(), 0);
    EXPECT_EQ(told(ShowIncompatiblePmarkMessageIfRequired), "");
    // Without a displayed part the search has to return NULL_TAG.
    CONTEXT_set_root_part(NULL_TAG);
    EXPECT_EQ(FindPartWithIncompatiblePmarks(), NULL_TAG);
}

TEST_F(Delay, TheUserHearsOfADeleteThatReachesOthers) {
    const auto* hole = make("Hole", {block}, {{"depth", 3}, {"diameter", 4}, {"x", 5}, {"y", 5}});
    EXPECT_EQ(UPDATE_do_update(), 0);
    // The feature is only logged for deletion while the message is asked for and then unlogged, so
    // nothing is deleted and the same features can be tried again.
    const auto told_of = [](const MODL_feature* deleted) {
        UPDATE_log_entity_to_delete(deleted->tag());
        const std::string answer = told(ShowUpdateDescendentsMessageForDelete);
        UPDATE_unlog_entity_from_delete(deleted->tag());
        return answer;
    };
    const auto warns = HasSubstr("Model Update: A feature was deleted");
    EXPECT_EQ(told_of(block), "");  // its hole goes along
    EXPECT_EQ(set(ball, 0, "3"), 0);
    EXPECT_THAT(told_of(block), warns);  // since that waits
    // The only feature that waits is the one being deleted, so no other is reached.
    EXPECT_EQ(told_of(ball), "");
    // The ball's diameter now refers to the hole's depth, 3 - 1 = 2. The value equals the built
    // one, so the ball does not wait, yet deleting the hole reaches it.
    EXPECT_EQ(set(ball, 0, OM_ask_user_name(hole->GetExpressions()[0]->tag()) + " - 1"), 0);  // 2, as before
    EXPECT_THAT(told_of(hole), warns);
    // The reference to the hole is still there, but without a delay there is no message.
    DUC_delay_model(part, false);
    EXPECT_EQ(told_of(hole), "");
}

TEST_F(Delay, TheUserHearsOnceOfAnEditThatWentToAnotherBody) {
    EXPECT_EQ(told(ShowUpdateDescendentsMessageForEdit), "");
    // Showing the message uses up this flag, so the second call below stays silent.
    CM_set_feature_changed_bodies_during_edit(true);
    EXPECT_THAT(told(ShowUpdateDescendentsMessageForEdit), HasSubstr("applied to a different body"));
    EXPECT_EQ(told(ShowUpdateDescendentsMessageForEdit), "");
    CM_set_feature_changed_bodies_during_edit(true);
    DUC_delay_model(part, false);
    // With the delay off nothing is shown, but the call still clears the flag, so no old notice
    // can turn up later.
    EXPECT_EQ(told(ShowUpdateDescendentsMessageForEdit), "");
    EXPECT_FALSE(CM_has_feature_changed_bodies_during_edit());
}

}  // namespace
