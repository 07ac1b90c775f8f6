// From the base point to the result: by three numbers, along a vector or along a curve.
#include <cmath>

#include "modelaid/px.h"
#include "numerix/wcs.h"
#include "occtree/original.h"
#include "sheetwork/drafting_facts.h"
#include "sheetwork/dwg.h"
#include "spacework/geom_functions.h"
#include "spacework/point_methods.h"
#include "src/point/common.h"
#include "src/point/create.h"
#include "tracer/evc.h"
#include "viewkit/dss_temp.h"
#include "viewkit/dss_view.h"
#include "widgetry/menus/uifw.h"

using namespace QDS;
using Geometry::GeomFunctionsFactory;
using Math::Point3, Math::Vector3;

// Turns a base point into the result by an offset: three typed numbers, a distance along a vector,
// or a length along a curve. An input handler reads its fields, records the base in offset_base,
// sets the state and then has the point created under a guard. The curve way first needs a picked
// guide, whose start, direction and length are worked out before its input is read. pt_tag and
// offset_base are shared by these steps, and rejecting the offset makes the base the current point
// again.
static bool is_by_three_numbers(UI_POINT_offset_method_t method) {
    return method >= UI_POINT_RECTANGULAR_OFFSET && method <= UI_POINT_SPHERICAL_OFFSET;
}
// These methods can take their base from typed coordinates, so an offset can be entered for them
// without a point object.
static bool takes_coordinates(UI_POINT_base_method_t method) {
    return UI_POINT__infers(method) || method == UI_POINT_CURSOR_PT;
}
static bool awaits_offset(const UI_POINT_frame_s* frame) {
    return frame->state == UI_POINT_AWAITS_OFFSET || frame->state == UI_POINT_AWAITS_GUIDE;
}
static void show_offset_values(UI_POINT_frame_s* frame) {
    std::ranges::copy(std::array{frame->offset.x, frame->offset.y, frame->offset.z}, frame->offset_field_values);
}

// Makes sure that there is a base before an offset is applied. While editing without a current
// point, the coordinates come from the recorded base; otherwise they are taken from the input
// fields.
void UI_POINT__offset_base(UI_POINT_frame_s* frame) {
    if (!frame->pt_tag && frame->editing && frame->offset_base)
        frame->point = ES_ask_coordinates_of_point(frame->offset_base);
    else if (!frame->pt_tag)
        UI_POINT__base_pt_data_input(frame);
    // A recorded base is kept. Overwriting it would measure a second offset from the result of the
    // first instead of from the same base.
    if (!frame->offset_base) frame->offset_base = frame->pt_tag;
    // Relies on the order of the enumerators: the vector offset and those after it need a guide,
    // the ones before it just numbers.
    frame->state = frame->offset_method >= UI_POINT_VECTOR_OFFSET ? UI_POINT_AWAITS_GUIDE : UI_POINT_AWAITS_OFFSET;
}

// ---- By three numbers ----
static Vector3 as_vector(UI_POINT_offset_method_t method, const double (&values)[3]) {
    // The numbers mean x, y, z, or radius, angle, height, or radius, angle, elevation, with angles
    // in degrees. Cylindrical 2, 90, 5 gives (0, 2, 5); spherical 2, 0, 30 gives about (1.73, 0,
    // 1).
    const auto [first, second, third] = values;
    if (method == UI_POINT_RECTANGULAR_OFFSET) return {first, second, third};
    const double around = second * POINT__degree, up = third * POINT__degree;
    const Vector3 flat{first * std::cos(around), first * std::sin(around), 0};
    if (method == UI_POINT_CYLINDRICAL_OFFSET) return flat + Vector3{0, 0, third};
    return std::cos(up) * flat + Vector3{0, 0, first * std::sin(up)};
}

// The inverse of as_vector, but not digit for digit: atan2 answers between -180 and 180, so an
// angle typed as 270 comes back as -90. A zero offset gives zero angles without a division.
static void as_numbers(UI_POINT_offset_method_t method, const Vector3& offset, double (&values)[3]) {
    const double flat = std::hypot(offset.x, offset.y), around = std::atan2(offset.y, offset.x) / POINT__degree;
    const double up = std::atan2(offset.z, flat) / POINT__degree;
    const Vector3 numbers = method == UI_POINT_RECTANGULAR_OFFSET   ? offset
                            : method == UI_POINT_CYLINDRICAL_OFFSET ? Vector3{flat, around, offset.z}
                                                                    : Vector3{VEC3_mag(offset), around, up};
    std::ranges::copy(std::array{numbers.x, numbers.y, numbers.z}, values);
}

