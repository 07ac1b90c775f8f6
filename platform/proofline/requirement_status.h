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

struct REQUIREMENT_look_s {
    const char *icon, *words;
};
inline constexpr REQUIREMENT_look_s REQUIREMENT_looks[] = {  // by status
    {"requirement_passed", "passed"},           {"requirement_failed", "failed"},
    {"requirement_out_of_date", "out of date"}, {"requirement_information", "information"},
    {"requirement_warning", "warning"},         {"requirement_unknown", "unknown"},
    {"requirement_skipped", "skipped"}};

inline const char* MQCCORE_GetRequirementStatusIcon(REQUIREMENT_status_e status) {
    return REQUIREMENT_looks[status].icon;
}
