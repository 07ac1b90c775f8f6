// dynamic_cast for whoever casts each of many objects, which are mostly of a few classes.
#pragma once
#include "corebase/om.h"

// Null when the object is no T. What was found for the latest class that is one, and for the latest that is none, holds
// for all objects of these.
template <class T> T* OM_cast(QDS::OM::Object* object) {
    static const QDS::OM::ClassInfo *fits = nullptr, *differs = nullptr;
    if (!object || &object->om_class() == differs) return nullptr;
    if (&object->om_class() == fits) return static_cast<T*>(object);
    T* found = dynamic_cast<T*>(object);
    (found ? fits : differs) = &object->om_class();
    return found;
}
template <class T> T* OM_cast_tag(tag_t tag) { return OM_cast<T>(TAG_ask_pointer_of_tag(tag)); }
