#include "dlog_measure_inputs.h"

#include "modelstore/part.h"
#include "qdutilsint/measure/dlog_measure_dist.h"
#include "widgetry/ui_app.h"

bool DLOG__is_of_other_part(tag_t object) { return PART_ask_part_of_object(object) != CONTEXT_ask_work_part(); }

bool DLOG__can_be_kept(tag_t object) {
    return TAG_ask_pointer_of_tag(object) && (!DLOG__is_of_other_part(object) || cdUIaskInterpart());
}

bool DLOG__is_in_context(tag_t object) {
    const tag_t part = PART_ask_part_of_object(object);
    return part && (part == CONTEXT_ask_work_part() || part == CONTEXT_ask_root_part());
}

void DLOG__validate_associative_measure(DLOG__measurement_data_s* record, tag_t object) {
    if (!object || !record->associative || record->display_only || !DLOG__is_of_other_part(object)) return;
    if (std::exchange(record->assembly_warning_shown, 1)) return;
    mtMessage("Measurement", {"This measurement will not be an associative measure",
                              "because an object was selected in the context of an assembly."});
}
