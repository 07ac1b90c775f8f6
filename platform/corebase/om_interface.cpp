#include "corebase/om_interface.h"

namespace QDS::OM {

namespace {
struct InterfaceInfo {
    std::string_view name;
    const std::type_info* type;
    IBaseOMInterface* (*find)(Object*);
};
}  // namespace

static std::vector<InterfaceInfo>& interfaces() {
    static auto& interfaces = *new std::vector<InterfaceInfo>;
    return interfaces;
}

void add_interface(const char* name, const std::type_info& type, IBaseOMInterface* (*find)(Object*)) {
    interfaces().push_back({name, &type, find});
}

IBaseOMInterface* Object::GetInterfaceByName(const char* name) {
    for (const InterfaceInfo& info : interfaces())
        if (name && info.name == name) return info.find(this);
    return nullptr;
}

IBaseOMInterface* Object::GetInterfaceByTypeInfo(const std::type_info& type) {
    for (const InterfaceInfo& info : interfaces())
        if (*info.type == type) return info.find(this);
    return nullptr;
}

}  // namespace QDS::OM
