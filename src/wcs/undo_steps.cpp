// The run's own list of undo steps. Earlier marks are hidden meanwhile, and the undo button is locked at the first.
#include <cmath>
#include <optional>
#include <utility>

#include "corebase/l10n.h"
#include "src/wcs/wcsdyn.h"
#include "undoledger/undo_marks.h"
#include "widgetry/dialogs/mt_undo.h"
#include "widgetry/session/interlocks.h"

namespace QDS::WcsDyn {

static constexpr const char* step_names[MANIP_handle_count] = {
    "   Move WCS Origin", "   Translate XC",    "   Translate YC", "   Translate ZC", "   Rotate About XC",
    "   Rotate About YC", "   Rotate About ZC", "   Align XC",     "   Align YC",     "   Align ZC"};

namespace {
struct Steps {
    std::vector<int> hidden_marks;
    bool was_locked = false;  // before the run
    int initial_mark = UNDO_no_mark;
    int step_mark = UNDO_no_mark;                        // hidden while its step is open; gone after an undo
    double committed_distance = 0, committed_angle = 0;  // when a step was last completed
    bool resumed = false;                                // no step has begun since an undo
    int pre_undo = 0;                                    // the callback's number
};
}  // namespace
static std::optional<Steps> steps;
static Values saved;  // an undo writes to it, also long after the run

// ---- Marks ----
static int set_mark(int visibility, const char* name) {
    int status = 0;
    const int mark = UNDO_QD_set_mark(visibility, nat110(name), &status);
    if (status) ERROR_internal(source, __LINE__, "Failed to set visible mark, status = %d", status);
    saved = dynui;
    UNDO_save_bytes(&saved, sizeof saved);
    return mark;
}

static bool complete_step() {
    if (!UNDO_QD_is_mark_hidden(steps->step_mark)) return false;
    UNDO_QD_set_mark_name(steps->step_mark, nat110(step_names[dynui.current]));
    UNDO_QD_set_mark_visibility(steps->step_mark, nullptr, UNDO_visible);
    return true;
}

static void begin_step(int visibility) {
    unlock_undo_button();
    steps->resumed = false;
    complete_step();
    steps->step_mark = set_mark(visibility, step_names[dynui.current]);
}
void open_step() { begin_step(UNDO_hidden); }

// False when the last step holds the current handle's value already.
static bool commit_value() {
    const auto commit = [](double& committed, double value) {
        return std::abs(std::exchange(committed, value) - value) > tolerance;
    };
    if (MANIP_is_translation(dynui.current)) return commit(steps->committed_distance, dynui.distance);
    return !MANIP_is_rotation(dynui.current) || commit(steps->committed_angle, dynui.angle);
}

void complete_drag() {
    complete_step();
    commit_value();
}

void mark_before_change() {
    unlock_undo_button();
    commit_value();
    if (!complete_step()) begin_step(UNDO_visible);
}

void mark_before_left_value() {
    if (steps->resumed) return;
    unlock_undo_button();
    const bool differs = commit_value();
    if (!complete_step() && differs) begin_step(UNDO_visible);
}

// It corrects what the handle was dragged by, or the value before it. After a change of the axes there is neither.
void mark_before_entered_value() {
    const bool corrects = std::abs(dynui.distance) > tolerance || std::abs(dynui.angle) > tolerance;
    if (!complete_step() && !corrects) mark_before_change();
}

// ---- The way back ----
static void set_initial_mark() {
    steps->initial_mark = steps->step_mark = set_mark(UNDO_visible, "WCS Dynamics initialized");
}

// So that a redo of what is taken back now comes back to the present values.
static int pre_undo(int, void*) {
    saved = dynui;
    return 0;
}

static void post_undo() {
    deactivate_vector_selection();
    static_cast<Values&>(dynui) = saved;
    update_display();
    if (!UNDO_QD_ask_mark_exist(steps->initial_mark)) set_initial_mark();  // an undo uses its mark up
    if (UNDO_QD_ask_latest_mark(UNDO_visible) == steps->initial_mark)
        lock_undo_button();
    else
        unlock_undo_button();
    steps->resumed = true;
    select_current(false);
}

namespace {
class UiWcsDynUndoEventListener final : public Undo::IUndoEventListener {
    void OnPostUndoEvent() override { post_undo(); }
};
}  // namespace
static UiWcsDynUndoEventListener listener;

// ---- The run ----
void begin_undo() {
    constexpr int listener_level = 4;
    steps = Steps{.hidden_marks = UNDO_QD_ask_full_mark_list(UNDO_visible), .was_locked = lock_undo_button()};
    for (const int mark : steps->hidden_marks) UNDO_QD_set_mark_visibility(mark, nullptr, UNDO_hidden);
    Undo::UndoEventManager::RegisterUndoEventListener(&listener, listener_level);
    UNDO_QD_register_misc_cb(UNDO_before_undo, UNDO_any_mark, UNDO_any_visibility, pre_undo, nullptr, &steps->pre_undo);
    UNDO_forget_undone();
    MT_offer_undo(dynui.dialog);
    set_initial_mark();
}

void end_undo() {
    if (!steps) return;
    MT_offer_undo(nullptr);
    UNDO_QD_delete_to_mark(steps->initial_mark);
    Undo::UndoEventManager::UnRegisterUndoEventListener(&listener);
    UNDO_QD_unregister_misc_cb(steps->pre_undo);
    UNDO_forget_undone();
    for (const int mark : steps->hidden_marks) UNDO_QD_set_mark_visibility(mark, nullptr, UNDO_visible);
    if (steps->was_locked)
        lock_undo_button();
    else
        unlock_undo_button();
    steps.reset();
}

}  // namespace QDS::WcsDyn
