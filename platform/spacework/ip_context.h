// Whether what the user has picked belongs to the part that they work on.
#pragma once
#include "corebase/archive.h"

// True for an object of another part, and for one of the work part as another component shows it. Either result may be
// null; the component is none for what is no occurrence.
bool IP_is_object_not_in_work_context(tag_t object, tag_t* prototype = nullptr, tag_t* component = nullptr);
inline bool CONTEXT_IsDesignInContext(tag_t object) { return IP_is_object_not_in_work_context(object); }
bool CONTEXT_IsDownHierarchy(tag_t object);  // it lies in a component of the work part
