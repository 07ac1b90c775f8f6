// The listing and information windows, as the user reads them.
#include <gmock/gmock.h>

#include "toolshelf/info_window.h"
#include "toolshelf/listwin.h"
#include "userwords/user.h"

using QDS::Gateway::InfoWindow;
using testing::ElementsAre;

TEST(ListingWindow, BreaksLinesAtLineFeedsAndBetweenCharacters) {
    std::string full;
    for (std::size_t i = 0; i < LISTWIN_columns; ++i) full += "ä";
    listUIprintf("%d holes\n\nin all\n", 2);
    listUIaddLine("");
    base_ListWin_OutputFixed(full);
    base_ListWin_OutputFixed(full + "ö");
    EXPECT_THAT(LISTWIN_ask_lines(), ElementsAre("2 holes", "", "in all", "", full, full, "ö"));
    EXPECT_THAT(UI_take_answers(), testing::StartsWith("2 holes\n\nin all\n\nä"));
}

TEST(InformationWindow, ShowsWhatIsNewAtEachFlush) {
    const auto document = InfoWindow::GetDocument();
    document->BeginSection("part", "Bracket");
    document->AddRow({"Größe", "80"});
    document->AddRow({"Material", "Steel"});
    document->BeginSection("notes", "Notes");
    document->AddText("one\ntwo");
    document->EndSection("part");
    document->AddText("End");
    EXPECT_EQ(UI_take_answers(), "");
    InfoWindow::Flush(0);
    EXPECT_EQ(UI_take_answers(), "Bracket\n  Größe     80\n  Material  Steel\n  Notes\n    one\n    two\nEnd\n");

    document->AddText("More");
    InfoWindow::Flush(0);
    EXPECT_EQ(UI_take_answers(), "More\n");
    InfoWindow::Open(true, true);
    document->AddText("Anew");
    EXPECT_THAT(InfoWindow::GetLines(), ElementsAre("Anew"));
}
