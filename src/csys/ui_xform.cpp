// One run of the constructor, from the caller's options to its result.
#include <cstdarg>

#include "corebase/rdebug.h"
#include "corebase/rdebug_trace.h"
#include "featurecore/datum_csys.h"
#include "modelstore/object_facts.h"
#include "scriptrec/update.h"
#include "spacework/csystem.h"
#include "spacework/xform_methods.h"
#include "src/csys/internal.h"
#include "viewkit/so_temp.h"
#include "widgetry/dialogs/cue.h"
#include "widgetry/menus/uifw.h"
#include "widgetry/selection/sel_scope.h"

using namespace csys;

// ---- What all share ----
void csys::trace(const char* format, ...) {
    if (!RDEBUG_ask_flag("ui_xform", 0)) return;
    va_list arguments;
    va_start(arguments, format);
    RDEBUG_vtrace(format, arguments);
    va_end(arguments);
}
bool csys::refuse(const std::string& message) {
    UIFW_show_message(nat110(message.c_str()));
    // Always false, so that a check can show its message and fail in one return statement.
    return false;
}
tag_t csys::ask_part(const Frame* frame) {
    // A part given by the caller goes before the work part.
    return frame->options.part ? PART_ask_part_of_object(frame->options.part) : CONTEXT_ask_work_part();
}
tag_t csys::hold(Frame* frame, tag_t object) {
    // Only internal objects whose hold state could be set get onto the list.
    // UI_XFORM__release_objects() later deletes unused objects from that list, so the user's own
    // are not touched by it.
    if (SO_IsSoInternal(object) && !SO_set_hold_state(object, true)) frame->held.push_back(object);
    return object;
}
tag_t csys::copy_csys(tag_t csys) {
    const auto* original = TAG_ask<QDS::CSYSTEM>(csys);
    tag_t copy = NULL_TAG;
    // Anything that is not a coordinate system, and a failed creation, give NULL_TAG; callers have
    // to test for it.
    if (!original || SO_create_fixed(PART_ask_part_of_object(csys), original->GetValue(), &copy)) return NULL_TAG;
    SO_set_internal(copy, original->IsInternal());
    if (RM_is_transient(csys)) RM_facts(copy).transient = true;
    return copy;
}

// ---- Prompts ----
void UI_XFORM__set_prompt(UI_XFORM_frame_s* frame, bool with_cue, const char* text) {
    const std::string& cue = frame->options.cue;
    if (!text) text = "";
    // The caller's cue is put in front only in block mode and on request. The text is stored in
    // the frame even when no dialog is there to show it.
    frame->prompt = frame->block_mode && with_cue && !cue.empty() ? qdUIbuildCue(cue, text) : MT_cut_cue(text);
    if (frame->dialog && frame->show_prompts) mtPromptArea(frame->prompt);
}
void csys::show_ready_prompt(Frame* frame) {
    // Has to be set first, because UI_XFORM__set_prompt() shows nothing without it.
    frame->show_prompts = true;
    UI_XFORM__set_prompt(frame, false,
                         frame->options.point_callback ? nat110("Choose Apply or OK to create the coordinate system")
                                                       : nat110("Choose OK to create the coordinate system"));
}

// ---- Options and frames ----
void UI_XFORM_init_module() {
    RDEBUG_register_token("ui_xform", "Constructors");
    RDEBUG_register_token("ui_xform_dialog", "Constructors");
}

void UI_XFORM_init_options(UI_XFORM_options_s* options) {
    // A null pointer is logged and otherwise ignored.
    if (!options) return ERROR_lprintf("%s: NULL options point passed to UI_XFORM_init_options\n", source);
    *options = {};
    options->part = CONTEXT_ask_work_part();
    options->datum_scale = MODL_AskDatumCsysScaleFactorPreference();
}

UI_XFORM_frame_s* UI_XFORM__open_frame(int memory_area) { return new Frame{.memory_area = memory_area}; }

