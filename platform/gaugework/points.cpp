#include "gaugework/points.h"

#include <algorithm>
#include <cmath>

#include "modelaid/px.h"
#include "numerix/to_zelt.h"
#include "spacework/so_point.h"
#include "zelt/snaps.h"

using namespace QDS;
using Found = Zelt::Result<Zelt::Vec3>;

static Found at_parameters(const Zelt::Shape& shape, const SO_point_rule_s& rule) {
    const auto form = Zelt::form(shape);
    const auto spot =
        Zelt::evaluate(shape, std::lerp(form->u0, form->u1, rule.u), std::lerp(form->v0, form->v1, rule.v));
    return {spot->point, spot.error};
}

static Found nearest_crossing(const Zelt::Shape& curve, const Zelt::Shape& other, Zelt::Vec3 near) {
    const auto crossings = Zelt::crossings(curve, other);
    if (crossings->empty()) return {{}, {MEASURE_input_lost, ""}};
    return {std::ranges::min(*crossings, {}, [near](Zelt::Vec3 point) { return length(point - near); })};
}

static Found find_place(const SO_point& point) {
    const SO_point_rule_s& rule = point.GetRule();
    const auto parent = [&](int which) { return PX_ask_seen_shape(OM_ask_object_tag(point.GetParents().at(which))); };
    const Zelt::Vec3 place = to_zelt(PX_ask_seen_transform(point.tag())(rule.place));
    switch (rule.kind) {
        case SO_point_rule_s::along:
            return Zelt::along(parent(0), rule.u);
        case SO_point_rule_s::centre:
            return Zelt::centre(parent(0));
        case SO_point_rule_s::at_parameters:
            return at_parameters(parent(0), rule);
        case SO_point_rule_s::crossing:
            return nearest_crossing(parent(0), parent(1), place);
        default:
            return {place};
    }
}

static Found find_point(tag_t object) {
    if (!JAUTL_MEASURE_MANAGER_tag_ok(object)) return {{}, {MEASURE_input_lost, ""}};
    if (const auto* smart = TAG_ask<SO_point>(object)) return find_place(*smart);
    const auto form = Zelt::form(PX_ask_seen_shape(object));
    if (form->kind != Zelt::a_point) return {{}, {Zelt::unsuitable, ""}};
    return {form->at.origin};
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
    if (type != RM_datum_plane && type != RM_csys) return Zelt::unsuitable;
    const auto form = Zelt::form(PX_ask_seen_shape(object));
    if (form) *system = {Math::to_point(form->at.origin), Math::to_matrix(form->at)};
    return form.error.code;
}
