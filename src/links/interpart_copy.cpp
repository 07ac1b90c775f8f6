// "Interpart Copy": into components, to a part, to a new part, to the work part.
#include "corebase/l10n.h"
#include "corebase/raise_if.h"
#include "corebase/scope.h"
#include "corebase/sm.h"
#include "groupwork/part_lists.h"
#include "modelaid/prod_int.h"
#include "modelstore/duc.h"
#include "modelstore/part_file.h"
#include "modelstore/update.h"
#include "occtree/occ.h"
#include "qdutilsint/links/ui_dc.h"
#include "qdutilsint/links/ui_extract_engine.h"
#include "qdutilsint/links/ui_plexa_utils.h"
#include "qdutilsint/menus/menu_select_part.h"
#include "scriptrec/file_new.h"
#include "src/links/copy_state.h"
#include "widgetry/dialogs/mt_response.h"
#include "widgetry/dialogs/question.h"
#include "widgetry/gestures/git.h"
#include "widgetry/selection/sel_class.h"
#include "widgetry/session/exception_mode.h"

using namespace QDS;

static const char source[] = "ui_plexa";

// ---- Picks for the work part ----
static void ui_plexa_copy_selection_done(DLG_cb_data_s* dialog, LinkCopyState* state, QDUI_DIALOG_PICK_CB_s* pick) {
    // The shared callback runs first, and the test below then reads the lists as it leaves them.
    ui_plexa_copy_selection_callback(dialog, state, pick);
    const QDUI_selection_s* selection = pick->selection;
    // A pick that brings nothing, or leaves the selection empty, keeps the dialog open. Otherwise
    // the loop ends with MT_OK, which makes run() apply at once, without a press of the button.
    if (!selection->picked.empty() && !selection->selected.empty()) mtEndEventLoop(dialog, MT_OK);
}

// Takes the snap by value, because the point is created through a pointer to it and the gesture of
// the caller is const.
static bool link_snapped_point(INFER_PT_data_s snap) {
    UNDO_change change("Extract Point", UNDO_hidden);
    const tag_t point = ui_plexa_create_point_from_snap(&snap);
    if (!point) return false;
    const tag_t xform = UI_EXTRACT__create_link_transform(snap.objects[0], SO_after_modeling, nullptr, true, true);
    UI_EXTRACT__extract_point_at(point, xform, true);
    // A failed update raises here, before keep(), so a point whose link could not be updated is
    // not retained.
    ERROR_raise_if(UPDATE_do_update());
    change.keep();
    return true;
}

static void ui_plexa_copy_gesture_callback(DLG_cb_data_s* dialog, LinkCopyState* state, QDUI_DIALOG_PICK_CB_s* pick) {
    const SEL_gesture_s& gesture = pick->selection->gesture;
    // A snapped position is linked on the spot. The loop then ends with MT_BACK rather than MT_OK,
    // so that run() does not go on to extract the selection as well.
    if (gesture.code != SEL_SNAPPED_POSITION) return ui_plexa_copy_selection_done(dialog, state, pick);
    if (link_snapped_point(gesture.snap)) mtEndEventLoop(dialog, MT_BACK);
}

// ---- The dialog ----
namespace {

// One dialog for the three ways of copying. run() shows it again and again: a change of step, a
// class selection or an OK with something missing leads to the next showing, while a successful
// apply() or a cancel ends it. The state belongs to the caller and must outlive the object, whose
// destructor still reads it.
class CopyDialog {
public:
    // The constructor indexes its table of filter procedures by these values, so the order here
    // and there must agree.
    enum Mode { into_components, to_part, to_work_part };
    CopyDialog(LinkCopyState* state, Mode mode, int flags, bool body_option);
    // The level is remembered however the dialog ends, a cancel included.
    ~CopyDialog() { remembered_level = m_state.level; }
    CopyDialog(const CopyDialog&) = delete;
    int run();

private:
    // These come out of the event loop mixed with the MT_ codes and meet them in one switch in
    // run(), so their values must not coincide with those handled there.
    enum Response { redisplay, class_selection };
    // Shared by all objects of the class, so the next dialog starts with the level of the last.
    static inline TargetLevel remembered_level = TargetLevel::any;

