/*
 * Finds where points and coordinate systems stand now, in the space in which they are displayed.
 * For a point, the place of its shape is only the fallback: a value computed at this moment
 * replaces it, once the object's seen transform has brought it into that space. Lost objects are
 * turned away first, and failures come back as codes.
 */
#include "gaugework/points.h"

#include "modelaid/px.h"
#include "numerix/to_zelt.h"
#include "spacework/csystem.h"

using namespace QDS;
using Found = Zelt::Result<Zelt::Vec3>;

static Found find_point(tag_t object) {
    if (!JAUTL_MEASURE_MANAGER_tag_ok(object)) return {{}, {MEASURE_input_lost, ""}};
    const auto form = Zelt::form(PX_ask_seen_shape(object));
    if (form->kind != Zelt::a_point) return {{}, {Zelt::unsuitable, ""}};
    const SO_parms* method = RM_is_entity(object) ? SO_parms::Of(object) : nullptr;
    // While a motion is played, components stand elsewhere without an update.
    Found found{form->at.origin};
    found.error.code = SO_try([&] {
        const std::any now = method ? method->Compute() : SO_compute_in_motion(object);
        // Another type gives null here, not an exception. That is an error for an object with a
        // method; any other keeps the place of its shape.
        if (const auto* point = std::any_cast<Math::Point3>(&now))
            found.value = to_zelt(PX_ask_seen_transform(object)(*point));
        else if (method)
            SO_fail(SO_wrong_parent);
    });
    return found;
}

int MEASURE_ask_point(tag_t object, Math::Point3* point) {
    const Found found = find_point(object);
    if (found) *point = Math::to_point(*found);
    return found.error.code;
}

int MEASURE_ask_coordinate_system(tag_t object, Math::Transform* system) {
    if (!JAUTL_MEASURE_MANAGER_tag_ok(object)) return MEASURE_input_lost;
    const int type = RM_ask_entity_type(object);
    if (type == RM_component) {
        const Math::Transform place = PX_ask_seen_transform(object);
        *system = {place.origin, place.axes};
        return 0;
    }
    if (type == RM_csys)
        return SO_try([&] {
            // This value is in the object's own space and has to be placed, unlike the seen shape
            // of a datum plane below.
            const auto own = SO_ask_value_now<CSYSTEM_value_s>(object);
            const Math::Transform place = PX_ask_seen_transform(object);
            *system = {place(own.origin), place(own.axes)};
        });
    if (type != RM_datum_plane) return Zelt::unsuitable;
    const auto form = Zelt::form(PX_ask_seen_shape(object));
    if (form) *system = {Math::to_point(form->at.origin), Math::to_matrix(form->at)};
    return form.error.code;
}
