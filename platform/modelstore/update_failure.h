// When an object can't be brought up to date, the update asks the failure handler what to do, does it and goes on.
// Without a handler it answers UPDATE_failed.
#pragma once
#include "corebase/om.h"

// A handler's answers; together, the mask of those that are offered.
enum UPDATE_recovery_e {
    UPDATE_undo = 1,  // the update answers its error, and its caller undoes
    // Playback: the part is built up to one of its features, where the update pauses.
    UPDATE_step_forward = 2,
    UPDATE_go_to_end = 4,
    UPDATE_step_back = 8,
    UPDATE_go_to_start = 16,
    UPDATE_continue = 64,  // after a pause or warnings
    UPDATE_review = 128,   // never offered: the user can look around while the handler asks
    UPDATE_edit = 512,
    UPDATE_suppress = 1024,
    UPDATE_suppress_remaining = 2048,  // this one, and whatever else fails in this update
    UPDATE_delete = 4096,
    UPDATE_delete_remaining = 8192,
    UPDATE_accept = 16384,  // it is left out, and tried again when what it is built from changes
    UPDATE_accept_remaining = 32768,
    UPDATE_debug = 65536,      // never offered
    UPDATE_abandon = 0x20000,  // as undo, and so is whatever wasn't offered
};

struct UPDATE_failure_s {
    tag_t object = NULL_TAG;
    std::string reason;                      // a sentence, without the object's name
    std::function<void()> suppress, accept;  // each makes the next evaluation do without the object
    // For playback: what its part is built of, in order, and how one of those is left out for a while.
    std::function<std::vector<tag_t>()> ask_history{};
    std::function<void(tag_t, bool held)> hold_back{};
};

// ---- For the user interface ----
// The error is 0 at a pause and for warnings. Nothing has extra data.
using UPDATE_failure_handler_t = int (*)(QDS::OM::TaggedObject* failed, int error, const UPDATE_failure_s* failure,
                                         int warning_count, void* extra, int offered);
UPDATE_failure_handler_t UPDATE_set_failure_handler(UPDATE_failure_handler_t handler);  // answers the former
void UPDATE_set_failure_editor(void (*edit)(tag_t failed));  // what UPDATE_edit does; not offered without one
tag_t UPDATE_ask_edited_object();                            // while that runs

// What the running update does without since an answer was to accept that, asked or standing. Up to its last callback.
const std::vector<UPDATE_failure_s>& UPDATE_ask_left_out();

std::string UPDATE_name_failed(tag_t object);  // with its part, unless that is the work part

struct UPDATE_edu_text_s {
    struct Option {
        int code;
        std::string text;
    };
    std::vector<std::string> lines;  // the message
    std::vector<Option> options;     // those of the mask
};
UPDATE_edu_text_s UPDATE_get_edu_dialog_text(QDS::OM::TaggedObject* failed, int error, const UPDATE_failure_s* failure,
                                             int warning_count, void* extra, int offered);

// In step mode an update that has recovered pauses: the handler is asked once more, whether to go on.
bool UPDATE_ask_step_mode();
void UPDATE_set_step_mode(bool on);
bool UPDATE_ask_def_edu_pause();  // the mode in which every update starts

// ---- For evaluators ----
int UPDATE_fail(UPDATE_failure_s failure);                  // answers UPDATE_failed, for the evaluator to return
void UPDATE_warn(tag_t object, const std::string& reason);  // the handler hears of it once all is evaluated

// ---- For the update cycle: the failures of one update ----
class UPDATE_recovery {
public:
    explicit UPDATE_recovery(bool may_ask);
    // After each evaluation, with its answer: true when there has to be another. Otherwise the error is the update's.
    bool tries_again(int* error);

private:
    bool recovers(int* error);
    int ask(int error, int offered, int warning_count = 0) const;
    bool carry_out(int answer, int* error);
    std::size_t position() const;  // of the present object in the history
    int ask_ways_back();
    void play_to(std::size_t last);
    void hold_back_from(std::size_t first);

    bool m_may_ask;
    UPDATE_failure_s m_failure;   // the latest; its object follows the playback
    tag_t m_given_up = NULL_TAG;  // what the last answer was to do without
    int m_standing_answer = 0;    // for all that remain
    bool m_playing = false;       // back, so that every evaluation ends in a pause
    std::vector<tag_t> m_history;
    std::function<void(tag_t, bool)> m_hold_back;
    std::size_t m_held = 0;  // so many at the end of the history
};
