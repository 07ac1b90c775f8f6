// Tells which member view lies at a place of the sheet.
#include "application/command.h"
#include "qdutilsint/drafting/drf_pick.h"
#include "sheetwork/dwg.h"
#include "userwords/user.h"

static void tell_of_view(DLG_cb_data_s*, QDUI_DIALOG_PICK_CB_s* pick) {
    const QDS::Math::Point3& pointer = pick->selection->gesture.position;
    double position[] = {pointer.x, pointer.y}, on_sheet[2];
    int work_view, number;
    tag_t view;
    if (!drf_Pick_PosInDrawing(position, &work_view, on_sheet)) return UI_print("That is beside the sheet.");
    if (drf_Pick_PosToDrawingView(DRF_only_inside, on_sheet, false, DRF_no_list, &number, &view))
        UI_print("That is in " + OM_ask_user_name(view) + ".");
    else if (drf_Pick_PosToDrawingView(0, on_sheet, false, DRF_no_list, &number, &view))
        UI_print("The nearest view is " + OM_ask_user_name(view) + ".");
    else
        UI_print("The sheet has no view.");
}

static void find_view() {
    QDUI_selection_s places{.mask = GIT_GCB_SINGLE_POSITION, .callback = tell_of_view};
    mtDialogExtended("Click places on the sheet", "Find View", {{MT_SELECTION, "", &places}});
}

static std::string needs_sheet() { return DWG_ask_current_drawing() ? "" : "Show a sheet first: \"view SHEET\"."; }

static const Command command{{.name = "Find View",
                              .menu = "Tools",
                              .help = "Tells which view lies at a place of the sheet.",
                              .obstacle = needs_sheet,
                              .run = find_view}};
