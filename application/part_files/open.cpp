// File > Open, and the files that the command line names.
#include "application/command.h"
#include "application/options.h"
#include "application/part_files/load_options.h"
#include "application/start.h"
#include "corebase/cfi.h"
#include "corebase/error.h"
#include "qdutilsint/part_files/bui_part_foreign.h"
#include "qdutilsint/part_files/bui_part_open.h"
#include "scriptrec/part.h"
#include "undoledger/undo.h"
#include "userwords/user.h"
#include "widgetry/mt_filebox.h"

static bool open_file(const std::string& file) {
    const int type = CFI_get_file_type(file);
    KQ_PART_load_status_s status;
    tag_t part = NULL_TAG;
    const int error = ERROR_catch("open", [&] {
        bui_Part__ForeignPrep(file.c_str(), type, false, true);
        const int outcome = ERROR_catch(
            "open", [&] { return OrvaneOpen::PartCollection.OpenDisplay.journalled(file, &part, &status); });
        bui_Part__ForeignPost(file.c_str(), type, true);
        return outcome;
    });
    bui_Part_OpenError(file.c_str(), status.failed ? 0 : error, &status);  // a failed status holds the error too
    if (part) UI_print(PART_name_for_display(part) + " is displayed.");
    return part;
}

// ---- The command ----
static int ask_file(FSPEC* file) {
    char title[] = "Open", name[UI_PART_name_size] = "";
    bool replaced = false;
    int name_error = 0;
    const int response =
        UI_PART_display_open_dialog_with_options(&replaced, title, name, BUI_open_box, &name_error, edit_load_options);
    *file = name;
    return response;
}

static void open_part() {
    FSPEC file;
    if (bui_Part__fileUI(&file, bui_Part_exit_open) > 0) return;
    if (file.empty() && ask_file(&file) != MT_OK) return;
    UNDO_change change("Open");
    if (open_file(file)) change.keep();
}

static const Command command{
    {.name = "Open", .menu = "File", .help = "Opens a part, a STEP file or an IGES file.", .run = open_part}};

// ---- The command line ----
static std::vector<std::string> named_files;

static const Option option{{.name = "",
                            .value = "FILE",
                            .help = "Opens a part, a STEP file or an IGES file.",
                            .take = [](const std::string& file) { named_files.push_back(file); }}};

static void open_named_files() {
    for (const std::string& file : named_files) open_file(file);
}
static const SessionStep step{{.name = "named files", .phase = Phase::parts, .start = open_named_files}};
