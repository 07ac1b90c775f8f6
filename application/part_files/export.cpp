#include "application/command.h"
#include "corebase/error.h"
#include "modelstore/part_file.h"
#include "qdutilsint/modeling/mod_file.h"
#include "qdutilsint/part_files/ui_part_export.h"
#include "userwords/user.h"
#include "widgetry/mt_filebox.h"
#include "widgetry/notice.h"
#include "widgetry/pscm.h"

static bool ask_new_file(std::string* file) {
    while (BUI_create_filebox(BUI_new_part_box, "Name the part to export to", "Export Part", file) == MT_OK) {
        if (!PART_is_foreign_file_type(*file) && !PART_file_exists_already(*file) && !PART_ask_part_of_filename(*file))
            return true;
        MT_notice(MT_error_notice, "Export Part", {"Objects are exported to a new part file.", "Enter another name."});
    }
    return false;
}

static void export_part() {
    if (mod_file_test("Export Part")) return;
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

static const Command command{{.name = "Export Part",
                              .menu = "File",
                              .help = "Writes the selected objects to a new part file.",
                              .obstacle = needs_work_part,
                              .run = export_part}};
