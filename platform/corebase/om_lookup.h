// Classes of the object store by name. The class of a library that isn't loaded is unknown.
#pragma once
#include "corebase/om.h"

const QDS::OM::ClassInfo* OM_lookup_class(std::string_view name);  // null: unknown

namespace QDS::OM::SchemaLocator {
// Whoever can load a class later offers a function for that. False: nobody does.
void OfferClass(const std::string& name, std::function<void()> load);
bool LoadClass(const std::string& name);
}  // namespace QDS::OM::SchemaLocator
