#include "spacework/dfo.h"

#include "modelstore/solid.h"
#include "numerix/to_zelt.h"
#include "occtree/occ.h"

using namespace QDS;

int DFO_util_ask_point_and_normal(tag_t object, Math::Point3* point, Math::Vector3* normal) {
    const auto* entity = PART_ask_shown<RM_entity>(object);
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
    const Math::Transform place = OCC_ask_transform_of_occurrence(object);
    *point = place(Math::to_point(form->at.origin));
    *normal = place(Math::to_vector(form->at.z));
    return 0;
}
