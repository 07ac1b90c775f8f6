/*
 * Lets the user choose a part to open, and runs the user exits that can supply or replace a file
 * name. The version with an options procedure shows the box in a loop: the choice is made in the
 * replacement dialog or the file box, changed load options are kept, a password is asked for an
 * encrypted file, and the box returns if the file may not be opened. One dialog record carries the
 * options from the current settings through the boxes and back. A user exit is watched while it
 * runs, because it may open or create a part itself.
 */
#include <algorithm>

#include "corebase/cfi.h"
#include "corebase/env.h"
#include "corebase/error.h"
#include "corebase/host.h"
#include "corebase/localize.h"
#include "corebase/scope.h"
#include "groupwork/load_options.h"
#include "modelstore/part_foreign.h"
#include "part_files.h"
#include "qdutilsint/part_files/ui_part_foreign.h"
#include "scriptrec/part.h"
#include "toolshelf/replace.h"
#include "toolshelf/rtenv.h"
#include "toolshelf/site.h"
#include "vaultlink/qdmgr.h"
#include "widgetry/dialogs/mt_filebox.h"
#include "widgetry/dialogs/part_encrypt.h"
#include "widgetry/menus/dyn_pop.h"
#include "widgetry/menus/uifw.h"
#include "widgetry/windows/frame.h"

using namespace QDS;
using OptionsProc = MENU_return_code_t (*)();

constexpr char source[] = "bui_part_open";
constexpr System::L10N::Localizer localize{source, "File->Open Unmanaged Part"};

// ---- The dialog ----
// Its data is a pointer to the procedure.
static DYN_POP_manager_list_s* bui_Part__OpenToolsPopup(DLG_cb_data_s*, int request, void* data) {
    if (request != MT_fsb_tools_menu) return nullptr;
    DYN_POP_manager_list_s* menu = DYN_POP_init_list();
    // The callback takes a copy of the procedure while the menu is built, so it does not depend on
    // the variable that data points to.
    DYN_POP_add_item(menu,
                     {.label = "Options...", .callback = [run = *static_cast<OptionsProc*>(data)](int) { run(); }});
    return menu;
}

// Current and initial values start equal; keep_options compares them later. Structure only means
// that components are off and no load filter is set.
static bui_Part_open_dialog_s read_options(OptionsProc options_proc) {
    const bool structure_only = !ASSY_ask_load_options().components && ASSY_loading().filter == ASSY_no_load_filter;
    const int option = bui_Part__AskLoadOption();
    return {CFI_part, structure_only, structure_only, option, option, options_proc};
}

// Passes on just what the user changed, so an untouched option makes no journalled call. Failures
// are logged and do not stop the open.
static void keep_options(const bui_Part_open_dialog_s& dialog) {
    if (dialog.structure_only != dialog.initial_structure_only)
        JAM_log_failure(OrvaneOpen::LoadOptions.SetLoadStructureOnly.journalled(dialog.structure_only));
    if (dialog.load_option != dialog.initial_load_option)
        JAM_log_failure(JA_LOAD_OPTIONS_set_load_option(dialog.load_option));
}

// The items hold the dialog's address, so the record must outlive the box. Without a procedure
// there is no button.
static MT_items options_button(bui_Part_open_dialog_s* dialog) {
    if (!dialog->options_proc) return {};
    const auto open_options = [=](DLG_cb_data_s* box, auto*) { return bui_Part__OpenOptions(box, dialog); };
    return {{MT_BUTTON, nat110("Options..."), MT_on(MT_ACTIVATED, open_options),
             MT_enabled_if([=] { return dialog->has_options; })}};
}

static MT_items extra_items(bui_Part_open_dialog_s* dialog) {
    MT_items items{{MT_TOGGLE, nat110("Load Structure Only"), &dialog->structure_only},
                   {MT_OPTION_MENU, nat110("Option"), &dialog->load_option, ASSY_ask_load_option_texts()}};
    if (!dialog->options_proc) return items;
    items.push_back(options_button(dialog).front());
    items.emplace_back(MT_FSB_FILTER_CB, [=](DLG_cb_data_s* box, auto*) { bui_Part__OpenFilterChanged(box, dialog); });
    return items;
}

