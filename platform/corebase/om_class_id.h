// Classes of the object store by number. A number holds for the session; it is nothing to store.
#pragma once
#include "corebase/om.h"

int OM_ask_class_id(const QDS::OM::ClassInfo& info);
template <class T> int OM_ask_class_id() { return OM_ask_class_id(QDS::OM::class_of(typeid(T))); }
const QDS::OM::ClassInfo* OM_ask_class_of_id(int id);  // null when no class has it
