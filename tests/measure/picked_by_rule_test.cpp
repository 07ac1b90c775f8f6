// Measures that follow the rule under which their objects were picked.
#include <cmath>
#include <numbers>

#include "gaugework/rules.h"
#include "scriptrec/measure.h"
#include "tests/support/bracket.h"

using namespace OrvaneOpen;

namespace {

// Picks curves and faces by a rule, changes the part, and checks that the measure follows the rule
// instead of the objects it began with. keep and keep_area work the rule out once, measure its
// members, attach rule and members to the measure, and leave the feature in the field that result
// reads. So a test calls one of them first, then changes the part, then compares result with a sum
// worked out from the plate: 80 by 40 by 12, corners rounded by 6, a bore of 8 and a pocket of 20.
class PickedByRule : public Bracket {
protected:
    // A failed ASSERT ends only this helper, not the test that called it, which would go on with
    // the tag that measure held before.
    void keep(INTENT_curve_rule_e rule, const char* picked) {
        const INTENT_pick_s pick = INTENT_pick_curves(rule, find(picked), {});
        const std::vector<tag_t> curves = INTENT_ask_members(pick).objects;
        tag_t object = NULL_TAG;
        ASSERT_EQ(MeasureManager.Length.Create(part, NULL_TAG, 0, curves, &object), 0);
        MEASURE_set_pick_rules(SCALAR_ask(object), {{.pick = pick, .members = curves}});
        ASSERT_EQ(MeasureLength.CreateFeature(object, &measure), 0);
    }
    void keep_area(INTENT_face_rule_e rule, const char* picked, const std::vector<tag_t>& border) {
        const INTENT_pick_s pick = INTENT_pick_faces(rule, find(picked), border);
        const std::vector<tag_t> faces = INTENT_ask_members(pick).objects;
        tag_t object = NULL_TAG;
        ASSERT_EQ(MeasureManager.FaceProperties.Create(part, NULL_TAG, 0, {NULL_TAG, NULL_TAG}, 1, faces, &object), 0);
        MEASURE_set_pick_rules(SCALAR_ask(object), {{.pick = pick, .members = faces}});
        ASSERT_EQ(MeasureFaces.CreateFeature(object, &measure), 0);
    }
    void suppress(const char* feature, bool suppressed) const {
        TAG_ask<FEATURE_RECORD>(find(feature))->SetSuppressed(suppressed);
        EXPECT_EQ(UPDATE_do_update(), 0);
    }
    // The pocket becomes a bore that is wider than the plate and divides its top, its bottom and two of its sides.
    void divide_plate(bool divided) const {
        set("pocket_depth", divided ? "height + 1" : "4");
        set("pocket_x", divided ? "50" : "60");
        set("pocket_diameter", divided ? "42" : "20");
    }
    double result() const { return SCALAR_ask(measure)->GetResult().values[0]; }

    tag_t measure = NULL_TAG;
};

// The straight parts are 80 - 2 * 6 = 68 and 40 - 2 * 6 = 28 long, and four quarter arcs of radius
// 6 make 12 * pi. The two mouths in the top are 8 * pi and 20 * pi round.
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
        // The later feature must be away while the rule is worked out, or its edges would be among
        // the first members. For the body edges its return adds two circles of the pocket, mouth
        // and bottom: 2 * 20 * pi.
        suppress(later, true);
        keep(rule, picked);
        EXPECT_NEAR(result(), before, 1e-6) << rule;
        suppress(later, false);
        EXPECT_NEAR(result(), after, 1e-6) << rule;
    }
}

// Without the blends no corner is smooth, and each of the other edges goes on by itself.
TEST_F(PickedByRule, AChainOutlivesThePickedEdge) {
    keep(INTENT_tangent_curves, "Extrude(3) top / Edge Blend(6) (Extrude(3) side 1 / side 2)");
    EXPECT_NEAR(result(), rounded_border, 1e-6);
    for (int again = 0; again < 2; ++again) {
        suppress("Edge Blend(6)", true);
        EXPECT_NEAR(result(), 2 * (80 + 40), 1e-6) << again;
        suppress("Edge Blend(6)", false);
        EXPECT_NEAR(result(), rounded_border, 1e-6) << again;
    }
}

// What couldn't be seen when the others were picked stays out, and they go on when they are hidden, too.
TEST_F(PickedByRule, AChainOfCurvesOutlivesTheirHiding) {
    const auto hide = [this](const char* curve) { TAG_ask<QDS::RM_entity>(find(curve))->SetBlanked(true); };
    // Hidden before the pick, so the chain ends at both its ends: 80 + 40 + 40. The sides hidden
    // afterwards still count.
    hide("Sketch(2) side 3");
    keep(INTENT_connected_curves, "Sketch(2) side 1");
    EXPECT_NEAR(result(), 80 + 2 * 40, 1e-6);
    hide("Sketch(2) side 1");
    hide("Sketch(2) side 2");
    set("width", "90");
    EXPECT_NEAR(result(), 90 + 2 * 45, 1e-6);
}

TEST_F(PickedByRule, ADividedFaceIsNoNeighbourOfItself) {
    // A bore of radius 21 in a plate 20 to either side of its middle cuts a chord of 2 * sqrt(41),
    // about 12.8, out of each long side and leaves two arcs as walls. If one half of the top
    // counted as neighbour of the other, its area would come on top.
    const double opening = 2 * std::sqrt(21 * 21 - 20 * 20), arc = 2 * 21 * std::asin(20. / 21);
    const double whole = 12 * (2 * (80 + 40) + 8 * pi) + 4 * 20 * pi;
    const double divided = 12 * (2 * (80 + 40 - opening + arc) + 8 * pi);
    suppress("Edge Blend(6)", true);
    keep_area(INTENT_adjacent_face, "Extrude(3) top", {});
    EXPECT_NEAR(result(), whole, 1e-6);
    divide_plate(true);
    EXPECT_NEAR(result(), divided, 1e-6);
    divide_plate(false);
    EXPECT_NEAR(result(), whole, 1e-6);
}

TEST_F(PickedByRule, ADividedFaceGoesOnBoundingARegion) {
    suppress("Edge Blend(6)", true);
    std::vector<tag_t> border{bottom};
    for (const char* side : {"1", "2", "3", "4"}) border.push_back(find("Extrude(3) side " + std::string(side)));
    keep_area(INTENT_region_faces, "Extrude(3) top", border);
    EXPECT_NEAR(result(), 80 * 40 - 16 * pi + 12 * 8 * pi + 4 * 20 * pi,
                1e-6);  // the pocket's bottom is as large as its mouth
    divide_plate(true);
    // The mouth is the part of the circle that lies within the plate's 40. The halves of the
    // bottom and of the cut sides must all still stop the region, or their areas would be added.
    const double angle = std::asin(20. / 21), mouth = 2 * (20 * std::sqrt(21 * 21 - 20 * 20) + 21 * 21 * angle);
    EXPECT_NEAR(result(), 80 * 40 - 16 * pi - mouth + 12 * (8 * pi + 4 * 21 * angle), 1e-6);
}

}  // namespace