// Takes an offset from the work part back into the numbers shown to the user, in the reference
// that the frame uses. Offsets along a vector or curve have no such numbers and are left out.
void UI_POINT__keep_offset(UI_POINT_frame_s* frame, const Vector3& offset) {
    if (!is_by_three_numbers(frame->offset_method)) return;
    Vector3 typed = offset;
    if (frame->coord_reference == UI_POINT_IN_WCS || frame->coord_reference == UI_POINT_IN_DISPLAYED_PART) {
        const Math::Transform seen = CONTEXT_ask_transform(CONTEXT_work_space, CONTEXT_displayed_space);
        typed = seen.scale * seen(offset);
    }
    // Must follow the step into the displayed part, since the WCS axes are applied to the vector
    // as seen there.
    if (frame->coord_reference == UI_POINT_IN_WCS) typed = mapvaw(typed);
    // The numbers are replaced when they describe a different vector, not when they merely look
    // different. So a typed angle of 270 stays and does not turn into -90.
    if (VEC3_mag(typed - as_vector(frame->offset_method, frame->offset_values)) > EQ_ask_length_tolerance())
        as_numbers(frame->offset_method, typed, frame->offset_values);
}

UI_POINT_response_t UI_POINT__offset_data_input(UI_POINT_frame_s* frame) {
    // The order has to match the enumerators from rectangular to spherical, because the row is
    // computed from the method.
    static constexpr void (*creators[])(UI_POINT_frame_s*, int*) = {POINT_rect_offset_data, POINT_cyl_offset_data,
                                                                    POINT_sph_offset_data};
    UI_POINT__trace("UI_POINT__offset_data_input\n");
    ERROR_check(frame->dialog_data, "ui_point", "pF->dialog_data");
    if (!is_by_three_numbers(frame->offset_method)) return UI_POINT_CONTINUE;
    // The fields of the three methods lie one after another, three to a method. The cylindrical
    // offset is row 1 and so starts at field 3.
    const int row = frame->offset_method - UI_POINT_RECTANGULAR_OFFSET, count = std::ssize(frame->offset_field_values);
    UI_POINT__get_offset_input_values(frame, row * count, count);
    // Without a point, and with a method that can't take coordinates, there is nothing to measure
    // from; the numbers have been read but no point is made.
    if (!frame->pt_tag && !takes_coordinates(frame->method)) return UI_POINT_DONE;

    // Cleared here, so a caller that wants this handler to stay must set it after the call, as
    // UI_POINT__offset_mode_change does.
    frame->data_input_cb = nullptr;
    const Vector3 typed = as_vector(frame->offset_method, frame->offset_field_values);
    // Numbers typed in the WCS are turned into absolute axes, the reverse of what
    // UI_POINT__keep_offset does.
    frame->offset = frame->coord_reference == UI_POINT_IN_WCS ? mapvwa(typed) : typed;
    // The creator measures from the base, so the base has to be settled first.
    UI_POINT__offset_base(frame);
    int status = 0;
    UI_POINT__create_guarded(frame, [&] { creators[row](frame, &status); });
    UI_POINT__tell_status(frame);
    return UI_POINT_DONE;
}

// ---- Along a vector ----
UI_POINT_response_t UI_POINT__vector_offset_dist_data_input(UI_POINT_frame_s* frame) {
    UI_POINT__trace("UI_POINT__vector_offset_dist_data_input\n");
    frame->offset = frame->vector_distance * frame->offset_direction;
    show_offset_values(frame);
    // Before a guide is picked the call just refreshes the shown values and waits.
    if (!frame->offset_guide) return UI_POINT_CONTINUE;
    UI_POINT__get_offset_input_values(frame, UI_POINT_DISTANCE_FIELD, 1);
    // The point moves into offset_base and pt_tag is emptied. The curve way differs: there pt_tag
    // keeps its value.
    if (!frame->offset_base) frame->offset_base = std::exchange(frame->pt_tag, NULL_TAG);
    frame->state = UI_POINT_AWAITS_OFFSET;

    UI_POINT_response_t response = UI_POINT_CONTINUE;
    int status = 0;
    UI_POINT__create_guarded(frame, [&] { response = POINT_vector_offset_dist_data(frame, &status); });
    // The status is told once the creator reports that it is done; until then the input continues.
    if (response == UI_POINT_DONE) UI_POINT__tell_status(frame);
    return response;
}

