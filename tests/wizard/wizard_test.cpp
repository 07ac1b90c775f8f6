#include <gmock/gmock.h>

#include "corebase/cfi.h"
#include "corebase/error.h"
#include "qdutilsint/help/help.h"
#include "qdutilsint/wizard/wiz.h"
#include "tests/support/script.h"
#include "widgetry/menus/mb.h"
#include "widgetry/windows/frame.h"

using namespace testing;

namespace {

class Wizard : public Test {
protected:
    Wizard() {
        WIZ_init_dialog(&wizard);
        wizard.title = "Wizard";
        wizard.steps = steps.data();
        wizard.step_count = 3;
        wizard.current_step = 2;
        steps[0] = {.label = "First", .locked = false};
        steps[1].label = "Second";
        steps[2].label = "Third";
    }
    int show(std::vector<UI_script::Step> what) {
        const UI_script user{{"Wizard", what}};
        return WIZ_dialog(&wizard, items.size(), items.data());
    }
    static UI_script::Step sees(const char* text) {
        return [text] { EXPECT_THAT(UI_show().back(), HasSubstr(text)); };
    }
    static int count(DLG_cb_data_s*, void* counter, void*) { return ++*static_cast<int*>(counter); }

    WIZ_dialog_s wizard;
    std::vector<WIZ_step_s> steps{101};
    MT_items items;
};

TEST_F(Wizard, AnswersWhatTheUserChoseAndAppliesAtNext) {
    const struct {
        bool last, finish_button;
        const char *seen, *step;
        int response, applied;
    } cases[] = {
        {false, false, "<Back>", "press Back", -4, 0},     {false, false, "<Next>", "press Next", -5, 1},
        {false, false, "<Cancel>", "press Cancel", -3, 0}, {true, false, "<Finish>", "press Finish", -2, 1},
        {false, true, "<Next>", "press Cancel", -3, 0},    {true, true, "<Next>  (not now)", "press Finish", -2, 0},
        {false, false, "[x] Second", "press First", 1, 0},
    };
    for (const auto& one : cases) {
        SCOPED_TRACE(&one - cases);
        wizard.last_step = one.last;
        wizard.finish_button = one.finish_button;
        int applied = 0;
        WIZ_add_apply(count, &applied, nullptr);
        EXPECT_EQ(show({sees(one.seen), one.step}), one.response);
        EXPECT_EQ(applied, one.applied);
    }
}

TEST_F(Wizard, TheCurrentAndLockedStepsLeadNowhere) {
    wizard.back_disabled = true;
    EXPECT_EQ(show({"press Second", sees("[x] Second"), "press Third", sees("[ ] Third"),
                    sees("All previous steps must"), sees("<Back>  (not now)"), "press Cancel"}),
              WIZ_cancel);
}

TEST_F(Wizard, WhatIsRegisteredServesOneDialog) {
    std::string story;
    WIZ_add_post_constructor([](auto*, void* story, auto*) { *static_cast<std::string*>(story) += "up "; }, &story);
    WIZ_add_destructor([](auto*, void* story, auto*) { *static_cast<std::string*>(story) += "down "; }, &story);
    WIZ_set_next_sensitivity_off();
    show({sees("<Next>  (not now)"), [] { WIZ_change_next_sensitivity(MT_dialogs_in_reach()[0].get(), true); },
          "press Next"});
    show({WIZ_set_next_sensitivity_off, "press Next"});
    show({sees("<Next>  (not now)"), "press Back"});
    WIZ_add_panic_callback([](auto*, void* story, auto*) { *static_cast<std::string*>(story) += "panic"; }, &story);
    UI_WIZARD_set_wizard_stack(4);
    EXPECT_EQ(WIZ_dialog(&wizard, 0, nullptr), WIZ_cancel);  // nobody is there
    EXPECT_EQ(story, "up down panic");
    EXPECT_EQ(UI_WIZARD_ask_wizard_stack(), 0);
}

TEST_F(Wizard, TheCallersItemsKeepTheirNeighboursAndTheUsersWidthStays) {
    int offset = 0, size = 0;
    wizard.item_offset_out = &offset;
    items = {{MT_LABEL, "Size"}, {MT_INTEGER, "", &size, MT_attribute(MT_IN_ROW_OF, 0)}};
    constexpr int spacer = 1;
    show({"set Size 5",
          [&] {
              EXPECT_EQ(MT_dialogs_in_reach()[0]->item(offset).label, "Size");
              MT_set_attribute(MT_dialogs_in_reach()[0].get(), spacer, {MT_WIDTH, 333});
          },
          "press Next"});
    EXPECT_EQ(size, 5);
    WIZ_change_window_size(500, 20);
    show({[] { EXPECT_EQ(MT_ask_attribute(MT_dialogs_in_reach()[0].get(), spacer, MT_WIDTH), 333); }, "press Next"});
}

TEST_F(Wizard, AFaultyDefinitionIsReported) {
    for (const auto& [count, current, text] :
         {std::tuple(0, 1, "No steps"), {101, 1, "Limit of 100"}, {100, 0, "No current"}}) {
        wizard.step_count = count;
        wizard.current_step = current;
        const UI_script user{{"Wizard Definition", {sees(text), "press OK"}}, {"Wizard", {"press Next"}}};
        EXPECT_EQ(WIZ_dialog(&wizard, 0, nullptr), WIZ_next);
    }
    wizard.current_step = 100;
    const MT_item_s invalid(80);
    const UI_script user{{"Wizard Definition", {sees("Error occurred while building"), "press OK"}}};
    EXPECT_EQ(WIZ_dialog(&wizard, 1, &invalid), WIZ_cancel);
}

TEST_F(Wizard, ACallerMayBuildTheDialogAroundTheTree) {
    WIZ_wiznav_data_s navigator;
    wizard.style = WIZ_navigator_tree;
    wizard.nav_data = &navigator;
    wizard.finish_button = true;
    WIZ_set_def(&wizard);
    int applied = 0;
    WIZ_add_apply(count, &applied, nullptr);
    const auto build = [&](int room) {
        items.assign(room, {});
        int index = 0;
        WIZ_setup_prelude(room, items.data(), &index);
        WIZ_setup_conclude(true, room, items.data(), &index);
        items.resize(index);
    };
    build(12);
    EXPECT_THAT(ERROR_ask_log(), Contains("No room in items array for Wizard Conclude."));
    const UI_script user{{"Own", {[&] { EXPECT_TRUE(navigator.tree); }, "press Back", "press Cancel", "press Finish"}}};
    for (const int response : {4, 3, -2}) {
        build(40);
        EXPECT_EQ(mtDialogExtended("", "Own", items), response);
    }
    EXPECT_EQ(applied, 1);
}

TEST(WizardHelp, PathsBecomeAddresses) {
    for (const auto& [text, address] : {std::pair("C:\\a.html", "file:///C:\\a.html"),
                                        {"//host/a", "file://host/a"},
                                        {"/a", "file:///a"},
                                        {"HTTPS://host/a", "HTTPS://host/a"}}) {
        WIZ_display_help(text);
        EXPECT_EQ(MT_ask_url(1006), address);
    }
    WIZ_display_help("/nullurl");
    EXPECT_EQ(MT_ask_status_area(), "Cannot display help");
}

TEST(WizardHelp, AContextThatCantBeShownIsAnError) {
    ASSERT_EQ(CFI_replace_file("step.map", "step = TEXT /no/such/file"), 0);
    ASSERT_EQ(HELP_kq_load_map_file("step.map"), 1);
    const UI_script user{{"Help Error", {"press OK"}}};
    WIZ_display_help("step");
}

TEST(WizardButton, RunsWhatIsAttachedWhileItIsAvailable) {
    UI_WIZARD_register_buttons();
    const auto press = [] { MB_activate_button(MB_ask_main_menubar(), MB_ask_button_id_by_name("QD_FLOWBENCH")); };
    press();
    int runs = 0;
    UI_WIZARD_register_function([](void* runs) { ++*static_cast<int*>(runs); }, &runs);
    press();
    UI_WIZARD_set_button_states(false);
    press();
    EXPECT_EQ(runs, 1);
}

}  // namespace
