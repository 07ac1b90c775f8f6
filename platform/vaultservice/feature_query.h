// What the service knows about the links of managed parts, also of those that are not loaded.
#pragma once
#include <map>
#include <set>
#include <string>
#include <vector>

struct VAULT_part_links_s {
    bool geometry = false, expressions = false;
};
struct VAULT_feature_query_s {
    std::map<std::string, VAULT_part_links_s> links;  // by file name
    std::vector<std::set<std::string>> fetches;       // the parts of each bulk query: a round trip to the server
};
VAULT_feature_query_s& VAULT_feature_query();

inline void VAULT_fetch_features(const std::set<std::string>& files) { VAULT_feature_query().fetches.push_back(files); }
