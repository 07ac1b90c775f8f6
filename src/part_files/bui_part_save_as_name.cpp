// Asking for the name of a Save As, and checking it.
#include <filesystem>

#include "corebase/cfi.h"
#include "corebase/error.h"
#include "corebase/host.h"
#include "corebase/localize.h"
#include "modelstore/part_file.h"
#include "occtree/occ.h"
#include "part_files.h"
#include "prefstore/pman.h"
#include "qdutilsint/part_files/bui_part_foreign.h"
#include "toolshelf/replace.h"
#include "toolshelf/site.h"
#include "undoledger/undo.h"
#include "vaultlink/smart_save.h"
#include "vaultservice/vault.h"
#include "widgetry/dialogs/mt_filebox.h"
#include "widgetry/dialogs/replace_file.h"

using namespace QDS;

constexpr char source[] = "bui_part_save_as_name";
constexpr System::L10N::Localizer localize{source, "File->Save As"};

static int file_type_of(tag_t part) {
    if (!part) return CFI_part;
    if (PART_is_fem_part(part)) return CFI_fem_part;
    if (PART_is_simulation_part(part)) return CFI_simulation_part;
    return PART_is_afem_part(part) ? CFI_assembly_fem_part : CFI_part;
}

// ---- The box ----
int bui_Part__SaveAsFilter(tag_t part) {
    if (PART_ask_facts(part).encrypted) return BUI_save_encrypted_box;
    const SITE_files_s& site = SITE_files();
    const auto remembered = site.save_as_box_by_type.find(file_type_of(part));
    if (site.save_as_box != BUI_save_part_box && remembered != site.save_as_box_by_type.end())
        return remembered->second;
    return OCC_ask_root_of_occ_part(part) ? BUI_save_assembly_box : site.save_as_box;
}

static int ask_name(const std::string& cue, const std::string& title, std::string* name, int filter) {
    if (const REPLACE_return_code_t answer = REPLACE_saveas_part_file_dialog(title, name); answer != REPLACE_go_on)
        return answer == REPLACE_done ? MT_OK : MT_CANCEL;
    int type = CFI_part;
    const auto options = [&](DLG_cb_data_s* box, auto*) { return bui_Part__SaveAsOptions(box, type); };
    const auto filter_changed = [&](DLG_cb_data_s* box, auto*) { bui_Part__SaveAsFilterChanged(box, &type); };
    const MT_enabled_if has_options([&] { return bui_Part__HasSaveAsOptions(type); });
    return BUI_create_filebox(filter, cue, title, name,
                              {{MT_BUTTON, nat110("Options..."), MT_on(MT_ACTIVATED, options), has_options},
                               {MT_FSB_FILTER_CB, filter_changed}});
}

static void refuse_protected_part(const std::string& name) {
    MT_notice_list(MT_error_notice, localize("RestrictedInfo", "Restricted Command Access"),
                   {localize("ProtectedSaveAsErrorMsg",
                             "Command cannot be accessed since there are one or more protected parts open.\n"),
                    PART_add_suffix(PART_strip_suffix(name))});
}

int bui_Part__SaveAsFileBox(const std::string& cue, const std::string& title, std::string* name, int filter,
                            tag_t part) {
    bool remove = false, stop = false;
    PART_ask_remove_transience_on_save_as(part, &remove, &stop);
    if (stop) return MT_CANCEL;
    int response = MT_CANCEL;
    {
        UNDO_change change("Remove transience", UNDO_hidden);
        if (remove) PART_remove_transience_on_save_as(part);
        response = ask_name(cue, title, name, filter);
        if (response == MT_OK && PART_ask_facts(part).encrypted && PART_is_foreign_file_type(*name)) {
            refuse_protected_part(*name);
            response = MT_CANCEL;
        }
        if (response != MT_CANCEL || !remove) change.keep();
    }
    if (response == MT_CANCEL && remove) QDMGR_synchronise_transience(part);
    return response;
}

// ---- Part files ----
// Its own name is free to a part that has no file yet.
static bool is_taken_by_open_part(const std::string& old_name, const std::string& new_name) {
    return PART_is_part_loaded(new_name) && PART_compare_leaf(old_name, new_name) != 0 &&
           !PART_is_part_version(old_name, new_name);
}

