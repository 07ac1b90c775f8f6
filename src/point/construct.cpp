// The constructor in its own dialog: what comes before the dialog, which is another library's, and after it.
#include <algorithm>
#include <memory>
#include <optional>

#include "corebase/raise_if.h"
#include "modelstore/context.h"
#include "modelstore/update.h"
#include "numerix/cu.h"
#include "scriptrec/jam.h"
#include "spacework/point_methods.h"
#include "spacework/section.h"
#include "src/point/common.h"
#include "src/point/create.h"
#include "widgetry/menus/uifw.h"
#include "widgetry/selection/handed_scope.h"
#include "widgetry/session/interlocks.h"

using QDS::Math::Point3;
using QDS::Math::Vector3;

// ---- The point that is edited ----
namespace {
// An error of loading after which the edit can still go on.
struct LoadError {
    int code;
    bool keeps_picks;  // what was loaded before it stays in the frame
};
}  // namespace
// Codes listed here are shown to the user and the edit continues; load_definition throws others
// on. After the last three the picks are cleared by UI_POINT__reinit_point_data.
static constexpr LoadError load_errors[] = {{SO_parent_missing, true},
                                            {SC_invalid_section, true},
                                            {UI_POINT__invalid_collector, true},
                                            {UI_POINT__section_out_of_date, true},
                                            {SO_degenerate, true},
                                            {SO_no_intersection, true},
                                            {SO_off_the_geometry, true},
                                            {SO_wrong_parent, false},
                                            {SO_circular, false},
                                            {SO_parent_out_of_date, false}};
// Null for a code outside the table. load_definition then throws on, and start_without_definition
// clears the picks.
static const LoadError* find_load_error(int code) {
    const auto found = std::ranges::find(load_errors, code, &LoadError::code);
    return found == std::end(load_errors) ? nullptr : found;
}

static void load_definition(UI_POINT_frame_s* frame, UI_POINT_options_s* options) {
    // Kept so that a load that stops halfway does not leave a changed option in the frame.
    const SO_update_option_t update_option = frame->update_option;
    try {
        UI_POINT__get_point_data(options, frame);
    } catch (const QDS::Error::Exception& error) {
        // Stored before the table is searched, because start_without_definition looks the same
        // code up again.
        const int code = frame->load_error = error.GetCode();
        if (!find_load_error(code)) throw;
        frame->update_option = update_option;
        // The creators wrap the reason in a text of their own.
        UIFW_show_message(code == SO_parent_missing ? error.what() : ERROR_decode(code));
    }
}

// A point whose definition is lost is offered where it last was.
static void start_without_definition(UI_POINT_frame_s* frame) {
    // The offset must go as well: the last coordinates already include it, and a remaining method
    // would make add_offset run on them.
    frame->offset_method = UI_POINT_NO_OFFSET;
    frame->offset_base = frame->offset_guide = NULL_TAG;
    frame->offset = {};
    const LoadError* error = find_load_error(frame->load_error);
    if (!error || !error->keeps_picks) UI_POINT__reinit_point_data(frame, true);
    // Read after the reset above, so that the last known place is what the frame ends up with.
    frame->point = ES_ask_coordinates_of_point(frame->point_tag);
    int status = 0;
    POINT_create_dumb_point(frame, false, &status);
    frame->state = UI_POINT_AWAITS_BASE;
}

// Loads the definition of an associative point into the frame. Success is judged by pt_tag: with
// it the state is complete, without it the point starts again from its last place. The allowed
// types are set last, so both ways end with associative points only.
static void start_smart_edit(UI_POINT_frame_s* frame, UI_POINT_options_s* options) {
    frame->coord_reference = UI_POINT_IN_WORK_PART;
    const auto on_curve = SO_ask_parms<POINT_on_curve_parms>(frame->point_tag);
    frame->parm_reversed = on_curve && on_curve->reverse;
    load_definition(frame, options);
    if (frame->pt_tag)
        frame->state = UI_POINT_COMPLETE;
    else
        start_without_definition(frame);
    frame->show_options = true;
    frame->types_allowed = UI_POINT_ASSOCIATIVE_ONLY;
}

