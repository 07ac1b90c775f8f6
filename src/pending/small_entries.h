/*
 * Declares the call that initialises the user interface for a product and answers a bool.
 */
#pragma once
#include "qdutilsint/services/library_interfaces.h"

bool AUTOMTIV_init_ui(AUTOMTIV_product_t product);
