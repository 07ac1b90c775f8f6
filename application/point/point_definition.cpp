#include "application/point/point_definition.h"

#include <algorithm>
#include <utility>

#include "application/links/dialog_links.h"
#include "application/point/formula_field.h"
#include "application/point/leftovers.h"
#include "corebase/error.h"
#include "modelaid/px.h"
#include "qdutilsint/point/creators.h"
#include "qdutilsint/point/on_curve.h"
#include "qdutilsint/vector/ui_dirr.h"
#include "scriptrec/expression.h"
#include "spacework/dirr.h"
#include "undoledger/undo.h"
#include "viewkit/dss_hilt.h"
#include "viewkit/dss_temp.h"
#include "widgetry/git.h"
#include "widgetry/git_rub.h"
#include "widgetry/sel_scope.h"

using QDS::Math::Point3;
using QDS::UI::Comp::OnCurveSOUtilities;

static constexpr double percent = 100, tiny = 1e-9;

// In the work part, wherever the point itself is.
static Point3 place_of(tag_t point) {
    Point3 place = PX_ask_point_on(point);
    CONTEXT_adjust_point(CONTEXT_displayed_space, place, CONTEXT_work_space, place);
    return place;
}

// The part in whose unit coordinates and offsets are typed.
static tag_t ask_reference_part(const UI_POINT_frame_s& frame) {
    return frame.coord_reference == UI_POINT_IN_WORK_PART ? frame.part : CONTEXT_ask_root_part();
}

static void show_formula(std::string& text, tag_t expression) {
    if (const auto* found = TAG_ask<QDS::EXP_generic>(expression)) text = found->GetFormula();
}
static void set_formula(tag_t expression, const std::string& formula) {
    if (!expression) return;
    if (const int error = OrvaneOpen::Expression.EditFormula.journalled(expression, formula)) ERROR_raise(error);
}

// Between two points the user types a percentage, and the expression holds the fraction.
static constexpr std::string_view fraction_begins = "(", fraction_ends = ")/100";
static std::string as_fraction(const std::string& percentage) {
    return std::string(fraction_begins).append(percentage).append(fraction_ends);
}
static void show_percentage(std::string& text, tag_t expression) {
    std::string fraction;
    show_formula(fraction, expression);
    if (fraction.starts_with(fraction_begins) && fraction.ends_with(fraction_ends))
        text = fraction.substr(fraction_begins.size(), fraction.size() - fraction_begins.size() - fraction_ends.size());
}

// An edited point shows the formulas that it was given, not their values.
static void show_formulas(UI_POINT_frame_s& frame) {
    for (UI_POINT_offset_field_s& field : frame.offset_fields) show_formula(field.text, field.exp);
    for (const tag_t expression : {frame.parm_exp, frame.angle_exp, frame.u_exp})
        show_formula(frame.parm_text, expression);
    show_formula(frame.v_text, frame.v_exp);
    show_percentage(frame.parm_text, frame.percent_exp);
}

// The fields of the method get the frame's numbers.
static void show_parameters(UI_POINT_frame_s& frame, UI_POINT_base_method_t method) {
    double first = method == UI_POINT_ANGLE_PT ? frame.angle : frame.parms[0];
    KQ_UNIT_MEASURE_TYPE_e measure = method == UI_POINT_ANGLE_PT ? MEASURE_ANGLE : MEASURE_UNITLESS;
    if (method == UI_POINT_ON_CURVE_PT && frame.picked_object) {
        first = OnCurveSOUtilities::ConvertCurveParamTo(frame.picked_object, first, true, frame.parm_mode);
        if (frame.parm_mode == UI_POINT_ARC_LENGTH)
            measure = MEASURE_LENGTH;
        else
            first *= percent;
    }
    frame.parm_text = write_formula(first, measure, frame.part);
    frame.v_text = write_formula(frame.parms[1], MEASURE_UNITLESS, frame.part);
}

