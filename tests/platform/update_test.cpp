// Parts, features, the update cycle, undo marks and the journal together.
#include "modelstore/update.h"

#include <gmock/gmock.h>

#include "corebase/error.h"
#include "corebase/heap.h"
#include "featurecore/frec.h"
#include "modelstore/context.h"
#include "modelstore/exp.h"
#include "modelstore/update_undone.h"
#include "scriptrec/update.h"
#include "tests/support/automation.h"
#include "undoledger/showing.h"
#include "undoledger/undo_marks.h"
#include "undoledger/undo_storage.h"

using testing::ElementsAre;

namespace {

std::vector<std::string> story;

class Observer : public QDS::OM::TaggedObject {
public:
    QDS::OM::LinkSet<QDS::OM::Object> m_observed{1, "observed", QDS::OM::observing};
    void notify_on_update(Object* object, QDS::OM::ChangedFlags, bool* must_update) override {
        story.push_back("report " + OM_ask_user_name(object->tag()));
        *must_update = true;
    }
    int update() override {
        story.push_back("update");
        return 0;
    }
};
const QDS::OM::Class<Observer, QDS::OM::TaggedObject> observer_class{"QDS::Test::Observer", "QDS::Test", 30};

void* tell(int, void*, void* what) {
    story.emplace_back(static_cast<const char*>(what));
    return nullptr;
}
void* tell_deleted(int, void* tag, void*) {
    story.push_back("delete " + OM_ask_user_name(*static_cast<tag_t*>(tag)));
    return nullptr;
}

class Update : public testing::Test {
protected:
    tag_t part = PART_create("bracket", "", PART_metric);
    FEATURE_RECORD* sketch = FREC_create(part, "Sketch", "Sketch(1)");
    FEATURE_RECORD* block = FREC_create(part, "Extrude", "Extrude(2)");
    FEATURE_RECORD* hole = FREC_create(part, "Hole", "Hole(3)");
    void SetUp() override {
        block->AddParent(sketch), hole->AddParent(block);
        QDS::OM::take_changes();
        story.clear();
    }
};

TEST_F(Update, RunsInItsOrder) {
    auto* observer = OM_create_object<Observer>();
    observer->m_observed.add(sketch), observer->m_observed.add(block), observer->m_observed.add(hole);
    QDS::OM::take_changes();
    UPDATE_add_start_cb(tell, const_cast<char*>("start"));
    UPDATE_add_end_cb(tell, const_cast<char*>("end"));
    UPDATE_add_apply_events_end_cb(tell, const_cast<char*>("applied"));
    CALLBACK_add_function(CALLBACK_add_reason("Update exiting"), tell, const_cast<char*>("exiting"));
    CALLBACK_add_function(CM_ask_cb_id_delete_frec(), tell_deleted, nullptr);
    UPDATE_register_evaluator(UPDATE_locks, [](const std::vector<tag_t>& changed) {
        for (const tag_t tag : changed) story.push_back("evaluate " + OM_ask_user_name(tag));
        return 0;
    });
    sketch->SetName("Profile");
    UPDATE_log_entity_to_delete(hole->tag());
    EXPECT_FALSE(UPDATE_is_list_empty());
    EXPECT_EQ(UPDATE_do_update(), 0);
    EXPECT_TRUE(UPDATE_is_list_empty() && UPDATE_is_delete_list_empty());
    story.erase(std::ranges::find(story, "evaluate QDS::Test::Observer " + std::to_string(observer->tag())));
    EXPECT_THAT(story, ElementsAre("start", "delete Hole(3)", "evaluate Profile", "report Profile", "update", "applied",
                                   "end", "exiting"));
}

TEST_F(Update, GoesRoundAgainForWhoAsksWhileItRuns) {
    static tag_t doomed = hole->tag();
    const auto delete_it = [](int, void*, void* tag) -> void* {
        if (!TAG_ask_pointer_of_tag(*static_cast<tag_t*>(tag))) return nullptr;
        UPDATE_log_entity_to_delete(*static_cast<tag_t*>(tag));
        EXPECT_EQ(UPDATE_do_update(), 0);
        return nullptr;
    };
    UPDATE_add_end_cb(delete_it, &doomed);
    EXPECT_EQ(UPDATE_do_update(), 0);
    EXPECT_THAT(FREC_ask_features_of_part(part), ElementsAre(sketch, block));
}

TEST_F(Update, DeletingAFeatureTakesWhatIsBuiltOnItAndUndoBringsItBack) {
    const int mark = UNDO_QD_set_mark(UNDO_visible, "Delete");
    EXPECT_EQ(OrvaneOpen::Update.AddToDeleteList.journalled(block->tag()), 0);
    EXPECT_EQ(OrvaneOpen::Update.DoUpdate.journalled(mark), 0);
    EXPECT_THAT(FREC_ask_features_of_part(part), ElementsAre(sketch));
    EXPECT_THAT(JAM_ask_journal(), ElementsAre("OrvaneOpen.Update.AddToDeleteList(\"Extrude(2)\")",
                                               "OrvaneOpen.Update.DoUpdate(" + std::to_string(mark) + ")"));
    EXPECT_EQ(UNDO_undo_latest(), "Delete");
    EXPECT_THAT(FREC_ask_features_of_part(part), ElementsAre(sketch, block, hole));
    EXPECT_THAT(sketch->GetChildren(), ElementsAre(block));
    EXPECT_EQ(UNDO_undo_latest(), "");
    JAM_fail_next("OrvaneOpen.Update.DoUpdate", 670024);
    EXPECT_EQ(OrvaneOpen::Update.DoUpdate(mark), 670024);
    EXPECT_EQ(OrvaneOpen::Update.DoUpdate(mark), 0);
}

TEST_F(Update, AChangeIsTakenBackUnlessItIsKept) {
    {
        UNDO_change change("Rename");
        sketch->SetName("Wrong");
    }
    EXPECT_EQ(sketch->GetUserObjectName(), "Sketch(1)");
    {
        UNDO_change change("Rename");
        sketch->SetName("Right");
        change.keep();
    }
    EXPECT_EQ(sketch->GetUserObjectName(), "Right");
    EXPECT_EQ(UNDO_undo_latest(), "Rename");
    EXPECT_EQ(sketch->GetUserObjectName(), "Sketch(1)");
}

TEST_F(Update, StepsUnderWhichNothingChangedAreNone) {
    const auto rename = [this](const char* step, const char* name) {
        UNDO_change change(step);
        sketch->SetName(name);
        UPDATE_do_update();
        change.keep();
    };
    rename("Rename", "Plan");
    const bool modified = PART_ask_modified(part);
    const std::uint64_t revision = TAG_ask<PART_part>(part)->GetRevision();
    rename("Rename to the same", "Plan");
    EXPECT_EQ(UNDO_QD_ask_mark_name(UNDO_QD_ask_latest_mark()), "Rename");
    EXPECT_EQ(TAG_ask<PART_part>(part)->GetRevision(), revision);
    EXPECT_TRUE(modified);

    UNDO_QD_set_mark(UNDO_visible, "Looked at");
    EXPECT_EQ(UNDO_undo_latest(), "Rename");
    EXPECT_EQ(sketch->GetUserObjectName(), "Sketch(1)");
    UNDO_QD_set_mark(UNDO_visible, "Looked at");
    EXPECT_EQ(UNDO_undo_latest(), "");
}

TEST_F(Update, RedoGoesForwardAgainUntilSomethingNewChanges) {
    const auto rename = [this](const char* step, const char* name, bool keep = true) {
        UNDO_change change(step);
        sketch->SetName(name);
        if (keep) change.keep();
    };
    rename("First", "Plan"), rename("Second", "Layout");
    const std::uint64_t revision = TAG_ask<PART_part>(part)->GetRevision();
    for (int i = 0; i < 3; ++i) {
        EXPECT_EQ(UNDO_undo_latest(), "Second");
        EXPECT_EQ(UNDO_undo_latest(), "First");
        rename("Cancelled", "Wrong", false);
        UNDO_QD_set_mark(UNDO_visible, "Looked at");
        UNDO_free_excess();
        EXPECT_EQ(UNDO_redo_latest().name, "First");
        EXPECT_EQ(sketch->GetUserObjectName(), "Plan");
        EXPECT_EQ(UNDO_redo_latest().name, "Second");
        EXPECT_EQ(sketch->GetUserObjectName(), "Layout");
        EXPECT_EQ(TAG_ask<PART_part>(part)->GetRevision(), revision);
        EXPECT_EQ(UNDO_redo_latest().name, "");
    }
    UNDO_undo_latest();
    rename("New", "Base");
    EXPECT_EQ(UNDO_redo_latest().name, "");

    UNDO_free_excess();  // its command is over
    UNDO_QD_enable_redo_for_command(0);
    rename("Elsewhere", "Foundation");
    UNDO_free_excess();
    rename("Last", "Floor");
    for (const char* step : {"Last", "Elsewhere", "New"}) EXPECT_EQ(UNDO_undo_latest(), step);
    EXPECT_EQ(UNDO_redo_latest().obstacle, "");
    EXPECT_NE(UNDO_redo_latest().obstacle, "");
    EXPECT_EQ(sketch->GetUserObjectName(), "Base");
}

TEST_F(Update, RedoOutlivesWhatIsOnlyShown) {
    const tag_t other = PART_create("other", "", PART_metric);
    CONTEXT_set_root_part(part);
    const auto rename = [this](const char* name) {
        UNDO_change change("Rename");
        sketch->SetName(name);
        change.keep();
    };
    const auto display = [](tag_t shown) {
        UNDO_showing change("Displayed Part");
        CONTEXT_set_root_part(shown);
        change.keep();
    };
    const auto end_command = [] { UNDO_free_excess(); };
    rename("Plan"), end_command();
    for (const bool goes_back : {true, false}) {
        EXPECT_EQ(UNDO_undo_latest(), "Rename");
        end_command(), display(other), end_command(), display(NULL_TAG), end_command();
        if (goes_back) {
            for (const tag_t before : {other, part}) {
                EXPECT_EQ(UNDO_undo_latest(), "Displayed Part");
                EXPECT_EQ(CONTEXT_ask_root_part(), before);
            }
            for (const tag_t after : {other, NULL_TAG}) {
                EXPECT_EQ(UNDO_redo_latest().name, "Displayed Part");
                EXPECT_EQ(CONTEXT_ask_root_part(), after);
            }
        }
        EXPECT_EQ(UNDO_redo_latest().name, "Rename");
        EXPECT_EQ(CONTEXT_ask_root_part(), part) << "where the undo had ended";
        EXPECT_EQ(sketch->GetUserObjectName(), "Plan");
    }
    rename("Layout"), UNDO_undo_latest(), display(other), UNDO_undo_latest();
    EXPECT_EQ(UNDO_undo_latest(), "Rename") << "further back than what was shown";
    for (const char* name : {"Plan", "Layout"}) {
        EXPECT_EQ(UNDO_redo_latest().name, "Rename");
        EXPECT_EQ(sketch->GetUserObjectName(), name);
    }
    EXPECT_EQ(UNDO_redo_latest().name, "");
    UNDO_undo_latest(), rename("Layout"), display(other);
    EXPECT_EQ(UNDO_redo_latest().name, "") << "the part has changed";
    EXPECT_EQ(sketch->GetUserObjectName(), "Layout");
    end_command(), UNDO_QD_enable_redo_for_command(0), rename("Base"), end_command();
    UNDO_undo_latest(), display(part);
    EXPECT_EQ(UNDO_take_back_shown(), "") << "redo isn't possible";
}

TEST_F(Update, SeesAnUndoOrARedoOnlyWhereTheLatestUpdateHasSeenOtherwise) {
    OM_create_object<Observer>()->m_observed.add(block);
    const auto is_told = [] {
        story.clear();
        UPDATE_do_update();
        return std::ranges::count(story, "report Extrude(2)") == 1;
    };
    {
        UNDO_change change("Edit");
        sketch->SetName("Plan");
        UPDATE_log_entity_to_update(block->tag());
        change.keep();
    }
    EXPECT_TRUE(is_told());
    UNDO_undo_latest(), UNDO_redo_latest();
    EXPECT_TRUE(UPDATE_is_list_empty());
    UNDO_undo_latest();
    EXPECT_TRUE(is_told());
    UNDO_redo_latest();
    EXPECT_TRUE(is_told());
}

TEST_F(Update, TellsWhatIsNewFromWhatUndoAndRedoBringBack) {
    static const tag_t watched = block->tag();
    UPDATE_register_evaluator(UPDATE_links, [](const std::vector<tag_t>&) {
        if (UPDATE_ask_changed_flags(watched).ToInt() & UPDATE_geometry_change)
            story.push_back(UPDATE_ask_new_changed_flags(watched).ToInt() & UPDATE_geometry_change ? "new" : "known");
        return 0;
    });
    for (const bool is_seen_at_once : {true, false}) {
        SCOPED_TRACE(is_seen_at_once);
        story.clear();
        UNDO_change change("Edit");
        sketch->SetName(is_seen_at_once ? "Plan" : "Layout");
        UPDATE_log_entity_to_update(watched);
        change.keep();
        if (is_seen_at_once) UPDATE_do_update();
        for (int i = 0; i < 2; ++i) {
            UNDO_undo_latest(), UPDATE_do_update();
            UNDO_redo_latest(), UPDATE_do_update();
        }
        std::vector<std::string> told(is_seen_at_once ? 5 : 3, "known");  // without an update, its undo is no news
        told.front() = "new";
        EXPECT_EQ(story, told);
    }
}

TEST_F(Update, KnowsWhatWasUpToDateWhereUndoAndRedoLead) {
    static const tag_t watched = sketch->tag();
    UPDATE_register_evaluator(UPDATE_links, [](const std::vector<tag_t>& changed) {
        if (std::ranges::count(changed, watched))
            story.push_back(UPDATE_is_only_brought_back(watched) ? "known" : "new");
        return 0;
    });
    const auto rename = [this](const char* name) {
        UNDO_change change("Rename");
        sketch->SetName(name);
        UPDATE_do_update();
        change.keep();
    };
    rename("Plan");
    UNDO_undo_latest(), UPDATE_do_update();
    UNDO_redo_latest(), UPDATE_do_update();
    EXPECT_THAT(story, ElementsAre("new", "known", "known"));

    story.clear();
    UNDO_undo_latest(), rename("Layout");
    EXPECT_THAT(story, ElementsAre("new")) << "it has changed since";

    story.clear();
    sketch->SetName("Waiting");
    rename("Seen");
    UNDO_undo_latest(), UPDATE_do_update();
    EXPECT_THAT(story, ElementsAre("new", "new")) << "no update that stays has seen the first change";
}

TEST_F(Update, AboveTheLimitTheOldestStepsGo) {
    constexpr int megabyte = 1024 * 1024;
    UNDO_set_limit(3);
    std::string before;
    for (char letter = 'a'; letter < 'k'; ++letter) {
        before = sketch->GetUserObjectName();
        UNDO_change change("Rename");
        sketch->SetName(std::string(megabyte, letter).c_str());
        change.keep();
        UNDO_free_excess();
        EXPECT_LE(UNDO_ask_storage().memory_bytes, 3 * megabyte);
    }
    EXPECT_EQ(UNDO_QD_ask_full_mark_list(UNDO_visible).size(), 2u);
    UNDO_undo_latest();
    EXPECT_EQ(sketch->GetUserObjectName(), before);

    UNDO_set_limit(0);
    UNDO_change change("Rename");
    sketch->SetName("Plan");
    change.keep();
    UNDO_QD_set_mark(UNDO_hidden, "A dialog's own");
    UNDO_free_excess();
    EXPECT_EQ(UNDO_undo_latest(), "Rename") << "the latest stays";
}

class Needed : public QDS::OM::TaggedObject {
    void destroy() override { ERROR_raise(refusal, "", 0, "It is still needed."); }

public:
    static constexpr int refusal = 12;
};
const QDS::OM::Class<Needed, QDS::OM::TaggedObject> needed_class{"QDS::Test::Needed", "QDS::Test", 32};

TEST_F(Update, ARefusedDeletionStopsNoOtherAndNothingSkipsTheEnd) {
    auto* needed = OM_create_object<Needed>();
    const tag_t loose = FREC_create(part, "Point", "Point(4)")->tag();
    UPDATE_do_update();
    story.clear();
    UPDATE_add_end_cb(tell, const_cast<char*>("end"));
    UPDATE_log_entity_to_delete(needed->tag());
    UPDATE_log_entity_to_delete(loose);
    EXPECT_EQ(UPDATE_do_update(), Needed::refusal);
    EXPECT_TRUE(TAG_ask_pointer_of_tag(needed->tag()));
    EXPECT_FALSE(TAG_ask_pointer_of_tag(loose));
    EXPECT_THAT(story, ElementsAre("end"));

    UPDATE_register_evaluator(UPDATE_measures,
                              [](const std::vector<tag_t>&) -> int { throw std::runtime_error("out of order"); });
    sketch->SetName("Plan");
    EXPECT_THROW(UPDATE_do_update(), std::runtime_error);
    EXPECT_THAT(story, ElementsAre("end", "end"));
    EXPECT_FALSE(UPDATE_is_update_in_progress());
}

TEST_F(Update, WhatWasToBeDeletedIsForgottenWithItsChange) {
    {
        UNDO_change change("Delete");
        UPDATE_log_entity_to_delete(hole->tag());
    }
    UPDATE_do_update();
    EXPECT_THAT(FREC_ask_features_of_part(part), ElementsAre(sketch, block, hole));
}

TEST_F(Update, AFailingListenerDoesNotStopAnUndo) {
    const auto fail = [](int, void*) -> int { throw std::runtime_error("lost"); };
    for (const int kind : {UNDO_before_undo, UNDO_after_undo})
        UNDO_QD_register_misc_cb(kind, UNDO_any_mark, UNDO_any_visibility, fail, nullptr, nullptr);
    {
        UNDO_change change("Rename");
        sketch->SetName("Wrong");
    }
    EXPECT_EQ(sketch->GetUserObjectName(), "Sketch(1)");
    EXPECT_EQ(UNDO_QD_ask_latest_mark(), UNDO_no_mark);
}

TEST_F(Update, AClosedPartThatNoUndoCanBringBackIsForgotten) {
    constexpr long size = 100'000;
    const auto come_and_go = [] {
        const tag_t closed = PART_create("plate", "plate.prt", PART_metric);
        EXP_create(closed, std::string(size, 'x'), "1");
        PART_close(closed);
        UPDATE_do_update();
        OM_sweep();
    };
    come_and_go();
    const long before = heap_in_use();
    for (int i = 0; i < 10; ++i) come_and_go();
    EXPECT_LT(heap_in_use() - before, size);
}

TEST_F(Update, ClosingAPartTellsItsListenersFirstAndTakesItsFeatures) {
    CONTEXT_set_root_part(part);
    PART_add_delete_part_cb(
        [](int, void* tag, void*) -> void* {
            story.push_back("close " + PART_name_for_display(*static_cast<tag_t*>(tag)));
            return nullptr;
        },
        nullptr);
    const tag_t feature = hole->tag();
    PART_close(part);
    EXPECT_THAT(story, ElementsAre("close bracket"));
    EXPECT_EQ(CONTEXT_ask_work_part(), NULL_TAG);
    EXPECT_EQ(TAG_ask_pointer_of_tag(feature), nullptr);
}

}  // namespace
