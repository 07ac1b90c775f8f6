// Points slide along the front edge of the bracket, which runs from x = 6 to 74, and over its top.
#include "qdutilsint/point/modify_point.h"

#include "tests/point/constructor.h"
#include "tests/support/two_parts.h"
#include "tracer/evc.h"
#include "viewkit/dss_prim.h"
#include "widgetry/dialogs/mt_codes.h"

using QDS::Math::Point3;
using testing::HasSubstr;

namespace {

// Slides a point along the front edge, or over the top face, in a modal dialog operated by a
// scripted user. slide() runs the dialog on parameter and text, which it changes in place; place()
// then turns the parameter into a length along the edge, and markers() shows what is drawn
// meanwhile. Tests compare with start to see that a dialog left without OK changes nothing.
class ModifyPoint : public PointConstructor {
protected:
    using Steps = std::initializer_list<UI_script::Step>;
    static constexpr const char *title = "Modify Point", *over_face = "Modify Point on Surface";

    // Where the point is along the edge, from its start.
    double place() const { return ev_crv_length(front, limit(0), parameter); }
    double limit(int which) const {
        double limits[2];
        EXPECT_EQ(EVC_ask_curve_limits(front, limits), 0);
        return limits[which];
    }
    // The script has to exist before the dialog is called, since the call returns only when the
    // user's steps have closed it.
    int slide(std::initializer_list<UI_script::Act> acts, bool forwards = true) {
        const UI_script user(acts);
        return UI_UTIL_modify_point_dialog(front, &parameter, &text, forwards);
    }
    // Collects only markers with a temporary label, so the rest of the picture does not count.
    static std::vector<Point3> markers() {
        std::vector<Point3> places;
        for (const DSS_primitive_s& drawn : DSS_ask_picture())
            if (drawn.temporary_label && drawn.kind == DSS_primitive_s::marker) places.push_back(drawn.points.front());
        return places;
    }

