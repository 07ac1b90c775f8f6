#include "qdutilsint/windows/viewports.h"

#include "tests/windows/windows.h"

using namespace testing;
using namespace QDS::CaeUtils;
using namespace ViewportUtils;

namespace {
class Viewports : public Windows, public IViewportSettings {
protected:
    Viewports() { SetViewportSettings(this); }
    void SetOption(int given, const ViewportSettingsRecord*) override { mode = given; }
    int GetOption() const override { return mode; }
    void SetLayoutViewports(int kind, const ViewportBits& bits) override { specified[kind] = bits; }
    void GetLayoutViewports(int kind, ViewportBits& bits) const override {
        if (specified.contains(kind)) bits = specified.at(kind);
    }
    int GetCurrentViewport(int kind) override { return 100 + kind; }
    int GetNextViewport(int kind) override { return 200 + kind; }
    static bool is_lit(tag_t view) { return DSS_VPORT_is_border_lit(DSS_VIEW_ask_active_vseq_of_tag(view)); }

    int mode = SelectedEachTime;
    std::map<int, ViewportBits> specified;
};
}  // namespace

TEST_F(Viewports, TheModeDecides) {
    EXPECT_EQ(GetNextDisplayViewportIndex(), 0);
    DSS_VIEW_change_work_view(split_into({"Top", "Front", "Right", "Left"})[2]);
    const std::array<int, 3> cases[] = {{1, 2, 2}, {2, 103, 203}, {3, -1, -1}};
    for (const auto [given, current, next] : cases) {
        mode = given;
        EXPECT_EQ(GetCurrentDisplayViewportIndex(), current);
        EXPECT_EQ(GetNextDisplayViewportIndex(), next);
    }
    SetViewportSettings(nullptr);
    EXPECT_EQ(GetCurrentDisplayViewportIndex(), -1);
}

TEST_F(Viewports, TheUserPointsAtOne) {
    const auto views = split_into({"Top", "Front"});
    UI_script user{
        {"",
         {"hover 0,0,0 in Top", "hover 0,0,0 in Front", [&] { EXPECT_TRUE(is_lit(views[1]) && !is_lit(views[0])); },
          "click 0,0,0 in Front", "hover 0,0,0 in Front", "click 0,0,0 in Top", "hover 0,0,0", "press Cancel"}}};
    EXPECT_EQ(GetNextDisplayViewportIndex(), 1);
    EXPECT_EQ(GetNextDisplayViewportIndex(), 0) << "a click counts where it is, not where the last motion was";
    EXPECT_EQ(GetNextDisplayViewportIndex(), -1);
    EXPECT_FALSE(is_lit(views[0]) || is_lit(views[1]));
    EXPECT_THAT(MT_dialogs_in_reach(), IsEmpty());
    EXPECT_EQ(CreateViewportSelectionDialog(nullptr), MT_CANCEL);
}

TEST_F(Viewports, AClickInAnotherWindowChoosesNone) {
    const std::string elsewhere = OM_ask_user_name(view_in(open_window()));
    UI_do("window 1");
    split_into({"Top", "Front"});
    const auto click = [&] { UI_do("click 0,0,0 in " + elsewhere); };
    UI_script user{{"", {"hover 0,0,0 in Front", click, "press Cancel"}}};
    EXPECT_EQ(GetNextDisplayViewportIndex(), -1);
}

TEST_F(Viewports, ASubviewportStandsForItsViewport) {
    struct Split : IViewManager {  // the second viewport is the views 1 and 2
        int GetSubviewportCount(int viewport) const override { return viewport == 1 ? 2 : 0; }
        int GetSubviewportOfSelection(int, const QDUI_selection_s&) const override { return 0; }
        std::vector<tag_t> GetViews(int address) const override {
            return IViewManager::GetViews(
                IsSubviewportAddress(address) ? 1 + DecodeSubviewportMessageAddress(address).index : address);
        }
    } manager;
    ViewManagerUtils::SetViewManager(&manager);
    const auto views = split_into({"Top", "Front", "Right"});
    UI_script user{
        {"",
         {"hover 0,0,0 in Front", [&] { EXPECT_TRUE(is_lit(views[1]) && is_lit(views[2])); }, "click 0,0,0 in Front"}}};
    EXPECT_EQ(GetCurrentDisplayViewportIndex(), 1);
    EXPECT_FALSE(is_lit(views[2]));
}

TEST_F(Viewports, SettingsAreCheckedAndStored) {
    specified[SideBySide] = {true, false};  // the others have none, so all fall back on the defaults
    UI_script user{
        {"Viewport Settings",
         {[] { EXPECT_THAT(UI_show().back(), Not(HasSubstr("[x]"))); }, "set Viewport Option Active in Work Viewport",
          "press Apply", [&] { EXPECT_TRUE(mode == WorkViewport && specified.size() == 1); },
          "set Viewport Option User Specified Viewport(s)", "press 2#2", "press OK"}},
        {"Warning", {[] { EXPECT_THAT(UI_show().back(), HasSubstr("No Specified Viewport Selected")); }, "press OK"}},
        {"Viewport Settings", {[&] { EXPECT_EQ(mode, WorkViewport); }, "press 1#2", "press OK"}}};
    EXPECT_EQ(CreateViewportSettingsDialog(), MT_OK);
    EXPECT_EQ(mode, SpecifiedViewports);
    EXPECT_THAT(specified[SideBySide], ElementsAre(0, 1));
    EXPECT_THAT(specified[UpperAndLower], ElementsAre(1, 0));
    EXPECT_THAT(specified[NineViews], ElementsAre(0, 0, 1, 0, 0, 1, 0, 0, 1));
}
