#include "application/window/box.h"

#include <algorithm>

#include "modelaid/px.h"
#include "viewkit/dss_view.h"
#include "widgetry/uipos.h"

std::vector<SEL_selected_object_s> ask_objects_in_box(const QDUI_selection_s& selection, const SEL_gesture_s& gesture) {
    const tag_t view = DSS_VIEW_ask_work_view();
    const auto inside = [&](double x, double y, double z) {
        const auto at = UIPOS_view_to_vdc(gesture.vseq, MAP_model_to_view(view, {x, y, z}));
        return (at.x - gesture.start.x) * (at.x - gesture.position.x) <= 0 &&
               (at.y - gesture.start.y) * (at.y - gesture.position.y) <= 0;
    };
    std::vector<SEL_selected_object_s> objects;
    for (const QDS::RM_entity* entity : RM_ask_entities_of_part(CONTEXT_ask_root_part())) {
        const auto box = QDS::Zelt::box(entity->GetShape());
        const SEL_selected_object_s object = SEL_make_selected_object(entity->tag());
        if (box && inside(box->a.x, box->a.y, box->a.z) && inside(box->b.x, box->b.y, box->b.z) &&
            selection.filter.admits(object))
            objects.push_back(object);
    }
    return objects;
}
