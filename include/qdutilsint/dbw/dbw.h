// The dependency browser: what depends on the selected object, and what it depends on.
//
// The browser knows no kind of object. Libraries register a client for the kinds they know, and the application opens
// "Dependencies" and details dialogs in the panels of its window.
#pragma once
#include "qdutilsint/nav/nav_shared_node.h"

namespace QDS {
class DBW_dbw;
}

// Where a node stands. It passes its place on to the nodes below it.
enum : unsigned char { DBW_ROOT = 1, DBW_CHILDREN = 2, DBW_PARENTS = 3 };
enum : unsigned char { DBW_DISPLAY_TERSE = 0, DBW_DISPLAY_VERBOSE = 1 };  // clients decide what each one shows

// ---- Clients of the trees ----
using DBW_interest_fn_t = bool (*)(QDS::OM::Object* object);  // the same answer each time
using DBW_has_children_fn_t = bool (*)(QDS::OM::Object* object, QDS::NAV_node* node, unsigned char display_mode,
                                       unsigned char location);
using DBW_ask_children_fn_t = void (*)(QDS::OM::Object* object, QDS::NAV_node* node, unsigned char display_mode,
                                       unsigned char location, int* count, QDS::OM::Object*** children);
// Makes a node, gives it its location and inserts it below the item. The node asks the browser's rules what is below
// it.
using DBW_create_node_fn_t = QDS::NAV_shared_node* (*)(QDS::OM::Object* object, QDS::OM::Object* parent,
                                                       TL_item_s* parent_item, QDS::TL_tree_list* tree,
                                                       unsigned char location);
// Answers the client's id. One that lacks a function is never asked.
QDUTILSINT_EXPORT int DBW_client_register(DBW_interest_fn_t interest_fn, DBW_has_children_fn_t has_child_nodes_fn,
                                          DBW_ask_children_fn_t ask_child_nodes_fn,
                                          DBW_create_node_fn_t create_node_fn);
QDUTILSINT_EXPORT bool DBW_can_represent_object(QDS::OM::Object* object);

// ---- Clients of the details: rows with a parameter, its value and its expression ----
using DBW_create_details_fn_t = void* (*)(QDS::OM::Object* object, QDS::TL_tree_list* tree);
using DBW_delete_details_fn_t = void (*)(QDS::OM::Object* object, QDS::TL_tree_list* tree, void* closure);
QDUTILSINT_EXPORT int DBW_details_client_register(DBW_interest_fn_t interest_fn, DBW_create_details_fn_t create_fn,
                                                  DBW_delete_details_fn_t delete_fn);

// Run once, when the browser is first needed; at once when it is in use already.
QDUTILSINT_EXPORT void DBW_client_startup_register(void (*function)());

// ---- Dialogs ----
QDUTILSINT_EXPORT DLG_cb_data_s* DBW_create_dbw_dialog(QDS::QDTL_tree_list_manager* manager);
QDUTILSINT_EXPORT DLG_cb_data_s* DBW_create_details_dialog(QDS::QDTL_tree_list_manager* manager);
// Before the manager deletes the dialog.
QDUTILSINT_EXPORT void DBW_delete_dbw_dialog(QDS::QDTL_tree_list_manager* manager);
QDUTILSINT_EXPORT void DBW_delete_details_dialog(QDS::QDTL_tree_list_manager* manager);

QDUTILSINT_EXPORT QDS::DBW_dbw* DBW_get_current_dbw();  // null until the first dialog
QDUTILSINT_EXPORT void DBW_store_status();              // keeps the display mode for the next session
