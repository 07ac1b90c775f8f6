// What other applications know about an object that bears on changing its looks. Facts hold for the session.
#pragma once
#include <optional>
#include <vector>

#include "corebase/om.h"

struct LOOK_facts_s {
    bool suppressed_pmi = false;
    bool centerline = false, hatch = false, view_label = false;
    bool layout_component = false;                    // a component of a flat layout
    bool sketch_axis = false, sketch_origin = false;  // of a sketch's coordinate system
    bool marker_editable = true;                      // of a point
    bool refused_as_member = false;                   // by the assembly's filter
    std::optional<int> feature_color{};  // that the latest feature to colour this face gives it at every update
};
LOOK_facts_s& LOOK_facts(tag_t object);            // to set them
const LOOK_facts_s& LOOK_ask_facts(tag_t object);  // an occurrence has those of its prototype

struct LOOK_session_facts_s {
    tag_t active_sketch = NULL_TAG;
    bool opaque_planes = false;  // the preference that disables the translucency of planes
};
LOOK_session_facts_s& LOOK_session_facts();
