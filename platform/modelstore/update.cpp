#include "modelstore/update.h"

#include <algorithm>
#include <map>
#include <set>

#include "corebase/error.h"

static std::set<tag_t> to_delete;
static bool in_progress = false;

static std::multimap<int, UPDATE_evaluator_t>& evaluators() {
    static auto& evaluators = *new std::multimap<int, UPDATE_evaluator_t>;
    return evaluators;
}
void UPDATE_register_evaluator(int order, UPDATE_evaluator_t evaluator) { evaluators().emplace(order, evaluator); }

// ---- Callbacks ----
static const char start_reason[] = "Update starting", end_reason[] = "Update ended";
static const char events_applied_reason[] = "Update events applied", exiting_reason[] = "Update exiting";

static auto add_callback(const char* reason, CALLBACK_fn_t function, void* client) {
    return CALLBACK_add_function(CALLBACK_add_reason(reason), function, client);
}
static void call(const char* reason) { CALLBACK_call_list(CALLBACK_add_reason(reason), nullptr); }

CALLBACK_registered_fn_s* UPDATE_add_start_cb(CALLBACK_fn_t f, void* client) {
    return add_callback(start_reason, f, client);
}
CALLBACK_registered_fn_s* UPDATE_add_end_cb(CALLBACK_fn_t f, void* client) {
    return add_callback(end_reason, f, client);
}
CALLBACK_registered_fn_s* UPDATE_add_apply_events_end_cb(CALLBACK_fn_t f, void* client) {
    return add_callback(events_applied_reason, f, client);
}

// ---- Deleting ----
void UPDATE_log_entity_to_delete(tag_t object) {
    if (to_delete.insert(object).second) QDS::OM::add_step({[object] { to_delete.erase(object); }});
}
bool UPDATE_is_delete_list_empty() { return to_delete.empty(); }
bool UPDATE_is_list_empty() { return !QDS::OM::has_changes(); }

int UPDATE_do_delete_no_update() {
    for (const tag_t tag : std::exchange(to_delete, {})) OM_delete_object(TAG_ask_pointer_of_tag(tag));
    return 0;
}

// ---- Evaluating and reporting ----
static std::vector<tag_t> take_events() {
    auto [changed, created, deleted] = QDS::OM::take_changes();
    changed.insert(changed.end(), created.begin(), created.end());
    return changed;
}

static const ERROR_text_s texts[] = {{UPDATE_in_circles, "Something depends on what it changes itself."}, {}};
[[maybe_unused]] static const bool registered =
    (ERROR_register_decoder_fn(UPDATE_in_circles, 1, ERROR_decode_in_table, texts), true);

// Each hears once of every change but its own. What a later one changes is told to the earlier ones in another round:
// a measured length may drive a feature, which in the end must leave that length as it is.
static int evaluate(std::vector<tag_t>& changed) {
    constexpr int most_rounds = 10;
    std::vector<std::size_t> heard(evaluators().size());
    for (int round = 0; std::ranges::any_of(heard, [&](std::size_t count) { return count < changed.size(); });) {
        if (++round > most_rounds) return UPDATE_in_circles;
        auto count = heard.begin();
        for (const auto& [order, evaluator] : evaluators()) {
            if (*count < changed.size())
                if (const int error =
                        *count ? evaluator({changed.begin() + *count, changed.end()}) : evaluator(changed))
                    return error;
            const std::vector<tag_t> more = take_events();
            changed.insert(changed.end(), more.begin(), more.end());
            *count++ = changed.size();
        }
    }
    std::ranges::sort(changed);
    changed.erase(std::unique(changed.begin(), changed.end()), changed.end());
    return 0;
}

static void report(const std::vector<tag_t>& changed) {
    std::set<tag_t> to_update;
    for (const tag_t tag : changed) {
        QDS::OM::Object* object = TAG_ask_pointer_of_tag(tag);
        if (!object) continue;
        std::vector<tag_t> holders;  // by tag: one may delete the next
        for (const auto& [holder, attribute] : object->referrers())
            if (attribute->trait & QDS::OM::observing) holders.push_back(holder->tag());
        for (const tag_t holder : holders) {
            bool must_update = false;
            if (auto* told = TAG_ask_pointer_of_tag(holder); told && TAG_ask_pointer_of_tag(tag))
                told->notify_on_update(object, QDS::OM::ChangedFlags(0), &must_update);
            if (must_update) to_update.insert(holder);
        }
    }
    for (const tag_t holder : to_update)
        if (auto* told = TAG_ask_pointer_of_tag(holder)) told->update();
}

static int run_cycle() {
    struct Running {
        Running() { in_progress = true; }
        ~Running() { in_progress = false; }
    } running;
    call(start_reason);
    UPDATE_do_delete_no_update();
    std::vector<tag_t> changed = take_events();
    const int error = evaluate(changed);
    if (!error) report(changed);
    call(events_applied_reason);
    call(end_reason);
    call(exiting_reason);
    return error;
}

int UPDATE_do_update(int) {
    static bool asked_meanwhile = false;
    if (in_progress) {
        asked_meanwhile = true;  // the running one goes round again
        return 0;
    }
    int error = 0;
    do {
        asked_meanwhile = false;
        error = run_cycle();
    } while (!error && asked_meanwhile && !(UPDATE_is_list_empty() && UPDATE_is_delete_list_empty()));
    return error;
}
