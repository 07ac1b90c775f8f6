// The menu bar: its buttons run their commands, whoever presses them.
#include "widgetry/menus/mb.h"

#include <gtest/gtest.h>

TEST(MenuBar, AButtonRunsItsCommand) {
    int pressed = 0;
    // Adds the id, so that 12 proves both the right button and a single run. It registers the name
    // again without a callback while it is itself being called, which the menu bar has to survive.
    const auto press = [](int id, void* data, MB_callback_info_t* info) {
        EXPECT_EQ(info->name, "QD_HOLE");
        *static_cast<int*>(data) += id;
        MB_register({.id = id, .name = "QD_HOLE", .label = "Hole"});  // the command replaces its own button
    };
    MB_register({.id = 12, .name = "QD_HOLE", .label = "Hole...", .callback = press, .data = &pressed});
    EXPECT_TRUE(MB_activate_button(MB_ask_main_menubar(), MB_ask_button_id_by_name("QD_HOLE")));
    EXPECT_EQ(pressed, 12);
    // The button that took over id 12 has no callback, and so there is nothing to run.
    EXPECT_FALSE(MB_activate_button(MB_ask_main_menubar(), 12));
    EXPECT_FALSE(MB_activate_button(MB_ask_main_menubar(), MB_ask_button_id_by_name("QD_NONE")));
}

TEST(MenuBar, AMenuIsSwitchedOffWithAllThatIsInIt) {
    MB_menubar_s* menubar = MB_ask_main_menubar();
    const auto enter = [](int id, const char* menu) {
        MB_register({.id = id, .name = menu, .label = "Go", .callback = [](auto...) {}, .menu = menu});
    };
    enter(21, "Shape");
    enter(22, "Shape > Blend > Edge");
    // Begins with the same letters as the menu that is switched off, but lies beside it: paths are
    // compared by whole steps.
    enter(23, "Shape > Blending");
    // The menu gets its id after button 22 was put into it, and still governs it.
    MB_register_menu(5000, "Shape > Blend");
    MB_set_availability(menubar, 5000, false);
    EXPECT_TRUE(MB_ask_sensitivity(menubar, 21));
    EXPECT_FALSE(MB_ask_sensitivity(menubar, 22));
    EXPECT_TRUE(MB_ask_sensitivity(menubar, 23));
    MB_set_button_availability(menubar, 21, false);
    // Switching the menu on again frees 22, but not 21, which was switched off by itself.
    MB_set_availability(menubar, 5000, true);
    EXPECT_FALSE(MB_ask_sensitivity(menubar, 21));
    EXPECT_TRUE(MB_ask_sensitivity(menubar, 22));
}

TEST(MenuBar, AButtonThatFailsToSayWhetherItCanBeUsedIsOutOfUse) {
    const auto fail = []() -> std::string { throw std::out_of_range("map::at"); };
    // It has a callback, so what keeps it from running is the obstacle that throws. The exception
    // ends as a message and doesn't reach the caller.
    MB_register({.id = 31, .name = "QD_LID", .label = "Lid", .callback = [](auto...) {}, .obstacle = fail});
    EXPECT_EQ(MB_ask_obstacle(MB_ask_main_menubar(), 31), "An internal error has occurred. The log tells more.");
    EXPECT_FALSE(MB_activate_button(MB_ask_main_menubar(), 31));
}
