// Information > Object: what there is to say of the objects that the user selects.
#pragma once
#include "corebase/om.h"
#include "qdutilsint/export.h"

class SEL_list_s;

QDUTILSINT_EXPORT void bui_Object_ListInfo_select();  // asks for the objects, unless some are selected already

// Views of drawings are listed first, and all others by the automation class.
QDUTILSINT_EXPORT void bui_Object_ListInfo_for_objects(SEL_list_s* list);
QDUTILSINT_EXPORT void bui_Object_ListInfo_for_objects(int count, tag_t* objects);

// One section of the information window for each, until the user breaks it off (corebase/abort.h). It may change the
// array.
QDUTILSINT_EXPORT void bui_Object_ListInfo_odb(tag_t* objects, int count);

QDUTILSINT_EXPORT int bui_Object_is_listable_body(tag_t body);  // not 0: the kernel has it
