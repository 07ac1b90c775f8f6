// A worktop with openings for sink and hob comes as another file, and its walls are found again by where they lie.
#include <gmock/gmock.h>

#include "featureops/given.h"
#include "shapeops/extract_match.h"

using namespace QDS;

namespace {

// The former pieces for which others may have been taken. Any other one is found again under its name.
std::set<std::string> find_mistakable(const MODL_given_s& before, const MODL_given_s& now) {
    const auto as_copy = [](const MODL_given_s& given) {
        Zelt::Copy copy{given.body, {}};
        for (const auto& [role, shape] : given.pieces) copy.pieces.push_back(shape);
        return copy;
    };
    std::set<std::string> mistakable;
    for (const auto& [piece, former] : EXTRACT_match_places(as_copy(now), as_copy(before), 0).formers)
        if (const std::string& role = before.pieces[former.number].role; !former.is_sure)
            mistakable.insert(role);
        else
            EXPECT_EQ(now.pieces[piece].role, role);
    return mistakable;
}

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
        {"one moves, and the other is gone", {{0, 240}, {{hob, {75, 131}}}}, {hob}},
        {"one moves, and there is a new one",
         {{0, 310}, {{sink, {200, 278}}, {hob, {65, 121}}, {4, {130, 190}}}},
         {sink}},
    };
    for (const auto& [what, now, told] : cases) {
        std::set<int> openings;
        SCOPED_TRACE(what);
        for (const std::string& role : find_mistakable(copy_of(before), copy_of(now))) openings.insert(std::stoi(role));
        EXPECT_EQ(openings, told);
    }
}

// The end of the boss lies where the plate's other side does then.
TEST(MistakableWalls, AreAllOfABodyThatComesTheOtherWayRound) {
    const auto copy_of = [](double plate, const Zelt::Frame& boss) {
        const Zelt::Body body = *Zelt::combine(Zelt::unite, *Zelt::block(1, {{plate, 0, 0}}, {60, 40, 10}),
                                               {*Zelt::cylinder(2, boss, 4, 10)});
        MODL_given_s copy{.body = body.shape};
        for (const auto& face : body.faces) copy.pieces.push_back({face.id, face.shape});
        return copy;
    };
    const MODL_given_s before = copy_of(0, {{60, 15, 5}, {0, 1, 0}, {0, 0, 1}, {1, 0, 0}});
    const std::size_t all = before.pieces.size() - 1;  // fewer look to the right then
    EXPECT_THAT(find_mistakable(before, before), testing::IsEmpty());
    for (const double y : {15, 25}) {  // mirrored, or turned
        const MODL_given_s now = copy_of(10, {{10, y, 5}, {0, 1, 0}, {0, 0, -1}, {-1, 0, 0}});
        EXPECT_EQ(find_mistakable(before, now).size(), all) << y;
    }
}

// Each looks its own way, so only what lies beyond it tells a tooth's tip from the ground of a gap.
TEST(MistakableWalls, AreATipAndAGroundThatHaveChangedPlaces) {
    const auto pinion = [](double tip, double ground) {
        MODL_given_s copy{.body = Zelt::block(1, {{-50, -50, 0}}, {100, 100, 10})->shape};
        for (const auto& [role, radius, angle] : {std::tuple{"ground", ground, 0.9}, {"tip", tip, 0.8}}) {
            const Zelt::Vec3 out{std::cos(angle), std::sin(angle), 0}, along{-out.y, out.x, 0};
            const Zelt::Body tooth = *Zelt::block(2, {radius * out, along, {0, 0, 1}, out}, {2, 10, 1});
            copy.pieces.push_back({role, Zelt::shape_of(tooth, "2:top")});
        }
        return copy;
    };
    const auto find = [&](double tip, double ground) { return find_mistakable(pinion(40, 30), pinion(tip, ground)); };
    EXPECT_THAT(find(30, 40), testing::ElementsAre("ground", "tip"));
    EXPECT_THAT(find(44, 33), testing::IsEmpty());
}

struct Round {
    Zelt::Vec3 bottom;
    double radius, length;
};
struct Part {
    Zelt::Ruler box;
    std::map<std::string, Round> pieces;
};
struct NextFile {
    const char* what;
    Part now;
    std::vector<std::string> told;
};
void expect_told(const Part& before, const std::vector<NextFile>& cases) {
    const auto copy_of = [](const Part& part) {
        MODL_given_s copy{.body = Zelt::block(1, {part.box.a}, part.box.b - part.box.a)->shape};
        for (const auto& [role, round] : part.pieces)
            copy.pieces.push_back(
                {role, Zelt::shape_of(*Zelt::cylinder(2, {round.bottom}, round.radius, round.length), "2:side")});
        return copy;
    };
    for (const auto& [what, now, told] : cases) {
        SCOPED_TRACE(what);
        EXPECT_THAT(find_mistakable(copy_of(before), copy_of(now)), testing::ElementsAreArray(told));
    }
}

