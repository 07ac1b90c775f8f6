// The automation classes whose operations the library and the application call.
#pragma once
#include "scriptrec/jam.h"

namespace OrvaneOpen {

extern const struct SessionClass {
    JAM_operation<int(int, const char*, int*)> SetUndoMark;  // visibility, name, the mark
    JAM_operation<int(int, const char*)> UndoToMark, DeleteUndoMark;
} Session;

extern const struct UpdateClass {
    JAM_operation<int(tag_t)> AddToDeleteList;
    JAM_operation<int(int)> DoUpdate;  // the mark to which the caller undoes a failure
} Update;

extern const struct ExpressionClass {
    JAM_operation<int(tag_t, std::string*)> GetDescription;
    JAM_operation<int(tag_t)> MadeConstant;  // a note: the formula itself changes when its dialog is done
    // What is wrong with the formula stands in the last argument.
    JAM_operation<int(tag_t expression, tag_t unit, const char* formula, std::string* reason)> EditWithUnits;
} Expression;

extern const struct FeatureClass { JAM_operation<int(tag_t, const char*)> SetName; } Feature;

}  // namespace OrvaneOpen
