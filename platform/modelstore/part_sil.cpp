#include "modelstore/part_sil.h"

static PART_SIL_policy_t policy;

void PART_SIL_set_policy(PART_SIL_policy_t allows) { policy = std::move(allows); }
bool PART_SIL_ui_allowed_access_check(tag_t part, const std::string& application, const std::string& action,
                                      const std::string& button) {
    return !policy || policy(part, application, action, button);
}
