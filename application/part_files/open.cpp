// File > Open, and the files that the command line names.
#include "application/command.h"
#include "application/options.h"
#include "application/part_files/load_options.h"
#include "application/start.h"
#include "corebase/error.h"
#include "groupaid/ui_assy.h"
#include "handoff/interop.h"
#include "modelstore/part_file.h"
#include "modelstore/part_turns.h"
#include "qdutilsint/part_files/bui_part_open.h"
#include "undoledger/undo.h"
#include "userwords/user.h"
#include "widgetry/dialogs/mt_filebox.h"
#include "widgetry/dialogs/question.h"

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

// Opening reads a part anew that others have saved, unless that would lose something here.
static bool is_in_conflict(tag_t open) { return open && PART_ask_modified(open) && PART_is_overtaken(open); }

static void ask_to_read_anew(tag_t part, const std::string& file) {
    const std::vector<std::string> lines{
        PART_name_for_display(part) + " has changed on disk since you opened it, and here too.",
        "Do you want to open it as it is on disk? \"undo\" brings back what you have here."};
    if (mtWarningDialog("Open", lines, MT_yes_or_no()) != MT_OK) return;
    UNDO_change change("Open");
    PART_give_up_changes(part);
    if (UI_ASSY_open_display_part(file, {.undo_step = false})) change.keep();
}

static void open_part() {
    if (!UI_PAL_check_safe_to_open_part()) return;
    FSPEC file;
    if (bui_Part__fileUI(&file, bui_Part_exit_open) > 0) return;
    if (file.empty() && ask_file(&file) != MT_OK) return;
    if (const tag_t open = PART_ask_part_of_filename(PART_resolve_file_spec(file)); is_in_conflict(open))
        ask_to_read_anew(open, file);
    else
        UI_ASSY_open_display_part(file);
}

static const Command command{
    {.name = "Open", .menu = "File", .help = "Opens a part, a STEP file or an IGES file.", .run = open_part}};

// ---- The command line ----
static std::vector<std::string> named_files;

static const Option option{{.name = "",
                            .value = "FILE",
                            .help = "Opens a part, a STEP file, an IGES file or a palette.",
                            .take = [](const std::string& file) { named_files.push_back(file); }}};

static void open_named_files() {
    for (const std::string& file : named_files) {
        bool taken = false;
        const int error = ERROR_catch("open", [&] {
            taken = INTEROP_process_filename(file);
            return 0;
        });
        if (error) UI_print(file + " was not opened: " + ERROR_decode(error));
        if (!taken && !error) UI_ASSY_open_display_part(file, {.undo_step = false});
    }
}
static const SessionStep step{{.name = "named files", .phase = Phase::parts, .start = open_named_files}};
