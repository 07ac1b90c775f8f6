// The defaults of the options, and what follows from them for every step.
#include "modelaid/look_facts.h"
#include "modelaid/picking_facts.h"
#include "modelstore/context.h"
#include "qdutilsint/point/run.h"

void UI_POINT_init_options(UI_POINT_options_s* options) {
    *options = {};
    options->part = CONTEXT_ask_work_part();
    options->work_part_only = PICKING_facts().restricted_parts.contains(options->part);
    options->facet_modeling = PICKING_facts().facet_modeling;
}

bool UI_POINT__is_sketch_smart_point(UI_POINT_frame_s* frame) {
    return LOOK_session_facts().active_sketch && UI_POINT_requires_associative(frame->point_type);
}
