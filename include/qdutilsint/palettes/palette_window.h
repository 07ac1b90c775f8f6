// Palette windows. Each shows the entries of one palette, in a tab of the palettes' panel or in a dialog's thumbnail
// list. Whoever wants one describes it in a PAL_window_data_s; its address says which palette it is: a file, a web
// address, or a page of a dynamic module (palette_module.h).
#pragma once
#include "corebase/xml.h"
#include "qdutilsint/export.h"
#include "widgetry/palettes/thumbnail.h"

struct PAL__window_info_s;

constexpr int PAL__INIT = -666;  // stamped on the records that callers fill, by the function that begins them

enum PAL_error_e {  // ERROR_decode has their texts
    PAL_unknown_module = 3360001,
    PAL_file_missing = 3360002,
    PAL_not_opened = 3360003,
    PAL_view_denied = 3360004,
    PAL_no_palette = 3360005,  // it is something else
    PAL_unreadable = 3360006   // what another program has made of it
};

enum PAL_view_t { PAL_previews, PAL_list, PAL_icons, PAL_tiles, PAL_compact_previews };
enum PAL_visual_style_t { PAL_plain_style = 0, PAL_other_style = 1 };

// What a window permits.
enum PAL_window_type_e : unsigned {
    PAL_may_paste = 0x1,  // and make new entries
    PAL_may_edit = 0x2,
    PAL_may_copy = 0x4,
    PAL_may_delete = 0x8,  // together with copying: cut
    PAL_keeps_history = 0x10,
    PAL_may_refresh = 0x40,  // and write the palette back after a change
    PAL_may_save_as = 0x80,
    PAL_may_close = 0x100,
    PAL_has_properties = 0x200,
    PAL_has_class_menu = 0x400,  // the classes' own items in their entries' menus
    PAL_has_standard_menus = 0x800,
    PAL_is_custom = 0x1000,  // the user's own; the next session opens it again
    PAL_describes_entries = 0x2000,
    PAL_has_pins = 0x4000,

    PAL_writable_file = 0x1fff,
    PAL_read_only_file = 0x1df4  // so are the pages of dynamic modules
};

enum PAL_toolbar_e : unsigned { PAL_filter_box = 1, PAL_reset_button = 2, PAL_view_menu = 4 };
enum PAL_edit_action_e { PAL_delete_entry, PAL_copy_entry, PAL_insert_entry };

// Puts a window's items into groups, or hides some. UICOM_filter_start asks for the groups, an array of SM_alloc_array
// whose groups are made by PAL_allocate_group; both are taken over. UICOM_filter_classify asks, for each entry, whether
// it is shown, and in which of them.
using PAL_filter_cb_t = bool (*)(UICOM_thumbnail_filter_action_t action, PAL__window_info_s* window,
                                 UICOM_thumbnail_group_s*** groups, int* count, int* index, XERCES_DOM_node* entry,
                                 int* group);

// How a window behaves. Each function may be null. Entries that they get are copies, with full file names; texts that
// they answer are freed with SM_free.
struct PAL_window_options_s {
    unsigned window_type = PAL_writable_file;  // PAL_window_type_e
    unsigned allowed_views = 0x1f;             // a bit for each PAL_view_t
    unsigned toolbar_flags = PAL_filter_box | PAL_reset_button | PAL_view_menu;
    bool translate = false;  // the entries' names are

    bool (*tab_visibility_cb)() = nullptr;                   // whether the tab is shown, and a dynamic palette made
    char* (*base_folder_cb)(const char* address) = nullptr;  // from which relative file names start
    char* (*page_folder_cb)(const char* page) = nullptr;     // the same for a page of a dynamic module
    PAL_filter_cb_t list_filter_cb = nullptr;
    // Phase 0 asks whether the action may go on, phase 1 tells of an entry that was inserted.
    bool (*entry_edit_cb)(PAL_edit_action_e action, int phase, XERCES_DOM_node* entry) = nullptr;
    bool (*close_cb)(int, PAL__window_info_s* window) = nullptr;  // false keeps it open
    // Adds to the menu of an entry (kind 0) or the window (kind 1). False: without the standard one.
    bool (*popup_menu_cb)(int kind, UICOM_thumbnail_popup_menu_s** menu, XERCES_DOM_node* entry) = nullptr;
    void (*command_cb)(const char* command, XERCES_DOM_node* entry, const char* base_folder) = nullptr;  // from there
    bool (*class_filter_cb)(const char* class_name) = nullptr;  // whether its entries can be used here
    bool (*pin_cb)(XERCES_DOM_node* entry, int pin_state) = nullptr;

    bool operator==(const PAL_window_options_s&) const = default;
};

struct PAL_window_source_s {
    const char* url = nullptr;                            // the palette's address, by which the window is known
    const char* presentation_name = nullptr;              // kept with dynamic modules
    const char *icon_name = nullptr, *tooltip = nullptr;  // the tab's, where the palette has no icon; its title
};

struct PAL_window_data_s : PAL_window_source_s, PAL_window_options_s {
    // The dialog whose thumbnail list shows the palette, instead of a tab. It has to close the window in its
    // MT_DESTROY_CB, since the list goes with the dialog.
    DLG_cb_data_s* dialog = nullptr;
    int thumbnail_item = -1;  // the list's number in it; negative: none
    int pal_init = 0;
};
QDUTILSINT_EXPORT void PAL_init_window_data(PAL_window_data_s* data, const char* url);

// ---- Opening and closing ----
// Answers the window that is there already if it was described in the same way, and none if it wasn't.
QDUTILSINT_EXPORT PAL__window_info_s* PAL_create_window(const PAL_window_data_s* data);
QDUTILSINT_EXPORT PAL__window_info_s* PAL_open_palette_file(const char* url);  // null also when it is open already
QDUTILSINT_EXPORT bool PAL_reload_window(PAL__window_info_s* window);          // false leaves it as it was
QDUTILSINT_EXPORT void PAL_close_window(PAL__window_info_s* window);
QDUTILSINT_EXPORT bool PAL_close_palette_file(const char* url);  // false: none is open there, or it has to stay

// ---- Changing ----
QDUTILSINT_EXPORT unsigned PAL_set_window_type(PAL__window_info_s* window, int type);  // answers the one before
// Answers the view before. Raises an error when the window doesn't allow the new one.
QDUTILSINT_EXPORT PAL_view_t PAL_set_current_window_view(PAL__window_info_s* window, PAL_view_t view);
QDUTILSINT_EXPORT void PAL_set_window_visual_style(PAL__window_info_s* window, PAL_visual_style_t style);
QDUTILSINT_EXPORT void PAL_activate_window(PAL__window_info_s* window);  // brings its tab to the front
QDUTILSINT_EXPORT UICOM_thumbnail_group_s* PAL_allocate_group(const PAL__window_info_s* window, const char* name);
QDUTILSINT_EXPORT void PAL_set_window_filter(PAL__window_info_s* window, PAL_filter_cb_t filter);  // on what is there
QDUTILSINT_EXPORT void PAL_reset_window(PAL__window_info_s* window);                               // without it again
QDUTILSINT_EXPORT bool PAL_is_dialog_attached_window(const PAL__window_info_s* window);
QDUTILSINT_EXPORT void PAL__reset_window_state();  // the views and widths of all tabs
