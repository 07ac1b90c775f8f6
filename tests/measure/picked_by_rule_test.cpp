// Measures that follow the rule under which their objects were picked.
#include <numbers>

#include "gaugework/rules.h"
#include "scriptrec/measure.h"
#include "tests/support/bracket.h"

using namespace OrvaneOpen;

namespace {

class PickedByRule : public Bracket {
protected:
    void keep(INTENT_curve_rule_e rule, const char* picked) {
        const INTENT_pick_s pick = INTENT_pick_curves(rule, find(picked), {});
        const std::vector<tag_t> curves = INTENT_ask_members(pick).objects;
        tag_t object = NULL_TAG;
        ASSERT_EQ(MeasureManager.Length.Create(part, NULL_TAG, 0, curves, &object), 0);
        MEASURE_set_rules(SCALAR_ask(object), {{.pick = pick, .members = curves}});
        ASSERT_EQ(MeasureLength.CreateFeature(object, &measure), 0);
    }
    void suppress(const char* feature, bool suppressed) const {
        TAG_ask<FEATURE_RECORD>(find(feature))->SetSuppressed(suppressed);
        EXPECT_EQ(UPDATE_do_update(), 0);
    }
    double length() const { return SCALAR_ask(measure)->GetResult().values[0]; }

    tag_t measure = NULL_TAG;
};

constexpr double pi = std::numbers::pi, rounded_border = 2 * (68 + 28) + 12 * pi, holes = 28 * pi;

TEST_F(PickedByRule, WhatComesLaterIsMeasuredToo) {
    const struct {
        INTENT_curve_rule_e rule;
        const char *picked, *later;
        double before, after;
    } cases[] = {
        {INTENT_single_curve, "Extrude(3) side 1 / top", "Edge Blend(6)", 80, 68},
        {INTENT_tangent_curves, "Extrude(3) side 1 / top", "Edge Blend(6)", 80, rounded_border},
        {INTENT_face_edges, "Extrude(3) top", "Hole(5)", rounded_border + 8 * pi, rounded_border + holes},
        {INTENT_body_edges, "Extrude(3) bottom", "Hole(5)", 2 * (rounded_border + 8 * pi) + 8 * 12,
         2 * (rounded_border + 8 * pi) + 8 * 12 + 40 * pi},
    };
    for (const auto& [rule, picked, later, before, after] : cases) {
        suppress(later, true);
        keep(rule, picked);
        EXPECT_NEAR(length(), before, 1e-6) << rule;
        suppress(later, false);
        EXPECT_NEAR(length(), after, 1e-6) << rule;
    }
}

// Without the blends no corner is smooth, and each of the other edges goes on by itself.
TEST_F(PickedByRule, AChainOutlivesThePickedEdge) {
    keep(INTENT_tangent_curves, "Extrude(3) top / Edge Blend(6) (Extrude(3) side 1 / side 2)");
    EXPECT_NEAR(length(), rounded_border, 1e-6);
    for (int again = 0; again < 2; ++again) {
        suppress("Edge Blend(6)", true);
        EXPECT_NEAR(length(), 2 * (80 + 40), 1e-6) << again;
        suppress("Edge Blend(6)", false);
        EXPECT_NEAR(length(), rounded_border, 1e-6) << again;
    }
}

}  // namespace
