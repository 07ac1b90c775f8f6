#include "modelaid/px_line.h"

#include <algorithm>
#include <cmath>

#include "modelaid/px.h"
#include "numerix/to_zelt.h"
#include "zelt/face_facts.h"

using namespace QDS;

std::vector<PX_face_hit_s> PX_int_face_srf_and_line(tag_t face, const Math::Point3& point,
                                                    const Math::Vector3& direction) {
    constexpr double beyond_any_part = 1e5;
    constexpr double rounding = 1e-6;
    const Zelt::Shape shape = PX_ask_seen_shape(face);
    std::vector<PX_face_hit_s> hits;
    const auto add = [&](Zelt::Vec3 place, double most_beside) {
        const auto spot = Zelt::project(shape, place);
        if (spot && length(spot->point - place) <= most_beside)
            hits.push_back({Math::to_point(spot->point), spot->u, spot->v});
    };
    // A place on the border of an imported face may lie off its surface.
    add(to_zelt(point), std::max(rounding, Zelt::edge_tolerance(shape).value));
    const Math::Vector3 reach = beyond_any_part * direction;
    if (const auto line = Zelt::line(to_zelt(point - reach), to_zelt(point + reach)))
        if (const auto crossings = Zelt::crossings(*line, shape))
            for (const Zelt::Vec3 place : *crossings) add(place, HUGE_VAL);
    return hits;
}
