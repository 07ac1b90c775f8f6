// The link browser shows one view after the other, each a dialog of its own, and hands the focus on.
#include <algorithm>

#include "corebase/clock.h"
#include "corebase/error.h"
#include "corebase/l10n.h"
#include "corebase/scope.h"
#include "modelaid/prod_int.h"
#include "modelstore/stub.h"
#include "modelstore/update.h"
#include "qdutilsint/help/help.h"
#include "src/links/browser.h"
#include "widgetry/dialogs/notice.h"

using namespace QDS;

// Runs the browser as a loop of dialogs, one view at a time, until a view answers that the browser
// is closed. Every turn builds a fresh LinkBrowser from the focus, shows the dialog, repeats it
// after each edit, and passes the focus and the number of the next view back to the loop. The
// table `views` ties each view to its dialog, its responses and its start and leave functions:
// start fills the lists from the focus, and leave turns the selection into the focus for the next
// view. ViewMarks encloses the whole turn, so edits made between two showings belong to the same
// view.
static const char source[] = "ui_plexa";
static const char title[] = "Interpart Link Browser";
// -1 cannot be an index into `views`, so run_view can answer either the next view or the end with
// one number.
constexpr int view_switched = 1, browser_closed = -1;

// ---- Filling a view when its dialog comes up ----
static void start_objects(LinkBrowser* state) {
    // A filled to_edit means that the dialog is back from an edit. The relation is dropped so that
    // the build looks it up afresh.
    if (!state->to_edit.empty()) state->focus.relation.reset();
    ui_plexa_build_object_view(state, false);
}

static void start_features(LinkBrowser* state) {
    ERROR_lprintf("\nILB (part_link_browser_post_constructor_cb) - Start\n");
    CLOCK_timer timer;
    timer.start();
    ui_plexa_collect_candidate_parts(state);
    ui_plexa_select_parts(state, [](const InfoPart&) { return true; });
    ERROR_lprintf("ILB (part_link_browser_post_constructor_cb) = %f\n", timer.ask_seconds());
}

// A relation decides before the object does. If neither leads to a part, the part in the focus
// stays as it was.
static void focus_on_part_of_object(LinkBrowserFocus& focus) {
    if (focus.relation)
        focus.part = focus.relation->part;
    else if (const tag_t part = PART_ask_part_of_object(focus.object))
        focus.part = InfoPart::Of(part);
}

static void start_parts(LinkBrowser* state) {
    // The work part is a fallback: the next line replaces it when the focus has a relation or an
    // object that lies in a part.
    if (state->focus.part.spec.empty()) state->focus.part = InfoPart::Of(CONTEXT_ask_work_part());
    focus_on_part_of_object(state->focus);
    ui_plexa_build_part_view(state);
}

// ---- What the next view begins with ----
static void leave_objects(LinkBrowser* state) {
    LinkBrowserFocus& focus = state->focus;
    // One selected node becomes the focus, by its feature if it has one. With none or several
    // selected, the old object stays and just its part is brought up to date.
    if (const std::vector<LovGraphNode*> nodes = state->selected_nodes(); nodes.size() == 1)
        focus = {nodes[0]->feature() ? nodes[0]->feature() : nodes[0]->object, nodes[0]->relation,
                 nodes[0]->info().part};
    else
        focus_on_part_of_object(focus);
    if (TAG_ask<PART_stub>(focus.object)) focus.object = NULL_TAG;  // it belongs to the part that follows
}

// One selected link becomes the whole focus. If no link is selected and the one selected part is
// the focus part, the focus stays complete, object and relation included. Otherwise object and
// relation are dropped and the part remains: two links with one part selected leave that part,
// with two parts selected the old one.
static void leave_features(LinkBrowser* state) {
    LinkBrowserFocus& focus = state->focus;
    const std::vector<InfoRelation> links = state->selected_links();
    const std::vector<InfoPart> parts = state->selected_parts();
    if (links.size() == 1)
        focus = {links[0].object, links[0], links[0].part};
    else if (!links.empty() || parts.size() != 1 || parts[0].spec != focus.part.spec)
        focus = {.part = parts.size() == 1 ? parts[0] : focus.part};
}

