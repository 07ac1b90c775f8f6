// Classified parts: what the user may do with their data.
#pragma once
#include <functional>
#include <string>

#include "corebase/om.h"

constexpr int PART_SIL_no_right_to_export = 641136;  // an error code

// Without a part, the parts in the session are meant. The button is the one that the user pressed for the action.
bool PART_SIL_ui_allowed_access_check(tag_t part, const std::string& application, const std::string& action,
                                      const std::string& button);

// Whether any open part is above the user's clearance, or has its use recorded. The log gets what was to be done.
bool PART_SIL_ask_blocked_parts_in_session(const char* operation, const char* activity);
bool PART_SIL_ask_logged_parts_in_session(const char* operation, const char* activity);

// Everything is allowed until a site sets its policy.
using PART_SIL_policy_t = std::function<bool(tag_t part, const std::string& application, const std::string& action,
                                             const std::string& button)>;
void PART_SIL_set_policy(PART_SIL_policy_t policy);
