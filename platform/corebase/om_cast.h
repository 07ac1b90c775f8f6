// dynamic_cast for whoever casts each of many objects, which are mostly of a few classes.
#pragma once
#include "corebase/om.h"

// Null when the object is no T. What was found for one object holds for all of its class.
template <class T> T* OM_cast(QDS::OM::Object* object) {
    static auto& known = *new std::vector<std::pair<const QDS::OM::ClassInfo*, bool>>;
    if (!object) return nullptr;
    for (const auto& [info, fits] : known)
        if (info == &object->om_class()) return fits ? static_cast<T*>(object) : nullptr;
    T* const found = dynamic_cast<T*>(object);
    known.emplace_back(&object->om_class(), found);
    return found;
}
template <class T> const T* OM_cast(const QDS::OM::Object* object) {
    return OM_cast<T>(const_cast<QDS::OM::Object*>(object));
}
template <class T> T* OM_cast_tag(tag_t tag) { return OM_cast<T>(TAG_ask_pointer_of_tag(tag)); }
