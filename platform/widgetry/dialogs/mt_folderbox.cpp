/*
 * Runs a box where the user types a folder or walks through the tree by a list. Both items work on
 * local variables that the callbacks share, and the caller's folder is written only after OK.
 */
#include "widgetry/dialogs/mt_folderbox.h"

#include "corebase/cfi.h"
#include "corebase/cfi_directory.h"

static MT_rows list_folders(const std::string& folder) {
    MT_rows folders;
    CFI_list_directories(CFI_make_full(folder), &folders);  // one that can't be read shows nothing
    for (std::string& name : folders) name = CFI_split_filespec(name).name;
    // Put in after the listing, so even an unreadable folder offers the way up.
    folders.insert(folders.begin(), "..");
    return folders;
}

int MT_create_folder_box(const std::string& cue, const std::string& title, std::string* folder) {
    constexpr int none = -1;
    std::string shown = CFI_make_full(*folder);
    int row = none;
    const auto refresh = [&](DLG_cb_data_s* box, auto*) {
        // The old number would point into rows that are about to be replaced.
        row = none;
        mtChangeItemRows(box, MT_find_item(box, &row), list_folders(shown));
        MT_show_values(box);
    };
    const auto go = [&](DLG_cb_data_s* box, QDUI_value_cb_s* value) {
        const std::string name = box->item(MT_find_item(box, &row)).rows.at(row);
        const std::string above = CFI_split_filespec(shown).directory;
        // From /a/b the row c leads to /a/b/c, and .. leads to /a. At the top nothing is above,
        // and shown stays.
        shown = name != ".." ? CFI_merge_filespec(shown, name) : above.empty() ? shown : CFI_make_full(above);
        refresh(box, value);
    };
    const auto accept = [&](auto*, auto*) {
        // True counts as 1 and lets OK end the box; false counts as 0 and keeps it open.
        if (CFI_ask_directory_exist(CFI_make_full(shown)) == 0) return true;
        mtErrorDialog(title, {"There is no such folder."});
        return false;
    };
    const MT_items items{{MT_TEXT, "Folder", &shown, MT_on(MT_CHANGED, refresh)},
                         {MT_LIST, "Folders", &row, list_folders(shown), MT_on(MT_CHANGED, go)},
                         {MT_OK_CB, accept}};
    const int response = mtDialogExtended(cue, title, items);
    if (response == MT_OK) *folder = CFI_make_full(shown);
    return response;
}
