/*
 * Exercises hooks that switch menu buttons, ribbon tabs, undo marks, palette callbacks and shading
 * settings. The menu checks register a few buttons, run a hook and read back what can be used, so
 * the buttons have to exist before the hook runs. The shading checks go through the journalled
 * calls and look at the journal, the display state and the returned codes.
 */
#include <gmock/gmock.h>

#include "corebase/error.h"
#include "corebase/reg.h"
#include "modelstore/part.h"
#include "qdutilsint/hooks/palette_handler.h"
#include "qdutilsint/hooks/session_shading.h"
#include "qdutilsint/hooks/ui_feature_toggle.h"
#include "qdutilsint/hooks/ui_layout_register_mark.h"
#include "qdutilsint/hooks/ui_otpub.h"
#include "tests/support/automation.h"
#include "tests/support/checks.h"
#include "tests/support/model.h"
#include "togglebase/toggles.h"
#include "toolshelf/rtenv.h"
#include "undoledger/undo.h"
#include "viewkit/display_state.h"
#include "viewkit/shading.h"
#include "widgetry/menus/mb.h"
#include "widgetry/menus/ribbon.h"

using namespace testing;

// The callback does nothing, as only the sensitivity and the tick of a button are looked at.
static void add_button(int id, const char* name = "") {
    MB_register({.id = id, .name = name, .label = name, .callback = [](int, void*, MB_callback_info_t*) {}});
}
static bool is_usable(int button) { return MB_ask_sensitivity(MB_ask_main_menubar(), button); }

TEST(FeatureToggles, MenusAndRibbonsFollowTheState) {
    using namespace QDS::Toggles;
    auto& manager = ToggleConfigurationManager::GetInstance();
    manager.Define({"Sketcher", {"a", "b", "c"}});
    const std::map<std::string, int> buttons{{"a", 901}, {"b", 902}, {"c", 903}};
    for (const auto& [state, button] : buttons) {
        add_button(button);
        ToggleMenuList().Add("Sketcher", state);
        // Ties the button to a menu state named after the toggle state, so that entering that
        // state makes the button usable.
        STATE_define(ToggleUI::GetKey("Sketcher", state).to_locale(), {button});
        ToggleRibbonList().Add("Sketcher", state, {state + ".tab"});
    }
    // Adds the letter of a state once for its button and once for its ribbon tab. "aa" therefore
    // means that both follow a and that nothing of b or c is offered.
    const auto offered = [&] {
        std::string found;
        for (const auto& [state, button] : buttons)
            found += (is_usable(button) ? state : "") + (MT_toolbar_is_available(state + ".tab") ? state : "");
        return found;
    };
    add_button(1081);
    UI_FEATURE_TOGGLE_init_module();
    EXPECT_TRUE(is_usable(1081));
    EXPECT_EQ(offered(), "aa");
    manager.SetToggleState("Sketcher", "b");
    EXPECT_EQ(offered(), "bb");
    // With true as the last argument the menus stay as they are and go on offering b.
    manager.SetToggleState("Sketcher", "c", true);
    EXPECT_EQ(offered(), "bb");
}

TEST(FeatureToggles, HiddenOnesNeedNoButtonAndOtherFilesAreReportedOnce) {
    // The only toggle isn't displayed, so the button registered below has nothing to show and
    // becomes unusable.
    QDS::Toggles::ToggleConfigurationManager::GetInstance().Define(
        {.name = "X", .valid_states = {"on"}, .displayed = false});
    QDS::Toggles::ToggleRibbonList().Add("X", "on", {"x.png"});
    add_button(1081);
    UI_FEATURE_TOGGLE_init_module();
    // The second run must not report the unsupported file again: exactly one assertion is
    // expected.
    UI_FEATURE_TOGGLE_init_module();
    EXPECT_FALSE(is_usable(1081));
    EXPECT_THAT(take_assertions(), ElementsAre(HasSubstr("\"x.png\" is not supported")));
}

TEST(LayoutMark, UndoBringsBackTheStatesOfTheMenuBar) {
    MB_menubar_s* menubar = MB_ask_main_menubar();
    const int outside = UNDO_QD_set_mark(UNDO_hidden, "Enter"), inside = UNDO_QD_set_mark(UNDO_hidden, "Leave");
    UI_LAYOUT_register_mark(outside, false);
    UI_LAYOUT_register_mark(inside, true);
    // State 12 is entered by hand to show that undoing replaces it. Undoing the mark registered
    // with true leads back into state 30, and undoing the one registered with false leads out of
    // it.
    smUIenterState(menubar, 12);
    EXPECT_EQ(UNDO_undo_latest(), "Leave");
    EXPECT_TRUE(smUIinState(menubar, 30));
    EXPECT_FALSE(smUIinState(menubar, 12));
    EXPECT_EQ(UNDO_undo_latest(), "Enter");
    EXPECT_FALSE(smUIinState(menubar, 30));
    // The mark was undone above and no longer exists, so registering it has to throw.
    EXPECT_THROW(UI_LAYOUT_register_mark(inside, true), QDS::Error::Exception);
}

