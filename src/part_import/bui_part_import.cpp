// File > Import > Part: the options, and the files. bui_part_import_file.cpp places each.
#include "qdutilsint/part_import/bui_part_import.h"

#include "corebase/cfi.h"
#include "corebase/env.h"
#include "corebase/error.h"
#include "corebase/host.h"
#include "corebase/localize.h"
#include "corebase/scope.h"
#include "featurecore/frec.h"
#include "modelstore/part_facts.h"
#include "modelstore/part_file.h"
#include "prefstore/pman.h"
#include "qdutilsint/help/help.h"
#include "src/part_files/part_files.h"
#include "toolshelf/import_state.h"
#include "toolshelf/replace.h"
#include "toolshelf/rtenv.h"
#include "vaultlink/qdmgr.h"
#include "widgetry/dialogs/mt_filebox.h"
#include "widgetry/dialogs/part_encrypt.h"
#include "widgetry/windows/frame.h"

using namespace QDS;
using Modes = bui_Part_import_modes_s;
using Options = bui_Part_import_options_s;
namespace Security = System::Encryption::SecurityManager;

constexpr char source[] = "bui_part_import";

static void refuse(const std::vector<std::string>& lines) { MT_notice(MT_error_notice, nat110("Import Part"), lines); }
constexpr System::L10N::Localizer localize{source};

// ---- Encrypted files ----
static bool lacks_rights(const std::string& file) {
    // Anything short of full rights counts as lacking, so a file opened with a lesser password is
    // still refused. A file without encryption lacks nothing.
    return Security::IsEncrypted(file) && Security::AskRights(file) != SYS_full_rights;
}

// Ends by calling ForgetPassword for the file, so callers must not rely on rights asked before the
// refusal.
static void refuse_encrypted(const std::string& file, const char* title_key, const char* key, const char* text) {
    constexpr char context[] = "File->Import Encrypted part";
    MT_notice(MT_error_notice, localize(title_key, "Import Part", context), {localize(key, text, context)});
    Security::ForgetPassword(file);
}
constexpr char needs_administrator[] = "Administrator Password is required to import part.";

// Passes every response through unchanged unless it is MT_OK for an encrypted file. With
// skip_replacement the password is asked here, and missing rights turn MT_OK into MT_BACK. Without
// it nothing is asked or refused here, which leaves the question to the caller, as in
// check_rights.
int bui_Part__CheckEncryptedImport(const char* file, bool skip_replacement, int response) {
    if (response != MT_OK || !Security::IsEncrypted(file)) return response;
    // An error raised while asking is contained, and the rights test below then decides.
    if (skip_replacement) ERROR_contain([&] { UI_PART_ENCRYPT_ask_password(file); });
    if (!skip_replacement || !lacks_rights(file)) return response;
    if (Security::AskRights(file) == SYS_no_rights)
        refuse_encrypted(file, "EncryptErrorTitle", "EncryptError1", "Incorrect password.");
    else
        refuse_encrypted(file, "EncryptErrorTitle", "EncryptError2", needs_administrator);
    return MT_BACK;
}

// Runs straight after choose_file and can only turn MT_OK into a refusal; MT_CANCEL or MT_BACK
// from the file choice comes out as it went in.
static int check_rights(const std::string& file, bool skip_replacement, int response) {
    response = bui_Part__CheckEncryptedImport(file.c_str(), skip_replacement, response);
    if (response != MT_OK || !Security::IsEncrypted(file)) return response;
    UI_PART_ENCRYPT_ask_password(file);
    if (!lacks_rights(file)) return response;
    refuse_encrypted(file, "EncryptErrorTitleImport", "EncryptErrorImport", needs_administrator);
    return MT_CANCEL;
}

// ---- The files ----
static bool is_given(const Options& options) { return options.file_type == Options::udf_file && !options.file.empty(); }

// On entry *file holds the name of the previous round, on return the one to import. The name comes
// from the replacement dialog, from the options, or from the file box, in that order, and each of
// the first two can make the file box unnecessary.
static int choose_file(const Options& options, bool skip_replacement, std::string* file) {
    const bool is_udf = options.file_type == Options::udf_file;
    const std::string title = nat110(is_udf ? "Import User Defined Feature" : "Import Part");
    // The old name is kept aside because the replacement dialog must start from the one in the
    // options. If that leaves *file empty, the file box opens with the old name, for example
    // "a.prt" after "a.prt" was refused. In the first round there is none, and the path remembered
    // for the filter is used.
    const std::string former = std::exchange(*file, options.file);  // a refused one can be corrected
    if (!skip_replacement) {
        const auto ask = is_udf && file->empty() ? REPLACE_import_udf_file_dialog : REPLACE_import_part_file_dialog;
        const REPLACE_return_code_t answer = ask(title, file);
        // REPLACE_done takes the name that *file holds by now and skips the file box.
        // REPLACE_go_on falls through to the steps below, and any other answer cancels.
        if (answer != REPLACE_go_on) return answer == REPLACE_done ? MT_OK : MT_CANCEL;
    }
    if (is_given(options)) return MT_OK;
    if (file->empty()) *file = former.empty() ? bui_Util_GetDFRPath(options.filter) : former;
    return BUI_create_filebox(options.filter, nat110("Choose file to import"), title, file);
}

