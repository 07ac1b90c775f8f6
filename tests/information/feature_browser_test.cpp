// Features are browsed by name and state, with their children and parents.
#include "qdutilsint/information/feature_browser.h"

#include "featurecore/frec_parameters.h"
#include "featureops/modl.h"
#include "modelstore/duc.h"
#include "tests/features/choosing.h"
#include "tests/support/save_and_open.h"
#include "toolshelf/listwin.h"
#include "viewkit/dss_prim.h"

using testing::Contains, testing::HasSubstr;

namespace {

constexpr char title[] = "Feature Browser";

class FeatureBrowser : public Choosing {
protected:
    static int browse(std::vector<UI_script::Step> steps) {
        const UI_script user{{title, std::move(steps)}};
        int response = 0;
        UI_MODL_browse_feature(&response);
        return response;
    }
};

TEST_F(FeatureBrowser, ShowsStatesApart) {
    QDS::EXP_generic* off = EXP_create(part, "off", "0");
    feature("Hole(4)")->SetSuppressed(true);  // and with it Datum Axis(7)
    feature("Edge Blend(6)")->SetSuppressed(true);
    FREC_parameter_facts(feature("Edge Blend(6)")).suppress_exp = off->tag();
    CM_part_set_current_feature(feature("Datum Axis(7)"));
    EXPECT_EQ(browse({"set Show Unsuppressed", shows("Features: Datum Plane(1) | Sketch(2) | Extrude(3) | Hole(5)\n"),
                      "set Show Suppressed", shows("Features: Hole(4)\n"), "set Show Suppressed by Expression",
                      shows("Features: Edge Blend(6)\n"), "set Show Out Of Date", shows("Features: Datum Axis(7)\n"),
                      "set Filter B*", shows("Features: (empty)\n"), "set Filter *", "set Show Inactive",
                      shows("Features: Point(8)\n"), "press Cancel"}),
              UI_MODL_cancel);
}

TEST_F(FeatureBrowser, GoesFromFeatureToFeature) {
    LISTWIN_clear();
    EXPECT_EQ(
        browse({shows("<Object Dependency Browser>  (not now)"), "pick Hole(4) wall",
                shows("Features: Datum Plane(1) | Sketch(2) | Extrude(3) | [Hole(4)] |"),
                shows("Children: Datum Axis(7)\n"), "set Feature Dependency Parent(s)", "set Parent(s) Extrude(3)",
                [&] {
                    EXPECT_TRUE(is_lit("Extrude(3)"));
                    EXPECT_FALSE(is_lit("Hole(4)"));
                    EXPECT_TRUE(is_lit("Sketch(2) side 1"));  // on which that stands
                },
                "double-click Parent(s) Extrude(3)", shows("Parent(s): Sketch(2)\n"), "set List Expressions",
                "press Apply", [] { EXPECT_THAT(LISTWIN_ask_lines(), Contains(HasSubstr("height=12"))); },
                "set List Parameters", "press Apply", shows("Parent(s): Sketch(2)\n"),
                [&] { EXPECT_TRUE(is_lit("Sketch(2) side 1")); }, "press OK"}),
        UI_MODL_ok);
    EXPECT_EQ(std::ranges::count(LISTWIN_ask_lines(), "Feature Type                     Extrude"), 3);
    EXPECT_THAT(DSS_HILT_ask_highlighted(), testing::IsEmpty());
}

TEST_F(FeatureBrowser, ARelativeTakesThePlaceOfTheBrowsedFeatureInTheSelection) {
    browse({"set Features Extrude(3)", "set Children Hole(4)", shows("0 selected"), "pick Extrude(3) top",
            shows("1 selected"), "press Cancel"});
}

TEST_F(FeatureBrowser, ANormalStandsOnThePlaneThatIsShownWhileThatWaits) {
    MODL_create_feature(part, "Datum Plane", "Lid")->AddParameter("z", EXP_create(part, "lid", "20"));
    EXPECT_EQ(UPDATE_do_update(), 0);
    DUC_delay_model(part, true);
    EXPECT_EQ(set("lid", "50"), 0);
    tag_t opened = part;
    save_and_open(&opened);
    CONTEXT_set_root_part(opened);
    const auto check_normal = [] {
        const auto arrow = std::ranges::find(DSS_ask_picture(), DSS_primitive_s::arrow, &DSS_primitive_s::kind);
        ASSERT_NE(arrow, DSS_ask_picture().end());
        EXPECT_EQ(arrow->points.front(), QDS::Math::Point3(0, 0, 20));
    };
    browse({"set Features Lid", check_normal, "press Cancel"});
}

TEST_F(FeatureBrowser, ComesBackFromTheObjectBrowser) {
    UI_do("pick Hole(5)");
    const UI_script user{{title, {"press Object Dependency Browser"}},
                         {"Object Dependency Browser", {shows("Feature: Hole(5)"), "press Back"}},
                         {title, {shows("<Object Dependency Browser>  (not now)"), "press Cancel"}}};
    int response = 0;
    UI_MODL_browse_feature(&response);
}

TEST_F(FeatureBrowser, SeveralThatWerePickedAreListedAtOnce) {
    LISTWIN_clear();
    UI_do("pick Hole(4) Hole(5) wall Hole(5)");
    int response = 0;
    UI_MODL_browse_feature(&response);
    EXPECT_EQ(response, UI_MODL_ok);
    EXPECT_EQ(std::ranges::count(LISTWIN_ask_lines(), "Feature Type                     Hole"), 2);
}

TEST_F(FeatureBrowser, AnEmptyPartHasNothingToReport) {
    CONTEXT_set_root_part(PART_create("empty", "", PART_metric));
    browse({shows("<Update Status Report>  (not now)"), "press Cancel"});
}

}  // namespace
