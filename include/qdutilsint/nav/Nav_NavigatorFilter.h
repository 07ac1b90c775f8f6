// A named test that hides objects from a navigator's views. A derived filter supplies DoFilterObject.
#pragma once
#include "corebase/om.h"
#include "corebase/text.h"
#include "qdutilsint/export.h"

namespace QDS::Nav {

class QDUTILSINT_EXPORT NavigatorFilter : public OM::MethodicObject {
public:
    // What passes. Everything does while the filter is not active.
    virtual bool FilterObject(const OM::Object* object);
    virtual std::vector<tag_t> FilterObjects(const std::vector<tag_t>& tags);

    virtual void SetIsActive(bool active);
    bool GetIsActive() const { return m_bActive; }
    UString GetName() const { return m_strName.get(); }
    void SetName(const UString& name) { m_strName = name.to_locale(); }
    bool GetIsLocked() const { return m_bLocked; }  // kept for the filter's owner
    void SetIsLocked(bool locked) { m_bLocked = locked; }
    bool GetIsReversed() const { return m_bReverse; }  // passes what its test rejects
    void SetIsReversed(bool reversed) { m_bReverse = reversed; }

protected:
    void InitCreate(const UString& name);  // not active yet
    virtual bool CheckPreCondition();      // for derived filters; the framework doesn't ask
    virtual std::vector<tag_t> DoFilterObjects(const std::vector<tag_t>& tags);  // where a list can be tested faster
    virtual bool DoFilterObject(const OM::Object* object);                       // abstract

private:
    OM::String m_strName{46, "m_strName"};
    OM::Value<bool> m_bActive{47, "m_bActive"}, m_bLocked{48, "m_bLocked"}, m_bReverse{49, "m_bReverse"};
};

}  // namespace QDS::Nav
