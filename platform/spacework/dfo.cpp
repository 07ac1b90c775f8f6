#include "spacework/dfo.h"

#include "numerix/to_zelt.h"
#include "spacework/so_method.h"

using namespace QDS;

int DFO_util_ask_point_and_normal(tag_t object, Math::Point3* point, Math::Vector3* normal) {
    Zelt::Form form;
    if (const int error = SO_try([&] { form = SO_checked(Zelt::form(SO_ask_shape(object))); })) return error;
    switch (form.kind) {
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
    *point = Math::to_point(form.at.origin);
    *normal = Math::to_vector(form.at.z);
    return 0;
}
