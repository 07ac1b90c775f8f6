// The automation class for copying templates.
#pragma once
#include "reusekit/clone.h"
#include "scriptrec/jam.h"

std::string JAM_text(const KRU_clone& clone);  // its files

namespace OrvaneOpen::Tooling {

extern const struct CloneObjectClass {
    JAM_operation<int(KRU_clone& clone)> Execute;
} CloneObject;

}  // namespace OrvaneOpen::Tooling
