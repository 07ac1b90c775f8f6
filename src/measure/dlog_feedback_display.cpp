// The display objects of the labels: one that draws them all, and the handles of each. When they are drawn anew.
#include <algorithm>

#include "corebase/scope.h"
#include "dlog_feedback.h"
#include "dlog_measure_shapes.h"
#include "qdutilsint/measure/dlog_measure_asmo.h"
#include "qdutilsint/measure/exp_check_data.h"
#include "viewkit/display_state.h"
#include "viewkit/dss_view.h"
#include "viewkit/dss_xcb.h"

using QDS::Math::Point3;
using Label = DLOG__feedback_label_s;

// ---- The object that draws ----
static void update_handles(Label& label) {
    const auto update = [](DLOG__label_handle_s& handle, const Point3& point) {
        if (std::exchange(handle.place.origin, point) != point) DISP_OBJ_update_object_geometry(handle.object);
    };
    update(label.leader_handle, label.leader_point);
    update(label.dimension_handle, label.label_point);
}

static bool draw_labels(tag_t, void*, const DISP_OBJ_context_s& context) {
    if (!DSS_DVC_is_cgpv2() || context.pass != DISP_OBJ_normal_pass) return false;
    for (Label& label : DLOG__feedback().labels) {
        if (DSS_LYT_is_drawing()) {
            DLOG__hide_label_widget(label);
        } else if (label.active) {
            if (!DSS_VIEW_is_displayed(label.view)) label.view = DSS_VIEW_ask_work_view();
            DLOG__create_label_widget(label);  // for one that was deferred
            DLOG__draw_label(label, context.view);
        }
    }
    return true;
}

static bool ask_extents(tag_t, void*, tag_t, DISP_OBJ_box_s* box) {
    const auto& labels = DLOG__feedback().labels;
    if (labels.empty()) return false;
    box->low = box->high = labels.front().point1;
    for (const Label& label : labels)
        for (const Point3& point : {label.point1, label.point2, label.leader_point}) DLOG__widen_box(box, point);
    return true;
}

// They belong to no part, since they stay when the work part becomes the displayed one.
static void create_objects() {
    DLOG__feedback_state_s& state = DLOG__feedback();
    state.undo_mark = UNDO_QD_ask_latest_mark();
    const int owner = DISP_OBJ_create_owner();
    state.root_object = DISP_OBJ_create_object(owner, NULL_TAG, {});
    state.draw_object = DISP_OBJ_create_object(
        owner, state.root_object,
        {.methods{.ask_bounding_box = ask_extents, .draw = draw_labels}, .colour = state.defaults.line_colour});
}

void DLOG__delete_feedback_objects() {
    DLOG__feedback_state_s& state = DLOG__feedback();
    const int owner = DISP_OBJ_ask_owner(state.root_object);
    DISP_OBJ_delete_objects(1, &state.root_object);
    state.root_object = state.draw_object = NULL_TAG;
    state.undo_mark = UNDO_no_mark;
    DISP_OBJ_make_display_current();
    DISP_OBJ_free_owner(owner);
}

static void regenerate() {
    for (Label& label : DLOG__feedback().labels) update_handles(label);
    DISP_OBJ_update_object_geometry(DLOG__feedback().draw_object);
    DISP_OBJ_make_display_current();
}

void DLOG__redraw_feedback(bool with_measured_values) {
    DLOG__feedback_state_s& state = DLOG__feedback();
    if (!state.draw_object || !state.display_enabled) return;
    if (!QDS::Display::StateApi::IsDisplayReady(CONTEXT_ask_root_part())) return;
    const QDS::AtEnd evaluated([&state] {
        EXP__delete_check_data();
        state.evaluating = false;
    });
    state.evaluating = true;
    // Where a motion rests, the part's own values are not those that are seen.
    EXP__initialize_check_data(with_measured_values || DLOG__ask_current_constraint());
    regenerate();
}
void DLOG__redraw_feedback_when_allowed(bool with_measured_values) {
    if (!DLOG__is_step_evaluation_pending()) DLOG__redraw_feedback(with_measured_values);
}

// ---- Handles ----
static void create_handle(DLOG__label_handle_s& handle, const Point3& at, const std::string& purpose) {
    const DLOG__feedback_state_s& state = DLOG__feedback();
    handle.place.origin = at;
    handle.object = DISP_OBJ_create_object(DISP_OBJ_ask_owner(state.root_object), state.root_object,
                                           {.hidden = !state.activity || DSS_LYT_is_drawing(),
                                            .type = DISP_OBJ_HANDLE_TYPE,
                                            .subtype = DISP_OBJ_dot,
                                            .type_name = purpose,
                                            .place = &handle.place});
}

void DLOG__show_label(Label& label, bool with_dimension_handle) {
    if (!DLOG__feedback().draw_object) create_objects();
    DLOG__create_label_widget(label);
    if (!label.widget) create_handle(label.leader_handle, label.leader_point, "Text of a label");
    if (with_dimension_handle)
        create_handle(label.dimension_handle, label.label_point,
                      "Dimension of " + (label.widget ? label.widget->title : "a label"));
    DLOG__redraw_feedback_when_allowed();
}

void DLOG__blank_label_handles(Label& label, bool blanked) {
    for (const tag_t handle : {label.leader_handle.object, label.dimension_handle.object})
        if (DISP_OBJ_ask_object(handle).hidden != blanked)
            DISP_OBJ_set_object_attr(handle, DISP_OBJ_hidden_attr, {.hidden = blanked});
}

// A selection may still be dragging them, so they are deleted later.
void DLOG__retire_label_handles(Label& label) {
    for (const tag_t handle : {label.leader_handle.object, label.dimension_handle.object}) {
        if (!handle) continue;
        DISP_OBJ_set_object(handle, {.hidden = true});
        DLOG__feedback().pending_objects.push_back(handle);
    }
}

void DLOG__flush_pending_display_objects(bool update) {
    const std::vector<tag_t> objects = std::exchange(DLOG__feedback().pending_objects, {});
    DISP_OBJ_delete_objects(static_cast<int>(objects.size()), objects.data());
    if (update && !objects.empty()) DISP_OBJ_make_display_current();
}

// ---- Following the views ----
static bool on_view_change() {
    constexpr std::size_t most_views = 6;
    static DSS_view_s remembered[most_views];
    std::vector<tag_t> views;
    for (const Label& label : DLOG__feedback().labels)
        if (views.size() < most_views && !std::ranges::count(views, label.view)) views.push_back(label.view);
    for (std::size_t i = 0; i < views.size(); ++i) {
        if (!DSS_VIEW_is_displayed(views[i]) || remembered[i] == DSS_VIEW_ask(views[i])) continue;
        remembered[i] = DSS_VIEW_ask(views[i]);
        const QDS::Meanwhile on_its_way(DLOG__feedback().view_regeneration, true);
        regenerate();
        break;
    }
    return false;
}

static bool after_expose() {
    if (DLOG__feedback().widgets_enabled && !DLOG__feedback().labels.empty()) DLOG__redraw_feedback();
    return false;
}

void DLOG_initialize_graphics() {
    static bool initialized = false;
    if (std::exchange(initialized, true)) return;
    DSS_XCB_register_callback(after_expose);
    DSS_XCB_register_immediate_cb(on_view_change);
}
