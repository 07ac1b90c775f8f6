#include "modelstore/update.h"

#include <algorithm>
#include <map>
#include <set>
#include <tuple>
#include <utility>

#include "corebase/error.h"
#include "corebase/om_log.h"
#include "modelstore/part.h"
#include "modelstore/update_failure.h"
#include "modelstore/update_lock.h"
#include "modelstore/update_outcome.h"
#include "modelstore/update_rounds.h"
#include "modelstore/update_trial.h"
#include "modelstore/update_undone.h"

// Bits of UPDATE_change_e; higher up, those that undo or redo has brought back.
static constexpr int undone_shift = 16, new_changes = (1 << undone_shift) - 1;

namespace {
struct Event {
    int kind;  // an UPDATE_event_e
    int changes;
    bool is_known;  // only undo or redo has brought it back
    QDS::OM::ChangedFlags flags() const {
        return QDS::OM::ChangedFlags((changes | changes >> undone_shift) & new_changes);
    }
};
}  // namespace

static auto& to_delete = *new std::set<tag_t>;
static auto& to_update = *new std::map<tag_t, int>;  // with the kinds of their changes
static unsigned update_turn = 0;                     // grows whenever an update takes them
static auto& events = *new std::map<tag_t, Event>;   // of the running update
static auto& carriers = *new std::set<tag_t>;        // that have handed changes on to another round
static auto& brought_along = *new std::set<tag_t>;   // by what undo or redo has brought back
static auto& outcomes = *new std::map<std::pair<tag_t, std::string_view>, std::function<void()>>;  // told at its end
static bool in_progress = false, is_trial = false, has_failed = false;

bool UPDATE_is_update_in_progress() { return in_progress; }
bool UPDATE_has_failed() { return has_failed; }
bool UPDATE_is_trial() { return in_progress && is_trial; }
bool UPDATE_tells_outcomes = true;

static std::multimap<UPDATE_turn_e, UPDATE_evaluator_t>& evaluators() {
    static auto& evaluators = *new std::multimap<UPDATE_turn_e, UPDATE_evaluator_t>;
    return evaluators;
}
void UPDATE_register_evaluator(UPDATE_turn_e turn, UPDATE_evaluator_t evaluator) {
    evaluators().emplace(turn, evaluator);
}

// ---- Callbacks ----
static const auto& reasons() {
    static const struct {
        int start = CALLBACK_add_reason("Update starting"), end = CALLBACK_add_reason("Update ended");
        int events_applied = CALLBACK_add_reason("Update events applied");
        int exiting = CALLBACK_add_reason("Update exiting");
    } reasons;
    return reasons;
}

CALLBACK_registered_fn_s* UPDATE_add_start_cb(CALLBACK_fn_t f, void* client) {
    return CALLBACK_add_function(reasons().start, f, client);
}
CALLBACK_registered_fn_s* UPDATE_add_end_cb(CALLBACK_fn_t f, void* client) {
    return CALLBACK_add_function(reasons().end, f, client);
}
CALLBACK_registered_fn_s* UPDATE_add_apply_events_end_cb(CALLBACK_fn_t f, void* client) {
    return CALLBACK_add_function(reasons().events_applied, f, client);
}
int ES_create_rmdisp_entity_reason() {
    static const int reason = CALLBACK_add_reason("ES_create_rmdisp_entity_reason");
    return reason;
}

// ---- What the next update has to do ----
void UPDATE_log_entity_to_update(tag_t object, int changes) {
    // A drag logs the same at every step; the mark needs it once.
    static std::tuple<QDS::OM::mark_t, tag_t, int> latest;
    int& entry = to_update[object];
    const int before = std::exchange(entry, entry | changes);
    const std::tuple logged{QDS::OM::current_mark, object, changes};
    if (std::exchange(latest, logged) == logged) return;
    // An update that has seen the change has to see that it is taken back, and no other.
    QDS::OM::add_follower([object, changes, other = before, turn = update_turn, is_made = true]() mutable {
        int& entry = to_update[object];
        const bool is_seen = std::exchange(turn, update_turn) != update_turn;
        // Only what came of it by then comes and goes with it. A change that was undone unseen is new after its redo.
        if (is_seen && is_made && changes <= new_changes) changes <<= undone_shift;
        if (is_seen) other = entry | changes;
        is_made = !is_made;
        std::swap(entry, other);
        if (!entry) to_update.erase(object);
        latest = {};
    });
}
std::map<tag_t, int> UPDATE_ask_waiting_changes() {
    std::map<tag_t, int> waiting;
    for (const auto& [object, changes] : to_update)
        if (changes & new_changes) waiting.emplace(object, changes & new_changes);
    return waiting;
}
bool UPDATE_is_list_empty() {
    std::erase_if(to_update, [](const auto& entry) { return !TAG_ask_pointer_of_tag(entry.first); });
    return to_update.empty() && !QDS::OM::has_changes();
}

