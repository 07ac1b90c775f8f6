// Where a line meets a circle twice, a point keeps to its own place, however far both go.
#include <cmath>

#include "featureops/modl.h"
#include "modelstore/update.h"
#include "numerix/to_zelt.h"
#include "spacework/point_methods.h"
#include "tests/support/save_and_open.h"

using namespace QDS;
using Math::Point3;
using testing::Values;
using Zelt::Vec3;

namespace {

// One way to alter the curves after the points are made. Members left out keep the starting state:
// a circle of radius 20 about the origin and a point at (20, 0, 0). An empty place means that the
// point has nowhere to go.
struct Change {
    const char* name;
    Zelt::Ruler line;  // from its start to its end
    Zelt::Frame circle{};
    double radius = 20;
    std::optional<Vec3> place{{20}};
};
void PrintTo(const Change& change, std::ostream* out) { *out << change.name; }

const Zelt::Ruler along_x{{-50}, {50}};
// Two unit vectors at right angles in the xy plane, the first at 2 radians from x. Together they
// serve as the axes of a turned circle.
const Vec3 ahead{std::cos(2.0), std::sin(2.0)}, aside{-ahead.y, ahead.x};

class Crossing : public testing::TestWithParam<Change> {
protected:
    template <class Value> tag_t fixed(const Value& value) const {
        tag_t object;
        EXPECT_EQ(SO_create_fixed(part, value, &object), 0);
        SO_set_internal(object, false);
        return object;
    }
    template <class Method> tag_t smart(const Method& method) const {
        tag_t point;
        EXPECT_EQ(SO_create(part, method, SO_after_modeling, &point), 0);
        SO_set_internal(point, false);
        return point;
    }
    // A point that has lost its place reports an error and stays where it last was. That is (20,
    // 0, 0) here, so a check without a place fits only points that have not moved before.
    static void check(tag_t point, const std::optional<Vec3>& place) {
        EXPECT_EQ(SO_ask_error(point), place ? 0 : SO_off_the_geometry);
        const Point3 expected = Math::to_point(place.value_or(Vec3{20}));
        EXPECT_LT(VEC3_mag(ES_ask_coordinates_of_point(point) - expected), 1e-6);
    }

