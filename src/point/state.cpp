// From step to step: when a point is complete, what is given up, and what the user is told.
#include "modelstore/update.h"
#include "scriptrec/smart_object.h"
#include "spacework/point_methods.h"
#include "src/point/common.h"
#include "toolshelf/rtenv.h"
#include "widgetry/dialogs/cue.h"
#include "widgetry/dialogs/status.h"
#include "widgetry/windows/frame.h"

// These two methods need a guide object as well as a base point, so they have a waiting state of
// their own.
static bool has_guided_offset(const UI_POINT_frame_s* frame) {
    return frame->offset_method == UI_POINT_VECTOR_OFFSET || frame->offset_method == UI_POINT_CURVE_OFFSET;
}

// Picks the wait that fits what is still lacking: the offset itself, or first the guide. If the
// guide is already there, no state is set here and UI_POINT__offset_base_respecify takes over.
static void go_on_to_offset(UI_POINT_frame_s* frame) {
    if (!has_guided_offset(frame))
        frame->state = UI_POINT_AWAITS_OFFSET;
    else if (frame->offset_guide)
        UI_POINT__offset_base_respecify(frame, false);
    else
        frame->state = UI_POINT_AWAITS_GUIDE;
}

// Changes nothing itself. An offset step is complete only once offset_base is set. Typed
// coordinates lead back to waiting for a base, and a failed pick stays failed, so the frame cannot
// count as complete after it.
static UI_POINT_state_t ask_next_state(const UI_POINT_frame_s& frame) {
    switch (frame.state) {
        case UI_POINT_AWAITS_OFFSET:
        case UI_POINT_AWAITS_GUIDE:
            return frame.offset_base ? UI_POINT_COMPLETE : frame.state;
        case UI_POINT_COORDS_TYPED:
            return UI_POINT_AWAITS_BASE;
        case UI_POINT_PICK_FAILED:
            return frame.state;
        default:
            return UI_POINT_COMPLETE;
    }
}

void UI_POINT__next_state(UI_POINT_frame_s* frame) {
    UI_POINT__trace("UI_POINT__next_state called, state= %d\n", frame->state);
    // The offset is still to come while there is no base, or while the base is the current point
    // itself. With pt_tag 7 and offset_base 7 the frame goes on to the offset; once the result is
    // 9 and the base 7, the ordinary rules below apply.
    if (frame->offset_method && (!frame->offset_base || frame->offset_base == frame->pt_tag))
        return go_on_to_offset(frame);
    frame->state = ask_next_state(*frame);
    // Typed input stays connected only if a base is awaited next. The early return above leaves
    // the callback alone.
    if (frame->state != UI_POINT_AWAITS_BASE) frame->data_input_cb = nullptr;
}

// More than a question: when it answers true it has run the reject callback and put the state back
// to awaiting a base. A second call right after it therefore answers false.
bool UI_POINT__should_exit(UI_POINT_frame_s* frame) {
    UI_POINT__trace("UI_POINT__should_exit\n");
    if (frame->state != UI_POINT_COMPLETE) return false;
    if (frame->reject_cb) frame->reject_cb(frame);
    frame->state = UI_POINT_AWAITS_BASE;
    return true;
}

void UI_POINT__show_point(UI_POINT_frame_s* frame) {
    // A point that is itself the picked object was on display before, so only a newly made one is
    // refreshed.
    if (frame->pt_tag && frame->pt_tag != frame->picked_object)
        JAM_log_failure(OrvaneOpen::DisplayableObject.UpdateDisplay.journalled(frame->pt_tag));
}

// Closes a step in a fixed order. The status text is set for the point just made, then the state
// moves on, and only then is the host told, so that it sees the new state.
void UI_POINT__finish_step(UI_POINT_frame_s* frame, int status_kind) {
    // Outside a dialog and a block, the selection and position callbacks serve one step only.
    // Dialogs and blocks keep theirs for further picks.
    if (!frame->in_dialog && !frame->in_point_block) frame->selection_cb = frame->position_cb = nullptr;
    if (frame->pt_tag)
        UI_POINT__set_status(frame, status_kind);
    else
        mtClearStatusArea();
    UI_POINT__next_state(frame);
    frame->offset_mode_changed = false;
    if (!POINT_is_extracted_point(frame->pt_tag)) UI_POINT__show_point(frame);
    UI_POINT__tell_status(frame);
}

// Both callbacks are cleared before the host is told, so nothing it does in response can reach
// them through this frame.
UI_POINT_response_t UI_POINT__end_input(UI_POINT_frame_s* frame) {
    frame->data_input_cb = nullptr;
    frame->reject_cb = nullptr;
    UI_POINT__tell_status(frame);
    return UI_POINT_DONE;
}

