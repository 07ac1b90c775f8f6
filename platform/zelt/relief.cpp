#include "zelt/relief.h"

namespace QDS::Zelt {

// Three places in a row towards the middle of the face say what it comes to. Farther off, less of that is rounding.
std::optional<Relief> settled_relief(const BRepAdaptor_Surface& surface, int outwards, double u, double v) {
    const Relief here(surface, outwards, u, v);
    if (here.is_regular()) return here;
    const double middle_u = (surface.FirstUParameter() + surface.LastUParameter()) / 2,
                 middle_v = (surface.FirstVParameter() + surface.LastVParameter()) / 2;
    const auto beside = [&](double share) {
        return Relief(surface, outwards, std::lerp(u, middle_u, share), std::lerp(v, middle_v, share));
    };
    constexpr double steps[] = {1e-3, 4e-3, 1.6e-2};
    for (const double step : steps) {
        const Relief near = beside(step), next = beside(2 * step), far = beside(3 * step);
        if (!near.is_regular() || !next.is_regular() || !far.is_regular()) continue;
        const double change = std::abs(far.xx - near.xx) + std::abs(far.xy - near.xy) + std::abs(far.yy - near.yy);
        constexpr double steady = 0.1, flat = 1e-9;
        if (change > steady * near.most() + flat) continue;
        const auto lead = [&](auto part) { return 3 * (near.*part - next.*part) + far.*part; };
        Relief settled = near;
        settled.point = here.point, settled.is_settled = true;
        settled.normal = lead(&Relief::normal).Normalized();
        settled.xx = lead(&Relief::xx), settled.xy = lead(&Relief::xy), settled.yy = lead(&Relief::yy);
        return settled;
    }
    Relief near = beside(steps[2]);
    if (!near.is_regular() || near.most() > 2 * beside(3 * steps[2]).most()) return std::nullopt;
    near.point = here.point, near.is_settled = true;
    return near;
}

}  // namespace QDS::Zelt
