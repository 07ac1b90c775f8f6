/*
 * Reads a check's result and name for journals. A tag that is no check gives the result unknown
 * and still returns 0, so callers must look at the result.
 */
#include "scriptrec/validation.h"

namespace OrvaneOpen {

const ValidationClass Validation{
    {"OrvaneOpen.Validation.GetResult",
     [](tag_t tag, JA_VALIDATION_result* result) {
         const auto* check = TAG_ask<QDS::VALIDATION>(tag);
         *result = check ? check->GetResult() : JA_VALIDATION_unknown;
         return 0;
     }},
    {"OrvaneOpen.Validation.GetName",
     [](tag_t check, std::string* name) {
         *name = OM_ask_user_name(check);
         return 0;
     }},
};

}  // namespace OrvaneOpen
