/*
 * Keeps the living progress meters in order of creation. They may end in any order; the latest one
 * left is answered.
 */
#include "viewkit/dss_progress.h"

#include <vector>

static auto& meters = *new std::vector<const DSS_progress_meter*>;

DSS_progress_meter::DSS_progress_meter(std::string title, int steps) : title(std::move(title)), steps(steps) {
    meters.push_back(this);
}
DSS_progress_meter::~DSS_progress_meter() { std::erase(meters, this); }

const DSS_progress_meter* DSS_ask_progress_meter() { return meters.empty() ? nullptr : meters.back(); }