// ---- Along a curve ----
static double read_curve_distance(UI_POINT_frame_s* frame) {  // in the work part
    // After a pick curve_distance holds the whole length of the curve, so a percentage is taken of
    // it: 200 at 25 percent gives 50. A length that was entered beforehand is used as it is,
    // without reading the fields.
    double distance = frame->curve_distance;
    if (!frame->arc_length_entered) {
        const bool by_percent = frame->curve_offset_kind == UI_POINT_OFFSET_BY_PERCENT;
        UI_POINT__get_offset_input_values(frame, by_percent ? UI_POINT_PERCENT_FIELD : UI_POINT_ARC_LENGTH_FIELD, 1);
        if (by_percent) distance *= frame->curve_percent * POINT__percent;
    }
    // Values near zero become exactly 0, so that rounding does not leave a minute offset.
    if (std::abs(distance) <= POINT__tiny) return 0;
    CONTEXT_adjust_length(CONTEXT_displayed_space, distance, CONTEXT_work_space, distance);
    return distance;
}

// Needs a method, a guide and a base; until the three are there it does nothing and lets the input
// go on. It may run again after each change, because a base once recorded is not replaced.
UI_POINT_response_t UI_POINT__offset_curve_data_input(UI_POINT_frame_s* frame) {
    UI_POINT__trace("UI_POINT__offset_curve_data_input called\n");
    if (!frame->offset_method || !frame->offset_guide || !frame->pt_tag) return UI_POINT_CONTINUE;
    const double distance = read_curve_distance(frame);
    if (!frame->offset_base) frame->offset_base = frame->pt_tag;
    frame->state = UI_POINT_AWAITS_OFFSET;

    const int sense = static_cast<int>(frame->curve_sense);
    int status = 0;
    // An edge with a handler builds its own offset point; other curves use the general creator
    // under the guard. Both get the distance and the percentage.
    if (auto* handler = GeomFunctionsFactory::GetEdgeHandlerForTag(frame->offset_guide))
        handler->MakeOffsetPoint(frame, sense, distance, frame->curve_percent, &status);
    else
        UI_POINT__create_guarded(
            frame, [&] { POINT_curve_length_data(frame, sense, distance, frame->curve_percent, &status); });
    // The offset is not computed in this function, so the fields are filled after the creation.
    show_offset_values(frame);
    return UI_POINT__end_input(frame);
}

static bool are_in_one_view(const UI_POINT_frame_s* frame) {
    const tag_t drawing = DWG_ask_current_drawing();
    // Without a drawing, or inside an expanded view, there is just one view to speak of.
    if (!drawing || DMV_is_view_expanded()) return true;
    // For a base taken from an object the views of the two picks are compared. Until a guide is
    // there, nothing can disagree.
    if (frame->picked_object) return !frame->offset_guide || frame->base_pick_vseq == frame->curve_pick_vseq;
    if (!frame->pt_tag || frame->curve_pick_vseq <= 0) return true;
    const bool on_sheet = frame->coord_reference == UI_POINT_IN_MAP_VIEW;
    // A point given on the sheet belongs to the drawing's own view, another to the view recorded
    // for it. Where no view is known, the pick is let through.
    const tag_t of_point = on_sheet ? DWG_ask_drawing_view(drawing) : frame->point_view;
    return !of_point || of_point == DISPLAY_ask_tag_of_active_vseq(frame->curve_pick_vseq);
}

// On a mismatch it tells the user and marks the pick as failed, so callers must stop when it
// returns false.
bool UI_POINT__check_same_view(UI_POINT_frame_s* frame) {
    if (are_in_one_view(frame)) return true;
    UIFW_show_message(nat110("Point and curve must be in the same view."));
    frame->state = UI_POINT_PICK_FAILED;
    return false;
}

// The place and the tangent are those of the displayed part. The offset goes towards the pick.
static void show_start(UI_POINT_frame_s* frame, const Point3& place, const Vector3& tangent, double picked_parameter) {
    const Math::Transform into_work_part = CONTEXT_ask_transform(CONTEXT_displayed_space, CONTEXT_work_space);
    // With the base at parameter 0.4, a pick at 0.7 gives 1 and one at 0.2 gives -1. A pick
    // exactly at the base also gives -1.
    frame->curve_sense = picked_parameter > frame->curve_parm ? 1 : -1;
    frame->curve_point = into_work_part(place);
    frame->offset_direction = into_work_part(frame->curve_sense * tangent);
    // The transform between parts may scale, and later steps multiply this direction by a
    // distance, so its length must be 1.
    VEC3_unitize(frame->offset_direction);
    UI_POINT__display_temp_pt(frame, &frame->curve_point);
    UI_POINT__display_cone_head(frame, frame->curve_point);
}

