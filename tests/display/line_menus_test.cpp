// The menus of line widths and fonts: their rows, and the way from row to value and back.
#include <gmock/gmock.h>

#include "corebase/error.h"
#include "qdutilsint/display/DisplayUI_LineFontUI.h"
#include "qdutilsint/display/DisplayUI_LineWidthUI.h"
#include "tests/support/checks.h"

using namespace QDS;
using namespace QDS::DisplayUI;
using testing::ElementsAre;

// Returns the rows by value, so they remain usable when the menu was a temporary.
static MT_options_s rows_of(const auto& menu) {
    MT_options_s options;
    menu->GetOptions(options);
    return options;
}
// Collects the value of each row and checks on the way that the value leads back to the same row
// and counts as available. Two rows with one value would fail here.
static std::vector<int> values_of(const auto& menu) {  // each leads back to its row
    std::vector<int> values(menu->GetNumItems());
    for (int row = 0; row < menu->GetNumItems(); ++row) {
        menu->GetValue(row, &values[row]);
        EXPECT_EQ(menu->GetItemIndex(values[row]), row);
        EXPECT_TRUE(menu->IsValueAvailable(values[row]));
    }
    return values;
}
// The factories return bare pointers that the caller must delete; this does it at the end of the
// test or statement.
template <class T> static std::unique_ptr<T> own(T* menu) { return std::unique_ptr<T>(menu); }

// Rows 0 and 1 hold -1 and INT_MAX, so the nine widths 5 to 13 stand in rows 2 to 10. An old thin
// width has no row of its own and is shown in row 2.
TEST(LineWidthMenu, NineWidthsFollowTheSpecialEntries) {
    const auto menu = own(LineWidthUIFactory::GetEditObjPrefWidthUI(LineWidthUI_nine, nullptr));
    EXPECT_THAT(values_of(menu), ElementsAre(-1, INT_MAX, 5, 6, 7, 8, 9, 10, 11, 12, 13));
    EXPECT_EQ(menu->GetItemIndex(RM_legacy_thin), 2);
    EXPECT_EQ(rows_of(menu).labels[10], "2.00 mm");
    EXPECT_EQ(rows_of(menu).bitmaps[2], "line_width1_small");
    // The style changes the labels, not the values: the same row now tells which width it maps to.
    menu->SetStyle(0);
    EXPECT_EQ(rows_of(menu).labels[2], "Maps to 0.13 mm");
    int width = 0;
    // Row 11 is one past the end. The answer is the last width, 13, along with one assertion,
    // which has to be taken here and counted.
    EXPECT_EQ(menu->GetValue(11, &width), ILineWidthUI::width_entry);
    EXPECT_EQ(width, 13);
    EXPECT_EQ(take_assertions().size(), 1);
}

// The values don't follow the rows: thin is 2, normal 0 and thick 1. The thickest width leads to
// the last row, and INT_MAX is unavailable because this menu has no such entry.
TEST(LineWidthMenu, LegacyWidthsGoFromThinToThick) {
    const auto menu = own(LineWidthUIFactory::GetEditObjWidthUI(LineWidthUI_legacy, nullptr));
    EXPECT_THAT(rows_of(menu).labels, ElementsAre("##14No Change", "Thin Width", "Normal Width", "Thick Width"));
    EXPECT_THAT(values_of(menu), ElementsAre(-1, 2, 0, 1));
    EXPECT_EQ(menu->GetItemIndex(RM_thickest), 3);
    EXPECT_FALSE(menu->IsValueAvailable(INT_MAX));
}

// In a view, 0 stands for Original and the widths are 3, 1 and 2, so a value from the edit menu
// can't be used here unchanged.
TEST(LineWidthMenu, ViewsAndAnnotationsHaveTheirOwnNumbersAndBitmaps) {
    const auto view = own(LineWidthUIFactory::GetViewWidthUI(LineWidthUI_legacy, NULL_TAG, true, 2));
    EXPECT_THAT(values_of(view), ElementsAre(0, 3, 1, 2));
    EXPECT_EQ(rows_of(view).labels[0], "##52Original");
    EXPECT_THAT(rows_of(own(AnnotUI::LineWidthUIFactory::GetTextUI())).bitmaps,
                ElementsAre("dui_letter_thin", "dui_letter_normal", "dui_letter_thick"));
    // Nine widths share the letter bitmaps of the three: row 2 has the thin one and row 6 already
    // the thick one.
    const MT_rows nine = rows_of(own(AnnotUI::LineWidthUIFactory::GetTextUI({.type = LineWidthUI_nine}))).bitmaps;
    EXPECT_EQ(nine[2], "dui_letter_thin");
    EXPECT_EQ(nine[6], "dui_letter_thick");
}

// Each bit of the mask admits one row. Without bit 1, as in 6 | phantom, the row for -1 is
// missing. The value isn't simply the bit's position: solid, bit 3, gives 1 and phantom, bit 5,
// gives 3, but eighth, bit 10, gives 11.
TEST(LineFontMenu, RowsFollowTheMaskAndTheOrder) {
    constexpr unsigned solid = 8, phantom = 32, eighth = 1024;
    const struct {
        LineFontUICreationOptions_t options;
        std::vector<int> values;
    } cases[] = {{{.font_options = 7 | solid | eighth}, {-1, INT_MAX, 0, 1, 11}},
                 {{.font_options = 6 | phantom}, {INT_MAX, 0, 3}},
                 {{.font_options = 7 | solid, .no_change_index = 1, .origin_index = 0}, {INT_MAX, -1, 0, 1}}};
    // Taken by copy, because the expected values are extended for the second menu.
    for (auto [options, values] : cases) {
        EXPECT_EQ(values_of(own(LineFontUIFactory::GetUI(options, nullptr, false))), values);
        // The inheriting menu has the same rows behind one more at the front, whatever order the
        // options ask for.
        values.insert(values.begin(), RM_font_inherit);
        EXPECT_EQ(values_of(own(LineFontUIFactory::GetInheritUI(options, nullptr, false))), values);
    }
}

TEST(LineFontMenu, LendsItsLabelsAndRefusesAWrongOrder) {
    // Mask 10 is 8 | 2, hence two rows. The labels belong to the menu, so the test frees none and
    // must read them while the menu lives.
    const auto menu = own(LineFontUIFactory::GetUI({.use_original_label = true, .font_options = 10}, nullptr, false));
    char **labels, **bitmaps;
    ASSERT_EQ(menu->GetFontOptionLabelsAndBmps(labels, bitmaps), 2);
    EXPECT_STREQ(labels[0], "Original");
    EXPECT_FALSE(menu->IsValueAvailable(RM_font_invisible));
    EXPECT_EQ(menu->GetItemIndex(RM_font_no_change), 0);
    // An index for the origin row alone is refused, whereas the pair of 1 and 0 was accepted in
    // the test above.
    EXPECT_THROW(LineFontUIFactory::GetUI({.font_options = 7, .origin_index = 0}, nullptr, false), Error::Exception);
}
