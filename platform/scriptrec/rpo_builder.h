// The automation class for positioning dimensions.
#pragma once
#include "dimplacer/rpo.h"
#include "scriptrec/jam.h"

constexpr int JA_RPO_ask_arc_code(RPO_spot_e spot) { return spot == RPO_whole ? 0 : spot - RPO_end; }

namespace OrvaneOpen {

extern const struct RPOBuilderClass {
    // Joins the two objects, one of which belongs to the feature, by an RPO_method_e. The dimension starts with what it
    // measures, or 0 for an "onto". Arc codes: 0 end, 1 centre, 2 tangent. The points choose between ends.
    JAM_operation<int(tag_t feature, int method, tag_t first, int first_arc, QDS::Math::Point3 first_point,
                      tag_t second, int second_arc, QDS::Math::Point3 second_point, tag_t* dimension)>
        Create;
} RPOBuilder;

}  // namespace OrvaneOpen
