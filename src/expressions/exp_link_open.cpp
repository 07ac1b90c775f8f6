// Loading the parts that expressions refer to, or have changed.
#include <algorithm>

#include "corebase/error.h"
#include "modelstore/part_file.h"
#include "qdutilsint/expressions/exp_links.h"
#include "src/expressions/exp_link_parts.h"
#include "src/expressions/exp_private.h"
#include "toolshelf/load_status.h"
#include "widgetry/dialogs/mt.h"
#include "widgetry/dialogs/mt_remembered.h"
#include "widgetry/dialogs/mt_response.h"

static const char* const source = "exp_ui_int_utils";

using Parts = std::vector<EXP_referenced_part_s>;
// The values are the row numbers of the option menu in EXP__open_linked_for_expnav, so the two
// must keep the same order.
enum { all_modified, all_referenced };
// Static, so the kind chosen last is still in force when the dialog is opened again.
static MT_remembered<int> load_kind{all_modified};

static void trace(const char* function, const Parts& parts) {
    if (!EXP__traces_references()) return;
    for (int index = 0; const EXP_referenced_part_s& part : parts)
        ERROR_lprintf("%s ( %d: %u\n    %s\n    %s\n", function, index++, part.part, part.name.c_str(),
                      part.display_name.c_str());
}

static Parts get_part_names(tag_t part) {
    Parts parts;
    // The modified parts come from the log and do not depend on the given part. The referenced
    // ones are those of the given part, less the ones already fully loaded, so this list shrinks
    // as parts are loaded.
    if (load_kind == all_modified) {
        for (const tag_t logged : EXP__ask_logged_parts())
            parts.push_back(
                {QDS::ExpJq::AskInternalNameOfPart(logged), PART_name_for_display(PART_simple_name, logged), logged});
    } else if (load_kind == all_referenced) {
        parts = EXP__ask_referenced_parts(part);
        std::erase_if(parts, [](const EXP_referenced_part_s& other) { return PART_is_part_fully_loaded(other.part); });
    } else {
        ERROR_internal(source, __LINE__, "Bad load type %d\n", load_kind.value);
    }
    trace("get_part_names", parts);
    return parts;
}

static void load(tag_t user, const Parts& parts) {
    constexpr int stopped_by_user = 1021496;
    // Tags and files run in parallel: entry i of both describes the same part.
    std::vector<tag_t> tags;
    std::vector<std::string> files;
    for (const EXP_referenced_part_s& part : parts) {
        tags.push_back(part.part);
        files.push_back(part.name);
    }
    KQ_PART_load_status_s status;
    try {
        PART_ensure_parts_fully_loaded(tags, files, &status);
    } catch (const QDS::Error::Exception& error) {
        // A stop by the user is no failure: the function goes on and reports the status gathered
        // so far. Other errors are rethrown.
        if (error.GetCode() != stopped_by_user) ERROR_rethrow_severe(source);
    }
    // Asked anew after loading. A reference that still has no part, although its file was
    // requested and a part of that file name is now open, has met a different part under the same
    // name, and the user is told so through the load status.
    for (const EXP_referenced_part_s& other : EXP__ask_referenced_parts(user))
        if (!other.part && std::ranges::count(files, other.name) && PART_ask_part_of_filename(other.name))
            status.entries.push_back({other.name, PART_is_another});
    if (!status.entries.empty()) PART_process_load_status(status);
}

void EXP__open_linked_for_expnav(edit_exp_data_s* data) {
    constexpr int load_all = 3;
    const tag_t part = EXP__ask_record_part(data);
    // Shared by the callbacks below. Rows selected in the dialog are indexes into listed, so
    // listed and the displayed rows must be replaced together, as fill does.
    Parts listed, selected;
    int first_selected = -1;
    const auto fill = [&](DLG_cb_data_s* dialog, QDUI_value_cb_s*) {
        listed = get_part_names(part);
        MT_rows names;
        for (const EXP_referenced_part_s& other : listed) names.push_back(other.display_name);
        // The address of first_selected serves to find the list item.
        mtChangeItemRows(dialog, MT_find_item(dialog, &first_selected), names);
    };
    // Copies the selection out while the dialog still exists, because after OK the loading starts
    // when the dialog has closed.
    const auto take_selection = [&](DLG_cb_data_s* dialog, QDUI_value_cb_s*) {
        selected.clear();
        for (const int row : mtQueryList(dialog, MT_find_item(dialog, &first_selected)))
            selected.push_back(listed[row]);
        trace("part_load_ok_apply_callback", selected);
    };
    const auto apply = [&](DLG_cb_data_s* dialog, QDUI_value_cb_s* value) {
        take_selection(dialog, value);
        load(part, selected);
        // Filled again after loading, so that parts now fully loaded drop out of the referenced
        // list.
        fill(dialog, value);
    };
    const int response = mtDialogExtended(nat110("Choose parts to load"), nat110("Open Referenced Parts"),
                                          {{MT_OPTION_MENU, "Parts", &load_kind.value, load_kind.note(),
                                            MT_rows{"All Modified", "All Referenced"}, MT_on(MT_CHANGED, fill)},
                                           {MT_MULTIPLE_LIST, "Names", &first_selected},
                                           MT_make_response_button("Load All Parts in List", load_all),
                                           {MT_START_CB, fill},
                                           {MT_APPLY_CB, apply},
                                           {MT_OK_CB, take_selection}});
    if (response == MT_OK) {
        load(part, selected);
    } else if (response == load_all) {
        load_kind.settle(true);
        // Builds the list afresh for the current kind and ignores the selection.
        load(part, get_part_names(part));
    } else if (response != MT_BACK && response != MT_CANCEL) {
        ERROR_internal(source, __LINE__, "Illegal response %d from dialog", response);
    }
}