// The unit in which an edited point's formulas of that measure were written; empty where it has none.
static QDS::Part::Unit::TypeRef ask_unit_of_formulas(const UI_POINT_frame_s& frame, KQ_UNIT_MEASURE_TYPE_e measure) {
    std::vector<tag_t> expressions{frame.angle_exp};
    if (measure == MEASURE_LENGTH) {
        expressions.assign(std::begin(frame.coord_field_exp), std::end(frame.coord_field_exp));
        if (frame.parm_mode == UI_POINT_ARC_LENGTH) expressions.push_back(frame.parm_exp);
    }
    for (const UI_POINT_offset_field_s& field : frame.offset_fields)
        if (field.measure == measure) expressions.push_back(field.exp);
    for (const tag_t expression : expressions)
        if (const auto* found = TAG_ask<QDS::EXP_generic>(expression))
            return found->GetUnit().IsValid() ? found->GetUnit() : QDS::Part::Unit::GetBaseType(frame.part, measure);
    return {};
}

PointDefinition::PointDefinition(UI_POINT_frame_s& frame, int scope)
    : m_frame(frame),
      m_length_unit(frame.part, ask_unit_of_formulas(frame, MEASURE_LENGTH)),
      m_angle_unit(frame.part, ask_unit_of_formulas(frame, MEASURE_ANGLE)),
      m_last_member(TAG_ask<PART_part>(frame.part)->GetLastNumber()),
      m_drawn(DSS_TEMP_new_label()) {
    m_selection.scope = scope;
    m_selection.callback = [this](auto*, QDUI_DIALOG_PICK_CB_s* pick) { take_gesture(pick); };
    if (frame.snap_toggles_mask > 0) m_selection.snap_methods = frame.snap_toggles_mask;
    GIT_set_snap_tb_vis_mask(&m_selection, frame.snap_mask);
    GIT_take_future_rub(&m_selection);
    frame.selection = &m_selection;
    if (UI_POINT_ask_index_of_method(&frame, m_method) < 0) m_method = UI_POINT_ask_method(&frame);
    if (frame.parm_mode == UI_POINT_PLAIN_PARM) frame.parm_mode = UI_POINT_PERCENT_OF_LENGTH;
    show_base();
    show_parameters(frame, m_method);
    show_formulas(frame);
}

PointDefinition::~PointDefinition() {
    DSS_TEMP_delete_by_label(m_drawn);
    SEL_free_list(&m_selection.selected);
    if (m_frame.snap_toggles_mask >= 0) m_frame.snap_toggles_mask = m_selection.snap_methods;
    m_frame.selection = nullptr;
}

// Internal objects have no names: those that they stand on take their place.
static std::vector<tag_t> ask_named(const std::vector<tag_t>& objects) {
    std::vector<tag_t> named;
    for (const tag_t object : objects) {
        if (!object || RM_ask_entity_type(object) == RM_expression) continue;
        if (SO_IsSoInternal(object))
            std::ranges::copy(ask_named(SO_ask_parents(object)), back_inserter(named));
        else
            named.push_back(object);
    }
    return named;
}

std::vector<tag_t> PointDefinition::parents() const {
    return ask_named(
        {m_frame.picked_object, m_frame.picked_object2, m_frame.between_points[0], m_frame.between_points[1]});
}
std::vector<tag_t> PointDefinition::guides() const { return ask_named({m_frame.offset_guide}); }

bool PointDefinition::can_follow() const {
    const tag_t point = m_frame.pt_tag;
    return !point || SO_is_so(point) || point == m_frame.picked_object || point == m_frame.point_tag;
}

