#include "vaultlink/environment.h"

#include "corebase/env.h"
#include "corebase/error_texts.h"

static const ERROR_texts texts{{QDMGR_other_environment, "This part was made for another environment."}};

std::string REG_get_customer_environment_name() {
    const char* name = ENV_translate_variable("QDII_CUSTOMER_ENVIRONMENT");
    return name ? name : "";
}
