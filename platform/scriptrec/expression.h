// The automation class for expressions.
#pragma once
#include "scriptrec/jam.h"

namespace OrvaneOpen {

extern const struct ExpressionClass {
    JAM_operation<int(tag_t, std::string*)> GetDescription;
    JAM_operation<int(tag_t)> MadeConstant;  // a note: the formula itself changes when its dialog is done
    // What is wrong with the formula stands in the last argument.
    JAM_operation<int(tag_t expression, tag_t unit, const char* formula, std::string* reason)> EditWithUnits;
} Expression;

}  // namespace OrvaneOpen
