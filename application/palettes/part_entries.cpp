// Palette entries that stand for part files: applying one displays the part.
#include "application/palettes/entry_file.h"
#include "application/start.h"
#include "corebase/error.h"
#include "groupaid/ui_assy.h"
#include "modelstore/part_errors.h"
#include "modelstore/part_file.h"
#include "modelstore/part_names.h"
#include "qdutilsint/palettes/edited_table.h"
#include "qdutilsint/palettes/entry_class.h"
#include "qdutilsint/palettes/palette_file.h"
#include "toolshelf/replace.h"
#include "userwords/user.h"
#include "widgetry/dialogs/mt_filebox.h"

static bool open_part(XERCES_DOM_node* data, tag_t, double*, tag_t) {
    const std::string file = ask_entry_file(data);
    if (file.empty()) throw UI_refused("The entry names no part.");
    return UI_PAL_check_safe_to_open_part(file) && UI_ASSY_show_part(file) != NULL_TAG;
}

// ---- New ones ----
static int ask_for_part(const char* title, std::string* file) {
    constexpr char cue[] = "Choose the part to open";
    const REPLACE_return_code_t answer = REPLACE_open_as_dialog(title, cue, file);
    if (answer == REPLACE_go_on) return BUI_create_filebox(BUI_open_box, cue, title, file);
    return answer == REPLACE_done ? MT_OK : MT_CANCEL;
}

static bool choose_part(XERCES_DOM_ctx* palette, XERCES_DOM_node* entry, const char*) {
    constexpr char title[] = "New Entry";
    std::string file;
    for (;;) {
        if (ask_for_part(title, &file) != MT_OK) return false;
        file = PART_resolve_file_spec(file);  // the entry starts from another folder
        if (PART_file_exists_already(file)) break;
        mtErrorDialog(title, {ERROR_decode(PART_not_found)});
    }
    set_entry_file(palette, PAL_ask_entry_object_data(entry), file);
    XERCES_DOM_node* presentation = PAL_ask_entry_presentation(entry);
    pvtbl_qdxml::set_attribute(presentation, "name", PART_get_leaf(file).c_str());
    XERCES_DOM_node* preview = PAL_ask_subnode(presentation, "PreviewImage");
    pvtbl_qdxml::set_attribute(preview, "location", file.c_str());
    pvtbl_qdxml::set_attribute(preview, "type", "QDPart");
    return true;
}

// ---- Changing ----
static bool offer_file(void* table, XERCES_DOM_node* data, const char*) {
    PAL_edited_item_s* file = PAL_create_edited_item("Filename", "Part File", PAL_EIT_FILE_STRING);
    file->text = ask_entry_file(data);
    file->browse_title = "Edit Entry";
    file->browse_prompt = "Choose the part to open";
    file->browse_patterns = {"*.prt"};
    return PAL_insert_edited_item(static_cast<PAL_edited_table_s*>(table), file, -1) >= 0;
}
static bool take_file(void* table, XERCES_DOM_ctx* palette, XERCES_DOM_node* data, const char*) {
    const auto* file = PAL_find_edited_item_by_name(static_cast<PAL_edited_table_s*>(table), "Filename");
    if (!file) return false;
    const std::string& text = file->text;
    if (text != ask_entry_file(data))  // from the user's folder, as for a new entry
        set_entry_file(palette, data, text.empty() ? "" : PART_resolve_file_spec(text));
    return true;
}

static int fall_anywhere(XERCES_DOM_node*, SEL_filter_s*, void*) { return 1; }

static void register_classes() {
    PAL_entry_class_data_s data;
    PAL_init_entry_class_data(&data, "Bookmark", open_part);
    data.display_name = "Bookmark";
    data.edit_data = offer_file;
    data.apply_edit_data = take_file;
    data.drop_filter = fall_anywhere;
    PAL_register_entry_class(&data);
    PAL_init_entry_class_data(&data, "Inferred", open_part);
    data.display_name = "Part";
    data.edit_data = offer_file;
    data.apply_edit_data = take_file;
    data.drop_filter = fall_anywhere;
    data.new_entry = choose_part;
    data.flags |= PAL_class_offered;
    PAL_register_entry_class(&data);
}
static const SessionStep step{{.name = "part entries", .start = register_classes}};
