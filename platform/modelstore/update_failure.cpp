#include "modelstore/update_failure.h"

#include <optional>

#include "corebase/error.h"
#include "corebase/l10n.h"
#include "modelstore/part.h"
#include "modelstore/update.h"

using QDS::OM::TaggedObject;

static UPDATE_failure_handler_t handler = nullptr;
static void (*editor)(tag_t) = nullptr;
static tag_t edited = NULL_TAG;
static auto& warnings = *new std::vector<UPDATE_failure_s>;
static auto& left_out = *new std::vector<UPDATE_failure_s>;
static bool step_mode = false;
static auto& reported = *new std::optional<UPDATE_failure_s>;  // by an evaluator, and not dealt with yet
static auto& error_text = *new std::string("The update has failed.");

UPDATE_failure_handler_t UPDATE_set_failure_handler(UPDATE_failure_handler_t next) {
    return std::exchange(handler, next);
}
void UPDATE_set_failure_editor(void (*edit)(tag_t)) { editor = edit; }
tag_t UPDATE_ask_edited_object() { return edited; }
bool UPDATE_ask_step_mode() { return step_mode; }
void UPDATE_set_step_mode(bool on) { step_mode = on; }
bool UPDATE_ask_def_edu_pause() { return false; }
const std::vector<UPDATE_failure_s>& UPDATE_ask_left_out() { return left_out; }

// ---- Texts ----
static const char* decode(int, const ERROR_text_s*) { return error_text.c_str(); }
[[maybe_unused]] static const bool registered = (ERROR_register_decoder_fn(UPDATE_failed, 1, decode, nullptr), true);

std::string UPDATE_name_failed(tag_t object) {
    const tag_t part = PART_ask_part_of_object(object);
    const std::string name = OM_ask_user_name(object);
    return !part || part == CONTEXT_ask_work_part() ? name : name + " in " + PART_name_for_display(part);
}
static void set_error_text(const UPDATE_failure_s& failure) {
    error_text = UPDATE_name_failed(failure.object) + ": " + failure.reason;
}

int UPDATE_fail(UPDATE_failure_s failure) {
    set_error_text(failure);
    reported = std::move(failure);
    return UPDATE_failed;
}

void UPDATE_warn(tag_t object, const std::string& reason) { warnings.push_back({object, reason, {}, {}}); }

UPDATE_edu_text_s UPDATE_get_edu_dialog_text(TaggedObject* failed, int error, const UPDATE_failure_s* failure,
                                             int warning_count, void*, int offered) {
    static const std::pair<int, const char*> options[] = {
        {UPDATE_undo, "Undo"},
        {UPDATE_continue, "Continue"},
        {UPDATE_suppress, "Suppress"},
        {UPDATE_accept, "Accept"},
        {UPDATE_suppress_remaining, "Suppress Remaining"},
        {UPDATE_accept_remaining, "Accept Remaining"},
        {UPDATE_delete, "Delete"},
        {UPDATE_delete_remaining, "Delete Remaining"},
        {UPDATE_edit, "Edit"},
        {UPDATE_go_to_start, "Go to Start"},
        {UPDATE_step_back, "Step Back"},
        {UPDATE_step_forward, "Step"},
        {UPDATE_go_to_end, "Go to End"},
    };
    UPDATE_edu_text_s text;
    if (failed) text.lines.push_back(UPDATE_name_failed(failed->tag()));
    if (!error && !warning_count)
        text.lines.push_back(nat110("The update has paused."));
    else
        text.lines.push_back(failure ? failure->reason : ERROR_decode(error));
    for (const auto& [code, label] : options)
        if (offered & code) text.options.push_back({code, nat110(label)});
    return text;
}

// ---- Recovering ----
UPDATE_recovery::UPDATE_recovery(bool may_ask) : m_may_ask(may_ask) {
    step_mode = UPDATE_ask_def_edu_pause();
    reported.reset();
    warnings.clear();
    left_out.clear();
}

constexpr int for_remaining = UPDATE_suppress_remaining | UPDATE_accept_remaining | UPDATE_delete_remaining;

