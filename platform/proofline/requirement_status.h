// How a requirement stands, as navigators show it.
#pragma once
#include "proofline/check.h"

enum REQUIREMENT_status_e {
    REQUIREMENT_passed,
    REQUIREMENT_failed,
    REQUIREMENT_out_of_date,
    REQUIREMENT_information,
    REQUIREMENT_warning,
    REQUIREMENT_unknown,
    REQUIREMENT_skipped
};

inline REQUIREMENT_status_e REQUIREMENT_convert_validation_result(JA_VALIDATION_result result) {
    constexpr REQUIREMENT_status_e statuses[] = {REQUIREMENT_passed, REQUIREMENT_information, REQUIREMENT_warning,
                                                 REQUIREMENT_failed, REQUIREMENT_unknown,     REQUIREMENT_skipped};
    return statuses[result];
}

inline const char* MQCCORE_GetRequirementStatusIcon(REQUIREMENT_status_e status) {
    constexpr const char* icons[] = {"requirement_passed",      "requirement_failed",  "requirement_out_of_date",
                                     "requirement_information", "requirement_warning", "requirement_unknown",
                                     "requirement_skipped"};
    return icons[status];
}