// Replaces an existing point by an associative extract of it. Nothing happens for another point
// type, without a point, or if the point is a smart object already, so calling it twice makes no
// second copy.
void UI_POINT__extract_if_required(UI_POINT_frame_s* frame) {
    if (frame->point_type != UI_POINT_ASSOCIATIVE_COPY || !frame->pt_tag || SO_is_so(frame->pt_tag)) return;
    // Held until the function returns, so that SO_create runs under the frame's coordinate mode.
    const UI_POINT_in_model mode(frame->coord_mode);
    tag_t copy = NULL_TAG;
    if (const int error = SO_create(frame->part, POINT_extract_parms{frame->pt_tag}, frame->update_option, &copy))
        ERROR_raise(error, "ui_point", __LINE__);
    // Assigned only after the error check, as copy is still NULL_TAG until SO_create has filled
    // it.
    frame->pt_tag = copy;
}

// ---- Starting again, and giving up ----
void UI_POINT__reinit_point_data(UI_POINT_frame_s* frame, bool reset) {
    // The state and the input callback depend on the kind of offset. With reset false, the picks
    // are kept and the state is only put right; with reset true, the tags listed further down are
    // cleared as well.
    if (has_guided_offset(frame)) {
        // This branch leaves data_input_cb as it was; the other two install their own.
        frame->state = frame->offset_guide ? UI_POINT_AWAITS_OFFSET : UI_POINT_AWAITS_GUIDE;
    } else if (frame->offset_method) {
        if (!frame->pt_tag) frame->state = UI_POINT_AWAITS_OFFSET;
        frame->data_input_cb = UI_POINT__offset_data_input;
    } else {
        // Typed coordinates are a step under way without a point, so that state is not thrown back
        // to awaiting a base.
        if (!reset && !frame->pt_tag && frame->state != UI_POINT_COORDS_TYPED) frame->state = UI_POINT_AWAITS_BASE;
        frame->data_input_cb = UI_POINT__base_pt_data_input;
    }
    frame->reject_cb = nullptr;
    frame->view_vseq = 0;
    frame->show_offset = frame->arc_length_entered = false;
    if (!reset) return;
    // The offset guide is not in this list. A guided offset therefore keeps its guide over a
    // reset, and the state chosen from it above still holds.
    for (tag_t* tag : {&frame->pt_tag, &frame->picked_object, &frame->picked_object2, &frame->between_points[0],
                       &frame->between_points[1], &frame->offset_base, &frame->percent_exp, &frame->angle_exp,
                       &frame->parm_exp, &frame->u_exp, &frame->v_exp, &frame->reference_object, &frame->point_exp,
                       &frame->selection_view, &frame->result_view})
        *tag = NULL_TAG;
    frame->picked_type = 0;
    frame->offset_mode_changed = false;
}

// Each callback undoes one step and must clear reject_cb or put an earlier step's callback in its
// place. One that left itself installed would keep this loop running for ever.
void UI_POINT__reject_steps(UI_POINT_frame_s* frame) {
    while (frame->reject_cb) frame->reject_cb(frame);
}

// Clearing reject_cb is what lets UI_POINT__reject_steps come to an end.
void UI_POINT__parm_reject(UI_POINT_frame_s* frame) {
    UI_POINT__trace("UI_POINT__parm_reject\n");
    frame->reject_cb = nullptr;
    frame->state = UI_POINT_AWAITS_BASE;
}

void UI_POINT__csys_pt_reject(UI_POINT_frame_s* frame) {
    UI_POINT__trace("UI_POINT__csys_pt_reject\n");
    // Only a reference object that the constructor made itself is given up; one the user picked
    // stays in the model. It is logged for deletion, not deleted on the spot.
    if (frame->made_reference_object && frame->reference_object) UPDATE_log_entity_to_delete(frame->reference_object);
    frame->reject_cb = nullptr;
    mtClearStatusArea();
}

// ---- Failures ----
bool UI_POINT__report_failure(const std::function<void()>& action) {
    // Two levels are needed because an exception thrown inside a handler is not caught by the
    // handlers beside it. The inner one passes everything through ERROR_rethrow_severe, and the
    // outer one catches the severe error that comes out. Anything else travels on to the caller.
    try {
        try {
            action();
        } catch (...) { ERROR_rethrow_severe("ui_point"); }
    } catch (const QDS::Error::Severe& error) {
        mtErrorDialog(nat110("Point Constructor"), {error.what()});
        return false;
    }
    return true;
}

// Runs create with the interpart mode resolved and then puts the frame's own mode back. As a
// severe failure ends in a dialog and not in an exception, the mode is restored after that too.
// The result tells only whether create failed, not whether it made a point.
bool UI_POINT__create_guarded(UI_POINT_frame_s* frame, const std::function<void()>& create) {
    const UI_POINT_interpart_t mode = frame->interpart_mode;
    UI_POINT__resolve_interpart_mode(frame);
    const bool made = UI_POINT__report_failure(create);
    frame->interpart_mode = mode;
    // In a dialog the former point is kept, so a failed attempt does not lose it.
    if (!made && !frame->in_dialog) frame->pt_tag = NULL_TAG;  // or the host would get its last point again
    return made;
}

