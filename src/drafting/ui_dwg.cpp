/*
 * Shows a modal list of a part's drawings and hands the choice back through the caller's pointers.
 * The callbacks share one List on the stack of UI_DWG_create_dwg_dialog: construction fills its
 * entries, each selection change recomputes selected, and dwg_ok copies selected into a new array.
 * A double click writes the result inside its callback, while OK writes it after the event loop
 * has returned.
 */
#include "qdutilsint/drafting/ui_dwg.h"

#include <algorithm>

#include "corebase/error.h"
#include "corebase/sm.h"
#include "sheetwork/dwg.h"
#include "widgetry/dialogs/mt_list.h"

using List = UI_DWG_drawing_list_head_s;

static constexpr const char* source = "ui_dwg_qdutilsint";
// The list has to stay the first of the dialog's items, as list_item is its index.
static constexpr int list_item = 0, double_clicked = 4;

void dwg_post_constructor_cb(DLG_cb_data_s* dialog, List* list) {
    for (const tag_t drawing : DWG_ask_drawings(list->part))
        if (list->include_current || drawing != DWG_ask_current_drawing())
            list->entries.push_back({OM_ask_user_name(drawing), drawing});
    // Sorting has to come before the insertion: row n of the list is then entries[n], which
    // fill_dwg_list relies on.
    std::ranges::sort(list->entries, {}, &List::Entry::name);
    for (const auto& [name, drawing] : list->entries)
        mtInsertListItems(dialog, list_item, MT_LIST_END, {name}, list->preselected.contains(drawing));
    select_dwg_cb(dialog, list);
}

void fill_dwg_list(DLG_cb_data_s* dialog, List* list) {
    list->selected.clear();
    for (const int row : mtQueryList(dialog, list_item)) list->selected.push_back(list->entries.at(row).drawing);
}

int select_dwg_cb(DLG_cb_data_s* dialog, List* list) {
    fill_dwg_list(dialog, list);
    mtChangeNavButtonSensitivity(dialog, MT_OK_BUTTON, !list->selected.empty());
    return 0;
}

int double_click_cb(DLG_cb_data_s* dialog, List* list) {
    dwg_ok(list);
    mtEndEventLoop(dialog, double_clicked);
    return 1;
}

void dwg_ok(List* list) {
    *list->num_dwgs = static_cast<int>(list->selected.size());
    *list->dwgs = list->selected.empty() ? nullptr : SM_alloc_array<tag_t>(list->selected.size());
    // With nothing selected this copies no element, so the null pointer isn't written through.
    std::ranges::copy(list->selected, *list->dwgs);
    terminate_drawing_dialog(list);
}

void dwg_panic_cb(DLG_cb_data_s*, List* list) { terminate_drawing_dialog(list); }

void terminate_drawing_dialog(List* list) {
    list->entries.clear();
    list->preselected.clear();
}

void UI_DWG_create_dwg_dialog(const char* cue, const char* title, UI_DWG_selection_type_e selection_type, tag_t part,
                              bool include_current, int* response, int* num_dwgs, tag_t** dwgs) {
    List list{.include_current = include_current, .part = part, .num_dwgs = num_dwgs, .dwgs = dwgs};
    if (ERROR_check(*dwgs ? *num_dwgs > 0 : *num_dwgs == 0, source,
                    "(*num_dwgs == 0 && *dwgs == 0) || (*num_dwgs > 0 && *dwgs != 0)"))
        list.preselected = {*dwgs, *dwgs + *num_dwgs};
    ERROR_check(part != NULL_TAG, source, "!(part == ((tag_t)0))");
    // The old array is freed only after its tags have gone into preselected. From here the caller
    // holds null and 0, which is also what a cancelled dialog leaves.
    SM_free(*dwgs);
    *dwgs = nullptr;
    *num_dwgs = 0;
    if (selection_type != UI_DWG_single_selection && selection_type != UI_DWG_multiple_selection)
        ERROR_internal(source, __LINE__, "UI_DWG - unknown list box type");

    const auto with_list = [&](auto callback) {
        return [&list, callback](DLG_cb_data_s* dialog, auto*) { return callback(dialog, &list); };
    };
    const MT_items items{
        {selection_type == UI_DWG_single_selection ? MT_LIST : MT_MULTIPLE_LIST, "",
         MT_on(MT_CHANGED, with_list(select_dwg_cb)), MT_on(MT_DOUBLE_CLICK, with_list(double_click_cb))},
        {MT_START_CB, with_list(dwg_post_constructor_cb)},
        {MT_PANIC_CB, with_list(dwg_panic_cb)}};
    *response = mtDialogExtended(cue ? cue : "", title ? title : "", items);
    if (*response == MT_OK) dwg_ok(&list);
    // Translated only after the test above: a double click has already run dwg_ok, and a second
    // run would allocate another array and lose the first.
    if (*response == double_clicked) *response = MT_OK;
}
