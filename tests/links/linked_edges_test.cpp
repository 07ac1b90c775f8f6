// Linked edges go on running as they first did when another file has them the other way round.
#include <array>

#include "featureops/hole.h"
#include "modelstore/solid_pieces.h"
#include "tests/support/two_parts.h"

using namespace QDS;
using Zelt::Shape, Zelt::Vec3;

namespace {

struct LinkedEdges : TwoParts {
    using Ends = std::map<std::string, std::array<Vec3, 2>>;  // by the edges' ids, each from its start

    // 40 x 20 x 10, below z = 0, with a back that bulges. It is drawn from below or from above, and then the other way
    // round.
    MODL_feature* supply(bool from_above) const {
        const double z = from_above ? 0 : -10;
        std::vector<Vec3> back{{40, 20, z}, {25, 24, z}, {10, 21, z}, {0, 20, z}};
        std::vector<std::array<Vec3, 2>> sides{
            {{{0, 20, z}, {0, 0, z}}}, {{{0, 0, z}, {40, 0, z}}}, {{{40, 0, z}, {40, 20, z}}}};
        if (from_above) {
            std::ranges::reverse(back);
            std::ranges::reverse(sides);
            for (auto& side : sides) std::swap(side[0], side[1]);
        }
        Zelt::Profile profile{{"back", *Zelt::spline(back)}};
        for (const auto& [from, to] : sides)
            profile.push_back({"side " + std::to_string(profile.size()), *Zelt::line(from, to)});
        const Shape plate = Zelt::extrude(1, profile, {{0, 0, z}}, from_above ? -10 : 10)->shape;
        MODL_feature* supplied = MODL_create_body(source, "Supplied", plate);
        EXPECT_EQ(UPDATE_do_update(), 0);
        return supplied;
    }
    static std::vector<RM_entity*> ask_edges(tag_t body) {
        std::vector<RM_entity*> edges = RM_ask_entities_of_body(body);
        std::erase_if(edges, [](const RM_entity* piece) { return piece->GetSubtype() != RM_edge; });
        return edges;
    }
    static Ends ask_ends(const EXTRACT_link* link) {
        Ends ends;
        for (const RM_entity* edge : ask_edges(link->GetOutputs()[0])) {
            const Zelt::Form form = *Zelt::form(edge->GetShape());
            ends[edge->GetId()] = {Zelt::evaluate(edge->GetShape(), form.u0)->point,
                                   Zelt::evaluate(edge->GetShape(), form.u1)->point};
        }
        return ends;
    }
    static void expect(const EXTRACT_link* link, const Ends& expected, const char* when) {
        const Ends ends = ask_ends(link);
        EXPECT_EQ(ends.size(), expected.size()) << when;
        for (const auto& [id, places] : expected)
            for (const int end : {0, 1})
                EXPECT_LT(Zelt::length(ends.contains(id) ? ends.at(id)[end] - places[end] : Vec3{1e9}), 1e-6)
                    << id << (end ? " ends" : " starts") << " elsewhere " << when;
    }
    void take(EXTRACT_link* link, tag_t from) const {
        EXTRACT_request_s request = link->GetRequest();
        request.sources = {picked(from)};
        request.xform = nullptr;
        EXPECT_EQ(link->Redefine(request), 0);
        EXPECT_EQ(UPDATE_do_update(), 0);
    }
};

TEST_F(LinkedEdges, RunAsInTheFirstFile) {
    const auto body_of = [](MODL_feature* supplied) { return supplied->GetBody()->tag(); };
    const auto top_of = [](MODL_feature* supplied) {
        const std::vector<tag_t> faces = ES_solid_ask_faces(supplied->GetBody()->tag());
        return *std::ranges::find_if(
            faces, [](tag_t face) { return Zelt::box(TAG_ask<RM_entity>(face)->GetShape())->a.z > -1; });
    };
    const Zelt::Frame mirror{{}, {0, 1, 0}, {0, 0, 1}, {1, 0, 0}};
    MODL_feature* supplied = supply(false);
    EXTRACT_link* body = link({.sources = {picked(body_of(supplied))}});
    EXTRACT_link* mirrored = link({.sources = {picked(body_of(supplied))}, .fixed_mirror = mirror});
    EXTRACT_link* face = link({.sources = {picked(top_of(supplied))}});
    const EXTRACT_link* second = link({.part = create("third", PART_english), .sources = {body->GetOutputs()[0]}});
    const std::pair<const EXTRACT_link*, Ends> links[] = {
        {body, ask_ends(body)}, {mirrored, ask_ends(mirrored)}, {face, ask_ends(face)}, {second, ask_ends(second)}};
    const auto expect_as_before = [&](const char* when) {
        for (const auto& [link, ends] : links) expect(link, ends, when);
    };
    ASSERT_EQ(links[0].second.size(), 12u);
    ASSERT_EQ(links[2].second.size(), 4u);
    for (const bool from_above : {true, false, true}) {
        MODL_feature* next = supply(from_above);
        take(body, body_of(next));
        take(mirrored, body_of(next));
        take(face, top_of(next));
        expect_as_before("in the next file");
        MODL_feature* hole = make("Hole", {next}, {{"depth", 20}, {"diameter", 6}, {"x", 20}, {"y", 0}});
        ASSERT_EQ(UPDATE_do_update(), 0);
        EXPECT_GT(ask_ends(body).size(), 12u);
        hole->SetSuppressed(true);
        ASSERT_EQ(UPDATE_do_update(), 0);
        expect_as_before("cut for a while");
    }
    const auto volume = [](tag_t body) { return Zelt::mass(TAG_ask<RM_entity>(body)->GetShape())->amount; };
    EXPECT_NEAR(volume(body->GetOutputs()[0]), volume(body_of(supplied)), 1e-6);
}

// A bore opens the front: its wall has two edges there, 17 and 23 along it. One lies on its seam, and runs against the
// other. A second bore cuts the upper end of either.
TEST_F(LinkedEdges, RunOnWhereTheirEndsAreCut) {
    const auto supply_bored = [&](bool from_above) {
        MODL_feature* supplied = supply(from_above);
        const double z = from_above ? 0 : -10;
        const std::vector<tag_t> faces = ES_solid_ask_faces(supplied->GetBody()->tag());
        const auto is_there = [&](tag_t face) {
            const Zelt::Ruler box = *Zelt::box(TAG_ask<RM_entity>(face)->GetShape());
            return std::max(z - box.a.z, box.b.z - z) < 1;
        };
        const tag_t face = *std::ranges::find_if(faces, is_there);
        EXPECT_TRUE(
            MODL_create_on_face("Hole", TAG_ask<RM_entity>(face), {20, 0, z}, {{"depth", "20"}, {"diameter", "6"}}));
        EXPECT_EQ(UPDATE_do_update(), 0);
        return supplied;
    };
    const auto cut = [&](MODL_feature* supplied, double x) {
        MODL_feature* made = make("Hole", {supplied}, {{"depth", 3}, {"diameter", 2}, {"x", x}, {"y", 0}});
        EXPECT_EQ(UPDATE_do_update(), 0);
        return made;
    };
    const auto ask_ways = [](const EXTRACT_link* link) {
        std::map<int, bool> upwards;
        for (const auto& [id, ends] : ask_ends(link))
            for (const int x : {17, 23})
                if (Zelt::length(Vec3{ends[0].x - 100, ends[0].y - x}) +
                        Zelt::length(Vec3{ends[1].x - 100, ends[1].y - x}) <
                    1e-6)
                    upwards[x] = ends[1].z > ends[0].z;
        return upwards;
    };
    MODL_feature* first = supply_bored(false);
    EXTRACT_link* body = link({.sources = {picked(first->GetBody()->tag())}});
    const std::map<int, bool> ways = ask_ways(body);
    ASSERT_EQ(ways.size(), 2u);
    for (const bool from_above : {false, true}) {
        MODL_feature* next = supply_bored(from_above);
        take(body, next->GetBody()->tag());
        for (const int x : {17, 23}) {
            MODL_feature* corner = cut(next, x);
            EXPECT_EQ(ask_ways(body), ways) << "cut at " << x << ", " << from_above;
            corner->SetSuppressed(true);
            ASSERT_EQ(UPDATE_do_update(), 0);
            EXPECT_EQ(ask_ways(body), ways) << from_above;
        }
    }
    const auto supply_cut = [&](bool from_above, double x) {
        MODL_feature* supplied = supply_bored(from_above);
        cut(supplied, x);
        return supplied;
    };
    MODL_feature *left = supply_cut(false, 17), *right = supply_cut(false, 23), *from_above = supply_cut(true, 17);
    int step = 0;
    for (MODL_feature* next : {left, right, from_above, right, left, from_above}) {
        take(body, next->GetBody()->tag());
        EXPECT_EQ(ask_ways(body), ways) << "step " << ++step;
    }
}

// Which takes along what stands on it, also where the file before had them the other way round.
TEST_F(LinkedEdges, TurnWithTheirBody) {
    const tag_t other = add(source, {{80, 40, 0}, {{0, -1, 0}, {1, 0, 0}, {0, 0, 1}}});  // by half a turn
    for (const bool from_above : {false, true}) {
        EXTRACT_link* body = link({.sources = {picked(supply(false)->GetBody()->tag())}});
        const tag_t next = supply(from_above)->GetBody()->tag();
        take(body, next);
        Ends turned = ask_ends(body);
        for (auto& [id, places] : turned)
            for (Vec3& place : places) place = {180 - place.x, 40 - place.y, place.z};
        ASSERT_EQ(body->Redefine({.sources = {OCC_find_occurrence(other, next)}}), 0);
        ASSERT_EQ(UPDATE_do_update(), 0);
        expect(body, turned, from_above ? "turned, from above" : "turned");
    }
}

TEST_F(LinkedEdges, RunAsInTheFirstFileWithoutTheirBody) {
    const auto find_edge = [&](MODL_feature* supplied, Vec3 middle) {
        for (const RM_entity* edge : ask_edges(supplied->GetBody()->tag()))
            if (Zelt::length(Zelt::mass(edge->GetShape())->axes.origin - middle) < 1e-6) return edge->tag();
        return NULL_TAG;
    };
    const Vec3 middle{20, 0, 0};
    EXTRACT_link* edge = link({.sources = {picked(find_edge(supply(false), middle))}});
    const auto ask_start = [&] {
        const Shape& shape = TAG_ask<RM_entity>(edge->GetOutputs()[0])->GetShape();
        return Zelt::evaluate(shape, Zelt::form(shape)->u0)->point;
    };
    const Vec3 start = ask_start();
    for (const bool from_above : {true, false, true}) {
        take(edge, find_edge(supply(from_above), middle));
        EXPECT_LT(Zelt::length(ask_start() - start), 1e-6) << from_above;
    }
}

}  // namespace
