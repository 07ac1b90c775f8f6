/*
 * Compares drawing sheets, loads the resulting differences files and looks at them in the viewer.
 * The files are named without a folder, which works because the fixture makes its own temporary
 * folder the default directory. The viewer tests queue a script of dialogs and steps before the
 * launch, and the launch then runs through it. Their checks read the pixel positions and the
 * number of the lines drawn, so they depend on the size of the drawing area and on the extents of
 * the small file "d".
 */
#include "corebase/cfi.h"
#include "corebase/env.h"
#include "qdutilsint/drafting/ui_cmp_dwg.h"
#include "sheetwork/qdhpgl.h"
#include "tests/drafting/sheets.h"
#include "widgetry/dialogs/mt_drawing_area.h"

namespace {
class Comparing : public Sheets {
protected:
    // folder is initialised before this body runs, so it can be created and made the default here.
    // The file "d" has one line of three classes, with the short first one starting in the middle
    // at 39, 29.
    Comparing() {
        CFI_create_directory(folder);
        CFI_set_default_directory(folder);
        // 78 by 58, so that a unit is ten pixels when all fits.
        CFI_replace_file("d", "QDHPGL 1\ncompare A B\ncommon 0 0 78 0\nfirst 39 29 40 29\nmodified 0 0 0 58\nend\n");
    }
    ~Comparing() override { CFI_delete_directory(folder); }

    // The title of the viewer once a file is loaded: its name, two spaces and the full path.
    std::string showing(const char* file) const { return viewer + ("  " + CFI_merge_filespec(folder, file)); }
    static UI_script::Act name_file(const char* step) { return {"HPGL Comparison File", {step, "press OK"}}; }
    // Looks at the first dialog in reach, so it can be used only in steps that run while the
    // viewer is on top.
    static const std::vector<AW2D_line_s>& lines() {
        return MT_find_drawing_area(MT_dialogs_in_reach()[0].get())->lines;
    }
    // Returns a step that runs later, so the numbers are captured by copy. The line sought is the
    // first of width 2, in "d" the one unique to A; the y of its end is not compared.
    static UI_script::Step first_runs(double from_x, double y, double to_x) {
        return [=] {
            const auto line = std::ranges::find(lines(), 2, &AW2D_line_s::width);
            ASSERT_NE(line, lines().end());
            EXPECT_THAT((std::array{line->from.x, line->from.y, line->to.x}),
                        testing::Pointwise(testing::DoubleNear(1e-6), {from_x, y, to_x}));
        };
    }
    const std::string folder = CFI_merge_filespec(CFI_ask_temporary_directory(), CFI_create_unique_filename());
    const char* const viewer = "Compare Drawing Viewer";
};
}  // namespace

TEST_F(Comparing, TwoSheetsDifferByTheirOwnViews) {
    ASSERT_EQ(QDHPGL_compare_drawings(sheets[0], sheets[1], "both"), 0);
    const auto file = QDHPGL_load("both");
    ASSERT_TRUE(file);
    EXPECT_EQ(file->name2, "Sheet 2");
    std::set<int> kinds;
    for (const auto& [kind, from, to] : file->lines) {
        // The position tells the class: below 100 lies the view found on the first sheet alone,
        // right of 150 the one of the second, and what remains is common.
        EXPECT_EQ(kind, from.y < 100 ? QDHPGL_first : from.x > 150 ? QDHPGL_second : QDHPGL_common);
        kinds.insert(kind);
    }
    // Without this the loop would also pass if a class were missing altogether.
    EXPECT_EQ(kinds.size(), 3);
    // A sheet compared with itself still yields a file that loads, but one without differences.
    ASSERT_EQ(QDHPGL_compare_drawings(sheets[0], sheets[0], "same"), 0);
    EXPECT_FALSE(QDHPGL_differences_found(QDHPGL_load("same").get()));
}

TEST_F(Comparing, WhatFacesHideIsOnNoSheet) {
    ASSERT_EQ(QDHPGL_compare_drawings(sheets[0], sheets[1], "both"), 0);
    const auto file = QDHPGL_load("both");
    ASSERT_TRUE(file);
    std::vector<double> upright;  // of the plate from the front
    for (const auto& [kind, from, to] : file->lines)
        if (kind == QDHPGL_first && std::abs(from.y - to.y) > 1) upright.push_back(from.x);
    const double left = MAP_model_point_to_drawing_view(elevation, {}).x;
    // The outline is 80 wide, with two inner edges 6 from either side (80 - 6 = 74). Lines of the
    // bore would add further values and fail the comparison.
    EXPECT_THAT(upright, testing::UnorderedElementsAre(left, left + 6, left + 74, left + 80));  // and no bore
}

