/*
 * Creates the module root, which holds the current browser, and carries the browser's display mode
 * from one session to the next through the user's registry.
 */
#include "corebase/reg.h"
#include "qdutilsint/dbw/dbw_dbw.h"
#include "qdutilsint/dbw/dbw_module_root.h"

namespace QDS {

constexpr const char* registry_key = "HKEY_CURRENT_USER\\Software\\Quadrel Solutions\\###\\@@@@\\General\\DBW\\";
constexpr const char* registry_value = "Detailed View Display Mode";

static const OM::Class<DBW_module_root, NAV_module_root> root_class{"QDS::DBW_module_root", "QDS::DBW", 6,
                                                                    OM::ordinary | OM::window};

DBW_module_root* DBW_module_rootFactory::Create() {
    auto* root = OM_create_object<DBW_module_root>();
    root->InitCreate();
    return root;
}

DBW_dbw* DBW_module_root::AskCurrentDbw() { return current_dbw; }
void DBW_module_root::SetCurrentDbw(DBW_dbw* dbw) { current_dbw = dbw; }

void DBW_module_root::StoreRegistryData() {
    // Without a browser, or without a mode chosen in it, nothing is written and the stored value
    // stays as it was.
    if (current_dbw && current_dbw->HasChosenDisplayMode())
        REG_store_int(registry_key, registry_value, current_dbw->AskDisplayMode());
}

void DBW_module_root::RestoreRegistryData() {
    // The terse mode is passed on unless the registry query puts another value in its place.
    int mode = DBW_DISPLAY_TERSE;
    REG_ask_int(registry_key, registry_value, &mode);
    SetDisplayModeFromRegistry(static_cast<unsigned char>(mode));
}

}  // namespace QDS
