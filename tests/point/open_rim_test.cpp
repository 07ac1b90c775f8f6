// Bores open the rim of another one. What stands there goes by shares of the arc that begins at the same cut, also
// where that isn't the only one.
#include <cmath>
#include <numbers>

#include "spacework/point_methods.h"
#include "tests/support/model.h"
#include "zelt/snaps.h"

using namespace QDS;

namespace {

// Drills small holes across the top rim of a bore and checks that points made on the rim keep
// their share of the arc from one cut while the bore is resized and cuts come, move or go. The two
// model tests take the rim's tag before there is a cut and use that same tag throughout. New or
// suppressed cuts are followed by UPDATE_do_update before places are asked. Two further tests work
// on bare Zelt arcs.
constexpr double degree = std::numbers::pi / 180, full_turn = 360 * degree;

class OpenRim : public Model {
protected:
    MODL_feature* block =
        make("Extrude", {make("Sketch", {make("Datum Plane", {})}, {{"width", 80}, {"depth", 40}})}, {{"height", 12}});
    MODL_feature* bore = make("Hole", {block}, {{"depth", 40}, {"diameter", 20}, {"x", 40}, {"y", 20}});

    // The centre lies on the bore's rim, 10 from its axis, so the hole opens the circle to both
    // sides of the angle. At 270 degrees it stands at (40, 10).
    MODL_feature* cut(double at, const char* name) {
        return make("Hole", {block},
                    {{"depth", 40}, {"diameter", 8}, {"x", 40 + 10 * std::cos(at)}, {"y", 20 + 10 * std::sin(at)}},
                    name);
    }
    template <class Method> tag_t put(const Method& method) const {
        tag_t point = NULL_TAG;
        EXPECT_EQ(SO_create(part, method, SO_after_modeling, &point), 0);
        return point;
    }
    tag_t fixed(double number) const {
        tag_t scalar = NULL_TAG;
        EXPECT_EQ(SO_create_fixed(part, number, &scalar), 0);
        return scalar;
    }
};

struct Spot {  // so much of the arc from a cut, one way round or the other
    tag_t point;
    double share, cut = 0, sense = 0;

