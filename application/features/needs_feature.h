// The obstacle of commands that begin with one of the work part's features.
#pragma once
#include <algorithm>

#include "application/command.h"
#include "featureops/browse.h"

inline std::string needs_feature(const char* lack, const std::function<bool(const FEATURE_RECORD*)>& fits) {
    const std::string obstacle = needs_work_part();
    if (!obstacle.empty()) return obstacle;
    return std::ranges::any_of(MODL_ask_browse_features(CONTEXT_ask_work_part()), fits) ? "" : lack;
}
