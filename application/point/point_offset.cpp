// The offset that is put on the base point: along a vector or a curve, or by coordinates.
#include <cmath>
#include <span>
#include <utility>

#include "application/point/formula_field.h"
#include "application/point/frame_texts.h"
#include "application/point/point_definition.h"
#include "modelstore/part.h"
#include "qdutilsint/point/creators.h"
#include "qdutilsint/point/on_curve.h"
#include "spacework/dirr.h"

using QDS::Part::Unit::GetTypedType, QDS::UI::Comp::OnCurveSOUtilities;

void PointDefinition::drop_offset() {
    if (!m_frame.offset_base) return;
    if (m_frame.pt_tag != m_frame.offset_base) POINT_delete_old_point(&m_frame);
    m_frame.pt_tag = std::exchange(m_frame.offset_base, NULL_TAG);
    m_frame.offset = {};
}

void PointDefinition::take_offset_method() {
    m_guides[m_offset_method] = m_frame.offset_guide;
    m_offset_method = m_frame.offset_method;
    const tag_t former = m_guides[m_offset_method];  // of when the user chose this before
    m_frame.offset_guide = TAG_ask_pointer_of_tag(former) ? former : NULL_TAG;
    if (awaits_guide()) m_awaits = Awaits::first;
    drop_offset();
    take_offset();
    wait();
}

void PointDefinition::convert_offset() {
    const tag_t former = std::exchange(m_part_of_offset, UI_POINT__ask_reference_part(&m_frame));
    if (GetTypedType(former, MEASURE_LENGTH) == GetTypedType(m_part_of_offset, MEASURE_LENGTH)) return;
    const double scale = PART_ask_scale(former, m_part_of_offset);
    for (UI_POINT_offset_field_s& field : std::span(m_frame.offset_fields).first(UI_POINT_DISTANCE_FIELD)) {
        if (field.measure != MEASURE_LENGTH) continue;
        std::ignore = describe_failure([&] {  // a wrong text stays, and is refused where it is used
            const double length = evaluate(field.text, MEASURE_LENGTH, former) * scale;
            // A formula of lengths gives the same in any unit.
            if (std::abs(evaluate(field.text, MEASURE_LENGTH, m_part_of_offset) - length) > VEC3_length_tolerance)
                field.text = write_formula(length, MEASURE_LENGTH, m_part_of_offset);
        });
    }
}

void PointDefinition::ask_for_guide() {
    if (!base()) refuse("Specify the point that the offset starts from first.");
    m_awaits = Awaits::guide;
    wait();
}

UI_DIRR_options_s PointDefinition::ask_vector_options() const {
    UI_DIRR_options_s options;
    UI_DIRR_init_options(&options);
    options.part = m_frame.part;
    options.update_option = m_frame.update_option;
    options.keep_journalling = m_frame.keep_journalling;
    if (m_frame.will_be_fixed)
        options.allowAssociativeInterpart = UI_DIRR_INTERPART_NON_ASSOCIATIVE;
    else if (m_frame.types_allowed)
        options.allowAssociativeInterpart = m_frame.interpart_mode;  // both count them alike
    if (m_frame.filter_data != &m_frame) {
        options.filter_cb = m_frame.filter_cb;
        options.filter_data = m_frame.filter_data;
    }
    return options;
}

void PointDefinition::construct_guide() {
    UI_DIRR_options_s options = ask_vector_options();
    int response = MT_CANCEL;
    if (const tag_t direction = UI_DIRR_construct(&options, &response)) take_guide(direction);
    wait();
}

void PointDefinition::take_guide(tag_t guide) {
    m_frame.offset_guide = guide;
    m_awaits = Awaits::first;
    take_offset();
}

// An offset along a guide follows its formula only through an expression that the field has by then.
static double read_guided_field(UI_POINT_frame_s& frame, UI_POINT_offset_field_s& field) {
    const double value = evaluate(field.text, field.measure, frame.part, field.exp);
    if (field.exp && field.exp == field.loaded_exp)
        set_formula(field.exp, field.text);
    else if (frame.types_allowed)
        POINT_create_expression(&field.exp, field.text, field.suffix, field.measure, frame.part);
    return value;
}

