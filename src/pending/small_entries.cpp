#include "src/pending/small_entries.h"

#include "src/pending/pending.h"

void gt311s(int* value) { *value = pending(0); }
void gt310s(int* value) { *value = pending(0); }
bool AUTOMTIV_init_ui(AUTOMTIV_product_t) { return pending(false); }
void MOM_TCL_add_ui_funcs_to_tcl(MOM_TCL*) { pending(); }
