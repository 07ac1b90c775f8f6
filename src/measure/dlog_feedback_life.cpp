// Keeps the labels in step with the session: with updates, undo, deleted features and the work part.
#include <algorithm>
#include <functional>

#include "corebase/env.h"
#include "corebase/error.h"
#include "corebase/scope.h"
#include "dlog_feedback.h"
#include "modelstore/update.h"
#include "prefstore/pman.h"
#include "qdutilsint/measure/dlog_measure_asmo.h"
#include "qdutilsint/measure/dlog_measure_label.h"
#include "undoledger/undo_marks.h"
#include "viewkit/dss_view.h"
#include "viewkit/dss_xcb.h"
#include "viewkit/wcs_events.h"
#include "widgetry/session/ui_app.h"

using Label = DLOG__feedback_label_s;
using State = DLOG__feedback_state_s;

static bool clear_suppressed = false, undo_suppressed = false;
static bool update_pending = false;  // the model has changed, and the labels don't know yet

void DLOG_suppress_feedback_clear(bool suppressed) { clear_suppressed = suppressed; }
bool DLOG_is_feedback_clear_suppressed() { return clear_suppressed; }
void DLOG__set_feedback_undo_suppressed(bool suppressed) { undo_suppressed = suppressed; }

// The action may add and remove labels.
template <class F> static void for_each_label(F act) {
    std::vector<int> ids;
    for (const Label& label : DLOG__feedback().labels) ids.push_back(label.id);
    for (const int id : ids)
        if (Label* label = DLOG__find_label(id); label && label->active) act(*label);
}
template <class F> static void for_each_of_a_feature(F act) {
    for_each_label([&act](Label& label) {
        if (label.feature) act(label);
    });
}

// ---- Clearing ----
static void put_away(Label& label) {
    DLOG__set_feedback_visible(label.id, false);
    DLOG__release_widget_slot(label);
}

// What is kept in the part can be shown again at any time.
static void note_hidden() {
    State& state = DLOG__feedback();
    for (const Label& label : state.labels)
        if (label.active && !label.feature)
            state.hidden_labels.push_back({state.undo_mark, state.undo_mark, false, label});
}

void DLOG__clear_feedback(bool hard) {
    State& state = DLOG__feedback();
    if (!hard) note_hidden();
    if (state.root_object && !hard && state.activity) {
        for (Label& label : state.labels) put_away(label);
    } else {
        for (Label& label : state.labels) {
            DLOG__release_widget_slot(label);
            DLOG__retire_label_handles(label);
        }
        state.labels.clear();
        DLOG__flush_pending_display_objects(false);
        if (state.root_object) DLOG__delete_feedback_objects();
    }
    state.first_valid_id = state.next_id;
    if (!hard) state.lost_labels.clear();  // the user wants none
}

// ---- Coming back ----
static bool can_be_measured(const FEATURE_RECORD* feature) {
    return !SUP_is_feature_suppressed(feature) && !DLOG__measure_inputs_lost(feature) &&
           OM_ask_object_tag(feature->GetPart()) == CONTEXT_ask_work_part();
}

static bool is_for_selection(const Label& label) { return label.highlight_only && !label.persistent; }

static void note_lost(const Label& label, bool waits = false) {
    if (is_for_selection(label)) return;
    auto& lost = DLOG__feedback().lost_labels;
    const std::vector<int> marks = UNDO_QD_ask_full_mark_list(UNDO_any_visibility);
    std::erase_if(lost, [&](const auto& one) { return !one.waits && (marks.empty() || one.until < marks.front()); });
    if (!marks.empty()) lost.push_back({DLOG__feedback().undo_mark, marks.back(), waits, label});
}

void DLOG__lose_label(const Label& label) {
    note_lost(label);
    DLOG_remove_feedback(label.id);
}