void UI_XFORM__init_frame_data(UI_XFORM_frame_s* frame) {
    frame->prompt.clear();
    frame->default_reference = UI_XFORM_FROM_SELECTED;
    UI_XFORM_init_options(&frame->options);
    UI_POINT_init_options(&frame->point_options);
    UI_DIRR_init_options(&frame->vector_options);
    frame->constraint_senses.fill(true);
    frame->creation_state = State::incomplete;
    frame->dynamic_scale = 1;
    frame->csys_type = UI_XFORM_cartesian;
    frame->placement_matrix = {};
    frame->block_mode = frame->initialised = true;
}

void UI_XFORM__release_objects(UI_XFORM_frame_s* frame) {
    UI_XFORM__ShowHideHiddenCsys(frame, false);
    // Taking the list out of the frame first means that a second call finds nothing to release.
    // All holds are dropped before the first deletion, so that no hold of this run counts as a
    // use.
    const std::vector<tag_t> held = std::exchange(frame->held, {});
    for (const tag_t object : held) SO_set_hold_state(object, false);
    std::ranges::for_each(held, SO_delete_if_unused);
}

void UI_XFORM_free(UI_XFORM_frame_s* frame) {
    if (!frame) return;
    // From here on the frame is deleted on every way out, but only after the steps below, which
    // still need it.
    const std::unique_ptr<Frame> owned(frame);
    if (frame->positioning) frame->positioning->UpdateHandles();
    std::ranges::for_each(frame->constraint_objects, SO_temp_display_delete);
    UI_XFORM__release_objects(frame);
}

void UI_XFORM__invoke_csys_callback(UI_XFORM_frame_s* frame) {
    if (frame->csys_callback) frame->csys_callback(frame, frame->csys);
}

// ---- The run ----
static void map_options(Frame* frame) {
    UI_XFORM_options_s& options = frame->options;
    if (is_any_of(options.method, UI_XFORM_METHOD_Fixed, UI_XFORM_METHOD_Constructed))
        options.method = UI_XFORM_METHOD_Dynamic;
    // Comes after the mapping above and overrides whatever method was asked for.
    if (options.plane_only) options.method = UI_XFORM_METHOD_PlaneXPoint;
    frame->menu_option = UI_XFORM_ask_index_of_method(frame, options.method);
    // A method that the configured menu does not offer falls back to the first entry, and
    // options.method is set to match.
    if (!ERROR_check(frame->menu_option >= 0, source, "xform_frame->menu_option >= 0")) {
        frame->menu_option = 0;
        options.method = UI_XFORM_ask_method(frame);
    }

    // When editing, the type of the existing system replaces the types the caller allowed.
    if (options.csys) options.csys_types = ask_csys_type(RM_ask_entity_subtype(options.csys));
    frame->csys_type = UI_XFORM_cartesian;
    // The last match wins. With spherical and cylindrical allowed the result is cylindrical; if
    // cartesian is among them, or nothing matches, it is cartesian.
    for (const int type : {UI_XFORM_spherical, UI_XFORM_cylindrical, UI_XFORM_cartesian})
        if (options.csys_types & type) frame->csys_type = type;  // the plainest
    if (frame->default_reference == UI_XFORM_FROM_SELECTED) frame->offset_reference = UI_XFORM_FROM_SELECTED;
    frame->start_method = options.method;
}

