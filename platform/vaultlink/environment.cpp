#include "vaultlink/environment.h"

#include "corebase/env.h"
#include "corebase/error.h"

[[maybe_unused]] static const bool registered = [] {
    static const ERROR_text_s texts[] = {{QDMGR_other_environment, "This part was made for another environment."}, {}};
    ERROR_register_decoder_fn(QDMGR_other_environment, 1, ERROR_decode_in_table, texts);
    return true;
}();

std::string REG_get_customer_environment_name() {
    const char* name = ENV_translate_variable("QDII_CUSTOMER_ENVIRONMENT");
    return name ? name : "";
}
