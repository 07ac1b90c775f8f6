// The box that asks for the name of a file. The user sets "File Type", "Filter" (with the folder) and "File Name", or
// one of "Files". All forms answer MT_OK, MT_CANCEL or MT_BACK, and only MT_OK writes the answer, which is never empty.
#pragma once
#include "widgetry/dialogs/mt.h"

enum MT_filebox_purpose_e {
    MT_for_reading,  // or for a caller that checks the name itself
    MT_for_writing   // answers no file that the user wants to keep (replace_file.h)
};

// The pattern, "parts/*.prt", gives the directory of a name that has none.
int MT_create_filebox(const std::string& cue, const std::string& title, const std::string& pattern,
                      const std::string& default_name, std::string* answer,
                      MT_filebox_purpose_e purpose = MT_for_reading);

// ---- Boxes of a kind ----
// A kind has its file types and its purpose (the tables in mt_filebox_kinds.cpp; any other number shows all files, for
// reading), and remembers the directory and the type that were last accepted.
enum BUI_filebox_kind_e {
    BUI_import_part_box = 7,
    BUI_user_feature_box = 11,
    BUI_new_part_box = 12,
    BUI_open_box = 13,
    BUI_save_box = 14,
    BUI_save_part_box = 15,
    BUI_export_expressions_box = 22,
    BUI_import_expressions_box = 23,
    BUI_part_box = 42,
    BUI_iges_box = 43,
    BUI_step_box = 44,
    BUI_dxf_box = 45,
    BUI_log_box = 51,
    BUI_dwg_box = 77,
    BUI_dxf_or_dwg_box = 78,
    BUI_save_assembly_box = 166,
    BUI_save_encrypted_box = 202,
    BUI_open_component_box = 228,
    BUI_choose_component_box = 229
};

struct MT_fsb_filter_s {
    std::string label;
    std::vector<int> types;  // of corebase/cfi.h; none for all files
};
std::vector<MT_fsb_filter_s> MT_fsb_ask_filters(int kind);
MT_filebox_purpose_e MT_fsb_ask_purpose(int kind);

std::string bui_Util_GetDFRFilterPath(int kind);  // with a delimiter at its end; at first the default directory
void bui_Util_SetDFRFilterPath(int kind, const std::string& directory);  // unless it doesn't exist
std::string bui_Util_GetDFRPath(int kind);  // the file that was last worked with, where a command has set it
void bui_Util_SetDFRPath(int kind, const std::string& file);
constexpr int MT_any_file_type = -1;
int bui_Util_GetDFRFilter(int kind);  // the filter's first file type; 0 until the user has accepted one
void bui_Util_SetDFRFilter(int kind, int file_type);

// Among the extra items: holds a callback for when the box starts, and for each change of its file type.
inline constexpr int MT_FSB_FILTER_CB = 69;

constexpr int MT_fsb_tools_menu = 2;
struct MT_fsb_tools_registration_data_s {  // gives the box a "Tools" button
    // Answers the menu, which the toolkit frees, or null. The only request is MT_fsb_tools_menu.
    DYN_POP_manager_list_s* (*function)(DLG_cb_data_s* box, int request, void* data);
    void* data;
};

struct BUI_file_dialog_attr_s {
    int kind = BUI_open_box;
    std::string cue{}, title{};
    // In: what the box starts with, if anything. Out: a full name, with the filter's extension where it had none.
    std::string* name = nullptr;
    std::vector<std::string>* names = nullptr;  // if given, the answer instead: several names, typed with ";" between
    // Numbered from 0 in the dialog that their callbacks get. These may run dialogs of their own.
    MT_items items{};
    const MT_fsb_tools_registration_data_s* tools = nullptr;
};
int BUI_create_file_dialog(const BUI_file_dialog_attr_s& attributes);
inline int BUI_create_filebox(int kind, const std::string& cue, const std::string& title, std::string* name,
                              const MT_items& items = {}) {
    return BUI_create_file_dialog({.kind = kind, .cue = cue, .title = title, .name = name, .items = items});
}

// ---- For the callbacks of extra items ----
struct MT_fsb_data_s {
    int file_type;                // of the filter; 0 when it has several, or shows all files
    std::vector<int> file_types;  // all of them
};
MT_fsb_data_s MT_fsb_get_current_data(DLG_cb_data_s* box);
inline void MT_set_fsb_item_sensitivity(DLG_cb_data_s* box, int item, bool sensitive) {
    mtChangeItemSensitivity(box, item, sensitive);
}
