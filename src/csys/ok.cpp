// OK and Apply, and the options of the constructors that the dialog opens.
#include "qdutilsint/point/run.h"
#include "scriptrec/point.h"
#include "scriptrec/xforms.h"
#include "spacework/so_values.h"
#include "src/csys/internal.h"
#include "viewkit/dss_hilt.h"

using namespace csys;
using namespace OrvaneOpen;

// Turns the state of the dialog into a coordinate system on OK or Apply, and prepares the option
// records for the point and vector constructors. The main path takes the present method, refreshes
// frame->xform where the method calls for it, makes the coordinate system from it and reports the
// origin through the options. In a simulation part a point made from the result is handed on as
// well. The steps communicate through the frame: xform is the placement to build from, and csys is
// the object made, which later steps test so as not to build it twice.
static constexpr char dialog_source[] = "ui_xform_dialog";

// Anything but cylindrical or spherical is made Cartesian. On failure frame->csys and last_csys
// keep their earlier values.
void UI_XFORM__create_csystem(UI_XFORM_frame_s* frame) {
    const auto& create_csys = frame->csys_type == UI_XFORM_cylindrical ? CoordinateSystemCollection.CreateCylindrical
                              : frame->csys_type == UI_XFORM_spherical ? CoordinateSystemCollection.CreateSpherical
                                                                       : CoordinateSystemCollection.CreateCartesian;
    tag_t made = NULL_TAG;
    const int error = create_csys.journalled(ask_part(frame), frame->xform, frame->options.update_option, &made);
    if (ERROR_check(!error, dialog_source, "err == 0")) frame->csys = frame->options.last_csys = made;
}

static void report_origin(Frame* frame) { frame->options.origin = XFORM_ask_value(frame->xform).origin; }

void csys::make_csys_and_report_origin(Frame* frame) {
    UI_XFORM__create_csystem(frame);
    report_origin(frame);
}

static void hand_over_point(Frame* frame) {
    UI_XFORM_options_s& options = frame->options;
    if (!frame->csys || !is_simulation_part(ask_part(frame))) return;
    tag_t point = NULL_TAG;
    JAM_log_failure(PointCollection.CreatePointFromObject.journalled(ask_part(frame), frame->csys, NULL_TAG,
                                                                     options.update_option, &point));
    // A failed creation is logged and leaves the tag null, so neither the callback nor hold is
    // reached.
    if (!point) return;
    if (!options.point_callback) return void(hold(frame, point));
    // Set before the call, so that the callback can find the frame through the options.
    options.callback_frame = frame;
    options.point_callback(frame, point);
}

// The angles were typed after the point was picked. Inferred has no fields for them.
static void remake_offset_by_point(Frame* frame) {
    if (frame->options.method == UI_XFORM_METHOD_Inferred)
        for (int axis = 0; axis < 3; ++axis) {
            // Expression and field are both zeroed, so the value used and the value shown agree.
            if (const tag_t angle = frame->angle_expressions[axis]) ERROR_raise_if(set_formula(angle, "0"));
            if (UI_XFORM_field* field = frame->angle_fields[axis]) field->SetText("0");
        }
    if (frame->options.method == UI_XFORM_METHOD_EulerTaitBryanAngles) return;
    // The scalars must be fetched first, after the angles have been zeroed, because the offset is
    // built from them.
    UI_XFORM__get_rotation_scalars(frame);
    UI_XFORM__create_offset_csys(frame);
}

// False: the constraints are of a kind that OK can't finish.
static bool finish_constraints(Frame* frame) {
    for (int slot = 0; slot < UI_XFORM_NUM_SLOTS; ++slot)
        if (!is_any_of(frame->constraint_types[slot], Type::point, Type::vector, Type::absolute))
            DSS_HILT_unhighlight_object(frame->constraint_objects[slot]);
    // An object already made needs no finishing; the cases below supply what is still absent.
    if (frame->csys) return true;
    const Type first = frame->constraint_types[0];
    if (first == Type::dynamic_csys) {
        UI_XFORM__create_dynamic_csys(frame);
    } else if (first != Type::reference_csys) {
        ERROR_lprintf("%s: Unsolved CSYS constraint %d\n", dialog_source, static_cast<int>(first));
        return false;
    } else if (frame->creation_state != State::created) {
        UI_XFORM__create_offset_csys_from_deltas(frame);
    }
    return true;
}