    // The step decides which of the two selections is shown, highlighted and given to class
    // selection.
    bool wants_geometry() const { return m_state.step == CopyStep::geometry; }
    QDUI_selection_s* present_selection() const { return wants_geometry() ? &m_state.geometry : &m_state.components; }
    const char* cue() const;
    MT_items items();
    void set_vis(DLG_cb_data_s* dialog);
    int show();
    int select_by_class();  // a SEL_class_response_e
    bool apply();           // false while something is missing
    void extract(const std::vector<tag_t>& parts, const std::vector<tag_t>& occurrences) const;

    LinkCopyState& m_state;
    const Mode m_mode;
    const bool m_body_option;
};

CopyDialog::CopyDialog(LinkCopyState* state, Mode mode, int flags, bool body_option)
    : m_state(*state), m_mode(mode), m_body_option(body_option) {
    constexpr UI_PLEXA_copy_filter_t* filters[] = {ui_plexa_copy_geometry_filter, ui_plexa_copy_to_component_filter,
                                                   ui_plexa_other_part_filter};
    QDUI_selection_s& geometry = state->geometry;
    // Replaces whatever level the state was created with.
    state->level = remembered_level;
    geometry.filter_procedure = {filters[mode], state};
    // The other two modes need no more than a filter procedure. What follows makes picks for the
    // work part act at once.
    if (mode != to_work_part) return;
    geometry.callback = {ui_plexa_copy_gesture_callback, state};
    // The choice and the wanted kinds must both be set before reset_selection, which reads them.
    // Under "any" the wanted filter is taken over whole, so the flag for curves admits edges too.
    state->filters.of(state->kind) = UI_PLEXA_filter_any;
    state->wanted = ui_plexa_filter_of_flags(flags);
    reset_selection(nullptr, state, nullptr);
    // Without the flag for points snapping is not set up here, and picks are handled as plain
    // selections.
    if (!(flags & UI_PLEXA_copy_points)) return;
    GIT_set_snap_toolbar(&geometry, true);
    GIT_add_gesture_bits(&geometry, GIT_GCB_SNAP);
    // The object snapped to is put to the same filter for other parts as a picked one.
    geometry.snap_client.filter = {ui_plexa_other_part_filter, state};
}

const char* CopyDialog::cue() const {
    if (wants_geometry()) return m_mode == to_work_part ? "Select geometry to link to" : "Select geometry to copy";
    return m_mode == to_part ? "Select part to copy to" : "Select components to copy into";
}

MT_items CopyDialog::items() {
    // A new step ends the event loop with redisplay instead of altering the open dialog. The items
    // are then built afresh, with the other selection in them.
    MT_item_s step_list{MT_TOOL_PALETTE, nat110("Selection Steps"), &m_state.step,
                        MT_rows{nat110("Geometry"), nat110("##19Components")},
                        MT_on(MT_CHANGED, [](DLG_cb_data_s* dialog, auto*) { mtEndEventLoop(dialog, redisplay); })};
    step_list.row_bitmaps = {"ui_plexa_copy.ubm", "ui_plexa_copy.ubm"};
    const auto on_special = [this](auto*, QDUI_value_cb_s* event) {
        if (m_mode == to_work_part) UI_DC_handle_special(event->integer);
    };
    // The flag follows the focus: set when the dialog gains it, cleared by a focus event with
    // another reason.
    const auto on_focus = [](auto*, QDUI_value_cb_s* event) {
        PROD_INT_session().emphasis = event->reason == MT_FOCUS_GAINED;
    };
    const MT_enabled_if picks_geometry([this] { return wants_geometry(); });
    // The level concerns the choice of components alone, so it is enabled on that step and in that
    // mode only.
    const MT_enabled_if picks_targets([this] { return m_mode == into_components && !wants_geometry(); });
    MT_item_s filter = ui_plexa_filter_menu(&m_state);
    filter.enabled_if = picks_geometry;
    return {step_list,
            {MT_SELECTION, "", present_selection()},
            {MT_LABEL, nat110("Geometry Selection"), picks_geometry},
            filter,
            {MT_LABEL, nat110("Target Structure Level"), picks_targets},
            {MT_RADIO_BOX, "", &m_state.level, MT_rows{nat110("Any"), nat110("Same"), nat110("##46Next")},
             MT_attribute(MT_IN_SAME_ROW), picks_targets},
            MT_make_response_button(nat110("Class Selection"), class_selection),
            {MT_START_CB, [this](DLG_cb_data_s* dialog, auto*) { set_vis(dialog); }},
            {MT_PANIC_CB, on_special},
            {MT_FOCUS_CB, on_focus},
            {MT_TOGGLE, nat110("At Timestamp"), &m_state.at_timestamp},
            {MT_NAV_BUTTONS, "", MT_attribute(MT_SENSITIVE, true, false, m_mode == to_part, true)}};
}

void CopyDialog::set_vis(DLG_cb_data_s* dialog) {
    // Only copying into components has a second step. In the other modes its button is
    // insensitive, so the user stays with the geometry.
    mtChangeSensWithinItem(dialog, MT_find_item(dialog, &m_state.step), static_cast<int>(CopyStep::components),
                           m_mode == into_components);
    // Set before the two calls below, which are handed nothing but the state.
    m_state.dialog = dialog;
    ui_plexa_update_ok(&m_state);
    ui_plexa_take_preselected(&m_state);
}

int CopyDialog::show() {
    // Geometry is sought in the work part, its targets in any part, so the scope has to change
    // with the step. The other modes keep the scope pushed by ui_plexa_interpart_copy_dialog.
    if (m_mode == into_components) SEL_set_default_scope(wants_geometry() ? SEL_SCOPE_WORK_PART : SEL_SCOPE_ANY_PART);
    // The list is fixed before the dialog runs. The step can change meanwhile, and asking again
    // afterwards would unhighlight the other list and leave this one lit.
    const SEL_list_s* shown = &present_selection()->selected;
    SEL_highlight_list(shown);
    const AtEnd unlit([=] { SEL_unhighlight_list(shown); });
    return ui_plexa_show_dialog(&m_state, cue(), "Interpart Copy", items());
}

int CopyDialog::select_by_class() {
    const int response = ui_plexa_select_class(cue(), present_selection());
    // Rebuilds the geometry filter from the current choice and the wanted kinds once class
    // selection is over.
    if (wants_geometry()) reset_selection(nullptr, &m_state, nullptr);
    return response;
}

// The two vectors run in parallel, but only the length of the first is passed on, so they must be
// equally long. Both are empty when copying to a part, as that is the work part by then. The body
// option is ignored when the work part itself is the target.
void CopyDialog::extract(const std::vector<tag_t>& parts, const std::vector<tag_t>& occurrences) const {
    UI_EXTRACT__extract_selected_objects(parts.data(), occurrences.data(), static_cast<int>(parts.size()),
                                         &m_state.geometry, &m_state.strings, m_mode == to_part, m_state.at_timestamp,
                                         m_mode == to_work_part, m_body_option && m_mode != to_work_part);
}

// False means that geometry or components are still missing, and nothing has been extracted.
bool CopyDialog::apply() {
    if (m_state.geometry.selected.empty()) return false;
    if (m_mode == to_work_part) {
        extract({CONTEXT_ask_work_part()}, {CONTEXT_ask_work_occ()});
    } else if (m_mode == to_part) {
        // Declared before the work part is switched, so that the switch falls within its lifetime
        // and extract() runs inside it.
        const CONTEXT_quiet_scope context;
        CONTEXT_set_work_part_quiet(m_state.target_part);
        extract({}, {});
    } else {
        const std::vector<tag_t> components = SEL_ask_tags_in_list(&m_state.components.selected);
        if (components.empty()) return false;
        std::vector<tag_t> parts;
        // Keeps order and duplicates, as extract() needs. Two components A1 and A2 of one part P
        // give the parts {P, P} beside the occurrences {A1, A2}.
        std::ranges::transform(components, back_inserter(parts), OCC_ask_part_of_part_occ_tol);
        extract(parts, components);
    }
    return true;
}

int CopyDialog::run() {
    // A break leaves only the switch, so the dialog is shown again.
    for (;;) switch (const int response = show()) {
            case MT_OK:
                if (apply()) return MT_OK;
                // OK then works as "next". With geometry picked but no component yet, the first OK
                // moves on to the components, and a second one, after a pick there, applies.
                if (m_mode == into_components)
                    m_state.step = wants_geometry() ? CopyStep::components : CopyStep::geometry;
                break;
            case class_selection:
                if (const int chosen = select_by_class(); chosen != SEL_class_ok)
                    return chosen == SEL_class_back ? MT_BACK : MT_CANCEL;  // back: a point was snapped to, and linked
                break;
            case redisplay:
                break;
            case MT_BACK:
            case MT_CANCEL:
            case UI_PLEXA_copy_undone:
                return response;
            default:
                ERROR_internal(source, __LINE__, "unexpected response %d", response);
        }
}

}  // namespace