TEST(MistakableWalls, AreBoresThatMayHaveChangedPlaces) {
    const auto plate = [](double length, const std::map<std::string, std::array<double, 2>>& bores, double from = 0) {
        Part part{{{from, 0, 0}, {from + length, 40, 5}}, {}};
        for (const auto& [role, bore] : bores) part.pieces[role] = {{from + bore[0], 20, 0}, bore[1], 5};
        return part;
    };
    expect_told(
        plate(100, {{"bolt", {20, 4.5}}, {"pin", {80, 2.5}}}),
        {{"longer, and one goes along", plate(140, {{"bolt", {20, 4.5}}, {"pin", {120, 2.5}}}), {}},
         {"longer, with more of them", plate(140, {{"bolt", {20, 4.5}}, {"pin", {80, 2.5}}, {"", {99, 3}}}), {}},
         {"drawn elsewhere", plate(100, {{"bolt", {20, 4.5}}, {"pin", {80, 2.5}}}, 300), {}},
         {"the next size", plate(150, {{"bolt", {30, 6}}, {"pin", {115, 3}}}), {}},
         {"a pin for a bolt, which has moved",
          plate(100, {{"bolt", {30, 4.5}}, {"pin", {80, 2.5}}, {"new", {20, 2.5}}}),
          {"bolt"}},
         {"one clear of its place", plate(100, {{"bolt", {35, 4.5}}, {"pin", {80, 2.5}}}), {"bolt"}},
         {"each has the other's size", plate(100, {{"bolt", {80, 4.5}}, {"pin", {20, 2.5}}}), {"bolt", "pin"}},
         {"each is nearer to the other's place and size",
          plate(100, {{"bolt", {80, 5}}, {"pin", {20, 3}}}),
          {"bolt", "pin"}},
         {"in another order", plate(140, {{"bolt", {90, 4.5}}, {"pin", {30, 2.5}}}), {"bolt", "pin"}}});
}

TEST(MistakableWalls, AreStepsThatMayBeOtherOnes) {
    const auto shaft = [](const std::vector<std::pair<std::string, double>>& radii) {
        Part part{{{-40, -40, 0}, {40, 40, 40. * double(radii.size())}}, {}};
        for (double z = 0; const auto& [role, radius] : radii) part.pieces[role] = {{0, 0, z}, radius, 40}, z += 40;
        return part;
    };
    expect_told(shaft({{"a", 25}, {"b", 21}, {"c", 28}}),
                {{"one step is thinner", shaft({{"a", 23}, {"b", 21}, {"c", 28}}), {}},
                 {"each has the next one's radius", shaft({{"a", 28}, {"b", 25}, {"c", 32}}), {}},
                 {"the groove comes first", shaft({{"b", 21}, {"a", 25}, {"c", 28}}), {"a", "b"}},
                 {"larger, with a new groove", shaft({{"a", 25}, {"b", 21}, {"c", 30.3}, {"d", 32}}), {"c"}}});
}

TEST(MistakableWalls, ArentTheOutsideOfABushWhoseNextSizeSlidesOverIt) {
    const auto copy_of = [](double inside, double outside) {
        const Zelt::Body body =
            *Zelt::combine(Zelt::cut, *Zelt::cylinder(1, {}, outside, 30), {*Zelt::cylinder(2, {}, inside, 30)});
        MODL_given_s copy{.body = body.shape};
        for (const auto& face : body.faces) copy.pieces.push_back({face.id, face.shape});
        return copy;
    };
    EXPECT_THAT(find_mistakable(copy_of(10, 15), copy_of(15, 20)), testing::IsEmpty());
}

TEST(MistakableWalls, AreRimsInASheet) {
    const auto copy_with_bore_at = [](double x) {
        return MODL_given_s{.body = Zelt::block(1, {}, {80, 20, 20})->faces.front().shape,
                            .pieces = {{"rim", *Zelt::arc({{x, 10, 20}}, 4)}}};
    };
    EXPECT_THAT(find_mistakable(copy_with_bore_at(20), copy_with_bore_at(35)), testing::ElementsAre("rim"));
}

TEST(MistakableWalls, AreCountersinksClearOfTheirPlace) {
    const auto copy_with_one_at = [](double x) {
        return MODL_given_s{.body = Zelt::block(1, {}, {80, 20, 10})->shape,
                            .pieces = {{"cone", Zelt::shape_of(*Zelt::cone(2, {{x, 10, 7}}, 2, 5, 3), "2:side")}}};
    };
    EXPECT_THAT(find_mistakable(copy_with_one_at(20), copy_with_one_at(35)), testing::ElementsAre("cone"));
}

TEST(MistakableWalls, AreTheEdgesOfASheetThatLiesByAQuarterTurn) {
    const auto copy_of = [](double width, double depth) {
        const Zelt::Body plate = *Zelt::block(1, {}, {width, depth, 5});
        return MODL_given_s{
            .body = plate.faces.front().shape,
            .pieces = {{"long", *Zelt::line({}, {width, 0, 0})}, {"short", *Zelt::line({}, {0, depth, 0})}}};
    };
    const auto find = [&](double width, double depth) {
        return find_mistakable(copy_of(80, 20), copy_of(width, depth));
    };
    EXPECT_THAT(find(20, 80), testing::ElementsAre("long", "short"));
    EXPECT_THAT(find(90, 20), testing::IsEmpty());
}

TEST(MistakableWalls, ArentTheEndsOfARoundFace) {
    const auto copy_of = [](double radius, double height) {
        return MODL_given_s{.body = Zelt::shape_of(*Zelt::cylinder(1, {}, radius, height), "1:side"),
                            .pieces = {{"rim", *Zelt::arc({{0, 0, height}}, radius)}}};
    };
    EXPECT_THAT(find_mistakable(copy_of(10, 30), copy_of(12.5, 40)), testing::IsEmpty());
}

}  // namespace