static void leave_parts(LinkBrowser* state) {
    const std::vector<InfoPart> parts = state->selected_parts();
    // Without a selection, or with the same part again, the relation survives the visit to this
    // view.
    if (parts.empty() || parts[0].spec == state->focus.part.spec) return;
    state->focus.relation.reset();
    state->focus.part = parts[0];
}

// ---- The views ----
namespace {
struct View {
    LinkDialog kind;
    int dialog_number;
    const char *mark_name, *cue;
    int edit, undone;  // responses
    void (*start)(LinkBrowser*), (*leave)(LinkBrowser*);
};
// The order matters: view numbers such as UI_PLEXA_features_view and state->view are indices into
// this table.
const View views[] = {{LinkDialog::objects_view, 5415, "Linked Object View", "Select geometry to browse",
                       ObjectsItem::edit, ObjectsItem::count, start_objects, leave_objects},
                      {LinkDialog::features_view, 5419, "Linked Feature View", "Select parts to browse",
                       FeaturesItem::edit, FeaturesItem::count, start_features, leave_features},
                      {LinkDialog::parts_view, 5422, "Linked Part View", "Select part to browse", 0, PartsItem::count,
                       start_parts, leave_parts}};

// Searches by kind and not by state->view, which may already name the view to come. Every kind in
// use needs an entry, as the result is dereferenced unchecked.
const View& view_of(const LinkBrowser* state) { return *std::ranges::find(views, state->kind, &View::kind); }

// While a view runs. Unless it ends in order, nothing that it did stays.
class ViewMarks {
public:
    explicit ViewMarks(LinkBrowser* state) : m_state(state), m_change(nat110(view_of(state).mark_name)) {
        // Undoing a visible mark calls `undone` with this state, so the callback has to be gone
        // before the state is. run_view declares the marks after the state, which destroys them
        // first.
        UNDO_QD_register_misc_cb(UNDO_after_undo, UNDO_any_mark, UNDO_visible, undone, state, &m_callback);
    }
    ~ViewMarks() {
        UNDO_QD_unregister_misc_cb(m_callback);
        ui_plexa_unhighlight_all(m_state);  // of an edit that has failed
    }
    ViewMarks(const ViewMarks&) = delete;

    void end() {
        // The marks of change_links were hidden; made visible, each is a step that the user can
        // undo.
        for (const int mark : m_state->change_marks) UNDO_QD_set_mark_visibility(mark, nullptr, UNDO_visible);
        UNDO_QD_delete_mark(m_state->tracking_mark);
        UNDO_QD_delete_mark(m_change.mark());
    }

private:
    static int undone(int, void* data) {
        auto* state = static_cast<LinkBrowser*>(data);
        // While an edit runs between two dialogs there is no event loop to end, and `dialog` is
        // null. The response is neither the edit nor the switch, so run_view closes the browser.
        if (state->dialog) mtEndEventLoop(state->dialog, view_of(state).undone);
        return 0;
    }

    LinkBrowser* const m_state;
    UNDO_change m_change;
    int m_callback = 0;
};
}  // namespace

void ui_plexa_switch_view(LinkBrowser* state) {
    // By now state->view names the wanted view while state->kind is still the one on screen.
    // Choosing the current view again does nothing.
    if (state->shows(views[state->view].kind)) return;
    view_of(state).leave(state);
    mtEndEventLoop(state->dialog, view_switched);
}

