// Where things that must be freed were made, for reports of those that were not.
#pragma once
#include <map>
#include <string>

struct RSRCTRK_pool_struct_s {
    std::map<const void*, std::string> sites;  // by what was made there
};
inline std::string RSRCTRK_ask_creation_site(const RSRCTRK_pool_struct_s* pool, const void* made) {  // empty: unknown
    const auto found = pool->sites.find(made);
    return found == pool->sites.end() ? "" : found->second;
}
