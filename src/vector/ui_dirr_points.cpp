// Points for a direction, which a point constructor of the frame's asks for.
#include "corebase/l10n.h"
#include "modelaid/px.h"
#include "modelstore/foreign_types.h"
#include "occtree/as_shown.h"
#include "occtree/occ.h"
#include "qdutilsint/point/run.h"
#include "src/vector/ui_dirr_private.h"
#include "widgetry/gestures/git.h"

using Frame = UI_DIRR_frame_s;

// ---- Its options ----
static void offer_point_methods(UI_POINT_options_s* options) {
    // Static because the options keep a pointer to this array and not a copy, so it has to outlive
    // the call.
    static UI_POINT_base_method_t methods[] = {
        UI_POINT_INFERRED_PT,  UI_POINT_CURSOR_PT, UI_POINT_EXISTING_PT, UI_POINT_END_PT,      UI_POINT_CONTROL_PT,
        UI_POINT_INTERSECT_PT, UI_POINT_CENTER_PT, UI_POINT_QUADRANT_PT, UI_POINT_ON_CURVE_PT, UI_POINT_ON_SURFACE_PT};
    options->methods = methods;
    options->num_methods = std::ssize(methods);
}

// The point constructor's client is the frame, so these stand between it and the frame's own client.
static const UI_DIRR_options_s& options_of(void* frame) { return static_cast<Frame*>(frame)->options; }
// Instantiated once for each host callback, with the member pointer choosing which one to call. It
// replaces the frame by the host's client_data and drops the two arguments the host doesn't take.
// It calls without a null check, so it may be installed only where the host set that callback.
template <auto handler> static bool handle(QDUI_selection_s* selection, void* frame, bool*, QDUI_DIALOG_PICK_CB_s*) {
    return (options_of(frame).*handler)(selection, options_of(frame).client_data);
}
template <auto filter> static int admit(SEL_selected_object_s* object, void* frame, QDUI_selection_s* selection) {
    return (options_of(frame).*filter)(object, options_of(frame).client_data, selection);
}
static bool admit_snap(const INFER_PT_data_s* snap, void* frame) {
    return options_of(frame).snap_candidate_cb(snap, options_of(frame).client_data);
}

void UI_DIRR__init_point_from_dirr_options(const UI_DIRR_options_s* options, UI_POINT_options_s* points) {
    using Options = UI_DIRR_options_s;
    points->update_option = options->update_option;
    points->use_component_part = options->use_component_part;
    // Indexed by the value of allowAssociativeInterpart, so the order is that of its values: 0
    // gives direct and 3 gives copy. A new value there needs an entry here.
    constexpr UI_POINT_interpart_t modes[] = {UI_POINT_INTERPART_DIRECT, UI_POINT_INTERPART_NONE,
                                              UI_POINT_INTERPART_BY_TOGGLE, UI_POINT_INTERPART_COPY};
    points->interpart_mode = modes[options->allowAssociativeInterpart];
    points->part = options->part;
    points->filter_cb = options->filter_cb;
    points->filter_data = options->filter_data;
    // With any other associativity the point type stays as the options already had it.
    if (options->associativity == UI_DIRR_NON_ASSOCIATIVE) points->point_type = UI_POINT_NON_ASSOCIATIVE;
    points->enable_drag = options->enable_drag;
    // Null is passed on as null, so the point constructor sees that the host has no callback. The
    // same holds for the other adapters below.
    points->drag_cb = options->drag_cb ? handle<&Options::drag_cb> : nullptr;
    points->drag_filter_cb = options->drag_filter_cb ? admit<&Options::drag_filter_cb> : nullptr;
    points->enable_dbclick = options->enable_dbclick;
    points->dbclick_cb = options->dbclick_cb ? handle<&Options::dbclick_cb> : nullptr;
    points->dbclick_filter_cb = options->dbclick_filter_cb ? admit<&Options::dbclick_filter_cb> : nullptr;
    points->allow_display_objects = options->allow_display_objects;
    points->snap_candidate_cb = options->snap_candidate_cb ? admit_snap : nullptr;
    points->show_snap_toolbar = true;
    points->toolbar_drag = options->toolbar_drag;
    points->facet_selection = options->facet_selection;
    points->reserved_flag = options->point_flag;
    points->replace_lightweight = options->replace_lightweight;
    points->facet_modeling = options->facet_modeling;
}

