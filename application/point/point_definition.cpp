/*
 * Keeps a trial point in the frame that follows what is typed, picked or chosen in the dialog, and
 * settles on OK what to hand over. Coordinates, an expression and the method's parameters all go
 * through make_base, which takes the offset off, runs the library's step for the base and puts the
 * offset on again. With an offset the frame therefore holds two points, the base in offset_base
 * and the result in pt_tag; without one, pt_tag is the base itself. Input that can't be used
 * leaves by refuse, which throws. At the end, finish keeps the edited point or hands over the new
 * one, and leftovers of the trials are deleted.
 */
#include "application/point/point_definition.h"

#include <algorithm>
#include <utility>

#include "application/console/object_names.h"
#include "application/point/formula_field.h"
#include "application/point/frame_texts.h"
#include "application/point/leftovers.h"
#include "corebase/error.h"
#include "modelaid/px.h"
#include "qdutilsint/links/interpart_selection.h"
#include "qdutilsint/point/creators.h"
#include "qdutilsint/point/on_curve.h"
#include "scriptrec/point.h"
#include "spacework/point_calc.h"
#include "spacework/point_methods.h"
#include "tracer/em.h"
#include "viewkit/dss_temp.h"
#include "widgetry/gestures/git.h"
#include "widgetry/gestures/git_rub.h"
#include "widgetry/windows/frame.h"

using QDS::Math::Point3;
using QDS::UI::Comp::OnCurveSOUtilities;

// In the work part, wherever the point itself is.
static Point3 place_of(tag_t point) {
    // The tag is read in the space of the displayed part and then converted in place. Because each
    // result is in the work part's space, two of them can be subtracted, as is done for the offset
    // and for how far a point has moved.
    Point3 place = PX_ask_point_on(point);
    CONTEXT_adjust_point(CONTEXT_displayed_space, place, CONTEXT_work_space, place);
    return place;
}

// The frame gets a pointer to m_selection and the callback captures this, so the object has to
// stay at its address for as long as the dialog uses the frame. The destructor takes the pointer
// out again.
PointDefinition::PointDefinition(UI_POINT_frame_s& frame, int scope)
    : m_frame(frame),
      m_length_unit(frame.part, ask_unit_of_formulas(frame, MEASURE_LENGTH)),
      m_angle_unit(frame.part, ask_unit_of_formulas(frame, MEASURE_ANGLE)),
      m_last_member(TAG_ask<PART_part>(frame.part)->GetLastNumber()),
      m_drawn(DSS_TEMP_new_label()) {
    m_selection.scope = scope;
    m_selection.callback = [this](auto*, QDUI_DIALOG_PICK_CB_s* pick) { take_gesture(pick); };
    // A mask of 0 leaves the selection's own snap methods as they are, and the destructor then
    // writes these to the frame. A negative mask is neither read here nor written there.
    if (frame.snap_toggles_mask > 0) m_selection.snap_methods = frame.snap_toggles_mask;
    GIT_set_snap_tb_vis_mask(&m_selection, frame.snap_mask);
    GIT_take_future_rub(&m_selection);
    frame.selection = &m_selection;
    // An edited point keeps its kind at first: a plain one stays fixed, a smart object stays
    // associative. A new point, or one of a type that must be associative, is fixed only where the
    // frame allows nothing else.
    frame.will_be_fixed = frame.editing && !UI_POINT_requires_associative(frame.point_type)
                              ? !SO_is_so(frame.point_tag)
                              : frame.types_allowed == UI_POINT_NON_ASSOCIATIVE;
    // A negative index means that the menu has no row for the frame's method, so the one that the
    // menu stands on is used instead.
    if (UI_POINT_ask_index_of_method(&frame, m_method) < 0) m_method = UI_POINT_ask_method(&frame);
    // The Location menu offers a length and two percentages, but no bare parameter. The mode must
    // be settled before show_parameters, which writes the text in its terms.
    if (frame.parm_mode == UI_POINT_PLAIN_PARM) frame.parm_mode = UI_POINT_PERCENT_OF_LENGTH;
    show_base();
    show_parameters(frame, m_method);
    show_formulas(frame);
    // Taken after the fields are filled, because Share::is_left compares a later text with what
    // was shown at the start.
    m_own_u = {frame.loaded_u_exp, ask_formula(frame.loaded_u_exp), frame.parm_text};
    m_own_v = {frame.loaded_v_exp, ask_formula(frame.loaded_v_exp), frame.v_text};
    remember_place();
}

