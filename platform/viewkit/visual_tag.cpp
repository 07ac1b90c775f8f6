#include "viewkit/visual_tag.h"

#include "modelaid/px.h"
#include "numerix/to_zelt.h"

using namespace QDS;

bool Display::AskVisualTagPositioning(tag_t object, tag_t view, Math::Point3* position, Math::Vector3* direction,
                                      Math::Matrix3* orientation) {
    const Zelt::Shape shape = PX_ask_seen_shape(object);
    if (!shape) return false;
    *position = PX_ask_point_on(object);
    *orientation = DSS_VIEW_ask_3x3(view);
    *direction = orientation->y;
    const auto form = Zelt::form(shape);
    if (!form || form->kind != Zelt::a_plane) return true;
    Math::Vector3 x = Math::to_vector(form->at.x), y = Math::to_vector(form->at.y), z = Math::to_vector(form->at.z);
    if (VEC3_unitize(x) && VEC3_unitize(y) && VEC3_unitize(z)) {
        *orientation = {x, y, z};
        *direction = z;
    }
    return true;
}
