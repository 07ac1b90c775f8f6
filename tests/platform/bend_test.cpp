// How faces, curves and sections bend: held against formulas.
#include <gmock/gmock.h>

#include <cmath>
#include <numbers>

#include "shapeops/ao_draw.h"
#include "zelt/slices.h"

using namespace QDS;
using namespace QDS::Zelt;
using testing::Each;
using testing::SizeIs;

namespace {

// Checks the bends of faces, curves and sections against closed formulas. A Solid wraps a made
// body and hands out its faces; plane() or a hand-filled Cut says where to cut, slice() returns
// the tracks of that one cut, and bends() samples them. AO_follow sums up the same tracks as
// length, extremes, peaks and inflections. Results known in closed form are held to the tight
// tolerance, those that are traced or summed numerically to wider ones.
constexpr double exact = 1e-9, pi = std::numbers::pi;

// Must be given a result that holds a body, as it is unpacked at once. Faces are asked by id, the
// number the body was made with and the name of the face, as in "1:side"; ids survive combine()
// and hole(), and an id has to exist. Each face to cut goes together with the shape of its whole
// body.
struct Solid {
    Body body;
    explicit Solid(Result<Body> made) : body(*std::move(made)) {}
    Shape face(const std::string& id) const { return find(body, id)->shape; }
    std::vector<FaceToCut> faces(const std::vector<std::string>& ids) const {
        std::vector<FaceToCut> found;
        for (const std::string& id : ids) found.push_back({face(id), body.shape});
        return found;
    }
    std::vector<FaceToCut> all() const {
        std::vector<FaceToCut> found;
        for (const Element& element : body.faces) found.push_back({element.shape, body.shape});
        return found;
    }
};

// The normal may have any length but zero, as it is brought to 1 here: {0, 1, 1} becomes {0,
// 0.707, 0.707}. The two other axes stay empty.
Cut plane(Vec3 point, Vec3 normal) {
    Cut cut;
    cut.at = {point, {}, {}, 1 / length(normal) * normal};
    return cut;
}
AO_tracks_t slice(const std::vector<FaceToCut>& faces, const Cut& cut) {
    // One cut goes in, so its tracks are the first and only entry.
    const auto tracks = slices(faces, {cut});
    EXPECT_TRUE(tracks) << tracks.error.text;
    return tracks->at(0);
}
// Takes 51 places on each track, both ends included, since errors tend to show at seams and
// borders. No tracks give an empty list, which Each() accepts; where that matters, a test has to
// check for tracks itself.
std::vector<double> bends(const AO_tracks_t& line) {
    std::vector<double> found;
    for (const Track& track : line)
        for (int i = 0; i <= 50; ++i) found.push_back(length(track(i / 50.).bend));
    return found;
}
MATCHER_P2(IsNear, value, tolerance, "") { return std::abs(arg - value) <= tolerance; }

}  // namespace

TEST(Bends, OfFacesAreThoseOfTheirFormulas) {
    constexpr double r = 5, tube = 2, ring = 9;
    const Solid cylinder(Zelt::cylinder(1, {}, r, 20)), torus(Zelt::torus(1, {}, ring, tube));
    const Solid cone(Zelt::cone(1, {}, 10, 4, 6));  // half an angle of 45 degrees
    // Bends are asked by the parameters of a face, so the point is first projected onto it to find
    // them.
    const auto at = [](const Shape& face, Vec3 point) {
        const auto spot = project(face, point);
        const auto found = bend(face, spot->u, spot->v);
        EXPECT_TRUE(found) << found.error.text;
        return *found;
    };
    const FaceBend wall = at(cylinder.face("1:side"), {r, 0, 3});
    // A face that curves away from its outer side bends negatively. Greatest and least go by sign,
    // not by size, so on a cylinder the straight direction, 0, is the greatest and -1 / 5 the
    // least.
    EXPECT_NEAR(wall.greatest, 0, exact);
    EXPECT_NEAR(wall.least, -1 / r, exact);
    // The direction along the axis may point up or down, hence the absolute value.
    EXPECT_NEAR(std::abs(wall.along_greatest.z), 1, exact);

    // Halfway up the radius is (10 + 4) / 2 = 7, and the slope lessens the bend around the axis by
    // cos 45: 0.7071 / 7 = 0.101.
    const FaceBend slope = at(cone.face("1:side"), {7, 0, 3});
    EXPECT_NEAR(slope.least, -std::cos(pi / 4) / 7, exact);
    EXPECT_NEAR(slope.greatest, 0, exact);

    const Shape skin = torus.body.faces[0].shape;
    const FaceBend outside = at(skin, {ring + tube, 0, 0}), inside = at(skin, {ring - tube, 0, 0});
    EXPECT_NEAR(outside.least, -1 / tube, exact);
    EXPECT_NEAR(outside.greatest, -1 / (ring + tube), exact);
    EXPECT_NEAR(inside.least, -1 / tube, exact);
    // On the inner side the skin bends around the axis the other way, so the sign turns: -1 / 11
    // outside, 1 / 7 inside.
    EXPECT_NEAR(inside.greatest, 1 / (ring - tube), exact);
}

