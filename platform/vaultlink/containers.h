// The folders of the data management, by name. Whoever connects it says which there are.
#pragma once
#include <set>
#include <string>

inline std::set<std::string>& QDMGR_containers() {
    static auto& containers = *new std::set<std::string>;
    return containers;
}
inline bool QDMGR_find_container(const std::string& name) { return QDMGR_containers().contains(name); }