int ui_plexa_interpart_copy_dialog(tag_t context_part, tag_t context_occurrence, bool to_part, bool to_work_part,
                                   int flags, int mark, bool body_option, tag_t target_part) try {
    // When both flags are set, to_work_part wins in the choice of mode below. When neither is, the
    // copy goes into components.
    const bool has_one_target = to_part || to_work_part;
    const SEL_pushed_scope scope(has_one_target ? SEL_SCOPE_ANY_PART : SEL_SCOPE_WORK_PART);
    // Optional so that the mode can be entered conditionally and still last to the end of the
    // function.
    std::optional<MT_exception_mode> exception_mode;
    if (!to_work_part) exception_mode.emplace();
    const InterfaceEmphasis emphasis;
    LinkCopyState state(has_one_target ? LinkDialog::copy_to_part : LinkDialog::copy_into_components, context_part,
                        context_occurrence, mark);
    state.target_part = target_part;
    const CopyDialog::Mode mode = to_work_part ? CopyDialog::to_work_part
                                  : to_part    ? CopyDialog::to_part
                                               : CopyDialog::into_components;
    // The temporary dialog is destroyed at the end of this statement, before the state that its
    // destructor reads.
    return CopyDialog(&state, mode, flags, body_option).run();
} catch (...) { ERROR_rethrow_severe(source); }

