#include "qdutilsint/services/feature_toggles.h"

#include "registered_toggle.h"

namespace QDS::Toggles {

const char* const
    CREditObjectFeatureToggle_ContextRibbonEditObject::CREDITOBJECTFEATURETOGGLE_CONTEXTRIBBONEDITOBJECT_NAME =
        "CREditObjectFeatureToggle_ContextRibbonEditObject";
bool CREditObjectFeatureToggle_ContextRibbonEditObject::IsEnabled() {
    static const RegisteredToggle toggle(CREDITOBJECTFEATURETOGGLE_CONTEXTRIBBONEDITOBJECT_NAME, "Production_Beta");
    return toggle.IsOn();
}

const char* const Pinnedparts_TogglePinnedPartsControl::PINNEDPARTS_TOGGLEPINNEDPARTSCONTROL_NAME =
    "Pinnedparts_TogglePinnedPartsControl";
bool Pinnedparts_TogglePinnedPartsControl::IsEnabled() {
    static const RegisteredToggle toggle(PINNEDPARTS_TOGGLEPINNEDPARTSCONTROL_NAME, "NonProduction");
    return toggle.IsOn();
}

}  // namespace QDS::Toggles