TEST_F(Comparing, DamagedFilesAreNotLoaded) {
    // In turn: empty, another format number, no end, a missing coordinate, an enormous one, an
    // unknown class, a class without the compare line, and a quote left open.
    for (const char* text : {"", "QDHPGL 2\nend", "QDHPGL 1\ncommon 0 0 1 1\n", "QDHPGL 1\ncommon 0 0 1\nend",
                             "QDHPGL 1\ncommon 0 0 1 1e300\nend", "QDHPGL 1\ncompare A B\nthird 0 0 1 1\nend",
                             "QDHPGL 1\nfirst 0 0 1 1\nend", "QDHPGL 1\ncompare \"A end"}) {
        CFI_replace_file("bad", text);
        EXPECT_FALSE(QDHPGL_load("bad")) << text;
    }
}

TEST_F(Comparing, PressesRecentreAndZoom) {
    // The middle of "d" is drawn at 400,300. The first tap moves 410,280 there and doubles the
    // scale: 400 becomes 400 - 10*2 = 380, and 300 becomes 300 + 20*2 = 340. Recentring on 400,340
    // moves everything up by 40. Zooming out by 4 shrinks the 20 pixels to 5, so the line starts
    // at 395. Fit restores the first picture. Of the three lines two are drawn, as the modified
    // class is not offered here.
    UI_script user{{viewer, {"tap 1,1", "press Fit", shows("0 lines"), "press File Open"}},
                   name_file("set File Name d"),
                   {showing("d"),
                    {shows("Compare:   A  and  B"),
                     shows("Modified", false),
                     first_runs(400, 300, 410),
                     "tap 410,280",
                     first_runs(380, 340, 400),
                     "set Mouse Recenter",
                     shows("5)  (not now)"),
                     "tap 400,340",
                     first_runs(380, 300, 400),
                     "set Mouse Zoom Out",
                     "set Zoom Factor 4",
                     "tap 400,300",
                     first_runs(395, 300, 400),
                     "press Fit",
                     first_runs(400, 300, 410),
                     shows("2 lines"),
                     "set Unique to A off",
                     shows("1 lines"),
                     "set Common Color 216",
                     [] {
                         // With the lines unique to A switched off, the common one is left, so
                         // index 0 is the line whose colour was changed.
                         EXPECT_EQ(lines()[0].colour, (QDS::Raster::Colour{1, 1, 1}));
                     },
                     "press Cancel"}}};
    UI_CMP_DWG_launch();
}

TEST_F(Comparing, AFailedLoadKeepsTheFileAndAPlainOneHasNoClasses) {
    // Brings the modified class into the viewer, which is why "d" now shows three lines instead of
    // two.
    ENV_set_variable("QDII_ALLOW_CW_COMPARE_IN_DRAWING_COMPARE", "1");
    CFI_replace_file("plain", "QDHPGL 1\ncommon 0 0 1 1\nend");
    // After the failed load the title, the lines and the proposed name are still those of "d". The
    // file "plain" has no compare line: it is shown after a warning, with the switches for its
    // classes out of use. Its line appears although the common ones were switched off just before.
    UI_script user{
        {viewer, {"press File Open"}},
        name_file("set File Name d"),
        {showing("d"), {shows("[x] Modified Color/Width"), shows("3 lines"), "press File Open"}},
        name_file("set File Name missing"),
        {"Error", {shows("Cannot open file "), "press OK"}},
        {showing("d"), {shows("Unique to B"), shows("3 lines"), "set Common To Both off", "press File Open"}},
        {"HPGL Comparison File", {shows("File Name: d\n"), "set File Name plain", "press OK"}},
        {"Warning", {shows("plain is not a QDHPGL differences file."), "press OK"}},
        {showing("plain"),
         {shows("Common To Both  (not now)"), shows("Unique to B  (not now)"), shows("Modified", false),
          shows("1 lines"), "press Cancel"}}};
    UI_CMP_DWG_launch();
}
