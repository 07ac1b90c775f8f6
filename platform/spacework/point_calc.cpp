#include "spacework/point_calc.h"

#include <algorithm>
#include <cmath>

#include "modelaid/px.h"
#include "numerix/to_zelt.h"
#include "spacework/so_values.h"
#include "zelt/snaps.h"

using namespace QDS;

static Zelt::Form ask_form(const Zelt::Shape& shape, bool (*fits)(Zelt::Kind)) {
    if (!shape) SO_fail(SO_parent_missing);
    const Zelt::Form form = SO_checked(Zelt::form(shape));
    if (!fits(form.kind) || form.endless) SO_fail(SO_wrong_parent);
    return form;
}

static Math::Point3 at_shares(const Zelt::Shape& shape, bool (*fits)(Zelt::Kind), double u, double v) {
    const Zelt::Form form = ask_form(shape, fits);
    const auto spot = Zelt::evaluate(shape, std::lerp(form.u0, form.u1, u), std::lerp(form.v0, form.v1, v));
    return Math::to_point(SO_checked(spot).point);
}

double POINT_find_on_part(double place, double low, double high, double turn) {
    constexpr double noise = 1e-9;
    if (place < low - noise || place > high + noise) {
        place += turn * std::ceil((low - noise - place) / turn);
        if (place - high > low + turn - place) return low;
    }
    return std::clamp(place, low, high);
}

Math::Point3 POINT_calc_curve_point(tag_t curve, double share) {
    return at_shares(PX_ask_seen_shape(curve), Zelt::is_curve, share, 0);
}
Math::Point3 POINT_calc_surface_point(tag_t face, double u, double v) {
    return at_shares(PX_ask_seen_shape(face), Zelt::is_face, u, v);
}

Zelt::Spot POINT_spot_on_face(tag_t face, double u, double v, const POINT_span_t& span) {
    const Zelt::Shape made = span ? POINT_ask_made_face(face) : nullptr;
    const Zelt::Shape shape = made ? POINT_close(made, *span) : SO_ask_shape(face);
    const POINT_span_s part = made ? *span : POINT_span_s();
    const Zelt::Form form = ask_form(shape, Zelt::is_face);
    const auto at = [&](double u, double v) {
        const auto [share_u, share_v] = part(u, v);
        return SO_checked(
            Zelt::evaluate(shape, std::lerp(form.u0, form.u1, share_u), std::lerp(form.v0, form.v1, share_v)));
    };
    const auto meet = [](const Zelt::Spot& one, const Zelt::Spot& other) {
        constexpr double same_place = 1e-7;
        return length(one.point - other.point) <= same_place;
    };
    const auto is_share = [](double value) {
        constexpr double tiny = 1e-9;
        return value >= -tiny && value <= 1 + tiny;
    };
    if ((!is_share(u) && !meet(at(0, v), at(1, v))) || (!is_share(v) && !meet(at(u, 0), at(u, 1))))
        SO_fail(SO_off_the_geometry);
    return at(u, v);
}

void POINT_normalize_surf_parms(tag_t face, double parameters[2]) {
    const Zelt::Form form = ask_form(PX_ask_seen_shape(face), Zelt::is_face);
    parameters[0] = (parameters[0] - form.u0) / (form.u1 - form.u0);
    parameters[1] = (parameters[1] - form.v0) / (form.v1 - form.v0);
}
