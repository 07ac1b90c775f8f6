#include "tests/windows/windows.h"

#include "corebase/interfaces.h"
#include "qdutilsint/services/library_interfaces.h"
#include "undoledger/undo.h"
#include "widgetry/session/evt.h"

using namespace testing;

static void note_close(int reason, void* data, void*) {
    const auto* close = static_cast<MGW_close_callback_t*>(data);
    ERROR_lprintf("closing %d %d %d\n", reason, close->device_index, close->close_mode);
}

TEST_F(Windows, OpeningAndClosingTellTheListsInOrder) {
    const auto revision = TAG_ask<PART_part>(part)->GetRevision();
    const int first = open_window(note_close), second = open_window(note_close);
    EXPECT_EQ(take_heard(), "<0:0><1:2><0:0><1:3>");
    EXPECT_EQ(DSS_VIEW_ask_work_view(), work);
    EXPECT_EQ(DSS_DVC_ask_current_device(), 1);
    EXPECT_EQ(OM_ask_user_name(DSS_DVC_ask_layout_for_device(first)), "L1#1");
    EXPECT_EQ(TAG_ask<PART_part>(part)->GetRevision(), revision);

    ERROR_ask_log().clear();
    MGW_close(first, 5, false);
    EXPECT_EQ(take_heard(), "<><7:2>");
    EXPECT_THAT(ERROR_ask_log(), ElementsAre("closing 6 2 5"));
    EXPECT_THAT(DSS_DVC_GetWindows(), ElementsAre(1, second));

    MGW_callback_t beyond{MGW_LAST_REASON, second};
    MGW_callback(&beyond);
    EXPECT_EQ(MGW_create_standard(top, false, false, nullptr, nullptr), -1);
    EXPECT_EQ(take_heard(), "<0:0><1:-1>");
    EXPECT_THAT(take_assertions(), ElementsAre(HasSubstr("MGW_LAST_REASON"), "device_index != DSS_DVC_UNKNOWN_DEVICE"));
}

TEST_F(Windows, TitlesNumberTheWindowsOfOnePart) {
    EXPECT_EQ(LAYUI_ask_title(1), "bracket");
    const int other = MGW_create_standard(create_inch_part(), true, false, nullptr, nullptr);
    const int second = open_window(), third = open_window();
    EXPECT_EQ(LAYUI_ask_title(third), "bracket : 3");
    EXPECT_EQ(LAYUI_ask_title(other), "spacer");
    EXPECT_TRUE(LAYUI_ask_float(other));
    MGW_close(second, 1, false);
    EXPECT_EQ(LAYUI_ask_title(third), "bracket : 2");
}

TEST_F(Windows, OnlyTheOwnerAndTheCloseButtonCanKeepAWindow) {
    static bool veto = true;
    const auto owner = [](int, void* data, void*) -> void* {
        static_cast<MGW_close_callback_t*>(data)->continue_destroy = !veto;
        return nullptr;
    };
    MGW_add_pre_callback(owner, nullptr);
    EXPECT_THROW(MGW_add_pre_callback(owner, nullptr), QDS::Error::Severe);
    const int window =
        open_window([](int, void* data, void*) { static_cast<MGW_close_callback_t*>(data)->continue_destroy = false; });
    take_heard();
    MGW_close(window, 1, false);
    veto = false;
    LAYUI_ask_window(window)->closable = false;
    MGW_close_via_macro(window, 1);
    EXPECT_EQ(take_heard(), "");
    MGW_close(window, 1, false);
    EXPECT_FALSE(DSS_DVC_is_window(window));
    EXPECT_THAT(take_assertions(), AllOf(SizeIs(2), Each("mgw_pre_close_data.continue_destroy")));
}

TEST_F(Windows, ARewindingCloseWaitsForTheCommandToEnd) {
    const int window = open_window();
    bool lets_go = false;
    UI_script user{{"Busy", {[&] {
                        MGW_close(window, 1, true);
                        EXPECT_EQ(ERROR_ask_log().back(), "Rewind Failed. The window will not be closed.");
                        lets_go = true;
                        MGW_close(window, 1, true);
                    }}}};
    EXPECT_EQ(mtDialogExtended("", "Busy", {{MT_CANCEL_CB, [&](auto*, auto*) { return lets_go; }}}), MT_CANCEL);
    EXPECT_TRUE(DSS_DVC_is_window(window));
    EVT_finish_event();
    EXPECT_FALSE(DSS_DVC_is_window(window));
}

TEST_F(Windows, TheFocusBringsTheLayoutAlongUnlessSomethingHoldsIt) {
    const int window = open_window();
    const std::function<void(bool)> holders[] = {[](bool on) { MGW_set_top_zorder_device(on ? 1 : -1); },
                                                 [](bool on) { LAYUI_front_end().peek_and_pump = on; },
                                                 [&](bool on) { QDS::Display::StateApi::SetDisplayReady(part, !on); },
                                                 [&](bool on) { LAYUI_ask_window(window)->may_activate = !on; }};
    for (const auto& hold : holders) {
        hold(true);
        MGW_activate_window(window);
        EXPECT_EQ(DSS_DVC_GetFocusWindow(), window);
        EXPECT_EQ(DSS_VIEW_ask_work_view(), work);
        hold(false);
        MGW_activate_window(1);
    }
    take_heard();
    MGW_activate_window(window);
    EXPECT_EQ(take_heard(), "<3:1><2:2>");
    EXPECT_EQ(DSS_VIEW_ask_work_view(), view_in(window));
    EXPECT_TRUE(in_state(12));
    EXPECT_EQ(ERROR_catch("test",
                          [&] {
                              QDS::Part::ContextRestricted::ProcessDisplayedPart(part, "test",
                                                                                 [] { MGW_on_activate_view(1); });
                              return 0;
                          }),
              925403);
}

