// The popup menu of a thumbnail list.
#pragma once
#include <memory>
#include <string>
#include <vector>

struct UICOM_thumbnail_popup_menu_s;

enum UICOM_thumbnail_popup_menu_type_e {
    UICOM_menu_command = 0,
    UICOM_menu_toggle = 1,
    UICOM_menu_separator = 2,
    UICOM_menu_cascade = 3
};
enum { UICOM_menu_insensitive = 0x1, UICOM_menu_checked = 0x2 };  // flags

struct UICOM_thumbnail_popup_menu_item_s {
    std::string command, label, bitmap;  // a separator has none of them
    int type = UICOM_menu_command;
    unsigned flags = 0;
    std::unique_ptr<UICOM_thumbnail_popup_menu_s> subitems{};
};
struct UICOM_thumbnail_popup_menu_s {
    std::vector<std::unique_ptr<UICOM_thumbnail_popup_menu_item_s>> item_list;
};