static void show_arc_length(UI_POINT_frame_s* frame) {
    // An offset by percentage leaves this text alone, since curve_distance is then the whole
    // length and not what the user entered.
    if (frame->curve_offset_kind == UI_POINT_OFFSET_BY_LENGTH)
        frame->offset_fields[UI_POINT_ARC_LENGTH_FIELD].text =
            POINT__format(frame, frame->curve_distance, MEASURE_LENGTH);
}

// The start of an offset along an edge that has a handler. It answers continue when no handler
// knows the type, and otherwise leaves the frame ready for UI_POINT__offset_curve_data_input.
UI_POINT_response_t UI_POINT__cae_crv_offset_selection(UI_POINT_frame_s* frame, int type, int subtype) {
    const tag_t picked = UI_POINT__get_selection_object(frame, nullptr);
    UI_POINT__trace("UI_POINT__cae_crv_offset_selection called, object= %u, type= %d, subtype= %d\n", picked, type,
                    subtype);
    auto* handler = GeomFunctionsFactory::GetEdgeHandlerForTypeAndSubtype(type, subtype);
    if (!handler) return UI_POINT_CONTINUE;
    const tag_t edge = OCC_ask_original(picked);
    const Math::Transform seen = PX_ask_seen_transform(picked);
    // The handler works in the space of the original edge, while places come from the displayed
    // part. They are taken back through the inverse transform, and its results forward again in
    // the call below.
    const auto parameter_near = [&](const Point3& place) {
        return handler->GetParameter(edge, seen.inverse()(place), NULL_TAG);
    };
    // The base is kept in the work part's space and is converted first; the pick point is used as
    // it comes.
    const double start = frame->curve_parm = parameter_near(POINT__in_displayed_part(frame->point));
    show_start(frame, seen(handler->Evaluate(edge, start)), seen(handler->GetTangent(edge, start)),
               parameter_near(frame->pick_point));
    frame->curve_distance = seen.scale * handler->GetLength(edge);
    // For a point that exists already its own offset is loaded after the whole length was set as
    // the default, so the default can't overwrite it.
    if (frame->point_tag) handler->LoadOffset(frame, edge);
    show_arc_length(frame);
    frame->data_input_cb = UI_POINT__offset_curve_data_input;
    return UI_POINT_DONE;
}

// A point on the sheet has its place in the model in the coordinate fields.
static Point3 ask_base_in_model(const UI_POINT_frame_s* frame) {
    // The view where the pick was made must be the one that the point belongs to; only then can
    // the coordinate fields stand in for the point's place.
    const bool in_its_view =
        frame->point_view && frame->point_view == DISPLAY_ask_tag_of_active_vseq(frame->gesture_vseq);
    const bool on_sheet = in_its_view && (!SO_is_so(frame->pt_tag) || POINT_is_extracted_point(frame->pt_tag));
    return POINT__in_displayed_part(on_sheet ? frame->coord_values : frame->point);
}

// Prepares the frame for an offset along the curve: start, direction, sense and length. No point
// is made here; on success the data input handler is set and the caller decides when to run it.
UI_POINT_response_t UI_POINT__set_offset_curve(UI_POINT_frame_s* frame, tag_t curve) {
    // Stored before the view check because that check reads the guide from the frame.
    frame->offset_guide = curve;
    if (!UI_POINT__check_same_view(frame)) return UI_POINT_CONTINUE;
    DSS_TEMP_erase();
    if (GeomFunctionsFactory::GetEdgeHandlerForTag(curve))
        return UI_POINT__cae_crv_offset_selection(frame, RM_ask_entity_type(curve), RM_ask_entity_subtype(curve));

    // If no parameter is found near the base, the start falls back to parameter 0.
    frame->curve_parm = em17a(curve, ask_base_in_model(frame)).value_or(0);
    Point3 place;
    Vector3 tangent, normal, binormal;
    if (const int error = EVC_evaluate_unit_vectors(curve, frame->curve_parm, &place, &tangent, &normal, &binormal))
        ERROR_raise(error, "ui_point", __LINE__);
    show_start(frame, place, tangent, em17a(curve, frame->pick_point).value_or(0));
    // A length that was entered before the pick is kept. Otherwise the whole curve is the default,
    // replaced by the stored distance when an existing point is edited.
    if (!frame->arc_length_entered) {
        frame->curve_distance = ev_crv_length(curve);
        if (frame->point_tag) POINT_set_distance_along_curve(frame, curve);
        show_arc_length(frame);
    }
    frame->data_input_cb = UI_POINT__offset_curve_data_input;
    return UI_POINT_DONE;
}