    // The part must come before the objects below, as their initializers create them in it. The
    // line meets the circle at x = 20 and x = -20, and the help point at x = 30 picks the nearer
    // one, 20.
    tag_t part = PART_create("crossing", "", PART_metric);
    const tag_t line = fixed(*Zelt::line(along_x.a, along_x.b)), circle = fixed(*Zelt::arc({}, 20)),
                help = fixed(Point3{30, 0, 0});
};

TEST_P(Crossing, IsKept) {
    // The same crossing is built with the curves in both orders, the help argument changing places
    // with them, so the result may not depend on which curve comes first.
    const tag_t points[] = {smart(POINT_two_curves_parms(line, circle, NULL_TAG, help)),
                            smart(POINT_two_curves_parms(circle, line, help, NULL_TAG))};
    const auto& [name, now, at, radius, place] = GetParam();
    // New geometry goes under the same tag, so the points still refer to it, but they follow only
    // at the update.
    SO_put(*TAG_ask<RM_entity>(line), *Zelt::line(now.a, now.b));
    SO_put(*TAG_ask<RM_entity>(circle), *Zelt::arc(at, radius));
    ASSERT_EQ(UPDATE_do_update(), 0);
    for (const tag_t point : points) check(point, place);
}

// In TheCircleGoesFar the crossings are 280 and 320, and the point must be at 320 although the
// help point is nearer to 280. When both curves turn round, the place turns with them: of 480 and
// 520 it is 480. When only one is turned or redrawn, the point does not change sides. With its own
// place gone, it may not jump to -20.
INSTANTIATE_TEST_SUITE_P(When, Crossing,
                         Values(Change{"TheCircleGoesFar", {{-50}, {500}}, {{300}}, 20, {{320}}},
                                Change{"TheCircleShrinks", along_x, {}, 5, {{5}}},
                                Change{"BothTurnRound", {{550}, {450}}, {{500}, {-1}, {0, -1}}, 20, {{480}}},
                                Change{"TheLineTurns", {-50 * ahead, 50 * ahead}, {}, 20, {20 * ahead}},
                                Change{"TheCircleTurns", along_x, {{}, ahead, aside}},
                                Change{"TheLineIsDrawnFromItsEnd", {along_x.b, along_x.a}},
                                Change{"TheOtherPlaceIsGone", {{}, {50}}},
                                Change{"ItsOwnPlaceIsGone", {{-50}, {}}, {}, 20, {}}),
                         [](const auto& change) { return change.param.name; });

// As the kernel gives them, the angles of each piece may begin elsewhere.
TEST_F(Crossing, IsKeptOnACircleInPieces) {
    const tag_t point = smart(POINT_two_curves_parms(circle, line, help, NULL_TAG)),
                seen = smart(POINT_two_curves_parms(line, circle, NULL_TAG, help, false, {0, 0, 1})),
                centre = smart(POINT_center_of_conic_parms{circle});
    // Both arcs have their centre at x = 5. The second counts its angles from an axis at 2
    // radians, so -3 to -1 there is -1 to 1 seen from x. It holds the crossing at 25, while the
    // first holds the one at -15.
    const auto behind = Zelt::arc({{5}}, 20, 2, 4), before = Zelt::arc({{5}, ahead, aside}, 20, -3, -1);
    SO_put(*TAG_ask<RM_entity>(circle), *Zelt::group({*behind, *before}));
    ASSERT_EQ(UPDATE_do_update(), 0);
    check(point, Vec3{25});
    check(seen, Vec3{25});
    check(centre, Vec3{5});
}

// A curve meets a face twice. Then it goes along so far that its own place lies beyond the face's border.
TEST_F(Crossing, IsNotLeftForTheOtherOneOnAFace) {
    // The circle meets its face at x = 20 and -20. Shifted by 40, these become 60 and 20, and the
    // face ends at 50. The slanted line leaves the rod at z = 10 and -10. Raised by 25, these
    // become 35 and 15, and the rod ends at 30.
    const Zelt::Body block = *Zelt::block(1, {{-50, 0, -10}}, {100, 20, 20}),
                     rod = *Zelt::cylinder(2, {{0, 0, -30}}, 20, 60);
    const struct {
        Zelt::Shape face, curve;
        Point3 place;
        Vec3 shift;
    } cases[] = {{shape_of(block, "1:side 1"), *Zelt::arc({}, 20), {20, 0, 0}, {40}},
                 {shape_of(rod, "2:side"), *Zelt::line({-40, 0, -20}, {40, 0, 20}), {20, 0, 10}, {0, 0, 25}}};
    for (const auto& [face, path, place, shift] : cases) {
        auto* sheet = MODL_create_body(part, "Sheet", face);
        ASSERT_EQ(UPDATE_do_update(), 0);
        const tag_t surface = RM_ask_entities_of_body(sheet->GetBody()->tag()).front()->tag(), curve = fixed(path),
                    point = smart(POINT_surface_curve_parms(surface, curve, NULL_TAG, fixed(place)));
        SO_put(*TAG_ask<RM_entity>(curve), *Zelt::moved(path, {shift}));
        ASSERT_EQ(UPDATE_do_update(), 0);
        // For the circle, the other crossing now lies exactly at the point's old place, so the
        // coordinates alone would not show a jump. The error does.
        EXPECT_EQ(SO_ask_error(point), SO_off_the_geometry);
        EXPECT_LT(VEC3_mag(ES_ask_coordinates_of_point(point) - place), 1e-6);
    }
}

// The circle is drawn from its other side and moves, so that one of both places lies beyond the border.
TEST_F(Crossing, OnAFaceIsKnownByTheFacesOwnAxes) {
    const Zelt::Body block = *Zelt::block(1, {{-50, -50, -50}}, {100, 100, 100});
    for (const char* side : {"1:side 1", "1:side 2", "1:side 3", "1:side 4", "1:top", "1:bottom"}) {
        auto* sheet = MODL_create_body(part, "Sheet", shape_of(block, side));
        ASSERT_EQ(UPDATE_do_update(), 0);
        const tag_t face = RM_ask_entities_of_body(sheet->GetBody()->tag()).front()->tag();
        // The cube is centred on the origin with faces 50 away, so 0.02 times a face's middle is
        // its unit normal. The vector along is an axis within the face, chosen so that it is not
        // parallel to that normal.
        const Vec3 middle = mass(shape_of(block, side))->axes.origin, out = 0.02 * middle,
                   along = std::abs(out.x) > 0.5 ? Vec3{0, 1} : Vec3{1}, across = cross(along, out);
        // The circle stands upright on the face and meets it 20 to either side of the middle. The
        // point starts on the side of positive along.
        const tag_t curve = fixed(*Zelt::arc({middle, along, out, across}, 20)),
                    point = smart(
                        POINT_surface_curve_parms(face, curve, NULL_TAG, fixed(Math::to_point(middle + 20 * along))));
        // Measured from the middle, moving by -40 puts the crossings at -60 and -20. The border is
        // at -50, so the point must take -20, which is still the one further along although the
        // circle is drawn from its other side. Moving by 40 gives 20 and 60; its own is 60, so it
        // fails and stays at -20.
        for (const auto& [way, error] : {std::pair(-40, 0), {40, SO_off_the_geometry}}) {
            SO_put(*TAG_ask<RM_entity>(curve), *Zelt::arc({middle + way * along, -1 * along, out, -1 * across}, 20));
            ASSERT_EQ(UPDATE_do_update(), 0);
            EXPECT_EQ(SO_ask_error(point), error) << side;
            EXPECT_LT(VEC3_mag(ES_ask_coordinates_of_point(point) - Math::to_point(middle - 20 * along)), 1e-6) << side;
        }
    }
}

// A line that lies in the plane of a face crosses its border.
TEST_F(Crossing, OfALineInAFacesPlaneStays) {
    // The top lies at z = 0, in the line's plane, so the line does not pierce the face but crosses
    // its border at x = 10 and -10. The help point at 30 picks 10.
    auto* sheet = MODL_create_body(part, "Sheet", shape_of(*Zelt::block(1, {{-10, -10, -10}}, {20, 20, 10}), "1:top"));
    ASSERT_EQ(UPDATE_do_update(), 0);
    const tag_t face = RM_ask_entities_of_body(sheet->GetBody()->tag()).front()->tag(),
                point = smart(POINT_surface_curve_parms(face, line, NULL_TAG, help));
    EXPECT_LT(VEC3_mag(ES_ask_coordinates_of_point(point) - Point3{10, 0, 0}), 1e-6);
    // From 0 to 50 the line crosses only at 10, so the point is there. From -50 to 0 it crosses
    // only at -10, and the point must fail and not change sides.
    for (const auto& [start, end, is_there] : {std::tuple(0, 50, true), {-50, 0, false}}) {
        SO_put(*TAG_ask<RM_entity>(line), *Zelt::line({double(start)}, {double(end)}));
        ASSERT_EQ(UPDATE_do_update(), 0);
        EXPECT_EQ(SO_ask_error(point), is_there ? 0 : SO_off_the_geometry) << start;
        EXPECT_LT(VEC3_mag(ES_ask_coordinates_of_point(point) - Point3{10, 0, 0}), 1e-6) << start;
    }
}

// A circle in the plane of a face goes to its corner, where it crosses the next edge, and back.
TEST_F(Crossing, OfACircleInAFacesPlaneStaysOnItsEdge) {
    // The circle's centre lies on the edge y = 0 of the top, so it crosses that edge 8 to either
    // side, at 92 and 108.
    auto* sheet = MODL_create_body(part, "Sheet", shape_of(*Zelt::block(1, {{0, 0, -10}}, {200, 60, 10}), "1:top"));
    ASSERT_EQ(UPDATE_do_update(), 0);
    const tag_t face = RM_ask_entities_of_body(sheet->GetBody()->tag()).front()->tag(),
                rim = fixed(*Zelt::arc({{100}}, 8));
    const tag_t right = smart(POINT_surface_curve_parms(face, rim, NULL_TAG, fixed(Point3(108, 0, 0)))),
                left = smart(POINT_surface_curve_parms(face, rim, NULL_TAG, fixed(Point3(92, 0, 0))));
    // Remembers where the right point last had a place, since it waits there while the circle is
    // past the corner.
    double last = 108;
    // At 198 the right crossing would be 206, beyond the corner at 200, and the point stays at
    // 158. The circle then also cuts the edge x = 200 at y of about 7.75, which must not be taken
    // instead. At 20 both points are back, at 28 and 12.
    for (const double x : {150, 198, 202, 20, 5}) {
        SO_put(*TAG_ask<RM_entity>(rim), *Zelt::arc({{x}}, 8));
        ASSERT_EQ(UPDATE_do_update(), 0);
        const bool has_right = x + 8 < 200, has_left = x > 8;
        if (has_right) last = x + 8;
        EXPECT_EQ(SO_ask_error(right), has_right ? 0 : SO_off_the_geometry) << x;
        EXPECT_LT(VEC3_mag(ES_ask_coordinates_of_point(right) - Point3{last, 0, 0}), 1e-6) << x;
        EXPECT_EQ(SO_ask_error(left), has_left ? 0 : SO_off_the_geometry) << x;
        // Only at x = 5 is the left place gone, as it would be at -3. The point then stays at 12,
        // where the step before with x = 20 had put it, so this number depends on the order of the
        // list.
        EXPECT_LT(VEC3_mag(ES_ask_coordinates_of_point(left) - Point3{has_left ? x - 8 : 12, 0, 0}), 1e-6) << x;
    }
}

}  // namespace