// ---- The status area and the cue ----
void UI_POINT__set_status(UI_POINT_frame_s* frame, int kind) {
    // The key looks up the translated message, and the text goes with it in English.
    struct Text {
        const char *key, *text;
    };
    static constexpr Text cursor{"PNTScreenPosStatus", "Snap point returned as fixed point"},
        fixed{"PNTFixedStatus", "Snap point returned as fixed point"};
    // The row number is the status kind, so the rows must stay in the order of those constants and
    // a new kind needs its row at the same place. Kind 5, for example, gives the intersection
    // texts. The cursor and fixed rows have the same text on both sides, since such a point is
    // never associative.
    static constexpr struct {
        Text smart, dumb;
    } statuses[] = {{{"PNTAssocExistingStatus", "Associative existing point specified"},
                     {"PNTNonAssocExistingStatus", "Non-associative existing point specified"}},
                    {{"PNTAssocControlStatus", "Associative control point specified"},
                     {"PNTNonAssocControlStatus", "Non-associative control point specified"}},
                    {{"PNTAssocCenterStatus", "Associative center point specified"},
                     {"PNTNonAssocCenterStatus", "Non-associative center point specified"}},
                    {{"PNTAssocEndStatus", "Associative endpoint specified"},
                     {"PNTNonAssocEndStatus", "Non-associative endpoint specified"}},
                    {{"PNTAssocQuadrantStatus", "Associative quadrant point specified"},
                     {"PNTNonAssocQuadrantStatus", "Non-associative quadrant point specified"}},
                    {{"PNTAssocIntersectionStatus", "Associative intersection point specified"},
                     {"PNTNonAssocIntersectionStatus", "Non-associative intersection point specified"}},
                    {{"PNTAssocOnSurfaceStatus", "Associative point on surface specified"},
                     {"PNTNonAssocOnSurfaceStatus", "Non-associative point on surface specified"}},
                    {{"PNTAssocOnCurveStatus", "Associative point on curve specified"},
                     {"PNTNonAssocOnCurveStatus", "Non-associative point on curve specified"}},
                    {cursor, cursor},
                    {{"PNTAssocPoleStatus", "Associative point at spline pole specified"},
                     {"PNTNonAssocPoleStatus", "Non-associative point at spline pole specified"}},
                    {{"PNTAssocDefptStatus", "Associative point at spline defining point specified"},
                     {"PNTNonAssocDefptStatus", "Non-associative point at spline defining point specified"}},
                    {{"PNTAssocExpStatus", "Associative point expression specified"},
                     {"PNTNonAssocExpStatus", "Non-associative point expression specified"}},
                    {fixed, fixed}};
    UI_POINT__trace("UI_POINT__set_status\n");
    // A smart point that is about to be fixed is announced as non-associative, because that is
    // what the user will end up with.
    const bool smart = frame->pt_tag && SO_is_so(frame->pt_tag) && !frame->will_be_fixed;
    // Kinds 0 to 12 have a row. For any other the check fails and the status area is left as it
    // is, instead of reading past the table.
    if (!ERROR_check(kind >= 0 && kind < std::ssize(statuses), "ui_point",
                     smart ? "index < N_ELEMENTS ( smart_status )" : "index < N_ELEMENTS ( dumb_status )"))
        return;
    const auto& [key, text] = smart ? statuses[kind].smart : statuses[kind].dumb;
    MT_show_state(UI_POINT__localize(key, text));
}

void UI_POINT__set_prompt(UI_POINT_frame_s* frame, const char* text) {
    constexpr std::size_t most_characters = 133;
    UI_POINT__trace("UI_POINT__set_prompt\n");
    // In a dialog or block of the blocks environment, unless called through the wrapper, the text
    // is the whole cue and is cut to 133 characters. Everywhere else it is joined to the host's
    // prompt.
    const bool stands_alone =
        !frame->from_wrapper && RTENV_ask_env() == RTENV_blocks && (frame->in_dialog || frame->in_point_block);
    frame->cue_text = stands_alone ? std::string(STR_cut(text, std::string_view::npos, most_characters))
                                   : qdUIbuildCue(frame->prompt, text);
    // cue_text is kept even when nothing is shown, so it can still be read from the frame without
    // a dialog or with no_cue set.
    if (frame->dialog_data && !frame->no_cue) mtPromptArea(frame->cue_text);
}

// Only the inferring method gets its cue here; for the others the present cue stays.
void UI_POINT__update_cue(UI_POINT_frame_s* frame) {
    if (frame->method == UI_POINT_INFERRED_PT) UI_POINT__set_prompt(frame, nat110("Select object to infer point"));
}