// Shows at most one refusal, in the order bad name, other kind of part, no such file. After false
// the import loop asks for another file, unless the file was given in the options.
static bool check_existence(std::string* file) {
    // The input is a temporary copy because the result is written to the same string. The tests
    // below, and the import after them, read the name as it stands after this call.
    const int error = PART_create_full_filename(std::string(*file), file);
    const std::string other = PART_find_other_kind(*file);
    if (error)
        refuse({ERROR_decode(error)});
    else if (!other.empty())
        refuse({PART_get_leaf(other), ERROR_decode(PART_unknown_kind)});
    else if (!PART_file_exists_already(*file))
        refuse({nat110("This file does not exist."), nat110("Specify another file to import.")});
    else
        return true;
    return false;
}

// A managed name changes neither the directory nor the path, so the next file box is not led to a
// name outside the file system.
static void remember(int filter, const std::string& file) {
    if (QDMGR_is_managed_file_name_string(file)) return;
    bui_Util_SetDFRFilterPath(filter, CFI_split_filespec(file).directory);
    bui_Util_SetDFRPath(filter, file);
}

// Returns an empty string when the file may be imported. The workset test needs a part tag for the
// name; with a null tag only the ending counts, so "bolt.sym.prt" is refused and "bolt.prt" is
// not.
static std::string ask_refusal(const std::string& file) {
    if (const tag_t part = PART_ask_part_of_filename(file); part && PART_ask_facts(part).workset)
        return localize("ImportPartFileError", "Can not import workset part file.", "Importing workset part");
    return file.ends_with(".sym.prt") ? nat110("Can not import symbol part file.") : "";
}

// Goes from choice to rights, existence and import, and then round again. It ends when a choice or
// a rights check is not MT_OK, when ask_refusal objects, when the import is cancelled, or after
// one success if options->single is set. MT_BACK from the import leads to a new choice of file,
// except for a given one.
int bui_Part__ImportFileLoop(const Options* options, const Modes* modes, bool skip_replacement, double scale,
                             std::string* imported) {
    // Declared outside the body of the loop, so that choose_file finds the previous name in it.
    for (std::string file;;) {
        int response = choose_file(*options, skip_replacement, &file);
        response = check_rights(file, skip_replacement, response);
        if (response != MT_OK) return response;

        // Lives until the end of the round, so the import below runs under it as well as the
        // checks.
        const CFI_character_checking unchecked(false);  // the file is there, whatever its name
        if (check_existence(&file)) {
            if (const std::string refusal = ask_refusal(file); !refusal.empty()) {
                refuse({refusal});
                return MT_BACK;
            }
            remember(options->filter, file);
            // Written before the import runs, so it is also filled when the import fails. Callers
            // must look at the return value first.
            if (imported) *imported = file;
            response = bui_Part__ImportPartFile(options, modes, scale, file.c_str(), true);
            if (response == MT_CANCEL || (response == MT_OK && options->single)) return response;
        }
        if (is_given(*options)) return MT_BACK;  // there is no other file to go on with
    }
}

// ---- The options ----
namespace {
struct Settings {
    // The order must match the rows of the "Select Part From:" radio box in make_items, where 0 is
    // the first row and 1 the second.
    enum { from_database, from_files };
    Modes modes;
    double scale = 1;
    // Edited by the dialog apart from modes.cam_objects, which bui_Part__ImportOptionsApply sets
    // from it when the options are applied.
    bool cam_objects = false;
    int origin = from_database;
} settings;
}  // namespace

// Only the value "0" turns cameras off; "1" and "no" both leave them on.
static bool ask_cameras_offered() {
    const System::EnvironmentVariable variable("QDII_USE_CAMERA");
    if (variable.IsSet()) ERROR_lprintf("QDII_USE_CAMERA: %s\n", variable.Value());
    const bool offered = !variable.HasValue("0");
    ERROR_lprintf("IMPORT_CAMERAS:  %s\n", offered ? "YES" : "NO");
    return offered;
}

