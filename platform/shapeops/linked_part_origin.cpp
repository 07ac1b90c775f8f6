#include "shapeops/linked_part_origin.h"

#include <map>

#include "modelstore/part.h"

using namespace QDS;

static auto& origins_of_part = *new std::map<tag_t, tag_t>;  // those that undo has taken away too

namespace {
class Origin final : public PART_member {
public:
    using PART_member::SetPart;
    void loaded() override { origins_of_part[GetPart()->tag()] = tag(); }
    OM::Value<IP_origin> kind{1, "origin"};
};
const OM::Class<Origin, PART_member> origin_class{"QDS::IP_origin", "QDS::IP_origin", 1};
}  // namespace

void IP_set_origin_of_part(tag_t part, IP_origin kind) {
    auto* origin = OM_create_object<Origin>();
    origin->SetPart(TAG_ask<PART_part>(part));
    origin->kind = kind;
    origin->loaded();
}

IP_origin IP_ask_origin_of_part(tag_t part) {
    const auto found = origins_of_part.find(part);
    const Origin* origin = found == origins_of_part.end() ? nullptr : TAG_ask<Origin>(found->second);
    return origin ? origin->kind.get() : IP_origin::own;
}
