// Bodies of other materials than steel.
#include "tests/measure/session.h"

using testing::HasSubstr;
using testing::Not;

namespace {

class BodyDensity : public MeasuringSession {
protected:
    // The script lives until the menu command returns, so a call can be made while a test's own
    // script is set up. The density is passed as a complete script step.
    static void set(const char* density, const char* pick = "pick Extrude(3) body") {
        const UI_script user{{"Body Density", {pick, density, "press OK"}}};
        UI_do("menu Body Density");
    }
};

TEST_F(BodyDensity, AKeptMassFollowsIt) {
    const UI_script user{{"Measure Body", {"pick Extrude(3) body", "set Associative on", "press OK"}}};
    UI_do("menu Measure Body");
    EXPECT_THAT(objects(), HasSubstr("(0.28393 kg)"));  // steel
    set("set Density 2700");
    EXPECT_THAT(objects(), HasSubstr("(0.097657 kg)"));
    set("set Density 2700");  // no step to undo
    // A single undo has to lead back to steel. Had setting the same density again made a step of
    // its own, the mass would still be 0.28393 * 2700 / 7850 = 0.097657 here.
    UI_do("undo");
    EXPECT_THAT(objects(), HasSubstr("(0.28393 kg)"));
}

TEST_F(BodyDensity, AnAssemblyFollowsIt) {
    UI_do("menu Sample Assembly");
    // Choosing Work Part with a component picked needs no dialog, so the one answer is for the
    // second time, when nothing is picked and the way back to the whole assembly is asked for.
    const UI_script user{{"Measure Body", {"pick STACK/SPACER", "set Associative on", "press OK"}},
                         {"Work Part", {"press Displayed Part"}}};
    UI_do("menu Measure Body");
    EXPECT_THAT(objects(), HasSubstr("(0.025258 kg)"));
    UI_do("pick STACK/SPACER");
    UI_do("menu Work Part");
    set("set Density 2700", "pick Cylinder(1) body");
    UI_do("menu Work Part");
    // The density was set in the spacer's own part, and the mass kept in the assembly has followed
    // in the same ratio: 0.025258 * 2700 / 7850 = 0.0086875.
    EXPECT_THAT(objects(), HasSubstr("(0.0086875 kg)"));
}

TEST_F(BodyDensity, AKeptMassSaysWhenANewBodyLacksOne) {
    // Adds one more body to the work part by way of a plane, a sketch and an extrusion, which take
    // three numbers in a row. The next call therefore starts three higher: 9, 12, 15.
    const auto build = [](int first) {
        const std::string plane = "pick Datum Plane(" + std::to_string(first) + ")",
                          sketch = "pick Sketch(" + std::to_string(first + 1) + ")";
        const UI_script user{{"Datum Plane", {"set Distance 50", "press OK"}},
                             {"Sketch", {plane.c_str(), "press OK"}},
                             {"Extrude", {sketch.c_str(), "press OK"}}};
        // Throws away what was said before, so that the returned text comes from these three
        // commands.
        UI_take_answers();
        for (const char* step : {"menu Datum Plane", "menu Sketch", "menu Extrude"}) UI_do(step);
        return UI_take_answers();
    };
    const char* const told = "Measure Bodies(1) of stand now counts a body without a density";
    UI_do("menu Sample Assembly");
    const UI_script user{{"Measure Body", {"pick BRACKET STACK/SPACER", "set Associative on", "press OK"}}};
    UI_do("menu Measure Body");
    UI_do("pick BRACKET");
    UI_do("menu Work Part");
    EXPECT_THAT(build(9), Not(HasSubstr(told)));  // the first one had none either, nor has the spacer
    set("set Density 2700");
    set("set Density 2700", "pick Extrude(11) body");
    // Both earlier bodies of the bracket have a density by now, so the new one is the first there
    // to lack it, and this is told although the spacer still has none. The body after it is no
    // longer the first and brings no message.
    EXPECT_THAT(build(12), HasSubstr(told));
    EXPECT_THAT(build(15), Not(HasSubstr(told)));
}

TEST_F(BodyDensity, AKeptMassSaysWhenItComesToCountABodyTwice) {
    UI_do("menu Sample Assembly");
    // The first measurement counts both components and the second just the bracket. Linking the
    // bracket's body into SHAPES puts a copy in the same place, which makes the first one count
    // twice and leaves the second alone.
    for (const char* weighed : {"pick BRACKET SHAPES", "pick BRACKET"}) {
        const UI_script user{{"Measure Body", {weighed, "set Associative on", "press OK"}}};
        UI_do("menu Measure Body");
    }
    for (const char* step : {"pick SHAPES", "menu Work Part", "unpick", "pick BRACKET: Extrude(3) body"}) UI_do(step);
    UI_take_answers();
    UI_do("menu Link to Work Part");
    const std::string told = UI_take_answers();
    EXPECT_THAT(told, HasSubstr("Measure Bodies(1) of stand counts twice, since a copy lies in the same place: "
                                "BRACKET: Extrude(3) body."));
    EXPECT_THAT(told, Not(HasSubstr("Measure Bodies(2)")));
    set("set Density 2700", "pick Cylinder(1) body");
    EXPECT_THAT(UI_take_answers(), Not(HasSubstr("twice"))) << "once is enough";
}

TEST_F(BodyDensity, TheListingSaysWhatCountsAsSteel) {
    const auto list = [](const char* pick = "pick Extrude(3) body") {
        const UI_script user{{"Mass Properties", {pick, "press OK"}}};
        UI_take_answers();
        UI_do("menu Mass Properties");
        return UI_take_answers();
    };
    EXPECT_THAT(list(), HasSubstr("counts as steel"));
    set("set Density 7850");  // it is steel, then
    // The value is the one assumed for steel, but the body now has it as its own, so the listing
    // no longer has to mention an assumption.
    EXPECT_THAT(list(), Not(HasSubstr("counts as steel")));

    for (const char* step : {"pick Extrude(3)", "menu Copy", "menu Paste", "unpick"}) UI_do(step);
    // The pasted body has taken the density along with it.
    EXPECT_THAT(list("pick Extrude(11) body"), Not(HasSubstr("counts as steel")));
}

TEST_F(BodyDensity, OneThatAnotherBodyCantBeBuiltWithIsTold) {
    // The height of the second body hangs on the measured mass. With steel, 0.28393 is above 0.2
    // and gives 10; with 2700 the mass falls to 0.097657 and the height to -5, which cannot be
    // built. Undo then leads back to the density dialog with its body still selected.
    const UI_script user{{"Datum Plane", {"set Distance 50", "press OK"}},
                         {"Sketch", {"pick Datum Plane(9)", "press OK"}},
                         {"Extrude", {"pick Sketch(10)", "press OK"}},
                         {"Measure Body", {"pick Extrude(3) body", "set Associative on", "press OK"}},
                         {"Edit Parameters", {"set extrude11_height if (p18 > 0.2) 10 else -5", "press OK"}},
                         {"Body Density", {"pick Extrude(3) body", "set Density 2700", "press OK"}},
                         {"Edit During Update", {shows("Its height has to be above 0."), "press Undo"}},
                         {"Body Density", {shows("1 selected"), "press Cancel"}}};
    for (const char* step : {"menu Datum Plane", "menu Sketch", "menu Extrude", "menu Measure Body", "unpick",
                             "pick Extrude(11)", "menu Edit Parameters", "unpick", "menu Body Density"})
        UI_do(step);
    // After Undo and Cancel the mass is that of steel again, so the refused density has left no
    // trace in it.
    EXPECT_THAT(objects(), HasSubstr("(0.28393 kg)"));
}

}  // namespace
