/*
 * Asks for part file names and, on request, opens the files. Each question goes first to a REPLACE
 * dialog, which may settle or cancel it; otherwise a file box comes up. Names from the file box
 * are validated and completed with suffix and directory before they are handed on, and when none
 * passes the question is put again. The loading function at the end is built on the same chooser
 * and feeds each chosen file to the opening code.
 */
#include "qdutilsint/menus/menu_part_file.h"

#include <algorithm>
#include <cstring>

#include "corebase/cfi.h"
#include "corebase/error.h"
#include "corebase/l10n.h"
#include "corebase/scope.h"
#include "corebase/sm.h"
#include "modelstore/part_file.h"
#include "modelstore/part_foreign.h"
#include "qdutilsint/menus/menu_gt.h"
#include "qdutilsint/part_files/ui_part_foreign.h"
#include "src/menus/chooser.h"
#include "src/menus/part_file.h"
#include "src/menus/part_list.h"
#include "toolshelf/replace.h"
#include "widgetry/dialogs/mt_filebox.h"
#include "widgetry/menus/uifw.h"

using QDS::Menus::to_return_code;

// ---- Names ----
void MENU__set_file_name(char** argument, const std::string& name) {
    // The old buffer must be null or come from the SM allocator. An empty name leaves the caller
    // with a null pointer, not with an empty string.
    SM_free(std::exchange(*argument, nullptr));
    if (name.empty()) return;
    *argument = SM_alloc_array<char>(std::max(MENU_file_name_size, name.size() + 1));
    // The buffer holds at least MENU_file_name_size bytes even for a short name, and name plus
    // terminator when that is longer.
    std::strcpy(*argument, name.c_str());
}

// A foreign file keeps its name, any other is merged with the suffix of file_type. A name that
// differs from its own leaf already has a folder and is returned at that; a bare one goes into the
// default directory, and an error is raised if there is none.
std::string MENU__complete_part_filename(int file_type, const std::string& name) {
    const std::string suffixed = PART_is_foreign_file_type(name) ? name : CFI_merge_filespec("", name, file_type);
    if (PART_get_leaf(name) != name) return suffixed;
    const std::string directory = CFI_get_default_directory();
    if (directory.empty()) ERROR_raise(CFI_not_found, "menu_select_part", __LINE__, "Can not get default directory");
    return PART_add_leaf(directory, suffixed);
}

// On a refused name *name stays as it was. The validation also supplies the type from which the
// suffix is taken.
static bool check_and_complete(std::string* name) {
    int type = 0;
    if (!MENU__validate_part_name(*name, nullptr, true, &type)) return false;
    *name = MENU__complete_part_filename(type, *name);
    return true;
}

static std::string make_prompt(const std::string& title) {
    return std::string(nat110(title.c_str())) + " - " + nat110("Specify part filename");
}

// ---- A name, perhaps with units ----
static int run_box_with_units(int file_type, const std::string& prompt, std::string* name, int* units) {
    // The codes differ by direction: coming in, 0 means millimetres and anything else inches;
    // going out, 1 means millimetres and 2 inches.
    enum Row { inches, millimetres } row = *units == 0 ? millimetres : inches;
    const int response = BUI_create_filebox(file_type, prompt, "Part Name", name,
                                            {{MT_OPTION_MENU, "Units", &row, MT_rows{"Inches", "Millimeters"}}});
    *units = row == millimetres ? 1 : 2;
    return response;
}

static MENU_return_code_t ask_for_name(const char* title, std::string* name, int* units, int file_type) {
    constexpr std::size_t longest_prompt = 396;
    const std::string whole = make_prompt(title), prompt(STR_cut(whole, whole.size(), longest_prompt));
    // Taken before a REPLACE dialog gets the pointer to units. A negative value means that units
    // are not asked for, so the file box then has no unit row.
    const int given_units = *units;
    while (true) {
        const REPLACE_return_code_t managed = *units < 0
                                                  ? REPLACE_open_as_dialog(title, "Part file name", name)
                                                  : REPLACE_create_comp_dialog(title, "Part file name", name, units);
        // These two returns hand back the name as the REPLACE dialog left it, whereas leaving the
        // file box clears it.
        if (managed == REPLACE_cancelled) return MENU_CANCEL;
        if (managed == REPLACE_done) return MENU_OK;
        const int response = given_units < 0 ? BUI_create_filebox(file_type, prompt, "Part Name", name)
                                             : run_box_with_units(file_type, prompt, name, units);
        if (response != MT_OK) {
            name->clear();
            return to_return_code(response);
        }
        if (check_and_complete(name)) return MENU_OK_WITH_NAME;
        if (*units == 1) *units = 0;  // coming in, 1 would turn the user's millimetres into inches
    }
}