TEST(Bends, OfSectionsAreThoseOfTheirFormulas) {
    constexpr double r = 5;
    const Solid cylinder(Zelt::cylinder(1, {}, r, 40));
    const auto wall = cylinder.faces({"1:side"});
    EXPECT_THAT(bends(slice(wall, plane({0, 0, 7}, {0, 0, 1}))), Each(IsNear(1 / r, exact)));

    const AO_course_s slanted = AO_follow(slice(wall, plane({0, 0, 20}, {0, 1, 1})));
    // A plane at 45 degrees cuts an ellipse with half axes a = 5 * sqrt(2) and b = 5. Its bend is
    // a / b^2 = 0.283 at the ends of the long axis, where y is 5 or -5, and b / a^2 = 0.1 at those
    // of the short one.
    EXPECT_NEAR(slanted.greatest.curvature, std::sqrt(2) / r, 1e-6);
    EXPECT_NEAR(slanted.least.curvature, 1 / (2 * r), 1e-6);
    EXPECT_NEAR(std::abs(slanted.greatest.at.y), r, 1e-3);
    EXPECT_TRUE(slanted.inflections.empty());

    const Solid ball(Zelt::sphere(1, {}, r));  // the plane crosses its seam between two points of the mesh
    const Vec3 normal = 1 / std::sqrt(0.3 * 0.3 + 0.5 * 0.5 + 1) * Vec3{0.3, 0.5, 1};
    const AO_tracks_t around = slice(ball.all(), plane(1.3 * normal, normal));
    // The plane lies 1.3 off the centre, so the circle has the radius sqrt(25 - 1.69) = 4.828.
    EXPECT_NEAR(AO_follow(around).length, 2 * pi * std::sqrt(r * r - 1.3 * 1.3), 1e-6);

    constexpr double tube = 2, ring = 9;  // a plane that touches a torus twice cuts two circles as large as the ring
    const Solid torus(Zelt::torus(1, {}, ring, tube));
    // At this angle, asin(2 / 9) or about 12.8 degrees, a plane through the centre touches the
    // tube on both sides.
    const double lean = std::asin(tube / ring);
    const AO_tracks_t circles = slice(torus.all(), plane({}, {std::sin(lean), 0, std::cos(lean)}));
    // Needed because the check below would also pass with no tracks at all.
    EXPECT_FALSE(circles.empty());
    EXPECT_THAT(bends(circles), Each(IsNear(1 / ring, 1e-6)));

    Cut pipe = plane({0, 0, 20}, {1, 0, 0});  // as wide as the cylinder, and across it: two ellipses
    pipe.kind = Cut::tube;
    // The pipe has a radius of 4 against the 5 of the cylinder, so it pierces the wall in two
    // separate ovals. With equal radii they would cross each other.
    pipe.value = r * 0.8;
    const AO_tracks_t ovals = slice(wall, pipe);
    EXPECT_THAT(ovals, SizeIs(3)) << "the seam divides one";
    for (const Track& track : ovals)
        for (const double share : {0., 0.3, 0.77, 1.}) {
            const Vec3 at = track(share).point;
            EXPECT_NEAR(std::hypot(at.x, at.y), r, exact);
            EXPECT_NEAR(std::hypot(at.y, at.z - 20), pipe.value, exact);
            // Against the bend of the line's own neighbours.
            constexpr double step = 1e-3;
            // Keeps both neighbours, a step to either side, within the track: a share of 0 is
            // measured at 0.1.
            const double middle = std::clamp(share, 0.1, 0.9);
            const Vec3 a = track(middle - step).point, b = track(middle).point, c = track(middle + step).point;
            const double area = length(cross(b - a, c - a)) / 2;
            // The bend of the circle through three points is four times the area of their triangle
            // over the product of its sides. It only comes near the true bend, hence the wider
            // tolerance.
            EXPECT_NEAR(4 * area / (length(b - a) * length(c - b) * length(c - a)), length(track(middle).bend), 1e-4);
        }
}

