// How changes of the model reach those who show it: in batches of notifications, from an observable to its observers.
// An operation that a class leaves out raises the error for abstract methods.
#pragma once
#include "corebase/om_interface.h"
#include "corebase/text.h"
#include "qdutilsint/export.h"

namespace QDS::UI {

class IObservable;

class QDUTILSINT_EXPORT IObserver : public OM::IBaseOMInterface {
public:
    // The sender keeps the notifications, and deletes them afterwards.
    virtual void OnNotification(const IObservable* observable, const std::vector<OM::Object*>& notifications);

protected:
    IObserver() = default;
};

class QDUTILSINT_EXPORT IObservable : public OM::IBaseOMInterface {
public:
    virtual bool RegisterObserver(IObserver* observer);  // false when nothing changed
    virtual bool UnregisterObserver(IObserver* observer);
    virtual void Notify(const std::vector<OM::Object*>& notifications);  // tells all observers

protected:
    IObservable() = default;
};

// One object came, changed or is going.
class QDUTILSINT_EXPORT Notification : public OM::Object {
public:
    enum Type { ObjectCreated = 0, ObjectChanged = 1, ObjectDeleted = 2 };

    Type GetNotificationType() const { return m_eType; }
    void SetNotificationType(Type type) { m_eType = type; }
    OM::TaggedObject* GetObject() const { return TAG_ask<OM::TaggedObject>(m_taggedObject); }  // null when it is gone
    void SetObject(OM::TaggedObject* object) { m_taggedObject = OM_ask_object_tag(object); }
    UString GetAttributeName() const { return m_attributeName.get(); }  // of what changed; may be empty
    void SetAttributeName(const UString& name) { m_attributeName = name.to_locale(); }
    OM::ChangedFlags GetChangedFlags() const { return OM::ChangedFlags(m_changedFlags); }
    void SetChangedFlags(const OM::ChangedFlags& flags) { m_changedFlags = flags.ToInt(); }

protected:
    friend class NotificationFactory;
    void InitCreate(Type type, OM::TaggedObject* object);

private:
    OM::Value<Type> m_eType{0, "m_eType"};
    OM::Value<tag_t> m_taggedObject{1, "m_taggedObject"};  // no reference can be made to what is being deleted
    OM::String m_attributeName{2, "m_attributeName"};
    OM::Value<int> m_changedFlags{3, "m_changedFlags"};
};

class QDUTILSINT_EXPORT NotificationFactory {
public:
    static Notification* Create(Notification::Type type, OM::TaggedObject* object);  // the caller deletes it
};

}  // namespace QDS::UI
