#include "tests/support/two_parts.h"

using namespace QDS;

namespace {

struct Outline {
    double x, y, width, depth;  // from its corner
};
struct Bore {
    double x, y;
};
struct Plate {
    Outline outside;
    std::vector<Outline> openings;
    std::vector<Bore> bores{};
};

Zelt::Shape make_shape(const Plate& plate) {
    int feature = 0;
    const auto block = [&](const Outline& at) {
        return *Zelt::block(++feature, {{at.x, at.y, 0}}, {at.width, at.depth, 4});
    };
    const Zelt::Body whole = block(plate.outside);
    std::vector<Zelt::Body> tools;
    for (const Outline& opening : plate.openings) tools.push_back(block(opening));
    for (const Bore& bore : plate.bores) tools.push_back(*Zelt::cylinder(++feature, {{bore.x, bore.y, 0}}, 2, 4));
    return Zelt::combine(Zelt::cut, whole, tools)->shape;
}

std::vector<Bore> middles_of_walls(const Plate& plate) {
    std::vector<Bore> middles = plate.bores;
    std::vector<Outline> outlines = plate.openings;
    outlines.push_back(plate.outside);
    for (const auto& [x, y, width, depth] : outlines)
        for (const Bore& middle :
             {Bore{x, y + depth / 2}, {x + width, y + depth / 2}, {x + width / 2, y}, {x + width / 2, y + depth}})
            middles.push_back(middle);
    return middles;
}

class LengthenedSource : public TwoParts {
protected:
    explicit LengthenedSource(PART_units_t units = PART_metric)
        : TwoParts(units), unit(units == PART_metric ? 1 : 25.4) {}
    void follow(EXTRACT_link* body, const Zelt::Shape& shape) const {
        MODL_feature* supplied = MODL_create_body(source, "Supplied", shape);
        EXPECT_EQ(UPDATE_do_update(), 0);
        EXPECT_EQ(body->Redefine({.sources = {picked(supplied->GetBody()->tag())}}), 0);
        EXPECT_EQ(UPDATE_do_update(), 0);
    }
    std::vector<tag_t> find_walls(const EXTRACT_link* body, const std::vector<Bore>& middles, double z = 2) const {
        std::vector<tag_t> walls;
        for (const auto& [x, y] : middles)
            for (const tag_t face : ES_solid_ask_faces(body->GetOutputs()[0])) {
                const Zelt::Vec3 centre = Zelt::mass(TAG_ask<RM_entity>(face)->GetShape())->axes.origin;
                if (Zelt::length(unit * centre - Zelt::Vec3{100 - y, x, z - 50}) < 1e-6) walls.push_back(face);
            }
        EXPECT_EQ(walls.size(), middles.size());
        return walls;
    }
    std::vector<tag_t> take(EXTRACT_link* body, const Plate& plate) const {  // answers the link's walls, in order
        follow(body, make_shape(plate));
        return find_walls(body, middles_of_walls(plate));
    }
    void expect_to_keep_walls() const;

