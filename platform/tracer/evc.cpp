#include "tracer/evc.h"

#include "modelaid/px.h"
#include "numerix/to_zelt.h"
#include "zelt/snaps.h"

using namespace QDS;

int EVC_ask_curve_limits(tag_t curve, double limits[2]) {
    const auto form = Zelt::form(PX_ask_seen_shape(curve));
    if (form) limits[0] = form->u0, limits[1] = form->u1;
    return form.error.code;
}
int EVC_evaluate(tag_t curve, double parameter, Math::Point3* point) {
    const auto spot = Zelt::evaluate(PX_ask_seen_shape(curve), parameter);
    if (spot) *point = Math::to_point(spot->point);
    return spot.error.code;
}

std::optional<double> em17a(tag_t curve, const Math::Point3& point) {
    const Zelt::Shape shape = PX_ask_seen_shape(curve);
    if (!Zelt::is_curve(Zelt::form(shape)->kind)) return std::nullopt;
    const auto spot = Zelt::project(shape, Math::to_zelt(point));
    return spot ? std::optional(spot->u) : std::nullopt;
}
