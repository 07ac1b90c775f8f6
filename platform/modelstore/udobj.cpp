#include "modelstore/udobj.h"

namespace QDS {

static const OM::Class<UDOBJ, PART_member> udobj_class{"QDS::UDOBJ", "QDS::UDOBJ", 1};

UDOBJ* UDOBJ::Create(tag_t part, int class_id) {
    auto* owner = TAG_ask<PART_part>(part);
    if (!owner) return nullptr;
    auto* object = OM_create_object<UDOBJ>();
    object->SetPart(owner);
    object->m_class_id = class_id;
    return object;
}

std::string UDOBJ::GetUserObjectName() const {
    return m_name->empty() ? "User Defined Element " + std::to_string(GetNumber()) : m_name.get();
}

std::vector<UDOBJ*> UDOBJ::AskReferencing(const Object* object) { return OM_ask_referrers<UDOBJ>(object, "links"); }

}  // namespace QDS