TEST_F(Windows, TheWorkWindowIsHeldOnTopUntilAnotherOpens) {
    QDS::Gateway::RegisterMGWImpl();
    auto* gateway = QDS::System::GetInterface<QDS::Gateway::IMGW>();
    MGW_allow_work_to_top_zorder(false);
    EXPECT_FALSE(gateway->MGW_set_work_to_top_zorder(true));
    EXPECT_EQ(take_heard(), "");
    MGW_allow_work_to_top_zorder(true);
    EXPECT_FALSE(gateway->MGW_set_work_to_top_zorder(true));
    EXPECT_EQ(gateway->MGW_ask_top_zorder(), 1);
    EXPECT_TRUE(in_state(128));
    open_window();
    EXPECT_EQ(take_heard(), "<2:1><8:1><9:1><2:1><0:0><1:2>");
    EXPECT_FALSE(in_state(128));
}

TEST_F(Windows, AViewIsRefusedOrFitted) {
    const int used = open_window(), empty = MGW_create_standard(part, false, false, nullptr, nullptr);
    EXPECT_FALSE(MGW_display_view_in_window(NULL_TAG, used));
    EXPECT_FALSE(MGW_display_view_in_window(top, empty));
    EXPECT_FALSE(MGW_display_view_in_window(ES_find_existing_view(create_inch_part(), "Top"), empty));
    base_Display_SetFitPercent(1.0005);
    const tag_t unseen = ES_find_existing_view(part, "Top");
    EXPECT_TRUE(MGW_display_view_in_window(unseen, empty));
    EXPECT_EQ(view_in(empty), unseen);
    EXPECT_NEAR(DSS_VIEW_ask(view_in(used)).scale / DSS_VIEW_ask(unseen).scale, 0.8, 1e-9);
    MGW_delete_views_in_window(empty);
    EXPECT_TRUE(TAG_ask_pointer_of_tag(unseen));
}

TEST_F(Windows, AnOperationLeavesTheCurrentWindowAsItWas) {
    const int window = open_window();
    const auto operation = [](int in, void* fails) {
        EXPECT_EQ(DSS_VIEW_ask_work_view(), view_in(in));
        if (fails) throw std::runtime_error("no");
        return DSS_DVC_ask_current_device();
    };
    EXPECT_EQ(MGW_do_operation_in_window(window, operation, nullptr), window);
    EXPECT_EQ(MGW_do_operation_in_window(-1, operation, nullptr), 0);
    EXPECT_THROW(MGW_do_operation_in_window(window, operation, this), QDS::Error::Severe);
    EXPECT_EQ(DSS_DVC_ask_current_device(), 1);
    EXPECT_EQ(DSS_VIEW_ask_work_view(), work);
}

TEST_F(Windows, TheWindowUsedLastTakesOverTheWork) {
    const int a = open_window(), b = open_window(), c = open_window();
    for (const int window : {b, a, c}) MGW_activate_window(window);
    const tag_t gone = view_in(c);
    MGW_delete_views_in_window(c);
    EXPECT_EQ(DSS_VIEW_ask_work_view(), view_in(a));
    EXPECT_FALSE(TAG_ask_pointer_of_tag(gone));

    CONTEXT_set_root_part(create_inch_part());
    MGW_undisplay_all_layouts_for_part(part);
    EXPECT_FALSE(view_in(a) || view_in(b));
    EXPECT_NE(CONTEXT_ask_root_part(), part);
}

TEST_F(Windows, WindowsGoWithTheirPartAndComeBackWithIt) {
    const int a = open_window(), b = open_window();
    const tag_t view = view_in(b);
    MGW_activate_window(a);
    UNDO_QD_set_mark(UNDO_visible, "Close");
    PART_close(part);
    EXPECT_THAT(DSS_DVC_GetWindows(), ElementsAre(1, a));
    EVT_finish_event();
    EXPECT_THAT(DSS_DVC_GetWindows(), ElementsAre(1));
    UNDO_undo_latest();
    EXPECT_THAT(DSS_DVC_GetWindows(), ElementsAre(1, a, b));
    EXPECT_EQ(view_in(b), view);
}

TEST_F(Windows, TheSpareWindowIsNobodysBusiness) {
    LAYUI_front_end().classic = false;
    MGW_init_layout();
    EXPECT_EQ(take_heard(), "<0:0><1:2>");
    EXPECT_THAT(DSS_DVC_GetWindows(), ElementsAre(1));
    MGW_process_focus_change(2, true);
    EXPECT_EQ(take_heard(), "");
}
