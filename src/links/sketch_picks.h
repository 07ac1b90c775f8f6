// A sketch is linked as a whole, whether it is picked by its name or by one of its curves; and so is a string.
#pragma once
#include "modelaid/neighbours.h"
#include "modelstore/part_file.h"
#include "shapeops/extract_utils.h"
#include "src/links/prototype.h"
#include "widgetry/selection/sel_filter.h"

inline tag_t sketch_of_pick(const SEL_selected_object_s& object) {
    if (object.type == RM_sketch || EXTRACT_is_sketch(object.tag)) return object.tag;
    const tag_t sketch = ES_find_sketch_of_member_no_adj(object.tag);
    return sketch ? PX_ask_beside(object.tag, sketch) : NULL_TAG;
}

inline bool is_whole_string(tag_t curve) {
    return PART_is_part_fully_loaded(part_of_prototype(curve)) && EXTRACT_string_is_linkable_string(curve);
}

inline void enable_sketches_and_strings(SEL_filter_s* filter) {
    filter->enable(
        [](const SEL_selected_object_s& object) { return is_whole_string(object.tag) || sketch_of_pick(object); });
}

enum class SketchPick { none, too_old, replaced };  // sketches of old parts have no subtype, and can't be linked

inline SketchPick replace_by_sketch(SEL_selected_object_s* object) {
    constexpr int modern_sketch = 1;
    const tag_t sketch = sketch_of_pick(*object);
    if (!sketch) return SketchPick::none;
    const int subtype = RM_ask_entity_type(sketch) == RM_sketch ? RM_ask_entity_subtype(sketch) : modern_sketch;
    if (!subtype) return SketchPick::too_old;
    object->tag = sketch;
    object->type = RM_sketch;
    object->subtype = subtype;
    return SketchPick::replaced;
}
