// A worktop with openings for sink and hob comes as another file, and its walls are found again by where they lie.
#include <gmock/gmock.h>

#include "shapeops/extract_utils.h"

using namespace QDS;

namespace {

struct Span {  // along the worktop
    double from, to;
};
struct Worktop {
    Span itself;
    std::map<int, Span> openings;  // by what they are taken for
};
enum { sink = 2, hob };

MODL_given_s copy_of(const Worktop& worktop) {
    const auto block = [](int number, Span at, double edge) {
        return *Zelt::block(number, {{at.from, edge, 0}}, {at.to - at.from, 60 - 2 * edge, 4});
    };
    std::vector<Zelt::Body> tools;
    for (const auto& [number, at] : worktop.openings) tools.push_back(block(number, at, 6));
    const Zelt::Body body = *Zelt::combine(Zelt::cut, block(1, worktop.itself, 0), tools);
    MODL_given_s copy{.body = body.shape};
    for (const auto& face : body.faces) copy.pieces.push_back({face.id, face.shape});
    return copy;
}

TEST(MistakableWalls, AreThoseThatMovedEachItsOwnWay) {
    const Worktop before{{0, 240}, {{sink, {130, 208}}, {hob, {65, 121}}}};
    const struct {
        const char* what;
        Worktop now;
        std::set<int> told;
    } cases[] = {
        {"longer", {{0, 310}, before.openings}, {}},
        {"longer, and both go along with the end", {{0, 310}, {{sink, {200, 278}}, {hob, {135, 191}}}}, {}},
        {"longer, and one goes along", {{0, 310}, {{sink, {200, 278}}, {hob, {65, 121}}}}, {}},
        {"one is wider", {{0, 240}, {{sink, {130, 220}}, {hob, {65, 121}}}}, {}},
        {"drawn elsewhere, and one moves", {{500, 740}, {{sink, {640, 718}}, {hob, {565, 621}}}}, {}},
        {"hob for sink, and sink for hob", {{0, 310}, {{sink, {135, 191}}, {hob, {200, 278}}}}, {sink, hob}},
        {"hob for sink, which is gone", {{0, 240}, {{sink, {75, 131}}}}, {sink}},
        {"one moves, and there is a new one",
         {{0, 310}, {{sink, {200, 278}}, {hob, {65, 121}}, {4, {130, 190}}}},
         {sink}},
    };
    for (const auto& [what, now, told] : cases) {
        std::set<int> openings;
        for (const std::string& role : EXTRACT_find_elsewhere(copy_of(before), copy_of(now), EXTRACT_kind::body))
            openings.insert(std::stoi(role));
        EXPECT_EQ(openings, told) << what;
    }
}

TEST(MistakableWalls, AreRoundOnesClearOfTheirPlace) {
    struct Part {
        Zelt::Vec3 size, bottom;  // of the part; of the round face
        double radius, length;
        Zelt::Vec3 corner = {};  // of the part
    };
    const auto copy_of = [](const Part& part) {
        const Zelt::Body round = *Zelt::cylinder(1, {part.bottom}, part.radius, part.length);
        return MODL_given_s{.body = Zelt::block(2, {part.corner}, part.size)->shape,
                            .pieces = {{"wall", Zelt::shape_of(round, "1:side")}}};
    };
    const Part rail{{40, 20, 5}, {10, 10, 0}, 2.5, 5}, bottle{{76, 76, 282}, {38, 38, 190}, 15, 80};
    const struct {
        const char* what;
        Part before, now;
        bool told;
    } cases[] = {
        {"rail longer by two steps and broader", rail, {{80, 24, 5}, {10, 12, 0}, 2.5, 5}, false},
        {"its second bore for the first", rail, {{80, 24, 5}, {30, 12, 0}, 2.5, 5}, true},
        {"rail drawn elsewhere", rail, {{40, 20, 5}, {110, 10, 0}, 2.5, 5, {100, 0, 0}}, false},
        {"larger bottle's neck", bottle, {{95, 95, 352.5}, {47.5, 47.5, 237.5}, 18.75, 100}, false},
        {"its lip for the neck", bottle, {{95, 95, 352.5}, {47.5, 47.5, 337.5}, 21.25, 15}, true},
        {"the same neck on a higher bottle", bottle, {{76, 76, 482}, {38, 38, 390}, 15, 80}, false},
    };
    for (const auto& [what, before, now, told] : cases)
        EXPECT_EQ(EXTRACT_find_elsewhere(copy_of(before), copy_of(now), EXTRACT_kind::body).size(), told) << what;
}

TEST(MistakableWalls, AreStepsThatHaveChangedTheirRadii) {
    using Radii = std::map<std::string, double>;  // of the steps of a shaft
    const auto copy_of = [](const Radii& radii, double aside) {
        MODL_given_s copy{.body = Zelt::block(2, {}, {50, 50, 130})->shape};
        for (double z = 0; const auto& [role, radius] : radii) {
            copy.pieces.push_back(
                {role, Zelt::shape_of(*Zelt::cylinder(1, {{25 + aside * z, 25, z}}, radius, 40), "1:side")});
            z += 40;
        }
        return copy;
    };
    const Radii before{{"a", 25}, {"groove", 21}, {"b", 25}};
    const struct {
        const char* what;
        Radii now;
        std::vector<std::string> told;
        double aside = 0;  // how far beside the one before, by its length
    } cases[] = {
        {"the groove is taken for a step", {{"a", 25}, {"groove", 25}, {"b", 21}}, {"b", "groove"}},
        {"one step is thinner", {{"a", 23}, {"groove", 21}, {"b", 25}}, {}},
        {"a deeper groove", {{"a", 25}, {"groove", 20}, {"b", 25}}, {}},
        {"bores beside each other", {{"a", 25}, {"groove", 25}, {"b", 21}}, {}, 1},
    };
    for (const auto& [what, now, told, aside] : cases)
        EXPECT_THAT(EXTRACT_find_elsewhere(copy_of(before, aside), copy_of(now, aside), EXTRACT_kind::body),
                    testing::ElementsAreArray(told))
            << what;
}

TEST(MistakableWalls, ArentTheOutsideOfABushWhoseNextSizeSlidesOverIt) {
    const auto copy_of = [](double inside, double outside) {
        const Zelt::Body body =
            *Zelt::combine(Zelt::cut, *Zelt::cylinder(1, {}, outside, 30), {*Zelt::cylinder(2, {}, inside, 30)});
        MODL_given_s copy{.body = body.shape};
        for (const auto& face : body.faces) copy.pieces.push_back({face.id, face.shape});
        return copy;
    };
    EXPECT_THAT(EXTRACT_find_elsewhere(copy_of(10, 15), copy_of(15, 20), EXTRACT_kind::body), testing::IsEmpty());
}

TEST(MistakableWalls, AreRimsWhereTheUserHasPickedTheFaces) {
    const auto copy_with_bore_at = [](double x, bool is_solid) {
        const Zelt::Body bore = *Zelt::cylinder(1, {{x, 10, 0}}, 4, 20), plate = *Zelt::block(2, {}, {80, 20, 20});
        return MODL_given_s{
            .body = is_solid ? plate.shape : plate.faces.front().shape,
            .pieces = {{"wall", Zelt::shape_of(bore, "1:side")}, {"rim", *Zelt::arc({{x, 10, 20}}, 4)}}};
    };
    const auto find = [&](EXTRACT_kind kind, bool is_solid) {
        return EXTRACT_find_elsewhere(copy_with_bore_at(20, is_solid), copy_with_bore_at(35, is_solid), kind);
    };
    EXPECT_THAT(find(EXTRACT_kind::body, true), testing::ElementsAre("wall"));
    EXPECT_THAT(find(EXTRACT_kind::body, false), testing::ElementsAre("rim", "wall"));
    EXPECT_THAT(find(EXTRACT_kind::faces, false), testing::ElementsAre("rim"));
}

TEST(MistakableWalls, AreTheEdgesOfASheetThatLiesByAQuarterTurn) {
    const auto copy_of = [](double width, double depth) {
        const Zelt::Body plate = *Zelt::block(1, {}, {width, depth, 5});
        return MODL_given_s{
            .body = plate.faces.front().shape,
            .pieces = {{"long", *Zelt::line({}, {width, 0, 0})}, {"short", *Zelt::line({}, {0, depth, 0})}}};
    };
    const auto find = [&](double width, double depth) {
        return EXTRACT_find_elsewhere(copy_of(80, 20), copy_of(width, depth), EXTRACT_kind::faces);
    };
    EXPECT_THAT(find(20, 80), testing::ElementsAre("long", "short"));
    EXPECT_THAT(find(90, 20), testing::IsEmpty());
}

TEST(MistakableWalls, ArentTheEndsOfARoundFace) {
    const auto copy_of = [](double radius, double height) {
        return MODL_given_s{.body = Zelt::shape_of(*Zelt::cylinder(1, {}, radius, height), "1:side"),
                            .pieces = {{"rim", *Zelt::arc({{0, 0, height}}, radius)}}};
    };
    EXPECT_THAT(EXTRACT_find_elsewhere(copy_of(10, 30), copy_of(12.5, 40), EXTRACT_kind::faces), testing::IsEmpty());
}

}  // namespace