// A fixed point has no definition to load, so the point itself becomes the result at once. It may
// turn associative if the caller permits that and point_type is not zero; otherwise the options
// stay hidden and edits_fixed_point is set.
static void start_fixed_edit(UI_POINT_frame_s* frame) {
    frame->coord_reference = UI_POINT_IN_WCS;
    frame->method = UI_POINT_INFERRED_PT;
    frame->pt_tag = frame->point_tag;
    frame->state = UI_POINT_COMPLETE;
    const bool may_associate = frame->edit_may_associate && frame->point_type;
    frame->types_allowed = may_associate ? UI_POINT_ASSOCIATIVE_WANTED : UI_POINT_NON_ASSOCIATIVE;
    frame->show_options = may_associate;
    frame->edits_fixed_point = !may_associate;
}

// A section of one associative point gives out a curve that stands for it.
static tag_t find_point_of_section(tag_t curve) {
    // Null unless the section has exactly one member and that is an associative point. With two
    // members, or one plain point, the caller goes on with the curve itself.
    const auto section = SO_ask_parms<SC_section_parms>(SC_ask_section_of_curve(curve));
    const std::vector<tag_t> members = section ? section->members() : std::vector<tag_t>();
    return members.size() == 1 && RM_ask_entity_type(members[0]) == RM_point && SO_is_so(members[0]) ? members[0]
                                                                                                     : NULL_TAG;
}

static void start_edit(UI_POINT_frame_s* frame, UI_POINT_options_s* options) {
    frame->editing = true;
    // The options get the same point, because load_definition is handed both the options and the
    // frame.
    if (const tag_t point = find_point_of_section(frame->point_tag)) frame->point_tag = options->point_tag = point;
    if (SO_is_so(frame->point_tag))
        start_smart_edit(frame, options);
    else
        start_fixed_edit(frame);
}

// ---- Before the dialog ----
static void start(UI_POINT_frame_s* frame, UI_POINT_options_s* options) {
    // Options come first, since the steps below read the offset, point and method that they bring.
    UI_POINT__take_options(frame, *options);
    // An offset within the length tolerance counts as none and is not converted.
    if (VEC3_mag(frame->offset) > EQ_ask_length_tolerance()) UI_POINT__keep_offset(frame, frame->offset);
    frame->in_dialog = true;
    frame->selection_view = NULL_TAG;
    if (!TAG_ask<QDS::RM_entity>(frame->point_tag)) frame->point_tag = NULL_TAG;  // it is gone
    if (frame->point_tag) {
        start_edit(frame, options);
    } else {
        frame->show_options = frame->point_type != UI_POINT_NON_ASSOCIATIVE;
        UI_POINT__take_coordinates(frame);
    }
    // Recorded after loading and before the dialog, as the place that UI_POINT__coord_val_changed
    // compares with.
    frame->start_point = frame->point;
    // The placeholder is replaced by a real method before the dialog needs one: the first of the
    // caller's list, or inferring when the list is null or empty.
    if (frame->method == UI_POINT_FIRST_ENABLED_PT)
        frame->method = frame->methods && frame->num_methods > 0 ? frame->methods[0] : UI_POINT_INFERRED_PT;
    frame->start_method = frame->method;
    if (frame->extra_snap) frame->snap_mask |= INFER_PT_plain_positions;
}

void UI_POINT__set_block_base_mode(UI_POINT_frame_s* frame, UI_POINT_base_method_t method) {
    // The frame keeps its former method when the check fails.
    if (ERROR_check(method < UI_POINT_NUM_MODE_OPTIONS, "ui_point_block", "newMode < UI_POINT_NUM_MODE_OPTIONS"))
        frame->method = method;
}

void UI_POINT__set_point_values(UI_POINT_frame_s* frame) {
    // These coordinates are in the terms of the view, so mapping the point would overwrite them
    // with others.
    if (frame->point_view && frame->coord_reference == UI_POINT_IN_WORK_PART) return;
    // An associative point under edit is shown with its coordinates as they are; other points are
    // mapped to the current reference first.
    const bool edits_smart_point = frame->editing && SO_is_so(frame->point_tag);
    const Point3 shown = edits_smart_point ? frame->point : POINT_map_abs_to_current(frame, &frame->point);
    double values[] = {shown.x, shown.y, shown.z};
    UI_POINT__set_input_coord_values(frame, std::size(values), values);
    // Taken from the array after the call, so the frame agrees with the array even if the call
    // adjusts it.
    frame->coord_values = {values[0], values[1], values[2]};
}

