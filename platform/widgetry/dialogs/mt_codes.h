// The numbers of the dialog toolkit.
#pragma once

enum MT_item_kind {  // a registered component type is a kind too
    MT_INTEGER = 1,
    MT_REAL = 2,
    MT_TEXT = 3,
    MT_WIDE_TEXT = 4,
    MT_LABEL = 5,
    MT_SEPARATOR = 6,
    MT_TOGGLE = 7,
    MT_OPTION_MENU = 8,
    MT_RADIO_BOX = 9,
    MT_BUTTON = 10,
    MT_TOOL_PALETTE = 12,
    MT_LIST = 13,
    MT_MULTIPLE_LIST = 14,
    MT_SCALE = 17,
    MT_IMAGE = 19,
    MT_SELECTION = 20,
    MT_NAV_BUTTONS = 21,  // its MT_SENSITIVE has a value for each MT_nav_button
    MT_BUTTON_ROW = 34,
    MT_COMBO_BOX = 42,
    MT_TREE = 43,  // the toolkit makes the tree, MT_ask_tree_control gives it
    MT_PULLDOWN = 60,
    MT_COMPONENT = 61,  // one that the caller has made, and destroys
    MT_BITMAP_MENU = 62,
    // These stand around other items.
    MT_BOX = 36,
    MT_BOX_END = 37,
    MT_TAB_PAGE = 44,
    MT_TAB_PAGE_END = 45,
    MT_COLUMNS = 48,
    MT_COLUMNS_END = 49,
    MT_FRAME = 58,
    MT_FRAME_END = 59,
    MT_GROUP = 67,  // hides its items with itself; bound to a variable, it folds while that is 0
    MT_GROUP_END = 68,
    // These hold a callback of the dialog and nothing else.
    MT_APPLY_CB = 18,
    MT_DESTROY_CB = 23,
    MT_PANIC_CB = 25,
    MT_OK_CB = 26,
    MT_BACK_CB = 27,
    MT_START_CB = 31,
    MT_CANCEL_CB = 35,
    MT_FOCUS_CB = 50
};
inline constexpr int MT_NO_KIND = 0;           // of a component type that stands for no single value
inline constexpr int MT_REGISTERED = 1 << 30;  // set in the number of every component type

enum MT_reason {  // of a callback
    MT_ANY_REASON = 0,
    MT_CHANGED = 1,
    MT_DRAGGED = 2,  // a scale, before it is let go
    MT_ENTERED = 10,
    MT_LEFT = 11,
    MT_ACTIVATED = 13,
    MT_DOUBLE_CLICK = 21,
    MT_KEY = 30,
    MT_MENU_REQUESTED = 42,
    MT_SPUN = 44,
    MT_COMPLETION_CHOSEN = 45,
    MT_COMPLETION_HIGHLIGHTED = 46,
    MT_TEXT_EVENT = 53,  // these two are a window system's, which text components hand on unread
    MT_STRING_EVENT = 54,
    // Of MT_FOCUS_CB.
    MT_FOCUS_LOST = 2,
    MT_FOCUS_GAINED = 3
};

enum { MT_OK = -2, MT_CANCEL = -3, MT_BACK = -4, MT_APPLY = -5 };  // responses
enum MT_nav_button { MT_OK_BUTTON, MT_APPLY_BUTTON, MT_BACK_BUTTON, MT_CANCEL_BUTTON, MT_nav_button_count };

enum MT_attribute_code {
    MT_VISIBLE = 2,
    MT_SENSITIVE = 3,
    MT_BITMAP = 16,
    MT_MOST_CHARACTERS = 34,  // that a text field takes
    MT_ON_OFF_ONLY = 41,      // else pressing a toggle also leads to its mixed state
    MT_IDENTIFIER = 62,       // the item's name in recorded macros
    MT_EDITABLE = 100,        // else the user may look at the value, but not change it
    MT_BESIDE = 101,          // stands on the line of the next item, behind it
    MT_MANAGED_NAME = 102,    // a file name that the data management sees to
    // Layout and looks: kept with the item for whoever draws it.
    MT_ROWS_OR_COLUMNS = 6,
    MT_ATTACH_TO_ITEM = 8,  // a side, and the number of the item there
    MT_ATTACH_TO_FORM = 9,  // sides
    MT_ATTACH_OFFSET = 10,  // a side, and pixels
    MT_HORIZONTAL = 15,
    MT_BITMAP_SIZE = 17,
    MT_WIDTH = 18,  // in characters, or an MT_width
    MT_BORDER = 19,
    MT_HEIGHT = 20,
    MT_WORD_WRAP = 39,
    MT_TOGGLE_INDICATOR = 40,
    MT_IN_SAME_ROW = 105,  // as the item before it; a label there names a field that has none
    MT_IN_ROW_OF = 43,     // the same, by the number of the item: in components, whose items are fixed
    MT_IN_COLUMN_OF = 44,
    MT_LEAST_ROWS = 45,
    MT_MOST_ROWS = 46,
    MT_RESIZE_WEIGHT = 50,
    MT_GROUP_FLAG = 52,
    MT_TEXT_WITH_BITMAPS = 53,
    MT_NO_MARGIN = 57,
    MT_FIXED_FONT = 103
};
enum MT_visual_style { MT_NORMAL_STYLE = 0, MT_EMPHASISED_STYLE = 1000 };
enum MT_toggle_state { MT_OFF, MT_ON, MT_MIXED };
enum MT_side { MT_TOP_SIDE = 1, MT_LEFT_SIDE = 2, MT_RIGHT_SIDE = 3, MT_BOTTOM_SIDE = 4 };
enum MT_width { MT_DEFAULT_WIDTH = 0, MT_SHARED_WIDTH = 65534, MT_FULL_WIDTH = 65535 };
