// What sets the types of features apart. Each has its row in feature_types.cpp; others ask for its rules, and don't
// compare its name.
#pragma once
#include <optional>

#include "featurecore/frec.h"
#include "modelstore/entity_types.h"
#include "zelt/imprint.h"

enum MODL_role_e { MODL_unknown, MODL_shows, MODL_begins_body, MODL_changes_body, MODL_joins_bodies };

enum MODL_ground_e {          // what it turns and moves with
    MODL_on_parent,           // it begins where the first one left off
    MODL_on_face,             // the feature that made its face; one without a face begins on its parent
    MODL_on_first_reference,  // the feature that made that
    MODL_on_sketch            // of which it makes a body
};

enum MODL_positioning_e {  // by dimensions
    MODL_not_positioned,
    MODL_by_centre,  // of its rim, which has a "diameter"; turning it changes nothing
    MODL_by_curves,  // that it shows, in any way
    MODL_by_rims     // along the axis of its cylinder alone; they are a "width" apart
};

enum MODL_use_e { MODL_no_use, MODL_as_sketch, MODL_as_datum_plane, MODL_as_datum_axis, MODL_as_csys };  // datums last

struct MODL_rules_s {
    MODL_ground_e stands_on = MODL_on_parent;
    MODL_positioning_e positioned = MODL_not_positioned;
    MODL_use_e serves = MODL_no_use;                    // those that are built on it
    bool is_linked = false;                             // it follows geometry from elsewhere
    RM_solid_subtype_e pieces = RM_face;                // of a body, that it is given
    std::optional<QDS::Zelt::ImprintReach> imprints{};  // its parent's plane on its body
    bool has_history = true;
    bool begins_at_corner = false;  // else at its centre
    bool cuts = false;              // into the face on which it stands
    bool lists_only_used = false;   // of what it shows, only that on which others stand

    bool is_sketch() const { return serves == MODL_as_sketch && !is_linked; }
    bool is_datum() const { return serves > MODL_as_sketch && !is_linked; }
};
MODL_role_e MODL_ask_role(const std::string& type);
const MODL_rules_s& MODL_ask_rules(const std::string& type);  // those above for an unknown type
inline const MODL_rules_s& MODL_ask_rules(const FEATURE_RECORD* feature) { return MODL_ask_rules(feature->GetType()); }
