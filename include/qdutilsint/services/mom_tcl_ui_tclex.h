// Commands through which a post-processor's script talks to the user:
//   MOM_display_message ?text? ?title? ?type? ?button? ?button? ?button?    answers the button's number, from 1
//   MOM_output_to_listing_device text
#pragma once
#include "qdutilsint/export.h"

struct MOM_TCL;

QDUTILSINT_EXPORT void MOM_TCL_add_ui_funcs_to_tcl(MOM_TCL* scripting);