static bool can_come_back(const Label& lost) {
    if (!lost.feature)
        return lost.context == CONTEXT_ask_user_root_part_context() && DLOG__is_as_measured(lost) &&
               !DLOG__is_shown_alike(lost);
    const auto* feature = TAG_ask<FEATURE_RECORD>(lost.feature);
    return feature && can_be_measured(feature) && DLOG_find_feature(feature) == DLOG_no_label;
}

static void bring_back(const DLOG__lost_label_s& one) {
    const Label& lost = one.label;
    if (!can_come_back(lost)) return;
    State& state = DLOG__feedback();
    const int slot = state.widgets_enabled ? DLOG__find_free_widget_slot() : -1;
    Label& label = state.labels.emplace_front(lost);
    label.id = state.next_id++;
    label.widget_slot = slot;
    label.widget = nullptr;
    label.leader_handle = label.dimension_handle = {};
    label.highlight_only = false;
    if (label.feature) DLOG__take_label_attributes(label);
    DLOG__show_label(label, lost.dimension_handle.object);
    DLOG__set_feedback_persistent(label.id, label.persistent);
    state.undo_mark = std::min(state.undo_mark, one.from);
}

template <class F>
static void bring_back_all(F wanted, std::vector<DLOG__lost_label_s>& lost = DLOG__feedback().lost_labels) {
    const auto comes_back = [&](const DLOG__lost_label_s& one) {
        return std::invoke(wanted, one) && can_come_back(one.label);
    };
    const auto found = std::ranges::stable_partition(lost, std::not_fn(comes_back));
    std::vector<DLOG__lost_label_s> back(found.begin(), found.end());
    lost.erase(found.begin(), found.end());
    std::ranges::sort(back, {}, [](auto& one) { return one.label.widget_slot; });  // so each has its number
    for (const DLOG__lost_label_s& one : back) ERROR_contain([&] { bring_back(one); });
}
static void bring_back_those_at(int mark) {
    bring_back_all(
        [mark](const DLOG__lost_label_s& one) { return one.from <= mark && (mark <= one.until || one.waits); });
}

static bool is_any(const DLOG__lost_label_s&) { return true; }
void DLOG__show_hidden_feedback() { bring_back_all(is_any, DLOG__feedback().hidden_labels); }
bool DLOG__hides_feedback() {
    return std::ranges::any_of(DLOG__feedback().hidden_labels, can_come_back, &DLOG__lost_label_s::label);
}

static void leave_part() {
    for_each_label([](const Label& label) { note_lost(label); });
    DLOG__clear_feedback(true);
}

// ---- Updating ----
static void blank_handles() {
    for (Label& label : DLOG__feedback().labels) DLOG__blank_label_handles(label, true);
}

static void update(Label& label, bool redisplay) {
    auto* feature = TAG_ask<FEATURE_RECORD>(label.feature);
    if (!feature) return;
    const bool shows_itself = MEASURE_take_generic_update_flag(feature);
    if (!shows_itself && can_be_measured(feature)) {
        const bool is_stored = !DLOG__motion_evaluation_applies() && DLOG__is_as_measured(label);
        return DLOG__reevaluate_measure_feature(feature, !label.highlight_only, redisplay && !is_stored);
    }
    if (!shows_itself) note_lost(label, true);
    DLOG_remove_feedback(label.id);
}

static void remove_outdated(const Label& label) {
    if (!label.feature && !DLOG__is_as_measured(label)) DLOG__lose_label(label);
}

void DLOG__update_feedback_labels(bool regenerate, bool redisplay) {
    State& state = DLOG__feedback();
    if (state.activity) return;
    {
        const QDS::Meanwhile once(state.activity, State::updating);
        const QDS::Meanwhile drawn_at_the_end(state.display_enabled, false);
        for_each_of_a_feature([redisplay](Label& label) { ERROR_contain([&] { update(label, redisplay); }); });
    }
    blank_handles();
    DLOG__redraw_feedback_when_allowed(regenerate);
}
void DLOG_update_feedback(bool regenerate) { DLOG__update_feedback_labels(regenerate, true); }

