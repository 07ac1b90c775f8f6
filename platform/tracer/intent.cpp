#include "tracer/intent.h"

#include <cmath>
#include <unordered_set>

#include "modelaid/neighbours.h"
#include "modelstore/context.h"
#include "modelstore/part_unit.h"
#include "modelstore/solid_kinds.h"
#include "modelstore/solid_pieces.h"
#include "numerix/angles.h"
#include "numerix/toler.h"
#include "occtree/as_shown.h"
#include "tracer/joints.h"
#include "zelt/topology.h"

using namespace QDS;
using Tags = std::vector<tag_t>;

// All that is reached from the first ones, step by step.
template <class Next> static Tags spread(Tags reached, Next ask_next) {
    std::unordered_set<tag_t> seen(reached.begin(), reached.end());
    for (std::size_t i = 0; i < reached.size(); ++i)
        for (const tag_t next : ask_next(reached[i]))
            if (seen.insert(next).second) reached.push_back(next);
    return reached;
}

// A face belongs to its feature, an edge to the later one of those that meet there.
static Tags ask_of_feature(tag_t picked, RM_solid_subtype_e subtype) {
    Tags pieces;
    const auto* entity = PART_ask_shown<RM_entity>(picked);
    if (entity && entity->GetFeature())
        for (const RM_entity* made : RM_ask_entities_of_feature(entity->GetFeature()->tag()))
            if (RM_is_solid(made, subtype)) pieces.push_back(PX_ask_beside(picked, made->tag()));
    return pieces;
}

// ---- Curves ----
static double ask_gap() { return TOLER_ask_distance_tol(PART_ask_millimetres(CONTEXT_ask_root_part())); }
static double ask_smoothness() { return std::cos(TOLER_ask_angular_tol() * Math::degree); }

static Tags follow(const EM_joints& joints, Tags from, bool only_smoothly) {
    return spread(std::move(from), [&](tag_t curve) {
        Tags next;
        for (const int end : {EM_start, EM_end}) {
            const EM_end_s here = em23(curve, end);
            for (const EM_joint_s& joint : joints.at(here.point, ask_gap()))
                if (!only_smoothly || -VEC3_dot(joint.place.outwards, here.outwards) >= ask_smoothness())
                    next.push_back(joint.curve);
        }
        return next;
    });
}

static Tags ask_at_vertex(const EM_joints& joints, tag_t edge, int end) {
    Tags edges{edge};
    for (const EM_joint_s& joint : joints.at(em23(edge, end).point, ask_gap()))
        if (!std::ranges::count(edges, joint.curve)) edges.push_back(joint.curve);
    return edges;
}

static INTENT_members_s found(Tags objects, const char* refusal) { return {objects, objects.empty() ? refusal : ""}; }

static INTENT_members_s ask_edges_of_face(tag_t picked) {
    if (RM_is_solid(picked, RM_face)) return found(pxgted({picked}), "it has no edges");
    const auto* edge = PART_ask_shown<RM_entity>(picked);
    const Tags faces = edge ? ES_ask_faces_of_edge(edge->tag()) : Tags();
    if (faces.size() == 1) return {pxgted({PX_ask_beside(picked, faces.front())})};
    return {{}, faces.empty() ? "it belongs to no face" : "it bounds two faces; pick the one that is meant"};
}

static bool is_curve(tag_t picked) { return !RM_is_solid(picked, RM_body) && !RM_is_solid(picked, RM_face); }
static bool begins_at_vertex(int rule) { return rule == INTENT_vertex_edges || rule == INTENT_vertex_tangent_edges; }

