// The defaults of the options, and what follows from them for every step.
#include <algorithm>

#include "modelaid/look_facts.h"
#include "modelaid/picking_facts.h"
#include "modelstore/context.h"
#include "qdutilsint/point/run.h"
#include "sheetwork/dwg.h"

void UI_POINT_init_options(UI_POINT_options_s* options) {
    *options = {};
    options->part = CONTEXT_ask_work_part();
    options->work_part_only = PICKING_facts().restricted_parts.contains(options->part);
    options->facet_modeling = PICKING_facts().facet_modeling;
}

bool UI_POINT__is_sketch_smart_point(UI_POINT_frame_s* frame) {
    return LOOK_session_facts().active_sketch && UI_POINT_requires_associative(frame->point_type);
}

void UI_POINT__follow_crossings(UI_POINT_options_s* options) {
    options->creator_flag_a = DWG_ask_current_drawing() != NULL_TAG;
    options->creator_flag_c = !options->creator_flag_a;  // those that only seem to cross give a fixed point
}

// The vector or the curve of an offset isn't kept, so that such a point goes on from where it is.
void UI_POINT__start_at_base(UI_POINT_options_s* options) {
    if (options->offset_method >= UI_POINT_VECTOR_OFFSET) {
        options->offset_method = UI_POINT_NO_OFFSET;
        std::ranges::fill(options->offset_values, 0);
    } else if (options->offset_method) {
        options->point = options->point - options->offset;
        return;
    }
    options->offset = {};
}