PointDefinition::~PointDefinition() {
    DSS_TEMP_delete_by_label(m_drawn);
    SEL_free_list(&m_selection.selected);
    // The snap methods that the user has changed go back to the frame, for whoever uses it next.
    if (m_frame.snap_toggles_mask >= 0) m_frame.snap_toggles_mask = m_selection.snap_methods;
    m_frame.selection = nullptr;
}

// Internal objects have no names: those that they stand on take their place.
static std::vector<tag_t> ask_named(const std::vector<tag_t>& objects) {
    std::vector<tag_t> named;
    for (const tag_t object : objects) {
        // Empty slots come in as null tags, since parents() passes all four of them. Expressions
        // are left out, so an internal point made from an edge and a number gives the edge alone.
        // Something reached in two ways is listed twice.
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
    // A plain point can be followed only if it was picked itself or is the one being edited. With
    // no point yet the answer is yes, so that associativity can be chosen beforehand.
    return !point || SO_is_so(point) || point == m_frame.picked_object || point == m_frame.point_tag;
}

void PointDefinition::draw() {
    // The old marker goes first, also when there is no point any more, so that calling this again
    // never leaves two.
    DSS_TEMP_delete_by_label(m_drawn);
    if (!m_frame.pt_tag) return;
    const DSS_TEMP_label label(m_drawn);
    Point3 place = place_of(m_frame.pt_tag);
    UI_POINT__display_temp_pt(&m_frame, &place);
    // A guide may be there before its direction is; a cone head needs a direction longer than
    // zero.
    if (m_frame.offset_guide && VEC3_mag(m_frame.offset_direction) > 0) UI_POINT__displayVectorConehead(&m_frame);
}

// ---- The base point ----
// With the base of its offset and their expressions, which the frame must no longer name for that.
void PointDefinition::delete_point() {
    UI_POINT_frame_s& frame = m_frame;
    frame.parm_exp = frame.u_exp = frame.v_exp = frame.angle_exp = frame.percent_exp = NULL_TAG;
    std::ranges::fill(frame.coord_field_exp, NULL_TAG);
    // The offset's fields fall back to the expressions that they were loaded with, not to none.
    for (UI_POINT_offset_field_s& field : frame.offset_fields) field.exp = field.loaded_exp;
    const tag_t offset_base = frame.offset_base;
    // The offset point goes before its base, because it is a child of the base, and a base with
    // children stays. If both tags are the same, only the second line deals with it. A base that
    // something else uses is kept.
    if (frame.pt_tag != offset_base) POINT_delete_point(&frame, frame.pt_tag);
    if (offset_base && SO_ask_children(offset_base).empty()) POINT_delete_point(&frame, offset_base);
    frame.pt_tag = frame.offset_base = NULL_TAG;
}

void PointDefinition::forget_point() {
    UI_POINT__reject_steps(&m_frame);
    SEL_free_list(&m_selection.selected);
    // The two ends are taken out of the frame first but deleted last: as long as the point between
    // them exists, they are in use and would stay.
    const std::array ends{std::exchange(m_frame.between_points[0], NULL_TAG),
                          std::exchange(m_frame.between_points[1], NULL_TAG)};
    delete_point();
    for (const tag_t end : ends) SO_delete_if_unused(end);
    m_end_lacks_link = m_parameters_refused = false;
    UI_POINT__reinit_point_data(&m_frame, true);
    m_frame.result_tag = m_frame.second_object = NULL_TAG;
    m_awaits = Awaits::first;
    // Even without a former point this counts as a change, so finish won't simply keep the edited
    // one afterwards.
    m_changed = true;
}

void PointDefinition::show_base() {
    // Without a base the last coordinates stay in the frame and are shown again in the current
    // reference.
    if (base()) m_frame.point = place_of(base());
    const auto [x, y, z] = m_frame.coord_values = POINT_map_abs_to_current(&m_frame, &m_frame.point);
    std::ranges::transform(std::array{x, y, z}, m_frame.coord_texts, [this](double value) {
        return write_formula(value, MEASURE_LENGTH, UI_POINT__ask_reference_part(&m_frame));
    });
    // The expressions hold coordinates of the work part. In another reference their formulas would
    // tell other numbers than those shown, so the plain values stay.
    if (m_frame.coord_reference != UI_POINT_IN_WORK_PART) return;
    for (int i = 0; i < std::ssize(m_frame.coord_texts); ++i)
        show_formula(m_frame.coord_texts[i], m_frame.coord_field_exp[i]);
}

// The steps run as if there were no offset, which is then put on what they have made.
void PointDefinition::make_base(const std::function<void()>& steps) {
    drop_offset();
    // Read after drop_offset, so that bases are compared with bases. Otherwise taking the offset
    // off would already look like a new point.
    const tag_t former = m_frame.pt_tag;
    const UI_POINT_offset_method_t offset_method = std::exchange(m_frame.offset_method, UI_POINT_NO_OFFSET);
    m_frame.state = UI_POINT_AWAITS_BASE;
    UI_POINT__set_block_base_mode(&m_frame, m_method);
    // A failure is kept as text for the moment, because the offset method must be restored and the
    // offset put back on whatever base there is before it is thrown.
    const std::string failure = describe_failure(steps);
    m_frame.offset_method = offset_method;
    if (m_frame.pt_tag != former) {
        m_changed = true;
        // The steps set the frame's method themselves, so it tells here whether they made the base
        // from coordinates alone. m_method still tells what the user chose.
        m_typed = m_frame.method == UI_POINT_FIRST_ENABLED_PT;
        m_frame.base_pick_vseq = m_frame.gesture_vseq;
    }
    put_offset();
    if (!failure.empty()) refuse(failure);
}

void PointDefinition::take_coordinates() {
    // Texts, values, expressions and parents are all read before forget_point, which clears the
    // expressions and the picks. A text that can't be evaluated is so refused while the former
    // point still stands.
    const auto texts = std::to_array(m_frame.coord_texts);
    const auto value = [this](int i) {
        return evaluate(m_frame.coord_texts[i], MEASURE_LENGTH, UI_POINT__ask_reference_part(&m_frame),
                        m_frame.coord_field_exp[i]);
    };
    const Point3 typed{value(0), value(1), value(2)};
    // With this method the coordinates are measured from a picked coordinate system. That pick
    // must survive, so nothing is forgotten and no message about lost parents appears.
    const bool in_csys = m_method == UI_POINT_OFFSET_CSYS_PT;
    const auto own = std::to_array(m_frame.coord_field_exp);
    const std::vector<tag_t> left = in_csys ? std::vector<tag_t>() : parents();
    if (!in_csys) forget_point();
    // Whatever else uses an edited point's expressions goes on following it. One on geometry has had none that stay.
    if (!in_csys && m_frame.editing && m_frame.coord_reference == UI_POINT_IN_WORK_PART &&
        std::ranges::all_of(own, [](tag_t tag) { return TAG_ask<QDS::EXP_generic>(tag) != nullptr; }))
        for (int i = 0; i < std::ssize(own); ++i) set_formula(m_frame.coord_field_exp[i] = own[i], texts[i]);
    // The snap of the last gesture must not have a say in a point that is given by numbers.
    m_selection.gesture.snap = {};
    m_frame.coord_values = typed;
    make_base([&] {
        // Set inside the step, because make_base sets its own state just before it runs it.
        m_frame.state = UI_POINT_COORDS_TYPED;
        (in_csys ? UI_POINT__csys_base_pt_data_input : UI_POINT__base_pt_data_input)(&m_frame);
    });
    // If the offset still lacks its vector or curve, that request goes on.
    if (!awaits_guide()) wait();
    if (!left.empty())
        mtStatusAreaImmediate("Its coordinates say where it is now, and no longer " + list_names(left) + ".");
}

void PointDefinition::take_reference() {
    show_base();
    convert_offset();
    // Another reference alone leaves the base where it is and is no change. With an offset the
    // point moves, as the same numbers now count along other axes.
    m_changed |= m_frame.offset_method != UI_POINT_NO_OFFSET;
    put_offset();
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
    // A length is evaluated with its unit, a percentage is divided by the frame's unit for it: if
    // that is 100, then 25 becomes 0.25. ConvertToCurveParam turns either into a share from 0 at
    // the start to 1 at the end.
    const double place = frame.parm_mode == UI_POINT_ARC_LENGTH
                             ? evaluate(frame.parm_text, MEASURE_LENGTH, frame.part, frame.parm_exp)
                             : evaluate(frame.parm_text, MEASURE_UNITLESS, frame.part) / ask_unit_of_percentage(frame);
    const double share = OnCurveSOUtilities::ConvertToCurveParam(frame.picked_object, place, true, frame.parm_mode);
    // Rounding may put an end slightly outside, so 1.0000000001 passes and 1.01 is refused. A
    // closed curve has no end and takes any share. The share is returned as computed, not cut to
    // the range.
    constexpr double tiny = 1e-9;
    if ((share < -tiny || share > 1 + tiny) && em05(frame.picked_object) != EM_closed)
        refuse("The curve doesn't reach that far.");
    return share;
}

static void read_place_on_face(UI_POINT_frame_s& frame) {
    const double u = evaluate(frame.parm_text, MEASURE_UNITLESS, frame.part),
                 v = evaluate(frame.v_text, MEASURE_UNITLESS, frame.part);
    // The spot is computed only to learn whether U and V lie on the face. The frame gets them
    // afterwards, so refused numbers leave its former ones in place.
    const bool is_off = SO_try([&] { POINT_spot_on_face(frame.picked_object, u, v); }) == SO_off_the_geometry;
    if (is_off) refuse("The face reaches from 0 to 1 in U and V.");
    frame.parms[0] = u;
    frame.parms[1] = v;
}

void PointDefinition::run_parameter_step() {
    UI_POINT_frame_s& frame = m_frame;
    const auto value = [&](const std::string& text, KQ_UNIT_MEASURE_TYPE_e measure = MEASURE_UNITLESS) {
        return evaluate(text, measure, frame.part);
    };
    // Two of the creators leave bare numbers in their expressions, which get the formulas back.
    const std::string first = frame.parm_text, second = frame.v_text;
    // Each branch needs its picks. While they are missing no step runs, the base stays as it was,
    // and the text waits in its field.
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
        read_place_on_face(frame);
        UI_POINT__on_surf_parms_data_input(&frame);
        // The texts are put back along with the formulas, since the creator may have rewritten
        // them. This has to come before keep_place_on_face, which compares them with those shown
        // at the start.
        set_formula(frame.u_exp, frame.parm_text = first);
        set_formula(frame.v_exp, frame.v_text = second);
        keep_place_on_face();
    }
}

