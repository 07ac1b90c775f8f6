/*
 * Edits the text of a field at its insert position and selection, both counted in bytes. An
 * insertion builds the whole new text first and checks it against the field's limits. Only a text
 * that fits is stored, written to the bound data and told to the callbacks.
 */
#include "widgetry/dialogs/mt_text.h"

#include <algorithm>

#include "corebase/l10n.h"
#include "corebase/text.h"
#include "widgetry/dialogs/message.h"
#include "widgetry/dialogs/mt_internal.h"
#include "widgetry/dialogs/mt_text_limit.h"

std::size_t MT_ask_text_insert_position(DLG_cb_data_s* dialog, int item) {
    return dialog->item(item).editing.insert_position;
}
void MT_text_set_selection(DLG_cb_data_s* dialog, int item, std::size_t start, std::size_t end) {
    MT_editing_s& editing = dialog->item(item).editing;
    const std::size_t size = dialog->item(item).shown.size();
    // The end is fitted to the text first and the start to the end, so a start behind the end
    // gives an empty selection there.
    editing.selection_end = std::min(end, size);
    editing.selection_start = std::min(start, editing.selection_end);
    editing.insert_position = editing.selection_start;
}
std::string MT_describe_excess(const MT_item_s& field, const std::string& text) {
    const auto limit = std::ranges::find(field.attributes, MT_MOST_BYTES, &MT_attribute::code);
    const std::size_t bytes = limit == field.attributes.end() ? text.size() : limit->values.at(0);
    // A text that is already too long raises the limit to its own length: with a limit of 10, a
    // field holding 14 characters takes 14 but not 15.
    const std::size_t most = std::max(field.editing.most_characters, QDS::UString(field.shown).size());
    const std::size_t characters = QDS::UString(text).size(), fitting = QDS::UString(STR_cut(text, bytes, most)).size();
    if (fitting == characters) return "";
    return QDS::UString::format(nat110("This text is too long: it has %d characters, and %d fit."), characters, fitting)
        .to_locale();
}
bool MT__insert_text(DLG_cb_data_s* dialog, int item, const std::string& text) {
    MT_item_s& field = dialog->item(item);
    MT_editing_s& editing = field.editing;
    // The shown text may have become shorter since the position was set; replace() throws for a
    // start beyond the end.
    const std::size_t start = std::min(editing.insert_position, field.shown.size());
    std::string whole = field.shown;
    whole.replace(start, editing.selection_end - editing.selection_start, text);
    if (const std::string excess = MT_describe_excess(field, whole); !excess.empty()) {
        mtStatusAreaImmediate(excess);
        return false;
    }
    field.shown = std::move(whole);
    editing.insert_position = start + text.size();
    editing.selection_start = editing.selection_end = 0;
    // Written before the callbacks run, so that they find the new text in the bound data.
    MT_write(field.data, field.shown);
    MT__tell(dialog, item, MT_CHANGED);
    return true;
}
void MT_insert_text(DLG_cb_data_s* dialog, int item, const std::string& text) { MT__insert_text(dialog, item, text); }
void MT_show_autocomplete_options(DLG_cb_data_s* dialog, int item, const MT_rows& texts) {
    dialog->item(item).editing.options = texts;
}
