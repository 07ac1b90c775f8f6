// Whether a part was made as a linked copy of another one. It is saved with the part.
#pragma once
#include <map>

#include "modelstore/duc.h"
#include "modelstore/part.h"

enum class IP_origin { own, linked, mirrored };
constexpr IP_origin last_of(IP_origin) { return IP_origin::mirrored; }

// What such a part was made as. What the reference set gets later is linked, too.
class IP_linked_origin final : public PART_member, public DUC_delayable {
public:
    static IP_linked_origin* Of(tag_t part);  // null for any other part
    static IP_linked_origin* Create(tag_t part, IP_origin kind, const std::string& reference_set);

    QDS::OM::Value<IP_origin> kind{1, "origin"};
    QDS::OM::String reference_set{2, "reference_set"};
    // Whatever has been linked once, so that what the user deletes here stays away: the number and the stamp of each
    // object of the source, followed by those of the components that it is in, from the inside out; and its link's
    // number.
    QDS::OM::Value<std::map<std::vector<int>, int>> linked{3, "linked"};
    QDS::OM::Value<bool> waits{4, "waits", false, QDS::OM::derived};  // found again at opening

    std::string GetUserObjectName() const override { return GetPart()->GetUserObjectName(); }
    bool IsOutOfDate() const override { return waits; }
    bool IsFrozen() const override { return false; }
    bool LacksData() const override { return false; }

private:
    void loaded() override;
};

IP_origin IP_ask_origin_of_part(tag_t part);
