// Text fields for passwords and the like: what they hold is never shown.
#pragma once
#include <algorithm>

#include "widgetry/dialogs/mt_item.h"

constexpr int MT_SECRET = 104;  // an attribute

inline bool MT_is_secret(const MT_item_s& item) {
    return std::ranges::count(item.attributes, MT_SECRET, &MT_attribute::code);
}
