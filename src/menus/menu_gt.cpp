/*
 * Runs two modal prompts, one for a name and one for a file name, and copies the answer into the
 * caller's char buffer; both turn the dialog's response into a menu return code.
 */
#include "qdutilsint/menus/menu_gt.h"

#include <cstring>

#include "corebase/cfi.h"
#include "corebase/error.h"
#include "corebase/text.h"
#include "src/menus/chooser.h"
#include "widgetry/dialogs/mt_filebox.h"
#include "widgetry/dialogs/mt_text_limit.h"

using namespace QDS::Menus;

MENU_return_code_t MENU_get_name(char* const cue, char* name) {
    // One byte is kept for the terminator, so that the strcpy below fits the buffer.
    constexpr int most = MENU_name_size - 1;
    std::string text(STR_cut(name, most));
    const int response = mtDialogExtended(
        cue, "Enter Name", {{MT_TEXT, "Name", &text, MT_attribute(MT_MOST_BYTES, most)}, nav_buttons(true)});
    std::strcpy(name, response == MT_OK ? text.c_str() : "");
    return to_return_code(response);
}

MENU_return_code_t MENU_display_file_menu(MENU_msg_s* message, char* label, char*, char*, int* length,
                                          char* file_name) {
    std::string prompt = message->text, name = file_name;
    if (prompt.empty()) ERROR_internal("menu_gt", __LINE__, "NULL message to get_prompt_from_message");
    std::erase(prompt, '*');
    int response;
    // The box returns with the name still in it until the name and its terminator fit; any
    // response but MT_OK leaves file_name unchanged.
    while ((response = BUI_create_filebox(BUI_open_box, prompt, label, &name)) == MT_OK &&
           name.size() >= MENU_file_name_size)
        mtErrorDialog(label, {ERROR_decode(CFI_bad_name)});
    if (response == MT_OK) std::strcpy(file_name, name.c_str());
    *length = static_cast<int>(std::strlen(file_name));
    return to_return_code(response);
}
