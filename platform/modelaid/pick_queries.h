// Questions about what is picked, which the facts of modelaid/picking_facts.h answer.
#pragma once
#include "modelaid/picking_facts.h"
#include "modelstore/solid.h"

// An occurrence goes by what it shows.
inline bool PICKING_is_among(const std::set<tag_t>& objects, tag_t object) {
    // The match is on the tag of the shown entity, so an occurrence and its prototype get one
    // answer. A fact entered under an occurrence's own tag would not be found.
    return objects.contains(OM_ask_object_tag(PART_ask_shown<QDS::RM_entity>(object)));
}
inline bool IsLinearPolylineVDCurve(tag_t curve) { return PICKING_is_among(PICKING_facts().linear_polylines, curve); }
inline bool PM_is_downstream_in_part_module(tag_t object) {
    return PICKING_is_among(PICKING_facts().downstream, object);
}
namespace QDS::ModlUtils {
inline bool DoesInputTagHaveZSMLightWeight(tag_t face) {
    return PICKING_is_among(PICKING_facts().lightweight_faces, face);
}
}  // namespace QDS::ModlUtils

inline bool ES_SHADOW_is_shadow_for_view(tag_t view) { return PICKING_facts().shadow_views.contains(view); }
// What has no entry comes back unchanged, so ordinary tags can be passed too. After
// OCC_promote_lwo has erased an entry, the occurrence stands for itself again.
inline tag_t OCC_replace_lw_solid_occ_with_lw_rep_occ_if_required(tag_t object) {
    const auto found = PICKING_facts().lightweight.find(object);
    return found == PICKING_facts().lightweight.end() ? object : found->second;
}
