// The ways to collect points. Each answers a response of corebase/c_msg.h.
#pragma once
#include <vector>

#include "corebase/om.h"
#include "numerix/vec3.h"

struct SEL__point_s {
    QDS::Math::Point3 at;  // in the work part
    tag_t object = NULL_TAG;
};
using SEL__points = std::vector<SEL__point_s>;
SEL__point_s SEL__read_point(tag_t object);

// ---- Chains through existing points ----
struct SEL__chain_request_s {
    std::vector<tag_t> candidates{};
    tag_t start = NULL_TAG, end = NULL_TAG;
};
int SEL__ask_chain_from_all(SEL__chain_request_s* request);
int SEL__ask_chain_in_rectangle(SEL__chain_request_s* request);
int SEL__ask_chain_in_polygon(SEL__chain_request_s* request);
// From the start always to the nearest that is left, until that is the end. Empty unless both are candidates.
SEL__points SEL__build_point_chain(const SEL__chain_request_s& request, bool keep_coincident);

// ---- Points one by one ----
int SEL__construct_points(int* method, SEL__points* points);
