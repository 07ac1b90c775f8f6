#include "corebase/interfaces.h"

#include <algorithm>
#include <ranges>
#include <vector>

using QDS::System::LibraryCallbackRegistrant;

static std::vector<const LibraryCallbackRegistrant*>& registrants() {
    static auto& registrants = *new std::vector<const LibraryCallbackRegistrant*>;
    return registrants;
}

LibraryCallbackRegistrant::LibraryCallbackRegistrant(std::string name, void* object)
    : m_name(std::move(name)), m_object(object) {
    registrants().push_back(this);
}
LibraryCallbackRegistrant::~LibraryCallbackRegistrant() { std::erase(registrants(), this); }

void* LibraryCallbackRegistrant::GetInterfaceInternal(const std::string& library, const std::string& type) {
    for (const std::string& name : {library + "#" + type, type})
        for (const auto* registrant : registrants() | std::views::reverse)
            if (registrant->m_name == name) return registrant->m_object;
    return nullptr;
}
