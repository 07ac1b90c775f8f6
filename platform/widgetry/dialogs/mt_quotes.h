// Text fields for formulas of texts, such as "Steel": quotes belong to what the user says.
#pragma once
#include <algorithm>

#include "widgetry/dialogs/mt_item.h"

constexpr int MT_WITH_QUOTES = 107;  // an attribute

inline bool MT_takes_quotes(const MT_item_s& item) {
    return std::ranges::count(item.attributes, MT_WITH_QUOTES, &MT_attribute::code);
}
inline void MT_take_quotes(MT_item_s& item, bool on) {
    std::erase_if(item.attributes, [](const MT_attribute& attribute) { return attribute.code == MT_WITH_QUOTES; });
    if (on) item.attributes.push_back(MT_attribute(MT_WITH_QUOTES));
}
