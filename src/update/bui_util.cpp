#include "qdutilsint/update/bui_util.h"

#include <span>

#include "corebase/error.h"
#include "corebase/l10n.h"
#include "corebase/rdebug.h"
#include "qdutilsint/drafting/drf_pick.h"
#include "scriptrec/view.h"
#include "viewkit/dss_update.h"
#include "viewkit/view.h"
#include "widgetry/session/interlocks.h"

static const char source[] = "bui_util_qdutilsint";

static const RDEBUG_token fit_traces{"DSS_FIT", "Views", 1};
static void trace_fit(const char* step) {
    if (fit_traces.is_on()) ERROR_lprintf("BUI_DoFitOnShowOrHide: %s\n", step);
}

void BUI_DoFitOnShowOrHide() {
    if (!DISPLAY_IsDoFitAfterHideOrShow()) return trace_fit("no fit is wanted");
    const tag_t view = DSS_VIEW_ask_work_view();
    if (!view) return ERROR_assertion_failed(source, __LINE__, "workView is NULL_TAG\n");
    if (smUI_is_in(smUI_on_drawing)) return trace_fit("a drawing is not fitted");
    trace_fit("fitting the work view");
    if (const int error = OrvaneOpen::View.Fit.journalled(view))
        ERROR_assertion_failed(source, __LINE__, "Fit after Show failed: errorCode: %d [%s]\n", error,
                               ERROR_decode(error).c_str());
}

void bui_Util_MakeOkSensitive(DLG_cb_data_s* dialog, void*, void*) {
    mtChangeNavButtonSensitivity(dialog, MT_OK_BUTTON, true);
}

static bui_Session_issue_warning_t issue_warning = nullptr;
void bui_Session_register_issue_warning_func(bui_Session_issue_warning_t function) { issue_warning = function; }
bui_Session_issue_warning_t bui_Session_ask_issue_warning_func() { return issue_warning; }

// ---- The list of views ----
void bui_View_LoadList(void* list, void (*loader)(void*, const char*, int), bui_View_row_s* rows) {
    for (; rows->view; ++rows) loader(list, rows->name, std::exchange(rows->selected, 0));
}

void bui_View_SelectedInList(bui_View_row_s* rows, int count, const char* const*, const int* indices) {
    for (bui_View_row_s* row = rows; row->view; ++row) row->selected = 0;
    for (const int index : std::span(indices, count)) rows[index].selected = 1;
}

static int find_member_view(const bui_View_list_s& list, const QDS::Math::Point3& pointer) {
    constexpr int on_screen = 2;
    std::vector<tag_t> views;
    for (const bui_View_row_s& row : std::span(list.rows, list.count)) views.push_back(row.view);
    double position[] = {pointer.x, pointer.y, pointer.z}, on_sheet[3] = {};
    int sheet = 0;
    tag_t view = NULL_TAG;
    if (drf_Pick_PosInDrawing(position, &sheet, on_sheet) &&
        drf_Pick_ViewFromPos(on_screen, on_sheet, true, views.data(), list.count, &view))
        return DSS_VIEW_ask_active_vseq_of_tag(view);
    mtErrorDialog(
        nat110("View Information"),
        {nat110("You may only select active drawing member views from the screen."),
         nat110("To display information about drawing reference views,\nchoose the views from the list box in "
                "the dialog.")});
    return 0;
}

static int find_picked_view(const bui_View_list_s& list, const QDUI_selection_s& selection) {
    if (SEL_is_select_gesture(selection.gesture.code)) {
        const auto view = std::ranges::find(selection.selected, int{RM_view}, &SEL_selected_object_s::type);
        return view == selection.selected.end() ? 0 : DSS_VIEW_ask_active_vseq_of_tag(view->tag);
    }
    if (smUI_is_in(smUI_in_model)) return DSS_VIEW_ask_work_vseq();
    if (smUI_is_in(smUI_on_drawing)) return find_member_view(list, selection.gesture.position);
    return selection.gesture.vseq;
}

int bui_View_SelectViewInList(DLG_cb_data_s* dialog, bui_View_list_s* list, QDUI_DIALOG_PICK_CB_s* pick) {
    constexpr int no_row = -1;
    std::set<int>& shown_selected = dialog->item(list->item).selected_rows;
    if (list->single) {
        shown_selected.clear();
        mtSetItemValue(dialog, list->item, &no_row);
    }
    const int vseq = find_picked_view(*list, *pick->selection);
    if (vseq < 1) return 0;
    const bool replaces = pick->selection->mask & (GIT_GCB_SINGLE_POSITION | GIT_GCB_SINGLE_SELECTION);
    for (int i = 0; i < list->count; ++i) {
        bui_View_row_s& row = list->rows[i];
        if (row.view == DISPLAY_ask_tag_of_active_vseq(vseq)) {
            row.vseq = vseq;
            row.selected = 1;
            shown_selected.insert(i);
            mtSetItemValue(dialog, list->item, &i);
        } else if (replaces) {
            row.selected = 0;
        }
    }
    bui_Util_MakeOkSensitive(dialog);
    return list->single;
}
