// Promotion: a component's body is made available to the assembly's own features.
#pragma once
#include "corebase/om.h"

constexpr int PROM_not_promotable = 720080;

// No feature here works on such a body yet, so its occurrence stands for the promotion. 0, or an error code.
[[nodiscard]] int PROM_promote_body(tag_t body, tag_t* promoted);
