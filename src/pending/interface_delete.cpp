/*
 * Logs the call and returns false, so the delete may not go on.
 */
#include "src/pending/interface_delete.h"

#include "src/pending/pending.h"

bool PROD_INT_confirm_delete_of_object(tag_t, bool) { return pending(false); }
