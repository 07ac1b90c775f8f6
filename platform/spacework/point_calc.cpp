#include "spacework/point_calc.h"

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

Math::Point3 POINT_calc_curve_point(tag_t curve, double share) {
    const Zelt::Shape shape = PX_ask_seen_shape(curve);
    const Zelt::Form form = ask_form(shape, Zelt::is_curve);
    return Math::to_point(SO_checked(Zelt::evaluate(shape, std::lerp(form.u0, form.u1, share))).point);
}

namespace {
class Face {
public:
    Face(tag_t face, const Zelt::Shape& shape, const POINT_span_t& span)
        : m_shape(shape), m_form(ask_form(shape, Zelt::is_face)), m_reach(POINT_ask_reach(face, span)) {}

    Zelt::Spot at(double u, double v) const {
        return SO_checked(Zelt::evaluate(m_shape, std::lerp(m_form.u0, m_form.u1, std::lerp(m_reach.u0, m_reach.u1, u)),
                                         std::lerp(m_form.v0, m_form.v1, std::lerp(m_reach.v0, m_reach.v1, v))));
    }
    void normalize(double parameters[2]) const {
        const auto share = [](double value, double from, double to) { return (value - from) / (to - from); };
        parameters[0] = share(share(parameters[0], m_form.u0, m_form.u1), m_reach.u0, m_reach.u1);
        parameters[1] = share(share(parameters[1], m_form.v0, m_form.v1), m_reach.v0, m_reach.v1);
    }

private:
    const Zelt::Shape m_shape;
    const Zelt::Form m_form;
    const POINT_span_s m_reach;
};
}  // namespace

Zelt::Spot POINT_calc_surface_spot(tag_t face, double u, double v) {
    return Face(face, PX_ask_seen_shape(face), POINT_ask_span(face)).at(u, v);
}
Math::Point3 POINT_calc_surface_point(tag_t face, double u, double v) {
    return Math::to_point(POINT_calc_surface_spot(face, u, v).point);
}

Zelt::Spot POINT_spot_on_face(tag_t face, const POINT_span_t& span, double u, double v) {
    const Face its(face, SO_ask_shape(face), span);
    const auto at = [&](double u, double v) { return its.at(u, v); };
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
    Face(face, PX_ask_seen_shape(face), POINT_ask_span(face)).normalize(parameters);
}