TEST(Viewer, ItsButtonStaysOnlyWhereItIsInstalledAndPartsAreFiles) {
    const std::string key = R"(HKEY_LOCAL_MACHINE\SOFTWARE\Quadrel\Peekwell\CurrentVersion\)";
    // Each call adds a button with a lower number than the last, 903, 902, 901, so the hook finds
    // the new one and not one it has already hidden.
    const auto stays = [](int button) {
        add_button(button, "PEEKWELL");  // the lowest of that name is found
        UI_OTPUB_hide_menu_if_no_viewer();
        return is_usable(button);
    };
    // The path alone isn't enough; the name of the program is needed as well.
    REG_store_string(key, "InstallPath", "/opt/viewer");
    EXPECT_FALSE(stays(903));
    REG_store_string(key, "Program", "view");
    EXPECT_TRUE(stays(902));
    // The viewer is still installed here, so managed mode alone hides the button.
    RTENV_set_qdmanager_active(true);
    EXPECT_FALSE(stays(901));
}

TEST(PaletteHandler, CallsTheFunctionsThatAreThere) {
    PAL_entry_class_data_s record;
    // True only for target 1 and part 2, so a handler that mixed up its arguments would be
    // noticed.
    record.create = [](XERCES_DOM_node*, tag_t target, double*, tag_t part) { return target == 1 && part == 2; };
    record.edit = [](XERCES_DOM_ctx*, XERCES_DOM_node*, const char*) { return true; };
    QDS::UI::DefaultPaletteHandler handler(&record);
    // The handler must go on working after the record is emptied, so it can't rely on the caller's
    // record.
    record = {};
    EXPECT_TRUE(handler.Callback2(nullptr, 1, nullptr, 2));
    EXPECT_FALSE(handler.Callback2(nullptr, 2, nullptr, 1));
    EXPECT_TRUE(handler.Callback5(nullptr, nullptr, ""));
    EXPECT_FALSE(handler.Callback1(nullptr, nullptr, ""));
}

TEST(SessionShading, SettingsAreKeptJournalledAndPrinted) {
    add_button(UI_SHADE_facet_edges_button);
    EXPECT_EQ(XJA_UI_SHADE_set_show_facet_edges(true), 0);
    // This goes to OrvaneOpen directly and leaves no line in the journal, which is expected to
    // hold just the call above.
    EXPECT_EQ(OrvaneOpen::SessionVisualizationShade.SetLwrtStudioDisplay(true), 0);
    EXPECT_THAT(JAM_ask_journal(),
                ElementsAre("OrvaneOpen.Preferences.SessionVisualizationShade.SetShowFacetEdges(true)"));
    bool checked = false;
    MB_main_ask_toggle_state(UI_SHADE_facet_edges_button, &checked);
    EXPECT_TRUE(checked);
    EXPECT_FALSE(DSS_ask_shading().studio_running) << "nothing is displayed";
    JA_UI_SHADE_test_print(nullptr, 1);
    EXPECT_THAT(JAM_take_test_print(), AllOf(HasSubstr("facet_edges: true"), HasSubstr("edges_emphasis: false"),
                                             HasSubstr("lwrt_studio_display: true")));
}

using StudioDisplay = Model;
TEST_F(StudioDisplay, StartsOnlyWhereTheDisplayIsReady) {
    CONTEXT_set_root_part(part);
    // Setting the option succeeds both times, but the studio only runs once the display is ready.
    for (const bool ready : {false, true}) {
        QDS::Display::StateApi::SetDisplayReady(part, ready);
        EXPECT_EQ(XJA_UI_SHADE_set_lwrt_studio_display(true), 0);
        EXPECT_EQ(DSS_ask_shading().studio_running, ready);
    }
}

TEST(SessionShading, FailuresReachTheCallerAsCodes) {
    JAM_fail_next("OrvaneOpen.Preferences.PartVisualizationShade.RegenerateShadedViewsFromToleranceChange", 7);
    EXPECT_EQ(XJA_UI_SHADE_regenerate_shaded_views_from_tolerance_change(), 7);
    // The return type is spelled out because a lambda that only raises would otherwise return
    // void.
    JAM_veto = [](const std::string&) -> int { ERROR_raise(99); };
    EXPECT_EQ(XJA_UI_SHADE_set_edges_emphasis(true), 99);
    // Exceptions must not leave these functions: a raised error gives its own code, and running
    // out of memory gives 65.
    JAM_veto = [](const std::string&) -> int { throw std::bad_alloc(); };
    EXPECT_EQ(XJA_UI_SHADE_set_edges_emphasis(true), 65);
}
