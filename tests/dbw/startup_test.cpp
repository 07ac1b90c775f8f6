// The first use of the dependency browser in a session, and its clients.
#include "browser_fixture.h"
#include "corebase/reg.h"
#include "tests/support/checks.h"

namespace {

// start_first adds 1 and start_second adds 10, so the sum tells which of them ran and how often.
int runs = 0;
bool ready = false;
void start_first() { ++runs; }
void start_second() {
    if (!ready) ERROR_raise(670024);
    runs += 10;
}

using BrowserStart = Browser;

TEST_F(BrowserStart, RunsEachStartUpFunctionOnceAndTriesAgainAfterAFailure) {
    DBW_client_startup_register(start_first), DBW_client_startup_register(start_second);
    EXPECT_EQ(runs, 0);
    EXPECT_THROW(DBW_create_dbw_dialog(&panel), QDS::Error::Severe);
    EXPECT_EQ(DBW_get_current_dbw(), nullptr);
    ready = true;
    DBW_create_dbw_dialog(&panel), DBW_create_dbw_dialog(&second_panel);
    // The failed attempt left 1 from start_first. Only start_second is tried again, giving 1 + 10
    // = 11; the second dialog runs neither.
    EXPECT_EQ(runs, 11);
    // Once a browser exists, a function runs as soon as it is registered, here for a second time:
    // 11 + 1 = 12.
    DBW_client_startup_register(start_first);
    EXPECT_EQ(runs, 12);
}

TEST_F(BrowserStart, TheDisplayModeLastsUntilTheNextSession) {
    const std::string key = "HKEY_CURRENT_USER\\Software\\Quadrel Solutions\\###\\@@@@\\General\\DBW\\";
    const auto stored = [&] {
        int mode = 0;
        // The -1 comes back when nothing is stored.
        REG_ask_int(key, "Detailed View Display Mode", &mode, -1);
        return mode;
    };
    DBW_store_status();
    EXPECT_EQ(stored(), -1) << "no browser yet";
    REG_store_int(key, "Detailed View Display Mode", 1);
    DBW_create_dbw_dialog(&panel);
    EXPECT_THAT(UI_show()[0], testing::HasSubstr("[x] Detailed View"));
    UI_do("press Detailed View");
    // The press changes only the browser's own mode; DBW_store_status() writes it, turning the
    // stored 1 into 0.
    EXPECT_EQ(stored(), 1);
    DBW_store_status();
    EXPECT_EQ(stored(), 0);
}

TEST_F(BrowserStart, DetailsAloneLeaveTheStoredDisplayMode) {
    const std::string key = "HKEY_CURRENT_USER\\Software\\Quadrel Solutions\\###\\@@@@\\General\\DBW\\";
    REG_store_int(key, "Detailed View Display Mode", 1);
    DBW_create_details_dialog(&panel);
    DBW_store_status();
    int mode = 0;
    REG_ask_int(key, "Detailed View Display Mode", &mode, -1);
    EXPECT_EQ(mode, 1);
}

TEST_F(BrowserStart, TheBrowserCanBeNeitherDestroyedNorUnloaded) {
    DBW_create_dbw_dialog(&panel);
    EXPECT_THROW(OM_delete_object(DBW_get_current_dbw()), QDS::Error::Exception);
    EXPECT_THROW(DBW_get_current_dbw()->unload(), QDS::Error::Exception);
    pick(make("Block"));
    EXPECT_THAT(rows(), testing::StartsWith("\n  - Block\n"));
}

TEST_F(BrowserStart, RefusesTheHundredAndFirstDialog) {
    for (int i = 0; i < 100; ++i) {
        DBW_create_dbw_dialog(&panel);
        // Each dialog is closed before the next is made, so the limit counts the dialogs created,
        // not those open at once.
        DBW_delete_dbw_dialog(&panel), panel.DeleteDialog();
    }
    EXPECT_THROW(DBW_create_dbw_dialog(&panel), QDS::Error::Severe);
}

TEST_F(BrowserStart, AClientThatLacksAFunctionIsReportedAndNeverAsked) {
    const auto interested = [](QDS::OM::Object*) { return true; };
    const int id = DBW_client_register(interested, nullptr, nullptr, nullptr);
    EXPECT_EQ(DBW_client_register(interested, nullptr, nullptr, nullptr), id + 1);
    DBW_details_client_register(interested, nullptr, nullptr);
    // One report per absent function: three for each of the two browser clients and two for the
    // details client, 3 + 3 + 2 = 8.
    EXPECT_EQ(take_assertions().size(), 8u);
    FEATURE_RECORD* block = make("Block");
    EXPECT_FALSE(DBW_can_represent_object(block)) << "no browser yet";
    pick(block);
    DBW_create_dbw_dialog(&panel);
    EXPECT_TRUE(DBW_can_represent_object(block));
    // interested accepts every object, so the false answer for the part shows that an incomplete
    // client is not asked.
    EXPECT_FALSE(DBW_can_represent_object(TAG_ask_pointer_of_tag(part)));
    EXPECT_EQ(rows(), "\n  - Block\n      Children\n      Parents\n");
}

}  // namespace
