#include "groupaid/ui_assy.h"
#include "tests/parts/folder.h"
#include "tests/support/script.h"
#include "widgetry/dialogs/mt_dialog.h"

namespace {

using OpenDisplayPart = PartFolder;

TEST_F(OpenDisplayPart, IsOneStepAndSaysWhatWentWrong) {
    create("lid");
    save_all();
    close_all();
    UI_script user{{"Open", {"press OK"}}};
    EXPECT_FALSE(UI_ASSY_open_display_part(file("gone.prt")));
    EXPECT_EQ(UNDO_QD_ask_latest_mark(), UNDO_no_mark);
    const tag_t part = UI_ASSY_open_display_part(file("lid.prt"));
    EXPECT_TRUE(part);
    EXPECT_EQ(CONTEXT_ask_root_part(), part);
    UI_do("undo");
    EXPECT_FALSE(CONTEXT_ask_root_part());
}

TEST_F(OpenDisplayPart, WaitsForOpenDialogs) {
    EXPECT_TRUE(UI_PAL_check_safe_to_open_part(file("lid.prt")));
    const auto refused = [&] { EXPECT_FALSE(UI_PAL_check_safe_to_open_part(file("lid.prt"))); };
    UI_script user{{"Hole", {refused}}, {"Open", {"press OK"}}, {"Hole", {"press Cancel"}}};
    mtDialogExtended("", "Hole", {});
}

}  // namespace
