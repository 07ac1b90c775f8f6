#include "vaultlink/containers.h"

#include <set>

#include "vaultlink/objects.h"

bool QDMGR_find_container(const std::string& name) {
    std::set<VAULT_id> seen;
    std::vector<VAULT_id> open{QDMGR_ask_root_folder()};
    while (!open.empty()) {
        const VAULT_id folder = open.back();
        open.pop_back();
        std::vector<QDMGR_object_s> contents;
        if (!seen.insert(folder).second || QDMGR_list_folder_contents(folder, &contents) != 0) continue;
        for (const QDMGR_object_s& object : contents) {
            if (object.folder && object.name == name) return true;
            if (object.folder) open.push_back(object.folder);
        }
    }
    return false;
}
