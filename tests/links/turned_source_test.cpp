// What stands on a linked body goes with that when its source turns.
#include "featureops/feature_types.h"
#include "featureops/hole.h"
#include "numerix/to_zelt.h"
#include "tests/support/two_parts.h"

using namespace QDS;

namespace {

class TurnedSource : public TwoParts {
protected:
    MODL_feature* turned =
        make("Block", {}, {{"angle", 0}, {"depth", 20}, {"height", 10}, {"width", 40}, {"x", 200}}, "Turned");

    explicit TurnedSource(PART_units_t target_units = PART_metric) : TwoParts(target_units) { UPDATE_do_update(); }
    void turn(double angle) { EXPECT_EQ(set(turned, 0, std::to_string(angle)), 0); }
    void expect_bosses_to_go_along();
};

void TurnedSource::expect_bosses_to_go_along() {
    turn(20);
    const EXTRACT_link* made = link("Turned body");
    const auto middle = [&](const std::string& face) {
        const auto* copy = TAG_ask<RM_entity>(made->GetOutput(find(face)->tag()));
        return mass(copy->GetShape())->axes.origin;
    };
    std::map<std::string, MODL_feature*> bosses;
    for (const std::string face : {"Turned side 1", "Turned side 2", "Turned top"}) {
        auto* copy = TAG_ask<RM_entity>(made->GetOutput(find(face)->tag()));
        ASSERT_EQ(MODL_create_hole({copy, Math::to_point(middle(face)), "0.2", "0.1", true}), "");
        ASSERT_EQ(UPDATE_do_update(), 0);
        bosses[face] = static_cast<MODL_feature*>(FREC_ask_features_of_part(target).back());
    }
    for (const double angle : {20, 65, 170, -80, 20}) {
        turn(angle);
        for (const auto& [face, boss] : bosses)
            EXPECT_NEAR(length(MODL_ask_own_start(boss)->origin - middle(face)), 0, 1e-6) << face << " at " << angle;
    }
}

struct TurnedSourceOfInches : TurnedSource {
    TurnedSourceOfInches() : TurnedSource(PART_english) {}
};

TEST_F(TurnedSource, TakesAlongTheBossesOnItsLink) { expect_bosses_to_go_along(); }
TEST_F(TurnedSourceOfInches, TakesAlongTheBossesOnItsLink) { expect_bosses_to_go_along(); }

}  // namespace