static bool is_motion_environment() { return UI_APP_ask_task_environment_id() == UI_APP_motion_environment; }

static void* on_expression_update(int, void*, void*) {
    if (is_motion_environment()) return &update_pending;
    update_pending = true;
    return nullptr;
}

// What changes while a measurement runs is made up for when that ends.
static void* on_update_end(int, void*, void*) {
    if (is_motion_environment() || DLOG__feedback().activity) return nullptr;
    for_each_label(remove_outdated);
    if (!std::exchange(update_pending, false)) return nullptr;
    bring_back_all(&DLOG__lost_label_s::waits);
    DLOG__update_feedback_labels(false, false);
    return nullptr;
}

static void* on_work_system_moved(int, void*, void*) {
    if (DLOG__feedback().activity) return nullptr;
    for_each_label([](const Label& label) {
        if (label.work_system) remove_outdated(label);
    });
    return nullptr;
}

// ---- While a measurement runs ----
void DLOG_activate_feedback() {
    for (Label& label : DLOG__feedback().labels) {
        if (DSS_LYT_is_drawing()) return;
        if (label.active) DLOG__blank_label_handles(label, false);
    }
    DLOG__redraw_feedback_when_allowed();
    DLOG__feedback().activity = State::measuring;
}

void DLOG_disable_feedback() {
    State& state = DLOG__feedback();
    if (state.activity == State::updating) return;  // done once for all labels, at the end
    state.activity = State::idle;
    blank_handles();
    DLOG__redraw_feedback_when_allowed();
    on_update_end(0, nullptr, nullptr);
}

// ---- Undo ----
static int before_undo(int mark, void*) {
    State& state = DLOG__feedback();
    if (mark <= state.undo_mark) {
        for_each_label([&](const Label& label) {
            if (!is_for_selection(label)) state.undone_labels.push_back({mark, mark, false, label});
        });
        DLOG__clear_feedback(true);
    } else {
        DLOG__flush_pending_display_objects(true);
    }
    return 0;
}

// The undo may have taken the feature away, or what the user did to its label.
static void follow_undo(Label& label) {
    const auto* feature = TAG_ask<FEATURE_RECORD>(label.feature);
    if (!feature) {
        note_lost(label);
        DLOG_remove_feedback(label.id, false);
    } else if (const auto stored = MEASURE_ask_feedback_attributes(feature); stored && stored != label.stored) {
        DLOG__take_label_attributes(label);
    }
}

static int after_undo(int mark, void*) {
    State& state = DLOG__feedback();
    if (!state.display_enabled || undo_suppressed) return 0;
    DLOG__flush_pending_display_objects(true);
    for_each_of_a_feature(follow_undo);
    for_each_label(remove_outdated);
    bring_back_those_at(mark);  // where those that went leave their places and numbers
    std::ranges::move(std::exchange(state.undone_labels, {}), back_inserter(state.lost_labels));
    if (state.activity) {
        update_pending = true;
        DLOG__redraw_feedback_when_allowed();
    }
    DLOG__update_feedback_labels(true, true);
    return 0;
}

// ---- Files, features and parts ----
static void* on_file_operation(int, void* data, void*) {
    constexpr int first_that_saves = 2, last_that_saves = 4;
    const int operation = *static_cast<int*>(data);
    if (operation < first_that_saves || operation > last_that_saves) leave_part();
    return nullptr;
}

static void* on_feature_deleted(int, void* data, void*) {
    for (Label& label : DLOG__feedback().labels) {
        if (label.feature != *static_cast<tag_t*>(data)) continue;
        if (label.active) note_lost(label);
        label.feature = NULL_TAG;
        put_away(label);
    }
    return nullptr;
}

