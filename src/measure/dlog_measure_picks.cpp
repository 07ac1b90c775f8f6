// Small things that the measure commands do with what is picked.
#include <algorithm>
#include <array>

#include "gaugework/single_measure.h"
#include "modelstore/object_facts.h"
#include "modelstore/solid.h"
#include "modelstore/update.h"
#include "occtree/occ.h"
#include "qdutilsint/measure/dlog_measure_dist.h"
#include "qdutilsint/measure/dlog_measure_label.h"
#include "spacework/so.h"

// A solid entity is judged by its body, and an occurrence is ruled out before the body is asked
// for. Anything else has to be a curve that is itself transient.
bool DLOG__is_preview_geometry(tag_t object, int type) {
    if (type == RM_solid) return !OCC_is_occurrence(object) && RM_is_transient(ES_solid_ask_body(object));
    return JAUTL_MEASURE_MANAGER_is_a_curve(object) && RM_is_transient(object);
}

void DLOG__check_to_delete_smart_point(DLOG__measurement_data_s* record, int input) {
    const tag_t point = record->inputs[input];
    if (!point || record->input_kind[input] != JA_POINT_INPUT) return;
    // Only a blanked smart object that still exists is deleted; a visible point stays in the
    // model. Either way the input no longer counts as a point.
    if (TAG_ask_pointer_of_tag(point) && SO_is_so(point) && ES_is_blanked(point)) {
        UPDATE_log_entity_to_delete(point);
        UPDATE_do_delete_no_update();
    }
    record->input_kind[input] = JA_NO_INPUT;
}

void DLOG__transform_graphics_point(const INFER_PT_data_s* snap, double point[3]) {
    const tag_t object = snap->objects[0];
    double transform[16];
    // The point is changed in place, and only if the first snapped object is a solid entity whose
    // body passes the check. That check also fills in the transform used below.
    if (RM_ask_entity_type(object) != RM_solid ||
        !JAUTL_SINGLE_MEASURE_check_geom(ES_solid_ask_body(object), transform))
        return;
    QDS::Math::Point3 seen{point[0], point[1], point[2]};
    TransformMatrix_apply_to_point(&seen, &seen, transform);
    std::ranges::copy(std::array{seen.x, seen.y, seen.z}, point);
}

// One value for the whole program, kept until it is next set.
static int drag_type = 0;
int DLOG_ask_drag_type() { return drag_type; }
void DLOG_set_drag_type(int type) { drag_type = type; }