void UI_DIRR__prepare_point_frame(Frame* frame) {
    // A reference to the pointer in the options, so that assigning it below also makes the frame
    // remember its own set.
    UI_POINT_options_s*& points = frame->options.point_options;
    // A host's point options are used as they are; the frame's own are filled just when there are
    // none. The defaults must come before the values copied from the direction's options, or they
    // would overwrite them.
    if (!points) {
        points = &frame->own_point_options;
        UI_POINT_init_options(points);
        UI_POINT__follow_crossings(points);
        UI_DIRR__init_point_from_dirr_options(&frame->options, points);
        // The adapters cast their client data to a frame, so this must be the frame and not the
        // host's data.
        points->client_data = frame;
    }
    // Created once and then reused, while the options are passed on again at each call.
    if (!frame->point_frame) frame->point_frame = UI_POINT_new_frame(frame->area);
    if (!points->methods) offer_point_methods(points);
    UI_POINT_set_options(frame->point_frame, points);
}

// ---- Its selection ----
static void UI_DIRR__process_point(void* frame, tag_t point);

static void ask_for_point(Frame* frame) {
    // Points and ordinary objects are picked by turns, so the two flags swap here and swap back in
    // UI_DIRR__end_point_selection.
    frame->point_active = true;
    frame->selection_active = false;
    // With one constraint in place the next point is the second; with any other number the user is
    // asked for the origin.
    const char* prompt =
        frame->num_constraints == 1 ? "Define second point for vector direction" : "Define vector origin";
    if (!UI_POINT_activate_selection(frame->dialog_data, frame->point_frame, nat110(prompt), UI_DIRR__process_point))
        return ERROR_lprintf("Failed to reinitialise selection for point\n");
    QDUI_selection_s* selection = nullptr;
    UI_POINT_ask_selection_data(frame->point_frame, &selection);
    // Grid snapping is added only if the options themselves ask for the toolbar. The copy that
    // UI_DIRR__two_points_option passes on, where it is forced on, does not count here.
    if (!selection || !frame->options.point_options->show_snap_toolbar) return;
    GIT_add_snap_tb_methods(selection, INFER_PT_grid_points);
    GIT_add_snap_types(selection, INFER_PT_grid);
    GIT_set_snap_toolbar(selection, true);
}

void UI_DIRR__two_points_option(Frame* frame) {
    UI_DIRR__trace("UI_DIRR__two_points_option, frame = %p\n", static_cast<void*>(frame));
    UI_DIRR__end_point_selection(frame);
    // This is where a dialog's frame gets its point frame, since UI_DIRR__configure_menu prepares
    // it in the other modes only.
    if (!frame->point_frame) UI_DIRR__prepare_point_frame(frame);
    // Picks now go to the point constructor, so no handler of the previous method may remain.
    frame->pick_handler = nullptr;
    UI_DIRR__set_prompt(frame, UI_DIRR_TWO_POINTS);

    UI_POINT_options_s* points = frame->options.point_options;
    if (frame->toolkit_mode == UI_DIRR_TOOLKIT_DIALOG) {
        // The dialog offers no list of point methods of its own. In the other modes the standard
        // list replaces whatever the options held.
        points->methods = nullptr;
        points->num_methods = 0;
        points->allow_nested_constructor = true;  // else the toolbar's button would end the dialog
    } else {
        UI_POINT_set_dialog_data(frame->point_frame, frame->dialog_data);
        UI_POINT_set_method(frame->point_frame, UI_POINT_INFERRED_PT);
        UI_POINT_set_point_type(frame->point_frame, points->point_type);
        offer_point_methods(points);
    }
    // A copy, so that forcing the toolbar on reaches the point frame without changing the flag in
    // the options, which ask_for_point reads afterwards.
    UI_POINT_options_s with_toolbar = *points;
    with_toolbar.show_snap_toolbar = true;
    UI_POINT_set_options(frame->point_frame, &with_toolbar);
    UI_POINT__set_drag_client_data(frame->point_frame);
    // UI_DIRR__process_point receives this pointer as its data and casts it to a frame.
    UI_POINT_set_client_data(frame->point_frame, frame);
    ask_for_point(frame);
}

void UI_DIRR__end_point_selection(Frame* frame) {
    // Makes the call harmless when no point is being picked, so callers need not ask first.
    if (!frame->point_active) return;
    UI_POINT_deactivate_selection(frame->point_frame);
    frame->point_active = false;
    frame->selection_active = true;
}

// ---- A point has come ----
static bool UI_DIRR__point_coincident(const Frame* frame, tag_t first, tag_t second) {
    constexpr double same_place = 1e-7;
    // Points at most 1e-7 apart count as one, as no direction can be taken between them. A
    // distance of 0.00000005 is refused with the message below; 0.001 passes.
    if (VEC3_mag(PX_ask_point_on(second) - PX_ask_point_on(first)) > same_place) return false;
    UI_DIRR__show_error(frame, "Vector by Two Points", "Coincident points selected.");
    return true;
}

