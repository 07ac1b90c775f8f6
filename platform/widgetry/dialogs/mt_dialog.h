// Dialogs and the loops that run them.
#pragma once
#include <array>
#include <optional>

#include "widgetry/dialogs/mt_item.h"

struct MT_attributes_s {
    int dialog_id = 0;
};
inline void MT_init_attributes(MT_attributes_s* attributes, int dialog_id) { *attributes = {dialog_id}; }

// A dialog, or the part of one that belongs to a component. Both number their items from 0.
struct DLG_cb_data_s : std::enable_shared_from_this<DLG_cb_data_s> {
    MT_items items;
    DLG_cb_data_s* owner = nullptr;  // of a part: what is around it, and the item there that holds the component
    int owner_item = 0;
    MT_component_s* component = nullptr;
    std::string cue, title;  // of a whole dialog
    MT_attributes_s attributes;
    bool modal = false;
    bool in_graphics = false;  // floats beside the model: behind all dialogs, and never out of reach
    std::array<bool, MT_nav_button_count> buttons{true, false, false, true};  // which can be pressed
    std::optional<int> response;
    std::vector<std::pair<DLG_cb_data_s*, int>> ruled_items;  // those with rules, also in the parts
    int running_callbacks = 0;                                // one within the other

    MT_item_s& item(int number);  // a number that it doesn't have is an internal error
    ~DLG_cb_data_s();
};
DLG_cb_data_s* MT_ask_whole_dialog(DLG_cb_data_s* part);
int MT_ask_dialog_vis(DLG_cb_data_s* dialog);  // 0 while it is on the screen

int mtDialogExtended(const std::string& cue, const std::string& title, const MT_items& items,
                     const MT_attributes_s& attributes = {});
void mtEndEventLoop(DLG_cb_data_s* dialog, int response);  // the first response given holds

// A persistent dialog lives without a loop. It is taken down when the user's step is over: what its items point to must
// live until its MT_DESTROY_CB.
DLG_cb_data_s* MT_create_persistent_dialog(const std::string& cue, const std::string& title, const MT_items& items,
                                           const MT_attributes_s& attributes = {});
void MT_manage_persistent_dialog(DLG_cb_data_s* dialog);
void MT_unmanage_persistent_dialog(DLG_cb_data_s* dialog);
void MT_delete_persistent_dialog(DLG_cb_data_s* dialog);

// The front one first. Whoever carries out a step holds them meanwhile, since a callback may delete them.
std::vector<std::shared_ptr<DLG_cb_data_s>> MT_dialogs_in_reach();
std::optional<int> MT_run_callbacks(DLG_cb_data_s* dialog, int item, QDUI_value_cb_s* value);  // the last answer
