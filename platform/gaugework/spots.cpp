#include "gaugework/spots.h"

#include <algorithm>
#include <cmath>

#include "gaugework/inputs.h"
#include "gaugework/kinds.h"
#include "modelaid/neighbours.h"
#include "numerix/to_zelt.h"
#include "spacework/point_calc.h"
#include "spacework/so_method.h"
#include "zelt/projector.h"
#include "zelt/snaps.h"

using namespace QDS;
using Zelt::Vec3;

static std::optional<Vec3> ask_place(const SCALAR_spot_s& spot) {  // none where its face or curve is gone
    std::optional<Vec3> place;
    if (!spot.on || !JAUTL_MEASURE_MANAGER_tag_ok(spot.on)) return place;
    std::ignore = SO_try([&] {
        const Zelt::Shape shape = SO_ask_shape(spot.on);
        const Zelt::Form form = SO_checked(Zelt::form(shape));
        place = Zelt::is_face(form.kind) ? POINT_spot_on_face(spot.on, spot.u, spot.v, spot.span).point
                : Zelt::is_curve(form.kind)
                    ? SO_checked(Zelt::evaluate(shape, std::lerp(form.u0, form.u1, spot.u))).point
                    : form.at.origin;
    });
    return place;
}

// ---- Noting ----
static std::vector<tag_t> ask_faces(tag_t object) {
    if (MEASURE_is_component_or_set(object)) return pxgtfa(MEASURE__find_solids_in_component(object));
    return es7009(object) == object ? pxgtfa({object}) : std::vector{object};  // or the face or curve itself
}

static tag_t find_nearest(const std::vector<tag_t>& objects, Vec3 point) {
    constexpr double on_it = 1e-7;
    tag_t nearest = NULL_TAG;
    double least = HUGE_VAL;
    for (const tag_t object : objects) {
        const Zelt::Projector projector(SO_ask_shape(object));
        if (projector.least_distance(point) >= least) continue;
        const double distance = length(SO_checked(projector.project(point)).point - point);
        if (distance < least) least = distance, nearest = object;
        if (least <= on_it) break;
    }
    return nearest;
}

static SCALAR_spot_s find_spot(tag_t input, Vec3 point) {
    SCALAR_spot_s found;
    std::ignore = SO_try([&] {
        const tag_t on = find_nearest(ask_faces(input), point);
        const Zelt::Shape shape = SO_ask_shape(on);
        const Zelt::Form form = SO_checked(Zelt::form(shape));
        if (form.kind == Zelt::a_point) found.on = on;
        if (form.endless || (!Zelt::is_face(form.kind) && !Zelt::is_curve(form.kind))) return;
        const Zelt::Spot spot = SO_checked(Zelt::project(shape, point));
        const auto share = [](double value, double from, double to) { return (value - from) / (to - from); };
        found = {on, share(spot.u, form.u0, form.u1)};
        if (!Zelt::is_face(form.kind)) return;
        found.v = share(spot.v, form.v0, form.v1);
        found.span = POINT_ask_span(on);
    });
    return found;
}

// Where several places are equally near, their distances may still differ as seen along a direction.
static bool counts_on_place(const SCALAR_definition_s& definition) {
    return MEASURE_ask_rules(definition.kind).stays_in_place &&
           (definition.result_kind == JA_LOCAL_MINIMUM || definition.result_kind == JA_MINIMUM);
}

// A place stays the first one while its face exists.
void MEASURE_note_spots(SCALAR_so* scalar) {
    SCALAR_definition_s definition = scalar->GetDefinition();
    const SCALAR_result_s& result = scalar->GetResult();
    if (!counts_on_place(definition) || result.values.empty() || result.error) return;
    definition.spots.resize(2);
    for (const int i : {0, 1}) {
        const Math::Point3& end = definition.input_points[i] = result.points[2 * i];
        SCALAR_spot_s& spot = definition.spots[i];
        if (!TAG_ask_pointer_of_tag(spot.on)) spot = find_spot(definition.inputs[i], to_zelt(end));
    }
    if (!definition.spots[0].on && !definition.spots[1].on) return;
    scalar->SetDefinition(std::move(definition));
}

// ---- Following ----
// Only the sizes count, not the way there: from the first place to the other's face, on to where the two faces are
// nearest, and from there the whole objects are measured.
void MEASURE_follow_spots(SCALAR_definition_s& definition) {
    if (definition.spots.empty()) return;
    const std::optional<Vec3> a = ask_place(definition.spots[0]), b = ask_place(definition.spots[1]);
    if (!a && !b) return;
    Zelt::Ruler start{a ? *a : *b, b ? *b : *a};
    if (a && b)
        std::ignore = SO_try([&] {
            const Zelt::Shape on_a = SO_ask_shape(definition.spots[0].on), on_b = SO_ask_shape(definition.spots[1].on);
            start.a = SO_checked(Zelt::project(on_a, *a)).point;  // the place itself may be cut away
            for (const Zelt::Shape& from : {SO_checked(Zelt::point(start.a)), on_a})
                start = SO_checked(Zelt::distance(from, on_b, Zelt::nearest_here, &start));
        });
    definition.input_points[0] = Math::to_point(start.a);
    definition.input_points[1] = Math::to_point(start.b);
}
