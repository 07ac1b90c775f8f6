// The automation classes that all smart objects share. What a collection makes is internal (spacework/so.h), and null
// after an error.
#pragma once
#include "scriptrec/jam.h"
#include "spacework/so_update_option.h"

namespace OrvaneOpen {

// An operation that makes a smart object in a part.
template <class... Inputs> using SmartCreator = JAM_operation<int(tag_t, Inputs..., SO_update_option_t, tag_t*)>;

extern const struct SmartObjectClass {
    JAM_operation<int(tag_t)> RemoveParameters;
    JAM_operation<int(tag_t, bool)> SetHoldState;
    JAM_operation<int(tag_t, bool)> SetVisibility;                  // true: it is internal no more
    JAM_operation<int(tag_t, tag_t definition)> ReplaceParameters;  // see SO_redefine
} SmartObject;

extern const struct DisplayableObjectClass {
    JAM_operation<int(tag_t)> UpdateDisplay;  // those who show it hear of it at the next update
} DisplayableObject;

}  // namespace OrvaneOpen
