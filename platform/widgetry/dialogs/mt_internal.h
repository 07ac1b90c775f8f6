// What the source files of the dialog toolkit share.
#pragma once
#include "widgetry/dialogs/mt_component_type.h"

inline constexpr const char* MT__source = "mt";  // of assertions

inline constexpr struct {
    int response, callback;
} MT__nav_buttons[MT_nav_button_count] = {
    {MT_OK, MT_OK_CB}, {MT_APPLY, MT_APPLY_CB}, {MT_BACK, MT_BACK_CB}, {MT_CANCEL, MT_CANCEL_CB}};

// A field without a label goes by the label in its row, and so does a button that shows a bitmap. Failing that,
// it goes by the label of the item that holds its component.
void MT__link_captions(MT_items& items);
const MT_item_s* MT__find_complaint(const MT_item_s& item);  // itself or one inside it, where the user can mend it
int MT__find_only(const DLG_cb_data_s* dialog, int kind);    // none, or a second one, is an internal error
bool MT__is_on_screen(DLG_cb_data_s* dialog);
std::optional<int> MT__tell(DLG_cb_data_s* dialog, int item, int reason);  // the item's callbacks, of what it shows
// Over the selection, as if typed. False: the text gets too long, and the user was told.
bool MT__insert_text(DLG_cb_data_s* dialog, int item, const std::string& text);
// Runs the callbacks that the dialog itself has of a kind, after those of its components.
std::optional<int> MT__raise(DLG_cb_data_s* dialog, int kind, int reason = MT_ANY_REASON);

void MT__settle(DLG_cb_data_s* dialog, int response);  // what its items remember

void MT__apply_rules();  // of the items in every open dialog, when the user's step is over

bool MT__takes_value(MT_TYPE type, const MT_data_t& value);
template <class... Arguments>
std::optional<MT_word_t> MT__call(MT_component_s* component, int id, Arguments... arguments) {
    return MT_call_component_function(component->header.type, id, {(MT_word_t)component, (MT_word_t)arguments...});
}
