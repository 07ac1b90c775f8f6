// Saving in managed mode, where the data management has a library for it: QDS::System::GetInterface finds that.
#pragma once
#include "modelstore/part_facts.h"

enum QDMGR_save_mode_e {
    QDMGR_save_with_children = 0,
    QDMGR_save_all = 1,
    QDMGR_save_alone = 3,
    QDMGR_save_to_close = 4
};

namespace QDS::Vault {
struct ISmartSave {
    virtual ~ISmartSave() = default;
    virtual bool Save(QDMGR_save_mode_e mode) = 0;  // it tells the user itself; true when all was saved
};
}  // namespace QDS::Vault

inline void QDMGR_synchronise_transience(tag_t part) {
    PART_facts(part).transient_in_database = PART_ask_facts(part).transient;
}
