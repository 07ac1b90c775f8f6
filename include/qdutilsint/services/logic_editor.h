// Starting the logic editor, another library's, on a rule.
#pragma once
#include <cstdint>

#include "corebase/text.h"
#include "qdutilsint/export.h"

struct RuleUI_setup_data {  // the caller's
    std::uint32_t kind;
    char application[128];
    void* rule;  // its description
};

QDUTILSINT_EXPORT void RuleUI_initialize_setup_data(RuleUI_setup_data* setup);
QDUTILSINT_EXPORT void RuleUI_set_application(RuleUI_setup_data* setup, QDS::UString name);  // its first 32 characters
QDUTILSINT_EXPORT void RuleUI_start_task_environment(RuleUI_setup_data* setup);
QDUTILSINT_EXPORT void RuleUI_create_rule_from_XML(RuleUI_setup_data* setup);  // nothing happens without the editor
