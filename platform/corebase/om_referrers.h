// Who refers to an object, without a list of them: for whoever asks that of each of many objects.
#pragma once
#include "corebase/om_cast.h"

// Calls for what OM_ask_referrers answers, the latest reference first. The call must not change who refers to the
// object.
template <class T, class F>
void OM_for_each_referrer(const QDS::OM::Object* object, std::string_view attribute, F call) {
    OM_check_attribute<T>(attribute);
    for (const QDS::OM::Link* link = object ? object->links() : nullptr; link; link = link->next()) {
        QDS::OM::Object& holder = link->holder->owner();
        const bool is_dead = holder.is_being_deleted() && !TAG_ask_pointer_of_tag(holder.tag());
        if (is_dead || link->holder->info().name != attribute) continue;
        if (T* referrer = OM_cast<T>(&holder)) call(referrer);
    }
}
