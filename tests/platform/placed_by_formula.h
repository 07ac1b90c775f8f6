// A hole whose place has a formula, on a body that turns, moves and grows.
#pragma once
#include "featureops/datum.h"
#include "tests/platform/carried.h"

namespace QDS {

// Who writes a formula for the place where the hole is thinks of the part's axes. Where it counts on what moves the
// body, too, it says where the hole stands.
class PlacedByFormula : public Carried {
protected:
    using Formulas = std::vector<std::pair<EXP_generic*, std::string>>;
    void write(const Formulas& formulas) {
        for (const auto& [expression, formula] : formulas) EXPECT_TRUE(EXP_edit(expression, formula)) << formula;
        EXPECT_EQ(UPDATE_do_update(), 0);
    }
    EXP_generic* name(MODL_feature* feature, const char* role, const std::string& name) {
        EXP_generic* expression = feature->GetExpression(role);
        EXPECT_TRUE(EXP_rename(expression, name));
        return expression;
    }
    // The body "Upper", on a datum plane over a face; answers its sketch.
    MODL_feature* put_upper_on(const std::string& face, double width, double x, double y) {
        std::string reason;
        MODL_feature* plane = DATUM_offset_plane::Create(find(face), "1", &reason);
        EXPECT_TRUE(plane) << reason;
        MODL_feature* base =
            make("Sketch", {plane}, {{"depth", 40}, {"width", width}, {"x", x}, {"y", y}}, "Upper base");
        make("Extrude", {base}, {{"height", 20}}, "Upper");
        EXPECT_EQ(UPDATE_do_update(), 0);
        return base;
    }
    MODL_feature* put_panel() {  // to be held by dimensions; answers its sketch
        MODL_feature* base = make("Sketch", {}, {{"depth", 30}, {"width", 20}}, "Panel base");
        make("Extrude", {base}, {{"height", 3}}, "Panel");
        EXPECT_EQ(UPDATE_do_update(), 0);
        return base;
    }
    // The body "Slat", which turns by "tilt" about its lower edge. That is as far along from the corner of the first
    // body as the formula says, and 55 across. Answers "tilt".
    EXP_generic* hang_slat_on_post(const std::string& along) {
        MODL_feature* base = make("Sketch", {}, {{"depth", 10}, {"width", 100}, {"x", 105}, {"y", 58}}, "Slat base");
        make("Extrude", {base}, {{"height", 5}}, "Slat");
        EXPECT_EQ(UPDATE_do_update(), 0);
        EXP_generic* tilt = EXP_create(part, "tilt", "0");
        RM_entity *post = find("Base side 1"), *edge = find("Slat base side 1");
        const RPO_dimension* turn = hold(base, RPO_angular, {post}, {edge}, 0);
        const RPO_dimension* x = hold(base, RPO_horizontal, {post, RPO_end}, {edge, RPO_end}, 100);
        hold(base, RPO_vertical, {post, RPO_end}, {edge, RPO_end}, 55);
        write({{turn->GetExpression(), "tilt"}, {x->GetExpression(), along}});
        return tilt;
    }
    // The body "Forearm", which turns by "bend" at the end of the first body, while that turns by "slope". Answers
    // both.
    std::pair<EXP_generic*, EXP_generic*> hang_forearm() {
        EXP_generic *slope = EXP_create(part, "slope", "0"), *bend = EXP_create(part, "bend", "0");
        write({{sketch->GetExpression("angle"), "slope"}});
        MODL_feature* forearm = make("Sketch", {}, {{"depth", 10}, {"width", 50}}, "Forearm base");
        make("Extrude", {forearm}, {{"height", 3}}, "Forearm");
        EXPECT_EQ(UPDATE_do_update(), 0);
        RM_entity *arm = find("Base side 1"), *edge = find("Forearm base side 1");
        const RPO_dimension* turn = hold(forearm, RPO_angular, {arm}, {edge}, 0);
        hold(forearm, RPO_point_onto_point, {arm, RPO_end, true}, {edge, RPO_end}, 0);
        write({{turn->GetExpression(), "bend"}});
        return {slope, bend};
    }
    double stands(const std::string& hole = "") const {  // along the part's x
        return MODL_ask_own_start(hole.empty() ? last() : named(hole))->origin.x;
    }

    EXP_generic *const offset = name(sketch, "x", "offset"), *const width = name(sketch, "width", "width");
};

}  // namespace QDS