// The edited point, or the one from which its offset starts.
static tag_t ask_edited_base(tag_t point) {
    if (const auto offset = SO_ask_parms<POINT_offset_parms>(point)) return offset->point;
    if (const auto along = SO_ask_parms<POINT_along_curve_parms>(point)) return along->point;
    return point;
}

// U or V that the user leaves alone keeps its formula, also where that tells a place on the face as it was.
void PointDefinition::keep_place_on_face() {
    UI_POINT_frame_s& frame = m_frame;
    // If the user changes only V, in_u is true and in_v is false: U gets its old formula back, V
    // keeps the new one.
    const bool in_u = m_own_u.is_left(frame.u_exp, frame.parm_text), in_v = m_own_v.is_left(frame.v_exp, frame.v_text);
    if (!frame.editing || (!in_u && !in_v)) return;
    const tag_t edited = ask_edited_base(frame.point_tag);
    if (SO_is_so(frame.pt_tag) && OrvaneOpen::Point.TakePlaceOnFace.journalled(frame.pt_tag, edited, in_u, in_v))
        return;  // the face goes on with another's parameters, and both are told by these
    if (in_u) set_formula(frame.u_exp, m_own_u.formula);
    if (in_v) set_formula(frame.v_exp, m_own_v.formula);
}

void PointDefinition::take_parameters() {
    // Remembered before the step runs, so that even a text that is refused comes back with its
    // mode.
    remember_place();
    remake_by_parameters();
}

