// Selection intent: what else is meant by one picked object, under the rule that the user has chosen.
#pragma once
#include <string>
#include <vector>

#include "corebase/om.h"
#include "numerix/vec3.h"

enum INTENT_curve_rule_e {
    INTENT_single_curve = 1,
    INTENT_connected_curves = 2,  // all that hang together end to end
    INTENT_tangent_curves = 4,    // the same, as far as they go on smoothly
    INTENT_face_edges = 8,
    INTENT_body_edges = 16,
    INTENT_feature_edges = 64,
    INTENT_any_edges = 128,     // of a face or a body all its edges, and an edge itself
    INTENT_vertex_edges = 256,  // that meet at the end near which an edge was picked
    INTENT_vertex_tangent_edges = 512,
    INTENT_all_curve_rules = 1023
};
enum INTENT_face_rule_e {
    INTENT_single_face = 1,
    INTENT_region_faces = 2,  // all around it, up to a border
    INTENT_tangent_faces = 4,
    INTENT_tangent_region_faces = 8,
    INTENT_body_faces = 16,
    INTENT_feature_faces = 32,
    INTENT_adjacent_face = 64,
    INTENT_all_face_rules = 32895  // with one that designers aren't offered
};

struct INTENT_members_s {
    std::vector<tag_t> objects{};  // each once
    std::string refusal{};         // why there are none: "it has no edges"
};

// One pick under a rule. What it means can be asked again when the model has changed.
struct INTENT_pick_s {
    bool of_faces = false;  // the rule is one of faces
    int rule = INTENT_single_curve;
    tag_t picked = NULL_TAG;
    int end = 0;                  // of an edge under a rule of vertices: the one near which it was picked
    std::vector<tag_t> border{};  // of a region
    bool operator==(const INTENT_pick_s&) const = default;
    void fields(auto& archive) { archive(of_faces, rule, picked, end, border); }
};
// Of a curve, an edge, a face or a body, at a place in the displayed part.
INTENT_pick_s INTENT_pick_curves(int rule, tag_t picked, const QDS::Math::Point3& at);
INTENT_pick_s INTENT_pick_faces(int rule, tag_t face, const std::vector<tag_t>& border);
// Of loose curves those that can be picked, and those that it has taken before, though they are hidden by now.
INTENT_members_s INTENT_ask_members(const INTENT_pick_s& pick, const std::vector<tag_t>& taken = {});
bool INTENT_is_meant_by_each(const INTENT_pick_s& pick);  // to pick any of the members would mean the same
