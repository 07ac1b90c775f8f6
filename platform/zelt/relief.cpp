#include "zelt/relief.h"

namespace QDS::Zelt {

// Other programs write a collapsed side as a tiny one: the more is left of it, the farther its wrinkles reach.
bool Relief::is_blurred(const BRepAdaptor_Surface& surface, double u, double v, double share) {
    constexpr double least = 1e-4, most = 0.05, point = 1e-5;
    if (share < least || share >= most) return share < least;
    const double u0 = surface.FirstUParameter(), u1 = surface.LastUParameter(), middle_u = (u0 + u1) / 2,
                 v0 = surface.FirstVParameter(), v1 = surface.LastVParameter(), middle_v = (v0 + v1) / 2,
                 end_u = u < middle_u ? u0 : u1, end_v = v < middle_v ? v0 : v1;
    const auto length = [](const gp_Pnt& a, const gp_Pnt& b, const gp_Pnt& c) { return a.Distance(b) + b.Distance(c); };
    const gp_Pnt on_u = surface.Value(end_u, middle_v), on_v = surface.Value(middle_u, end_v);
    const double side = std::min(length(surface.Value(end_u, v0), on_u, surface.Value(end_u, v1)),
                                 length(surface.Value(u0, end_v), on_v, surface.Value(u1, end_v))),
                 left = side / on_u.Distance(surface.Value(middle_u, middle_v));
    return left < point && share < 100 * std::sqrt(left);
}

// Three places in a row towards the middle of the face say what it comes to. Farther off, less of that is rounding.
std::optional<Relief> settled_relief(const BRepAdaptor_Surface& surface, int outwards, double u, double v) {
    const Relief here(surface, outwards, u, v);
    if (here.is_regular()) return here;
    const double middle_u = (surface.FirstUParameter() + surface.LastUParameter()) / 2,
                 middle_v = (surface.FirstVParameter() + surface.LastVParameter()) / 2;
    const auto beside = [&](double share) {
        return Relief(surface, outwards, std::lerp(u, middle_u, share), std::lerp(v, middle_v, share));
    };
    constexpr double far_enough = 1.6e-2;
    for (const double step : {1e-3, 4e-3, far_enough, 0.11}) {
        Relief near = beside(step);
        const Relief next = beside(2 * step), far = beside(3 * step);
        if (!near.is_regular() || !next.is_regular() || !far.is_regular()) continue;
        const double change = std::abs(far.xx - near.xx) + std::abs(far.xy - near.xy) + std::abs(far.yy - near.yy);
        constexpr double steady = 0.1, flat = 1e-9;
        const bool is_steady = change <= steady * near.most() + flat;
        if (!is_steady && step < far_enough) continue;
        if (!is_steady && near.most() > 2 * far.most()) return std::nullopt;
        const auto lead = [&](auto part) { return 3 * (near.*part - next.*part) + far.*part; };
        if (is_steady) {
            const gp_Vec normal = lead(&Relief::normal).Normalized();
            const double xx = lead(&Relief::xx), xy = lead(&Relief::xy), yy = lead(&Relief::yy);
            near.normal = normal, near.xx = xx, near.xy = xy, near.yy = yy;
        }
        near.point = here.point, near.is_settled = true;
        return near;
    }
    return std::nullopt;
}

}  // namespace QDS::Zelt
