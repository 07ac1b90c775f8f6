// What this application doesn't model itself, and its analyses ask about: plain facts that hold for the session.
#pragma once
#include <map>
#include <set>

#include "corebase/om.h"
#include "zelt/geometry.h"

struct AO_foreign_state_s {
    std::set<tag_t> promoted_bodies;                   // that an assembly shows as its own
    std::set<tag_t> lightweight_solids;                // occurrences that are shown by their facets alone
    std::set<tag_t> focus_views;                       // snapshot windows on one feature
    std::map<tag_t, QDS::Zelt::Shape> reshaped_edges;  // while the user pulls at a face: as they are at the moment
};
AO_foreign_state_s& AO_foreign_state();

inline bool PROM_is_base_body_of_prom(tag_t body) { return AO_foreign_state().promoted_bodies.contains(body); }
inline bool OCC_is_solid_occ_displayed_with_lw_representation(tag_t occurrence) {
    return AO_foreign_state().lightweight_solids.contains(occurrence);
}
inline bool VIEW_is_feature_focus_view(tag_t view) { return AO_foreign_state().focus_views.contains(view); }
inline QDS::Zelt::Shape ANIMBB_ask_geom_data(tag_t edge) {  // null unless it is being reshaped
    const auto found = AO_foreign_state().reshaped_edges.find(edge);
    return found == AO_foreign_state().reshaped_edges.end() ? nullptr : found->second;
}

namespace QDS::ModlSubdiv {

class ISubdivisionTaskEnvironment {  // of free-form modelling; offered as corebase/interfaces.h says
public:
    virtual ~ISubdivisionTaskEnvironment() = default;
    virtual bool IsActive() const = 0;
};

}  // namespace QDS::ModlSubdiv