void PointDefinition::remake_by_parameters() {
    // Cleared only if make_base returns. When it throws, the flag stays, and finish tries the
    // parameters again instead of accepting the point from before them.
    m_parameters_refused = true;
    make_base([this] { run_parameter_step(); });
    m_parameters_refused = false;
    show_base();
}

void PointDefinition::remember_place() { m_place = {m_frame.parm_mode, m_frame.parm_text}; }

void PointDefinition::take_parm_mode() {
    m_frame.parm_exp = NULL_TAG;  // its formula is in other terms
    show_parameters(m_frame, m_method);
    // Computed numbers are replaced by the user's own text when he returns to its mode. If he
    // typed 30 as a percentage, looked at the length and went back, the field says 30 again and
    // not a rounded result. For this the place isn't remembered here.
    if (m_frame.parm_mode == m_place.mode) m_frame.parm_text = m_place.text;
    remake_by_parameters();
}

// ---- OK ----
static const char* describe_missing_offset(const UI_POINT_frame_s& frame) {
    // This counts on the enumeration's order: the methods before UI_POINT_VECTOR_OFFSET need no
    // guide, so with them, or with a guide at hand, nothing is left to select.
    if (frame.offset_guide || frame.offset_method < UI_POINT_VECTOR_OFFSET) return "The offset gives no point.";
    return frame.offset_method == UI_POINT_VECTOR_OFFSET ? "Select the vector of the offset."
                                                         : "Select the curve of the offset.";
}

