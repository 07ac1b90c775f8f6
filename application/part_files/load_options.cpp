#include "application/part_files/load_options.h"

#include <sstream>

#include "corebase/cfi_directory.h"
#include "modelstore/part_file.h"
#include "widgetry/dialogs/mt.h"

MENU_return_code_t edit_load_options() {
    PART_load_options_s options = ASSY_ask_load_options();
    std::string folders;
    for (const std::string& folder : options.directories) folders += (folders.empty() ? "" : ";") + folder;
    const MT_items items{
        {MT_OPTION_MENU, "Look", &options.search, MT_rows{"Beside the Assembly", "In Search Folders", "Where Saved"}},
        {MT_TEXT, "Search Folders", &folders},
        {MT_TOGGLE, "Load Components", &options.components}};
    if (mtDialogExtended("Where are an assembly's components? Put \";\" between folders.", "Load Options", items) !=
        MT_OK)
        return MENU_CANCEL;
    options.directories.clear();
    std::istringstream stream(folders);
    for (std::string folder; std::getline(stream >> std::ws, folder, ';');)
        if (!folder.empty()) options.directories.push_back(CFI_make_full(folder));
    ASSY_ask_load_options() = options;
    return MENU_OK;
}