    // Declared ahead of parameter, which is initialised from it. The fraction shows up as 33.4
    // percent in the dialog.
    const double start = EVC_unnormalize_parameter(front, 0.334);
    double parameter = start;
    QDS::UString text;
};

// A percentage is taken to the nearest whole one, while the text keeps what was typed: 33.6 puts
// the point at 34 percent, 23.12 of 68. A typed length is told as a percentage with six decimals,
// so 34 becomes 50.000000. An excess as tiny as 1e-11 still counts as the end of the edge.
TEST_F(ModifyPoint, TypedPlacesAreFormulas) {
    const double length = 68;
    const struct {
        bool by_distance;
        const char *typed, *text;
        double place;
    } cases[] = {{false, "33.6", "33.6", 0.34 * length},
                 {false, "50/2", "50/2", length / 4},
                 {false, "0", "0", 0},
                 {false, "100", "100", length},
                 {true, "34", "50.000000", 34},
                 {true, "68.00000000001", "100.000000", length}};
    for (const auto& [by_distance, typed, told, its_place] : cases) {
        const std::string field = by_distance ? "set Arclength " : "set % Arclength ";
        const char* mode = by_distance ? "set Measured As Arclength" : "set Measured As % Arclength";
        EXPECT_EQ(slide({{title, {mode, (field + typed).c_str(), "press OK"}}}), MT_OK);
        EXPECT_NEAR(place(), its_place, 1e-6) << typed;
        EXPECT_EQ(text, told);
    }
}

// The point begins at 25.29 percent, which rounds to 25. Typing 25 must nevertheless move it, from
// about 17.2 to exactly 17.
TEST_F(ModifyPoint, ATypedPercentageIsWholeThoughTheRoundedOneWasShownAlready) {
    parameter = EVC_unnormalize_parameter(front, 0.2529);
    EXPECT_EQ(slide({{title, {"set % Arclength 25", "press OK"}}}), MT_OK);
    EXPECT_NEAR(place(), 0.25 * 68, 1e-6);
}

// Each refusal shows a message and then the same dialog again, which is why the two alternate in
// the script. The upper limit is 100 for percentages and the edge's length, 68, for distances.
TEST_F(ModifyPoint, WrongPlacesAreRefused) {
    const auto refused = [](const char* reason) {
        // The check is wrapped in a step, so it runs when the script gets there, with the message
        // on show.
        return UI_script::Step([=] { EXPECT_THAT(UI_show().back(), HasSubstr(reason)); });
    };
    EXPECT_EQ(slide({{title, {"set % Arclength 101", "press OK"}},
                     {"Message", {refused("Input value exceeds maximum."), "press OK"}},
                     {title, {"set % Arclength -1", "press OK"}},
                     {"Message", {refused("Input value exceeds minimum."), "press OK"}},
                     {title, {"set % Arclength x y", "press OK"}},
                     {"Message", {refused("Invalid percentage input."), "press OK"}},
                     {title, {"set Measured As Arclength", "set Arclength 68.1", "press OK"}},
                     {"Message", {refused("Input value exceeds maximum."), "press OK"}},
                     {title, {"press Cancel"}}}),
              MT_CANCEL);
    EXPECT_EQ(parameter, start);
}

TEST_F(ModifyPoint, AMarkerFollowsTheSlider) {
    const auto is_at = [](double x) {
        return UI_script::Step([=] {
            // Stops here if there is no marker, as front() needs one.
            ASSERT_EQ(markers().size(), 1);
            const Point3 at = markers().front();
            // Accepts the distance from either end, 6 or 74, so it does not depend on which way
            // the edge runs.
            EXPECT_NEAR(std::min(std::abs(at.x - 6 - x), std::abs(74 - at.x - x)), 0, 1e-4);
        });
    };
    EXPECT_EQ(slide({{title,
                      {"slide % Arclength 25", is_at(17), "set Measured As Arclength", "slide Arclength 34", is_at(34),
                       "press Reset", is_at(0.334 * 68), "slide Arclength 10", "press Back"}}}),
              MT_BACK);
    EXPECT_EQ(parameter, start);
    // Back leaves the marker in the picture, at the starting place, whereas Cancel below removes
    // it.
    is_at(0.334 * 68).check();
    EXPECT_EQ(slide({{title, {"slide % Arclength 25", "press Cancel"}}}), MT_CANCEL);
    EXPECT_TRUE(markers().empty());
}

TEST_F(ModifyPoint, BothWaysItStaysWhereNobodyMovesIt) {
    for (const bool forwards : {true, false}) {
        EXPECT_EQ(slide({{title, {"press OK"}}}, forwards), MT_OK);
        // Compared exactly: an OK without a move must not send the parameter through its rounded
        // display. Measured backwards, the same point is at 100 - 33.4 = 66.6 percent.
        EXPECT_EQ(parameter, start);
        EXPECT_EQ(text, forwards ? "33.400000" : "66.600000");
    }
    EXPECT_EQ(slide({{title, {"set % Arclength 25", "press OK"}}}, false), MT_OK);
    EXPECT_NEAR(place(), 0.75 * 68, 1e-6);
}

TEST_F(ModifyPoint, ATextThatDoesntFitItsBufferIsRefused) {
    char buffer[40] = "";
    char* percentage = buffer;
    // Five characters and 34 zeros make 39, which with the terminating null just fill the 40 of
    // the buffer; one more digit is refused.
    const std::string formula = "40+0." + std::string(34, '0');
    const auto too_long = [&] { EXPECT_THROW(UI_do("set % Arclength " + formula + "1"), UI_refused); };
    const UI_script user{{title, {too_long, ("set % Arclength " + formula).c_str(), "press OK"}}};
    EXPECT_EQ(UI_UTIL_modify_point_dialog(front, &parameter, &percentage, true), MT_OK);
    EXPECT_EQ(buffer, formula);
}

TEST_F(ModifyPoint, WhatIsNoCurveHasNoDialog) {
    // A face is given where a curve is needed. No script is set up, as the call must return 0
    // without asking the user anything.
    EXPECT_EQ(UI_UTIL_modify_point_dialog(top, &parameter, &text, true), 0);
}

// Both fields take part: U by its slider, V as the formula 1/4. One marker is shown during the
// dialog and none after it. Reset followed by OK, like Cancel, leaves the parameters as they were
// passed in.
TEST_F(ModifyPoint, OverAFaceItHasTwoSliders) {
    double parameters[] = {0.25, 0.5};
    const auto is_marked = [](std::size_t count) {
        return UI_script::Step([=] { EXPECT_EQ(markers().size(), count); });
    };
    {
        const UI_script user{{over_face, {"slide U 0.75", is_marked(1), "set V 1/4", "press OK"}}};
        EXPECT_EQ(UI_UTIL_modify_point_on_surface_dialog(top, true, parameters), MT_OK);
    }
    EXPECT_THAT(parameters, testing::ElementsAre(0.75, 0.25));
    is_marked(0).check();
    const UI_script user{{over_face, {"slide U 1", "press Reset", "press OK"}},
                         {over_face, {"slide U 1", "press Cancel"}}};
    EXPECT_EQ(UI_UTIL_modify_point_on_surface_dialog(top, false, parameters), MT_OK);
    EXPECT_EQ(UI_UTIL_modify_point_on_surface_dialog(top, false, parameters), MT_CANCEL);
    EXPECT_THAT(parameters, testing::ElementsAre(0.75, 0.25));
}

// The V of 7 is refused, and the U of 0.7 typed along with it must be forgotten too. After the
// second OK the parameters are compared exactly with their first values.
TEST_F(ModifyPoint, ARefusedOkKeepsNothingOfWhatWasTyped) {
    double parameters[] = {0.3, 0.5};
    const UI_script user{{over_face, {"set U 0.7", "set V 7", "press OK"}},
                         {"Message", {"press OK"}},
                         {over_face, {"set U 0.300", "set V 0.5", "press OK"}}};
    EXPECT_EQ(UI_UTIL_modify_point_on_surface_dialog(top, false, parameters), MT_OK);
    EXPECT_THAT(parameters, testing::ElementsAre(0.3, 0.5));
}

class ModifyPointInInches : public TwoParts {
protected:
    ModifyPointInInches() : TwoParts(PART_english) { part = target; }
};

// The 0.5 typed is in inches, a quarter of the 2 inch edge, hence 25 percent, while the length
// measured afterwards is 0.5 * 25.4 = 12.7.
TEST_F(ModifyPointInInches, LengthsAreThoseOfTheWorkPart) {
    make("Block", {}, {{"depth", 1}, {"height", 1}, {"width", 2}});
    ASSERT_EQ(UPDATE_do_update(), 0);
    const tag_t edge = OM_ask_object_tag(find("Block side 1 / top"));
    double limits[2];
    ASSERT_EQ(EVC_ask_curve_limits(edge, limits), 0);
    double parameter = limits[0];
    QDS::UString text;
    const UI_script user{{"Modify Point", {"set Measured As Arclength", "set Arclength 0.5", "press OK"}}};
    EXPECT_EQ(UI_UTIL_modify_point_dialog(edge, &parameter, &text, true), MT_OK);
    EXPECT_NEAR(ev_crv_length(edge, limits[0], parameter), 12.7, 1e-6);  // in the displayed part's
    EXPECT_EQ(text, "25.000000");
}

}  // namespace
