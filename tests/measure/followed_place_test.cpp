// Between curves that are near each other in several places, a kept distance stays where it was picked on them.
#include "gaugework/measure.h"
#include "modelstore/update.h"
#include "occtree/occ.h"
#include "scriptrec/measure.h"
#include "spacework/so_values.h"
#include "tests/support/model.h"

using namespace QDS;
using namespace OrvaneOpen;

namespace {

class FollowedPlace : public testing::Test {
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
        const SCALAR_so* scalar = SCALAR_ask(measure);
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

TEST_F(FollowedPlace, OfALocalMinimum) {
    ASSERT_EQ(MeasureManager.LocalDistance.Create(part, NULL_TAG, 0, curves[0], {}, curves[1], {}, &object), 0);
    keep(object, 12);
}

TEST_F(FollowedPlace, OfADistanceThatIsTheSameAllRound) {
    ASSERT_EQ(MeasureManager.ProjectedDistance.Create(part, NULL_TAG, 0, curves[2], curves[1], curves[3], 0, &object),
              0);
    keep(object, 5);
}

using FollowedBore = Model;
// A corner stands between the two points that bores leave where they meet, nearer to the other one.
TEST_F(FollowedBore, KeepsToItsSideOfAnOpeningThatGrows) {
    MODL_feature* sketch = make("Sketch", {make("Datum Plane", {})}, {{"width", 80}, {"depth", 40}});
    MODL_feature* plate = make("Extrude", {sketch}, {{"height", 12}});
    const auto bore = [&](double x) {
        return make("Hole", {plate}, {{"depth", 12}, {"diameter", 20}, {"x", x}, {"y", 20}});
    };
    MODL_feature *first = bore(32), *second = bore(48);
    ASSERT_EQ(UPDATE_do_update(), 0);
    const tag_t assembly = PART_create("assembly", "", PART_metric);
    CONTEXT_set_root_part(assembly);
    const auto seen = [&](const Math::Point3& place, const char* object) {
        tag_t instance = NULL_TAG;
        EXPECT_EQ(OCC_add_instance(assembly, part, {place}, "", &instance), 0);
        return OCC_find_occurrence(OCC_find_child_part_occ_for_instance(OCC_ask_root_of_occ_part(assembly), instance),
                                   find(object)->tag());
    };
    tag_t object = NULL_TAG, measure = NULL_TAG;
    ASSERT_EQ(MeasureManager.LocalDistance.Create(assembly, NULL_TAG, 0, seen({40, 19, 0}, "Extrude side 1 / side 4"),
                                                  {}, seen({0, 0, 0}, "Extrude top"), {}, &object),
              0);
    const Math::Point3 picks[] = {{40, 19, 12}, {40, 26, 12}};
    MEASURE_set_picks(object, picks);
    ASSERT_EQ(MeasureDistance.CreateFeature(object, &measure), 0);
    EXPECT_NEAR(SCALAR_ask(measure)->GetResult().values.at(0), 7, 1e-6);
    for (const MODL_feature* grown : {first, second}) ASSERT_EQ(set(grown, 1, "24"), 0);
    EXPECT_NEAR(SCALAR_ask(measure)->GetResult().values.at(0), 1 + std::sqrt(12 * 12 - 8 * 8), 1e-6);
}

}  // namespace
