// The library's feature toggles. Each is registered when it is first asked, and read anew every time.
#pragma once
#include "qdutilsint/export.h"

namespace QDS::Toggles {

class QDUTILSINT_EXPORT CREditObjectFeatureToggle_ContextRibbonEditObject {
public:
    static const char* const CREDITOBJECTFEATURETOGGLE_CONTEXTRIBBONEDITOBJECT_NAME;
    static bool IsEnabled();

private:
    CREditObjectFeatureToggle_ContextRibbonEditObject() = default;
};

class QDUTILSINT_EXPORT Pinnedparts_TogglePinnedPartsControl {
public:
    static const char* const PINNEDPARTS_TOGGLEPINNEDPARTSCONTROL_NAME;
    static bool IsEnabled();

private:
    Pinnedparts_TogglePinnedPartsControl() = default;
};

}  // namespace QDS::Toggles
