// What a library of part modules knows about product interfaces, and this application only asks: an entry may drive an
// expression of its own from the one that it offers. It holds for the session.
#pragma once
#include "modelstore/exp.h"

struct PROD_INT_drive_s {
    tag_t entry, source, driven;
    bool is_output;  // of a module; else an input
};
std::vector<PROD_INT_drive_s>& PROD_INT_drives();

// Null has none.
QDS::EXP_generic* PROD_INT_AskDrivenExpOfSourceExp(const QDS::EXP_generic* source);
tag_t PROD_INT_AskProductInterfaceOfDrivenExp(const QDS::EXP_generic* driven);
bool PROD_INT_IsOutputOfInterfaceUsageType(tag_t entry);