void UPDATE_log_entity_to_delete(tag_t object) {
    if (to_delete.contains(object)) return;
    QDS::OM::log_member(to_delete, object);
    to_delete.insert(object);
}
void UPDATE_unlog_entity_from_delete(tag_t object) { to_delete.erase(object); }
bool UPDATE_is_entity_logged_to_delete(tag_t object) { return to_delete.contains(object); }
bool UPDATE_is_delete_list_empty() { return to_delete.empty(); }

int UPDATE_do_delete_no_update() {
    int first_refusal = 0;
    for (const tag_t tag : std::exchange(to_delete, {})) {
        const int refusal = ERROR_catch("update", [tag] {
            OM_delete_object(TAG_ask_pointer_of_tag(tag));
            return 0;
        });
        if (!first_refusal) first_refusal = refusal;
    }
    return first_refusal;
}

// ---- What the running update has seen ----
// Enters what has happened since the last call, and adds what is changed or new to the list.
static void take_events(int kind, std::vector<tag_t>& list) {
    std::vector<tag_t> brought_back = QDS::OM::ask_brought_back();
    std::ranges::sort(brought_back);
    auto [changed, created, deleted] = QDS::OM::take_changes();
    const auto enter = [&](tag_t tag, int kind, int new_flags = 0) -> Event& {
        Event& event = events.emplace(tag, Event{kind, UPDATE_any_change, true}).first->second;
        if (new_flags || !std::ranges::binary_search(brought_back, tag)) event.is_known = false;
        return event;
    };
    for (const tag_t tag : created) enter(tag, UPDATE_created);
    changed.insert(changed.end(), created.begin(), created.end());
    for (const tag_t tag : changed) enter(tag, kind);
    for (const tag_t tag : std::exchange(brought_along, {}))
        if (TAG_ask_pointer_of_tag(tag) && events.emplace(tag, Event{kind, UPDATE_any_change, true}).second)
            changed.push_back(tag);
    ++update_turn;
    for (const auto& [tag, changes] : std::exchange(to_update, {})) {
        if (!TAG_ask_pointer_of_tag(tag)) continue;
        enter(tag, kind, changes & new_changes).changes |= changes;
        changed.push_back(tag);
    }
    for (const tag_t tag : deleted)
        if (!TAG_ask_pointer_of_tag(tag)) enter(tag, kind).kind = UPDATE_deleted;  // unless undo has brought it back

    std::ranges::sort(changed);
    list.insert(list.end(), changed.begin(), std::unique(changed.begin(), changed.end()));
}

int UPDATE_ask_entity_event(tag_t object) {
    if (const auto found = events.find(object); found != events.end()) return found->second.kind;
    return to_delete.contains(object) ? UPDATE_to_be_deleted : UPDATE_no_event;
}
QDS::OM::ChangedFlags UPDATE_ask_changed_flags(tag_t object) {
    const auto found = events.find(object);
    return found == events.end() ? QDS::OM::ChangedFlags(0) : found->second.flags();
}
QDS::OM::ChangedFlags UPDATE_ask_new_changed_flags(tag_t object) {
    const auto found = events.find(object);
    return QDS::OM::ChangedFlags(found == events.end() ? 0 : found->second.changes & new_changes);
}

void UPDATE_report_brought_back(tag_t object) {
    if (in_progress) brought_along.insert(object);
}
bool UPDATE_is_only_brought_back(tag_t object) {
    const auto found = events.find(object);
    return found != events.end() && found->second.is_known;
}

std::vector<tag_t> UPDATE_ask_logged_event_objects(int kind) {
    if (kind == UPDATE_to_be_deleted) return {to_delete.begin(), to_delete.end()};
    std::vector<tag_t> objects;
    for (const auto& [tag, event] : events)
        if (event.kind == kind) objects.push_back(tag);
    return objects;
}
std::vector<tag_t> UPDATE_ask_logged_objects() {
    std::vector<tag_t> objects;
    for (const auto& [tag, event] : events)
        if (TAG_ask_pointer_of_tag(tag)) objects.push_back(tag);
    return objects;
}

