// What the menu bar offers in each mode, and what only some sites see of it.
#include "qdutilsint/modeling/menu_bar.h"

#include "corebase/env.h"
#include "corebase/rdebug.h"
#include "modelstore/history_free.h"
#include "tests/support/bracket.h"
#include "widgetry/menus/mb.h"
#include "widgetry/windows/window_title.h"

using namespace QDS::ModlUI;

namespace {

// Registers the buttons that the tests ask about, with callbacks that do nothing, since only their
// sensitivity, toggle state and presence are looked at.
class MenuBarOfModeling : public Bracket {
protected:
    MenuBarOfModeling() {
        // Clears the variable so that neither the environment nor an earlier test decides which
        // modes are offered.
        ENV_set_variable("QDII_HISTORY_FREE", nullptr);
        for (const int button : {18534, 18773, 18757, 18758, 18766, 18772, 18528, 18557, 18695, 18504, 18699, 3132})
            MB_register({.id = button, .name = std::to_string(button), .label = "Go", .callback = [](auto...) {}});
        MB_register_menu(UI_MODL_feature_menu, "Edit > Feature");
        // Button 1 stands inside the "Edit > Feature" menu, so its sensitivity tells whether that
        // menu is offered.
        MB_register({.id = 1, .name = "1", .label = "Go", .callback = [](auto...) {}, .menu = "Edit > Feature"});
    }
    bool offers(int button) const { return MB_ask_sensitivity(menubar, button); }
    // The state is returned through the pointer; a failing query is reported as a test failure and
    // reads as off.
    static bool is_on(int button) {
        bool on = false;
        EXPECT_EQ(MB_main_ask_toggle_state(button, &on), 0);
        return on;
    }
    MB_menubar_s* const menubar = MB_ask_main_menubar();
};

TEST_F(MenuBarOfModeling, FollowsTheModeAndRenewsTheTitleOnceForEachChange) {
    // Features and direct follow the part's mode alone and are opposites. The two mode buttons are
    // offered if the variable is "1" or the part is already history-free, so only the first row
    // lacks them.
    const struct {
        const char* allowed;
        bool history_free, features, direct, modes;
    } cases[] = {{nullptr, false, true, false, false},
                 {nullptr, true, false, true, true},
                 {"1", true, false, true, true},
                 {"1", false, true, false, true}};
    for (const auto& [allowed, history_free, features, direct, modes] : cases) {
        SCOPED_TRACE(testing::Message() << history_free << (allowed ? " allowed" : ""));
        ENV_set_variable("QDII_HISTORY_FREE", allowed);
        PART_set_history_free(part, history_free);
        UpdateMenuBarInNoHistroy();
        EXPECT_EQ(smUIinState(menubar, 197), history_free);
        EXPECT_EQ(offers(1), features);
        EXPECT_EQ(offers(18534), features);
        EXPECT_EQ(offers(18773), direct);
        EXPECT_EQ(offers(18757), modes);
        EXPECT_EQ(offers(18758), modes);
        // The two mode buttons exclude each other: 18758 is on in a history-free part, 18757 in
        // any other.
        if (modes) EXPECT_TRUE(is_on(18758) == history_free && is_on(18757) != history_free);
    }

    PART_set_history_free(part, true);
    SetNoHistoryState(part);
    EXPECT_THAT(MT_ask_qd_title(), testing::EndsWith("bracket"));
    // A title set by hand shows whether it is renewed again. The state has not changed since the
    // last call, so "as" must survive both calls below.
    MT_set_qd_title("as", part);
    SetNoHistoryState(part);
    SetNoHistoryState(NULL_TAG);
    EXPECT_EQ(MT_ask_qd_title(), "as - bracket");
}

TEST_F(MenuBarOfModeling, LeavesOutWhatNobodyAsksForByAVariable) {
    // A button is checked once before its variables are set and once after. 18504 goes by the
    // value, since "0" does not bring it; for 18699 an empty value is enough; 18695 needs both of
    // its variables; 18772 disappears when its variable is set.
    const struct {
        int button;
        std::vector<std::pair<const char*, const char*>> variables;
        bool without, with;
    } cases[] = {
        {18766, {}, true, true},
        {18772, {{"ORVANE_SHOW_LEGACY_INSTANCE_FEATURE", "1"}}, true, false},
        {18504, {{"ORVANE_ALLOW_FG_PMOD_CONVERSION", "1"}}, false, true},
        {18504, {{"ORVANE_ALLOW_FG_PMOD_CONVERSION", "0"}}, false, false},
        {18699, {{"QDII_SMD_SHOW_RETIRED_FEATURES", ""}}, false, true},
        {18695, {{"QDII_SMD_SMJOGGLE_DEMO", ""}}, false, false},
        {18695, {{"QDII_SMD_SMJOGGLE_DEMO", ""}, {"QDII_SMD_SHOW_RETIRED_FEATURES", ""}}, false, true},
    };
    for (const auto& [button, variables, without, with] : cases) {
        SCOPED_TRACE(button);
        // The rows share one menu bar, so this call must also undo what the row before it left:
        // 18504 was offered at the end of one row and must be gone at the start of the next.
        RemoveUnwantedButtons();
        EXPECT_EQ(offers(button), without);
        for (const auto& [name, value] : variables) ENV_set_variable(name, value);
        RemoveUnwantedButtons();
        EXPECT_EQ(offers(button), with);
        // Unset again, or the next row would not start without variables.
        for (const auto& [name, value] : variables) ENV_set_variable(name, nullptr);
    }

    EXPECT_FALSE(offers(3132));
    RDEBUG_set_enabled(true);
    RemoveUnwantedButtons();
    EXPECT_TRUE(offers(3132));

    // Looks for the button in the menu bar's list instead of asking its sensitivity. It is shown
    // first, so that its absence can only come from RemoveUnwantedButtons().
    const auto shows_soft_blend = [this](const char* value) {
        MB_show_and_set_available(menubar, 18557);
        ENV_set_variable("ORVANE_ENABLE_SOFT_BLEND", value);
        RemoveUnwantedButtons();
        return std::ranges::count(MB_ask_buttons(menubar), 18557, &MB_button_s::id) > 0;
    };
    EXPECT_TRUE(shows_soft_blend("24T"));
    // The number alone is not enough; the value with the letter keeps the button.
    EXPECT_FALSE(shows_soft_blend("24"));
}

}  // namespace
