// What an update tells of the changes, and what it does about a feature that fails.
#include <deque>
#include <numbers>

#include "application/dlog_comp/edit_parameters.h"
#include "corebase/error.h"
#include "modelstore/exp_failure.h"
#include "modelstore/update_failure.h"
#include "qdutilsint/dlog_comp/dlog_comp.h"
#include "tests/support/model.h"
#include "tests/support/script.h"
#include "undoledger/undo.h"

using namespace QDS;
using testing::ElementsAre;
using testing::Field;
using testing::IsEmpty;
using testing::Pair;

namespace {

class Watcher : public OM::TaggedObject {
public:
    OM::LinkSet<OM::Object> m_watched{1, "watched", OM::observing};
    std::map<std::string, std::pair<int, int>> heard;  // event, and the flags but for the one that all have
    void notify_on_update(Object* object, OM::ChangedFlags flags, bool*) override {
        heard[OM_ask_user_name(object->tag())] = {UPDATE_ask_entity_event(object->tag()),
                                                  flags.ToInt() ^ UPDATE_any_change};
    }
};
const OM::Class<Watcher, OM::TaggedObject> watcher_class{"QDS::Test::Watcher", "QDS::Test", 31};

class UpdateEvents : public Model {
protected:
    MODL_feature* point = make("Point", {}, {{"x", 1}});
    MODL_feature* other = make("Point", {}, {{"x", 2}}, "Other");
    Watcher* watcher = OM_create_object<Watcher>();
    void SetUp() override {
        UPDATE_do_update();
        for (OM::Object* object : std::initializer_list<OM::Object*>{point, other, find("Point point")})
            watcher->m_watched.add(object);
    }
    auto update() const {
        EXPECT_EQ(UPDATE_do_update(), 0);
        return std::exchange(watcher->heard, {});
    }
    static auto told(const char* name, int event, int flags) { return Pair(name, Pair(event, flags)); }
};

TEST_F(UpdateEvents, FlagsSayWhatKindOfChangeItWas) {
    find("Point point")->SetColor(3);
    EXPECT_THAT(update(), ElementsAre(told("Point point", UPDATE_modified, UPDATE_display_change)));
    edit(point, 0, "5");
    EXPECT_THAT(update(), ElementsAre(told("Point", UPDATE_followed, 0),
                                      told("Point point", UPDATE_followed, UPDATE_geometry_change)));
    point->SetSuppressed(true);
    EXPECT_THAT(update(),
                ElementsAre(told("Point", UPDATE_modified, UPDATE_suppression_change),
                            told("Point point", UPDATE_followed, UPDATE_geometry_change | UPDATE_suppression_change)));

    UNDO_QD_set_mark(UNDO_visible, "Rename");
    other->SetName("Second");
    other->SetUserAttribute("Use", "none");
    EXPECT_THAT(update(), ElementsAre(told("Second", UPDATE_modified, UPDATE_name_change | UPDATE_attribute_change)));
    UNDO_undo_latest();
    EXPECT_THAT(update(), ElementsAre(told("Other", UPDATE_modified, UPDATE_name_change | UPDATE_attribute_change)));
    EXPECT_THAT(update(), IsEmpty());
}

TEST_F(UpdateEvents, NewAndDeletedObjectsAreToldOf) {
    static std::vector<std::string> created;
    static std::vector<tag_t> deleted;
    const auto on_new = [](int, void* object, void*) -> void* {
        created.push_back(static_cast<OM::TaggedObject*>(object)->GetUserObjectName());
        return nullptr;
    };
    const auto on_end = [](int, void*, void*) -> void* {
        deleted = UPDATE_ask_logged_event_objects(UPDATE_deleted);
        return nullptr;
    };
    CALLBACK_add_function(ES_create_rmdisp_entity_reason(), on_new, nullptr);
    UPDATE_add_end_cb(on_end, nullptr);
    const tag_t doomed[] = {other->tag(), other->GetExpressions()[0]->tag(), find("Other point")->tag()};
    make("Datum Plane", {});
    UPDATE_log_entity_to_delete(other->tag());
    EXPECT_EQ(UPDATE_ask_entity_event(other->tag()), UPDATE_to_be_deleted);
    update();
    EXPECT_THAT(created, ElementsAre("Datum Plane", "Datum Plane plane"));
    EXPECT_THAT(deleted, testing::UnorderedElementsAreArray(doomed));
    EXPECT_EQ(UPDATE_ask_entity_event(doomed[0]), UPDATE_no_event);
}

// ---- Failures ----
std::deque<int> answers;
std::vector<UPDATE_edu_text_s> questions;
int answer(OM::TaggedObject* failed, int error, const UPDATE_failure_s* failure, int warnings, void* extra, int mask) {
    questions.push_back(UPDATE_get_edu_dialog_text(failed, error, failure, warnings, extra, mask));
    if (answers.empty()) return UPDATE_abandon;
    const int next = answers.front();
    answers.pop_front();
    return next;
}

class UpdateFailure : public Model {  // two blends, which both fail on a plate of 4 by 4
protected:
    MODL_feature* plate = make("Block", {}, {{"depth", 20}, {"height", 10}, {"width", 20}});
    MODL_feature *first = blend("First", "side 1 / side 2"), *second = blend("Second", "side 3 / side 4");
    MODL_feature* blend(const char* name, const std::string& edge) {
        UPDATE_do_update();
        MODL_feature* feature = make("Edge Blend", {plate}, {{"radius", 5}}, name);
        feature->AddEdge(find("Block " + edge));
        return feature;
    }
    void SetUp() override {
        ASSERT_EQ(UPDATE_do_update(), 0);
        UPDATE_set_failure_handler(answer);
    }
    int shrink(std::deque<int> script) {
        answers = std::move(script);
        questions.clear();
        edit(plate, 0, "4");
        return set(plate, 2, "4");
    }
    double volume() const { return volumes().at("Block body"); }
    static constexpr double corner = (1 - std::numbers::pi / 4) * 10;  // what a blend of radius 1 takes away
};

TEST_F(UpdateFailure, TheHandlerDecidesWhatBecomesOfEachFeature) {
    constexpr int gone = -1;
    const struct {
        std::deque<int> answers;
        int error, first, second;  // of the features: why they are left out
    } cases[] = {
        {{UPDATE_undo}, UPDATE_failed, 0, 0},
        {{UPDATE_abandon}, UPDATE_failed, 0, 0},
        {{UPDATE_edit}, UPDATE_failed, 0, 0},  // not offered
        {{UPDATE_suppress, UPDATE_delete}, 0, SUP_by_user, gone},
        {{UPDATE_suppress_remaining}, 0, SUP_by_user, SUP_by_user},
        {{UPDATE_accept, UPDATE_suppress}, 0, SUP_by_failure, SUP_by_user},
        {{UPDATE_accept_remaining}, 0, SUP_by_failure, SUP_by_failure},
        {{UPDATE_delete_remaining}, 0, gone, gone},
    };
    const auto state = [&](tag_t tag) -> int {
        const auto* feature = TAG_ask<FEATURE_RECORD>(tag);
        if (!feature) return gone;
        return feature->IsSuppressed(SUP_by_user) ? SUP_by_user : feature->IsSuppressed() ? SUP_by_failure : 0;
    };
    for (const auto& one : cases) {
        SCOPED_TRACE(one.answers.front());
        const UNDO_change trial("Shrink");
        EXPECT_EQ(shrink(one.answers), one.error);
        EXPECT_EQ(questions.size(), one.answers.size());
        EXPECT_EQ(state(first->tag()), one.first);
        EXPECT_EQ(state(second->tag()), one.second);
        EXPECT_NEAR(volume(), one.error ? 4000 - 50 * corner : 160, 1e-3);
    }
    EXPECT_THAT(questions[0].lines, ElementsAre("First in model", "The edges cannot be blended with this radius."));
}

TEST_F(UpdateFailure, AnAcceptedFeatureIsTriedAgainWhenItsInputsChange) {
    EXPECT_EQ(shrink({UPDATE_accept_remaining}), 0);
    first->SetName("Renamed");
    EXPECT_EQ(set(second, 0, "1"), 0);
    EXPECT_EQ(questions.size(), 1u);
    EXPECT_TRUE(first->IsSuppressed() && !second->IsSuppressed());
    edit(plate, 0, "20");
    EXPECT_EQ(set(plate, 2, "20"), 0);
    EXPECT_NEAR(volume(), 4000 - 26 * corner, 1e-3);
}

TEST_F(UpdateFailure, TheUserEditsAndMayPauseBeforeItGoesOn) {
    UPDATE_set_failure_editor([](tag_t feature) {
        EXPECT_EQ(set(TAG_ask<MODL_feature>(feature), 0, "2 - 1"), 0);
        UPDATE_set_step_mode(true);
    });
    EXPECT_EQ(shrink({UPDATE_edit, UPDATE_edit, UPDATE_continue}), 0);
    EXPECT_NEAR(volume(), 160 - 2 * corner, 1e-3);
    ASSERT_EQ(questions.size(), 3u);
    const auto text = [](const char* text) { return Field(&UPDATE_edu_text_s::Option::text, text); };
    EXPECT_THAT(questions[2].options,
                ElementsAre(text("Undo"), text("Continue"), text("Edit"), text("Go to Start"), text("Step Back")));
}

TEST_F(UpdateFailure, EditParametersMendsAFeatureInTheMiddleOfAnUpdate) {
    DLOG_register_ui_component();
    CONTEXT_set_root_part(part);
    UPDATE_set_failure_editor([](tag_t feature) { edit_parameters(TAG_ask<FEATURE_RECORD>(feature)); });
    const UI_script user{{"Edit Parameters", {"set p4 3", "press Cancel", "set p4 1", "press OK"}}};
    {
        const UNDO_change trial("Shrink");
        EXPECT_EQ(shrink({UPDATE_edit, UPDATE_edit, UPDATE_suppress}), 0);
        EXPECT_NEAR(volume(), 160 - corner, 1e-3);
    }
    EXPECT_NEAR(volume(), 4000 - 50 * corner, 1e-3);
}

TEST_F(UpdateFailure, LostFormulasAreToldOfOnceNothingTakesThemBack) {
    static std::vector<std::string> told;
    EXP_generic__declare_show_update_failure_fn(
        [](const EXP_update_failure_s& failure, bool) { told.push_back(failure.lines[0]); });
    ASSERT_EQ(set(second, 0, "p4"), 0);  // the radius of the first
    const auto delete_first = [&](int answer) {
        answers = {answer};
        UPDATE_log_entity_to_delete(first->tag());
        return UPDATE_do_update();
    };
    {
        const UNDO_change trial("Delete");
        EXPECT_EQ(delete_first(UPDATE_undo), UPDATE_failed);
    }
    EXP_create(part, "inverse", "1 / (p2 - 12)");
    EXPECT_EQ(set(plate, 1, "11"), 0);
    edit(plate, 1, "12");
    EXPECT_EQ(UPDATE_do_update_no_message(), 0);
    EXPECT_THAT(told, IsEmpty());
    EXPECT_EQ(set(plate, 0, "21"), 0);
    EXPECT_THAT(std::exchange(told, {}), ElementsAre("model: inverse=1 / (p2 - 12)"));
    EXPECT_EQ(delete_first(UPDATE_accept), 0);
    EXPECT_THAT(told, ElementsAre("model: p5=p4"));
    EXP_generic__declare_show_update_failure_fn(nullptr);
}

TEST_F(UpdateFailure, OfHolesThatAreCutTogetherTheRightOneIsBlamedAndATrialAsksNobody) {
    for (const auto& [name, diameter] : {std::pair("Small", 1), {"Huge", 99}, {"Last", 2}})
        make("Hole", {plate}, {{"depth", 10}, {"diameter", diameter}, {"x", 10}, {"y", 10}}, name);
    EXPECT_EQ(ERROR_decode(UPDATE_do_update_no_message()), "Huge in model: No body is left.");
    EXPECT_THAT(questions, IsEmpty());
}

}  // namespace