static void prepare_selection(LinkBrowser* state) {
    constexpr int options = 0x1000000 | SEL_OVERRIDE_VIEW_GLOBAL;
    const auto filter =
        state->shows(LinkDialog::features_view) ? ui_plexa_base_selection_filter : ui_plexa_object_selection_filter;
    SEL_set_defaults(&state->geometry, GIT_GCB_SINGLE_SELECTION, options, {filter, state},
                     [state](auto*, auto*) { ui_plexa_focus_on_pick(state); });
    state->geometry.scope = SEL_SCOPE_ANY_PART;
    reset_selection(nullptr, state, nullptr);
}

static void start(DLG_cb_data_s* dialog, LinkBrowser* state, QDUI_value_cb_s*) {
    state->dialog = dialog;
    // The lists must exist before the view's start function fills them.
    ui_plexa_create_lists(state);
    view_of(state).start(state);
    // Comes after start, because start_objects still reads to_edit. The exchange empties it, so
    // the next dialog does not take itself for a return from an edit.
    if (!state->to_edit.empty()) ui_plexa_select_links(state, std::exchange(state->to_edit, {}));
}

// The lists go with the dialog.
static void ui_plexa_close_out_view(DLG_cb_data_s*, LinkBrowser* state, QDUI_value_cb_s*) {
    ui_plexa_unhighlight_all(state);
    SEL_free_list(&state->geometry.selected);
    // Kept outside the state, which lasts for one view only.
    ui_plexa_remembered_filters().of(state->kind) = state->filters.of(state->kind);
    state->dialog = nullptr;
    state->part_list = state->link_list = nullptr;
}

static int show(LinkBrowser* state) {
    const View& view = view_of(state);
    // Repeated for every showing, since closing the dialog frees the selected geometry.
    prepare_selection(state);
    MT_items items = ui_plexa_browser_items(state);
    items.insert(items.end(), {{MT_START_CB, start, state},
                               {MT_DESTROY_CB, ui_plexa_close_out_view, state},
                               {MT_SELECTION, "", &state->geometry}});
    return mtDialogExtended(nat110(view.cue), nat110(title), items, {view.dialog_number});
}

// Answers the next one.
static int run_view(int number, LinkBrowserFocus& focus) try {
    const View& view = views[number];
    LinkBrowser state;
    state.kind = view.kind;
    state.view = number;
    state.focus = focus;
    ViewMarks marks(&state);
    if (number == UI_PLEXA_features_view) PROD_INT_session().emphasis = ui_plexa_browser_settings().emphasis;
    int response = show(&state);
    // Edits run with the dialog closed and the state alive, so focus, marks and to_edit carry over
    // to the next showing.
    for (; response == view.edit; response = show(&state)) ui_plexa_edit_links(&state);
    marks.end();
    focus = state.focus;
    // A relation overrules the object and part beside it, so the three agree when the next view
    // starts.
    if (focus.relation) focus = {focus.relation->object, focus.relation, focus.relation->part};
    return response == view_switched ? state.view : browser_closed;
} catch (...) { ERROR_rethrow_severe(source); }

int ui_plexa_launch_browser(int view, LinkBrowserFocus focus) {
    ui_plexa_browser_settings().fetched = false;
    // Turns the emphasis off however the loop is left, by an exception too.
    const AtEnd closed(PROD_INT_do_display_emphasis_off);
    do {
        // Checks the caller's number as well as each one that a view hands back; the closing value
        // has already ended the loop.
        if (view < 0 || view >= std::ssize(views)) ERROR_internal(source, __LINE__, "invalid navigator type %d", view);
        view = run_view(view, focus);
    } while (view != browser_closed);
    if (const int error = UPDATE_do_update()) MT_notice(MT_error_notice, nat110(title), {ERROR_decode(error)});
    return 0;
}

int UI_PLEXA_create_part_browser_dialog() {
    ui_plexa_browser_settings().only_loaded = true;
    ui_plexa_browser_settings().managed_relations = false;
    HELP_push_primary_context("ASY_plexa_part_browser");
    // Takes the help context pushed above off again when the browser returns or throws.
    const AtEnd closed(HELP_pop_context);
    return ui_plexa_launch_browser(UI_PLEXA_features_view, {});
}