void PointDefinition::draw() {
    DSS_TEMP_delete_by_label(m_drawn);
    if (!m_frame.pt_tag) return;
    const DSS_TEMP_label label(m_drawn);
    Point3 place = place_of(m_frame.pt_tag);
    UI_POINT__display_temp_pt(&m_frame, &place);
    if (m_frame.offset_guide && VEC3_mag(m_frame.offset_direction) > 0) UI_POINT__displayVectorConehead(&m_frame);
}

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
    UI_POINT__clear_selection(frame);
    GIT_set_snap_toolbar(&m_selection, m_method == UI_POINT_INFERRED_PT && !awaits_guide());

    if (awaits_guide() && frame->offset_method == UI_POINT_CURVE_OFFSET)
        return UI_POINT__sel_curve_offset(frame, filter);
    if (awaits_guide()) {
        UI_POINT__set_prompt(frame, "Select vector for offset");
        m_selection.mask = GIT_GCB_SINGLE_SELECTION;
        return SEL_enable_rm_types(filter, {RM_direction});
    }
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
        options.filter_cb = m_frame.filter_cb;
        options.filter_data = m_frame.filter_data;
        options.keep_scope = true;
        options.allow_nested_constructor = true;  // else the toolbar's button would end the dialog
        options.client_data = this;
        static UI_POINT_base_method_t inferred = UI_POINT_INFERRED_PT;
        UI_POINT_frame_s* ends = nullptr;
        UI_POINT_show_toolbar(1, &inferred, &options, &ends);
        m_ends.reset(ends);
    }
    UI_POINT_activate_selection(m_frame.dialog_data, m_ends.get(),
                                m_awaits == Awaits::first ? "First point" : "Second point",
                                [](void* self, tag_t point) { static_cast<PointDefinition*>(self)->take_end(point); });
}

void PointDefinition::choose_method(UI_POINT_base_method_t method) {
    constexpr double halfway = 50;
    if (method == m_method) return;
    forget_point();
    m_method = method;
    m_frame.parms[0] = method == UI_POINT_BETWEEN_PT ? halfway : 0;
    show_parameters(m_frame, method);
    wait();
}

// ---- The base point ----
// With the base of its offset and their expressions, which the frame must no longer name for that.
void PointDefinition::delete_point() {
    UI_POINT_frame_s& frame = m_frame;
    frame.parm_exp = frame.u_exp = frame.v_exp = frame.angle_exp = frame.percent_exp = NULL_TAG;
    std::ranges::fill(frame.coord_field_exp, NULL_TAG);
    for (UI_POINT_offset_field_s& field : frame.offset_fields) field.exp = field.loaded_exp;
    const tag_t offset_base = frame.offset_base;
    if (frame.pt_tag != offset_base) POINT_delete_point(&frame, frame.pt_tag);
    if (offset_base && SO_ask_children(offset_base).empty()) POINT_delete_point(&frame, offset_base);
    frame.pt_tag = frame.offset_base = NULL_TAG;
}

void PointDefinition::forget_point() {
    UI_POINT__reject_steps(&m_frame);
    SEL_free_list(&m_selection.selected);
    const std::array ends{std::exchange(m_frame.between_points[0], NULL_TAG),
                          std::exchange(m_frame.between_points[1], NULL_TAG)};
    delete_point();
    for (const tag_t end : ends) SO_delete_if_unused(end);
    UI_POINT__reinit_point_data(&m_frame, true);
    m_frame.result_tag = m_frame.second_object = NULL_TAG;
    m_awaits = Awaits::first;
    m_changed = true;
}

void PointDefinition::show_base() {
    if (base()) m_frame.point = place_of(base());
    const auto [x, y, z] = m_frame.coord_values = POINT_map_abs_to_current(&m_frame, &m_frame.point);
    std::ranges::transform(std::array{x, y, z}, m_frame.coord_texts, [this](double value) {
        return write_formula(value, MEASURE_LENGTH, ask_reference_part(m_frame));
    });
    if (m_frame.coord_reference != UI_POINT_IN_WORK_PART) return;
    for (int i = 0; i < std::ssize(m_frame.coord_texts); ++i)
        show_formula(m_frame.coord_texts[i], m_frame.coord_field_exp[i]);
}

