// Between curves that are near each other in several places, a kept distance stays where it was picked on them.
#include "gaugework/measure.h"
#include "modelstore/update.h"
#include "scriptrec/measure.h"
#include "spacework/so_values.h"
#include "tests/support/save_and_open.h"

using namespace QDS;
using namespace OrvaneOpen;

namespace {

class FollowedPlace : public testing::TestWithParam<bool> {
protected:
    FollowedPlace() {
        CONTEXT_set_root_part(part);
        for (const Zelt::Shape& shape : shapes) curves.push_back(SO_make(TAG_ask<PART_part>(part), shape)->tag());
    }
    void keep(tag_t object, double expected) {
        const Math::Point3 picks[] = {{0, -20, 0}, {0, -8, 0}};
        MEASURE_set_picks(object, picks);
        tag_t measure = NULL_TAG;
        ASSERT_EQ(MeasureDistance.CreateFeature(object, &measure), 0);
        if (GetParam()) {
            SCALAR_definition_s older = SCALAR_ask(measure)->GetDefinition();
            older.spots.clear();
            SCALAR_ask(measure)->SetDefinition(older);
            save_and_open(&part);
        }
        const SCALAR_so* scalar = OM_ask_referrers<SCALAR_so>(TAG_ask<PART_part>(part), "part").at(0);
        EXPECT_NEAR(scalar->GetResult().values.at(0), expected, 1e-6);
        for (const Zelt::Frame& to : {Zelt::Frame{{50, 300}}, {{-70, 10}, {-1}, {0, -1}}}) {
            std::size_t i = 0;
            for (RM_entity* curve : RM_ask_entities_of_part(part)) SO_put(*curve, *Zelt::moved(shapes[i++], to));
            ASSERT_EQ(UPDATE_do_update(), 0);
            EXPECT_NEAR(scalar->GetResult().values.at(0), expected, 1e-6);
        }
    }

    tag_t part = PART_create("cam", "", PART_metric), object = NULL_TAG;
    // The second lies in the first, 8 below its top and 12 above its bottom. The third is all round the second.
    const std::vector<Zelt::Shape> shapes{*Zelt::ellipse({}, 30, 20), *Zelt::arc({{0, 2}}, 10),
                                          *Zelt::arc({{0, 2}}, 15), *Zelt::line({}, {0, 5})};
    std::vector<tag_t> curves{};
};

TEST_P(FollowedPlace, OfALocalMinimum) {
    ASSERT_EQ(MeasureManager.LocalDistance.Create(part, NULL_TAG, 0, curves[0], {}, curves[1], {}, &object), 0);
    keep(object, 12);
}

TEST_P(FollowedPlace, OfADistanceThatIsTheSameAllRound) {
    ASSERT_EQ(MeasureManager.ProjectedDistance.Create(part, NULL_TAG, 0, curves[2], curves[1], curves[3], 0, &object),
              0);
    keep(object, 5);
}

INSTANTIATE_TEST_SUITE_P(In, FollowedPlace, testing::Bool(),
                         [](const auto& is_older) { return is_older.param ? "AnOlderPart" : "APart"; });

}  // namespace
