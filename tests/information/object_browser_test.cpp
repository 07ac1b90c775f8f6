// The dialog that goes through the objects which a feature has given to others, or stands on.
#include "qdutilsint/information/object_browser.h"

#include "featureops/modl.h"
#include "shapeops/ao.h"
#include "shapeops/ao_settings.h"
#include "tests/support/bracket.h"
#include "tests/support/script.h"
#include "tests/support/two_parts.h"
#include "toolshelf/info_window.h"
#include "viewkit/dss_hilt.h"

using namespace QDS;
using testing::HasSubstr;

namespace {

constexpr char title[] = "Object Dependency Browser";

// The line of the screen that begins like this.
auto shows(const std::string& line) {
    return [line] { EXPECT_THAT(UI_show().back(), HasSubstr("\n  " + line + "\n")); };
}

class ObjectBrowser : public Bracket {
protected:
    int browse(const char* feature, std::vector<UI_script::Step> steps) const {
        const UI_script user{{title, std::move(steps)}};
        return ODB_create_dialog(TAG_ask<FEATURE_RECORD>(find(feature)));
    }
};

TEST_F(ObjectBrowser, ListsEdgesCurvesFacesAndBodiesInThisOrder) {
    const tag_t rim = find("Extrude(3) top / Hole(4) wall");
    auto* blend = MODL_create_feature(part, "Edge Blend", "Rounded", {TAG_ask<MODL_feature>(find("Hole(4)"))});
    blend->AddParameter("radius", EXP_create(part, "rounding", "1"));
    blend->AddEdge(TAG_ask<RM_entity>(rim));
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXPECT_EQ(
        browse("Rounded",
               {shows("List: Body - Extrude(3) body"), "set Object Dependency Parent(s)",
                shows("List: Edge - Extrude(3) top / Hole(4) wall - Extrude(3), Hole(4) | Body - Extrude(3) body"),
                "set List References Faces", shows("List: (empty)"), "press Back"}),
        0);
    EXPECT_EQ(browse("Extrude(3)",
                     {"set Object Dependency Parent(s)", "set List References Curves",
                      shows("List: Line - Sketch(2) side 1 - Sketch(2) | Line - Sketch(2) side 2 - Sketch(2) | Line - "
                            "Sketch(2) side 3 - Sketch(2) | Line - Sketch(2) side 4 - Sketch(2)"),
                      "press Cancel"}),
              1);
    EXPECT_EQ(browse("Datum Plane(1)", {"set Object Dependency Parent(s)", shows("List: (empty)"), "press Cancel"}), 1);
}

TEST_F(ObjectBrowser, ABooleanStandsOnTheBodiesThatItUsesUp) {
    auto* plate = TAG_ask<MODL_feature>(find("Extrude(3)"));
    auto* ball = MODL_create_feature(part, "Sphere", "Ball", {plate});
    ball->AddParameter("diameter", EXP_create(part, "ball_diameter", "9"));
    ASSERT_EQ(UPDATE_do_update(), 0);
    auto* dent = MODL_create_feature(part, "Subtract", "Dent", {plate, ball});
    ASSERT_EQ(UPDATE_do_update(), 0);
    const std::string used_up = "Body - ID " + std::to_string(ball->GetNumber()), choose = "set List " + used_up;
    browse("Dent", {"set Object Dependency Parent(s)", shows("List: Body - Extrude(3) body | " + used_up),
                    "set List References Curves", shows("List: (empty)"), "set List References Bodies", choose.c_str(),
                    "press Display Information", "press Cancel"});
    EXPECT_THAT(Gateway::InfoWindow::GetLines(), testing::Contains(testing::HasSubstr("Ball")));
    dent->SetSuppressed(true);
    ASSERT_EQ(UPDATE_do_update(), 0);
    browse("Dent", {"set Object Dependency Parent(s)", shows("List: Body - Extrude(3) body | Body - Ball body"),
                    "press Cancel"});
}

TEST_F(ObjectBrowser, OffersNoFaceThatIsOnlyAnalysed) {
    const tag_t face = find("Extrude(3) side 1");
    AO::Create({face}, CSAO_PARM_s{});
    browse("Extrude(3)", {"set List References Faces", shows("List: (empty)"), "press Cancel"});
}

TEST_F(ObjectBrowser, LightsUpWhatIsSelectedAndTellsOfIt) {
    const tag_t body = find("Extrude(3) body");
    const auto lit = [](std::vector<tag_t> objects) {
        return [objects] { EXPECT_EQ(DSS_HILT_ask_superhighlighted(), objects); };
    };
    Gateway::InfoWindow::Clear();
    EXPECT_EQ(browse("Hole(4)", {shows("<Display Information>  (not now)"), "set List Body - Extrude(3) body",
                                 lit({body}), "set List References All", lit({body}), "set List References Bodies",
                                 lit({}), shows("<Display Information>  (not now)"), "set List Body - Extrude(3) body",
                                 "press Display Information", lit({}), "press OK"}),
              1);
    EXPECT_EQ(std::ranges::count(Gateway::InfoWindow::GetLines(), "Information on object 1 of 1 : "), 2);
}

class BrowserAcrossParts : public TwoParts {};

TEST_F(BrowserAcrossParts, TellsTheOtherPart) {
    EXTRACT_link* copy = link("Block body");
    PART_part* source_part = TAG_ask<PART_part>(source);
    const std::string body = "List: Body - Block body - ";
    const UI_script user{
        {title, {"set Object Dependency Parent(s)", shows(body + file("source") + "::linked body"), "press Cancel"}},
        {title, {"set Object Dependency Parent(s)", shows(body + "source::linked body"), "press Cancel"}}};
    ODB_create_dialog(copy);
    source_part->SetFile("source", "");  // not saved yet, as its neighbour
    TAG_ask<PART_part>(target)->SetFile("target", "");
    ODB_create_dialog(copy);
}

TEST_F(BrowserAcrossParts, AnExtrusionOfALinkedSketchStandsOnItsCurves) {
    const MODL_feature* sketch = make("Sketch", {make("Datum Plane", {})}, {{"width", 8}, {"depth", 4}});
    ASSERT_EQ(UPDATE_do_update(), 0);
    MODL_feature* rib = MODL_create_feature(target, "Extrude", "Rib", {link({.sources = {picked(sketch->tag())}})});
    rib->AddParameter("height", EXP_create(target, "rib", "2"));
    ASSERT_EQ(UPDATE_do_update(), 0);
    const auto shows_curve = [] { EXPECT_THAT(UI_show().back(), HasSubstr("List: Line - Linked Sketch")); };
    const UI_script user{{title, {"set Object Dependency Parent(s)", shows_curve, "press Cancel"}}};
    ODB_create_dialog(rib);
}

}  // namespace