static void read_offset_fields(UI_POINT_frame_s& frame) {
    UI_POINT_offset_field_s* const fields = frame.offset_fields;
    if (frame.offset_method == UI_POINT_VECTOR_OFFSET) {
        frame.offset_direction = DIRR_ask_direction(frame.offset_guide);
        frame.vector_distance = read_guided_field(frame, fields[UI_POINT_DISTANCE_FIELD]);
    } else if (frame.offset_method == UI_POINT_CURVE_OFFSET) {
        frame.arc_length_entered = frame.curve_offset_kind == UI_POINT_OFFSET_BY_LENGTH;
        if (frame.arc_length_entered)
            CONTEXT_adjust_length(CONTEXT_work_space, read_guided_field(frame, fields[UI_POINT_ARC_LENGTH_FIELD]),
                                  CONTEXT_displayed_space, frame.curve_distance);
        else
            frame.curve_percent = read_guided_field(frame, fields[UI_POINT_PERCENT_FIELD]);
    } else {
        const int count = std::size(frame.offset_values),
                  first = count * (frame.offset_method - UI_POINT_RECTANGULAR_OFFSET);
        for (int i = 0; i < count; ++i)
            frame.offset_field_values[i] = frame.offset_values[i] =
                evaluate(fields[first + i].text, fields[first + i].measure, UI_POINT__ask_reference_part(&frame));
    }
}

void PointDefinition::take_curve(QDUI_DIALOG_PICK_CB_s* pick) {
    m_frame.curve_pick_vseq = m_selection.gesture.vseq;
    read_offset_fields(m_frame);
    if (!m_length_typed) m_frame.arc_length_entered = false;
    bool handled = false;
    UI_POINT__handle_gesture(pick, &m_frame, &handled, nullptr);
    if (m_frame.state == UI_POINT_PICK_FAILED) m_frame.offset_guide = NULL_TAG;
    if (m_frame.offset_guide && !m_frame.arc_length_entered) {
        double whole = 0;
        CONTEXT_adjust_length(CONTEXT_displayed_space, m_frame.curve_distance, CONTEXT_work_space, whole);
        m_frame.offset_fields[UI_POINT_ARC_LENGTH_FIELD].text = write_formula(whole, MEASURE_LENGTH, m_frame.part);
    }
    m_frame.state = UI_POINT_AWAITS_OFFSET;
    take_guide(m_frame.offset_guide);
}

void PointDefinition::take_curve_length() {
    m_length_typed = true;
    take_offset();
}

// The offset stays, in the other terms.
void PointDefinition::take_curve_offset_kind() {
    UI_POINT_offset_field_s& length = m_frame.offset_fields[UI_POINT_ARC_LENGTH_FIELD];
    UI_POINT_offset_field_s& share = m_frame.offset_fields[UI_POINT_PERCENT_FIELD];
    const double whole = m_frame.offset_guide ? OnCurveSOUtilities::ConvertCurveParamTo(m_frame.offset_guide, 1, true,
                                                                                        UI_POINT_ARC_LENGTH)
                                              : 0;
    if (whole > 0 && m_frame.curve_offset_kind == UI_POINT_OFFSET_BY_LENGTH)
        length.text = write_formula(evaluate(share.text, share.measure, m_frame.part) / percent * whole, length.measure,
                                    m_frame.part);
    else if (whole > 0)
        share.text = write_formula(evaluate(length.text, length.measure, m_frame.part) / whole * percent, share.measure,
                                   m_frame.part);
    take_offset();
}

void PointDefinition::take_offset() {
    const bool is_on_face = m_method == UI_POINT_ON_SURFACE_PT && base();
    if (m_frame.editing && !m_changed && is_on_face) remake_by_parameters();  // its expressions may tell a former place
    m_changed = m_offset_given = true;
    put_offset();
}

void PointDefinition::put_offset() {
    if (!m_frame.offset_method || !base()) return;
    if (m_frame.offset_method >= UI_POINT_VECTOR_OFFSET && !m_frame.offset_guide) {
        m_awaits = Awaits::guide;
        return wait();
    }
    read_offset_fields(m_frame);
    UI_POINT__offset_base_respecify(&m_frame, false);
}
