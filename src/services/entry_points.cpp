#include "qdutilsint/services/entry_points.h"

#include "modelstore/displayable.h"
#include "modelstore/entity_types.h"
#include "qdutilsint/legacy/points.h"
#include "tracer/evc.h"
#include "widgetry/gestures/gt.h"
#include "widgetry/windows/gadget.h"

using QDS::Math::Point3;

bool JQHD_MWK_entry_point(int action, tag_t object, const char* text1, const char* text2, const char* text3, void* data,
                          int number) {
    if (!MT_is_gadget_registered(MWK_GADGET)) return false;
    if (action == JQHD_MWK_activate)
        return !MT_is_gadget_active(MWK_GADGET) && MT_activate_gadget_silently(MWK_GADGET, true);
    auto* gadget = dynamic_cast<MT_template_gadget*>(MT_find_gadget_by_id(MWK_GADGET));
    if (!gadget) return false;
    if (action == JQHD_MWK_show) return gadget->Show(object, text1, text2, text3, data, number);
    if (action == JQHD_MWK_hide) gadget->Hide();
    if (action == JQHD_MWK_update) gadget->Update(object, text1);
    return false;
}

static Point3 point_meant(tag_t object, const double position[3]) {
    double taken[3] = {};
    int status = 0;
    b405z(&object, position, taken, &status);
    const bool is_point = status == B405_object && RM_ask_entity_type(object) == RM_point;
    const double* meant = is_point || status == B405_control_point ? taken : position;
    return {meant[0], meant[1], meant[2]};
}

void j0001x(tag_t* curve, tag_t* object, double* position, double* parameter) {
    const std::optional<double> nearest = em17a(*curve, point_meant(*object, position));
    Point3 place;
    if (!nearest || EVC_evaluate(*curve, *nearest, &place)) return;
    *parameter = *nearest;
    gt502_adjust(place);
}