int bui_Part__CheckSaveAsName(const std::string& old_name, const std::string& new_name) {
    const auto [directory, leaf] = CFI_split_filespec(new_name);
    if (leaf.empty() || PART_is_hidden_name(new_name)) return bui_Part_name_empty;
    const std::string folder = directory.empty() ? CFI_get_default_directory() : directory;
    const std::string file =
        CFI_merge_filespec(folder, PART_strip_suffix(leaf), file_type_of(PART_ask_part_of_filename(old_name)));
    if (file.empty()) return bui_Part__ShortenError(CFI_bad_name);
    std::error_code error;
    const bool is_there = !VAULT_is_managed_name(file) && std::filesystem::exists(CFI_ask_path(file), error);
    if (error) return -error.value();  // as bui_Part__ShortenError answers it
    if (is_there || PART_file_exists_already(file) || is_taken_by_open_part(old_name, new_name))
        return bui_Part_name_exists;
    if (CFI_ask_directory_exist(folder)) return bui_Part_folder_missing;
    if (CFI_is_protected(folder)) return bui_Part_folder_protected;
    return CFI_allows_cloud_writing(folder) ? 0 : PART_no_cloud_access;
}

void bui_Part__RefuseSaveAsName(int problem, const std::vector<std::string>& exists) {
    const auto tell = [](const std::vector<std::string>& lines) {
        MT_notice(MT_error_notice, nat110("Save As"), lines);
    };
    if (problem == bui_Part_name_exists) return tell(exists);
    if (problem == bui_Part_name_empty) return tell({nat110("Enter the name of a file.")});
    if (problem == bui_Part_folder_missing)
        return tell({nat110("This folder does not exist."), nat110("Enter a different path name.")});
    if (problem == bui_Part_folder_protected)
        return tell({nat110("You do not have write access to this file."), nat110("Enter a different path name.")});
    if (problem > 0) return tell({ERROR_decode(problem)});
    bui_Part__ReportOperationResult(false, bui_Part_save_as, problem);
}

// ---- Motion parts ----
std::string bui_Part__MotionFolder(tag_t part) {
    if (!PART_is_scenario_part(part) || !PMAN_ask_logical("CAE_DefaultMotionUseSubfolder")) return "";
    const tag_t master = PART_ask_master_part_fm_motion(part);
    return master ? PART_ask_scen_dir_fm_master(master) : "";
}

bool bui_Part__CheckMotionFolder(tag_t part, const std::string& name, const char* title_key, const char* text_key) {
    const std::string folder = bui_Part__MotionFolder(part);
    if (folder.empty() || PART_ask_file_key(PART_add_leaf(folder, PART_get_leaf(name))) == PART_ask_file_key(name))
        return true;
    const std::string format = localize(
        text_key,
        "Motion part cannot be saved.\nMotion part must be saved in a subfolder below the master part named :\n%s");
    MT_notice(MT_error_notice, localize(title_key, "Save As"), {UString::format(format, folder).to_locale()});
    return false;
}

// ---- Foreign files ----
int bui_Part__ForeignTarget(int filter, std::string* name) {
    const bool offers_foreign =
        filter == BUI_save_box || filter == BUI_save_part_box || filter == BUI_save_assembly_box;
    const int chosen = offers_foreign ? bui_Util_GetDFRFilter(filter) : CFI_part;
    if (PART_is_foreign_file_type(*name)) return CFI_choose_file_type(*name, chosen);
    if (CFI_is_foreign_model_type(chosen)) {
        *name = CFI_merge_filespec("", *name, chosen);
        return chosen;
    }
    if (offers_foreign && CFI_get_file_type(*name) != CFI_part)
        ERROR_lprintf("Extension is %s, but I'm not using it\n", CFI_merge_filespec("", *name, CFI_part).c_str());
    return 0;
}

// The old file stays until the new one is complete and takes its place.
int bui_Part__ConfirmReplaceFile(const char* filename, int file_type) {
    if (!ERROR_check(filename, source, "NULL != filename")) return MT_CANCEL;
    const std::string file = CFI_merge_filespec("", filename, file_type);
    return !*filename || MT_may_write_file(nat110("Save As"), file) ? MT_OK : MT_CANCEL;
}
