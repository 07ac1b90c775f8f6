// The filter that the present application puts before those of every selection.
#pragma once
#include "widgetry/selection/sel.h"

// 0 refuses the object. The candidate is the object, and may be replaced by what the user means.
using SEL_global_filter_t = int (*)(tag_t object, int* type_and_subtype, void* data, QDUI_selection_s* selection,
                                    tag_t* candidate);
void SEL_set_global_filter(SEL_global_filter_t filter);  // null: none

// Whether the selection takes objects of this kind, and whether it takes this object by its kind.
inline bool b2361(const QDUI_selection_s& selection, int type, int subtype) {
    return selection.filter.admits({.type = type, .subtype = subtype});
}
inline bool b236(const QDUI_selection_s& selection, tag_t object) {
    return selection.filter.admits(SEL_make_selected_object(object));
}