// ---- The commands ----
int UI_PLEXA_copy_geometry(tag_t context_part, tag_t context_occurrence) {
    const DUC_no_delay no_delay;
    UNDO_change change("Plexa Copy Geometry");
    // Taken before the work occurrence changes, and restored whatever the answer was.
    const CONTEXT_s before = CONTEXT_ask_user_root_part_context();
    CONTEXT_set_work_occ(context_occurrence);
    const int response = ui_plexa_interpart_copy_dialog(context_part, context_occurrence, false, false, 0,
                                                        change.mark(), true, NULL_TAG);
    CONTEXT_restore(before);
    // Any answer other than OK leaves the change without keep().
    if (response == MT_OK) change.keep();
    return response;
}

int UI_PLEXA_copy_geometry_to_work_part(int flags) {
    const DUC_no_delay no_delay;
    UNDO_change change("Plexa Copy Geometry To Work Part");
    const int response = ui_plexa_interpart_copy_dialog(CONTEXT_ask_work_part(), CONTEXT_ask_work_occ(), false, true,
                                                        flags, change.mark(), false, NULL_TAG);
    // Kept whatever the response, because a snapped point has been linked already when the dialog
    // returns MT_BACK. Keeping on MT_OK alone would lose it.
    change.keep();
    return response;
}

// Each command passes a flag of its own, so "always" for one does not silence the other. Plain OK
// returns true but asks again next time, "OK Always" sets the flag as well, and Cancel returns
// false.
static bool accepts_position_independence(const char* notice, bool* always) {
    constexpr int ok_always = 1;
    if (*always) return true;
    const int response = mtMessageDialog(nat110("Create a Position Independent Linked Feature"), {nat110(notice)},
                                         QDUI_information_box, {{""}, {nat110("OK &Always"), ok_always}, {""}});
    *always = response == ok_always;
    return response != MT_CANCEL;
}

static std::string describe(const CONTEXT_s& context) {
    const auto name = [](tag_t object) { return object ? OM_ask_user_name(object) : "none"; };
    return "displayed " + name(context.root_part) + ", work " + name(context.work_part) + " in " +
           name(context.work_occ);
}

static void check_and_restore(const CONTEXT_s& before) {
    // Both contexts are written to the log before the old one is restored, since the changed one
    // can't be asked for afterwards.
    const CONTEXT_s now = CONTEXT_ask_user_root_part_context();
    if (now == before) return;
    ERROR_lprintf("\nOld: \n  %s\n", describe(before).c_str());
    ERROR_lprintf("Current: \n  %s\n", describe(now).c_str());
    ERROR_assertion_failed(source, __LINE__, "Plexa copy geometry has changed the user root part context unexpectedly");
    CONTEXT_restore(before);
}

