// All that is in a part.
#pragma once
#include "modelstore/part.h"

// The part itself, then its members by their numbers. They may come and go meanwhile.
template <class F> void PART_for_all_objects(tag_t part, F call) {
    if (auto* self = TAG_ask<PART_part>(part)) call(static_cast<QDS::OM::Object*>(self));
    for (int number = 1;; ++number) {
        const auto* self = TAG_ask<PART_part>(part);
        if (!self || number > self->GetLastNumber()) return;
        if (PART_member* member = self->GetMember(number)) call(static_cast<QDS::OM::Object*>(member));
    }
}
