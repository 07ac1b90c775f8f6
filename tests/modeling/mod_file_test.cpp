// Who needs a finished model is told whether there is one.
#include "qdutilsint/modeling/mod_file.h"

#include "tests/support/bracket.h"
#include "tests/support/script.h"

namespace {

// Starts each test with a fresh table. change() edits the height without running an update, so
// that mod_file_test() finds work to do.
class PendingWork : public Bracket {
protected:
    PendingWork() { mod_file_init(); }
    void change(const char* height) const { EXPECT_TRUE(EXP_edit(EXP_generic_ask_exp_of_var(part, "height"), height)); }
};

TEST_F(PendingWork, IsAnsweredByTheFirstKindThatStandsInTheWay) {
    // Delayed is answered before frozen when both are set. Their warnings differ only in the
    // capital of "Mode", and HasSubstr minds case, so the text tells which kind was found. Sketch
    // and update alone give no warning.
    const struct {
        std::vector<MOD_FILE_TYPE> set;
        const char* warning;
    } cases[] = {{{}, ""},
                 {{MOD_FILE_sketch, MOD_FILE_update}, ""},
                 {{MOD_FILE_sketch, MOD_FILE_delayed}, "Delayed Update Mode"},
                 {{MOD_FILE_delayed, MOD_FILE_frozen}, "Delayed Update Mode"},
                 {{MOD_FILE_frozen}, "Delayed Update mode"}};
    for (const auto& [set, warning] : cases) {
        mod_file_init();
        for (const MOD_FILE_TYPE type : set) mod_file_set(type);
        // A copy of the four entries, to show that asking does not change the table.
        const std::vector<int> before(mod_file_table(), mod_file_table() + 4);
        const auto look = [&] { EXPECT_THAT(UI_show().back(), testing::HasSubstr(warning)); };
        if (*warning) {
            // A dialog is expected only where there is a warning; the user can do no more than
            // press OK, and the result is true because something stands in the way.
            const UI_script user{{"Export", {look, "press OK"}}};
            EXPECT_TRUE(mod_file_test("Export"));
        } else {
            EXPECT_FALSE(mod_file_test("Export"));
        }
        EXPECT_EQ(std::vector<int>(mod_file_table(), mod_file_table() + 4), before);
    }
}

TEST_F(PendingWork, IsDoneFirstAndTakenBackWhereItFails) {
    for (const MOD_FILE_TYPE type : {MOD_FILE_sketch, MOD_FILE_update}) {
        mod_file_init();
        mod_file_set(type);
        // This edit can be built, so the test does the pending update itself and leaves the list
        // empty.
        change("20");
        EXPECT_FALSE(mod_file_test("Export"));
        EXPECT_TRUE(UPDATE_is_list_empty());
        change("90");  // too much for the blend
        EXPECT_TRUE(mod_file_test("Export"));
        EXPECT_FALSE(UPDATE_is_list_empty());  // it is still pending
        // Replaces the failing value while it is pending, so the update succeeds and the next kind
        // starts from a sound bracket.
        change("12");
        EXPECT_FALSE(mod_file_test("Export"));
    }
}

TEST_F(PendingWork, IsOfFourKindsOnly) {
    // The kinds run from 0 to 3, so these values lie just below, just above and far outside the
    // table. Setting them is ignored and their status reads 0.
    for (const int other : {-1, 4, 1000}) {
        mod_file_set(static_cast<MOD_FILE_TYPE>(other));
        EXPECT_EQ(mod_file_ckstatus(static_cast<MOD_FILE_TYPE>(other)), 0);
    }
    // The expected vector holds four zeros, so no neighbouring entry was written either.
    EXPECT_EQ(std::vector<int>(mod_file_table(), mod_file_table() + 4), std::vector<int>(4));
    mod_file_set(MOD_FILE_frozen);
    EXPECT_EQ(mod_file_ckstatus(MOD_FILE_frozen), 1);
    mod_file_clear(MOD_FILE_frozen);
    EXPECT_EQ(mod_file_ckstatus(MOD_FILE_frozen), 0);
}

}  // namespace