static void fill_offset_fields(UI_POINT_frame_s* frame) {
    std::ranges::copy(frame->offset_values, frame->offset_field_values);
    // The values repeat over the fields: with three values, field 3 shows value 0 again and field
    // 4 shows value 1. Each field is written in its own measure.
    for (int i = 0; i < UI_POINT_DISTANCE_FIELD; ++i) {
        UI_POINT_offset_field_s& field = frame->offset_fields[i];
        field.text =
            UI_POINT__write_typed(frame, frame->offset_values[i % std::size(frame->offset_values)], field.measure);
    }
    // The percentage comes from curve_percent instead of the offset values, and has its own
    // formatter.
    UI_POINT_offset_field_s& percentage = frame->offset_fields[UI_POINT_PERCENT_FIELD];
    percentage.text = POINT__format(frame, frame->curve_percent, percentage.measure);
}

static void dump(const UI_POINT_frame_s& frame) {
    const auto yes_or_no = [](bool fact) { return fact ? "yes" : "no"; };
    UI_POINT__trace("in dialog ? %s\n", yes_or_no(frame.in_dialog));
    UI_POINT__trace("in point_block ? %s\n", yes_or_no(frame.in_point_block));
    UI_POINT__trace("is initialized ? %s\n", yes_or_no(frame.initialized));
    UI_POINT__trace("method index = %d\n", frame.method_index);
    UI_POINT__trace("menu option = %d\n", frame.menu_option);
    UI_POINT__trace("prompt = %s\n", frame.cue_text.c_str());
    UI_POINT__trace("mode msg = %s\n", frame.mode_msg.c_str());
    UI_POINT__trace("types allowed = %d\n", frame.types_allowed);
    UI_POINT__trace("num menu options = %d\n", static_cast<int>(frame.menu_methods.size()));
    UI_POINT__trace("num methods (in options) = %d\n", frame.num_methods);
}

// ---- The dialog ----
static int run_command(UI_POINT_frame_s* frame) {
    // An optional, so that the scope lasts until the command has returned on each of the three
    // paths below. Either keep flag prevents it.
    std::optional<UIFW_handed_scope> scope;
    if (!frame->keep_scope_b && !frame->keep_scope_c) scope.emplace();
    // Editing takes precedence over a command name; a frame with neither opens as a block.
    if (frame->editing) return UIFW_edit_command(UI_POINT_dialog_command, frame, nullptr);
    if (frame->command_name) return UIFW_create_command(UI_POINT_dialog_command, frame, nullptr);
    return UIFW_open_block(UI_POINT_dialog_command, frame, frame->dialog_flag);
}

bool UI_POINT__coord_val_changed(UI_POINT_frame_s* frame) {
    UI_POINT__trace("UI_POINT__coord_val_changed\n");
    // The offset counts as part of the place. With point and start both at (0, 0, 0), an offset of
    // (5, 0, 0) gives a distance of 5, which is a change if the tolerance is smaller.
    return UI_POINT__are_apart(frame->point + frame->offset, frame->start_point);
}

// Decides what OK means. If a change is required and the point has not moved, the result is
// dropped and the answer is to continue, which tells the caller that no further point was given.
static UI_POINT_response_t take_ok(UI_POINT_frame_s* frame) {
    if (frame->reject_cb) return UI_POINT_CONTINUE;
    if (!frame->require_change || UI_POINT__coord_val_changed(frame)) return UI_POINT_DONE;
    // An internal point made for the dialog would be left behind, so it is logged for deletion.
    // The point under edit is spared. UI_POINT__process_okay_apply carries the deletions out
    // later.
    if (frame->pt_tag && SO_IsSoInternal(frame->pt_tag) && frame->pt_tag != frame->point_tag)
        UPDATE_log_entity_to_delete(frame->pt_tag);
    frame->pt_tag = NULL_TAG;
    return UI_POINT_CONTINUE;
}

