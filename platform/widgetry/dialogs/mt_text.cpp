#include "widgetry/dialogs/mt_text.h"

#include <algorithm>

#include "corebase/text.h"
#include "widgetry/dialogs/mt_internal.h"

std::size_t MT_ask_text_insert_position(DLG_cb_data_s* dialog, int item) {
    return dialog->item(item).editing.insert_position;
}
void MT_text_set_selection(DLG_cb_data_s* dialog, int item, std::size_t start, std::size_t end) {
    MT_editing_s& editing = dialog->item(item).editing;
    const std::size_t size = dialog->item(item).shown.size();
    editing.selection_end = std::min(end, size);
    editing.selection_start = std::min(start, editing.selection_end);
    editing.insert_position = editing.selection_start;
}
void MT_insert_text(DLG_cb_data_s* dialog, int item, const std::string& text) {
    MT_item_s& field = dialog->item(item);
    MT_editing_s& editing = field.editing;
    const std::size_t start = std::min(editing.insert_position, field.shown.size());
    field.shown.erase(start, editing.selection_end - editing.selection_start);
    const std::size_t present = QDS::UString(field.shown).size();
    const std::string_view fitting =
        STR_cut(text, text.size(), editing.most_characters - std::min(present, editing.most_characters));
    field.shown.insert(start, fitting);
    editing.insert_position = start + fitting.size();
    editing.selection_start = editing.selection_end = 0;
    MT_write(field.data, field.shown);
    MT__tell(dialog, item, MT_CHANGED);
}
void MT_show_autocomplete_options(DLG_cb_data_s* dialog, int item, const MT_rows& texts) {
    dialog->item(item).editing.options = texts;
}
