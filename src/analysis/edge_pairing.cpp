/*
 * Pairs the edges of the first face in a list with the nearest edges of the other faces, judging
 * by the ends of the edges. For each edge, the best candidate of each other face is found, then
 * the best of those, which counts if it lies within the tolerance. The pairs come back in two
 * parallel arrays, and at most one edge may stay without a partner.
 */
#include "qdutilsint/analysis/edge_pairing.h"

#include <algorithm>
#include <array>
#include <optional>
#include <span>

#include "corebase/error.h"
#include "modelaid/px.h"
#include "modelstore/part_unit.h"
#include "modelstore/solid_pieces.h"
#include "numerix/srfc.h"
#include "numerix/to_zelt.h"
#include "shapeops/foreign_state.h"

using namespace QDS;
using Zelt::Vec3;

namespace {

struct Partner {
    tag_t edge;
    double distance;
};

}  // namespace

// An animated edge may have reshaped geometry, which has to be moved by the seen transform to be
// comparable with seen shapes. Without such geometry the seen shape is used even when animated is
// set.
static std::array<Vec3, 2> ask_ends(tag_t edge, bool animated) {
    const Zelt::Shape reshaped = animated ? ANIMBB_ask_geom_data(edge) : nullptr;
    const Zelt::Shape curve =
        reshaped ? *Zelt::moved(reshaped, to_zelt(PX_ask_seen_transform(edge))) : PX_ask_seen_shape(edge);
    const Zelt::Form form = *Zelt::form(curve);
    return {Zelt::evaluate(curve, form.u0)->point, Zelt::evaluate(curve, form.u1)->point};
}

// How far the ends of one edge are from the nearer ends of the other, on average.
static double EdgeEndDistance(tag_t a, tag_t b, bool animated) {
    const auto [a0, a1] = ask_ends(a, animated);
    const auto [b0, b1] = ask_ends(b, animated);
    // Taking the nearer end makes the direction of the edges irrelevant. On a line, 0 to 10
    // against 10 to 1 gives min(9, 0) = 0 and min(1, 10) = 1, so 0.5.
    return (std::min(length(a1 - b1), length(a1 - b0)) + std::min(length(a0 - b1), length(a0 - b0))) / 2;
}

static std::optional<Partner> NearestEdgeOfFace(tag_t face, tag_t edge, bool animated) {
    std::optional<Partner> nearest;
    for (const tag_t other : ES_ask_edges_of_face(face)) {
        const double distance = EdgeEndDistance(edge, other, animated);
        // On equal distances the edge that comes first is kept.
        if (!nearest || distance < nearest->distance) nearest = {other, distance};
    }
    return nearest;
}

static tag_t NearestEdgeOnOtherFaces(std::span<const tag_t> neighbours, tag_t edge, bool animated) {
    std::optional<Partner> nearest;
    for (const tag_t face : neighbours) {
        const std::optional<Partner> found = NearestEdgeOfFace(face, edge, animated);
        if (!found) return NULL_TAG;  // a face without edges has no place beside this one
        if (!nearest || found->distance < nearest->distance) nearest = found;
    }
    // The distance is converted with the unit of the root part before it meets the tolerance. A
    // distance equal to the tolerance is already too far.
    const double unit = PART_ask_millimetres(CONTEXT_ask_root_part());
    return nearest && nearest->distance * unit < SRFC_ask_tolerance() ? nearest->edge : NULL_TAG;
}

// Returns 0 or not_suitable; the count is written on success with faces given. Both arrays need
// room for four entries, as the first face may have four edges.
int SCAO_get_preselected_animate_face_edges(const SCAO__data_t* client_data, bool animated, int* num_edges,
                                            tag_t* abc_edges, tag_t* nearest_edges) {
    constexpr int not_suitable = -1;
    if (!ERROR_check(client_data && num_edges && abc_edges && nearest_edges, "scao_ui_int",
                     "client_data && num_edges && abc_edges && nearest_edges"))
        return not_suitable;
    if (client_data->num_faces <= 0 || !client_data->faces) return 0;
    const std::span faces(client_data->faces, client_data->num_faces);
    const std::vector<tag_t> edges = ES_ask_edges_of_face(faces[0]);
    if (edges.size() < 3 || edges.size() > 4) return not_suitable;
    int paired = 0, missed = 0;
    for (const tag_t edge : edges) {
        // Clears the slot before the search. An edge without a partner doesn't advance the index,
        // so the next pair takes the same slot and the pairs stay without gaps.
        abc_edges[paired] = nearest_edges[paired] = NULL_TAG;
        if (const tag_t partner = NearestEdgeOnOtherFaces(faces.subspan(1), edge, animated)) {
            abc_edges[paired] = edge;
            nearest_edges[paired++] = partner;
        } else if (++missed > 1) {
            return not_suitable;
        }
    }
    *num_edges = paired;
    return 0;
}