// What the user sees of it is made anew, if he wants that.
void PointDefinition::leave_deleted_point() {
    const auto is_there = [](tag_t point) { return TAG_ask<QDS::RM_entity>(point) != nullptr; };
    if (!m_frame.editing || is_there(m_frame.point_tag)) return;
    // From here on a new point is made instead of an edited one. The point so far stays if it
    // still exists, else the tags are cleared so that nothing uses them.
    m_frame.editing = false;
    m_frame.point_tag = NULL_TAG;
    if (!is_there(m_frame.pt_tag)) m_frame.pt_tag = m_frame.offset_base = NULL_TAG;
}

// Also where its definition can't be followed for now.
void PointDefinition::keep_edited() {
    m_frame.reject_cb = nullptr;
    // Both are measured before delete_point, which removes the trial points. Without an offset,
    // base and point are the same and the offset becomes zero.
    m_frame.point = place_of(base());
    m_frame.offset = place_of(m_frame.pt_tag) - m_frame.point;
    delete_point();
    m_frame.pt_tag = m_frame.point_tag;
    // Only members numbered after m_last_member can be leftovers of this dialog, and the point
    // handed over is excepted.
    delete_leftovers(made_since(m_frame.part, m_last_member), m_frame.pt_tag);
}

bool PointDefinition::is_elsewhere(tag_t object) {
    return QDS::UI::Comp::InterpartSOUtilities::IsInterpartTag(&m_selection, object);
}

void PointDefinition::take_associative(bool associative) {
    m_frame.will_be_fixed = !associative;
    const auto is_unlinked = [this](tag_t parent) { return is_elsewhere(parent); };
    // Asked before forget_point, which empties parents().
    const bool lacks_link = wants_links() && (m_end_lacks_link || std::ranges::any_of(parents(), is_unlinked));
    if (lacks_link) forget_point();
    // A fixed point that is still untouched can become associative by its coordinates alone, which
    // are taken as if they had been typed. After forget_point m_changed is set, so this never
    // happens to a point that must be picked again.
    const bool is_fixed = m_frame.editing && !m_changed && base() && !SO_is_so(base()) && parents().empty();
    if (associative && is_fixed) {
        m_frame.coord_reference = UI_POINT_IN_WORK_PART;  // in others it would stay fixed
        show_base();
        take_coordinates();
    }
    wait();
    mtClearStatusArea();  // it may have said what the point is
    // Thrown last, when the selection already waits for the new pick.
    if (lacks_link) refuse("Pick it again, so that it can be linked.");
}

