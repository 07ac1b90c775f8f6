#include "modelstore/update_failure.h"

#include <optional>

#include "corebase/error.h"
#include "corebase/l10n.h"
#include "corebase/text.h"
#include "modelstore/update.h"

using QDS::OM::TaggedObject;

static UPDATE_failure_handler_t handler = nullptr;
static void (*editor)(tag_t) = nullptr;
static bool step_mode = false;
static auto& reported = *new std::optional<UPDATE_failure_s>;  // by an evaluator, and not dealt with yet
static auto& error_text = *new std::string("The update has failed.");

UPDATE_failure_handler_t UPDATE_set_failure_handler(UPDATE_failure_handler_t next) {
    return std::exchange(handler, next);
}
void UPDATE_set_failure_editor(void (*edit)(tag_t)) { editor = edit; }
bool UPDATE_ask_step_mode() { return step_mode; }
void UPDATE_set_step_mode(bool on) { step_mode = on; }
bool UPDATE_ask_def_edu_pause() { return false; }

// ---- Texts ----
static const char* decode(int, const ERROR_text_s*) { return error_text.c_str(); }
[[maybe_unused]] static const bool registered = (ERROR_register_decoder_fn(UPDATE_failed, 1, decode, nullptr), true);

int UPDATE_fail(UPDATE_failure_s failure) {
    error_text = OM_ask_user_name(failure.object) + ": " + failure.reason;
    reported = std::move(failure);
    return UPDATE_failed;
}

UPDATE_edu_text_s UPDATE_get_edu_dialog_text(TaggedObject* failed, int error, const UPDATE_failure_s* failure, int,
                                             void*, int offered) {
    static const std::pair<int, const char*> options[] = {
        {UPDATE_undo, "Undo"},
        {UPDATE_suppress, "Suppress"},
        {UPDATE_accept, "Accept"},
        {UPDATE_suppress_remaining, "Suppress Remaining"},
        {UPDATE_accept_remaining, "Accept Remaining"},
        {UPDATE_delete, "Delete"},
        {UPDATE_delete_remaining, "Delete Remaining"},
        {UPDATE_edit, "Edit"},
        {UPDATE_continue, "Continue"},
    };
    UPDATE_edu_text_s text;
    if (failed) text.lines.push_back(failed->GetUserObjectName());
    if (!error)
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
}

int UPDATE_recovery::ask(int error, int offered) const {
    auto* failed = TAG_ask<TaggedObject>(m_failure.object);
    if (editor && failed) offered |= UPDATE_edit;
    const int answer = handler(failed, error, &m_failure, 0, nullptr, offered);
    return answer & offered ? answer : UPDATE_undo;
}

bool UPDATE_recovery::tries_again(int* error) {
    constexpr int for_remaining = UPDATE_suppress_remaining | UPDATE_accept_remaining | UPDATE_delete_remaining;
    constexpr int at_failure = UPDATE_undo | UPDATE_suppress | UPDATE_accept | UPDATE_delete | for_remaining;
    const auto failure = std::exchange(reported, std::nullopt);
    const bool pauses = !*error && m_failure.object && step_mode;
    if (!handler || !m_may_ask || !(failure || pauses)) return false;
    if (failure && failure->object == m_given_up) return false;  // nothing helps
    if (failure) m_failure = *failure;

    int answer = m_standing_answer;
    if (pauses)
        answer = ask(0, UPDATE_undo | UPDATE_continue);
    else if (!answer)
        answer = ask(*error, at_failure);
    if (answer & for_remaining) m_standing_answer = answer;
    m_given_up = answer == UPDATE_edit ? NULL_TAG : m_failure.object;

    switch (answer) {
        case UPDATE_continue:
            return false;
        case UPDATE_edit:
            editor(m_failure.object);
            return true;
        case UPDATE_suppress:
        case UPDATE_suppress_remaining:
            m_failure.suppress();
            return true;
        case UPDATE_accept:
        case UPDATE_accept_remaining:
            m_failure.accept();
            return true;
        case UPDATE_delete:
        case UPDATE_delete_remaining:
            UPDATE_log_entity_to_delete(m_failure.object);
            return true;
        default:
            *error = UPDATE_failed;
            return false;
    }
}