    double distance(double radius) const {
        // Law of cosines, with 10 between the axes and 4 for the cut's radius. At radius 10 half
        // the gap is acos(184 / 200), about 23.07 degrees, which leaves an arc of 313.85; share
        // 0.3 then lies 23.07 + 94.16 = 117.2 degrees from the cut's middle. A second cut is not
        // taken off this arc.
        const double half_gap = std::acos((100 + radius * radius - 16) / (20 * radius)),
                     angle = cut + sense * (half_gap + share * (full_turn - 2 * half_gap));
        return VEC3_mag(ES_ask_coordinates_of_point(point) -
                        Math::Point3(40 + radius * std::cos(angle), 20 + radius * std::sin(angle), 12));
    }
    // Leaves the match in cut and sense for later calls of distance. It compares at radius 10, so
    // the bore must have diameter 20 when this is called.
    void find(std::initializer_list<double> cuts) {
        for (const double at : cuts)
            for (const double way : {-1, 1}) {
                cut = at, sense = way;
                if (distance(10) < 1e-4) return;
            }
        ADD_FAILURE() << "It begins at no cut.";
    }
};

TEST_F(OpenRim, HasPointsThatStayWithTheirCut) {
    ASSERT_EQ(UPDATE_do_update(), 0);
    const tag_t rim = find("Extrude top / Hole wall")->tag();
    for (const auto [first, second] : {std::pair(270 * degree, 0.), {90 * degree, 270 * degree}}) {
        std::vector<Spot> spots;
        const auto put_two = [&](std::initializer_list<double> cuts) {
            const tag_t start = put(POINT_on_curve_parms(rim, fixed(0.3)));
            spots.push_back({start, 0.3});
            spots.push_back({put(POINT_along_curve_parms(rim, start, fixed(0.1), true, false)), 0.4});
            for (Spot& spot : std::span(spots).last(2)) spot.find(cuts);
        };
        MODL_feature* cuts[] = {cut(first, "First"), nullptr};
        ASSERT_EQ(UPDATE_do_update(), 0);
        put_two({first});
        cuts[1] = cut(second, "Second");
        ASSERT_EQ(UPDATE_do_update(), 0);
        put_two({first, second});
        for (const char* diameter : {"20", "19", "20"}) {
            EXPECT_EQ(set(bore, 1, diameter), 0);
            for (const Spot& spot : spots) EXPECT_LT(spot.distance(std::stod(diameter) / 2), 1e-4) << diameter;
        }
        // The circle is whole now, but distance still reckons with the old gap: a point has to
        // keep its angle, not go to 0.3 of a full turn.
        for (MODL_feature* away : cuts) away->SetSuppressed(true);
        ASSERT_EQ(UPDATE_do_update(), 0);
        for (const Spot& spot : spots) EXPECT_LT(spot.distance(10), 1e-4) << "whole again";
    }
}

// Also where another one is left, from which they could count.
TEST_F(OpenRim, HasPointsThatStayOnceTheirCutHasGone) {
    ASSERT_EQ(UPDATE_do_update(), 0);
    const tag_t rim = find("Extrude top / Hole wall")->tag();
    MODL_feature* own = cut(270 * degree, "Own");
    ASSERT_EQ(UPDATE_do_update(), 0);
    std::vector<tag_t> points;
    for (const bool backwards : {false, true})
        points.push_back(put(POINT_on_curve_parms(rim, fixed(0.3), POINT_by_parameter, backwards)));
    points.push_back(put(POINT_along_curve_parms(rim, points[0], fixed(0.1), true, false)));
    MODL_feature* other = cut(0, "Other");
    ASSERT_EQ(UPDATE_do_update(), 0);

    const auto ask_places = [&] {
        std::vector<Math::Point3> places;
        std::ranges::transform(points, back_inserter(places), ES_ask_coordinates_of_point);
        return places;
    };
    const auto expect = [&](const std::vector<Math::Point3>& places, const char* when) {
        for (std::size_t i = 0; i < places.size(); ++i)
            EXPECT_LT(VEC3_mag(ask_places()[i] - places[i]), 1e-6) << when << ", point " << i;
    };
    const auto at_first = ask_places();
    // Starts from at_first, not from the present places, so the angle counts from the first state.
    const auto turned = [&](double angle) {  // about the bore's axis
        std::vector<Math::Point3> places = at_first;
        for (Math::Point3& place : places) {
            const double x = place.x - 40, y = place.y - 20;
            place.x = 40 + x * std::cos(angle) - y * std::sin(angle);
            place.y = 20 + x * std::sin(angle) + y * std::cos(angle);
        }
        return places;
    };
    own->SetSuppressed(true);
    ASSERT_EQ(UPDATE_do_update(), 0);
    expect(at_first, "suppressed");
    // Parameter 3 is y. The hole goes from (50, 20) to (50, 28), 12.8 from the bore's axis, which
    // is less than 10 + 4, so it still opens the rim.
    EXPECT_EQ(set(other, 3, "28"), 0);  // it cuts elsewhere
    expect(at_first, "the other one has moved");
    own->SetSuppressed(false);
    ASSERT_EQ(UPDATE_do_update(), 0);
    expect(at_first, "back");

    // Between these two edits the hole stands at (30, 10), 14.14 from the axis and just too far to
    // touch the rim. The second brings it to (30, 20), at 180 degrees: a quarter turn back from
    // 270.
    EXPECT_EQ(set(own, 2, "30"), 0);
    EXPECT_EQ(set(own, 3, "20"), 0);
    expect(turned(-90 * degree), "moved");
    OM_delete_object(own);
    ASSERT_EQ(UPDATE_do_update(), 0);
    expect(turned(-90 * degree), "deleted");
}

TEST_F(OpenRim, IsPickedOnEachOfItsPieces) {
    const Zelt::Shape pieces = *Zelt::group({*Zelt::arc({}, 10, 0.3, 1.3), *Zelt::arc({}, 10, 1.8, 6)});
    // The group's parameter is the circle's angle, whichever piece is hit; 1.8 is the very start
    // of the second.
    for (const double angle : {0.5, 1.8, 4., 5.9})
        EXPECT_NEAR(Zelt::project(pieces, {10 * std::cos(angle), 10 * std::sin(angle)})->u, angle, 1e-9);
}

// Their ends are computed, and not quite the same.
TEST_F(OpenRim, IsWholeAgainWhereItsPiecesMeet) {
    const Zelt::Shape whole = *Zelt::group({*Zelt::arc({}, 10, 1, 3), *Zelt::arc({}, 10, 3 + 1e-10, 1 + full_turn)});
    // The range has to count from angle 0, as on a full circle, though the pieces start at 1 and
    // leave a gap of 1e-10.
    const Zelt::Form as_before = *Zelt::form(*Zelt::arc_between_cuts(whole, {}, 5));
    EXPECT_NEAR(as_before.u0, 0, 1e-9);
    EXPECT_NEAR(as_before.u1, 5, 1e-9);
}

}  // namespace
