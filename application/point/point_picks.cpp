// What the point waits for, and what it makes of the user's picks.
#include <algorithm>

#include "application/links/dialog_links.h"
#include "application/point/formula_field.h"
#include "application/point/frame_texts.h"
#include "application/point/point_definition.h"
#include "modelstore/exp_queries.h"
#include "qdutilsint/point/creators.h"
#include "qdutilsint/vector/ui_dirr_frame.h"
#include "spacework/so.h"
#include "undoledger/undo.h"
#include "viewkit/dss_hilt.h"
#include "viewkit/dss_temp.h"
#include "widgetry/gestures/git.h"
#include "widgetry/selection/sel_scope.h"

// ---- What is waited for ----
void PointDefinition::start(DLG_cb_data_s* dialog) {
    m_frame.dialog_data = dialog;
    // Of an edited point with an offset, the base has been made again. It takes the place of the point's own.
    if (m_frame.offset_base && m_frame.pt_tag &&
        !std::ranges::count(SO_ask_parents(m_frame.pt_tag), m_frame.offset_base)) {
        m_frame.offset_base = NULL_TAG;
        put_offset();
    }
    wait();
}

void PointDefinition::wait() {
    UI_POINT_frame_s* const frame = &m_frame;
    SEL_filter_s* const filter = &m_selection.filter;
    UI_POINT__set_block_base_mode(frame, m_method);
    frame->selection_cb = frame->position_cb = nullptr;
    if (m_ends) UI_POINT_deactivate_selection(m_ends.get());
    if (m_vectors) UI_DIRR_deactivate_selection(m_vectors.get());
    UI_POINT__clear_selection(frame);
    GIT_set_snap_toolbar(&m_selection, m_method == UI_POINT_INFERRED_PT && !awaits_guide());

    if (awaits_guide() && frame->offset_method == UI_POINT_CURVE_OFFSET)
        return UI_POINT__sel_curve_offset(frame, filter);
    if (awaits_guide()) return wait_for_vector();
    if (m_awaits == Awaits::second && m_method == UI_POINT_INTERSECT_PT)
        return UI_POINT__sel_intersect_obj2(frame, filter);
    if (m_awaits == Awaits::second && m_method == UI_POINT_PROJECT_PT) return UI_POINT__sel_project_obj2(frame);
    if (m_method == UI_POINT_SPLINE_POLE_PT) return UI_POINT__SetupSplinePoleSelection(frame, filter);
    if (m_method == UI_POINT_SPLINE_DEFPT_PT) return UI_POINT__SetupSplineDefptSelection(frame, filter);
    if (m_method == UI_POINT_EXPRESSION_PT) return UI_POINT__set_prompt(frame, "Enter the name of a point expression");
    if (m_method == UI_POINT_BETWEEN_PT) return wait_for_end();
    UI_POINT__start_method(frame);
}

void PointDefinition::wait_for_end() {
    if (!m_ends) {
        UI_POINT_options_s options;
        UI_POINT_init_options(&options);
        options.part = m_frame.part;
        options.update_option = m_frame.update_option;
        options.point_type = m_frame.point_type;
        options.use_component_part = m_frame.use_component_part;
        options.interpart_mode = m_frame.interpart_mode;
        options.map_cursor_to_dwg = m_frame.map_cursor_to_dwg;
        options.filter_cb = m_frame.filter_cb;
        options.filter_data = m_frame.filter_data;
        options.keep_scope = true;
        options.allow_nested_constructor = true;  // else the toolbar's button would end the dialog
        options.client_data = this;
        UI_POINT__follow_crossings(&options);
        static UI_POINT_base_method_t inferred = UI_POINT_INFERRED_PT;
        UI_POINT_frame_s* ends = nullptr;
        UI_POINT_show_toolbar(1, &inferred, &options, &ends);
        m_ends.reset(ends);
    }
    m_ends->will_be_fixed = m_frame.will_be_fixed;
    m_ends->interpart_mode = m_frame.will_be_fixed ? UI_POINT_INTERPART_NONE : m_frame.interpart_mode;
    UI_POINT_activate_selection(m_frame.dialog_data, m_ends.get(),
                                m_awaits == Awaits::first ? "First point" : "Second point",
                                [](void* self, tag_t point) { static_cast<PointDefinition*>(self)->take_end(point); });
}