// The return value is 1 whatever happens. The outcome of the import travels in data->result, which
// bui_Part_Import reads once the dialog has closed.
int bui_Part__ImportOptionsApply(DLG_cb_data_s*, bui_Part_import_dialog_s* data) {
    if (!ERROR_check(data->options, source, "Always condition false: options") ||
        !ERROR_check(data->modes, source, "Always condition false: modes"))
        return 1;
    data->modes->cam_objects = settings.cam_objects;
    data->options->file_type = Options::part_file;
    // With CAM objects one file is imported, once, and bui_Part__ImportPartFile sets no visible
    // undo mark for it.
    data->options->single = settings.cam_objects;
    data->options->filter = BUI_import_part_box;
    // The origin can only be chosen while qdmanager is active, so a value kept from earlier is
    // ignored otherwise. It is passed on as skip_replacement, which sends choose_file past the
    // replacement dialog.
    const bool from_files = RTENV_ask_qdmanager_active() && settings.origin == Settings::from_files;
    data->result = bui_Part__ImportFileLoop(data->options, data->modes, from_files, settings.scale, nullptr);
    return 1;
}

// The items point into settings and at data, so data must outlive them. That is why
// bui_Part_Import declares it first.
static MT_items make_items(bool cameras, bui_Part_import_dialog_s* data) {
    Modes& modes = settings.modes;
    MT_items items{
        {MT_REAL, nat110("##09Scale"), &settings.scale},
        {MT_TOGGLE, nat110("Create Named Group"), &modes.named_group},
        {MT_TOGGLE, nat110(cameras ? "Import Views and Cameras" : "Import Views"), &modes.views},
        {MT_TOGGLE, nat110("Import CAM Objects"), &settings.cam_objects},
        {MT_SEPARATOR},
        {MT_RADIO_BOX, nat110("Layer"), &modes.layer, MT_rows{nat110("##09Work"), nat110("##09Original")}},
        {MT_LABEL},
        {MT_RADIO_BOX, nat110("Destination Coordinate System"), &modes.destination,
         MT_rows{nat110("WCS"), nat110("Specify")}},
        {MT_OK_CB, [data](DLG_cb_data_s* dialog, auto*) { return bui_Part__ImportOptionsApply(dialog, data); }}};
    if (RTENV_ask_qdmanager_active())
        items.insert(items.end(), {{MT_LABEL},
                                   {MT_RADIO_BOX, nat110("Select Part From:"), &settings.origin,
                                    MT_rows{nat110("Wexa"), nat110("Operating System")}}});
    return items;
}

void bui_Part_Import() {
    // Static, so the environment is read and logged at the first call only; a later change of the
    // variable has no effect.
    static const bool cameras = ask_cameras_offered();
    const HELP_context help("gwy_import_part");
    Options options;
    if (bui_Part__fileUI(&options.file, bui_Part_exit_import) > 0) return;
    settings.cam_objects = settings.modes.cam_objects;

    bui_Part_import_dialog_s data{&options, &settings.modes};
    const MT_items items = make_items(cameras, &data);
    IMPORT_state().part_symbols = true;
    // Clears the flag on every way out of the function, a raised error included.
    const AtEnd off([] { IMPORT_state().part_symbols = false; });
    for (int outcome = MT_OK; outcome != MT_CANCEL && outcome != MT_BACK;) {
        mtClearStatusArea();
        // Reset in each round, since a cancelled dialog does not run the import and would leave
        // the result of the round before.
        data.result = MT_OK;
        // The items write directly into settings, so this copy is what brings the old options back
        // when the dialog does not end with MT_OK.
        const Settings former = settings;
        const int response = mtDialogExtended(nat110("Set import part options"), nat110("Import Part"), items);
        if (response != MT_OK) settings = former;
        // A result of the import other than MT_OK outweighs the response of the dialog. If the
        // dialog gives MT_OK and the import MT_BACK, the outcome is MT_BACK and the loop ends; if
        // both give MT_OK, the dialog opens again.
        outcome = data.result != MT_OK ? data.result : response;
    }
}

// ---- User-defined features ----
void bui_Udf_Part_Import(FEATURE_RECORD* udf, const char* file) {
    const Modes modes{.named_group = false,
                      .destination = Modes::at_specified_csys,
                      .views = true,
                      .cam_objects = PMAN_ask_logical("CAM_get_cam_wth_udf")};
    // A null file becomes an empty name, which makes choose_file ask for one. The last value,
    // single, ends the loop after one success.
    const Options options{file ? file : "", Options::udf_file, BUI_user_feature_box, true};
    std::string imported;
    if (bui_Part__ImportFileLoop(&options, &modes, false, 1, &imported) != MT_OK) {
        IMPORT_state().udf_status = UDF_not_imported;
        return;
    }
    // The attribute is set before the callbacks run, so they find the record already pointing at
    // the imported file.
    udf->SetUserAttribute(UDF_definition_attribute, imported);
    PART_udf_complete_s complete{PART_udf_complete_reason(), CONTEXT_ask_work_part(), imported};
    CALLBACK_call_list(complete.reason, &complete);
}

void bui_Udf_Def_Save() {
    const int error = PART_save(IMPORT_state().udf_definition_part);
    // Called for success too, with an error of 0; only the status line below depends on the
    // outcome.
    bui_Part__ReportOperationResult(false, bui_Part_save_user_feature, error);
    if (!error) mtStatusAreaImmediate(nat110("User defined feature saved"));
}