TEST(Bends, SectionsKeepToTheirSideOfWhatClosesOrMeetsInAPoint) {
    const auto farthest_off = [](const AO_tracks_t& line, Vec3 normal) {
        double off = 0;
        for (const Track& track : line)
            for (int i = 0; i <= 100; ++i) off = std::max(off, std::abs(dot(track(i / 100.).point, normal)));
        return off;
    };
    // The plane runs along the seams of a bottle's shoulder and of its wall, which was made downwards.
    const Solid bottle(
        combine(unite, *cone(1, {}, 20, 8, 25), {*Zelt::cylinder(2, {{}, {1, 0, 0}, {0, -1, 0}, {0, 0, -1}}, 20, 60)}));
    const AO_tracks_t sides = slice(bottle.faces({"1:side", "2:side"}), plane({}, {0, 1, 0}));
    // Two lines on the shoulder and two on the wall. A track that slipped across a seam would
    // change the count or leave the plane.
    EXPECT_THAT(sides, SizeIs(4));
    EXPECT_THAT(sides, Each(testing::Field(&Track::is_straight, true))) << "needles stand only where it bends";
    EXPECT_LT(farthest_off(sides, {0, 1, 0}), exact);
    // The shoulder narrows from 20 to 8 over a height of 25, so each of its lines is hypot(12, 25)
    // = 27.73 long.
    EXPECT_NEAR(AO_follow(sides).length, 2 * (60 + std::hypot(12, 25)), exact);
    const Solid pointed(cone(1, {}, 20, 0, 40));
    // Both lines run into the tip, where the face shrinks to a point, and must reach it: hypot(20,
    // 40) = 44.72 each.
    EXPECT_NEAR(AO_follow(slice(pointed.faces({"1:side"}), plane({}, {0, 1, 0}))).length, 2 * std::hypot(20, 40), 1e-6);

    constexpr double r = 41;
    const Solid dome(combine(common, *Zelt::cylinder(1, {}, 31, 100), {*sphere(2, {}, r)}));
    // One plane lies along an axis, the other is turned by 0.3 about z; each goes through the top
    // of the dome and then 0.01 beside it. That shift changes the bend of the circle by less than
    // 1e-9, so 1 / r serves for both.
    for (const Vec3 normal : {Vec3{0, 1, 0}, Vec3{-std::sin(0.3), std::cos(0.3), 0}})
        for (const double beside : {0., 0.01}) {
            const AO_tracks_t arcs = slice(dome.faces({"2:side"}), plane(beside * normal, normal));
            EXPECT_LT(farthest_off(arcs, normal), beside + exact);
            EXPECT_THAT(bends(arcs), Each(IsNear(1 / r, beside ? 1e-6 : exact)));
        }
}

TEST(Bends, SectionsGoAroundHoles) {
    const auto drilled =
        Zelt::hole(2, *block(1, {}, {100, 60, 20}), {{20, 30, 20}, {1, 0, 0}, {0, -1, 0}, {0, 0, -1}}, 5, 30);
    const Solid plate{drilled};
    // The outline is 2 * (100 + 60) = 320, and the hole of radius 5 adds 10 pi.
    const double border = 320 + 10 * pi;
    const auto length_at = [&](double z) { return AO_follow(slice(plate.all(), plane({0, 0, z}, {0, 0, 1}))).length; };
    EXPECT_NEAR(length_at(10), border, 1e-6);
    EXPECT_NEAR(length_at(20), border, 1e-6) << "in the top, whose border is shown once";
    EXPECT_NEAR(length_at(0), border, 1e-6);
    EXPECT_EQ(length_at(20.1), 0);
    // This plane holds the axis of the hole and cuts the plate into two rectangles of 25 by 20: 2
    // * 90 = 180.
    EXPECT_NEAR(AO_follow(slice(plate.all(), plane({20, 30, 0}, {1, 0, 0}))).length, 2 * (50 + 20) + 2 * 20, 1e-6);

    Cut part = plane({0, 0, 10}, {0, 0, 1});
    // Keeps the side the direction points to, x above 20. The limit itself adds no line: what
    // remains is the far side of 60, two pieces of 80 and half the rim.
    part.within = {{{20, 0, 0}, {1, 0, 0}}};
    EXPECT_NEAR(AO_follow(slice(plate.all(), part)).length, 60 + 2 * 80 + 5 * pi, 1e-6) << "half of the hole";
}

