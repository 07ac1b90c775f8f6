/*
 * Warns about modified issues when the session ends, and saves and checks parts that are to be
 * attached to an issue. Applications put their callbacks into registry, which the exit warning
 * works through. On the attaching side, UI_ISSUE_can_attach_part() has a modified part saved
 * through UI_ISSUE_ask_user_to_save_part(), which picks one of two ways to save, and then fills in
 * the names of the file or dataset.
 */
#include "qdutilsint/hooks/ui_issue.h"

#include <map>

#include "corebase/cfi.h"
#include "corebase/error.h"
#include "corebase/localize.h"
#include "modelstore/part_facts.h"
#include "occtree/occ.h"
#include "occtree/original.h"
#include "qdutilsint/update/bui_util.h"
#include "scriptrec/part.h"
#include "toolshelf/rtenv.h"
#include "vaultlink/datasets.h"
#include "widgetry/dialogs/mt_codes.h"
#include "widgetry/dialogs/notice.h"
#include "widgetry/dialogs/question.h"

using QDS::UString;

// ---- The warning at the end of the session ----
static std::map<REG_ISSUE_application_t, REG_ISSUE_data_t> registry;

// The structure is copied into the registry. A second registration replaces the first, and null
// removes the entry. The session holds the exit function as long as an entry is left and gets null
// once the last one goes.
void UI_ISSUE_register_issue_warning_func(REG_ISSUE_application_t application, const REG_ISSUE_data_t* data) {
    if (data)
        registry.insert_or_assign(application, *data);
    else
        registry.erase(application);
    bui_Session_register_issue_warning_func(registry.empty() ? nullptr : UI_ISSUE_issue_warning_on_exit);
}

int UI_ISSUE_issue_warning_on_exit() {
    const auto applications = registry;  // one may take itself out as it ends
    std::vector<UString> messages;
    for (const auto& [key, application] : applications) {
        application.refresh_fn();
        std::vector<UString> modified;
        application.ask_modified_fn(&modified);
        const UString what = application.name.empty() ? nat110("issues") : application.name;
        if (!modified.empty()) messages.push_back(UString::format(nat110("You have modified some %s."), what));
    }
    if (messages.empty()) {
        // With nothing modified no question is asked, and the results of exit_fn() don't hold up
        // the exit.
        for (const auto& [key, application] : applications) application.exit_fn();
        return MT_OK;
    }
    messages.emplace_back(nat110("How do you want to proceed?"));
    const int answer = UI_ISSUE_provide_discard_for_modified_issues("Exit Orvane", messages, {}, true);
    // MT_BACK is the Discard button. Any answer but Save and Discard goes back to the caller
    // before an application is ended.
    if (answer != MT_OK && answer != MT_BACK) return answer;
    // Save passes true and Discard false, to unmodified applications as well. The first nonzero
    // result of either callback stops the loop with MT_CANCEL; by then the earlier applications
    // have been through both calls, and the later ones are untouched.
    for (const auto& [key, application] : applications)
        if (application.save_or_discard_fn(answer == MT_OK) || application.exit_fn()) return MT_CANCEL;
    return answer;
}

int UI_ISSUE_provide_discard_for_modified_issues(const UString& title, const std::vector<UString>& lines,
                                                 const std::vector<UString>& extra_lines, bool) {
    if (title.empty() || lines.empty()) return MT_CANCEL;
    std::vector<std::string> all;
    for (const UString& line : lines) all.push_back(line.to_locale());
    all.emplace_back("\n");
    for (const UString& line : extra_lines) all.push_back(line.to_locale());
    return mtWarningDialog(title.to_locale(), all,
                           {{"Save Changes", MT_OK}, {"Discard Changes", MT_BACK}, {"Cancel", MT_CANCEL}});
}

// ---- Saving ----
constexpr QDS::System::L10N::Localizer localize{"ui_issue"};

static bool refuse(const std::string& title, const std::string& reason) {
    MT_notice(MT_error_notice, title, {reason});
    return false;
}

static bool is_primary_design_occurrence(tag_t object) {
    const auto* component = TAG_ask<QDS::OCC_part_occurrence>(object);
    return component && component->IsPrimaryDesignOccurrence();
}

bool UI_ISSUE_save_part(tag_t part) {
    const bool workset = PART_ask_facts(part).workset;
    KQ_PART_load_status_s status;
    QDS::Part::SaveFailure outcome;
    // LoadFully() and Save() return 0 on success but can still list failures in status or outcome,
    // so both are looked at. A part that is already fully loaded skips the load, and one that
    // can't be loaded isn't saved.
    const bool loaded =
        PART_is_part_fully_loaded(part) || (!OrvaneOpen::BasePart.LoadFully(part, &status) && !status.failed);
    if (loaded && !OrvaneOpen::BasePart.Save(part, workset, false, &outcome) && outcome.failed.empty()) return true;
    return refuse("Error", localize("AttachWorkPartSaveFailed", "Failed to Save Part.",
                                    "Vistel Tools:Issue Management->Attach Work Part->Message after Save"));
}

