#include "qdutilsint/part_files/bui_part_save.h"

#include <algorithm>
#include <functional>
#include <set>

#include "corebase/error.h"
#include "corebase/interfaces.h"
#include "corebase/l10n.h"
#include "modelstore/part_enter.h"
#include "modelstore/part_turns.h"
#include "occtree/occ.h"
#include "part_files.h"
#include "scriptrec/part.h"
#include "toolshelf/rtenv.h"
#include "vaultlink/qdmgr.h"
#include "vaultlink/smart_save.h"
#include "widgetry/dialogs/message.h"
#include "widgetry/dialogs/mt_codes.h"
#include "widgetry/dialogs/question.h"
#include "widgetry/dialogs/replace_file.h"
#include "widgetry/session/exception_mode.h"
#include "widgetry/windows/frame.h"

using namespace QDS;
using Part::SaveFailure;

constexpr char source[] = "bui_part_save";

void bui_Part__ActivateNextPartAfterClose() {
    if (const tag_t next = PART_get_next_part_to_activate_after_close())
        PART_enter(next, [&] { CONTEXT_set_root_part(next); });
}

static void close_and_go_on(tag_t part) {
    if (const int error = OrvaneOpen::BasePart.Close(part))
        bui_Part__ReportOperationResult(false, bui_Part_save, error);
    bui_Part__ActivateNextPartAfterClose();
}

static void bui_Part__NotifyExactMirrorPart(tag_t part) {
    const std::string original = PART_ask_facts(part).mirror_source;
    if (original.empty()) return;
    const UString text =
        UString::format(nat110("This part %s is an exact mirror of %s"), PART_name_for_display(part), original) + "\n" +
        UString::format(nat110("Changes to this part might be overwritten by changes to %s"), original) + "\n" +
        nat110("Remove the Exact Mirror Part Attribute to make this part a Non-exact Mirror Part.") + "\n" +
        nat110("You will then be able to modify this part and keep the changes.") + "\n\n";
    MT_user_controlled_message("Modelling_OrvaneMirrorPart_SavePart", nat110("Save Part"), text.to_locale());
}

// ---- Managed mode ----
// Whether it has saved; nothing when it is not in charge.
static std::optional<bool> smart_save(QDMGR_save_mode_e mode) {
    auto* library = System::GetInterface<Vault::ISmartSave>();
    if (!RTENV_ask_qdmanager_active() || !VAULT_service().smart_save || !library) return std::nullopt;
    const MT_exception_mode exception_mode;
    return library->Save(mode);
}

static bool smart_save(tag_t part, bool save_children, bool close_after) {
    const std::optional<bool> saved = smart_save(close_after     ? QDMGR_save_to_close
                                                 : save_children ? QDMGR_save_with_children
                                                                 : QDMGR_save_alone);
    if (close_after && saved.value_or(false)) close_and_go_on(part);
    return saved.has_value();
}

static UString design_component_outcome(tag_t element_part, tag_t source_part) {
    constexpr char unmodified[] = "Save unmodified Design Component work part";
    if (!PART_ask_read_only(element_part))
        return System::L10N::Localize(source, "DesignElementSavedMessage", "Design Component saved",
                                      "Save modified Design Component work part");
    if (!PART_ask_read_only(source_part))
        return System::L10N::Localize(source, "SourcePartSavedDesignElementNotSavedBecauseNotModifiableMessage",
                                      "Source part saved", unmodified);
    return System::L10N::Localize(source, "DesignElementNotSavedBecauseNotModifiableMessage",
                                  "Read-only (and not modified) Design Component was not saved", unmodified);
}

static void bui_Part__SaveDesignComponent(bool close_after) {
    const tag_t component = CONTEXT_ask_work_occ(), part = CONTEXT_ask_work_part();
    if (smart_save(part, true, close_after)) return;
    const UString message = design_component_outcome(CONTEXT_ask_root_part(), part);
    SaveFailure outcome;
    const int error = ERROR_catch(source, [&] {
        return OrvaneOpen::CollaborativeContentManager.SaveDesignElement.journalled(component, close_after, &outcome);
    });
    if (error) return bui_Part__ReportOperationResult(false, bui_Part_save, error);
    if (outcome.failed.empty()) mtStatusAreaImmediate(message.to_locale());
    bui_Part__TellFailures(
        System::L10N::Localize(source, "SaveDesignComponentErrors", "Save Design Component").to_locale(), outcome);
}

// ---- What can't be saved ----
// Somebody has written its file, moved or deleted it.
static bool may_write_all_the_same(tag_t part) {
    const std::string file = PART_name_for_display(PART_leaf_name, part);
    const bool is_gone = PART_is_file_gone(part);
    const char* news = is_gone ? "%s is no longer where you opened it." : "%s has changed on disk since you opened it.";
    std::vector<std::string> lines{UString::format(nat110(news), file).to_locale()};
    if (is_gone) {
        lines.emplace_back(nat110("Do you want to write it there again? If somebody has moved it, there will be two."));
    } else {
        lines.emplace_back(nat110("Do you want to replace it? The changes made there will be lost."));
        lines.emplace_back(nat110("\"No\" keeps them, and Open takes them over."));
    }
    if (!MT_confirm_replacing(nat110("Save Part"), lines, PART_ask_filename_of_part(part))) return false;
    PART_agree_to_replace_file(part);
    return true;
}

