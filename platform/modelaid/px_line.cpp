#include "modelaid/px_line.h"

#include "modelaid/px.h"
#include "numerix/to_zelt.h"

using namespace QDS;

std::vector<PX_face_hit_s> PX_int_face_srf_and_line(tag_t face, const Math::Point3& point,
                                                    const Math::Vector3& direction) {
    constexpr double beyond_any_part = 1e5;
    constexpr double beside = 0.1;  // as far as an imported face may end from its border
    const Zelt::Shape shape = PX_ask_seen_shape(face);
    std::vector<PX_face_hit_s> hits;
    const auto add = [&](Zelt::Vec3 place) {
        const auto spot = Zelt::project(shape, place);
        if (spot && length(spot->point - place) <= beside)
            hits.push_back({Math::to_point(spot->point), spot->u, spot->v});
    };
    add(to_zelt(point));
    const Math::Vector3 reach = beyond_any_part * direction;
    if (const auto line = Zelt::line(to_zelt(point - reach), to_zelt(point + reach)))
        if (const auto crossings = Zelt::crossings(*line, shape))
            for (const Zelt::Vec3 place : *crossings) add(place);
    return hits;
}
