// User-defined objects: what other applications keep in a part, as attributes and as links to its objects.
#pragma once
#include "modelstore/part.h"

namespace QDS {

class UDOBJ final : public PART_member, public Attr::Owner {
public:
    static UDOBJ* Create(tag_t part, int class_id);
    int GetClassId() const { return m_class_id; }  // given out by the application that owns it
    void AddLink(Object* object) { m_links.add(object); }
    static std::vector<UDOBJ*> AskReferencing(const Object* object);  // the oldest first

private:
    OM::Value<int> m_class_id{1, "class_id"};
    OM::LinkSet<Object> m_links{2, "links"};
};

}  // namespace QDS
