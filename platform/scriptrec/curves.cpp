/*
 * Makes lines and composite curves directly in a part. A line is built as a Zelt shape first and
 * then becomes an entity, while a composite curve is left to SO_create.
 */
#include "scriptrec/curves.h"

#include "spacework/section.h"

namespace OrvaneOpen {

using QDS::Math::Point3;

static int create_line(tag_t part, Point3 from, Point3 to, tag_t* line) {
    const auto shape = QDS::Zelt::line({from.x, from.y, from.z}, {to.x, to.y, to.z});
    // A shape that can't be made returns here, before the caller's tag is written.
    if (!shape) return shape.error.code;
    *line = OM_ask_object_tag(RM_create_entity(part, *shape));
    return *line ? 0 : QDS::Zelt::unsuitable;
}
static int create_composite(tag_t part, tag_t section, SO_update_option_t option, double tolerance, tag_t* curve) {
    return SO_create(part, CURVE_composite_parms{section, tolerance}, option, curve);
}
const CurveCollectionClass CurveCollection{{"OrvaneOpen.CurveCollection.CreateLine", create_line},
                                           {"OrvaneOpen.CurveCollection.CreateSmartCompositeCurve", create_composite}};

}  // namespace OrvaneOpen
