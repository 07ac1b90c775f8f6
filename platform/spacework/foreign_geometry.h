// What other applications know about the geometry that points are taken from, and this one only asks. Facts hold for
// the session; an occurrence has those of what it shows.
#pragma once
#include <map>
#include <optional>
#include <set>

#include "corebase/archive.h"
#include "numerix/vec3.h"

struct GEOM_facts_s {
    std::optional<QDS::Math::Point3> conic_anchor{};  // of a sketch's conic: where the tangents of its ends meet
    bool faceted = false;                             // it is modelled by facets, and has no true parameters
    tag_t edge_reference = NULL_TAG;                  // of a curve that only displays an edge
    tag_t segment_curve = NULL_TAG;                   // of a segment of a section line
    std::set<int> invalid_point_methods{};            // of a faceted curve on a drawing: what can't be taken from it
    std::map<tag_t, tag_t> in_views{};                // what member views show in its place
    tag_t locator = NULL_TAG;                         // of a joint, a marker or a sign: the point that locates it
    bool lightweight_view = false;                    // of a member view: it shows facets
    bool motion_part = false;                         // of a part: it has a motion simulation
};
GEOM_facts_s& GEOM_facts(tag_t object);  // to set them
const GEOM_facts_s& GEOM_ask_facts(tag_t object);

inline bool SKET_is_object_conic(tag_t curve) { return GEOM_ask_facts(curve).conic_anchor.has_value(); }
inline tag_t MOD_UI_ask_eref_of_disp_entity(tag_t curve) { return GEOM_ask_facts(curve).edge_reference; }
inline tag_t SX_ask_curve_of_sxseg(tag_t segment) { return GEOM_ask_facts(segment).segment_curve; }
tag_t ES_ask_object_for_view(tag_t object, tag_t view);  // none when the view shows the object itself

namespace QDS::ModlUtils {
inline bool DoesInputTagHaveZSM(tag_t object) { return GEOM_ask_facts(object).faceted; }
}  // namespace QDS::ModlUtils
namespace QDS::Drawing::MemberView {
inline bool IsLightweight(tag_t view) { return GEOM_ask_facts(view).lightweight_view; }
}  // namespace QDS::Drawing::MemberView
namespace QDS::Drawing::ZSMUtility {
inline bool IsInvalidPointTypeForDraftingMeshvaneCurve(tag_t curve, int method) {
    return GEOM_ask_facts(curve).invalid_point_methods.contains(method);
}
}  // namespace QDS::Drawing::ZSMUtility
