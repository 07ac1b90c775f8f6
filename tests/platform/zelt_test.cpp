// The geometric kernel against closed formulas, and names of faces that survive changes.
#include "zelt/geometry.h"

#include <gmock/gmock.h>

#include <cmath>
#include <numbers>
#include <set>

#include "corebase/error.h"
#include "zelt/heal.h"
#include "zelt/weigh.h"

using namespace QDS::Zelt;
using std::numbers::pi;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::UnorderedElementsAre;

namespace {

using Ids = std::vector<std::string>;

MATCHER_P(At, point, "") { return length(arg - Vec3(point)) < 1e-7; }
void expect_same(double value, double expected) { EXPECT_NEAR(value, expected, 1e-7 * (1 + std::abs(expected))); }

const Frame down{{20, 30, 20}, {1, 0, 0}, {0, -1, 0}, {0, 0, -1}};  // into the top of the plate
Body plate() { return *block(1, {}, {100, 60, 20}); }
Body ring() { return *torus(1, {}, 30, 5); }
Body part(double groove, double depth) {  // a plate with a groove across and a hole from above
    const Body grooved = *combine(cut, plate(), {*block(2, {{groove, -5, 10}}, {10, 70, 20})});
    return *hole(3, grooved, down, 5, depth);
}
Shape moved_by(const Shape& shape, Vec3 way) { return *moved(shape, {way}); }

// ---- Sizes ----
TEST(Zelt, BodiesHaveTheirVolumeAndArea) {
    Ids edges;
    for (const Element& edge : plate().edges) edges.push_back(edge.id);
    const Body rod = *cylinder(1, {{0, 0, -20}}, 5, 40);
    const Body across = *cylinder(2, {{-20, 0, 0}, {0, 1, 0}, {0, 0, 1}, {1, 0, 0}}, 5, 40);
    const Body bored = *hole(2, *block(1, {}, {47.4, 30.1, 46}), {{29, 1.7, 0}}, 7.2, 46);
    const Body drill = *cylinder(3, {{60, 6.3, 38.9}, {0, 1, 0}, {0, 0, -1}, {-1, 0, 0}}, 7.55, 60);
    const double slant = std::hypot(3, 4);
    const Profile oval{{"rim", *ellipse({{50, 0, 0}}, 30, 20)}};
    const double around = 120 * std::comp_ellint_2(std::sqrt(5) / 3);
    const Profile wavy{{"rim", *spline({{9, 0, 0}, {4, 3, 0}, {0, 8, 0}, {-3, 3, 0}, {-9, 0, 0}, {0, -5, 0}}, true)}};
    const double wavy_area = mass(sheet(1, wavy)->shape)->amount, wavy_length = mass(wavy[0].shape)->amount;
    const struct {
        const char* what;
        Result<Body> body;
        double volume, area;
    } table[] = {
        {"sphere", sphere(1, {7, 8, 9}, 10), 4000 * pi / 3, 400 * pi},
        {"torus", torus(1, {}, 30, 5), 2 * pi * pi * 30 * 25, 4 * pi * pi * 30 * 5},
        {"cone", cone(1, {}, 3, 0, 4), 12 * pi, 9 * pi + 3 * slant * pi},
        {"blunt cone", cone(1, {}, 2, 5, 4), 4 * (4 + 10 + 25) * pi / 3, (4 + 25 + 7 * slant) * pi},
        {"cylinder downwards", cylinder(1, {}, 2, -5), 20 * pi, 28 * pi},
        {"crossing rods", combine(common, rod, {across}), 16.0 / 3 * 125, 16 * 25},
        {"oval post", extrude(1, oval, {}, 6), 3600 * pi, 1200 * pi + 6 * around},
        {"oval ring", revolve(1, oval, {}, {0, 1, 0}), 100 * pi * 600 * pi, 100 * pi * around},
        {"wavy post", extrude(1, wavy, {}, 6), 6 * wavy_area, 2 * wavy_area + 6 * wavy_length},
        {"drilled plate", {part(200, 8), {}}, 120000 - 200 * pi, 18400 + 80 * pi},
        {"bores that cross at an edge", combine(cut, bored, {drill}), 54083.99357, 10551.12761},  // by quadrature
        {"rounded plate", blend(4, plate(), edges, 5), 45000 + 59000 + 3750 * pi + 500 * pi / 3, 11800 + 1600 * pi},
    };
    for (const auto& [what, body, volume, area] : table) {
        SCOPED_TRACE(what);
        ASSERT_TRUE(body) << body.error.text;
        expect_same(mass(body->shape)->amount, volume);
        expect_same(mass(body->shape, its_faces)->amount, area);
    }
}

// Where walls just touch, the kernel may leave faces out, miss a corner, or mix up the pieces that it merges.
TEST(Zelt, ABoreTakesOffWhatItFillsWhateverItTouches) {
    const Vec3 x{1}, y{0, 1}, z{0, 0, 1};
    struct Bore {
        Vec3 from, way, seam;  // where on its round it begins
        double radius, depth;
    };
    const auto drilled = [](const Body& body, const Bore& bore) {
        return hole(2, body, {bore.from, bore.seam, cross(bore.way, bore.seam), bore.way}, bore.radius, bore.depth);
    };
    const struct {
        const char* where;
        Vec3 block;
        std::vector<Bore> before;
        Bore bore;
        double takes;
    } table[] = {
        {"within another that touches the side",
         {30, 20, 10},
         {{{30, 4.5, 4}, -1 * x, -1 * y, 4.5, 30}},
         {{30, 2, 4}, -1 * x, -1 * y, 2, 28},
         0},
        {"between a side and a floor",
         {17, 27, 14},
         {{{17, 24, 6}, -1 * x, y, 3, 12}, {{12.5, 27, 5}, -1 * y, z, 4.5, 16}},
         {{2.5, 27, 6}, -1 * y, z, 2.5, 27},
         2.5 * 2.5 * pi * 27},
        {"over the rim of a floor",
         {22, 14, 15},
         {{{22, 9, 7}, -1 * x, y, 5, 13}},
         {{5, 14, 14.5}, -1 * y, z, 5, 9},
         398.14843},  // by quadrature
    };
    for (const auto& [where, size, before, bore, takes] : table) {
        SCOPED_TRACE(where);
        Body body = *block(1, {}, size);
        for (const Bore& other : before) body = *drilled(body, other);
        const auto last = drilled(body, bore);
        ASSERT_TRUE(last) << last.error.text;
        EXPECT_NEAR(mass(body.shape)->amount - mass(last->shape)->amount, takes, 1e-4);
    }
}

// The first bore touches two sides, and its wall goes on where these end.
TEST(Zelt, FacesKeepTheirBordersAsABoreMeetsWallsThatTouchThem) {
    const Vec3 x{1}, y{0, 1}, z{0, 0, 1};
    Body body = *combine(unite, *block(1, {{10, 0, 5}}, {10, 30, 15}), {*block(2, {{5, 0, 5}}, {15, 20, 15})});
    body = *hole(3, body, {{15, 30, 12.5}, x, z, -1 * y}, 5, 15);
    body = *hole(4, body, {{10, 25, 16.25}, y, z, x}, 1, 15);
    const auto last = hole(5, body, {{15, 15, 5}, x, y, z}, 2, 10);
    ASSERT_TRUE(last) << last.error.text;
    EXPECT_TRUE(is_sound(last->shape));
}

TEST(Zelt, AWallOfFewSpansIsAsLargeAsItsRimIsLong) {
    std::vector<Vec3> rim, other;
    for (int i = 0; i < 5; ++i) rim.push_back({i * 1., 0, i % 2 * 10.}), other.push_back({i * 1., 4, i % 2 * 10.});
    std::vector<std::vector<Vec3>> across;
    for (int i = 0; i < 5; ++i) across.push_back({rim[i], other[i]});
    for (const auto& rows : {std::vector{rim, other}, across}) {  // straight along either parameter
        const Shape wall = *spline_face(rows);
        expect_same(mass(wall)->amount, 4 * (mass(wall, its_edges)->amount - 2 * 4) / 2);
    }
}

TEST(Zelt, CentresAndMomentsAreThoseOfTheShape) {
    const auto rod = mass(cylinder(1, {{1, 2, 3}}, 3, 12)->shape);
    EXPECT_THAT(rod->axes.origin, At(Vec3{1, 2, 9}));
    Vec3 along;  // the principal axis with the smallest moment
    double least = 1e9, most = 0;
    for (const auto& [axis, moment] : {std::pair(rod->axes.x, rod->moments.x), std::pair(rod->axes.y, rod->moments.y),
                                       std::pair(rod->axes.z, rod->moments.z)}) {
        if (moment < least) least = moment, along = axis;
        most = std::max(most, moment);
    }
    expect_same(least, rod->amount * 9 / 2);
    expect_same(most, rod->amount * (9.0 / 4 + 12));
    expect_same(std::abs(along.z), 1);
    for (const Vec3 size : {Vec3{1, 2, 3}, {3, 1, 2}, {2, 3, 1}, {3, 2, 1}, {1, 3, 2}, {2, 1, 3}}) {
        const Frame axes = mass(block(1, {}, size)->shape)->axes;
        expect_same(dot(cross(axes.x, axes.y), axes.z), 1);
    }

    const Shape light = block(1, {}, {2, 2, 2})->shape, heavy = block(1, {{4, 0, 0}}, {2, 2, 2})->shape;
    const auto both = weigh({{light, 1}, {heavy, 3}});
    expect_same(both->amount, 32);
    EXPECT_THAT(both->axes.origin, At(Vec3{4, 1, 1}));
    expect_same(both->moments.x + both->moments.y + both->moments.z, 2 * (32 + 8 * 9 + 24 * 1));

    const Body pipe = *cylinder(1, {}, 3, 12);
    expect_same(mass(find(pipe, "1:side")->shape, its_edges)->amount, 12 * pi);  // both rims, not the seam
    for (const Vec3 middle : {Vec3{20, 0, -1}, {0, 20, -1}}) {                   // the first one ends at its seam
        const auto notched = combine(cut, *block(1, {}, {40, 40, 6}), {*cylinder(2, {middle}, 5, 8)});
        expect_same(mass(find(*notched, "2:side")->shape, its_edges)->amount, 2 * 5 * pi + 2 * 6);
    }
    for (const Vec3 middle : {Vec3{-5, 20, -1}, {20, -5, -1}}) {  // it touches the plate in a line, once at its seam
        const auto post = combine(unite, *cylinder(2, {middle}, 5, 8), {*block(1, {}, {40, 40, 6})});
        const Element& wall = *find(*post, "2:side");
        expect_same(mass(wall.shape, its_edges)->amount, 2 * 2 * 5 * pi);
        for (const int edge : wall.next)
            if (const Shape& line = post->edges[edge].shape; form(line)->kind == a_line)
                expect_same(mass(line, its_edges)->amount, 6);
    }
    const Body flat = *sheet(1, {{"rim", *arc({}, 5)}, {"gap", *arc({{1, 0, 0}}, 2)}});
    expect_same(mass(flat.shape)->amount, 21 * pi);
    expect_same(mass(find(flat, "1:gap")->shape)->amount, 4 * pi);
    expect_same(mass(*group({pipe.shape, sphere(1, {}, 3)->shape}))->amount, 144 * pi);
    expect_same(mass(*ellipse({}, 3, 2))->amount, 12 * std::comp_ellint_2(std::sqrt(5) / 3));
    EXPECT_THAT(box(ring().shape)->b, At(Vec3{35, 35, 5}));
}

// Places on them are told by these.
TEST(Zelt, FlatEndsHaveTheAxesOfTheirFeatureWhateverTheirSize) {
    const double root = std::sqrt(0.5);
    const Frame turned{{60, 20, 8}, {root, root, 0}, {-root, root, 0}, {0, 0, 1}},
        leaning{{3, 4, 5}, {root, 0, root}, {0, 1, 0}, {-root, 0, root}};
    for (const Frame& at : {Frame(), turned, leaning})
        for (const double size : {15, 20, 35})
            for (const Body& body : {*block(1, at, {size, 20, 5}), *cylinder(1, at, size, -5)})
                for (const char* end : {"1:bottom", "1:top"})
                    EXPECT_THAT(form(find(body, end)->shape)->at.x, At(at.x)) << size << end;
}

// ---- Distances ----
TEST(Zelt, DistancesAreThoseOfClosedFormulas) {
    const Frame inch{{}, {25.4, 0, 0}, {0, 25.4, 0}, {0, 0, 25.4}};
    const Shape ball = sphere(1, {}, 10)->shape, tube = ring().shape, box = plate().shape;
    const Shape post = cylinder(1, {{0, 0, -100}}, 10, 200)->shape;
    const Shape rod = cylinder(1, {{-70, 40, -70}, {0, 1, 0}, {}, {1, 0, 1}}, 5, 140)->shape;
    const Shape x_axis = *datum_axis({-500, 0, 0}, {1, 0, 0}), ground = *datum_plane({7, 7, -9}, {0, 0, 1});
    const Shape oval = section(moved_by(post, {40, 0, 0}), *datum_plane({}, {0, -1, 1}))->front();  // 20 across
    const Ruler help{{70, 30, 0}, {70, 30, 0}}, left{{-29, 0, 9}, {-29, 0, 9}};
    const Ruler on_rim{{}, {3, 4, 0}}, at_far_end{{45, 0, 0}, {30, 0, 0}}, behind_post{{-14, 0, 7}, {-7, 0, 7}};
    const struct {
        const char* what;
        Result<Ruler> ruler;
        double size;
        Vec3 end;
    } table[] = {
        {"skew lines", distance(*line({-99, 0, 0}, {99, 0, 0}), *line({-96, -196, 7}, {104, 204, 7})), 7, {2, 0, 7}},
        {"skew axes", distance(x_axis, *datum_axis({2, 0, 7}, {1, 2, 0})), 7, {2, 0, 7}},
        {"parallel lines, by the help point",
         distance(*line({-99, 0, 0}, {99, 0, 0}), *line({-90, 4, 3}, {90, 4, 3}), nearest, &help),
         5,
         {70, 4, 3}},
        {"spheres", distance(ball, moved_by(ball, {30, 40, 0})), 30, {24, 32, 0}},
        {"far ends of spheres", distance(ball, moved_by(ball, {30, 40, 0}), farthest), 70, {36, 48, 0}},
        {"cylinders", distance(post, rod), 25, {0, 35, 0}},
        {"torus and point", distance(tube, *point({0, 0, 50})), std::hypot(30, 50) - 5, {0, 0, 50}},
        {"far side of a torus", distance(tube, *point({0, 0, 50}), farthest), std::hypot(30, 50) + 5, {0, 0, 50}},
        {"near here on a torus",
         distance(tube, *point({-29, 0, 9}), nearest_here, &left),
         std::hypot(1, 9) - 5,
         {-29, 0, 9}},
        {"near here on a rim, from its centre", distance(*point({}), *arc({}, 5), nearest_here, &on_rim), 5, {3, 4, 0}},
        {"near here on an oval, not at the near end",
         distance(*point({45, 0, 0}), oval, nearest_here, &at_far_end),
         15,
         {30, 0, 0}},
        {"near here in a bore, from exactly behind the post",
         distance(find(*cylinder(1, {}, 14, 9), "1:side")->shape, moved_by(post, {3, 0, 0}), nearest_here,
                  &behind_post),
         1,
         {13, 0, 7}},
        {"parallel faces", distance(box, moved_by(box, {0, 0, 50}), nearest, &help), 30, {70, 30, 50}},
        {"inside a body", distance(box, sphere(1, {50, 30, 10}, 2)->shape), 0, {50, 30, 8}},
        {"inside a body, with help points",
         distance(box, sphere(1, {50, 30, 10}, 2)->shape, nearest, &help),
         0,
         {50, 30, 8}},
        {"bodies that overlap here", distance(box, moved_by(box, {0, 0, 14}), nearest_here, &help), 0, {70, 30, 14}},
        {"a group with a point inside",
         distance(box, *group({moved_by(ball, {50, 30, 80}), *point({50, 30, 10})})),
         0,
         {50, 30, 10}},
        {"inches", distance(*moved(box, inch), *point({9, 9, 600})), 92, {9, 9, 600}},
        {"axis", distance(x_axis, moved_by(ball, {1, 0, 40})), 30, {1, 0, 30}},
        {"plane", distance(moved_by(tube, {0, 0, 6}), ground), 10, {30, 0, -9}},
        {"plane below a tilted torus",
         distance(torus(1, {{0, 0, 91}, {0.8, 0, -0.6}, {0, 1, 0}, {0.6, 0, 0.8}}, 30, 5)->shape, ground),
         77,
         {24, 0, -9}},
        {"farthest off an axis", distance(x_axis, moved_by(ball, {1, 0, 40}), farthest), 50, {1, 0, 50}},
        {"farthest off a plane", distance(ball, ground, farthest), 19, {0, 0, -9}},
    };
    for (const auto& [what, ruler, size, end] : table) {
        SCOPED_TRACE(what);
        ASSERT_TRUE(ruler) << ruler.error.text;
        expect_same(length(ruler->b - ruler->a), size);
        EXPECT_THAT(ruler->b, At(end)) << ruler->b.x << ' ' << ruler->b.y << ' ' << ruler->b.z;
    }
}

TEST(Zelt, ExtremesFollowTheDirectionsInTurn) {
    const Vec3 x{1, 0, 0}, y{0, 1, 0}, up{0, 0, 1};
    const Body box = plate();
    EXPECT_THAT(*extremes(box.shape, {up, -1 * x, y}), ElementsAre(At(Vec3{0, 60, 20})));
    EXPECT_THAT(*extremes(box.shape, {up, x}), UnorderedElementsAre(At(Vec3{100, 0, 20}), At(Vec3{100, 60, 20})));
    EXPECT_THAT(*extremes(sphere(1, {1, 2, 3}, 4)->shape, {{0, 3, 4}}), ElementsAre(At(Vec3{1, 4.4, 6.2})));
    const Shape post = cylinder(1, {}, 5, 8)->shape;
    EXPECT_EQ(extremes(post, {up})->size(), 2u) << "a whole end lies as far, and not only where its seam is";
    EXPECT_THAT(*extremes(post, {up, -1 * y}), ElementsAre(At(Vec3{0, -5, 8})));
    const auto crest = extremes(ring().shape, {up, {0, -1, 0}});  // a circle of highest points
    ASSERT_EQ(crest->size(), 1u);
    EXPECT_LT(length(crest->front() - Vec3{0, -30, 5}), 1e-5);

    const auto turned = polar_extremes(sphere(1, {0, 10, 3}, 5)->shape, {});
    EXPECT_THAT(turned->a, At(7.5 * Vec3{std::sqrt(1.0 / 3), 1, 0} + Vec3{0, 0, 3}));
    EXPECT_THAT(turned->b, At(7.5 * Vec3{-std::sqrt(1.0 / 3), 1, 0} + Vec3{0, 0, 3}));
    EXPECT_EQ(polar_extremes(box.shape, {{50, 30, 0}}).error.code, unsuitable);
    for (const double turn : {0.0, 0.5, 2.0, 4.0}) {  // wherever the angles count from
        const Vec3 zero{std::cos(turn), std::sin(turn), 0};
        const auto about = [&](Vec3 origin) { return *polar_extremes(box.shape, {origin, zero, cross(up, zero), up}); };
        const Ruler of_corner = about({100, 0, 0}), of_side = about({50, 0, 0});
        EXPECT_NEAR(of_corner.a.x, 100, 1e-6);
        EXPECT_GT(of_corner.a.y, 1);
        for (const Ruler& last : {of_corner, of_side}) {
            EXPECT_NEAR(last.b.y, 0, 1e-6);
            EXPECT_LT(last.b.x, 49);
        }
        EXPECT_NEAR(of_side.a.y, 0, 1e-6);
        EXPECT_GT(of_side.a.x, 51);
    }
}

TEST(Zelt, BoundsOfAFlatFaceHaveTheirEndsInOrder) {
    const double none = std::cos(pi / 2);  // as a turned block has it
    const double u = 1.5875;
    const Frame turned{{-24 * u, 24 * u, 0}, {none, 0, -1}, {0, 1, 0}, {1, 0, none}};
    const Body plate = *block(1, turned, {41 * u, 45 * u, 48 * u});
    const Body drilled = *hole(2, plate, {turned({26 * u, 29 * u}), turned.x, turned.y, turned.z}, u / 2, u);
    for (const Element& face : drilled.faces) {
        const Ruler ends = *box(face.shape);
        EXPECT_TRUE(ends.a.x <= ends.b.x && ends.a.y <= ends.b.y && ends.a.z <= ends.b.z) << face.id;
    }
}

// ---- Curves and faces ----
TEST(Zelt, CurvesAndFacesTellTheirForm) {
    const Body box = plate(), drilled = part(200, 8), funnel = *cone(1, {}, 2, 5, 4);
    const Shape pipe = cylinder(1, {{0, 0, -50}}, 3, 100)->shape;
    const auto oval = section(pipe, *datum_plane({}, {0, -1, 1}));
    ASSERT_EQ(oval->size(), 1u);
    const struct {
        Shape shape;
        Kind kind;
        double radius, second;
    } table[] = {
        {*point({}), a_point, 0, 0},
        {find(box, "1:side 1/1:top")->shape, a_line, 0, 0},
        {find(drilled, "1:top/3:wall")->shape, a_circle, 5, 0},
        {oval->front(), an_ellipse, 3 * std::sqrt(2), 3},
        {find(box, "1:top")->shape, a_plane, 0, 0},
        {find(drilled, "3:wall")->shape, a_cylinder, 5, 0},
        {find(funnel, "1:side")->shape, a_cone, 2, std::atan(0.75)},
        {sphere(1, {}, 6)->faces[0].shape, a_sphere, 6, 0},
        {ring().faces[0].shape, a_torus, 30, 5},
        {box.shape, a_solid, 0, 0},
        {sheet(1, {{"rim", *arc({}, 5)}})->shape, a_sheet, 0, 0},
    };
    for (const auto& [shape, kind, radius, second] : table) {
        SCOPED_TRACE(kind);
        const auto found = form(shape);
        EXPECT_EQ(found->kind, kind);
        expect_same(found->radius, radius);
        expect_same(found->second, second);
    }
}

TEST(Zelt, PlacesOnCurvesAndFaces) {
    const Shape torus = ring().faces[0].shape;
    const auto spot = project(torus, {99, 0, 0});
    EXPECT_THAT(evaluate(torus, spot->u, spot->v)->point, At(Vec3{35, 0, 0}));
    EXPECT_THAT(spot->normal, At(Vec3{1, 0, 0}));
    EXPECT_THAT(project(sphere(1, {}, 10)->faces[0].shape, {0, 0, 99})->normal, At(Vec3{0, 0, 1}));     // a pole
    EXPECT_THAT(project(find(part(200, 8), "3:wall")->shape, {0, 30, 16})->normal, At(Vec3{1, 0, 0}));  // to the axis

    const Shape circle = *arc({}, 5), quarter = *trimmed(circle, 0, pi / 2);
    EXPECT_THAT(evaluate(circle, pi / 2)->normal, At(Vec3{0, -1, 0}));
    expect_same(mass(quarter)->amount, 2.5 * pi);
    EXPECT_THAT(project(quarter, {-9, 1, 0})->point, At(Vec3{0, 5, 0}));
    expect_same(mass(*trimmed(torus, 0, pi, 0, 2 * pi))->amount, 2 * pi * pi * 30 * 5);
}

TEST(Zelt, Intersections) {
    const Shape chord = *line({-100, 3, 0}, {100, 3, 0});
    const Vec3 up{0, 3, 0}, right{1, 0, 0};
    EXPECT_THAT(*crossings(chord, ring().shape),
                ElementsAre(At(up - std::sqrt(1216) * right), At(up - std::sqrt(616) * right),
                            At(up + std::sqrt(616) * right), At(up + std::sqrt(1216) * right)));
    EXPECT_THAT(*crossings(chord, *arc({}, 5)), ElementsAre(At(Vec3{-4, 3, 0}), At(Vec3{4, 3, 0})));
    EXPECT_THAT(*crossings(chord, sphere(1, {}, 3)->shape), ElementsAre(At(up)));  // touches
    EXPECT_THAT(*crossings(*datum_axis({}, {1, 1, 0}), *datum_plane({5, 0, 0}, {1, 0, 0})),
                ElementsAre(At(Vec3{5, 5, 0})));
    EXPECT_THAT(*crossings(chord, *arc({}, 2)), IsEmpty());
    EXPECT_THAT(*crossings(*arc({}, 2), sphere(1, {}, 3)->shape), IsEmpty());  // inside

    const double tilt = std::asin(5.0 / 30);  // a plane that touches a ring twice cuts it in two circles of its size
    double sum = 0;
    for (const Shape& curve : *section(ring().shape, *datum_plane({}, {std::sin(tilt), 0, std::cos(tilt)})))
        sum += mass(curve)->amount;
    expect_same(sum, 4 * pi * 30);
}

// ---- Names ----
static std::vector<std::string> only_in(const Body& body, const Body& other) {
    std::vector<std::string> ids;
    std::set<std::string_view> others;
    for (const auto elements : {&Body::faces, &Body::edges}) {
        for (const Element& element : other.*elements) others.insert(element.id);
        for (const Element& element : body.*elements)
            if (!others.contains(element.id)) ids.push_back(element.id);
    }
    return ids;
}

TEST(Zelt, NamesOutliveChanges) {
    const Body blind = part(40, 8), through = part(40, 30), whole = part(200, 8);
    const double volume = mass(blind.shape)->amount;
    EXPECT_THAT(only_in(blind, through), ElementsAre("3:bottom", "3:bottom/3:wall"));
    EXPECT_THAT(only_in(through, blind), ElementsAre("1:bottom/3:wall"));
    EXPECT_THAT(only_in(blind, part(50, 9)), IsEmpty());
    EXPECT_THAT(only_in(part(50, 9), blind), IsEmpty());

    // The groove splits the top and two of its edges. Each piece knows the whole, and the whole a piece.
    EXPECT_THAT(only_in(whole, blind), ElementsAre("1:top", "1:side 1/1:top", "1:side 3/1:top"));
    EXPECT_LT(box(find(blind, "1:top@1:side 4")->shape)->b.x, 41);
    EXPECT_GT(box(find(blind, "1:top@1:side 2")->shape)->a.x, 49);
    EXPECT_EQ(find(whole, "1:top@1:side 2"), find(whole, "1:top"));
    EXPECT_TRUE(find(blind, "1:top"));
    EXPECT_FALSE(find(whole, "2:bottom"));
    EXPECT_EQ(mass(blind.shape)->amount, volume);  // former bodies stay whole, as undo needs them
    const Body drilled = *hole(2, plate(), down, 5, 8),
               deeper = *hole(3, drilled, {{70, 30, 20}, {1, 0, 0}, {0, -1, 0}, {0, 0, -1}}, 5, 8);
    EXPECT_TRUE(same(find(drilled, "1:bottom")->shape, find(deeper, "1:bottom")->shape));  // shared
    EXPECT_FALSE(same(find(drilled, "1:top")->shape, find(deeper, "1:top")->shape));
}

TEST(Zelt, PiecesThatTouchTheSameAreCountedInOrder) {
    const Body pipe = *combine(cut, *cylinder(1, {}, 20, 99), {*cylinder(2, {}, 15, 99)});
    for (double turn = 0.1; turn < 6; turn += 0.7) {  // the drill goes through both walls, the first one first
        const Vec3 way{std::cos(turn), std::sin(turn), 0};
        const Body drilled = *hole(3, pipe, {-50 * way + Vec3{0, 0, 50}, {0, 0, 1}, {}, way}, 2 + turn, 100);
        const Element* wall = find(drilled, "3:wall@#1");
        ASSERT_TRUE(wall);
        EXPECT_LT(dot(mass(wall->shape)->axes.origin, way), 0) << turn;
    }
    const auto length_of_first_arc = [](int one, int other) {  // two bites leave two at a disc's rim
        const Body bitten = *hole(one, *cylinder(1, {}, 20, 5), {{20, 0, 0}}, 2, 5);
        const Body twice = *hole(other, bitten, {{0, 20, 0}}, 2, 5);
        const Element* arc = find(twice, "1:side/1:top@#1");
        return arc ? mass(arc->shape)->amount : 0;
    };
    EXPECT_GT(length_of_first_arc(2, 3), 0);
    EXPECT_NEAR(length_of_first_arc(34, 101), length_of_first_arc(2, 3), 1e-9) << "in a copy";
}

// A groove across the end of a rod leaves two arcs of its rim. The one over the seam, at x, comes first.
TEST(Zelt, TwinsKeepTheirNamesHoweverTheBodyIsTurned) {
    for (double turn = 0; turn < 6; turn += 0.7) {
        const Vec3 x{std::cos(turn), std::sin(turn)}, y{-0.6 * x.y, 0.6 * x.x, 0.8}, up = cross(x, y);
        const Body rod = *hole(2, *cylinder(1, {{}, x, y, up}, 20, 40), {-50 * y, up, x, y}, 5, 100);
        const Element* arc = find(rod, "1:bottom/1:side@#1");
        ASSERT_TRUE(arc);
        EXPECT_GT(dot(mass(arc->shape)->axes.origin, x), 0) << turn;
    }
}

// A seam divides the kernel's curve between the walls, and its pieces don't quite meet.
TEST(Zelt, EdgesWhereBoresCrossAreKnown) {
    const double turn = 2.5;
    const Vec3 x{std::cos(turn), std::sin(turn), 0}, y{-0.8 * x.y, 0.8 * x.x, 0.6}, up = cross(x, y);
    const Frame at{{0, -254, 79.375}, x, y, up};
    const Body box = *block(1, at, {103.1875, 106.3625, 69.85});
    for (const Vec3 first : {x, up, -1 * x, -1 * up})
        for (const Vec3 second : {y, up, -1 * y, -1 * up}) {
            const Body bored = *hole(2, box, {at({76.2, 0, 25.4}), first, cross(y, first), y}, 3.175, 150);
            const Frame other{at({103.1875, 60.325, 22.225}), second, cross(-1 * x, second), -1 * x};
            const Body crossed = *hole(3, bored, other, 3.96875, 150);
            for (const Element& edge : crossed.edges) EXPECT_TRUE(form(edge.shape)) << edge.id;
        }
}

TEST(Zelt, FlushFacesMergeAndBlendsAreNamedAfterTheirEdge) {
    const Body half_rod = *combine(cut, *cylinder(1, {}, 10, 20), {*block(2, {{-20, -20, 0}}, {20, 40, 20})});
    EXPECT_EQ(half_rod.faces.size(), 4u);
    EXPECT_EQ(half_rod.edges.size(), 6u);  // the kernel's seam doesn't show
    const Body bracket = *combine(unite, plate(), {*block(2, {}, {10, 60, 80})});
    EXPECT_EQ(bracket.faces.size(), 8u);
    const Body rounded = *blend(3, bracket, {"1:top/2:side 2"}, 5);
    const Element* round = find(rounded, "3:(1:top/2:side 2)");
    ASSERT_TRUE(round);
    Ids neighbours;
    for (const int edge : round->next)
        for (const int face : rounded.edges[edge].next)
            if (&rounded.faces[face] != round) neighbours.push_back(rounded.faces[face].id);
    EXPECT_THAT(neighbours, UnorderedElementsAre("1:side 1", "1:side 3", "1:top", "2:side 2"));
}

// The kernel can't merge these round faces: their seams don't meet, or an opening lies close beside them.
TEST(Zelt, RoundFacesThatCannotMergeStayApart) {
    const Frame turned{{0, 0, 200}, {0, 1, 0}, {-1, 0, 0}, {0, 0, 1}};
    const auto rod = combine(unite, *cylinder(1, {}, 40, 200), {*cylinder(2, turned, 40, 10)});
    ASSERT_TRUE(rod) << rod.error.text;
    expect_same(mass(rod->shape)->amount, 1600 * pi * 210);
    EXPECT_TRUE(find(*rod, "1:side/2:side"));
    EXPECT_TRUE(is_sound(rod->shape));
    auto healing = begin_healing(rod->shape, {}, 0.01);
    EXPECT_TRUE(delete_redundant(healing.value));
    EXPECT_TRUE(is_sound(healing->body));

    const auto from_above = [](double height) { return Frame{{45, 45, height}, {-1, 0, 0}, {0, 1, 0}, {0, 0, -1}}; };
    const Body tube = *hole(2, *block(1, {}, {90, 90, 200}), from_above(200), 34, 200);
    const Body crossed = *hole(3, tube, {{0, 40, 50}, {0, 1, 0}, {0, 0, 1}, {1, 0, 0}}, 4.2, 90);
    const Body closed = *combine(unite, crossed, {*cylinder(4, {{45, 45, 200}}, 39, 10)});
    const auto open = hole(5, closed, from_above(210), 34, 210);
    ASSERT_TRUE(open) << open.error.text;
    expect_same(mass(open->shape)->amount, mass(closed.shape)->amount - 34 * 34 * pi * 10);
    EXPECT_TRUE(is_sound(open->shape));
}

// An update unites at once what the user united one by one: the faces have to be the same.
TEST(Zelt, RoundFacesThatStayApartKeepNoOthersApart) {
    const Body rod = *cylinder(1, {}, 40, 200);
    const Body pin = *cylinder(2, {{0, 0, 200}}, 10, 20), longer = *cylinder(3, {{0, 0, 220}}, 10, 30);
    const Body turned = *cylinder(4, {{0, 0, -10}, {0, 1, 0}, {-1, 0, 0}, {0, 0, 1}}, 40, 10);
    const Body one_by_one = *combine(unite, *combine(unite, *combine(unite, rod, {pin}), {longer}), {turned});
    const Body at_once = *combine(unite, rod, {pin, longer, turned});
    const auto ids = [](const Body& body) {
        Ids ids;
        for (const Element& face : body.faces) ids.push_back(face.id);
        return ids;
    };
    EXPECT_THAT(ids(at_once), UnorderedElementsAre("1:side", "1:top", "2:side", "3:top", "4:side", "4:bottom"));
    EXPECT_EQ(ids(at_once), ids(one_by_one));
}

// The kernel would leave out a hole that the new corner cuts into. One that goes with the corner is no loss.
TEST(Zelt, ABlendLeavesNoHoleOut) {
    const Frame at{{5, 5, 20}, down.x, down.y, down.z};
    const std::vector<std::string> corner{"1:side 1/1:side 4"};
    EXPECT_EQ(blend(3, *hole(2, plate(), at, 4, 20), corner, 18).error.code, kernel_failed);
    const auto rounded = blend(3, *hole(2, plate(), at, 0.2, 20), corner, 18);
    ASSERT_TRUE(rounded);
    EXPECT_NEAR(mass(rounded->shape)->amount, mass(blend(3, plate(), corner, 18)->shape)->amount, 1e-6);
}

// The kernel fails, and on walls in quarters it would go on for ever.
TEST(Zelt, ABoreThatCannotBeCutIsRefused) {
    const Frame along{{31, 13.5, 15}, {0, 1, 0}, {0, 0, -1}, {-1, 0, 0}},
        across{{29, 15, 13}, {1, 0, 0}, {0, 0, -1}, {0, -1, 0}}, into{{27, 7, 17}, {1, 0, 0}, {0, -1, 0}, {0, 0, -1}};
    const Body bored = *hole(3, *hole(2, *block(1, {}, {31, 15, 17}), along, 1.5, 31), across, 2, 9);
    EXPECT_EQ(hole(4, bored, into, 4, 17).error.code, kernel_failed);
}

TEST(Zelt, AMirroredFaceLooksOutAsItsOriginalDoes) {
    const auto middle = [](const Shape& face) {
        const Form at = *form(face);
        return *evaluate(face, (at.u0 + at.u1) / 2, (at.v0 + at.v1) / 2);
    };
    for (const Element& face : part(200, 8).faces) {
        const Vec3 out = middle(face.shape).normal;
        const Shape mirrored = *moved(face.shape, {{}, {-1, 0, 0}});
        EXPECT_THAT(middle(mirrored).normal, At(Vec3{-out.x, out.y, out.z})) << face.id;
        EXPECT_THAT(middle(*moved(mirrored, {{}, {-1, 0, 0}})).normal, At(out)) << face.id;
    }
}

// ---- Errors ----
TEST(Zelt, NothingEscapes) {
    const Body box = plate();
    EXPECT_EQ(combine(cut, box, {*block(2, {{-1, -1, -1}}, {200, 200, 200})}).error.code, nothing_there);
    EXPECT_EQ(blend(3, box, {"1:top/9:side"}, 5).error.code, nothing_there);
    EXPECT_EQ(moved(box.shape, {{}, {1, 0, 0}, {0, 2, 0}, {0, 0, 1}}).error.code, unsuitable);
    EXPECT_EQ(ERROR_decode(nothing_there), "The geometry asked for does not exist.");

    int refused = 0;
    for (const double x : {0.0, -1.0, 1e-9, 1e300, std::nan(""), HUGE_VAL})
        for (const Shape& shape : {Shape(), box.shape, box.faces[0].shape, box.edges[0].shape, *point({x}),
                                   *datum_axis({x}, {0, 1, 0}), *group({})}) {
            const Ruler help{{x, x, x}, {x, x, x}};
            const Frame odd{{x, 0, 0}, {x, x, x}, {}, {0, x, 1}};
            const Body only_shape{shape, {}, {}};
            for (const Failure& error : {block(1, odd, {1, x, 1}).error,
                                         cylinder(1, {}, x, 1).error,
                                         hole(2, box, odd, 1, x).error,
                                         cone(1, {}, x, 1, x).error,
                                         torus(1, odd, 2, x).error,
                                         sphere(1, {}, x).error,
                                         blend(2, box, {"1:side 1/1:top"}, x).error,
                                         combine(cut, box, {only_shape}).error,
                                         extrude(1, {{"", shape}}, odd, 1).error,
                                         revolve(1, {{"", shape}}, {}, {x, 0, 0}).error,
                                         sheet(1, {{"", shape}}).error,
                                         form(shape).error,
                                         evaluate(shape, x, x).error,
                                         project(shape, {x, x, x}).error,
                                         mass(shape).error,
                                         mass(shape, its_edges).error,
                                         distance(shape, box.shape, nearest, &help).error,
                                         distance(box.shape, shape, farthest).error,
                                         crossings(shape, box.shape).error,
                                         section(shape, box.shape).error,
                                         QDS::Zelt::box(shape).error,
                                         extremes(shape, {{x, 0, 0}}).error,
                                         polar_extremes(shape, odd).error,
                                         moved(shape, odd).error,
                                         trimmed(shape, 0, x).error,
                                         trimmed(shape, 0, x, x, 1).error,
                                         group({shape, box.shape}).error}) {
                EXPECT_EQ(error.code == good, error.text.empty());
                refused += error.code != good;
            }
        }
    EXPECT_GT(refused, 500);
}

}  // namespace
