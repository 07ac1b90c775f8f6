#include "application/command.h"
#include "corebase/error.h"
#include "modelstore/part_creation.h"
#include "qdutilsint/modeling/mod_file.h"
#include "qdutilsint/part_files/ui_part_export.h"
#include "toolshelf/replace.h"
#include "userwords/user.h"
#include "widgetry/dialogs/mt_filebox.h"
#include "widgetry/dialogs/notice.h"
#include "widgetry/selection/pscm.h"

constexpr char title[] = "Export Part";

static int ask_name(std::string* file) {
    const REPLACE_return_code_t answer = REPLACE_saveas_part_file_dialog(title, file);
    if (answer == REPLACE_go_on) return BUI_create_filebox(BUI_new_part_box, "Name the part to export to", title, file);
    return answer == REPLACE_done ? MT_OK : MT_CANCEL;
}

static bool ask_new_file(std::string* file) {
    while (ask_name(file) == MT_OK) {
        if (!ERROR_catch("export", [&] { return PART_validate_part_for_creation(*file); })) return true;
        MT_notice(MT_error_notice, title, {"Objects are exported to a new part file.", "Enter another name."});
    }
    return false;
}

static void export_part() {
    if (mod_file_test(title)) return;
    QDUI_selection_s chosen;
    UI_PART_export__initialise(true, true, &chosen, nullptr);
    const bool picks_first = SEL_ask_persistent_context()->selected.empty();  // else what is picked already goes
    if (picks_first && UI_PART_export__select_objects_by_class_selection(nullptr, &chosen, true) != MT_OK) return;
    const std::vector<tag_t> objects = SEL_ask_tags_in_list(&chosen.selected);
    if (picks_first && objects.empty()) return;
    if (std::string file; ask_new_file(&file))
        UI_PART_export_to_file(false, false, false, file.c_str(), static_cast<int>(objects.size()), objects.data(),
                               nullptr, true);
}

static const Command command{{.name = title,
                              .menu = "File",
                              .help = "Writes the selected objects to a new part file.",
                              .obstacle = needs_work_part,
                              .run = export_part}};