static INTENT_members_s ask_curves(int rule, tag_t picked, int end, const Tags& taken) {
    switch (rule) {
        case INTENT_face_edges:
            return ask_edges_of_face(picked);
        case INTENT_body_edges:
            return found(pxgted({es7009(picked)}), "it belongs to no body with edges");
        case INTENT_feature_edges:
            return found(ask_of_feature(picked, RM_edge), "its feature has no edges");
        case INTENT_any_edges:
            return found(is_curve(picked) ? Tags{picked} : pxgted({picked}), "it has no edges");
        default:
            break;
    }
    if (!is_curve(picked) || rule == INTENT_single_curve) return {{picked}};
    const EM_joints joints(picked, taken);
    Tags curves = begins_at_vertex(rule) ? ask_at_vertex(joints, picked, end) : Tags{picked};
    if (rule == INTENT_vertex_edges) return {curves};
    return {follow(joints, std::move(curves), rule != INTENT_connected_curves)};
}

// ---- Faces ----
static bool go_on_smoothly(tag_t face, tag_t other, tag_t edge) {
    const auto shape = [](tag_t piece) { return TAG_ask<RM_entity>(piece)->GetShape(); };
    return *Zelt::is_smooth(shape(edge), shape(face), shape(other), TOLER_ask_angular_tol() * Math::degree);
}

static Tags ask_around(tag_t face, bool only_smoothly) {
    Tags faces;
    for (const tag_t edge : ES_ask_edges_of_face(face))
        for (const tag_t other : ES_ask_faces_of_edge(edge))
            if (other != face && (!only_smoothly || go_on_smoothly(face, other, edge))) faces.push_back(other);
    return faces;
}

static Tags ask_region(tag_t picked, const Tags& border, bool only_smoothly) {
    std::unordered_set<tag_t> beyond;
    for (const tag_t face : border)
        for (const tag_t piece : PX_ask_present(face)) beyond.insert(OCC_ask_own_of_work_part(piece));
    Tags faces = spread({OM_ask_object_tag(PART_ask_shown<RM_entity>(picked))}, [&](tag_t face) {
        Tags next = ask_around(face, only_smoothly);
        std::erase_if(
            next, [&](tag_t other) { return beyond.contains(OCC_ask_own_of_work_part(PX_ask_beside(picked, other))); });
        return next;
    });
    for (tag_t& face : faces) face = PX_ask_beside(picked, face);
    return faces;
}

static INTENT_members_s ask_faces(int rule, tag_t face, const Tags& border) {
    switch (rule) {
        case INTENT_region_faces:
            return {ask_region(face, border, false)};
        case INTENT_tangent_region_faces:
            return {ask_region(face, border, true)};
        case INTENT_tangent_faces:
            return {ask_region(face, {}, true)};
        case INTENT_body_faces:
            return {pxgtfa({es7009(face)})};
        case INTENT_feature_faces:
            return found(ask_of_feature(face, RM_face), "it belongs to no feature");
        case INTENT_adjacent_face:
            return found(pxgtfa({face}), "no face adjoins it");
        default:
            return {{face}};
    }
}

// ---- Picks ----
INTENT_pick_s INTENT_pick_curves(int rule, tag_t picked, const Math::Point3& at) {
    const int end = begins_at_vertex(rule) && is_curve(picked) ? em21(picked, at) : 0;
    return {.rule = rule, .picked = picked, .end = end};
}
INTENT_pick_s INTENT_pick_faces(int rule, tag_t face, const Tags& border) {
    const bool has_border = rule == INTENT_region_faces || rule == INTENT_tangent_region_faces;
    return {.of_faces = true, .rule = rule, .picked = face, .border = has_border ? border : Tags()};
}
INTENT_members_s INTENT_ask_members(const INTENT_pick_s& pick, const Tags& taken) {
    return pick.of_faces ? ask_faces(pick.rule, pick.picked, pick.border)
                         : ask_curves(pick.rule, pick.picked, pick.end, taken);
}
bool INTENT_is_meant_by_each(const INTENT_pick_s& pick) {
    constexpr int whole_curves =
        INTENT_connected_curves | INTENT_tangent_curves | INTENT_body_edges | INTENT_feature_edges;
    constexpr int whole_faces = INTENT_region_faces | INTENT_tangent_faces | INTENT_tangent_region_faces |
                                INTENT_body_faces | INTENT_feature_faces;
    return pick.rule & (pick.of_faces ? whole_faces : whole_curves);
}