// ---- Evaluating and reporting ----
void UPDATE_allow_another_round(tag_t carrier) {
    if (in_progress) carriers.insert(carrier);
}

// Each hears once of every change but its own. What a later one changes is told to the earlier ones in another round:
// a measured length may drive a feature, which in the end must leave that length as it is.
static int evaluate(std::vector<tag_t>& changed) {
    constexpr int most_rounds = 10;
    std::vector<std::size_t> heard(evaluators().size());
    std::size_t before = 0;
    for (int round = 0; std::ranges::any_of(heard, [&](std::size_t count) { return count < changed.size(); });) {
        if (++round > most_rounds + std::ssize(carriers))
            return UPDATE_refuse_circle(std::span(changed).subspan(before));
        before = changed.size();
        auto count = heard.begin();
        for (const auto& [turn, evaluator] : evaluators()) {
            if (*count < changed.size())
                if (const int error = evaluator({changed.begin() + *count, changed.end()})) return error;
            take_events(UPDATE_followed, changed);
            *count++ = changed.size();
        }
    }
    return 0;
}

static void announce_new_members() {
    for (const tag_t tag : UPDATE_ask_logged_event_objects(UPDATE_created))
        if (QDS::OM::TaggedObject* member = TAG_ask<PART_member>(tag))
            CALLBACK_call_list(ES_create_rmdisp_entity_reason(), member);
}

static void report() {
    std::set<tag_t> must_be_updated;
    for (const auto& [tag, event] : events) {
        QDS::OM::Object* object = TAG_ask_pointer_of_tag(tag);
        if (!object) continue;
        std::vector<tag_t> holders;  // by tag: one may delete the next
        for (const auto& [holder, attribute] : object->referrers())
            if (attribute->trait & QDS::OM::observing) holders.push_back(holder->tag());
        for (const tag_t holder : holders) {
            bool must_update = false;
            if (auto* told = TAG_ask_pointer_of_tag(holder); told && TAG_ask_pointer_of_tag(tag))
                told->notify_on_update(object, event.flags(), &must_update);
            if (must_update) must_be_updated.insert(holder);
        }
    }
    for (const tag_t holder : must_be_updated)
        if (auto* told = TAG_ask_pointer_of_tag(holder)) told->update();
}

void UPDATE_tell_outcome(tag_t object, std::function<void()> tell, std::string_view matter) {
    if (in_progress) outcomes.try_emplace({object, matter}, std::move(tell));
}
void UPDATE_withdraw_outcome(tag_t object, std::string_view matter) { outcomes.erase({object, matter}); }

static int run_cycle(bool may_ask) {
    struct Running {
        Running() { in_progress = true; }
        ~Running() {
            for (const int reason : {reasons().events_applied, reasons().end, reasons().exiting})
                ERROR_contain([&] { CALLBACK_call_list(reason, nullptr); });
            in_progress = false;
            events.clear();
            carriers.clear();
            brought_along.clear();
            outcomes.clear();
        }
    } running;
    is_trial = !may_ask;
    has_failed = true;  // unless it comes to its end
    CALLBACK_call_list(reasons().start, nullptr);
    UPDATE_recovery recovery(may_ask);
    std::vector<tag_t> changed;
    int error = 0, first_refusal = 0;
    do {
        const int refusal = UPDATE_do_delete_no_update();
        if (!first_refusal) first_refusal = refusal;
        take_events(UPDATE_modified, changed);
        error = evaluate(changed);
        if (!error) error = first_refusal;
    } while (recovery.tries_again(&error));
    if (!error) {
        announce_new_members();
        report();
        if (UPDATE_tells_outcomes)
            for (const auto& [object, tell] : outcomes) ERROR_contain(tell);
    }
    has_failed = error;
    return error;
}

static bool locked = false;
bool UPDATE_lock() { return std::exchange(locked, true); }
void UPDATE_set_lock_state(bool state) { locked = state; }
bool UPDATE_is_locked() { return locked; }

static int update(bool may_ask) {
    if (locked) return 0;
    static bool asked_meanwhile = false;
    if (in_progress) {
        asked_meanwhile = true;  // the running one goes round again
        return 0;
    }
    int error = 0;
    do {
        asked_meanwhile = false;
        error = run_cycle(may_ask);
    } while (!error && asked_meanwhile && !(UPDATE_is_list_empty() && UPDATE_is_delete_list_empty()));
    return error;
}
int UPDATE_do_update(int) { return update(true); }
int UPDATE_do_update_no_message() { return update(false); }
