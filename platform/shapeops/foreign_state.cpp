#include "shapeops/foreign_state.h"

AO_foreign_state_s& AO_foreign_state() {
    static auto& state = *new AO_foreign_state_s;
    return state;
}
