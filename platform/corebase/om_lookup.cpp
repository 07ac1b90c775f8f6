#include "corebase/om_lookup.h"

#include "corebase/libraries.h"

const QDS::OM::ClassInfo* OM_lookup_class(std::string_view name) {
    for (const QDS::OM::ClassInfo* info : QDS::OM::all_classes())
        if (info->name == name) return info;
    return nullptr;
}

namespace QDS::OM::SchemaLocator {

constexpr const char* classes = "classes";
void OfferClass(const std::string& name, std::function<void()> load) {
    SYS_offer_entry(classes, name, std::move(load));
}
bool LoadClass(const std::string& name) {
    const auto load = SYS_find_entry<void()>(classes, name);
    if (load) load();
    return load != nullptr;
}

}  // namespace QDS::OM::SchemaLocator
