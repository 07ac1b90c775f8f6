#include "spacework/dfo.h"

#include "modelstore/solid.h"

using namespace QDS;

int DFO_util_ask_point_and_normal(tag_t object, Math::Point3* point, Math::Vector3* normal) {
    const auto* entity = TAG_ask<RM_entity>(object);
    if (!entity) return Zelt::unsuitable;
    const auto form = Zelt::form(entity->GetShape());
    if (!form) return form.error.code;
    switch (form->kind) {
        case Zelt::a_line:
        case Zelt::a_circle:
        case Zelt::an_ellipse:
        case Zelt::a_plane:
        case Zelt::a_cylinder:
        case Zelt::a_cone:
        case Zelt::a_torus:
            break;
        default:
            return Zelt::unsuitable;
    }
    const auto& [origin, x, y, z] = form->at;
    *point = {origin.x, origin.y, origin.z};
    *normal = {z.x, z.y, z.z};
    return 0;
}
