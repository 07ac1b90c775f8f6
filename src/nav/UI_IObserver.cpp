#include "qdutilsint/nav/UI_IObserver.h"

namespace QDS::UI {

static const OM::Interface<IObserver> observer_interface{"QDS::UI::IObserver"};
static const OM::Interface<IObservable> observable_interface{"QDS::UI::IObservable"};
// As a window, it is no change to the model that one came and went.
static const OM::Class<Notification, OM::Object> notification_class{"QDS::UI::Notification", "QDS::UI::IObserver", 4,
                                                                    OM::window};

[[noreturn]] static void raise_abstract(const OM::IBaseOMInterface* carried, const char* method) {
    OM_raise_abstract_method(carried->GetBaseOMObject(), method, "UI_IObserver_SchemaRegistrant");
}

void IObserver::OnNotification(const IObservable*, const std::vector<OM::Object*>&) {
    raise_abstract(this, "IObserver::OnNotification");
}
bool IObservable::RegisterObserver(IObserver*) { raise_abstract(this, "IObservable::RegisterObserver"); }
bool IObservable::UnregisterObserver(IObserver*) { raise_abstract(this, "IObservable::UnregisterObserver"); }
void IObservable::Notify(const std::vector<OM::Object*>&) { raise_abstract(this, "IObservable::Notify"); }

void Notification::InitCreate(Type type, OM::TaggedObject* object) {
    SetNotificationType(type);
    SetObject(object);
}

Notification* NotificationFactory::Create(Notification::Type type, OM::TaggedObject* object) {
    auto* notification = OM_create_object<Notification>();
    notification->InitCreate(type, object);
    return notification;
}

}  // namespace QDS::UI
