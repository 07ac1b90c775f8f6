// Keys that do something while a dialog is in front.
#pragma once
#include <functional>

struct DLG_cb_data_s;

struct MT_key_s {
    int code, modifier;
    bool operator==(const MT_key_s&) const = default;
};
constexpr MT_key_s MT_synchronize_key{8192, 1};

void MT_add_dialog_accelerator(DLG_cb_data_s* dialog, MT_key_s key, std::function<void()> action);  // goes with it
bool MT_press_accelerator(MT_key_s key);  // false: no dialog in reach has it