void PointDefinition::wait_for_vector() {
    if (!m_vectors) {
        UI_DIRR_options_s options = ask_vector_options();
        options.client_data = this;
        options.no_temp_display = true;  // the cone head shows it
        UI_DIRR_frame_s* vectors = nullptr;
        UI_DIRR_init_inferred_selection(&options, &vectors);
        m_vectors.reset(vectors);
    }
    m_vectors->options.allowAssociativeInterpart = ask_vector_options().allowAssociativeInterpart;
    UI_DIRR_activate_selection(m_frame.dialog_data, m_vectors.get(), "Offset vector", [](void* self, tag_t vector) {
        static_cast<PointDefinition*>(self)->take_vector(vector);
    });
    m_vectors->selection->scope = m_selection.scope;
    if (const int mode = m_vectors->options.allowAssociativeInterpart;
        mode >= UI_DIRR_INTERPART_ASSOCIATIVE_AND_NON_ASSOCIATIVE)
        DialogLinks::link_gestures(*m_vectors->selection, mode == UI_DIRR_INTERPART_ASSOCIATIVE);
}

void PointDefinition::choose_method(UI_POINT_base_method_t method) {
    constexpr double halfway = 50;
    if (method == m_method) return;
    forget_point();
    m_method = method;
    m_frame.parms[0] = method == UI_POINT_BETWEEN_PT ? halfway : 0;
    show_parameters(m_frame, method);
    remember_place();
    wait();
}

// ---- Gestures ----
void PointDefinition::take_pick(QDUI_DIALOG_PICK_CB_s* pick) {
    const bool takes_two = m_method == UI_POINT_INTERSECT_PT || m_method == UI_POINT_PROJECT_PT;
    if (takes_two && m_awaits == Awaits::first) {
        POINT_delete_old_point(&m_frame);
        m_frame.pt_tag = NULL_TAG;
    }
    if (m_awaits == Awaits::first) m_frame.picked_object2 = NULL_TAG;
    m_parameters_refused = false;
    const std::array own{m_frame.parm_exp, m_frame.u_exp, m_frame.v_exp};
    m_frame.result_tag = m_frame.parm_exp = m_frame.u_exp = m_frame.v_exp = NULL_TAG;
    std::ranges::fill(m_frame.coord_field_exp, NULL_TAG);
    bool handled = false;
    UI_POINT__handle_gesture(pick, &m_frame, &handled, nullptr);

    if (m_frame.reject_cb == UI_POINT__parm_reject) {  // the pick has given the object, and perhaps a place on it
        if (m_method != UI_POINT_ANGLE_PT) show_parameters(m_frame, m_method);
        remember_place();
        if (m_frame.editing) keep_expressions(own);
        run_parameter_step();
    }
    if (!takes_two) return;
    m_awaits = m_frame.pt_tag ? Awaits::first : Awaits::second;
    if (m_frame.state == UI_POINT_PICK_FAILED) {  // the first object stays
        m_frame.picked_object2 = NULL_TAG;
        DSS_HILT_unhighlight_object(m_selection.gesture.object.tag);
        m_selection.selected.remove(m_selection.gesture.object.tag);
    } else if (m_frame.pt_tag) {
        SEL_free_list(&m_selection.selected);
    }
}