// Refuses what is still missing or wrong. What was refused before is still in its field.
void PointDefinition::complete() {
    UI_POINT_frame_s& frame = m_frame;
    // Where no object is needed, the numbers in the coordinate fields are enough for a point. The
    // comparison relies on such methods standing up to UI_POINT_CURSOR_PT in the enumeration.
    const bool coordinates_do =
        m_method == UI_POINT_OFFSET_CSYS_PT || (m_method <= UI_POINT_CURSOR_PT && !frame.object_required);
    if (!frame.pt_tag && coordinates_do) take_coordinates();
    if (!frame.pt_tag) refuse("Specify the point first.");
    // Here the results don't matter: both are called because they refuse a place outside the curve
    // or face.
    if (m_method == UI_POINT_ON_CURVE_PT && frame.picked_object) read_place_on_curve(frame);
    if (m_method == UI_POINT_ON_SURFACE_PT && frame.picked_object) read_place_on_face(frame);
    // An offset that has worked leaves a base different from the point. A missing or equal base
    // means that it has made nothing.
    if (frame.offset_method && (!frame.offset_base || frame.offset_base == frame.pt_tag))
        refuse(describe_missing_offset(frame));
}

void PointDefinition::hand_over() {
    UI_POINT_frame_s& frame = m_frame;
    frame.reject_cb = nullptr;
    frame.point = place_of(base());
    frame.offset = place_of(frame.pt_tag) - frame.point;
    // A fixed point is made where the smart one was: a base at (1, 0, 0) with an offset of (0, 2,
    // 0) gives (1, 2, 0). The place is computed above, as delete_point removes what it is read
    // from.
    if (frame.will_be_fixed && SO_is_so(frame.pt_tag)) {
        delete_point();
        if (const int error = SO_create_fixed(frame.part, frame.point + frame.offset, &frame.pt_tag))
            ERROR_raise(error);
    }
    // The steps may have left another method in the frame. This one says that the point came from
    // coordinates, which isn't so once an offset is on it.
    if (m_typed && !frame.offset_method) frame.method = UI_POINT_FIRST_ENABLED_PT;
    delete_leftovers(made_since(frame.part, m_last_member), frame.pt_tag);
}

void PointDefinition::finish() {
    UI_POINT_frame_s& frame = m_frame;
    if (frame.result_tag) return;
    leave_deleted_point();
    if (m_parameters_refused) remake_by_parameters();  // they are still in their fields
    // True if a fixed point stays fixed or a smart one stays smart. Then the edited point itself
    // can be kept, as long as nothing about it has changed.
    const bool keeps_kind = frame.editing && frame.will_be_fixed != SO_is_so(frame.point_tag);
    if (keeps_kind && !m_changed) return keep_edited();
    const bool has_offset = m_offset_given && frame.offset_method;
    // The point, the first of two picks or an offset given by the user each count as a beginning.
    // If none is there and the frame asks for a change, OK leaves everything as it is.
    const bool has_begun = frame.pt_tag || m_awaits != Awaits::first || has_offset;
    if (frame.require_change && !has_begun) return;  // OK alone says that this was all
    frame.require_change = false;                    // what the user gives counts, also at the same place
    complete();
    // A fixed point is nothing but its place, so one that has moved by no more than the tolerance
    // is kept. For an associative one the same place can come from another definition, so it isn't
    // compared.
    const auto moved_by = [&frame] { return VEC3_mag(place_of(frame.pt_tag) - place_of(frame.point_tag)); };
    if (keeps_kind && frame.will_be_fixed && moved_by() <= VEC3_length_tolerance) return keep_edited();
    hand_over();
}