    const double unit;  // of the link, in mm
};
struct LengthenedSourceOfInches : LengthenedSource {
    LengthenedSourceOfInches() : LengthenedSource(PART_english) {}
};

// The supplier's next plate is 70 longer, and its openings lie 65.2 apart: no wall is taken for the other opening's.
void LengthenedSource::expect_to_keep_walls() const {
    const Plate top{{0, 0, 240, 60}, {{130, 6, 78, 48}, {64.8, 6, 56, 48}}};
    const Plate longer{{0, 0, 310, 60}, {{200, 6, 78, 48}, {134.8, 6, 56, 48}}};
    const std::vector<Bore> at_start{{10, 9}, {20, 9}, {30, 9}, {40, 9}, {50, 9}};
    const struct {
        const char* what;
        Plate before, after;
    } cases[] = {
        {"they stay", top, {{0, 0, 310, 60}, top.openings}},
        {"they go along with the end", top, longer},
        {"and back", longer, top},
        {"they go along with the start", top, {{-70, 0, 310, 60}, {{60, 6, 78, 48}, {-5.2, 6, 56, 48}}}},
        {"half as far", top, {{-35, 0, 310, 60}, top.openings}},
        {"another origin", top, {{1000, 500, 310, 60}, {{1130, 506, 78, 48}, {1064.8, 506, 56, 48}}}},
        {"wider at the front, too", top, {{1000, 500, 310, 70}, {{1200, 516, 78, 48}, {1134.8, 516, 56, 48}}}},
        {"wider at both sides", top, {{0, -5, 310, 70}, longer.openings}},
        {"most stays at the start", {top.outside, top.openings, at_start}, {longer.outside, longer.openings, at_start}},
        {"bores at either end",
         {{0, 0, 240, 60}, {}, {{20, 30}, {60, 30}, {180, 30}, {220, 30}}},
         {{0, 0, 310, 60}, {}, {{20, 30}, {60, 30}, {250, 30}, {290, 30}}}},
        {"shorter, and one of two bores goes along",
         {{0, 0, 210, 90}, {}, {{95, 50}, {125, 60}}},
         {{0, 0, 150, 90}, {}, {{95, 50}, {65, 60}}}},
        {"some of a row go along",
         {{0, 0, 290, 60}, {}, {{30, 10}, {60, 10}, {90, 10}, {120, 10}, {150, 10}, {180, 10}, {210, 10}, {180, 35}}},
         {{0, 0, 370, 60}, {}, {{30, 10}, {60, 10}, {170, 10}, {120, 10}, {150, 10}, {260, 10}, {290, 10}, {260, 35}}}},
        {"a row is spread",
         {{0, 0, 200, 60}, {}, {{10, 14}, {30, 14}, {50, 14}, {70, 14}, {90, 14}}},
         {{0, 0, 200, 60}, {}, {{10, 14}, {36, 14}, {62, 14}, {88, 14}, {114, 14}}}},
        {"longer by two steps of the row",
         {{0, 0, 100, 60}, {}, {{10, 14}, {30, 14}, {50, 14}, {70, 14}, {90, 14}}},
         {{0, 0, 140, 60}, {}, {{10, 14}, {30, 14}, {50, 14}, {70, 14}, {90, 14}}}},
        {"longer by a step of the row, and rounded otherwise",
         {{0, 0, 100, 60}, {}, {{10, 14}, {30.004, 14}, {50, 14}, {70.004, 14}}},
         {{0, 0, 120, 60}, {}, {{10.004, 14}, {30, 14}, {50.004, 14}, {70, 14}}}},
    };
    for (const auto& [what, before, after] : cases) {
        SCOPED_TRACE(what);
        EXTRACT_link* body = link("Block body");
        const std::vector<tag_t> walls = take(body, before);
        EXPECT_EQ(take(body, after), walls);
    }
}
TEST_F(LengthenedSource, KeepsTheWallsOfEachOpening) { expect_to_keep_walls(); }
TEST_F(LengthenedSourceOfInches, KeepsTheWallsOfEachOpening) { expect_to_keep_walls(); }

// Its next steps come in, so the row would also fit the former one a step further on, and either end with it.
TEST_F(LengthenedSource, KeepsARowThatHasGrown) {
    const struct {
        const char* what;
        Plate before, after;  // the new bores last
    } cases[] = {
        {"by a bore at either end",
         {{-50, 0, 100, 60}, {}, {{-40, 14}, {-20, 14}, {0, 14}, {20, 14}, {40, 14}}},
         {{-70, 0, 140, 60}, {}, {{-40, 14}, {-20, 14}, {0, 14}, {20, 14}, {40, 14}, {-60, 14}, {60, 14}}}},
        {"and another bore has gone along with the end",
         {{0, 0, 100, 60}, {}, {{10, 14}, {30, 14}, {50, 14}, {70, 14}, {90, 14}, {94, 40}}},
         {{0, 0, 120, 60}, {}, {{10, 14}, {30, 14}, {50, 14}, {70, 14}, {90, 14}, {114, 40}, {110, 14}}}},
    };
    for (const auto& [what, before, after] : cases) {
        SCOPED_TRACE(what);
        EXTRACT_link* body = link("Block body");
        std::vector<tag_t> walls = take(body, before), next = take(body, after);
        walls.resize(before.bores.size());
        next.resize(before.bores.size());
        EXPECT_EQ(next, walls);
    }
}

// ---- Turned parts ----
struct Step {
    double radius, length;
};
class NextSize : public LengthenedSource {
protected:
    static std::vector<tag_t> ask_steps(const EXTRACT_link* body) {  // all its faces, from one end to the other
        std::vector<tag_t> faces = ES_solid_ask_faces(body->GetOutputs()[0]);
        std::ranges::sort(faces, {},
                          [](tag_t face) { return Zelt::mass(TAG_ask<RM_entity>(face)->GetShape())->axes.origin.z; });
        return faces;
    }
    std::vector<tag_t> take_steps(EXTRACT_link* body, const std::vector<Step>& steps) const {
        std::vector<Zelt::Body> cylinders;
        double end = 0;
        for (const auto& [radius, length] : steps) {
            cylinders.push_back(*Zelt::cylinder(int(cylinders.size()) + 1, {{0, 0, end}}, radius, length));
            end += length;
        }
        const Zelt::Body first = cylinders.front();
        cylinders.erase(cylinders.begin());
        follow(body, Zelt::combine(Zelt::unite, first, cylinders)->shape);
        return ask_steps(body);
    }
    void make_hull(const char* name, double height, double groove) {
        MODL_feature* hull = make("Cylinder", {}, {{"diameter", 50}, {"height", height}}, name);
        EXPECT_EQ(UPDATE_do_update(), 0);
        make("Groove", {hull}, {{"depth", 4}, {"width", 5}, {"x", groove}})->AddEdge(find(name + std::string(" side")));
        EXPECT_EQ(UPDATE_do_update(), 0);
    }
};

TEST_F(NextSize, HasTheSameStepsInTheSameOrder) {
    const struct {
        const char* what;
        std::vector<Step> before, after;
    } cases[] = {
        {"its first step is longer by the length of the last",
         {{9, 5}, {10, 20}, {8, 10}},
         {{9, 15}, {10, 20}, {8, 10}}},
        {"a bottle 1.25 times as large", {{38, 190}, {15, 80}, {17, 12}}, {{47.5, 237.5}, {18.75, 100}, {21.25, 15}}},
        {"a groove twice as far from the end", {{25, 30}, {21, 5}, {25, 95}}, {{25, 60}, {21, 5}, {25, 195}}},
        {"a bearing that is larger in all",
         {{9.5, 3.5}, {9, 1.3}, {9.5, 19.4}, {9, 1.3}, {9.5, 3.5}},
         {{14, 5.25}, {13.5, 1.6}, {14, 23.3}, {13.5, 1.6}, {14, 5.25}}},
    };
    for (const auto& [what, before, after] : cases) {
        SCOPED_TRACE(what);
        EXTRACT_link* body = link("Block body");
        const std::vector<tag_t> steps = take_steps(body, before);
        EXPECT_EQ(steps.size(), 2 * before.size() + 1);
        EXPECT_EQ(take_steps(body, after), steps);
    }
}

// All else is where it was, so nothing is taken for the groove that has gone by.
TEST_F(NextSize, LeavesAGrooveThatAnotherHasPassed) {
    EXTRACT_link* body = link("Block body");
    const std::vector<tag_t> before = take_steps(body, {{20, 50}, {18, 5}, {20, 45}, {15, 5}, {20, 95}}),
                             after = take_steps(body, {{20, 100}, {15, 5}, {20, 45}, {18, 5}, {20, 45}});
    ASSERT_EQ(before.size(), 11);
    ASSERT_EQ(after.size(), 11);
    EXPECT_EQ(std::vector(&after[2], &after[5]), std::vector(&before[6], &before[9]));  // its walls and its ground
    EXPECT_EQ(after[7], before[3]);                                                     // the other's ground
}

// The right one for the left one: each bore is known by its size.
TEST_F(NextSize, KeepsTheBoresOfAMirrorImage) {
    const auto take_radii = [&](EXTRACT_link* body, double large, double small) {
        follow(body, Zelt::combine(Zelt::cut, *Zelt::block(1, {}, {100, 30, 4}),
                                   {*Zelt::cylinder(2, {{large, 15}}, 5, 4), *Zelt::cylinder(3, {{small, 15}}, 3, 4)})
                         ->shape);
        std::map<tag_t, double> radii;
        for (const tag_t face : ES_solid_ask_faces(body->GetOutputs()[0]))
            if (const auto form = Zelt::form(TAG_ask<RM_entity>(face)->GetShape()); form->kind == Zelt::a_cylinder)
                radii[face] = form->radius;
        EXPECT_EQ(radii.size(), 2);
        return radii;
    };
    EXTRACT_link* body = link("Block body");
    const std::map<tag_t, double> left = take_radii(body, 10, 60);
    EXPECT_EQ(take_radii(body, 90, 40), left);
    EXPECT_EQ(take_radii(body, 40, 90), left);  // each stands where the other was
}

// In a part that was drawn here, both sides of the groove belong to one face.
TEST_F(NextSize, KeepsAGrooveThatWasCutHere) {
    make_hull("Short", 130, 30);
    make_hull("Long", 260, 60);
    EXTRACT_link* body = link("Short body");
    const std::vector<tag_t> steps = ask_steps(body);
    EXPECT_EQ(steps.size(), 7);
    for (const char* next : {"Long body", "Short body"}) {
        EXPECT_EQ(body->Redefine({.sources = {picked(next)}}), 0);
        EXPECT_EQ(UPDATE_do_update(), 0);
        EXPECT_EQ(ask_steps(body), steps) << next;
    }
}

// The next bore is as large as the outside was.
TEST_F(NextSize, KeepsTheRimsOfALinkedRing) {
    const auto supply = [&](double radius, double bore) {  // answers its top
        const Zelt::Body ring =
            *Zelt::combine(Zelt::cut, *Zelt::cylinder(1, {}, radius, 4), {*Zelt::cylinder(2, {}, bore, 4)});
        MODL_feature* supplied = MODL_create_body(source, "Supplied", ring.shape);
        EXPECT_EQ(UPDATE_do_update(), 0);
        const std::vector<tag_t> faces = ES_solid_ask_faces(supplied->GetBody()->tag());
        return *std::ranges::find_if(
            faces, [](tag_t face) { return Zelt::box(TAG_ask<RM_entity>(face)->GetShape())->a.z > 3; });
    };
    const auto ask_radii = [](const EXTRACT_link* face) {
        std::map<std::string, double> radii;
        for (const RM_entity* edge : RM_ask_entities_of_body(face->GetOutputs()[0]))
            if (edge->GetSubtype() == RM_edge) radii[edge->GetId()] = Zelt::form(edge->GetShape())->radius;
        return radii;
    };
    EXTRACT_link* face = link({.sources = {picked(supply(25, 20))}});
    std::map<std::string, double> expected = ask_radii(face);
    ASSERT_EQ(expected.size(), 2);
    for (auto& [id, radius] : expected) radius = radius > 22 ? 30 : 25;
    EXPECT_EQ(face->Redefine({.sources = {picked(supply(30, 25))}}), 0);
    EXPECT_EQ(UPDATE_do_update(), 0);
    EXPECT_EQ(ask_radii(face), expected);
}

// Each is twice as thick, so the second comes to lie from the new end as the first did from the former.
TEST_F(LengthenedSource, KeepsTheTopsOfThickerFins) {
    const auto take_tops = [&](EXTRACT_link* body, double thickness) {
        constexpr int count = 6;
        constexpr double gap = 7;
        std::vector<Zelt::Body> grooves;
        std::vector<Bore> tops;
        for (int i = 0; i < count; ++i) {
            const double x = i * (thickness + gap);
            tops.push_back({x + thickness / 2, 55});
            if (i + 1 < count) grooves.push_back(*Zelt::block(2 + i, {{x + thickness, 0, 4}}, {gap, 110, 36}));
        }
        const double length = count * thickness + (count - 1) * gap;
        follow(body, Zelt::combine(Zelt::cut, *Zelt::block(1, {}, {length, 110, 40}), grooves)->shape);
        return find_walls(body, tops, 40);
    };
    EXTRACT_link* body = link("Block body");
    const std::vector<tag_t> tops = take_tops(body, 2);
    EXPECT_EQ(take_tops(body, 4), tops);
}

// Seen from the new end, the former one lies in its plane; seen from the former, the new one lies off it.
TEST_F(LengthenedSource, KeepsAnEndThatLeansALittle) {
    const auto plate = [](double end_at_front, double end_at_back, double depth) {
        const Zelt::Vec3 corners[] = {{0, 0, 0}, {end_at_front, 0, 0}, {end_at_back, depth, 0}, {0, depth, 0}};
        Zelt::Profile outline;
        for (int i = 0; i < 4; ++i)
            outline.push_back({std::to_string(i), *Zelt::line(corners[i], corners[(i + 1) % 4])});
        return Zelt::extrude(1, outline, {}, 4)->shape;
    };
    EXTRACT_link* body = link("Block body");
    follow(body, plate(100, 100, 60));
    const std::vector<tag_t> end = find_walls(body, {{100, 30}});
    follow(body, plate(99.4, 100.602, 60.1));
    EXPECT_EQ(find_walls(body, {{100.001, 30.05}}), end);
}

}  // namespace