static void process_okay_apply(Frame* frame) {
    // The method is taken from the menu row and stored, since the helpers below read
    // options.method.
    const Method method = frame->options.method = UI_XFORM_ask_method(frame);
    const bool by_numbers = is_any_of(method, UI_XFORM_METHOD_Dynamic, UI_XFORM_METHOD_OffsetCSYS);
    if (frame->editing && !by_numbers && UI_XFORM__evaluate_block_constraints(frame) == State::complete)
        UI_XFORM__construct_xform_elem(frame);

    if (frame->xform && has_reference_and_point(frame)) {
        remake_offset_by_point(frame);
        // The methods by numbers make their object here because the next branch passes them by.
        // The xform is tested again as the remake has just worked on it.
        if (frame->xform && by_numbers && !frame->edits_in_place) UI_XFORM__create_csystem(frame);
    }
    // This path returns early, so the constraints are not unhighlighted here and the prompt is not
    // cleared.
    if (frame->xform && !by_numbers && !frame->edits_in_place) {
        make_csys_and_report_origin(frame);
        return hand_over_point(frame);
    }

    if (!finish_constraints(frame)) return;
    if (frame->xform) {
        // For an offset by a point the object was made above; a second call would create a
        // duplicate.
        if (!frame->csys) UI_XFORM__create_csystem(frame);
        hand_over_point(frame);
        report_origin(frame);
    }
    mtStatusAreaImmediate("");
    mtClearPromptArea();
}

int UI_XFORM__process_okay_apply(UI_XFORM_frame_s* frame) try {
    process_okay_apply(frame);
    return 1;
} catch (...) { ERROR_rethrow_severe(dialog_source); }

// ---- The constructors within ----
static void hand_on(const UI_XFORM_options_s& options, auto* record) {
    // The record's type is deduced, so the point and vector records can share this as long as both
    // have these five members.
    record->part = options.part;
    record->update_option = options.update_option;
    record->filter_cb = options.filter_cb;
    record->filter_data = options.filter_data;
    record->use_component_part = options.use_component_part;
}

void UI_XFORM__get_point_options(UI_XFORM_frame_s* frame, UI_XFORM_options_s* options, UI_POINT_options_s* record) {
    // A record supplied by the caller is kept. Otherwise the options point to the storage passed
    // in, which must therefore outlive them, and a later call finds it already set up.
    if (!options->point_options) {
        UI_POINT_init_options(record);
        UI_POINT__follow_crossings(record);
        record->coord_reference = UI_POINT_IN_WCS;
        hand_on(*options, record);
        options->point_options = record;
    }
    // These settings apply to a caller's own record too, because client_data must name the present
    // frame.
    options->point_options->client_data = frame;
    if (options->associativity == UI_XFORM_coordinates_only)
        options->point_options->point_type = UI_POINT_NON_ASSOCIATIVE;
}

void UI_XFORM__get_dirr_options(UI_XFORM_frame_s* frame, UI_XFORM_options_s* options, UI_DIRR_options_s* record) {
    if (!options->vector_options) {
        UI_DIRR_init_options(record);
        hand_on(*options, record);
        options->vector_options = record;
    }
    UI_DIRR_options_s& vector = *options->vector_options;
    vector.section_edges = vector.section_segments = vector.no_temp_display = true;
    vector.client_data = frame;
    if (options->associativity == UI_XFORM_coordinates_only) vector.associativity = UI_DIRR_NON_ASSOCIATIVE;
    // A vector constructor without point options of its own shares those of the frame.
    if (!vector.point_options) vector.point_options = &frame->point_options;
}
