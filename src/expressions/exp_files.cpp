/*
 * Runs the file boxes that write expressions to a file and read them back. Both directions loop on
 * a box until the user cancels or an attempt settles the matter, and make the journalled call
 * while an MT_working object exists. Export then only reports success or an error. Import also
 * sets an undo mark before reading, so that a partly failed import can be refused, and at the end
 * tells which expressions were replaced, kept, fixed or taken from the part. The export scope and
 * the import mode are static and carry over from one call to the next.
 */
#include "qdutilsint/expressions/exp_files.h"

#include "featurecore/frec.h"
#include "modelstore/exp_file.h"
#include "modelstore/exp_interpart.h"
#include "qdutilsint/expressions/exp_ui_errors.h"
#include "scriptrec/expression_group.h"
#include "src/expressions/exp_private.h"
#include "toolshelf/listwin.h"
#include "undoledger/undo.h"
#include "widgetry/dialogs/file_error.h"
#include "widgetry/dialogs/mt_filebox.h"
#include "widgetry/dialogs/mt_remembered.h"
#include "widgetry/dialogs/question.h"
#include "widgetry/session/answer.h"
#include "widgetry/windows/frame.h"

using OrvaneOpen::ExpressionCollection;

static MT_remembered<int> export_scope{JA_EXPRESSION_work_part}, import_mode{EXP_replace_existing};

// The MT_working object is gone again before the caller shows a message or an error dialog, since
// it lives only in this function.
static int while_working(const std::function<int()>& work) {
    const MT_working working("");
    return work();
}

// ---- Export ----
static void export_to_file(const MT_items& options, const std::function<int(const std::string& file)>& write) {
    const char* const failure = nat110("Could not export the expressions (failure to write file).");
    std::string file;
    // A code of 0 or above ends the loop, with the success message or an error box. A negative
    // code shows the error dialog and then brings the file box back, with the same file string
    // passed in again.
    while (BUI_create_filebox(BUI_export_expressions_box, nat110("Enter name of file to export the expressions to"),
                              nat110("Export Expressions File"), &file, options) == MT_OK) {
        const int code = while_working([&] { return write(file); });
        if (code == 0) return mtStatusAreaImmediate(nat110("Expressions exported successfully"));
        if (code > 0) return EXP_UI_show_error_box(failure, code);
        mtCFIErrorDialog(failure, code);
    }
}

void EXP__export(tag_t part, JA_EXPRESSION_sort_type sort_type) {
    // The chosen row reaches the journalled call as the plain int in export_scope, so the order of
    // these rows has to agree with the values of the scope.
    const MT_rows scopes{"Work Part", "All in Assembly Tree", "All Parts"};
    export_to_file({{MT_OPTION_MENU, "Export Options", &export_scope.value, export_scope.note(), scopes}},
                   [=](const std::string& file) {
                       // A static is not captured by [=]: export_scope is read when the lambda
                       // runs, after the box has closed, and so has the scope just picked there.
                       return ExpressionCollection.ExportToFile.journalled(part, export_scope, file, sort_type);
                   });
}
void EXP__export(edit_exp_data_s* data) { EXP__export(EXP__ask_record_part(data), data->sort_type); }

int EXP_UI__export_expression_groups(tag_t part, EXP_sort_t sort_type, std::vector<QDS::ExpJq::ExpGroup*>& groups) {
    std::vector<tag_t> tags;
    // Empties the caller's vector at once, even if the user then cancels the box. From here on
    // only the tags are needed.
    for (const auto* group : std::exchange(groups, {})) tags.push_back(ExpGroupPtrToTag(group));
    export_to_file({}, [&](const std::string& file) {
        return OrvaneOpen::ExpressionGroupCollection.ExportToFile.journalled(part, tags, file, sort_type);
    });
    // Also 0 after a cancelled box or a failed write, which export_to_file has already shown to
    // the user.
    return 0;
}

// ---- Import ----
static const char* import_title() { return nat110("Import Expressions"); }

// Needs a result with at least one error. If nothing was imported, the answer is false without a
// question. If the mark no longer exists, nothing could be rolled back, so the message offers no
// undo. Otherwise the user decides, and on false the caller undoes the import.
static bool is_kept_despite_errors(const EXP_import_result_s& result, int mark) {
    {
        // The block closes the listing device before one of the dialogs below opens.
        const BASE_LISTWIN_device device;
        for (const std::string& line : result.errors) base_ListWin_AddLine(line);
    }
    if (!result.any_imported) {
        mtErrorDialog(import_title(), {nat110("No expressions were imported.")});
        return false;
    }
    const char* const some_failed = nat110("Some expressions failed to import.");
    if (!UNDO_QD_ask_mark_exist(mark)) return mtMessage(import_title(), {some_failed}) == MT_OK;
    return mtWarningDialog(import_title(),
                           {some_failed, "", nat110("Do you want to continue?"),
                            nat110("(If you choose 'No', the entire import operation will be undone.)")},
                           MT_yes_or_no()) == MT_OK;
}

using Names = std::vector<std::string>;

// An assembly's file has the sizes of its parts, too, many of which have a "height" or a "Hole(4)".
static std::string name_from(tag_t part, tag_t expression, const std::string& of_feature = "") {
    // With of_feature " of Hole(4)", an expression "hole4_x" owned by another part "arm" becomes
    // "hole4_x of Hole(4) of arm"; if it belongs to the given part, the last piece is left out.
    const tag_t own = PART_ask_part_of_object(expression);
    return TAG_ask<QDS::EXP_generic>(expression)->GetVarName() + of_feature +
           (own == part ? "" : " of " + PART_name_for_display(own));
}

