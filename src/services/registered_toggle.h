// A feature toggle that the manager knows for as long as it lives.
#pragma once
#include "togglebase/toggles.h"

namespace QDS::Toggles {

class RegisteredToggle {
public:
    RegisteredToggle(const char* name, const char* type) {
        m_toggle.SetName(name);
        m_toggle.SetType(type);
        FeatureToggleManager::GetInstance()->RegisterFeatureToggle(&m_toggle);
    }
    ~RegisteredToggle() { FeatureToggleManager::GetInstance()->UnRegisterFeatureToggle(&m_toggle); }
    RegisteredToggle(const RegisteredToggle&) = delete;
    bool IsOn() const { return m_toggle.GetState() == "On"; }

private:
    FeatureToggle m_toggle;
};

}  // namespace QDS::Toggles