TEST(Bends, TubesCutFacesWhereverTheirCornersLie) {
    const Solid plate(
        Zelt::hole(2, *block(1, {}, {100, 60, 20}), {{20, 30, 20}, {1, 0, 0}, {0, -1, 0}, {0, 0, -1}}, 5, 30));
    constexpr struct {
        Vec3 centre;
        double radius, length;  // a formula each
        const char* what;
    } circles[] = {{{60, 30, 0}, 20, 40 * pi, "a whole circle"},
                   {{60, 30, 0}, 0.01, 0.02 * pi, "a tiny one"},
                   {{60, 0, 0}, 20, 20 * pi, "half of one whose centre is on the border"},
                   {{0, 0, 0}, 10, 5 * pi, "a quarter about a corner"},
                   {{60, -15, 0}, 30, 20 * pi, "what bulges over a side"},
                   {{60, 30, 0}, 34, 4 * 34 * 1.0808390005411683, "four pieces: 34 asin(30 / 34) each"},
                   {{20, 30, 0}, 5, 10 * pi, "the rim of the hole"},
                   {{26, 30, 0}, 6, 12 * (pi - 0.85955086260905527), "beside the hole: acos(47 / 72) on either side"},
                   {{50, 30, 0}, 58.309518948453004, 0, "through all four corners"}};
    for (const auto& [centre, radius, length, what] : circles) {
        Cut pipe{.kind = Cut::tube, .at = {centre}, .value = radius};
        const AO_tracks_t found = slice(plate.faces({"1:top"}), pipe);
        // The tolerance goes with the length, so the tiny circle is held as strictly as the large
        // ones. For the circle through the corners it is 0: no stray piece is allowed.
        EXPECT_NEAR(AO_follow(found).length, length, 1e-6 * length) << what;
        EXPECT_THAT(bends(found), Each(IsNear(1 / radius, 1e-6 / radius))) << what;
    }

    constexpr double r = 5, bore = 0.5;  // between the long sides of two triangles, and across their planes
    const Solid cylinder(Zelt::cylinder(1, {}, r, 40));
    const AO_tracks_t rims =
        slice(cylinder.faces({"1:side"}),
              {.kind = Cut::tube, .at = {{0, 0, 17}, {0, 0, 1}, {1, 0, 0}, {0, 1, 0}}, .value = bore});
    double around = 0;
    constexpr int steps = 10000;
    // Sums the rim in small steps. Across the pipe it moves at the rate bore; the wall adds the
    // change of its depth sqrt(r^2 - y^2), which is y * speed / sqrt(r^2 - y^2). At 45 degrees
    // that is 0.125 / 4.987 = 0.025, so the step is barely longer than on a flat circle.
    for (int i = 0; i < steps; ++i) {
        const double angle = 2 * pi * (i + 0.5) / steps, y = bore * std::cos(angle), speed = bore * std::sin(angle);
        around += std::hypot(bore, y * speed / std::sqrt(r * r - y * y)) * 2 * pi / steps;
    }
    EXPECT_THAT(rims, SizeIs(2));
    // The pipe enters and leaves the cylinder, which makes two equal rims.
    EXPECT_NEAR(AO_follow(rims).length, 2 * around, 1e-5);
}

TEST(Bends, LinesOfAFacesParameters) {
    const Solid cylinder(Zelt::cylinder(1, {}, 5, 40));
    const auto wall = cylinder.faces({"1:side"});
    Cut cut;
    cut.kind = Cut::fixed_v;
    cut.value = 0.5;
    EXPECT_THAT(bends(slice(wall, cut)), Each(IsNear(0.2, exact)));
    EXPECT_NEAR(AO_follow(slice(wall, cut)).length, 10 * pi, 1e-6);
    // The limits are shares of the other parameter, so 0.25 to 0.75 leaves half of the circle.
    cut.from = 0.25, cut.to = 0.75;
    EXPECT_NEAR(AO_follow(slice(wall, cut)).length, 5 * pi, 1e-6);
    // The limits stay in force: half of the height of 40 is left. The value 1 is the very end of
    // the range, where the wall closes.
    cut.kind = Cut::fixed_u, cut.value = 1;
    EXPECT_NEAR(AO_follow(slice(wall, cut)).length, 20, 1e-6);
}

TEST(Bends, OfCurvesWithPeaksAndInflections) {
    const auto ellipse = track(*Zelt::ellipse({}, 6, 3));
    const AO_course_s around = AO_follow({*ellipse});
    // With half axes 6 and 3 the bend is 6 / 3^2 at the ends of the long axis and 3 / 6^2 at those
    // of the short one.
    EXPECT_NEAR(around.greatest.curvature, 6. / 9, 1e-6);
    EXPECT_NEAR(around.least.curvature, 3. / 36, 1e-6);
    EXPECT_THAT(around.peaks, SizeIs(2)) << "one of them is where the curve begins and ends";

    const auto wave = track(*spline({{0, 0, 0}, {10, 5, 0}, {20, -5, 0}, {30, 0, 0}}));
    const AO_course_s over = AO_follow({*wave});
    ASSERT_THAT(over.inflections, SizeIs(1));
    // The points map onto themselves in a half turn about {15, 0, 0}, so the bend can change sides
    // only there.
    EXPECT_NEAR(over.inflections[0].x, 15, 1e-6);
    // A range that begins where it ends is refused.
    EXPECT_FALSE(track(*line({}, {1, 0, 0}), 0.5, 0.5));
}
