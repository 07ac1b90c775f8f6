// What only this library may do to instances and occurrences.
#pragma once
#include "occtree/occ.h"

namespace QDS {

struct OCC_editor {
    static OCC_instance* create(PART_part* parent, PART_part* child);
    static OM::Value<Math::Transform>& place(OCC_instance* instance) { return instance->m_place; }
    static OM::Ref<PART_stub>& child(OCC_instance* instance) { return instance->m_child; }
    static OM::String& reference_set(OCC_instance* instance) { return instance->m_reference_set; }
    static OM::Value<bool>& suppressed(OCC_instance* instance) { return instance->m_suppressed; }

    template <class Occurrence>
    static Occurrence* establish(PART_part* assembly, OCC_part_occurrence* parent, OM::Object* shown);
    static tag_t find_root(const PART_part* part);  // none before somebody has asked for it
};

std::vector<OCC_instance*> OCC_ask_uses_of_part(const PART_part* part);  // in all open parts

}  // namespace QDS
