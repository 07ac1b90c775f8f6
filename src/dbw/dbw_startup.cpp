// The browser's first use in a session, and its dialogs.
#include "dbw_startup.h"

#include <memory>

#include "corebase/error.h"
#include "corebase/l10n.h"
#include "qdutilsint/dbw/dbw_dbw.h"
#include "widgetry/dialogs/mt_tree.h"

using namespace QDS;

constexpr const char* source = "dbw_startup";

static bool initialised = false;
// May exist while initialised is still false, since anyone can have DBW__ask_module_root make it.
// The reverse can't happen: DBW__initialise makes the root before it sets the flag, so code that
// has seen the flag set uses this pointer without a check.
static DBW_module_root* module_root = nullptr;
static std::vector<void (*)()>& startup_functions() {  // that have not run yet
    static std::vector<void (*)()> functions;
    return functions;
}

DBW_module_root& DBW__ask_module_root() {
    if (!module_root) module_root = DBW_module_rootFactory::Create();
    return *module_root;
}

DBW_dbw* DBW_get_current_dbw() { return initialised ? module_root->AskCurrentDbw() : nullptr; }

void DBW_store_status() {
    if (module_root) module_root->StoreRegistryData();
}

// Once the flag is set, a function runs at once instead of being queued. That includes one
// registered by a startup function while DBW__initialise works through the queue, so the vector
// doesn't grow during that loop.
void DBW_client_startup_register(void (*function)()) {
    if (initialised) return function();
    startup_functions().push_back(function);
}

static void DBW__initialise() try {
    if (initialised) return;
    DBW__ask_module_root().RestoreRegistryData();
    // Set before the queue runs, so that a startup function that opens a dialog doesn't start the
    // initialisation again. If one throws, the flag goes back to false. As a function is erased
    // only after it has returned, the next attempt restores the registry data again and resumes
    // with the one that failed.
    initialised = true;
    while (!startup_functions().empty()) {
        startup_functions().front()();
        startup_functions().erase(startup_functions().begin());
    }
} catch (...) {
    initialised = false;
    ERROR_rethrow_severe(source);
}

// ---- Dialogs ----
static DBW_dbw* ask_browser(bool with_stored_mode) {
    DBW__initialise();
    if (DBW_dbw* dbw = module_root->AskCurrentDbw()) return dbw;
    DBW_dbw* dbw = DBW_dbwFactory::Create();
    // Only a browser made here gets the stored mode; one that already exists was returned above
    // with the mode it has.
    if (with_stored_mode) dbw->SetDisplayMode(module_root->GetDisplayModeFromRegistry());
    return dbw;
}

static DLG_cb_data_s* create_dialog(DBW_dbw* dbw, QDTL_tree_list_manager* manager, const char* title,
                                    const MT_items& items) {
    MT_attributes_s attributes;
    MT_init_attributes(&attributes, dbw->AllocateDialogId());
    if (!ERROR_check(manager, source, "mgr != NULL")) return nullptr;
    DLG_cb_data_s* dialog = manager->CreateDialog(nat110(title), attributes, items);
    dbw->CheckVisibilityWithDialog(dialog);
    return dialog;
}

static void set_display_mode(DBW_dbw* dbw, bool detailed) {
    const unsigned char mode = dbw->AskDisplayMode();
    ERROR_check(mode == DBW_DISPLAY_TERSE || mode == DBW_DISPLAY_VERBOSE, source,
                "old_display_mode == DBW_DISPLAY_TERSE || old_display_mode == DBW_DISPLAY_VERBOSE");
    dbw->SetDisplayMode(detailed ? DBW_DISPLAY_VERBOSE : DBW_DISPLAY_TERSE);
}

DLG_cb_data_s* DBW_create_dbw_dialog(QDTL_tree_list_manager* manager) {
    DBW_dbw* dbw = ask_browser(true);
    // The callbacks run after this function has returned, so the inner lambda copies dbw and
    // press. The outer one may capture by reference because it is used only while the items are
    // built.
    const auto button = [&](const char* label, const char* icon, const char* identifier, void (DBW_dbw::*press)()) {
        return MT_item_s(MT_BUTTON, label, MT_on(MT_ACTIVATED, [=](auto*, auto*) { (dbw->*press)(); }),
                         MT_attribute(MT_BITMAP, icon), MT_attribute(MT_IDENTIFIER, identifier));
    };
    const auto detailed = std::make_shared<bool>();  // lives as long as the callback that holds it
    const auto toggled = [dbw, detailed](auto*, auto*) { set_display_mode(dbw, *detailed); };
    const auto created = [=](DLG_cb_data_s* dialog, auto*) {
        // Tree is a position in the item list below, so an item inserted or moved there needs the
        // same change in DBW_dbw::DialogItem, or this asks for the wrong control.
        dbw->AddDialog(MT_ask_tree_control(dialog, DBW_dbw::Tree), dialog, manager);
    };
    return create_dialog(  // in the order of DBW_dbw::DialogItem
        dbw, manager, "Dependencies",
        {{MT_TOGGLE, "##01Detailed View", detailed.get(), MT_on(MT_CHANGED, toggled),
          MT_attribute(MT_BITMAP, "magnifying_glass"), MT_attribute(MT_IDENTIFIER, "DISPLAY_MODE_TOGGLE")},
         button("##04Forward", "arrowright", "FORWARD_ACTION_BUTTON", &DBW_dbw::GoForward),
         button("##03Back", "arrowleft", "BACK_ACTION_BUTTON", &DBW_dbw::GoBack),
         button("Expand Next Level", "ant_expand_all", "EXPAND_NEXT_ACTION_BUTTON", &DBW_dbw::ExpandNext),
         {MT_START_CB, created},
         {MT_TREE, "", MT_attribute(MT_IDENTIFIER, "TREE_CONTROL")}});
}

DLG_cb_data_s* DBW_create_details_dialog(QDTL_tree_list_manager* manager) {
    DBW_dbw* dbw = ask_browser(false);
    const auto created = [=](DLG_cb_data_s* dialog, auto*) {
        dbw->AddDetailsDialog(MT_find_tree(dialog), dialog, manager);
    };
    return create_dialog(dbw, manager, "##12Details",
                         {{MT_TREE, "", MT_attribute(MT_IDENTIFIER, "DETAILS_TREE_CONTROL")}, {MT_START_CB, created}});
}

// Asks for the current browser rather than calling ask_browser, so that closing a dialog neither
// initialises anything nor makes a browser.
void DBW_delete_dbw_dialog(QDTL_tree_list_manager* manager) {
    if (DBW_dbw* dbw = DBW_get_current_dbw()) dbw->DeleteDialog(manager);
}
void DBW_delete_details_dialog(QDTL_tree_list_manager* manager) {
    if (DBW_dbw* dbw = DBW_get_current_dbw()) dbw->DeleteDetailsDialog(manager);
}
