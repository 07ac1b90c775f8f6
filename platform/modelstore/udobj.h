// User-defined objects: what other applications keep in a part, as attributes and as links to its objects. One is
// copied where all that it links to is; without links it is about its part, and stays there. The user is told where it
// stays behind, or loses a link.
#pragma once
#include "modelstore/part.h"

namespace QDS {

class UDOBJ final : public PART_member, public Attr::Owner {
public:
    static UDOBJ* Create(tag_t part, int class_id);  // null without a part
    int GetClassId() const { return m_class_id; }    // given out by the application that owns it
    void SetName(const std::string& name) { m_name = name; }
    const std::string& GetOwnName() const { return m_name; }
    std::string GetUserObjectName() const override;        // without one, "User Defined Element 12"
    void AddLink(Object* object) { m_links.add(object); }  // to another part's by PART_refer (modelstore/stub.h)
    std::vector<Object*> GetLinks() const { return m_links.all(); }   // without those that were deleted since
    static std::vector<UDOBJ*> AskReferencing(const Object* object);  // the oldest first

private:
    OM::Value<int> m_class_id{1, "class_id"};
    OM::LinkSet<Object> m_links{2, "links"};
    OM::String m_name{3, "udobj_name"};
};

}  // namespace QDS