static bool shows_parts(int kind) {
    return std::ranges::any_of(MT_fsb_ask_filters(kind), [](const MT_fsb_filter_s& filter) {
        return std::ranges::count(filter.types, CFI_part);
    });
}

int UI_PART_display_open_dialog(bool* replaced, char* title, char* file_name, int filter_index, int* name_error) {
    return UI_PART_display_open_dialog(replaced, title, file_name, filter_index, name_error, nullptr);
}

int UI_PART_display_open_dialog(bool* replaced, char* title, char* file_name, int filter_index, int* name_error,
                                MT_fsb_tools_registration_data_s* tools) {
    PART_set_dxfdwg_filename_for_preview("");
    OptionsProc options_proc = nullptr;
    // These tools are just a carrier for the options procedure. It is taken out and tools becomes
    // null, so the box gets an "Options..." button and not the popup as well.
    if (tools && tools->function == bui_Part__OpenToolsPopup) {
        options_proc = *static_cast<OptionsProc*>(std::exchange(tools, nullptr)->data);
        ERROR_check(options_proc, source, "NULL != options_proc");
    }
    std::string name = file_name;
    *replaced = false;
    *name_error = name.empty() ? 0 : PART_create_full_filename(file_name, &name);
    // A starting name that cannot be completed ends here before a box is shown, with its code in
    // *name_error.
    if (*name_error) return 0;

    bui_Part_open_dialog_s dialog = read_options(options_proc);
    const REPLACE_return_code_t answer =
        REPLACE_open_part_file_dialog(title, &name, &dialog.structure_only, options_button(&dialog));
    // Cancelling ends the open, a finished replacement skips the file box, and another answer goes
    // on to it.
    if (answer == REPLACE_cancelled) return MT_CANCEL;
    *replaced = answer == REPLACE_done;
    if (!*replaced) {
        const int response = BUI_create_file_dialog({.kind = shows_parts(filter_index) ? filter_index : BUI_open_box,
                                                     .title = title,
                                                     .name = &name,
                                                     .items = extra_items(&dialog),
                                                     .tools = tools});
        // Leaves before keep_options and the copy, so a cancelled box changes neither the load
        // options nor file_name.
        if (response != MT_OK) return response;
        if (QDMGR_get_native_mode())
            MT_user_controlled_message("OpenUnmanagedPart", localize("OpenUnmanagedPartTitle", "Open Unmanaged Part"),
                                       localize("OpenUnmanagedPartMsg", "Unmanaged parts cannot be saved."));
    }
    keep_options(dialog);
    STR_copy_nchars(file_name, name, UI_PART_name_size);
    return MT_OK;
}

// The dialog flag is set while the wizard runs and is cleared by closed on every way out, an
// exception included.
static bool run_drawing_wizard(const std::string& file) {
    PART_set_dxfdwg_filename_for_preview(file);
    UI_PART_foreign_set_dxf_dialog_open(1);
    const AtEnd closed([] { UI_PART_foreign_set_dxf_dialog_open(0); });
    const QDUI_special special;
    mtClearStatusArea();
    return UIFW_create_command("QDS::DexUI::DxfdwgImport") == MT_OK;
}

// False sends the user back to the box. Native mode takes parts and lightweight parts alone; a
// drawing must also get through its wizard when that is switched on.
static bool may_open(const std::string& file) {
    const int type = CFI_get_file_type(file);
    if (QDMGR_get_native_mode() && type != CFI_part && type != CFI_lightweight_part) {
        MT_notice(MT_error_notice, localize("OpenUnmanagedPartErrorTitle", "Open Unmanaged Part"),
                  {ERROR_decode(PART_unmanaged_type)});
        return false;
    }
    const bool has_wizard = (type == CFI_dxf || type == CFI_dwg) && UI_PART_foreign_ask_display_wizard_flag();
    return !has_wizard || run_drawing_wizard(file);
}

