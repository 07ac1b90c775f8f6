// "Options..." in the boxes of Open and Save As.
#include <algorithm>

#include "corebase/cfi.h"
#include "corebase/error.h"
#include "corebase/l10n.h"
#include "corebase/scope.h"
#include "groupwork/load_options.h"
#include "modelstore/part_foreign.h"
#include "part_files.h"
#include "qdutilsint/part_files/bui_part_foreign.h"
#include "qdutilsint/part_files/ui_part_foreign.h"
#include "scriptrec/part.h"
#include "widgetry/dialogs/mt_filebox.h"
#include "widgetry/menus/uifw.h"

namespace {

// One row of the tables below: the file types that share a command and the setter of its flag,
// null where none is needed.
struct Options {
    std::vector<int> types;
    const char* command;
    void (*set_open)(bool) = nullptr;  // the flag by which the command knows that a file box has started it
};

// These wrappers give the three setters the exact signature that set_open points to.
void set_acis(bool open) { UI_PART_foreign_set_acis_dialog_open(open); }
void set_dxf(bool open) { UI_PART_foreign_set_dxf_dialog_open(open); }
void set_iges(bool open) { UI_PART_foreign_set_iges_dialog_open(open); }

const std::vector<int> step_types{CFI_step_203, CFI_step_214, CFI_step_242, CFI_step_242_xml, CFI_step_242_packed};

// Built anew on each call, so the STEP command follows what PART_is_step_interop says at that
// moment.
std::vector<Options> import_options() {
    return {{step_types, PART_is_step_interop() ? "QDS::DexUI::StepOptions" : "QDS::DexUI::Step203Import",
             UI_PART_foreign_set_step_dialog_open},
            {{CFI_iges, CFI_iges_long}, "QDS::DexUI::IgesImport", set_iges},
            {{CFI_dxf, CFI_dwg}, "QDS::DexUI::DxfdwgOption"},
            {{CFI_catia_v4_model, CFI_catia_v4_export},
             "QDS::DexUI::Catiav4Import",
             PART_foreign_set_catiav4_file_dialog_flag},
            {{CFI_catia_v5_part, CFI_catia_v5_product},
             "QDS::DexUI::Catiav5Import",
             UI_PART_foreign_set_catiav5_dialog_open},
            {{CFI_obj}, "QDS::DexUI::WavefrontObjImport", UI_PART_foreign_set_wavefront_obj_dialog_open},
            {{CFI_acis_text, CFI_acis_binary}, "QDS::DexUI::AcisImport", set_acis},
            {{CFI_tessivo_model, CFI_tessivo_assembly}, "QDS::DexUI::TessivoImport"}};
}

// CFI_iges_long and the Tessivo types have no row here, so start answers them with the notice that
// no options are available.
std::vector<Options> export_options() {
    return {{step_types, "QDS::DexUI::StepExport", UI_PART_foreign_set_step_dialog_open},
            {{CFI_iges}, "QDS::DexUI::IgesExport", set_iges},
            {{CFI_dxf, CFI_dwg}, "QDS::DexUI::DxfdwgExport", set_dxf},
            {{CFI_catia_v4_model}, "QDS::DexUI::Catiav4Export", PART_foreign_set_catiav4_file_dialog_flag},
            {{CFI_catia_v5_part, CFI_catia_v5_product},
             "QDS::DexUI::Catiav5Export",
             UI_PART_foreign_set_catiav5_dialog_open},
            {{CFI_obj}, "QDS::DexUI::WavefrontObjExport", UI_PART_foreign_set_wavefront_obj_dialog_open},
            {{CFI_acis_text, CFI_acis_binary}, "QDS::DexUI::AcisExport", set_acis}};
}

// Returns a copy, since callers pass temporary tables that a pointer into them would not outlive.
std::optional<Options> find(const std::vector<Options>& table, int type) {
    for (const Options& options : table)
        if (std::ranges::count(options.types, type)) return options;
    return std::nullopt;
}

void start(const std::vector<Options>& table, int type) {
    const std::optional<Options> options = find(table, type);
    if (!options || !UIFW_has_command(options->command))
        return MT_notice(MT_information_notice, nat110("Information"),
                         {nat110("The options are not available for the selected filter type")});
    // An empty function stands in for a missing setter, so the calls below need no test. The plus
    // turns the lambda into a plain pointer, as set_open is.
    const auto set_open = options->set_open ? options->set_open : +[](bool) {};
    set_open(true);
    // Clears the flag on every way out, also when the command raises an error.
    const QDS::AtEnd closed([&] { set_open(false); });
    const auto run = [&] { UIFW_create_command(options->command); };
    if (bui_Part__IsStepFileType(type))
        ERROR_contain(run);
    else
        run();
}

bool is_part_type(int type) {
    return type == CFI_part || type == CFI_fem_part || type == CFI_simulation_part || type == CFI_assembly_fem_part;
}

bool is_in_options_table(int type) { return type == CFI_part || type == CFI_bookmark || find(import_options(), type); }

// The procedure's dialog starts from what the box shows, and the box goes on with what was accepted there.
void run_load_options(DLG_cb_data_s* box, bui_Part_open_dialog_s& dialog) {
    // Copied before the toggle is applied, because the procedure's dialog reads the live options
    // and they must go back if it is not accepted.
    const PART_load_options_s before = ASSY_ask_load_options();
    const bool toggled = dialog.structure_only != dialog.initial_structure_only;
    if (toggled) ASSY_ask_load_options().components = !dialog.structure_only;
    if (dialog.load_option != dialog.initial_load_option)
        JAM_log_failure(JA_LOAD_OPTIONS_set_load_option(dialog.load_option));
    // Current and initial values are both read afresh, so keep_options will not set again what the
    // dialog has already set, and the box is redrawn to match.
    if (dialog.options_proc() == MENU_OK) {
        dialog.structure_only = dialog.initial_structure_only = !ASSY_ask_load_options().components;
        dialog.load_option = dialog.initial_load_option = bui_Part__AskLoadOption();
        MT_show_values(box);
    } else {
        if (toggled) ASSY_ask_load_options() = before;
        dialog.initial_load_option = bui_Part__AskLoadOption();  // so that OK sets what the box shows by then
    }
}

}  // namespace

