// Information > Point and Information > Other > Modelling.
#include "qdutilsint/information/point_info.h"

#include "application/start.h"
#include "corebase/libraries.h"
#include "modelaid/kernel_files.h"
#include "qdutilsint/modeling/wrap_geometry.h"
#include "scriptrec/jam.h"
#include "tests/drafting/sheets.h"
#include "tests/support/two_parts.h"
#include "toolshelf/listwin.h"
#include "widgetry/trees/uifw_navigator.h"

using testing::Contains;
using testing::MatchesRegex;
using testing::SizeIs;
using testing::StartsWith;

namespace {

// A UI_script holds the user's answers, one entry for each time the Point dialog opens, and
// MODL_ui_info_point opens it again after OK until an entry presses Cancel. The tests then read
// the list window and the journal. They also check that the points asked about leave nothing
// behind in the part, and that an assembly and its units are respected. Two further tests cover
// the modelling information and the start of an add-on library.
class PointInformation : public Sheets {
protected:
    const Session session;
};

TEST_F(PointInformation, ListsOnePointAfterTheOtherAndLeavesNone) {
    DWG_display_model();
    EXPECT_EQ(UPDATE_do_update(), 0);
    // Marked as saved after the update, so that a modified part at the end can only come from the
    // dialog. The list of entities is taken here for the same reason.
    TAG_ask<PART_part>(part)->SetSaved(true);
    const auto objects = RM_ask_entities_of_part(part);
    // Runs as a step of the script, so it sees the count while the dialog is open: 0 there, and 1
    // again once the command has ended.
    const auto look = [] { EXPECT_EQ(UIFW_ask_uifw()->own_commands, 0); };
    const UI_script user{
        {"Point", {look, "set X 10", "set Y 20", "press OK"}},
        {"Point", {"set Type Arc/Ellipse/Sphere Center", "pick Extrude(3) top / Hole(4) wall", "press OK"}},
        {"Point", {"press Cancel"}}};
    JAM_ask_journal().clear();
    MODL_ui_info_point(nullptr);
    // One entry for each OK; the Cancel that ends the script adds none.
    EXPECT_THAT(JAM_ask_journal(), Contains(StartsWith("OrvaneOpen.Information.DisplayPointDetails")).Times(2));
    EXPECT_THAT(LISTWIN_ask_lines(), Contains(MatchesRegex("Point +XC = 10.00000 mm +X = 10.00000 mm")));
    EXPECT_THAT(LISTWIN_ask_lines(), Contains(MatchesRegex("Point +XC = 20.00000 mm +X = 20.00000 mm")));
    // Updated before comparing, so that work still waiting for an update is done when the entities
    // are counted.
    EXPECT_EQ(UPDATE_do_update(), 0);
    EXPECT_EQ(RM_ask_entities_of_part(part), objects);
    EXPECT_FALSE(PART_ask_modified(part));
    EXPECT_EQ(UIFW_ask_uifw()->own_commands, 1);
}

TEST_F(PointInformation, AnOffsetCountsOnceHoweverOftenItIsAskedFor) {
    // The second dialog is confirmed untouched. It must give 5 + 10 = 15 again, not 25 from adding
    // the offset to the last result.
    const UI_script user{{"Point", {"set X 5", "set Offset Rectangular", "set Delta X 10", "press OK"}},
                         {"Point", {"press OK"}},
                         {"Point",
                          {"pick Extrude(3) top / Hole(4) wall", "set Offset Along Vector",
                           "pick Extrude(3) side 1 / top", "set Distance 3", "press OK"}},
                         {"Point", {"press OK"}},
                         {"Point", {"press Cancel"}}};
    MODL_ui_info_point(nullptr);
    EXPECT_THAT(LISTWIN_ask_lines(), Contains(MatchesRegex("Point +XC = 15.00000 mm.*")).Times(2));
    // The hole's centre is at 20, and 3 along the edge leads to 17 or 23 depending on which way
    // the edge runs. Counted twice, the offset would give 14 or 26.
    EXPECT_THAT(LISTWIN_ask_lines(), Contains(MatchesRegex("Point +XC = (17|23).00000 mm.*")).Times(2));
}

class PointInAssembly : public TwoParts {
protected:
    PointInAssembly() : TwoParts(PART_english) {}
    const Session session;
};

TEST_F(PointInAssembly, IsListedWhereTheUserSeesIt) {
    const UI_script user{{"Point", {"set Reference Absolute - Work Part", "set X 1", "press OK"}},
                         {"Point", {"press Cancel"}}};
    MODL_ui_info_point(nullptr);
    EXPECT_THAT(LISTWIN_ask_lines(), Contains(MatchesRegex("Point +XC = 1.00000 in +X = 1.00000 in")));
    // Z was not entered. The 1.96850 in are 50 mm / 25.4, the height at which the work part sits
    // in the assembly.
    EXPECT_THAT(LISTWIN_ask_lines(), Contains(MatchesRegex(" +ZC = 1.96850 in +Z = 1.96850 in")));
}

TEST(ModelingInformation, TellsOfTheJournalWhileThereIsOne) {
    MODL_ui_info_modelling();
    EXPECT_THAT(LISTWIN_ask_lines(), SizeIs(5));
    EXPECT_THAT(LISTWIN_ask_lines()[2], MatchesRegex("Zelt Version               = [0-9]+\\.[0-9]+ \\([0-9]+\\)"));
    MODL_kernel_files().journal = "kernel.log";
    // Without this, the five lines from before would stay and index 5 would be the first line of
    // the second listing.
    LISTWIN_clear();
    MODL_ui_info_modelling();
    EXPECT_EQ(LISTWIN_ask_lines().at(5), "Journal File Name          = kernel.log");
}

TEST(WrapGeometry, IsStartedOnceWhereItIsInstalled) {
    // Asked before the entry is offered. The refusal must not be remembered, as the same product
    // starts further down.
    EXPECT_FALSE(AUTOMTIV_init_ui(AUTOMTIV_wrap_geometry));
    int starts = 0;
    SYS_offer_entry<void()>("Autowrapint", "AUTOWRAPINT_initialize", [&] { ++starts; });
    // Another product is refused although the entry exists by now, and the count at the end shows
    // that it started nothing.
    EXPECT_FALSE(AUTOMTIV_init_ui(static_cast<AUTOMTIV_product_t>(1)));
    EXPECT_TRUE(AUTOMTIV_init_ui(AUTOMTIV_wrap_geometry));
    EXPECT_TRUE(AUTOMTIV_init_ui(AUTOMTIV_wrap_geometry));
    EXPECT_EQ(starts, 1);
}

}  // namespace
