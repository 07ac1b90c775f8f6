// What the program does to a dialog that exists: silently, unless told to notify. A wrong item number is an internal
// error.
#pragma once
#include "widgetry/dialogs/mt_dialog.h"

struct DYN_POP_manager_list_s;

// The item that is bound to this variable or value record; none is an internal error. It spares counting items.
int MT_find_item(const DLG_cb_data_s* dialog, const void* data);

// Values are converted by way of their text. With nullptr, the item's own variable or value record is meant.
// False: what the item shows was rejected, or is no value for that variable, which stays as it is.
bool mtAskItemValue(DLG_cb_data_s* dialog, int item, MT_data_t into);
// A value that the item's variable can't take fails an assertion and changes nothing.
void mtSetItemValue(DLG_cb_data_s* dialog, int item, MT_data_t from, bool notify = false);
template <class T>
requires std::convertible_to<T*, MT_data_t>
void mtSetItemValue(DLG_cb_data_s* dialog, int item, const T* from, bool notify = false) {
    mtSetItemValue(dialog, item, MT_data_t(const_cast<T*>(from)), notify);
}

// Shows what all variables hold by now. The fields of components see to that themselves.
void MT_show_values(DLG_cb_data_s* dialog);

// For the callback of a field that rejects the user's entry. The entry stays in the field with the message, the
// variable gets back its former value, and the dialog takes no OK until the field has another.
void MT_input_validation_message(const std::string& title, const std::string& message);

void mtChangeItemLabel(DLG_cb_data_s* dialog, int item, const std::string& label);
void mtChangeItemVisibility(DLG_cb_data_s* dialog, int item, bool visible);
void mtChangeItemSensitivity(DLG_cb_data_s* dialog, int item, bool sensitive);
void mtChangeItemEditability(DLG_cb_data_s* dialog, int item, bool editable);
void MT_change_opt_menu_visibility(DLG_cb_data_s* dialog, int item, int row,
                                   bool visible);  // the others keep their numbers
void mtChangeSensWithinItem(DLG_cb_data_s* dialog, int item, int row, bool sensitive);
void MT_change_item_visual_style(DLG_cb_data_s* dialog, int item, MT_visual_style style);
std::vector<int> mtQueryList(DLG_cb_data_s* dialog, int item);  // the selected rows, from the top
void mtChangeItemRows(DLG_cb_data_s* dialog, int item, const MT_rows& rows);
void mtChangeNavButtonSensitivity(DLG_cb_data_s* dialog, MT_nav_button button, bool sensitive);
QDS::TL_tree_list* MT_ask_tree_control(DLG_cb_data_s* dialog, int item);
QDS::TL_tree_list* MT_recreate_tree_control(DLG_cb_data_s* dialog, int item);  // a new, empty one

// Recorded macros find an item by its identifier and, where that isn't enough, a text.
bool MT_is_macro_in_action();
void MT_set_macro_in_action(bool on);
bool HasVisualAssistContent();  // guided tours point at items by the same identifiers
void MT_set_visual_assist_content(bool present);
void MT_set_string_identifier(DLG_cb_data_s* dialog, int item, const std::string& identifier, const std::string& text);

void MT_set_text_tooltip(DLG_cb_data_s* dialog, int item, const std::string& text);
void MT_change_pixmap(DLG_cb_data_s* dialog, int item, const std::string& bitmap);

// Opens a popup menu, which the toolkit frees. For callbacks of a pulldown button that is pressed, or of any other item
// whose menu is requested.
void MT_show_popup_menu(DYN_POP_manager_list_s* menu);