// Prepares the frame, runs the command and turns its answer into a response. The method and the
// point have to be settled before the fields are filled from them.
UI_POINT_response_t UI_POINT__run_block(UI_POINT_frame_s* frame) {
    UI_POINT__configure_block_menu(frame);
    UI_POINT__set_block_base_mode(frame, frame->method);
    // An offset point is edited from its base, with the offset kept apart. A base at (10, 0, 0)
    // and an offset of (5, 0, 0) still add up to (15, 0, 0), so a point that started there counts
    // as unchanged.
    if (frame->offset_method && frame->editing && frame->offset_base)
        frame->point = ES_ask_coordinates_of_point(frame->offset_base);
    UI_POINT__set_point_values(frame);
    if (!frame->editing) fill_offset_fields(frame);
    dump(*frame);

    const int answer = run_command(frame);
    // The command has ended, so the frame must not lead to its dialog data any more.
    frame->dialog_data = nullptr;
    // The steps are undone before the response goes out, for Back and Cancel alike.
    if (answer == MT_BACK || answer == MT_CANCEL) {
        UI_POINT__reject_steps(frame);
        return answer == MT_BACK ? RESPONSE_BACK : RESPONSE_CANCEL;
    }
    const bool is_last = frame->require_change && !frame->pt_tag;  // OK without a further point
    // This depends on the order of the enumeration: methods up to UI_POINT_EXISTING_PT count as
    // plain locations. Adding a method before that one changes which answers reach take_ok.
    const bool plain_location = frame->from_wrapper && frame->method <= UI_POINT_EXISTING_PT && !is_last;
    if (answer == MT_OK && !plain_location) return take_ok(frame);
    // Reached by an OK for a plain location and by answers other than OK, Back and Cancel. A host
    // with a reject callback has it called here and gets Back instead of done.
    if (!frame->reject_cb) return UI_POINT_DONE;
    frame->reject_cb(frame);
    return RESPONSE_BACK;
}

// ---- After it ----
static void add_offset(UI_POINT_frame_s* frame) {
    // The start point moves along, because the temporary marker is drawn there.
    frame->start_point = frame->point = frame->point + frame->offset;
    const auto& [x, y, z] = frame->offset_field_values;
    const bool in_view = frame->point_view && frame->coord_reference == UI_POINT_IN_WORK_PART;
    // In a view the typed offset is added to the view's own coordinates: (1, 2, 3) with fields (4,
    // 0, 0) gives (5, 2, 3). Otherwise the values are mapped from the point, which already has the
    // offset.
    frame->coord_values =
        in_view ? frame->coord_values + Vector3{x, y, z} : POINT_map_abs_to_current(frame, &frame->point);
}

static void end_displayed_reference(UI_POINT_frame_s* frame) {
    // Changed before the offset is converted, since UI_POINT__keep_offset works in the terms of
    // the frame's reference.
    frame->coord_reference = UI_POINT_IN_WORK_PART;
    UI_POINT__keep_offset(frame, frame->offset);
    // The texts are rewritten for typed coordinates alone; in other states they stay as they are.
    if (frame->state != UI_POINT_COORDS_TYPED) return;
    const auto [x, y, z] = frame->coord_values = frame->point;
    std::ranges::transform(std::array{x, y, z}, frame->coord_texts,
                           [frame](double value) { return UI_POINT__write_typed(frame, value, MEASURE_LENGTH); });
}

static void take_place_of_result(UI_POINT_frame_s* frame) {
    // A non-associative result keeps the place already in the frame, unless a view is mapped.
    if (!frame->pt_tag || (frame->point_type == UI_POINT_NON_ASSOCIATIVE && !frame->map_view)) return;
    if (RM_ask_entity_type(frame->pt_tag) == RM_point) frame->point = ES_ask_coordinates_of_point(frame->pt_tag);
    // A picked point of the displayed part has its coordinates there.
    if (frame->pt_tag == frame->picked_object && PART_ask_part_of_object(frame->pt_tag) == CONTEXT_ask_root_part())
        CONTEXT_adjust_point(CONTEXT_displayed_space, frame->point, CONTEXT_work_space, frame->point);
}

