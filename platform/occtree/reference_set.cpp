#include "occtree/reference_set.h"

#include "corebase/text.h"
#include "occtree/editor.h"

using namespace QDS;

namespace {

class ReferenceSet final : public RM_object {
public:
    std::string GetUserObjectName() const override { return name; }
    RM_kind_s GetEntityKind() const override { return {RM_reference_set}; }
    using RM_object::SetPart;

    OM::String name{1, "name"};
    OM::LinkSet<PART_member> members{2, "members"};
    OM::Value<bool> has_place{3, "has_place"};
    OM::Value<Math::Transform> place{4, "place"};

private:
    void loaded() override {
        if (!place->is_sound()) OM::Archive::refuse("a reference set is unsound");
    }
};
const OM::Class<ReferenceSet, RM_object> set_class{"QDS::ReferenceSet", "QDS::OCC", 5};

}  // namespace

tag_t ASSY_create_reference_set(tag_t part, const std::string& name, const std::vector<tag_t>& members,
                                const std::optional<Math::Transform>& place) {
    auto* set = OM_create_object<ReferenceSet>();
    set->SetPart(TAG_ask<PART_part>(part));
    set->name = name;
    for (const tag_t member : members)
        if (PART_ask_part_of_object(member) == part) set->members.add(TAG_ask<PART_member>(member));
    set->has_place = place.has_value();
    if (place) set->place = *place;
    return set->tag();
}

static ReferenceSet* find(const OM::Object* part, const std::string& name) {
    if (!part || name.empty() || UString(name).equal_i(ASSY_entire_part)) return nullptr;
    for (ReferenceSet* set : OM_ask_referrers<ReferenceSet>(part, "part"))
        if (UString(set->name.get()).equal_i(name)) return set;
    return nullptr;
}
tag_t ASSY_find_ref_from_name(tag_t part, const std::string& name) {
    return OM_ask_object_tag(find(TAG_ask<PART_part>(part), name));
}

std::optional<Math::Matrix3> ES_ask_ref_set_matrix(tag_t tag) {
    const auto* set = TAG_ask<ReferenceSet>(tag);
    return set && set->has_place ? std::optional(set->place->axes) : std::nullopt;
}
Math::Point3 ES_ask_ref_set_origin(tag_t tag) {
    const auto* set = TAG_ask<ReferenceSet>(tag);
    return set ? set->place->origin : Math::Point3();
}

void OCC_set_reference_set(tag_t component, const std::string& name) {
    auto* instance = PART_ask_shown<OCC_instance>(component);
    if (instance && instance->GetReferenceSet() != name) OCC_editor::reference_set(instance) = name;
}

bool OCC_is_in_reference_set(tag_t component, const PART_member* member) {
    const auto* instance = PART_ask_shown<OCC_instance>(component);
    if (!instance || instance->GetReferenceSet().empty()) return true;
    const ReferenceSet* set = find(instance->GetChild(), instance->GetReferenceSet());
    return !set || set->members.has(member);
}
