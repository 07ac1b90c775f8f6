// Interfaces: sets of operations that an object of any class may carry, as a further base class.
//
//   class IObserver : public QDS::OM::IBaseOMInterface { ... };
//   static const QDS::OM::Interface<IObserver> observer{"QDS::UI::IObserver"};  // in the source
#pragma once
#include "corebase/om.h"

namespace QDS::OM {

class IBaseOMInterface {
public:
    // The object that carries the interface; null when it is none of the store's.
    virtual Object* GetBaseOMObject() { return dynamic_cast<Object*>(this); }
    virtual const Object* GetBaseOMObject() const { return dynamic_cast<const Object*>(this); }
    virtual ~IBaseOMInterface() = default;

protected:
    IBaseOMInterface() = default;
};

void add_interface(const char* name, const std::type_info& type, IBaseOMInterface* (*find)(Object*));

// Lets objects be asked for the interface by its name and by its type.
template <class I> struct Interface {
    explicit Interface(const char* name) {
        add_interface(name, typeid(I), [](Object* object) -> IBaseOMInterface* { return dynamic_cast<I*>(object); });
    }
};

}  // namespace QDS::OM
