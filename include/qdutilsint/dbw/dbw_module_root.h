// How the rest of the application finds the browser, and the display mode that lasts from session to session.
#pragma once
#include "qdutilsint/dbw/dbw.h"
#include "qdutilsint/nav/nav_rules.h"

namespace QDS {

class QDUTILSINT_EXPORT DBW_module_root : public NAV_module_root {
public:
    virtual DBW_dbw* AskCurrentDbw();  // null until one is created
    virtual void SetCurrentDbw(DBW_dbw* dbw);
    virtual void StoreRegistryData();    // the browser's present display mode; nothing without a browser
    virtual void RestoreRegistryData();  // terse where none is stored
    unsigned char GetDisplayModeFromRegistry() const { return m_displayModeInRegistry; }
    void SetDisplayModeFromRegistry(unsigned char mode) { m_displayModeInRegistry = mode; }
    void InitCreate() {}

private:
    OM::Ref<DBW_dbw> current_dbw{0, "current_dbw"};
    OM::Value<unsigned char> m_displayModeInRegistry{1, "m_displayModeInRegistry", DBW_DISPLAY_TERSE};
};

struct QDUTILSINT_EXPORT DBW_module_rootFactory {
    static DBW_module_root* Create();
};

}  // namespace QDS
