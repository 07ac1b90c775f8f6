// Writes the differences between two sheets to a file, and shows such files.
#include "application/command.h"
#include "corebase/error.h"
#include "corebase/sm.h"
#include "modelstore/context.h"
#include "qdutilsint/drafting/ui_cmp_dwg.h"
#include "qdutilsint/drafting/ui_dwg.h"
#include "sheetwork/dwg.h"
#include "sheetwork/qdhpgl.h"
#include "userwords/user.h"
#include "widgetry/dialogs/mt_filebox.h"

static tag_t choose_sheet(const char* cue) {
    int response, count = 0;
    tag_t* sheets = nullptr;
    UI_DWG_create_dwg_dialog(cue, "Compare Drawings", UI_DWG_single_selection, CONTEXT_ask_root_part(), true, &response,
                             &count, &sheets);
    const tag_t sheet = count ? sheets[0] : NULL_TAG;
    SM_free(sheets);
    return sheet;
}

static void compare_drawings() {
    const tag_t first = choose_sheet("Choose the first sheet");
    const tag_t second = first ? choose_sheet("Choose the second sheet") : NULL_TAG;
    std::string file;
    if (!second || MT_create_filebox("Name the file for the differences", "Differences File", "*", "", &file,
                                     MT_for_writing) != MT_OK)
        return;
    if (const int error = QDHPGL_compare_drawings(first, second, file)) {
        mtErrorDialog("Compare Drawings", {file + " was not written: " + ERROR_decode(error) + "."});
        return;
    }
    UI_print("The differences are written; <File Open> shows them.");
    UI_CMP_DWG_button_cb(0, nullptr, nullptr);
}

static std::string needs_two_sheets() {
    if (DWG_ask_drawings(CONTEXT_ask_root_part()).size() >= 2) return "";
    return "It needs a part with two drawing sheets; \"menu Sample Drawings\" makes one.";
}

static const Command compare{{.name = "Compare Drawings",
                              .menu = "Tools",
                              .help = "Writes the differences between two sheets to a file, and opens the viewer.",
                              .obstacle = needs_two_sheets,
                              .run = compare_drawings}};
static const Command viewer{{.name = "Compare Drawing Viewer",
                             .menu = "Tools",
                             .help = "Shows a file of differences between two sheets.",
                             .run = [] { UI_CMP_DWG_button_cb(0, nullptr, nullptr); }}};
