/*
 * Hands false to pending as the answer, whatever the product.
 */
#include "src/pending/small_entries.h"

#include "src/pending/pending.h"

bool AUTOMTIV_init_ui(AUTOMTIV_product_t) { return pending(false); }
