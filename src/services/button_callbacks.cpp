/*
 * Holds the functions behind menu buttons, which mostly ignore their arguments and pass control to
 * a dialog, command or listing. What they add is the surroundings of that call: a selection scope,
 * a special state or a listing device, held by a local object and released when the callback
 * returns. The table at the end pairs the functions with their names as strings.
 */
#include "qdutilsint/services/button_callbacks.h"

#include "corebase/l10n.h"
#include "corebase/met_ui.h"
#include "qdutilsint/expressions/exp_dlog_ui.h"
#include "qdutilsint/expressions/exp_mgr.h"
#include "qdutilsint/help/help.h"
#include "qdutilsint/information/object_listing.h"
#include "qdutilsint/information/point_info.h"
#include "qdutilsint/palettes/palette_dialogs.h"
#include "rasterdrive/cgp_info.h"
#include "toolshelf/listwin.h"
#include "widgetry/dialogs/message.h"
#include "widgetry/menus/mb_callbacks.h"
#include "widgetry/menus/uifw.h"
#include "widgetry/selection/sel.h"
#include "widgetry/session/evt.h"
#include "widgetry/session/qdui.h"
#include "widgetry/session/ui_app.h"
#include "widgetry/windows/frame.h"
#include "widgetry/windows/gadget.h"

// ---- Creating ----
void bcbCreate_DLExpression(int, void*, MB_callback_info_t*) {
    // Needs a name: an unnamed object would be destroyed at the end of its own statement, before
    // the dialog function runs.
    const SEL_pushed_scope scope(SEL_SCOPE_WORK_PART);
    EXP_cre_dl_exp();
}

void bcbCreate_DLParamTables(int, void*, MB_callback_info_t*) {
    const SEL_pushed_scope scope(SEL_SCOPE_WORK_PART);
    EXP_MGR_create_paramTables_dialog();
}

void bcbCreate_cmm_native(int, void*, MB_callback_info_t*) {
    // The table is asked for at each press, and a null answer leads to the message instead of a
    // call through it.
    if (const MET_UI_pvtbl_s* dialogs = MET_UI_ask_pvtbl())
        dialogs->create_native();
    else
        mtErrorDialog(nat110("Error"), {nat110("The library for measuring machines is not installed.")});
}

// ---- Files ----
static void run_in_dialog_area(const char* help_context, void* data) {
    HELP_push_primary_context(help_context);
    // The data points to a variable that holds a function pointer, not to the function itself, so
    // that variable must still exist when the button is pressed. With null data only the help
    // context is pushed.
    if (data) QDUI_enter_global_da2(UI_APP_event_loop, *static_cast<void (**)()>(data), nullptr, nullptr);
}
void bcb_File_Export(int, void* data, MB_callback_info_t*) { run_in_dialog_area("gwy_export", data); }
void bcb_File_Import(int, void* data, MB_callback_info_t*) { run_in_dialog_area("gwy_import", data); }

// ---- Information ----
void bcb_Info_Object(int, void*, MB_callback_info_t*) {
    const QDUI_special special;
    // Locals are destroyed in reverse order, so this scope ends before the special state does.
    const SEL_pushed_scope scope(SEL_SCOPE_ANY_PART);
    bui_Object_ListInfo_select();
}

void bcb_Info_Other_Graphics_Drvr(int, void*, MB_callback_info_t*) {
    // Must outlive the call below, which sends its lines to listUIaddLine one after another.
    const BASE_LISTWIN_device device;
    CGP_output_graphics_info(CGP_brief_info, listUIaddLine);
}

void bcb_Info_Other_Modeling(int button, void* data, MB_callback_info_t* info) {
    // Passes all three arguments on, so here the button and its data do matter.
    MODL_ui_info_modelling(button, data, info);
}

// ---- Preferences ----
void bcb_Prefs_Gadgets(int, void*, MB_callback_info_t*) {
    const QDUI_special special;
    // The argument is true only when no second dialog area is open and the session is not in a
    // task environment.
    MT_create_gadget_customize_dialog(!QDUI_is_da2_open() && !UI_APP_is_task_environment());
}

void bcb_Prefs_Measurement(int, void*, MB_callback_info_t*) {
    const QDUI_special special;
    // The command is named by a string, so a misspelling would pass the compiler and show only
    // when the button is pressed.
    UIFW_create_command("QDS::DlogUI::UICompMeasurePrefs");
}

void bcb_Prefs_Palettes(int, void*, MB_callback_info_t*) {
    const QDUI_special special;
    PAL_customize_dialog();
}

void bcb_Prefs_UserIF(int, void*, MB_callback_info_t*) {
    const QDUI_special special;
    UIFW_create_command("QDS::UITools::UIPreferences");
}

// The names are separate strings, so renaming a function does not change the name it is listed
// under, and a new callback needs its own entry.
static const MB_exported_callback exported[] = {
    {"bcbCreate_DLExpression", bcbCreate_DLExpression},
    {"bcbCreate_DLParamTables", bcbCreate_DLParamTables},
    {"bcbCreate_cmm_native", bcbCreate_cmm_native},
    {"bcb_File_Export", bcb_File_Export},
    {"bcb_File_Import", bcb_File_Import},
    {"bcb_Info_Object", bcb_Info_Object},
    {"bcb_Info_Other_Graphics_Drvr", bcb_Info_Other_Graphics_Drvr},
    {"bcb_Info_Other_Modeling", bcb_Info_Other_Modeling},
    {"bcb_Prefs_Gadgets", bcb_Prefs_Gadgets},
    {"bcb_Prefs_Measurement", bcb_Prefs_Measurement},
    {"bcb_Prefs_Palettes", bcb_Prefs_Palettes},
    {"bcb_Prefs_UserIF", bcb_Prefs_UserIF},
};
