// What other applications and the user's preferences say about picking geometry. Facts hold for the session.
#pragma once
#include <map>
#include <set>

#include "corebase/om.h"

struct PICKING_facts_s {
    // ---- What the user is at ----
    bool within_part_module = false;       // one is being edited, and refers to the work part alone
    bool associative_sketch_csys = false;  // the active sketch stands on a coordinate system that follows the model
    bool facet_modeling = false;           // facet bodies are modelled with like solids
    bool subdividing = false;              // a subdivision body is being shaped
    bool morphing = false;                 // a mesh is being shaped

    // ---- What isn't loaded as a whole ----
    bool loads_solids = false;             // picking facets that stand for a solid loads it
    std::set<tag_t> loaded_solids{};       // the facets for which that was done
    std::map<tag_t, tag_t> lightweight{};  // occurrences that only show a solid, each with that of its representation
    std::set<tag_t> lightweight_faces{};   // of bodies that have only their facets loaded

    // ---- Objects of other applications ----
    std::set<tag_t> unassociated{};      // geometry of a simulation that is tied to no model
    std::set<tag_t> free_form{};         // objects of the library of free-form surfaces
    std::set<tag_t> linear_polylines{};  // splines of a drafting view that are straight
    std::set<tag_t> downstream{};        // of a part module, and made after the place where features are inserted
    std::set<tag_t> restricted_parts{};  // whose objects may follow nothing but each other

    // ---- Views ----
    std::set<tag_t> shadow_views{};     // those that show components elsewhere than their assembly has them
    std::map<tag_t, double> clipped{};  // those that hide what lies higher than this along their sight
};
PICKING_facts_s& PICKING_facts();

inline void OCC_promote_lwo(tag_t occurrence) { PICKING_facts().lightweight.erase(occurrence); }  // if it is one
inline bool DMV_facet_ask_load_DMV_facet_rep_solid_on_selection() { return PICKING_facts().loads_solids; }
inline void DMV_facet_load_solid(tag_t facets) { PICKING_facts().loaded_solids.insert(facets); }