// Names that the system gives, such as "hole4_x", may mean another feature's size than they did where the file is from.
static Names name_replaced(tag_t part, const std::vector<tag_t>& replaced) {
    Names names;
    for (const tag_t tag : replaced) {
        const auto* expression = TAG_ask<QDS::EXP_generic>(tag);
        if (!EXP_is_a_system_exp(expression))
            names.push_back(name_from(part, tag));
        else
            for (const FEATURE_RECORD* feature : EXP_ask_features_of_exp(expression))
                names.push_back(name_from(part, tag, " of " + feature->GetUserObjectName()));
    }
    return names;
}

// All of them: in the sentence, or where that would be too long, in the listing window.
static std::string list_all(const std::string& heading, const Names& names) {
    // Twelve names still go into the sentence. With thirteen, the window gets the heading and the
    // names, and the sentence says "13 listed expressions" instead.
    if (names.size() <= 12) return heading + " " + UI_list(names);
    const BASE_LISTWIN_device device;
    base_ListWin_AddLine(heading);
    for (const std::string& name : names) base_ListWin_AddLine("  " + name);
    return heading + " " + std::to_string(names.size()) + nat110(" listed expressions");
}

static void tell_what_has_changed(tag_t part, const EXP_import_result_s& result) {
    Names kept, fixed, own;
    for (const tag_t expression : result.kept) kept.push_back(name_from(part, expression));
    for (const tag_t expression : result.fixed) fixed.push_back(name_from(part, expression));
    for (const auto& [expression, used] : result.own_sizes)  // the file's part may have another "p3"
        own.push_back(TAG_ask<QDS::EXP_generic>(used)->GetVarName() + " in " + name_from(part, expression));
    const std::pair<const char*, Names> news[] = {
        {"Replaced", name_replaced(part, result.replaced)},
        {"Kept, and not imported:", kept},
        {"Fixed values, which followed a measure or an attribute when the file was written:", fixed},
        {"Taken from the part, not from the file:", own}};
    std::string told;  // in one text, since the status area shows only the last
    // Kinds without names are skipped and the separator goes only between two kinds, so a status
    // text appears only if some list has names.
    for (const auto& [heading, names] : news)
        if (!names.empty()) told += (told.empty() ? "" : ". ") + list_all(nat110(heading), names);
    if (!told.empty()) mtStatusAreaImmediate(told);
}

void EXP__import(tag_t part, int* undo_mark, bool* undo_mark_set) {
    // Taken before the first attempt; a higher count after an attempt brings the message about
    // parts that are not fully loaded.
    const int logged_parts = EXP_ask_num_logged_parts();
    const MT_items options{{MT_OPTION_MENU, "Import Options", &import_mode.value, import_mode.note(),
                            MT_rows{"Replace Existing", "Keep Existing", "Delete Imported"}}};
    const auto forget_mark = [&] {
        *undo_mark_set = false;
        *undo_mark = 0;
    };
    std::string file;
    while (BUI_create_filebox(BUI_import_expressions_box, nat110("Specify expressions file to import"),
                              nat110("Import Expressions File"), &file, options) == MT_OK) {
        // Must be asked before EXP__ensure_exp_mark, which may set the caller's mark. If the
        // caller already had a live one, this import gets a second mark of its own, so that
        // refusing it leaves the earlier edits alone. Otherwise the caller's new mark serves for
        // both.
        const bool had_mark = *undo_mark_set && UNDO_QD_ask_mark_exist(*undo_mark);
        EXP__ensure_exp_mark(undo_mark, undo_mark_set);
        const int own_mark = had_mark ? EXP__set_mark(import_title()) : *undo_mark;
        EXP_import_result_s result;
        const int code = while_working(
            [&] { return ExpressionCollection.ImportFromFile.journalled(part, file, import_mode, &result); });
        if (code) {
            mtCFIErrorDialog(nat110("The specified file could not be imported (failure to read file)."), code);
            EXP__delete_mark(own_mark);
            if (!had_mark) forget_mark();
        }
        if (EXP_ask_num_logged_parts() > logged_parts)
            mtMessage(
                import_title(),
                {nat110("By importing these expressions you have modified parts that are not fully loaded"),
                 nat110("To see your changes, load the parts fully using the Expressions dialog's 'Open' option.")});
        // Only now, since a failed read may have logged parts too and the message above should
        // still appear.
        if (code) continue;
        const bool is_kept = result.errors.empty() || is_kept_despite_errors(result, own_mark);
        if (!is_kept && UNDO_QD_ask_mark_exist(own_mark)) EXP__undo_to_mark(own_mark);
        // A kept import under an older mark gives up its own mark and can be undone with the
        // earlier edits. A kept import without an older one leaves its mark to the caller. A
        // refused import always loses its mark, and the caller's fields are cleared if the mark
        // was theirs.
        if (had_mark || !is_kept) EXP__delete_mark(own_mark);
        if (!had_mark && !is_kept) forget_mark();
        if (is_kept) tell_what_has_changed(part, result);
        return;
    }
}

void EXP__import(edit_exp_data_s* data) {
    EXP__import(EXP__ask_record_part(data), &data->undo_mark, &data->undo_mark_set);
    // Done after a cancelled or refused import as well, since the call above returns nothing that
    // would tell them apart.
    EXP__refill_expression_list({EXP_refill_dialog, data});
}
