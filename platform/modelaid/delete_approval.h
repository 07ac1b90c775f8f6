// What other applications make of a delete: groups that their booleans use, and links between parts.
#pragma once
#include "corebase/om.h"

bool GROUP_is_refered_by_boolean(tag_t group);
void GROUP_set_refered_by_boolean(tag_t group);  // for the session

namespace QDS::Assy::Plexa {

// Controls how links between parts are updated, for as long as it lives.
class UpdateUtils {
public:
    UpdateUtils();
    ~UpdateUtils();
    UpdateUtils(const UpdateUtils&) = delete;
    static UpdateUtils* Instance();  // null while there is none

    void SetUserApprovedDelete() { m_delete_approved = true; }
    bool IsDeleteApproved() const { return m_delete_approved; }

private:
    UpdateUtils* const m_outer;
    bool m_delete_approved = false;
};

}  // namespace QDS::Assy::Plexa
