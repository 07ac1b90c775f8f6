// Objects that drafting has tied to one view. Facts of the session.
#pragma once
#include "corebase/om.h"

tag_t ES_VDG_ask_first_view(tag_t object);  // none for an object of the model
void ES_VDG_make_dependent_in_view(tag_t object, tag_t view);
void ES_VDG_remove_dependent_in_view(tag_t object, tag_t view);
