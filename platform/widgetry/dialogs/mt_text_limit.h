// How long a text a field takes. What is too long is refused whole, and the user is told.
#pragma once
#include "widgetry/dialogs/mt_item.h"

constexpr int MT_MOST_BYTES = 106;  // an attribute like MT_MOST_CHARACTERS, for a caller with a buffer of a fixed size

// Why the field can't take that text, or nothing. One that is there and has too many characters may be changed, but not
// grow.
std::string MT_describe_excess(const MT_item_s& field, const std::string& text);