// The steps run as if there were no offset, which is then put on what they have made.
void PointDefinition::make_base(const std::function<void()>& steps) {
    drop_offset();
    const tag_t former = m_frame.pt_tag;
    const UI_POINT_offset_method_t offset_method = std::exchange(m_frame.offset_method, UI_POINT_NO_OFFSET);
    m_frame.state = UI_POINT_AWAITS_BASE;
    UI_POINT__set_block_base_mode(&m_frame, m_method);
    const std::string failure = describe_failure(steps);
    m_frame.offset_method = offset_method;
    if (m_frame.pt_tag != former) {
        m_changed = true;
        m_typed = m_frame.method == UI_POINT_FIRST_ENABLED_PT;
        m_frame.base_pick_vseq = m_frame.gesture_vseq;
    }
    put_offset();
    if (!failure.empty()) refuse(failure);
}

void PointDefinition::take_coordinates() {
    const auto texts = std::to_array(m_frame.coord_texts);
    const auto value = [this](int i) {
        return evaluate(m_frame.coord_texts[i], MEASURE_LENGTH, ask_reference_part(m_frame));
    };
    const Point3 typed{value(0), value(1), value(2)};
    const bool in_csys = m_method == UI_POINT_OFFSET_CSYS_PT;
    const auto own = std::to_array(m_frame.coord_field_exp);
    if (!in_csys) forget_point();
    // Whatever else uses an edited point's expressions goes on following it.
    if (!in_csys && m_frame.editing && m_frame.coord_reference == UI_POINT_IN_WORK_PART &&
        !std::ranges::count(own, NULL_TAG))
        for (int i = 0; i < std::ssize(own); ++i) set_formula(m_frame.coord_field_exp[i] = own[i], texts[i]);
    m_selection.gesture.snap = {};
    m_frame.coord_values = typed;
    make_base([&] {
        m_frame.state = UI_POINT_COORDS_TYPED;
        (in_csys ? UI_POINT__csys_base_pt_data_input : UI_POINT__base_pt_data_input)(&m_frame);
    });
    if (!awaits_guide()) wait();
}

void PointDefinition::take_reference() {
    show_base();
    if (m_frame.offset_method) take_offset();
}

void PointDefinition::take_expression(const std::string& name) {
    const QDS::EXP_generic* expression = EXP_generic_ask_exp_of_var(m_frame.part, name);
    forget_point();  // so that OK can't take that of another name
    if (!expression) refuse("There is no expression \"" + name + "\".");
    m_frame.point_exp = expression->tag();
    make_base([this] { UI_POINT__create_point_expression(&m_frame); });
    show_base();
}

// ---- Parameters of the method ----
// As a share of the curve's parameter.
static double read_place_on_curve(const UI_POINT_frame_s& frame) {
    const double place = frame.parm_mode == UI_POINT_ARC_LENGTH
                             ? evaluate(frame.parm_text, MEASURE_LENGTH, frame.part)
                             : evaluate(frame.parm_text, MEASURE_UNITLESS, frame.part) / percent;
    const double share = OnCurveSOUtilities::ConvertToCurveParam(frame.picked_object, place, true, frame.parm_mode);
    if (share < -tiny || share > 1 + tiny) refuse("The curve doesn't reach that far.");
    return share;
}

void PointDefinition::run_parameter_step() {
    UI_POINT_frame_s& frame = m_frame;
    const auto value = [&](const std::string& text, KQ_UNIT_MEASURE_TYPE_e measure = MEASURE_UNITLESS) {
        return evaluate(text, measure, frame.part);
    };
    // Two of the creators leave bare numbers in their expressions, which get the formulas back.
    const std::string first = frame.parm_text, second = frame.v_text;
    if (m_method == UI_POINT_BETWEEN_PT && frame.between_points[1]) {
        frame.parms[0] = value(first);
        UI_POINT__location_parm_data_input(&frame);
        set_formula(frame.percent_exp, as_fraction(first));
    } else if (m_method == UI_POINT_ANGLE_PT && frame.picked_object) {
        frame.angle = value(frame.parm_text, MEASURE_ANGLE);
        UI_POINT__angle_data_input(&frame);
    } else if (m_method == UI_POINT_ON_CURVE_PT && frame.picked_object) {
        frame.parms[0] = read_place_on_curve(frame);
        UI_POINT__on_curve_parm_data_input(&frame);
    } else if (m_method == UI_POINT_ON_SURFACE_PT && frame.picked_object) {
        frame.parms[0] = value(frame.parm_text);
        frame.parms[1] = value(frame.v_text);
        UI_POINT__on_surf_parms_data_input(&frame);
        set_formula(frame.u_exp, frame.parm_text = first);
        set_formula(frame.v_exp, frame.v_text = second);
    }
}

