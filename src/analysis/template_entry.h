// What the palettes call for an entry that holds an analysis template.
#pragma once
#include "corebase/om.h"
#include "corebase/xml.h"

bool AO_TMPLT_new_entry(XERCES_DOM_ctx* palette, XERCES_DOM_node* entry, const char* folder);
// To the target, or to what is selected. False: the user has been told why not, or nothing is selected.
bool AO_TMPLT_apply_template(XERCES_DOM_node* object_data, tag_t target, double* point, tag_t part);
bool AO_TMPLT_edit_template(XERCES_DOM_ctx* palette, XERCES_DOM_node* entry, const char* folder);  // false: not now

// States of the menu bar while a special function runs, which leaves no room for these.
enum { AO_TMPLT_special = 4, AO_TMPLT_special_to_edit = 5, AO_TMPLT_other_special = 6 };