static void carry_labels(CONTEXT_geometry_e from, CONTEXT_geometry_e to) {
    for (Label& label : DLOG__feedback().labels) {
        for (auto* point : {&label.point1, &label.point2, &label.point3, &label.midpoint, &label.line_end1,
                            &label.line_end2, &label.anchor, &label.label_point, &label.leader_point})
            CONTEXT_adjust_point(from, *point, to, *point);
        for (auto& point : label.numbered_points) CONTEXT_adjust_point(from, point, to, point);
        for (auto* vector : {&label.direction, &label.normal}) CONTEXT_adjust_direction(from, *vector, to, *vector);
    }
}

namespace {
// Labels go with the work part: away, or to where it is seen now.
struct ContextListener final : QDS::Part::Context::IContextEventListener {
    void OnActiveContextEvent(const QDS::Part::Context::ActiveContextEvent* event) override {
        const bool stays = event->GetNew().work_part && !event->IsWorkPartChangeEvent();
        if (event->IsPreNotificationEvent()) {
            if (stays) carry_labels(CONTEXT_displayed_space, CONTEXT_work_space);
        } else if (stays) {
            carry_labels(CONTEXT_work_space, CONTEXT_displayed_space);
            for (Label& label : DLOG__feedback().labels) label.context = event->GetNew();
            DLOG__redraw_feedback_when_allowed();
        } else {
            leave_part();
        }
    }
    const char* GetContextEventListenerName() override { return "DLOG_MEASURE_FEEDBACK_Context_Event_Listener"; }
};
}  // namespace

// ---- Beginning ----
static void read_preferences() {
    State& state = DLOG__feedback();
    state.defaults = {.text_style = PMAN_ask_int("QD_measurementTextStyle"),
                      .line_colour = PMAN_ask_int("QD_measurementLineColor"),
                      .text_colour = PMAN_ask_int("QD_measurementTextColor"),
                      .box_colour = PMAN_ask_int("QD_measurementBoxColor")};
    state.error_colours = {PMAN_ask_int("QD_measurementErrorBoxColor"), PMAN_ask_int("QD_measurementErrorTextColor")};
    state.warning_colours = {PMAN_ask_int("QD_measurementWarningBoxColor"),
                             PMAN_ask_int("QD_measurementWarningTextColor")};
    state.information_colours = {PMAN_ask_int("QD_measurementInfoBoxColor"),
                                 PMAN_ask_int("QD_measurementInfoTextColor")};
}

void DLOG__initialize_feedback() {
    static bool initialized = false;
    if (std::exchange(initialized, true)) return;
    const auto listen = [](const char* reason, CALLBACK_fn_t function) {
        CALLBACK_add_function(CALLBACK_add_reason(reason), function, nullptr);
    };
    UNDO_QD_register_misc_cb(UNDO_before_undo, UNDO_any_mark, UNDO_any_visibility, before_undo, nullptr, nullptr);
    UNDO_QD_register_misc_cb(UNDO_after_undo, UNDO_any_mark, UNDO_any_visibility, after_undo, nullptr, nullptr);
    listen("QDUI: begin file operation cb", on_file_operation);
    listen("QDII: Delete Feature Record", on_feature_deleted);
    listen("JQ Expression update", on_expression_update);
    UPDATE_add_end_cb(on_update_end, nullptr);
    CALLBACK_add_function(WCS_changed_reason(), on_work_system_moved, nullptr);
    constexpr int level = 4, events = 12;
    static auto* const listener = new ContextListener;
    QDS::Part::Context::AddContextEventListener(listener, level, events);
    read_preferences();
    JAUTL_VIEW_COLLECTION_register_clear_feedback([] {
        if (!clear_suppressed) DLOG__clear_feedback(false);
    });

    DLOG__feedback().widgets_enabled = !ENV_translate_variable("QDII_DLOG_GWIFS_OFF");
    if (!DLOG__feedback().widgets_enabled) return;
    listen("QDII:gwif_vis_cb", DLOG__on_widget_event);
    DLOG_initialize_graphics();
}