// Formulas that use the parameters of an edited point go on following it. Those of the user's own aren't overwritten.
void PointDefinition::keep_expressions(const std::array<tag_t, 3>& own) {
    tag_t UI_POINT_frame_s::*const fields[] = {&UI_POINT_frame_s::parm_exp, &UI_POINT_frame_s::u_exp,
                                               &UI_POINT_frame_s::v_exp};
    for (int i = 0; i < std::ssize(own); ++i)
        if (const auto* expression = TAG_ask<QDS::EXP_generic>(own[i]); expression && EXP_is_a_system_exp(expression))
            m_frame.*fields[i] = own[i];
}

// A pick that gives no point leaves everything as it was.
void PointDefinition::take_pick_or_stay(QDUI_DIALOG_PICK_CB_s* pick) {
    const UI_POINT_frame_s former = m_frame;
    const bool changed = m_changed, typed = m_typed;
    UNDO_change attempt("", UNDO_hidden);
    const std::string failure = describe_failure([&] { make_base([&] { take_pick(pick); }); });
    if (m_frame.pt_tag || !former.pt_tag || m_awaits != Awaits::first) {
        attempt.keep();
    } else {
        m_frame = former;
        m_changed = changed;
        m_typed = typed;
    }
    if (!failure.empty()) refuse(failure);
}

bool PointDefinition::wants_links() const {
    return m_frame.types_allowed != UI_POINT_NON_ASSOCIATIVE && !m_frame.will_be_fixed &&
           (m_frame.interpart_mode == UI_POINT_INTERPART_COPY ||
            (m_frame.interpart_mode == UI_POINT_INTERPART_BY_TOGGLE && SEL__ask_associative_interpart_toggle()));
}

void PointDefinition::take_gesture(QDUI_DIALOG_PICK_CB_s* pick) {
    bool counts = !wants_links();
    if (!counts) tell_failure("Point", [&] { counts = DialogLinks::link_gesture(m_selection); });
    if (!counts) return;
    leave_deleted_point();
    const SEL_gesture_s gesture = m_selection.gesture;
    const bool gives_point = gesture.code == SEL_POSITION || gesture.code == SEL_SELECTED ||
                             gesture.code == SEL_SNAPPED_POSITION || gesture.code == SEL_SNAPPED_DRAG_END;
    bool handled = false;
    if (!gives_point && gesture.code != SEL_DESELECTED) {
        int keep_active = false;
        UI_POINT__handle_gesture(pick, &m_frame, &handled, &keep_active);
        return;
    }
    m_frame.cue_text.clear();
    tell_failure("Point", [&] {
        const DSS_TEMP_label label(m_drawn);
        if (gesture.code == SEL_DESELECTED) {
            UI_POINT__process_single_deselect(&m_frame, SEL_adjust_for_context_scope(gesture.object.tag),
                                              awaits_guide());
            m_awaits = Awaits::first;
        } else if (!awaits_guide()) {
            take_pick_or_stay(pick);
        } else {
            take_curve(pick);
        }
    });
    std::string cue = m_frame.cue_text;  // of the step that has taken the pick: what to do now
    if (!cue.empty() && m_method == UI_POINT_ON_SURFACE_PT) cue = "Specify U and V, from 0 to 1";
    show_base();
    wait();
    if (!cue.empty() && !m_frame.no_cue) mtPromptArea(m_frame.cue_text = cue);
    on_change();
}

void PointDefinition::take_vector(tag_t vector) {
    tell_failure("Point", [&] { take_guide(vector); });
    wait();
    on_change();
}

void PointDefinition::take_end(tag_t point) {
    tell_failure("Point", [&] {
        if (m_awaits == Awaits::first) {
            forget_point();
            m_frame.between_points[0] = point;
            m_end_lacks_link = m_frame.will_be_fixed && is_elsewhere(m_ends->picked_object);
            m_awaits = Awaits::second;
            return;
        }
        m_frame.between_points[1] = point;
        m_end_lacks_link |= m_frame.will_be_fixed && is_elsewhere(m_ends->picked_object);
        m_awaits = Awaits::first;
        take_parameters();
    });
    wait();
    on_change();
}
