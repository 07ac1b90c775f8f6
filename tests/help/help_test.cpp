// The help contexts of the open dialogs, reached directly and by libraries that aren't linked.
#include "qdutilsint/help/help.h"

#include <gmock/gmock.h>

#include "corebase/error.h"
#include "corebase/interfaces.h"
#include "qdutilsint/services/library_interfaces.h"

using namespace QDS;

// A HELP_context object pushes its name and pops it at the end of its scope. The debug state
// writes every step to the log, which is how the hidden ones can be checked.
TEST(Help, TheLatestContextCounts) {
    HELP_set_context_debug_state(1);
    EXPECT_EQ(HELP_kq_ask_current_context(), nullptr);
    HELP_push_context("block");
    {
        const HELP_context dialog("hole");
        EXPECT_STREQ(HELP_kq_ask_current_context(), "hole");
    }
    HELP_push_context("slot");
    // The argument is the stack's own text, and a primary context clears the stack before it is
    // pushed. The name must therefore survive the clearing.
    HELP_push_primary_context(HELP_kq_ask_current_context());
    EXPECT_STREQ(HELP_kq_ask_current_context(), "slot");
    EXPECT_EQ(HELP_kq_pop_context(), 1);
    // The earlier block went with the clearing, so a second pop finds nothing and says so with 0.
    EXPECT_EQ(HELP_kq_pop_context(), 0);
    EXPECT_THAT(ERROR_ask_log(),
                testing::ElementsAre("HELP_push_context: push = block", "HELP_push_context: push = hole",
                                     "HELP_pop_context: pop = hole", "HELP_push_context: push = slot",
                                     "HELP_clear_context", "HELP_push_context: push = slot",
                                     "HELP_pop_context: pop = slot", "HELP_pop_context: EMPTY STACK"));
}

TEST(LibraryInterfaces, OtherLibrariesReachTheHelpContexts) {
    auto* library = System::GetInterface<System::ILibQdutilsint>();
    ASSERT_NE(library, nullptr);
    library->HELP_push_context("a"), library->HELP_push_context("b");
    EXPECT_STREQ(HELP_kq_ask_current_context(), "b");
    library->HELP_pop_context();
    EXPECT_STREQ(HELP_kq_ask_current_context(), "a");
    library->HELP_push_primary_context("c");
    EXPECT_STREQ(HELP_kq_ask_current_context(), "c");
    // One pop is enough here, because the primary context has replaced the one below it.
    library->HELP_pop_context();
}

// One interface is there from the start, the other two only after their registration, so the null
// checks must come first. Registering again must keep the object, since callers may hold its
// pointer.
TEST(LibraryInterfaces, TheGatewaysAreThereOnceRegistered) {
    EXPECT_NE(System::GetInterface<CamUI::IMOMTCL>(), nullptr);
    EXPECT_EQ(System::GetInterface<Gateway::IMGW>(), nullptr);
    EXPECT_EQ(System::GetInterface<Gateway::ILibQdutilsint>(), nullptr);
    Gateway::RegisterMGWImpl(), Gateway::RegisterLibQdutilsintImpl();
    auto* windows = System::GetInterface<Gateway::IMGW>();
    ASSERT_NE(windows, nullptr);
    EXPECT_EQ(windows->MGW_ask_top_zorder(), -1);
    Gateway::RegisterMGWImpl();
    EXPECT_EQ(System::GetInterface<Gateway::IMGW>(), windows);
    EXPECT_NE(System::GetInterface<Gateway::ILibQdutilsint>(), nullptr);
}
