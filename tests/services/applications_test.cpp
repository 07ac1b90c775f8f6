/*
 * Switches applications through menu commands and checks the current one, the refusals without a
 * part or when already there, and the mapping between names and ids.
 */
#include "tests/parts/folder.h"
#include "tests/support/script.h"
#include "toolshelf/ap.h"

namespace {

using Applications = PartFolder;

TEST_F(Applications, AreEnteredByTheirCommandsOnceAPartIsDisplayed) {
    std::vector<int> entered;
    const QDS::Connection connection = AP_switching().connect([&](int, int to) { entered.push_back(to); });
    EXPECT_EQ(AP_ask_application_name(), "QD_APP_NOPART");
    EXPECT_THROW(UI_do("menu Drafting Application"), UI_refused);
    CONTEXT_set_root_part(create("lid"));
    EXPECT_EQ(AP_ask_application_name(), "QD_APP_MODELING");
    UI_do("menu Drafting Application");
    EXPECT_EQ(AP_ask_application(), APP_get_id("QD_APP_DRAFTING"));
    EXPECT_THROW(UI_do("menu Drafting Application"), UI_refused);
    UI_do("menu Modeling Application");
    // The move to modelling when the part was displayed is not signalled, though the connection
    // already existed.
    EXPECT_THAT(entered, testing::ElementsAre(AP_drafting, AP_modelling));
    EXPECT_EQ(APP_get_id("QD_APP_NONE"), -1);
    for (const int id : APP_ask_application_ids()) EXPECT_EQ(APP_get_id(APP_get_name(id)), id);
}

}  // namespace