static int run_dialog(Frame* frame, const UI_XFORM_options_s& options) {
    constexpr int work_part_and_below = 12, in_any_context = 13;  // scopes
    UI_XFORM__init_frame_data(frame);
    // Replaces the defaults that UI_XFORM__init_frame_data() has just set, so the two lines cannot
    // change places.
    frame->options = options;
    if (!options.filter_data) frame->options.filter_data = frame;
    // The menu must stand before map_options() looks up the index of the method in it.
    UI_XFORM__configure_menu(frame);
    map_options(frame);
    if (options.csys) {
        frame->editing = true;
        frame->csys = options.csys;
        UI_XFORM__get_xform_from_csys(frame);
    }
    if (options.selection_scope)
        UIFW_set_block_scope(SEL_SCOPE_WORK_PART, {work_part_and_below, in_any_context, SEL_SCOPE_WORK_PART});
    else if (!options.keep_selection_scope)
        UIFW_set_block_scope(SEL_ask_dialog_scope(), SEL_ask_current_scope_list());
    // With a point callback the dialog runs as a create command, which is also when the ready
    // prompt mentions Apply; without one it is an edit command.
    return options.point_callback ? UIFW_create_command(UI_XFORM_dialog_command, frame, nullptr)
                                  : UIFW_edit_command(UI_XFORM_dialog_command, frame, nullptr);
}

// What points into the frame would dangle, and stays as the caller had it.
static void hand_back(const Frame& frame, UI_XFORM_options_s* options) {
    // Copies all options of the frame at once, then puts back the four pointers of the caller. For
    // example, filter_data may point to the frame itself, which is freed soon after.
    const UI_XFORM_options_s before = std::exchange(*options, frame.options);
    options->callback_frame = before.callback_frame;
    options->filter_data = before.filter_data;
    options->point_options = before.point_options;
    options->vector_options = before.vector_options;
    // Without a live transform the axes stay as the frame's options had them.
    if (!TAG_ask<SO_xform>(frame.xform)) return;
    const QDS::Math::Matrix3 axes = XFORM_ask_value(frame.xform).axes;
    options->x_axis = axes.x;
    options->y_axis = axes.y;
}

static tag_t replace_by_copy(tag_t csys) {
    const tag_t copy = copy_csys(csys);
    // If no copy can be made, the caller still gets the original.
    if (!copy) return csys;
    if (SO_parms* parms = SO_parms::Of(csys)) parms->Attach(TAG_ask<QDS::RM_entity>(copy));
    // The original is only queued for deletion. A failure here is logged and does not affect the
    // copy returned.
    JAM_log_failure(OrvaneOpen::Update.AddToDeleteList.journalled(csys));
    return copy;
}

tag_t UI_XFORM_construct(UI_XFORM_options_s* options, int* response) {
    UI_XFORM_options_s defaults;
    if (!options) UI_XFORM_init_options(options = &defaults);
    // Both values are read before the run, because hand_back() overwrites the caller's options
    // after an OK.
    const bool keeps_object = options->keep_smart_csys;
    const tag_t edited = options->csys;

    // The deleter is UI_XFORM_free(), so held objects and temporary displays are also cleaned up
    // when an exception passes through.
    std::unique_ptr<Frame, decltype(&UI_XFORM_free)> frame(UI_XFORM__open_frame(1), UI_XFORM_free);
    int answer;
    try {
        answer = run_dialog(frame.get(), *options);
    } catch (...) { ERROR_rethrow_severe(source); }
    if (response) *response = answer;
    // The response and the result are reported for every answer, the other options only after OK.
    options->result = frame->options.result;
    if (answer == MT_OK) hand_back(*frame, options);

    // The tag has to be saved before reset() frees the frame. The reset comes before the copy, so
    // the objects held for the run are released by then.
    const tag_t made = frame->csys;
    frame.reset();
    // The object itself is returned if the caller wants it smart or if it is the one being edited;
    // any other new system is exchanged for a fixed copy.
    return !made || keeps_object || made == edited ? made : replace_by_copy(made);
}

tag_t UI_XFORM_get_reference_csys(tag_t csys) {
    const tag_t xform = CSYSTEM_ask_xform(csys);
    // Looks through the transform for the system it was taken from: first the object it was made
    // from, otherwise the occurrence it refers to. If neither is a coordinate system, the argument
    // comes back.
    const auto from_object = SO_ask_parms<XFORM_from_object_parms>(xform);
    const tag_t original = from_object ? from_object->object : XFORM_ask_occ_in_assembly(xform);
    return RM_ask_entity_type(original) == RM_csys ? original : csys;
}