// ---- Open ----
int bui_Part__AskLoadOption() {
    // Where minimal loading is not possible, the partly lightweight option is given in its place,
    // so the box starts from a usable choice.
    const int option = JA_LOAD_OPTIONS_ask_load_option();
    return option == ASSY_load_minimally && !ASSY_loading().can_load_minimally ? ASSY_load_partly_lightweight : option;
}

void bui_Part__OpenFilterChanged(DLG_cb_data_s* box, bui_Part_open_dialog_s* dialog) {
    const auto [type, types] = MT_fsb_get_current_data(box);
    dialog->file_type = type;
    // A type of 0 stands for a filter without a single type. The first of its types that has
    // options then represents it: for a type without options followed by CFI_dxf, file_type
    // becomes CFI_dxf.
    if (const auto first = std::ranges::find_if(types, is_in_options_table); !type && first != types.end()) {
        dialog->file_type = *first;
        if (*first == CFI_dxf || *first == CFI_dwg) PART_set_dxfdwg_filename_for_preview("");
    }
    // Tests the filter's own type and not the one picked above; a lightweight part counts here
    // just when the setting says so.
    const bool loads_as_part =
        is_part_type(type) || (type == CFI_lightweight_part && PART_foreign_settings().consistent_jt_parts);
    dialog->has_options = loads_as_part || is_in_options_table(dialog->file_type);
}

// Parts, lightweight parts and filters that include bookmarks go to the options procedure, and do
// nothing without one. The remaining types start their import command.
int bui_Part__OpenOptions(DLG_cb_data_s* box, bui_Part_open_dialog_s* dialog) {
    const bool is_native = is_part_type(dialog->file_type) || dialog->file_type == CFI_lightweight_part ||
                           std::ranges::count(MT_fsb_get_current_data(box).file_types, CFI_bookmark);
    if (!is_native)
        start(import_options(), dialog->file_type);
    else if (dialog->options_proc)
        run_load_options(box, *dialog);
    return 1;
}

// ---- Save As ----
static bool is_step_242(int type) { return type >= CFI_step_242 && type <= CFI_step_242_packed; }

void bui_Part__SaveAsFilterChanged(DLG_cb_data_s* box, int* file_type) {
    *file_type = MT_fsb_get_current_data(box).file_type;
    // Takes effect as soon as the filter is chosen, and protocol_to_write reads this setting at
    // export. Filters for 203 and 214 leave it as it is.
    if (is_step_242(*file_type)) PART_foreign_settings().step_translator_type = UI_PART_step_242;
}

// CFI_step_214 is in the export table through step_types, so it has to be ruled out here by name.
bool bui_Part__HasSaveAsOptions(int file_type) {
    return file_type != CFI_step_214 && find(export_options(), file_type);
}

int bui_Part__SaveAsOptions(DLG_cb_data_s*, int file_type) {
    // The protocol is set before the command starts, so that its dialog can open with the one that
    // fits the file type.
    if (bui_Part__IsStepFileType(file_type))
        UI_PART_foreign_set_translator_type(is_step_242(file_type)      ? UI_PART_step_242
                                            : file_type == CFI_step_214 ? UI_PART_step_214
                                                                        : UI_PART_step_203);
    start(export_options(), file_type);
    return 1;
}
