// The library that wraps bodies in simpler ones, where it is installed: "Autowrapint" (corebase/libraries.h).
#pragma once
#include "qdutilsint/export.h"

enum AUTOMTIV_product_t : int { AUTOMTIV_wrap_geometry = 2 };
QDUTILSINT_EXPORT bool AUTOMTIV_init_ui(AUTOMTIV_product_t product);  // false for all other products, and without it
