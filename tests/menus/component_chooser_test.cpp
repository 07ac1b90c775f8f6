/*
 * Drives the component selection menu through scripted dialogs on the car assembly and compares
 * the returned tags. The fixture's choose() plays one dialog per call, copies the array the menu
 * allocated and frees it. Where a test needs the return code or a filter, it calls the menu
 * directly.
 */
#include "defaultset/defaults.h"
#include "groupwork/part_lists.h"
#include "qdutilsint/menus/menu_select_component.h"
#include "tests/menus/assembly.h"

using testing::ElementsAre, testing::IsEmpty;

namespace {
struct ComponentChooser : Car {
    std::vector<tag_t> choose(std::vector<UI_script::Step> steps, int count = 0, bool suppressed_too = false) {
        UI_script user{{"Choose Component", steps}};
        tag_t* chosen = nullptr;
        // count goes in as the mode, such as MENU_one_component, and comes out as the length of
        // chosen.
        MENU_select_components(title, nullptr, false, false, suppressed_too, &count, &chosen);
        const std::vector<tag_t> components(chosen, chosen + count);
        SM_free(chosen);
        return components;
    }
};
}  // namespace

TEST_F(ComponentChooser, ListPatternAndPicksStayInStep) {
    EXPECT_THAT(choose({sees("WHEEL", false), "pick AXLE 2/WHEEL", sees("AXLE 2 *"), "press OK"}), ElementsAre(rear));
    // A pattern must match the whole name: a.*e takes both axles, while xle below takes none and
    // drops the AXLE selected before, so OK goes away.
    EXPECT_THAT(choose({"set Component name a.*e", sees("2 selected"), "press OK"}), ElementsAre(front, rear));
    EXPECT_THAT(choose({"select AXLE", "set Component name xle", sees("<OK>", false), "press Cancel"}), IsEmpty());
    EXPECT_THAT(choose({"pick AXLE", "pick AXLE 2", "press OK"}, MENU_one_component), ElementsAre(rear));
    EXPECT_THAT(choose({"open WHEEL"}, 0, true), ElementsAre(spare));
    // From here on the name is a wildcard pattern, so *2 finds AXLE 2.
    CD_set_default("QD_dialogFilterType", "1");
    EXPECT_THAT(choose({"set Component name *2", "press OK"}), ElementsAre(rear));
    OCC_set_name(rear, "AXLE");
    EXPECT_THAT(choose({"select AXLE", "press OK"}), ElementsAre(front, rear));
}

TEST_F(ComponentChooser, FollowsTheWorkOccurrence) {
    // Once axle is the work part the list holds its wheels, and the earlier selection no longer
    // counts.
    EXPECT_THAT(choose({"select AXLE", [&] { CONTEXT_set_work_part(axle); }, sees("<OK>", false), "open WHEEL 2"}),
                ElementsAre(right));
    CONTEXT_set_work_part(wheel);
    UI_script user{{"Information", {sees("Check that you have the correct work part"), "press OK"}}};
    int count = 0;
    tag_t* chosen = nullptr;
    EXPECT_EQ(MENU_select_components(title, nullptr, true, false, false, &count, &chosen), MENU_CANCEL);
}

TEST_F(ComponentChooser, OldComponentsAreOfferedOnRequestAndFiltered) {
    const tag_t old = add(loose, wheel), refused = add(loose, axle);
    ASSY_find_immediate_old_comps(car) = {{old, wheel, "HUB"}, {refused, axle, "SHAFT"}};
    EXPECT_THAT(choose({sees("HUB", false), "press Cancel"}), IsEmpty());

    // Static, so that the lambda needs no capture and converts to a plain function pointer.
    static const tag_t wanted = wheel;
    const auto is_wanted = [](bool, tag_t part) { return part == wanted; };
    UI_script user{{"Choose Component", {sees("SHAFT", false), sees("AXLE", false), "open HUB"}}};
    int count = 0;
    tag_t* chosen = nullptr;
    EXPECT_EQ(MENU_select_components(title, is_wanted, true, false, false, &count, &chosen), MENU_OK);
    EXPECT_THAT(std::vector(chosen, chosen + count), ElementsAre(old));
    SM_free(chosen);
}
