// The user's own palettes hold parts.
#include "application/start.h"
#include "modelstore/context.h"
#include "modelstore/part.h"
#include "modelstore/part_file.h"
#include "qdutilsint/palettes/entry_class.h"
#include "tests/palettes/palettes.h"
#include "tests/support/script.h"

namespace {

TEST_F(Palettes, APartIsPutIntoThemAndOpened) {
    const Session session;
    const std::string part = folder + "/bolt.prt";
    const tag_t sample = CONTEXT_ask_root_part();
    const tag_t bolt = PART_create("bolt", part.c_str(), PART_metric);
    ASSERT_EQ(PART_save(bolt), 0);
    PART_close(bolt);

    PAL__window_info_s* window = PAL_open_palette_file(write("bolts", "name='Bolts'").c_str());
    PAL_activate_window(window);
    {
        UI_script user{{"New Entry", {"press Cancel"}}};
        EXPECT_FALSE(PAL_create_new_entry(window, "Inferred"));
    }
    // A file that isn't there is refused, and the user chooses again.
    UI_script user{
        {"New Entry", {("set File Name " + folder + "/nut.prt").c_str(), "press OK"}},
        {"New Entry", {[] { EXPECT_THAT(UI_show(), testing::Contains(testing::HasSubstr("not found"))); }, "press OK"}},
        {"New Entry", {("set File Name " + part).c_str(), "press OK"}}};
    EXPECT_TRUE(PAL_create_new_entry(window, "Inferred"));
    UI_do("open bolt.prt");
    EXPECT_EQ(PART_ask_filename_of_part(CONTEXT_ask_root_part()), part);
    UI_do("undo");
    EXPECT_EQ(CONTEXT_ask_root_part(), sample);
}

}  // namespace