int UPDATE_recovery::ask(int error, int offered, int warning_count) const {
    auto* failed = TAG_ask<TaggedObject>(m_failure.object);
    if (editor && failed) offered |= UPDATE_edit;
    const int answer = handler(failed, error, &m_failure, warning_count, nullptr, offered | UPDATE_undo);
    return answer & offered ? answer : UPDATE_undo;
}

bool UPDATE_recovery::tries_again(int* error) {
    const bool again = recovers(error);
    if (!again && *error) left_out.clear();  // all is undone
    return again;
}

bool UPDATE_recovery::recovers(int* error) {
    const auto failure = std::exchange(reported, std::nullopt);
    const auto warned = std::exchange(warnings, {});
    if (!handler || !m_may_ask) return false;

    if (failure && failure->object != m_given_up) {
        m_failure = *failure;
        constexpr int remedies = UPDATE_suppress | UPDATE_accept | UPDATE_delete | for_remaining;
        return carry_out(m_standing_answer ? m_standing_answer : ask(*error, remedies | ask_ways_back()), error);
    }
    if (*error) {  // nothing helps
        hold_back_from(m_history.size());
        return false;
    }
    if (m_playing || (m_failure.object && step_mode)) {
        step_mode = true;
        const int ways_on = m_held ? UPDATE_step_forward | UPDATE_go_to_end : 0;
        return carry_out(ask(0, UPDATE_continue | ways_on | ask_ways_back()), error);
    }
    if (warned.empty()) return false;
    m_failure = warned.front();
    error_text = nat110("The change was undone.");  // if the user doesn't go on; then nothing is lost, either
    const int answer = ask(0, UPDATE_continue | UPDATE_accept_remaining, static_cast<int>(warned.size()));
    return carry_out(answer == UPDATE_accept_remaining ? UPDATE_continue : answer, error);
}

static void edit(tag_t object) {
    struct Editing {
        ~Editing() { edited = NULL_TAG; }
    } editing;
    edited = object;
    editor(object);
}

bool UPDATE_recovery::carry_out(int answer, int* error) {
    constexpr int does_without = UPDATE_suppress | UPDATE_accept | UPDATE_delete | for_remaining;
    if (answer & for_remaining) m_standing_answer = answer;
    m_given_up = answer & does_without ? m_failure.object : NULL_TAG;
    switch (answer) {
        case UPDATE_edit:
            edit(m_failure.object);
            return true;
        case UPDATE_suppress:
        case UPDATE_suppress_remaining:
            m_failure.suppress();
            return true;
        case UPDATE_accept:
        case UPDATE_accept_remaining:
            m_failure.accept();
            left_out.push_back(m_failure);
            return true;
        case UPDATE_delete:
        case UPDATE_delete_remaining:
            UPDATE_log_entity_to_delete(m_failure.object);
            return true;
        case UPDATE_go_to_start:
            play_to(0);
            return true;
        case UPDATE_step_back:
            play_to(position() - 1);
            return true;
        case UPDATE_step_forward:
            play_to(m_history.size() - m_held);
            return true;
        case UPDATE_go_to_end:
            play_to(m_history.size() - 1);
            return true;
    }
    const bool was_unfinished = m_held;
    hold_back_from(m_history.size());
    m_playing = step_mode = false;
    if (answer != UPDATE_continue) *error = UPDATE_failed;
    return answer == UPDATE_continue && was_unfinished;
}

// ---- Playback ----
std::size_t UPDATE_recovery::position() const {
    return std::ranges::find(m_history, m_failure.object) - m_history.begin();
}

int UPDATE_recovery::ask_ways_back() {
    if (!m_held) {
        m_history = m_failure.ask_history ? m_failure.ask_history() : std::vector<tag_t>();
        m_hold_back = m_failure.hold_back;
    }
    return position() > 0 && position() < m_history.size() ? UPDATE_go_to_start | UPDATE_step_back : 0;
}

void UPDATE_recovery::play_to(std::size_t last) {
    hold_back_from(last + 1);
    m_failure.object = m_history[last];
    m_playing = true;
}

void UPDATE_recovery::hold_back_from(std::size_t first) {
    const std::size_t before = m_history.size() - m_held;
    for (std::size_t i = std::min(first, before); i < std::max(first, before); ++i)
        m_hold_back(m_history[i], i >= first);
    m_held = m_history.size() - first;
}
