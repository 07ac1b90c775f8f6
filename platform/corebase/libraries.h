// Libraries that may not be installed, and their entry points, by name. One that is there enters itself.
#pragma once
#include <any>
#include <functional>
#include <map>
#include <string>

std::map<std::string, std::any>& SYS_library_entries(const std::string& library);  // each a std::function

template <class Signature>
void SYS_offer_entry(const std::string& library, const std::string& name, std::function<Signature> entry) {
    SYS_library_entries(library)[name] = std::move(entry);
}

// Empty when the library is not installed, or has no such entry.
template <class Signature>
std::function<Signature> SYS_find_entry(const std::string& library, const std::string& name) {
    const auto* entry = std::any_cast<std::function<Signature>>(&SYS_library_entries(library)[name]);
    return entry ? *entry : nullptr;
}
