#pragma once
#include "qdutilsint/services/library_interfaces.h"

void gt311s(int* value);
void gt310s(int* value);
bool AUTOMTIV_init_ui(AUTOMTIV_product_t product);
void MOM_TCL_add_ui_funcs_to_tcl(MOM_TCL* scripting);
