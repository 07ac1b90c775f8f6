// What dialogs say of things that will stand at the work coordinate system, held against where these then are.
#include "modelaid/px.h"
#include "modelaid/wcs_set.h"
#include "occtree/occ.h"
#include "qdutilsint/dlog_comp/dlog_comp.h"
#include "tests/support/model.h"
#include "tests/support/script.h"

using namespace QDS;
using Math::Point3, Math::Vector3;
using testing::HasSubstr;

using StandingAtWcs = Model;

// An inch part goes into a metric assembly, so a length that is not converted shows up as a factor
// of 25.4.
TEST_F(StandingAtWcs, IsWhereTheDialogSaid) {
    DLOG_register_ui_component();
    constexpr Vector3 x{1, 0, 0}, y{0, 1, 0}, z{0, 0, 1};
    part = PART_create("peg", "/peg.prt", PART_english);
    const tag_t assembly = PART_create("assembly", "", PART_metric);
    CONTEXT_set_root_part(assembly);
    // The line break is part of what is looked for, so text that goes on after the expected words
    // does not match.
    const auto says = [](const std::string& line) {
        return [=] { EXPECT_THAT(UI_show().back(), HasSubstr(line + "\n")); };
    };
    // The answers must be in place before the first menu is opened. The first entry serves Add
    // Component, the others the block made and edited further down.
    UI_script user{
        {"Select Part",
         {says("Add a part with its origin at the WCS: 100,20,10, X along Y and Y along -X"), "set Part name peg",
          "press OK"}},
        {"Solid Wizard", {"press Next"}},
        {"Solid Wizard",
         {"set width 2", says("Corner at the WCS: 30,0,0, X along Z, Y along X and Z along Y"), "press Next"}},
        {"Solid Wizard", {"press Finish"}},
        {"Edit Parameters", {says("Corner at 30,0,0, X along Z, Y along X and Z along Y"), "press Cancel"}}};

    WCS_set_origin_and_orientation({100, 20, 10}, {y, -x, z});
    UI_do("menu Add Component");
    CONTEXT_set_work_occ(OCC_find_child_part_occ_for_instance(OCC_ask_root_of_occ_part(assembly),
                                                              OCC_ask_instances_of_part(assembly).front()));
    // One inch along the part's own X is 25.4 mm along the assembly's Y, so 20 becomes 45.4.
    for (const auto& [own, seen] : {std::pair<Point3, Point3>{{}, {100, 20, 10}}, {{1, 0, 0}, {100, 45.4, 10}}}) {
        Point3 found;
        CONTEXT_adjust_point(CONTEXT_work_space, own, CONTEXT_displayed_space, found);
        EXPECT_NEAR(VEC3_mag(found - seen), 0, 1e-9);
    }

    WCS_set_origin_and_orientation({30, 0, 0}, {z, x, y});
    for (const char* step : {"menu Solid Wizard", "pick Block(1)", "menu Edit Parameters"}) UI_do(step);
    // The system has X along Z, Y along X and Z along Y. A width of 2 inches is 50.8 mm along Z,
    // and its half is 25.4; half the depth goes along X and the height along Y.
    const Point3 top{30 + 12.7, 25.4, 25.4};  // half the depth, the height, half the width
    EXPECT_NEAR(VEC3_mag(PX_ask_point_on(find("Block(1) top")->tag()) - top), 0, 1e-6);
}
