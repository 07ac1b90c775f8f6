#include "tracer/evc.h"

#include "modelaid/px.h"
#include "numerix/to_zelt.h"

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