// The current work part is passed as the context and the given part as the target.
static int copy_to(tag_t part, int mark) {
    return ui_plexa_interpart_copy_dialog(CONTEXT_ask_work_part(), CONTEXT_ask_work_occ(), true, false, 0, mark, true,
                                          part);
}

// Serves twice: as the callback of the menu, hence the unused parameters, and as a direct test of
// the part finally chosen.
static bool ui_plexa_destination_part_filter(bool, tag_t part, void*) {
    return TAG_ask<PART_part>(part) && part != CONTEXT_ask_work_part() && ASSY_object_type(part) != ASSY_design_subset;
}

static tag_t ui_plexa_choose_destination_part() {  // none when the user gives up
    const SEL_pushed_scope scope(SEL_SCOPE_ANY_PART);
    // The question is repeated after a wrong choice and after a part that could not be loaded.
    // Only an answer other than OK ends it without a part.
    for (std::string cue = nat110("Choose part for destination");;) {
        char* chosen = nullptr;
        const MENU_return_code_t code = MENU_select_part_filename(cue.data(), ui_plexa_destination_part_filter, nullptr,
                                                                  true, false, false, false, &chosen, nullptr);
        // The name is resolved before it is freed, and freed before the return code is looked at,
        // so giving up doesn't leak it.
        const tag_t part = chosen ? PART_ask_part_of_filename(chosen) : NULL_TAG;
        SM_free(chosen);
        if (code != MENU_OK) return NULL_TAG;
        if (!ui_plexa_destination_part_filter(false, part, nullptr))  // a typed name passes no filter
            mtErrorDialog(nat110("Interpart Copy"), {nat110("Choose an open part other than the work part.")});
        else if (UI_PLEXA_ensure_part_loaded(part))
            return part;
    }
}

int UI_PLEXA_copy_geometry_to_part() {
    static bool always = false;
    if (!accepts_position_independence("This operation will create linked features in the destination part\n"
                                       "whose positioning will be independent of the position of the geometry\n"
                                       "in the source part.",
                                       &always))
        return 0;
    UNDO_change change("Plexa Copy Geometry To Part");
    const CONTEXT_s before = CONTEXT_ask_user_root_part_context();
    // Starts as MT_BACK to enter the loop. Going back in the copy dialog leads to the choice of
    // the part again, and choosing none becomes MT_CANCEL, which ends it. All rounds share one
    // undo mark.
    int response = MT_BACK;
    while (response == MT_BACK) {
        const tag_t part = ui_plexa_choose_destination_part();
        response = part ? copy_to(part, change.mark()) : MT_CANCEL;
    }
    check_and_restore(before);
    if (response == MT_OK) change.keep();
    return 0;
}

static tag_t ui_plexa_create_new_part() {
    char name[UI_PLEXA_part_name_size] = "";
    // The new part is offered the units of the work part: millimetres if that is metric, otherwise
    // inches.
    int units = PART_ask_units(CONTEXT_ask_work_part()) == PART_metric ? JA_millimetres : JA_inches;
    int response = 0, error = 0;
    if (UI_PLEXA_CreatePart(nat110("Enter name for new part file"), name, true, &units, &response, &error))
        return NULL_TAG;
    return PART_ask_part_of_filename(name);
}

int UI_PLEXA_copy_geometry_to_new_part() {
    static bool always = false;
    if (!accepts_position_independence("This operation will create linked features in the new part\n"
                                       "whose positioning will be independent of the position of the geometry\n"
                                       "in the source part.",
                                       &always))
        return 0;
    UNDO_change change("Plexa Copy Geometry To New Part");  // undoing it closes the part again
    const tag_t part = ui_plexa_create_new_part();
    if (!part) return 0;
    // Taken only after the part has been created, so a context changed by the creation does not
    // count as unexpected.
    const CONTEXT_s before = CONTEXT_ask_user_root_part_context();
    const int response = copy_to(part, change.mark());
    check_and_restore(before);
    // There is no way back to the name here: MT_BACK ends the command like a cancel.
    if (response == MT_OK) change.keep();
    return 0;
}
