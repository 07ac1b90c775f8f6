#include "modelstore/part_sil.h"

#include "corebase/error.h"
#include "modelstore/part.h"
#include "modelstore/part_facts.h"

static PART_SIL_policy_t policy;

void PART_SIL_set_policy(PART_SIL_policy_t allows) { policy = std::move(allows); }
bool PART_SIL_ui_allowed_access_check(tag_t part, const std::string& application, const std::string& action,
                                      const std::string& button) {
    return !policy || policy(part, application, action, button);
}

static bool is_any_part(bool PART_facts_s::*secret, const char* operation, const char* activity) {
    for (const tag_t part : PART_ask_parts())
        if (PART_ask_facts(part).*secret) {
            ERROR_lprintf("%s: %s, with a secret part in the session\n", operation, activity);
            return true;
        }
    return false;
}
bool PART_SIL_ask_blocked_parts_in_session(const char* operation, const char* activity) {
    return is_any_part(&PART_facts_s::blocked, operation, activity);
}
bool PART_SIL_ask_logged_parts_in_session(const char* operation, const char* activity) {
    return is_any_part(&PART_facts_s::logged, operation, activity);
}
