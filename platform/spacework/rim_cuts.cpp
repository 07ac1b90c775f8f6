#include "spacework/rim_cuts.h"

#include <algorithm>

#include "modelstore/solid_pieces.h"
#include "numerix/to_zelt.h"
#include "occtree/occ.h"
#include "spacework/so_values.h"
#include "zelt/snaps.h"

using namespace QDS;

static std::string id_of(tag_t face) {  // of all its pieces
    const std::string& id = TAG_ask<RM_entity>(face)->GetId();
    return id.substr(0, id.find('@'));
}
static std::string maker_of(const std::string& id) { return id.substr(0, id.find(':')); }

namespace {
struct Corner {
    Zelt::Vec3 place;
    std::string cut, wall;
};
}  // namespace

static std::vector<Corner> find_corners(tag_t rim) {
    std::vector<Corner> corners;
    const Zelt::Frame shown = to_zelt(OCC_ask_transform_of_occurrence(rim));
    const bool is_round = Zelt::form(SO_ask_entity(rim).GetShape())->kind == Zelt::a_circle;
    const std::vector<tag_t> beside = ES_ask_faces_of_edge(SO_ask_entity(rim).tag());
    for (const tag_t wall : beside) {
        if (is_round && Zelt::form(TAG_ask<RM_entity>(wall)->GetShape())->kind != Zelt::a_cylinder) continue;
        for (const tag_t edge : ES_ask_edges_of_face(wall))
            for (const tag_t next : ES_ask_faces_of_edge(edge)) {
                if (std::ranges::count(beside, next)) continue;  // as along the rim itself
                for (const double share : {0, 1})
                    if (const auto end = Zelt::along(TAG_ask<RM_entity>(edge)->GetShape(), share))
                        corners.push_back({shown(*end), id_of(next), id_of(wall)});
            }
    }
    return corners;
}

std::string POINT_find_cut(tag_t rim, Zelt::Vec3 place) {
    constexpr double same_place = 1e-5;
    for (const Corner& corner : find_corners(rim))
        if (length(corner.place - place) <= same_place) return corner.cut;
    return "";
}

std::vector<Zelt::Vec3> POINT_ask_corners(tag_t rim, const std::string& cut) {
    std::vector<Zelt::Vec3> own, others;
    for (const Corner& corner : find_corners(rim)) {
        if (corner.cut == cut) own.push_back(corner.place);
        // In a body from elsewhere, one has made them all.
        if (maker_of(corner.cut) == maker_of(cut) && maker_of(corner.wall) != maker_of(cut))
            others.push_back(corner.place);
    }
    return own.empty() ? others : own;
}
