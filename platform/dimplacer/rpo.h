// What the positioning dialogs ask of a feature and its dimensions.
#pragma once
#include "featureops/position.h"

enum RPO_parms_e {
    HORZ_DIST_PARMS,
    VERT_DIST_PARMS,
    PARA_DIST_PARMS,
    PERP_DIST_PARMS,
    PARA_EDGE_PARMS,
    ANGL_EDGE_PARMS
};
RPO_parms_e RPO_ask_parms(RPO_method_e method);

enum RPO_code_e {  // ERROR_decode() has their texts
    RPO_overspecified = 670283,
    RPO_underspecified = 670284,
    RPO_parallel_to_normal = 670300,
    RPO_first_edge_not_straight = 670322,
    RPO_not_of_feature = 672211,
    RPO_not_on_target = 672214,
    RPO_same_sketch = 672215,
    RPO_same_feature = 672216,
    RPO_not_on_sketch = 672217,
    RPO_not_on_feature = 672218,
    RPO_no_feature = 672223,
    RPO_no_dimensions = 672224,
    RPO_bad_edge = 672228,
    RPO_edge_not_straight = 672234,
    RPO_face_not_flat = 672235,
    RPO_curve_not_straight = 672236,
    RPO_angle_to_bent_edge = 672237,
    RPO_angle_to_bent_face = 672238,
    RPO_angle_to_bent_curve = 672239,
    RPO_groove_by_face = 672240,
    RPO_groove_along_axis = 672241,
    RPO_constrained_from_outside = 671253,
    RPO_on_path = 1720103,
    RPO_associated_origin = 1720109
};

// What other applications know of a feature, and this one only asks; it holds for the session.
struct RPO_facts_s {
    bool is_model_later = false;  // than when the feature was made
    bool is_journalled = true;    // when it is repositioned
    bool is_constrained_from_outside = false, has_associated_origin = false, is_on_path = false;  // of a sketch
};
RPO_facts_s& RPO_facts(const FEATURE_RECORD* feature);  // to set them
const RPO_facts_s& RPO_ask_facts(const FEATURE_RECORD* feature);

// How well it is fixed: 0 for completely, RPO_overspecified or RPO_underspecified. Dimensions that contradict each
// other specify too much; the update tells which.
int rpo_ask_constrained(FEATURE_RECORD* feature);
// Brings the feature to its place. 0, or the update's error: then all is where it was, and the next update tries again.
int move_rpo_feature(const FEATURE_RECORD* feature);
FEATURE_RECORD* RPO_ask_positioned(FEATURE_RECORD* feature);  // of a pattern its master, else the feature itself
int count_rpo_dim(const FEATURE_RECORD* feature);             // those that drive it
bool RPO_can_be_edited(const FEATURE_RECORD* feature);        // its position, now
// Where its dimensions will put it, as whoever has set the describer says it: "From 20,10,0, Width along X and Depth
// along Y". Nothing where they contradict each other.
std::string RPO_describe_place(MODL_feature* feature);
void RPO_set_describer(std::string (*describe)(const MODL_feature& feature, const QDS::Zelt::Frame& start));

enum RPO_blank_e { RPO_hide = 1, RPO_show = 2 };
void blank_rpo_dim(RPO_blank_e mode, const FEATURE_RECORD* feature);

// The feature that an object belongs to: of an edge the later of those that meet there, since a hole's rim is the
// hole's.
FEATURE_RECORD* RPO_ask_owner(tag_t object);
// What of the solids may be picked: targets on the body before the feature, and its own faces and edges.
struct RPO_topology_s {
    std::vector<tag_t> target_faces, target_edges, tool_faces, tool_edges, datums;
};
RPO_topology_s RPO_ask_avail_topology_for_rpo(const FEATURE_RECORD* feature);