static bool is_point(tag_t object) { return RM_ask_entity_type(object) == RM_point; }

static void create_from_pair(Frame* frame) {
    const int first = RM_ask_entity_type(frame->constraint_tag[0]),
              second = RM_ask_entity_type(frame->constraint_tag[1]);
    // Two points define the direction only if both are of the same point type. In any other pair
    // the second one marks a place on the first, which then has to be a face or a collector.
    if (first != second || (first != RM_point && first != RM_routing_point)) {
        // The place is stored even if the first object turns out to be neither and nothing is
        // created.
        frame->surface_point = PX_ask_point_on(frame->constraint_tag[1]);
        if (!UI_DIRR__is_face(frame->constraint_tag[0]) && !UI_DIRR__is_collector(frame->constraint_tag[0])) return;
        UI_DIRR__take_second(frame, frame->constraint_tag[1]);
        return UI_DIRR__create_face(frame);
    }
    frame->text_entry = frame->reverse = false;
    frame->condition = UI_DIRR_SPECIFIED;
    UI_DIRR__create_two_points(frame);
    // Object picking is set up again only when it is active, which it is once
    // UI_DIRR__end_point_selection has closed a point selection.
    if (frame->selection_active && frame->selection) UI_DIRR__set_selection_type(frame);
}

bool UI_DIRR__handle_point_selected(Frame* frame, tag_t point) {
    UI_DIRR__trace("UI_DIRR__handle_point_selected, vecF->num_constraints = %d\n", frame->num_constraints);
    // A third point after two points begins a new pair, so the old display and data go.
    if (frame->num_constraints == 2 && is_point(frame->constraint_tag[0])) {
        UI_DIRR_erase_temp_display(frame);
        UI_DIRR__reinitialize_data(frame, true);
    }
    // Still two here means that the first constraint is not a point but, say, a face. It is kept,
    // and the new point replaces the old one in slot 1.
    if (frame->num_constraints == 2) {
        frame->constraint_tag[1] = frame->occ_constraint_tag[1] = NULL_TAG;
        frame->num_constraints = 1;
    }
    const tag_t first = frame->num_constraints ? frame->occ_constraint_tag[0] : NULL_TAG;
    // Compared as picked, and only with a first constraint that is itself a point; a point lying
    // on a chosen face is not refused.
    const bool coincides = is_point(first) && UI_DIRR__point_coincident(frame, first, point);
    // A coincident point is not stored, so the count stays at 1 and the result is false, which
    // makes UI_DIRR__process_point ask again.
    if (!coincides) {
        if (frame->point_frame) frame->selection_view = UI_POINT_ask_view_of_selection(frame->point_frame);
        UI_DIRR_display_temp_point(point);
        // The count is also the next free slot: with one constraint the point goes into slot 1 and
        // the count becomes 2. The step above has brought a count of 2 down, so slot 1 is the last
        // one used.
        frame->constraint_tag[frame->num_constraints] = frame->occ_constraint_tag[frame->num_constraints] = point;
        ++frame->num_constraints;
    }
    UI_DIRR__end_point_selection(frame);
    // False means that another point is needed; true means the pair was handled, even if no vector
    // came of it.
    if (frame->num_constraints < 2) return false;
    create_from_pair(frame);
    return true;
}

static void UI_DIRR__process_point(void* data, tag_t point) {
    auto* frame = static_cast<Frame*>(data);
    // Held until the function ends, so the host's callbacks below run while it is in force.
    const UI_DIRR_inside inside(frame);
    UI_DIRR__trace("UI_DIRR__process_point, frame = %p\npoint tag = %u\n", data, point);
    if (frame->options.allow_display_objects && DISP_OBJ_is_display_object(point)) {
        // A display object is itself the vector. It goes straight to the callback and does not
        // become a constraint.
        frame->vector = point;
        return UI_DIRR__invoke_vector_callback(frame);
    }
    if (!PX_ask_seen_shape(point)) return;  // facets that were only picked to be loaded
    // One that was linked just now comes as the work component shows it. Only its prototype can be followed.
    if (!UI_DIRR__handle_point_selected(frame, OCC_ask_own_of_work_part(point))) ask_for_point(frame);
    // Runs for a refused coincident point as well, after the user has been asked again, but not
    // for the early returns above.
    if (frame->point_taken_cb) frame->point_taken_cb();
}
