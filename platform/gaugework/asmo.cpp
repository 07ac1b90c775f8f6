/*
 * Keeps a single callback that each registration replaces, and fills the matrix with the identity
 * before asking it, so without a callback that is the answer.
 */
#include "gaugework/asmo.h"

#include <algorithm>

static MEASURE_asmo_transform_cb_t ask_transform = nullptr;

void MEASURE_register_asmo_transform_cb(MEASURE_asmo_transform_cb_t function) { ask_transform = function; }

bool MEASURE_ask_asmo_transform(tag_t object, double transform[16]) {
    static constexpr double identity[16] = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1};
    std::ranges::copy(identity, transform);
    return ask_transform && ask_transform(object, transform);
}