int UI_PART_display_open_dialog_with_options(bool* replaced, char* title, char* file_name, int filter_index,
                                             int* name_error, OptionsProc options_proc) {
    // The address of the parameter stays valid through the loop. The dialog nulls its own copy of
    // the tools pointer, so each round hands over the procedure again.
    MT_fsb_tools_registration_data_s tools{bui_Part__OpenToolsPopup, &options_proc};
    while (true) {
        const int response = UI_PART_display_open_dialog(replaced, title, file_name, filter_index, name_error, &tools);
        if (response != MT_OK) return response;
        if (System::Encryption::SecurityManager::IsEncrypted(file_name)) UI_PART_ENCRYPT_ask_password(file_name);
        if (may_open(file_name)) return MT_OK;
    }
}

// ---- The user exit ----
namespace {
// Notes whether a part was opened or created during its lifetime. The callbacks hold its address,
// hence no copying and their removal in the destructor.
class PartWatcher {
public:
    PartWatcher() = default;
    PartWatcher(const PartWatcher&) = delete;
    ~PartWatcher() {
        CALLBACK_remove_function(m_on_open);
        CALLBACK_remove_function(m_on_create);
    }
    bool saw_part() const { return m_saw_part; }

private:
    static void* note(int, void*, void* watcher) {
        static_cast<PartWatcher*>(watcher)->m_saw_part = true;
        return nullptr;
    }
    // Must stay above the two registrations: members are initialised in this order, and note
    // writes to this one.
    bool m_saw_part = false;
    CALLBACK_registered_fn_s* const m_on_open = PART_add_open_part_cb(note, this);
    CALLBACK_registered_fn_s* const m_on_create = PART_add_create_part_cb(note, this);
};
}  // namespace

int bui_Part__fileUI(FSPEC* file, int mode) {
    static const std::map<int, UF_exit_e> exits{{bui_Part_exit_open, UF_open_exit},
                                                {bui_Part_exit_reopen, UF_reopen_exit},
                                                {bui_Part_exit_save, UF_save_exit},
                                                {bui_Part_exit_save_as, UF_save_as_exit},
                                                {bui_Part_exit_import, UF_import_exit}};
    // A mode without an exit returns 0 and leaves *file as it was. From here on *file is empty
    // unless the exit asks for its name to be used.
    if (!exits.contains(mode)) return 0;
    std::string name = std::exchange(*file, "");
    int response = 0, status = 0;
    const PartWatcher watcher;
    try {
        ufexit(exits.at(mode), &name, &response, &status);
    } catch (...) { ERROR_rethrow_severe(source); }
    // A negative status is a negated error code: -5 shows the text of 5 and is returned as -5.
    if (status < 0) MT_notice(MT_error_notice, nat110("User Exit Error"), {ERROR_decode(-status)});
    if (status <= 0) return status;

    const bool opens = mode == bui_Part_exit_open || mode == bui_Part_exit_reopen;
    // The exit has opened or created a part itself, so its positive status is returned and the
    // response is not looked at.
    if (opens && watcher.saw_part() && CONTEXT_ask_root_part()) return status;
    if (mode == bui_Part_exit_save) return response;
    if (response == UF_use_this_name) {
        *file = name;
        return 0;
    }
    // For Save As a response above UF_use_this_name turns into 0 with *file left empty; other
    // responses go back as they are.
    return mode == bui_Part_exit_save_as && response > UF_use_this_name ? 0 : response;
}

// The result is false on every path; the effect is the notice. The first call uses up the one
// chance to show it, even if the other conditions do not hold then.
bool bui_Part_needs_templates_installed() {
    static bool is_first_call = true;
    if (std::exchange(is_first_call, false) && RTENV_ask_qdmanager_active() && !VAULT_service().templates &&
        !ENV_translate_variable("QDII_QDMGR_DISABLE_NEW_FILENEW_DIALOG"))
        MT_notice(MT_error_notice, nat110("File New"),
                  {nat110("The database does not contain any templates."),
                   nat110("Contact your system administrator to get the templates uploaded into Wexa."),
                   nat110("Hit OK to create a new file without using a template.")});
    return false;
}