UI_POINT_response_t UI_POINT__curve_offset_selection(UI_POINT_frame_s* frame) {
    SEL_selected_object_s picked;
    UI_POINT__get_selection_object(frame, &picked);
    UI_POINT__trace("UI_POINT__curve_offset_selection called, object= %u, type= %d, subtype= %d\n", picked.tag,
                    picked.type, picked.subtype);
    // Without a base there is nothing to offset, and an empty pick changes nothing.
    if (!frame->pt_tag || !picked.tag) return UI_POINT_CONTINUE;
    UI_POINT__set_prompt(frame, nat110("Specify offset distance or percentage of curve length"));
    const UI_POINT_response_t response = UI_POINT__set_offset_curve(frame, picked.tag);
    // The input is run at once after a good pick, so a result appears with the current values
    // before the user types any.
    return response == UI_POINT_DONE ? UI_POINT__offset_curve_data_input(frame) : response;
}

// ---- Another offset, or none ----
void UI_POINT__offset_mode_change(UI_POINT_frame_s* frame) {
    UI_POINT__trace("UI_POINT__offset_mode_change, offset mode is %d\n", frame->offset_method);
    // Switching the offset off keeps the place reached: the current point goes into the coordinate
    // fields and the offset is zeroed before the base is restored. Without an offset under way
    // there is nothing to undo.
    if (!frame->offset_method) {
        if (!awaits_offset(frame) && !frame->offset_base) return;
        frame->coord_values = POINT_map_abs_to_current(frame, &frame->point);
        frame->offset = {};
        return UI_POINT__offset_reject(frame);
    }
    if (frame->state != UI_POINT_COMPLETE && frame->state != UI_POINT_AWAITS_OFFSET) return;
    frame->state = UI_POINT_AWAITS_OFFSET;
    // Offsets along a vector or curve stop here and wait for their guide.
    if (!is_by_three_numbers(frame->offset_method)) return;
    if (!frame->pt_tag) frame->offset_mode_changed = true;
    UI_POINT__offset_data_input(frame);
    // Set after the call because UI_POINT__offset_data_input clears the handler on its way.
    frame->data_input_cb = UI_POINT__offset_data_input;
}

// Undoes an offset: temporary graphics go, the recorded base becomes the point again, and the
// state follows from whether there is one. It can be called without a recorded base; pt_tag then
// stays as it is.
void UI_POINT__offset_reject(UI_POINT_frame_s* frame) {
    UI_POINT__trace("UI_POINT__offset_reject\n");
    frame->reject_cb = nullptr;
    DSS_TEMP_erase();
    // The exchange empties offset_base, so a later offset records a new base instead of measuring
    // from this one.
    if (frame->offset_base) frame->pt_tag = std::exchange(frame->offset_base, NULL_TAG);
    if (awaits_offset(frame)) frame->state = frame->pt_tag ? UI_POINT_COMPLETE : UI_POINT_AWAITS_BASE;
    // A base that was taken from an object would lose it, and so stays.
    if (takes_coordinates(UI_POINT_ask_method(frame)) && !frame->picked_object) {
        frame->offset_mode_changed = true;
        UI_POINT__base_pt_data_input(frame);
    }
    UI_POINT__tell_status(frame);
}

// Repeats the current offset from a new base. A curve is checked again because the new base may
// lie in another view. With no offset chosen the last but one branch is taken, and
// UI_POINT__offset_data_input turns it away.
void UI_POINT__offset_base_respecify(UI_POINT_frame_s* frame, bool) {
    if (frame->offset_method == UI_POINT_VECTOR_OFFSET)
        UI_POINT__vector_offset_dist_data_input(frame);
    else if (frame->offset_method != UI_POINT_CURVE_OFFSET)
        UI_POINT__offset_data_input(frame);
    else if (UI_POINT__check_same_view(frame))
        UI_POINT__offset_curve_data_input(frame);
}
