#include "corebase/libraries.h"

std::map<std::string, std::any>& SYS_library_entries(const std::string& library) {
    static std::map<std::string, std::map<std::string, std::any>> libraries;
    return libraries[library];
}