void PointDefinition::take_parameters() {
    make_base([this] { run_parameter_step(); });
    show_base();
}

void PointDefinition::take_parm_mode() {
    m_frame.parm_exp = NULL_TAG;  // its formula is in other terms
    show_parameters(m_frame, m_method);
    take_parameters();
}

// ---- Gestures ----
void PointDefinition::take_pick(QDUI_DIALOG_PICK_CB_s* pick) {
    const bool takes_two = m_method == UI_POINT_INTERSECT_PT || m_method == UI_POINT_PROJECT_PT;
    if (takes_two && m_awaits == Awaits::first) {
        POINT_delete_old_point(&m_frame);
        m_frame.pt_tag = NULL_TAG;
    }
    if (m_awaits == Awaits::first) m_frame.picked_object2 = NULL_TAG;
    m_frame.result_tag = m_frame.parm_exp = m_frame.u_exp = m_frame.v_exp = NULL_TAG;
    std::ranges::fill(m_frame.coord_field_exp, NULL_TAG);
    bool handled = false;
    UI_POINT__handle_gesture(pick, &m_frame, &handled, nullptr);

    if (m_frame.reject_cb == UI_POINT__parm_reject) {  // the pick has given the object, and perhaps a place on it
        if (m_method != UI_POINT_ANGLE_PT) show_parameters(m_frame, m_method);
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

static bool wants_links(const UI_POINT_frame_s& frame) {
    return frame.types_allowed != UI_POINT_NON_ASSOCIATIVE &&
           (frame.interpart_mode == UI_POINT_INTERPART_COPY ||
            (frame.interpart_mode == UI_POINT_INTERPART_BY_TOGGLE && SEL__ask_associative_interpart_toggle()));
}

void PointDefinition::take_gesture(QDUI_DIALOG_PICK_CB_s* pick) {
    bool counts = !wants_links(m_frame);
    if (!counts) tell_failure("Point", [&] { counts = DialogLinks::link_gesture(m_selection); });
    if (!counts) return;
    const SEL_gesture_s gesture = m_selection.gesture;
    const bool gives_point = gesture.code == SEL_POSITION || gesture.code == SEL_SELECTED ||
                             gesture.code == SEL_SNAPPED_POSITION || gesture.code == SEL_SNAPPED_DRAG_END;
    bool handled = false;
    if (!gives_point && gesture.code != SEL_DESELECTED) {
        int keep_active = false;
        UI_POINT__handle_gesture(pick, &m_frame, &handled, &keep_active);
        return;
    }
    tell_failure("Point", [&] {
        const DSS_TEMP_label label(m_drawn);
        if (gesture.code == SEL_DESELECTED) {
            UI_POINT__process_single_deselect(&m_frame, SEL_adjust_for_context_scope(gesture.object.tag),
                                              awaits_guide());
            m_awaits = Awaits::first;
        } else if (!awaits_guide()) {
            take_pick_or_stay(pick);
        } else if (m_frame.offset_method == UI_POINT_VECTOR_OFFSET) {
            SEL_free_list(&m_selection.selected);
            take_guide(SEL_adjust_for_context_scope(gesture.object.tag));
        } else {
            take_curve(pick);
        }
    });
    show_base();
    wait();
    on_change();
}

void PointDefinition::take_end(tag_t point) {
    tell_failure("Point", [&] {
        if (m_awaits == Awaits::first) {
            forget_point();
            m_frame.between_points[0] = point;
            m_awaits = Awaits::second;
            return;
        }
        m_frame.between_points[1] = point;
        m_awaits = Awaits::first;
        take_parameters();
    });
    wait();
    on_change();
}

// ---- The offset ----
void PointDefinition::drop_offset() {
    if (!m_frame.offset_base) return;
    if (m_frame.pt_tag != m_frame.offset_base) POINT_delete_old_point(&m_frame);
    m_frame.pt_tag = std::exchange(m_frame.offset_base, NULL_TAG);
    m_frame.offset = {};
}

void PointDefinition::take_offset_method() {
    m_frame.offset_guide = NULL_TAG;
    if (awaits_guide()) m_awaits = Awaits::first;
    drop_offset();
    take_offset();
    wait();
}

void PointDefinition::ask_for_guide() {
    if (!base()) refuse("Specify the point that the offset starts from first.");
    m_awaits = Awaits::guide;
    wait();
}

void PointDefinition::construct_guide() {
    UI_DIRR_options_s options;
    UI_DIRR_init_options(&options);
    options.part = m_frame.part;
    options.update_option = m_frame.update_option;
    options.keep_journalling = m_frame.keep_journalling;
    if (m_frame.filter_data != &m_frame) {
        options.filter_cb = m_frame.filter_cb;
        options.filter_data = m_frame.filter_data;
    }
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
    const double value = evaluate(field.text, field.measure, frame.part);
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
                evaluate(fields[first + i].text, fields[first + i].measure, ask_reference_part(frame));
    }
}

void PointDefinition::take_curve(QDUI_DIALOG_PICK_CB_s* pick) {
    m_frame.curve_pick_vseq = m_selection.gesture.vseq;
    read_offset_fields(m_frame);
    bool handled = false;
    UI_POINT__handle_gesture(pick, &m_frame, &handled, nullptr);
    if (m_frame.state == UI_POINT_PICK_FAILED) m_frame.offset_guide = NULL_TAG;
    m_frame.state = UI_POINT_AWAITS_OFFSET;
    take_guide(m_frame.offset_guide);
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
    m_changed = true;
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

// ---- OK ----
static const char* describe_missing_offset(const UI_POINT_frame_s& frame) {
    if (frame.offset_guide || frame.offset_method < UI_POINT_VECTOR_OFFSET) return "The offset gives no point.";
    return frame.offset_method == UI_POINT_VECTOR_OFFSET ? "Select the vector of the offset."
                                                         : "Select the curve of the offset.";
}

void PointDefinition::finish(bool associative) {
    UI_POINT_frame_s& frame = m_frame;
    if (frame.result_tag) return;
    const bool coordinates_do =
        m_method == UI_POINT_OFFSET_CSYS_PT || (m_method <= UI_POINT_CURSOR_PT && !frame.object_required);
    if (!frame.pt_tag && frame.require_change && m_awaits == Awaits::first) return;  // OK alone says that this was all
    frame.require_change = false;  // what the user gives counts, also at the same place
    if (!frame.pt_tag && coordinates_do) take_coordinates();
    if (!frame.pt_tag) refuse("Specify the point first.");
    if (m_method == UI_POINT_ON_CURVE_PT && frame.picked_object) read_place_on_curve(frame);  // may have been refused
    if (frame.offset_method && (!frame.offset_base || frame.offset_base == frame.pt_tag))
        refuse(describe_missing_offset(frame));

    frame.reject_cb = nullptr;
    frame.point = place_of(base());
    frame.offset = place_of(frame.pt_tag) - frame.point;
    if (frame.editing && !m_changed && !frame.load_error && associative == SO_is_so(frame.point_tag)) {
        delete_point();
        frame.pt_tag = frame.point_tag;
    } else if (!associative && SO_is_so(frame.pt_tag)) {
        delete_point();
        if (const int error = SO_create_fixed(frame.part, frame.point + frame.offset, &frame.pt_tag))
            ERROR_raise(error);
    }
    if (m_typed && !frame.offset_method) frame.method = UI_POINT_FIRST_ENABLED_PT;
    delete_leftovers(made_since(frame.part, m_last_member), frame.pt_tag);
}