// Turns the response into the final point. The order matters: the offset goes in first, then the
// point is extracted if required, and the place is read from what is then in pt_tag. Back and
// Cancel return before the frame is touched.
tag_t UI_POINT__process_okay_apply(UI_POINT_frame_s* frame, UI_POINT_response_t* result) {
    // A caller that asked for a reset gets done instead of continue. If take_ok has dropped an
    // unchanged point, a dumb point is made in its stead. Associative copies are left out of this.
    if (*result == UI_POINT_CONTINUE && frame->reset && frame->point_type != UI_POINT_ASSOCIATIVE_COPY) {
        *result = UI_POINT_DONE;
        int status = 0;
        if (!frame->pt_tag) POINT_create_dumb_point(frame, false, &status);
    }
    if (*result != UI_POINT_CONTINUE && *result != UI_POINT_DONE) return NULL_TAG;
    // Until here the point is the base without its offset. A second run would add the offset
    // again.
    if (frame->offset_method) add_offset(frame);
    std::ranges::copy(frame->coord_field_exp, frame->coord_exp);
    frame->selected_object = frame->picked_object;
    if (!frame->in_dialog && !frame->no_temp_marker) UI_POINT__display_temp_pt(frame, &frame->start_point);
    UI_POINT__extract_if_required(frame);
    if (frame->point_view) frame->result_view = frame->point_view;
    if (frame->coord_reference == UI_POINT_IN_DISPLAYED_PART) end_displayed_reference(frame);
    take_place_of_result(frame);
    // Carries out the deletions logged so far, such as the one in take_ok, and raises if that
    // fails.
    ERROR_raise_if(UPDATE_do_delete_no_update());
    return frame->pt_tag;
}

// ---- The whole ----
static void hand_back(const UI_POINT_frame_s& frame, UI_POINT_response_t result, UI_POINT_options_s* options) {
    *options = frame;
    // Set after the assignment, which would otherwise overwrite it with the frame's own value.
    options->response = result;
    if (options->filter_data == &frame) options->filter_data = nullptr;  // the frame is about to go
}

tag_t UI_POINT_construct(bool* reset, UI_POINT_options_s* options, int* response) {
    UI_POINT__trace("UI_POINT_construct called, reset frame is %s\n", *reset ? "true" : "not true");
    // Stands in for a null response, so that the code below can write without a test.
    int unasked = MT_OK;
    if (!response) response = &unasked;
    *response = MT_OK;
    // The frame is owned here and freed on each way out, so nothing handed to the caller may point
    // into it.
    const std::unique_ptr<UI_POINT_frame_s, void (*)(UI_POINT_frame_s*)> frame(UI_POINT_new_frame(), UI_POINT_free);
    frame->reset = *reset;
    frame->coord_mode = cu0007();
    std::optional<JAM_pause> pause;
    // Journalling pauses for the whole call unless the caller wants it kept.
    if (!options->keep_journalling) pause.emplace();
    const UNDO_button_lock lock;

    tag_t point = NULL_TAG;
    UI_POINT_response_t result = UI_POINT_CONTINUE;
    const bool ran = UI_POINT__report_failure([&] {
        start(frame.get(), options);
        result = UI_POINT__run_block(frame.get());
        point = UI_POINT__process_okay_apply(frame.get(), &result);
    });
    if (!ran) {
        // After a failure the options keep their other values, and reset and the MT_OK in response
        // stay as they were. The caller sees the failure by the null point.
        options->response = UI_POINT_CONTINUE;
        return NULL_TAG;
    }
    // Must come before the return, while the frame still exists.
    hand_back(*frame, result, options);
    if (result == RESPONSE_BACK) *response = MT_BACK;
    if (result == RESPONSE_CANCEL) *response = MT_CANCEL;
    *reset = false;
    // A result_tag set in the frame takes precedence over the point from processing.
    return frame->result_tag ? frame->result_tag : point;
}
