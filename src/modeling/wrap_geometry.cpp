/*
 * Loads the wrap geometry library on first demand and initializes it once; other products get
 * false.
 */
#include "qdutilsint/modeling/wrap_geometry.h"

#include "corebase/error.h"
#include "corebase/libraries.h"

bool AUTOMTIV_init_ui(AUTOMTIV_product_t product) {
    static bool is_loaded = false;
    if (product != AUTOMTIV_wrap_geometry || is_loaded) return product == AUTOMTIV_wrap_geometry;
    const auto initialize = SYS_find_entry<void()>("Autowrapint", "AUTOWRAPINT_initialize");
    if (!initialize) {
        ERROR_lprintf("Could not load wrap geometry internal library\n");
        return false;
    }
    // Set before the call, so that a nested request doesn't initialize again.
    is_loaded = true;
    initialize();
    return true;
}
