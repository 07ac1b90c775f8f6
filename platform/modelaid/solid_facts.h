// What other applications know of bodies, faces and edges that the kernel here has no notion of. Facts of the session.
#pragma once
#include <optional>
#include <vector>

#include "corebase/om.h"

enum PX_type_e {  // beside those of Zelt::Kind
    PX_intersection_curve = 3004,
    PX_tolerant_curve = 3006,
    PX_constant_parameter_curve = 3008,
    PX_trimmed_curve = 3009,
    PX_polyline = 100007,
    PX_faceted = 4000,
    PX_blend = 4007,
    PX_mesh = 100001
};

struct PX_facts_s {
    int type = 0;  // of a face or an edge: a PX_type_e, or 0 for what the kernel says

    // ---- Of a face ----
    double blend_radius = 0;
    int facets = 0;  // of a mesh
    enum { no_offset = 0, within_tolerance = 190, was_offset = 200 } offset_class = no_offset;
    std::optional<double> offset{};  // from the former surface, in the unit of its part

    // ---- Of an edge or a curve ----
    int basis_type = 0;  // of what a trimmed curve is a piece of
    struct {
        bool along_u = true;
        double value = 0;
    } constant_parameter{};
    std::optional<double> rho{};  // of an arc that stands for a conic

    // ---- Of a body ----
    std::vector<tag_t> promoted_from{};  // the parts that it came through, from the top down
};
PX_facts_s& PX_facts(tag_t object);            // to set them
const PX_facts_s& PX_ask_facts(tag_t object);  // an occurrence has those of its prototype
