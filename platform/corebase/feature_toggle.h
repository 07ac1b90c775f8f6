// Named switches for functions that are not yet for everybody. Whoever has such a function registers its toggle.
#pragma once
#include <map>
#include <set>
#include <string>

namespace QDS::Toggles {

class FeatureToggle {
public:
    void SetName(const std::string& name) { m_name = name; }
    void SetType(const std::string& type) { m_type = type; }  // its maturity
    const std::string& GetName() const { return m_name; }
    // What was set for its name. Else "On" for the types that begin with "Production", and "Off" for the others.
    std::string GetState() const;

private:
    std::string m_name, m_type;
};

class FeatureToggleManager {
public:
    static FeatureToggleManager* GetInstance();
    bool RegisterFeatureToggle(const FeatureToggle* toggle);  // false: its name is taken
    void UnRegisterFeatureToggle(const FeatureToggle* toggle);
    bool IsRegistered(const std::string& name) const { return m_names.contains(name); }
    void SetState(const std::string& name, const std::string& state) { m_states[name] = state; }  // registered or not

private:
    friend class FeatureToggle;
    std::set<std::string> m_names;
    std::map<std::string, std::string> m_states;
};

}  // namespace QDS::Toggles
