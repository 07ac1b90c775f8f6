#include "corebase/sm.h"
#include "qdutilsint/drafting/ui_dwg.h"
#include "tests/drafting/sheets.h"

namespace {
class SheetList : public Sheets {
protected:
    std::vector<tag_t> choose(UI_DWG_selection_type_e type, bool include_current, const std::vector<tag_t>& before) {
        int count = static_cast<int>(before.size());
        tag_t* chosen = count ? SM_alloc_array<tag_t>(count) : nullptr;
        std::ranges::copy(before, chosen);
        UI_DWG_create_dwg_dialog("", "Sheets", type, part, include_current, &response, &count, &chosen);
        EXPECT_EQ(count == 0, chosen == nullptr);
        const std::vector<tag_t> result(chosen, chosen + count);
        SM_free(chosen);
        return result;
    }
    int response = 0;
};
}  // namespace

TEST_F(SheetList, IsSortedByBytesAndKeepsThePreselection) {
    const tag_t small = DWG_create_drawing(part, "a", 10, 10);
    UI_script user{
        {"Sheets", {shows("Detail | [Sheet 1] | Sheet 2 | [a]"), "press OK"}},
        {"Sheets", {shows("Detail | Sheet 2 | a"), shows("<OK>", false), "set List a and Detail", "press OK"}}};
    EXPECT_THAT(choose(UI_DWG_multiple_selection, true, {small, sheets[0]}), ElementsAre(sheets[0], small));
    EXPECT_THAT(choose(UI_DWG_multiple_selection, false, {sheets[0]}), ElementsAre(sheets[2], small));
}

TEST_F(SheetList, ADoubleClickIsOkAndCancelGivesNothing) {
    UI_script user{{"Sheets", {"double-click Sheet 2", "set List Detail", "press Cancel"}}};
    EXPECT_THAT(choose(UI_DWG_single_selection, true, {sheets[0]}), ElementsAre(sheets[1]));
    EXPECT_EQ(response, MT_OK);
    EXPECT_THAT(choose(UI_DWG_single_selection, true, {sheets[0]}), IsEmpty());
    EXPECT_EQ(response, MT_CANCEL);
    EXPECT_THROW(choose(static_cast<UI_DWG_selection_type_e>(2), true, {}), QDS::Error::Exception);
}
