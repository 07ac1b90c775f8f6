// The menu of analyses that follow a command.
#include "qdutilsint/services/confirm_upon_apply.h"

#include <gmock/gmock.h>

#include "corebase/error.h"
#include "corebase/om_functions.h"
#include "corebase/sm.h"
#include "tests/support/checks.h"
#include "tests/support/script.h"
#include "widgetry/dialogs/mt_codes.h"

using testing::ElementsAre;

namespace {

std::vector<void*> calls;
// Action that logs the argument it gets, so that calls has one element per run.
void* note(void* argument) {
    calls.push_back(argument);
    return nullptr;
}

// The call allocates the array, so it is copied and then freed here.
std::vector<int> ask_flags() {
    int count = 0, *flags = nullptr;
    UI_APPLY_ask_sens_entries(&count, &flags);
    const std::vector<int> result(flags, flags + count);
    SM_free(flags);
    return result;
}

TEST(ConfirmUponApply, TheTableKeepsNamesWithTheirFlags) {
    UI_APPLY_use_default_table();
    const UI_APPLY_action_table_s more[] = {{"Draft", note}, {"Interference", note}};
    UI_APPLY_append_entries(2, more);
    // The table has five entries by now, and the fifth keeps its flag of 1: 1, 0, 1, 0, 1.
    // Removing the Interference at index 0 moves the rest down, which leaves 0, 1, 0, 1 and the
    // appended Interference at index 3.
    const int flags[] = {1, 0, 1, 0};
    UI_APPLY_set_sens_entries(4, flags);
    EXPECT_EQ(UI_APPLY_ask_entry({"Examine Geometry", nullptr}), 1);
    UI_APPLY_remove_entries(1, &more[1]);  // the first of that name only
    EXPECT_THAT(ask_flags(), ElementsAre(0, 1, 0, 1));
    EXPECT_EQ(UI_APPLY_ask_entry(more[1]), 3);
    EXPECT_EQ(UI_APPLY_ask_entry({"Area", nullptr}), -1);
}

TEST(ConfirmUponApply, TheTableHoldsTwenty) {
    const std::vector<UI_APPLY_action_table_s> many(25, {"Draft", note});
    UI_APPLY_append_entries(25, many.data());
    // The surplus five are dropped with a single assertion.
    EXPECT_EQ(ask_flags().size(), 20);
    EXPECT_THAT(take_assertions(), ElementsAre("n <= UI_APPLY_MAX_TABLE_ENTRIES"));
}

TEST(ConfirmUponApply, ActionsRunUntilTheUserLeaves) {
    const std::string long_name(500, 'x');
    const UI_APPLY_action_table_s entries[] = {{"Draft", note}, {"Gap", note}, {long_name.c_str(), note}};
    UI_APPLY_append_entries(3, entries);
    EXPECT_EQ(UI_APPLY_get_nth_table_entry(), nullptr);
    // Two flags for three entries switch off Gap and leave the third as it was. The menu opens
    // again after each action, so one call goes through all three script entries.
    const int flags[] = {1, 0};
    UI_APPLY_set_sens_entries(2, flags);
    int argument = 0;
    const char* title = "Confirm Upon Apply";
    {
        const UI_script user{
            {title, {"press Draft"}},
            {title, {[] { EXPECT_THAT(UI_show().back(), testing::HasSubstr("<Gap>  (not now)")); }, "press Draft"}},
            {title, {"press Back"}}};
        EXPECT_EQ(UI_APPLY_confirm_menu(&argument), MT_BACK);
    }
    EXPECT_THAT(calls, ElementsAre(&argument, &argument));
    EXPECT_STREQ(UI_APPLY_get_nth_table_entry(), "Draft");
    // The name of 500 letters is registered under its first 399.
    EXPECT_TRUE(OM_lookup_function(long_name.substr(0, 399)));

    // The action is looked up by name when it is pressed, so withdrawing the function makes the
    // menu fail although the entry was appended with note.
    OM_declare_function("Draft", nullptr);
    const UI_script user{{title, {"press Draft"}}};
    EXPECT_EQ(ERROR_catch("test",
                          [] {
                              UI_APPLY_confirm_menu(nullptr);
                              return 0;
                          }),
              580124);
    UI_APPLY_remove_entries(1, entries);
    EXPECT_EQ(UI_APPLY_get_nth_table_entry(), nullptr);  // not the entry that took its place
}

}  // namespace
