#include "application/drafting/sample_drawings.h"

#include "application/command.h"
#include "application/sample_part.h"
#include "sheetwork/dwg.h"
#include "undoledger/undo.h"
#include "userwords/user.h"

void add_sample_drawings(tag_t bracket) {
    constexpr double width = 297, height = 210;
    constexpr QDS::Math::Matrix3 top{}, right{{0, 1, 0}, {0, 0, 1}, {1, 0, 0}};
    if (const tag_t sheet = DWG_create_drawing(bracket, "Sheet 1", width, height)) {
        const tag_t plan = DWG_add_member_view(sheet, "Plan", top, 1, {90, 140, 0});
        DWG_project_view(plan, "Elevation", {90, 70, 0});
    }
    if (const tag_t sheet = DWG_create_drawing(bracket, "Sheet 2", width, height)) {
        DWG_add_member_view(sheet, "Plan 2", top, 1, {90, 140, 0});
        DWG_add_member_view(sheet, "Side", right, 1, {200, 140, 0});
    }
    if (const tag_t sheet = DWG_create_drawing(bracket, "Detail", width, height)) {
        DWG_set_scale(sheet, 2, 1);
        DWG_add_member_view(sheet, "Large Plan", top, 2, {width / 2, height / 2, 0});
    }
}

static void open_sample_drawings() {
    UNDO_change change("Sample Drawings");
    const tag_t bracket = find_sample("bracket", create_sample_part), before = CONTEXT_ask_root_part();
    CONTEXT_set_root_part(bracket);
    add_sample_drawings(bracket);
    change.keep();
    if (bracket != before) UI_print("The bracket is displayed.");
    UI_print("\"view Sheet 1\" shows the first sheet.");
}

static const Command command{{.name = "Sample Drawings",
                              .menu = "File",
                              .help = "Displays the bracket, and puts it on three drawing sheets.",
                              .run = open_sample_drawings}};