static bool may_save_the_rest(const SaveFailure& outcome) {
    std::vector<std::string> lines;
    for (const auto& [part, error] : outcome.failed)
        lines.push_back(
            UString::format(nat110("%s can't be saved: %s"), PART_name_for_display(part), ERROR_decode(error))
                .to_locale());
    lines.emplace_back(nat110("Nothing has been written yet. Do you want to save the other parts?"));
    return mtWarningDialog(nat110("Save Part"), lines, MT_yes_or_no()) == MT_OK;
}

// Nothing is written while something is refused that the user hasn't been asked about. Others may save at any time,
// also while he is: then he is asked again.
static int save_or_ask(const std::vector<tag_t>& parts, SaveFailure* outcome,
                       const std::function<int(SaveFailure*)>& save) {
    if (RTENV_is_under_automation()) return ERROR_catch(source, [&] { return save(outcome); });
    for (std::set<tag_t> left_out;;) {
        outcome->left_out = left_out;
        if (const int error = ERROR_catch(source, [&] { return save(outcome); })) return error;
        if (!outcome->saved.empty()) return 0;

        SaveFailure refused;
        for (const auto& [part, error] : outcome->failed) {
            if (left_out.contains(part) || (error == PART_out_of_step && may_write_all_the_same(part))) continue;
            refused.failed.emplace_back(part, error);
            left_out.insert(part);
        }
        const bool can_save_any =
            std::ranges::any_of(parts, [&](tag_t part) { return PART_needs_saving(part) && !left_out.contains(part); });
        if (outcome->failed.empty() || !can_save_any) return 0;
        if (!refused.failed.empty() && !may_save_the_rest(refused)) return 0;
    }
}

// ---- Save ----
static void bui_Part__SaveWorkPart(tag_t part, bool save_children, bool close_after) {
    if (smart_save(part, save_children, close_after)) return;
    SaveFailure outcome;
    const int error =
        save_or_ask(JA_PART_ask_parts_to_save(part, save_children, close_after), &outcome, [&](SaveFailure* result) {
            return OrvaneOpen::BasePart.Save.journalled(part, save_children, close_after, result);
        });
    if (error) return bui_Part__ReportOperationResult(false, bui_Part_save, error);
    if (close_after) bui_Part__ActivateNextPartAfterClose();
    mtClearStatusArea();
    bui_Part__TellFailures(nat110("Save Part"), outcome);
    if (outcome.failed.empty())
        mtStatusAreaImmediate(nat110(outcome.saved.empty() ? "No part file saved" : "Part file saved"));
    else if (!outcome.saved.empty())
        mtStatusAreaImmediate(nat110("Some parts were successfully saved"));
}

void bui_Part_Save(bool save_children, bool close_after) {
    const tag_t part = CONTEXT_ask_work_part();
    const std::string file = PART_ask_filename_of_part(part);
    if (RTENV_ask_qdmanager_active() && !QDMGR_is_managed_file_name_string(file))
        return bui_Part__TellOfNativePart("FileSaveErrorMessageLine1");
    if (FSPEC for_exit = file; bui_Part__fileUI(&for_exit, bui_Part_exit_save) > 0) {
        if (const tag_t loaded = PART_ask_part_of_filename(file)) {
            if (close_after)
                close_and_go_on(loaded);
            else
                PART_update_ruf_list(loaded);
        }
        return;
    }
    bui_Part__NotifyExactMirrorPart(part);
    const auto* component = TAG_ask<OCC_part_occurrence>(CONTEXT_ask_work_occ());
    if (!component || !component->IsPrimaryDesignOccurrence())
        return bui_Part__SaveWorkPart(part, save_children, close_after);
    ERROR_check(save_children, source, "children");
    bui_Part__SaveDesignComponent(close_after);
}

// ---- Save All ----
int bui_Part_SaveAll(SaveFailure** failure) {
    if (failure) *failure = nullptr;
    if (const std::optional<bool> saved = smart_save(QDMGR_save_all)) return *saved ? 0 : 1;
    bool any_saved = false, any_read_only = false;
    SaveFailure outcome;
    const int error = bui_Part__ShortenError(save_or_ask(PART_ask_parts_to_save(), &outcome, [&](SaveFailure* result) {
        return OrvaneOpen::PartCollection.SaveAll.journalled(&any_saved, result);
    }));
    any_saved = !outcome.saved.empty();
    for (const tag_t part : PART_ask_parts()) {
        any_read_only = any_read_only || PART_ask_read_only(part);
        bui_Part__NotifyExactMirrorPart(part);
    }
    mtClearStatusArea();
    if (error) bui_Part__ReportOperationResult(false, bui_Part_save_all, error);
    bui_Part__TellFailures(nat110("Save All"), outcome);
    if (!any_saved)
        mtStatusAreaImmediate(nat110("No parts are saved"));
    else if (!error)
        mtStatusAreaImmediate(nat110(outcome.failed.empty() && !any_read_only ? "All parts successfully saved"
                                                                              : "Some parts were successfully saved"));
    if (failure && !error) *failure = new SaveFailure(outcome);
    return error;
}

static void (*save_all)(int, void*, MB_callback_info_t*) = nullptr;
void bui_PART_save_cb(void (*callback)(int, void*, MB_callback_info_t*)) { save_all = callback; }
void bui_PART_save_all() {
    if (save_all) save_all(0, nullptr, nullptr);
}
