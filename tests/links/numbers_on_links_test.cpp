// "x" and "y" of a hole in a linked body count as they would on the original, wherever and however that stands.
#include "featureops/datum.h"
#include "featureops/hole.h"
#include "numerix/to_zelt.h"
#include "tests/support/two_parts.h"

using namespace QDS;

namespace {

struct NumbersOnLinks : TwoParts, testing::WithParamInterface<std::pair<PART_units_t, bool>> {
    NumbersOnLinks() : TwoParts(GetParam().first) {}
};
INSTANTIATE_TEST_SUITE_P(, NumbersOnLinks,
                         testing::Values(std::pair(PART_metric, false), std::pair(PART_metric, true),
                                         std::pair(PART_english, false), std::pair(PART_english, true)));

TEST_P(NumbersOnLinks, AreThoseOnTheOriginal) {
    const auto [units, is_mirrored] = GetParam();
    MODL_feature* plate =
        make("Block", {}, {{"angle", 20}, {"depth", 20}, {"height", 10}, {"width", 40}, {"x", 60}}, "Plate");
    std::string reason;
    const auto* plane = DATUM_offset_plane::Create(find("Block side 4"), "-90", &reason);
    ASSERT_TRUE(plane) << reason;
    ASSERT_EQ(UPDATE_do_update(), 0);
    const Zelt::Vec3 place = (*MODL_ask_own_start(plate))({10, 5, 10});
    ASSERT_TRUE(MODL_create_hole({find("Plate top"), Math::to_point(place), "0.01", "1"}));
    ASSERT_EQ(UPDATE_do_update(), 0);
    const std::string bore = FREC_ask_features_of_part(source).back()->GetUserObjectName() + " wall";
    const tag_t top = find("Plate top")->tag(), wall = find(bore)->tag(),
                mirror = is_mirrored ? picked(plane->GetUserObjectName() + " plane") : NULL_TAG;
    const EXTRACT_link* copy = link({.sources = {picked("Plate body")}, .mirror_plane = mirror});
    const auto ask_bore = [&] { return Zelt::form(TAG_ask<RM_entity>(copy->GetOutput(wall))->GetShape())->at; };
    const Math::Point3 there = Math::to_point(ask_bore().origin);
    const auto made = MODL_create_hole({TAG_ask<RM_entity>(copy->GetOutput(top)), there, "0.1", "0.01"});
    ASSERT_TRUE(made);
    ASSERT_EQ(UPDATE_do_update(), 0);
    auto* hole = *made;
    const double unit = units == PART_metric ? 1 : 25.4;
    for (const char* angle : {"20", "75", "-130"}) {
        ASSERT_EQ(set(plate, 0, angle), 0);
        EXPECT_NEAR(*hole->GetParameter("x"), 10 / unit, 1e-6) << angle;
        EXPECT_NEAR(*hole->GetParameter("y"), 5 / unit, 1e-6) << angle;
        const Zelt::Frame axis = ask_bore();
        EXPECT_NEAR(length(cross(MODL_ask_own_start(hole)->origin - axis.origin, axis.z)), 0, 1e-6) << angle;
    }
}

}  // namespace
