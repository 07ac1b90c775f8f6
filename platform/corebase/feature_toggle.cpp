#include "corebase/feature_toggle.h"

namespace QDS::Toggles {

std::string FeatureToggle::GetState() const {
    const auto& states = FeatureToggleManager::GetInstance()->m_states;
    if (const auto set = states.find(m_name); set != states.end()) return set->second;
    return m_type.starts_with("Production") ? "On" : "Off";
}

FeatureToggleManager* FeatureToggleManager::GetInstance() {
    static auto* const manager = new FeatureToggleManager;
    return manager;
}
bool FeatureToggleManager::RegisterFeatureToggle(const FeatureToggle* toggle) {
    return m_names.insert(toggle->GetName()).second;
}
void FeatureToggleManager::UnRegisterFeatureToggle(const FeatureToggle* toggle) { m_names.erase(toggle->GetName()); }

}  // namespace QDS::Toggles
