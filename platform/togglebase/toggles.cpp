#include "togglebase/toggles.h"

#include <algorithm>
#include <utility>

namespace QDS::Toggles {

const ToggleInfo* ToggleInfo::Lookup(const UString& name) {
    const auto& toggles = ToggleConfigurationManager::GetInstance().m_toggles;
    return toggles.contains(name) ? &toggles.at(name) : nullptr;
}

ToggleConfigurationManager& ToggleConfigurationManager::GetInstance() {
    static ToggleConfigurationManager manager;
    return manager;
}

void ToggleConfigurationManager::Define(const ToggleInfo& toggle) {
    m_states[toggle.name] = toggle.valid_states.at(0);
    m_toggles[toggle.name] = toggle;
}

void ToggleConfigurationManager::Forget(const UString& toggle) {
    m_toggles.erase(toggle);
    m_states.erase(toggle);
}

bool ToggleConfigurationManager::hasTogglesToDisplay() const {
    return std::ranges::any_of(m_toggles, [](const auto& entry) { return entry.second.displayed; });
}

UString ToggleConfigurationManager::GetToggleState(const UString& toggle) const {
    return m_states.contains(toggle) ? m_states.at(toggle) : "";
}

bool ToggleConfigurationManager::SetToggleState(const UString& toggle, const UString& state, bool deferred) {
    const ToggleInfo* info = ToggleInfo::Lookup(toggle);
    if (!info || info->fixed || !std::ranges::count(info->valid_states, state)) return false;
    const UString former = m_states[toggle];
    if (!deferred) m_states[toggle] = state;
    for (auto [entry, end] = m_listeners.equal_range(toggle); entry != end; ++entry)
        entry->second->OnToggleChanged(toggle, deferred, former, state);
    return true;
}

void ToggleConfigurationManager::RegisterListener(const UString& toggle, IToggleConfigChangeListener* listener) {
    m_listeners.emplace(toggle, listener);
}

// ---- Of libraries ----
std::string FeatureToggle::GetState() const {
    return ToggleConfigurationManager::GetInstance().GetToggleState(m_name).to_locale();
}

FeatureToggleManager* FeatureToggleManager::GetInstance() {
    static FeatureToggleManager manager;
    return &manager;
}
bool FeatureToggleManager::RegisterFeatureToggle(const FeatureToggle* toggle) {
    if (ToggleInfo::Lookup(toggle->m_name)) return false;
    std::vector<UString> states{"On", "Off"};
    if (!toggle->m_type.starts_with("Production")) std::swap(states[0], states[1]);
    ToggleConfigurationManager::GetInstance().Define({toggle->m_name, states, false, false});
    return true;
}
void FeatureToggleManager::UnRegisterFeatureToggle(const FeatureToggle* toggle) {
    ToggleConfigurationManager::GetInstance().Forget(toggle->m_name);
}

// ---- The user interface ----
void ToggleUI::Add(const UString& toggle, const UString& state, std::vector<UString> items) {
    m_toggles.insert(toggle);
    m_items[GetKey(toggle, state)] = std::move(items);
}

std::vector<UString> ToggleUI::GetToggleControlledUIItems(const UString& key) const {
    return m_items.contains(key) ? m_items.at(key) : std::vector<UString>();
}

ToggleUI& ToggleMenuList() {
    static ToggleUI list;
    return list;
}
ToggleUI& ToggleRibbonList() {
    static ToggleUI list;
    return list;
}

}  // namespace QDS::Toggles
