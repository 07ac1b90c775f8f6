// Feature toggles: named switches with a few valid states, which turn features on and off while the program runs.
#pragma once
#include <map>
#include <set>
#include <string>
#include <vector>

#include "corebase/text.h"

namespace QDS::Toggles {

struct ToggleInfo {
    UString name;
    std::vector<UString> valid_states;  // it starts in the first
    bool fixed = false;                 // its state never changes
    bool displayed = true;              // the user is offered it

    static const ToggleInfo* Lookup(const UString& name);  // null: none
};

class IToggleConfigChangeListener {
public:
    // A change that is deferred holds from the next session on.
    virtual void OnToggleChanged(const UString& toggle, bool deferred, const UString& former, const UString& state) = 0;

protected:
    ~IToggleConfigChangeListener() = default;
};

class ToggleConfigurationManager {
public:
    static ToggleConfigurationManager& GetInstance();
    void Define(const ToggleInfo& toggle);
    void Forget(const UString& toggle);
    bool hasTogglesToDisplay() const;
    UString GetToggleState(const UString& toggle) const;  // empty for an unknown one
    // False for a toggle that is unknown or fixed, and for a state that it doesn't have.
    bool SetToggleState(const UString& toggle, const UString& state, bool deferred = false);
    void RegisterListener(const UString& toggle, IToggleConfigChangeListener* listener);

private:
    friend struct ToggleInfo;
    std::map<UString, ToggleInfo> m_toggles;
    std::map<UString, UString> m_states;
    std::multimap<UString, IToggleConfigChangeListener*> m_listeners;
};

// A toggle of a library, on at first when its type, which tells its maturity, begins with "Production".
class FeatureToggle {
public:
    void SetName(const std::string& name) { m_name = name; }
    void SetType(const std::string& type) { m_type = type; }
    std::string GetState() const;

private:
    friend class FeatureToggleManager;
    std::string m_name, m_type;
};

// Enters such toggles among the others.
class FeatureToggleManager {
public:
    static FeatureToggleManager* GetInstance();
    bool RegisterFeatureToggle(const FeatureToggle* toggle);  // false: its name is taken, and so is what that says
    void UnRegisterFeatureToggle(const FeatureToggle* toggle);
};

// What toggles control of the user interface.
class ToggleUI {
public:
    static UString GetKey(const UString& toggle, const UString& state) { return toggle + "=" + state; }
    void Add(const UString& toggle, const UString& state, std::vector<UString> items = {});
    const std::set<UString>& GetAllUIControlToggles() const { return m_toggles; }
    std::vector<UString> GetToggleControlledUIItems(const UString& key) const;

private:
    std::set<UString> m_toggles;
    std::map<UString, std::vector<UString>> m_items;  // by key
};
ToggleUI& ToggleMenuList();    // a key names a state of the menu bar
ToggleUI& ToggleRibbonList();  // the items are ribbon files

}  // namespace QDS::Toggles