// What *file_name holds on entry is the first proposal. It is freed and replaced whatever the
// outcome, and is null after a cancelled file box.
MENU_return_code_t MENU_get_part_filename(char* title, char** file_name, int* units, int file_type, bool) {
    std::string name = *file_name ? *file_name : "";
    const MENU_return_code_t code = ask_for_name(title, &name, units, file_type);
    MENU__set_file_name(file_name, name);
    return code;
}

// ---- Files to open ----
static bool is_v5_type(int type) { return type == CFI_catia_v5_part || type == CFI_catia_v5_product; }

static void show_options(DLG_cb_data_s* box, QDUI_value_cb_s*) {
    const int type = MT_fsb_get_current_data(box).file_type;
    const bool is_v5 = is_v5_type(type);
    const char* command = is_v5 ? "QDS::DexUI::Catiav5Import" : "QDS::DexUI::Catiav4Import";
    if ((!is_v5 && type != CFI_catia_v4_model) || !UIFW_has_command(command))  // it comes with the translator
        return void(mtMessage(nat110("Information"), {"The options are not available for the selected filter type."}));
    const auto set_flag = is_v5 ? UI_PART_foreign_set_catiav5_dialog_open : PART_foreign_set_catiav4_file_dialog_flag;
    set_flag(true);
    // Clears the same flag when the function is left, so that it is set just while the command
    // below is created.
    const QDS::AtEnd closed([=] { set_flag(false); });
    UIFW_create_command(command);
}

static void follow_filter(DLG_cb_data_s* box, QDUI_value_cb_s*) {
    // Counts the extra items of the box in MENU__choose_part_file, where the button comes first;
    // an item put before it there would shift this number.
    constexpr int options_item = 0;
    const int type = MT_fsb_get_current_data(box).file_type;
    MT_set_fsb_item_sensitivity(box, options_item, type == CFI_catia_v4_model || is_v5_type(type));
}

// With names given, the valid picks are appended there and invalid ones dropped; it has to come in
// empty, as the loop ends once it holds something. Without names the single pick goes to *name.
MENU_return_code_t MENU__choose_part_file(const std::string& title, std::string* name, int file_type,
                                          std::vector<std::string>* names) {
    while (true) {
        const REPLACE_return_code_t managed = REPLACE_select_part_file_dialog(title, "Part file name", name, names);
        if (managed == REPLACE_cancelled) return MENU_CANCEL;
        if (managed == REPLACE_done) return MENU_OK;
        std::vector<std::string> chosen;
        const BUI_file_dialog_attr_s box{
            .kind = file_type,
            .cue = make_prompt(title),
            .title = "Part Name",
            .name = name,
            .names = names ? &chosen : nullptr,
            .items = {{MT_BUTTON, "Options...", MT_on(MT_ACTIVATED, show_options)}, {MT_FSB_FILTER_CB, follow_filter}}};
        // A negative file_type rules out the file box, so the question ends as cancelled if no
        // REPLACE dialog took it.
        if (const int response = file_type < 0 ? MT_CANCEL : BUI_create_file_dialog(box); response != MT_OK) {
            name->clear();
            return to_return_code(response);
        }
        for (std::string& one : chosen)
            if (check_and_complete(&one)) names->push_back(one);
        if (names ? !names->empty() : check_and_complete(name)) return MENU_OK_WITH_NAME;
    }
}

// Repeats until names has grown, so the chooser returns when none of the chosen files could be
// opened. With 2 names on entry, 3 files chosen and 1 that fails to open, it ends with 4.
// MENU_OK_WITH_NAME is reported as MENU_OK.
MENU_return_code_t MENU_get_part_filename_and_load(char* title, bool open, bool several, int file_type,
                                                   std::vector<QDS::UString>& names) {
    std::string name;
    for (const std::size_t before = names.size(); names.size() == before;) {
        std::vector<std::string> chosen;
        const MENU_return_code_t code = MENU__choose_part_file(title, &name, file_type, several ? &chosen : nullptr);
        if (code != MENU_OK && code != MENU_OK_WITH_NAME) return code;
        if (!several) chosen = {name};
        // opened starts as the chosen name, which is kept if nothing is to be opened; otherwise
        // the file name of the opened part takes its place.
        for (const std::string& file : chosen)
            if (std::string opened = file; !open || MENU__open_part_file(file, &opened)) names.emplace_back(opened);
    }
    return MENU_OK;
}
