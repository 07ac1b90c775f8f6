// The automation class for checks.
#pragma once
#include "proofline/check.h"
#include "scriptrec/jam.h"

namespace OrvaneOpen {

extern const struct ValidationClass {
    JAM_operation<int(tag_t check, JA_VALIDATION_result* result)> GetResult;
    JAM_operation<int(tag_t check, std::string* name)> GetName;
} Validation;

}  // namespace OrvaneOpen
