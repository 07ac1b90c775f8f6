// The "Columns" tab of a navigator's properties: which columns its views show, and in which order. There is one at a
// time. Nav_ConfigureColumnsDialog.h is a ready-made dialog around it.
#pragma once
#include "corebase/text.h"
#include "modelstore/attr_desc.h"
#include "qdutilsint/nav/nav_column.h"
#include "toolshelf/ll.h"
#include "widgetry/dialogs/mt.h"

struct NAV_user_column_type_s {  // a kind of column that the user may create
    int type;                    // as the navigator numbers them
    const char *bitmap, *label;
};

// What the host tells of its columns. Lists hold NAV_column pointers from left to right.
struct NAV_column_page_data_s {
    int num_views = 1;
    bool (*apply_columns)(int view, LL_ptr_s* columns) = nullptr;     // required; true when anything changed
    bool (*load_column_data)(int view, LL_ptr_s* columns) = nullptr;  // required; true: this view is shown first
    void (*free_columns)(LL_ptr_s* columns) = nullptr;                // the page gives them up; it may delete them
    const char* view_bitmap = nullptr;
    const char* const* view_names = nullptr;
    void (*view_changed_cb)(int view) = nullptr;
    // With it the user may create and delete columns. The type is a place among user_column_types.
    void (*create_cb)(QDS::NAV_column** column, int* type, const char* text) = nullptr;
    bool (*validate_cb)(const char* text, int type, LL_ptr_s* columns, std::vector<QDS::UString>& messages) = nullptr;
    bool (*reset_columns)(int view, LL_ptr_s* columns) = nullptr;  // like load_column_data, with the defaults
    bool (*select_attributes_cb)(std::vector<QDS::Attr::Desc>& chosen, void* page) = nullptr;
    std::vector<NAV_user_column_type_s*> user_column_types{};
};

// What the host calls, with client_data: show, apply any number of times, close, and destroy when the dialog is gone.
struct NAV_page_data_s {
    void (*show_cb)(DLG_cb_data_s* dialog, void* data, QDUI_value_cb_s*) = nullptr;
    bool (*apply_cb)(DLG_cb_data_s* dialog, void* data, QDUI_value_cb_s*) = nullptr;  // true when anything changed
    void (*close_cb)(DLG_cb_data_s* dialog, void* data, QDUI_value_cb_s*) = nullptr;
    void (*destroy_cb)(void* data) = nullptr;
    void* client_data = nullptr;
    NAV_column_page_data_s* column_page_data = nullptr;  // the host fills it in first, and keeps it
    int page_number = 0, shown = 0;                      // for the host's own use
    void (*refresh_cb)(DLG_cb_data_s* dialog, void* data) = nullptr;
};

QDUTILSINT_EXPORT void NAV_init_page_data(NAV_page_data_s* page_data);
QDUTILSINT_EXPORT void NAV_init_column_page_data(NAV_column_page_data_s* page_data);

constexpr int NAV_most_column_props_items = 13;
// Appends the tab's items from *count on, advances that, and fills in the callbacks.
QDUTILSINT_EXPORT void NAV_add_column_props(MT_item_s* items, int* count, NAV_page_data_s* page_data);
QDUTILSINT_EXPORT bool NAV_is_property_page_dialog_active();

// For a validate_cb. Letter case doesn't matter.
QDUTILSINT_EXPORT bool NAV_has_user_specified_column_of_type(LL_ptr_s* columns, const QDS::UString& title, int type);
QDUTILSINT_EXPORT void NAV_record_column_width(QDS::TL_tree_list* tree,
                                               QDS::NAV_column* column);                         // as the user left it
QDUTILSINT_EXPORT QDS::UString NAV_get_attribute_column_display_title(QDS::NAV_column* column);  // its alias, if any