bool UI_ISSUE_save_design_element(std::set<tag_t>& occurrences) {
    // All tags are checked before the first save, so one wrong tag means that nothing is saved.
    // That case is only logged, without a notice.
    for (const tag_t occurrence : occurrences) {
        if (is_primary_design_occurrence(occurrence)) continue;
        ERROR_lprintf("Issue Management: the Tag %d isn't %s tag, can't be used for save DE routine.\n",
                      static_cast<int>(occurrence),
                      OCC_is_part_occurrence(occurrence) ? "a Primary DesignElementOccurrence" : "part occurrence");
        return false;
    }
    if (occurrences.empty()) return true;

    bool failed = false;
    for (const tag_t occurrence : occurrences) {
        QDS::Part::SaveFailure outcome;
        const int error =
            OrvaneOpen::CollaborativeContentManager.SaveDesignElement.journalled(occurrence, false, &outcome);
        // A failure doesn't end the loop: the remaining elements are still saved, and one notice
        // covers all failures.
        failed |= error || !outcome.failed.empty();
    }
    const char* context = "Vistel Tools:Issue Management->Issue Workset Dialog->Select Parts->Message after Save";
    if (failed)
        return refuse("Error", localize("IssueWorkSetDialogSavePartsFailed", "Failed to Save Components.", context));
    mtStatusAreaImmediate(localize("IssueWorkSetDialogSavePartsSucceed", "Components Saved", context));
    return true;
}

// ---- Attaching ----
bool UI_ISSUE_ask_user_to_save_part(tag_t part, const UString& title) {
    if (!PART_ask_modified(OCC_ask_original(part))) return false;
    const char* question =
        "The part is modified and cannot be attached until it is saved.  Would you like to save it now?";
    if (mtWarningDialog(title.to_locale(), {question}, {{"Save Part", MT_OK}, {"Cancel", MT_CANCEL}}) != MT_OK)
        return false;
    // An occurrence is saved as a design element. So is the work part if the work occurrence is a
    // primary design occurrence, whose tag then takes the place of the part's. Otherwise the set
    // stays empty and the part itself is saved.
    const tag_t work_component = CONTEXT_ask_work_occ();
    std::set<tag_t> elements;
    if (OCC_is_part_occurrence(part))
        elements = {part};
    else if (part == CONTEXT_ask_work_part() && is_primary_design_occurrence(work_component))
        elements = {work_component};
    return elements.empty() ? UI_ISSUE_save_part(part) : UI_ISSUE_save_design_element(elements);
}

// Which outputs are filled depends on the session: name and file_spec without the manager; name,
// dataset_uid and possibly cli_name with it. The others keep what the caller put in.
bool UI_ISSUE_can_attach_part(tag_t part, bool work_part, UString& name, UString& file_spec, UString& dataset_uid,
                              UString& cli_name) {
    if (!part) return false;
    const char* title = work_part ? "Attach Work Part" : "Attach Part";
    if (PART_ask_modified(OCC_ask_original(part)) && !UI_ISSUE_ask_user_to_save_part(part, title)) return false;
    // The part is swapped for its original only now, since the saving above has to see the
    // occurrence to choose how to save.
    part = OCC_ask_original(part);
    const std::string file = PART_ask_filename_of_part(part);
    if (!RTENV_ask_qdmanager_active()) {
        if (CFI_ask_file_exist(file) != 0) return refuse(title, "File not found.");
        file_spec = file;
        name = CFI_split_filespec(file).name;
        return true;
    }
    const std::string uid = QDMGR_ask_dataset_uid_for_part(part);
    if (uid.empty()) return refuse(title, "Dataset Not Found.");
    dataset_uid = uid;
    // A failed conversion doesn't prevent attaching. It leaves cli_name unchanged, as does a name
    // no longer than the prefix.
    if (std::string cli; !QDMGR_convert_name_to_cli(file, &cli) && cli.size() > VAULT_prefix.size())
        cli_name = cli.substr(VAULT_prefix.size());
    name = QDMGR_ask_dataset_name_for_part(part);
    return true;
}

bool UI_ISSUE_can_attach_work_part(UString& name, UString& file_spec, UString& dataset_uid, UString& cli_name) {
    return UI_ISSUE_can_attach_part(CONTEXT_ask_work_part(), true, name, file_spec, dataset_uid, cli_name);
}
