/*
 * Checks how a position on a drawing sheet leads to a view, an arc or a row in a list of views.
 * The sheets and the views plan and elevation come from the shared fixture, and the tests add
 * views or change facts about them to move the borders of the search. Positions are sheet
 * coordinates except where a test converts them to check the mapping. Several tests switch to the
 * model display at their end, because the picks must then find nothing.
 */
#include "qdutilsint/drafting/drf_pick.h"
#include "qdutilsint/update/bui_util.h"
#include "tests/drafting/sheets.h"
#include "undoledger/ki.h"
#include "viewkit/view.h"
#include "widgetry/session/interlocks.h"

using namespace QDS;

namespace {
class SheetPicks : public Sheets {
protected:
    // Compares the result of the search with the highlighting of the view it found, so each use
    // also checks that the two agree. The number of the view stays in the fixture for a test to
    // read afterwards.
    tag_t view_at(double x, double y, int mode, int excluded = DRF_no_list) {
        double position[] = {x, y};
        tag_t view;
        const int found = drf_Pick_PosToDrawingView(mode, position, 1, excluded, &number, &view);
        EXPECT_EQ(found, DSS_HILT_is_highlighted(view));
        return view;
    }
    int number = -1;
};
}  // namespace

TEST_F(SheetPicks, APositionIsMappedOntoTheSheet) {
    // One position on either side of the sheet's edge at 297. Both are mapped back to sheet
    // coordinates, but just the first counts as being in the drawing.
    for (const double x : {290, 300}) {
        const Math::Point3 pointer = MAP_abs_to_vdc(DSS_VIEW_ask_work_vseq(), {x, 20, 0});
        double position[] = {pointer.x, pointer.y}, on_sheet[2];
        int view;
        EXPECT_EQ(drf_Pick_PosInDrawing(position, &view, on_sheet), x < 297);
        EXPECT_THAT(on_sheet, testing::Pointwise(testing::DoubleNear(1e-9), {x, 20.0}));
    }
    DWG_display_model();
    // With the model displayed the answer is 0 before any of the pointers is needed.
    EXPECT_EQ(drf_Pick_PosInDrawing(nullptr, nullptr, nullptr), 0);
    EXPECT_EQ(view_at(90, 140, 0), NULL_TAG);
}

TEST_F(SheetPicks, TheViewAroundAPositionGoesBeforeTheNearest) {
    EXPECT_EQ(view_at(90, 70, DRF_only_inside), elevation);
    EXPECT_EQ(number, 2);
    // The point lies in no view: the strict mode finds none, while mode 0 falls back on the
    // nearest, plan.
    EXPECT_EQ(view_at(290, 200, DRF_only_inside), NULL_TAG);
    EXPECT_EQ(view_at(290, 200, 0), plan);
    // Where views overlap, the position decides within two units: 99 still belongs to plan, 101 to
    // the added view.
    const tag_t overlapping = DWG_add_member_view(sheets[0], "Over", {}, 1, {110, 140, 0});
    EXPECT_EQ(view_at(99, 140, 0), plan);
    EXPECT_EQ(view_at(101, 140, 0), overlapping);
    // At this scale the view has practically no size, so a hit two units from its centre comes
    // from the margin alone.
    const tag_t small = DWG_add_member_view(sheets[0], "Small", {}, 0.001, {110, 160, 0});  // its margin stays
    EXPECT_EQ(view_at(108, 158, 0), small);
    EXPECT_EQ(view_at(99, 160, 0), plan);
}

TEST_F(SheetPicks, ListsStatesAndBreaksNarrowTheSearch) {
    KI_scratch_list excluded;
    ASSERT_EQ(KI_ptinli(excluded.number, {plan}), 0);
    // The position lies in plan, but as plan is on the excluded list, the nearest remaining view
    // is taken.
    EXPECT_EQ(view_at(90, 140, 0, excluded.number), elevation);
    DWG_facts(plan).member_state = 1;
    EXPECT_EQ(view_at(90, 140, 0), elevation);
    EXPECT_EQ(view_at(90, 140, DRF_also_hidden), plan);
    // A broken view is found through its breaks: a position in the break gives elevation itself,
    // and its own former area no longer counts.
    DWG_facts(elevation).breaks = {DWG_ask_views_of_drawing(sheets[1])[1]};
    EXPECT_EQ(view_at(200, 140, DRF_only_inside), elevation);
    EXPECT_EQ(view_at(90, 70, DRF_only_inside), NULL_TAG);
}

// Seen from above, the half axis of 20 is shortened to 20 * cos 60° = 10, the same as the other
// one, so the ellipse looks like a circle in plan but not in elevation. A true arc is accepted
// even from the side, a parabola is not.
TEST_F(SheetPicks, AnEllipseIsAnArcWhereItLooksRound) {
    const double half_root_3 = std::sqrt(0.75);  // its long axis is tilted by 60 degrees
    tag_t tilted = add(Zelt::ellipse({{}, {0.5, 0, half_root_3}, {0, 1, 0}, {-half_root_3, 0, 0.5}}, 20, 10));
    tag_t ring = add(Zelt::arc({}, 5)), bowl = add(Zelt::parabola({}, 2, -5, 5));
    const auto accepts = [](tag_t& object, tag_t view) {
        QDUI_selection_s selection{.gesture = {.vseq = DSS_VIEW_ask_active_vseq_of_tag(view)}};
        return drf_Pick_FilterArcs(&object, nullptr, nullptr, &selection);
    };
    EXPECT_TRUE(accepts(tilted, plan));
    EXPECT_FALSE(accepts(tilted, elevation));
    EXPECT_TRUE(accepts(ring, elevation));
    EXPECT_FALSE(accepts(bowl, plan));
    DWG_display_model();
    EXPECT_FALSE(accepts(tilted, DSS_VIEW_ask_work_view()));
}

TEST_F(SheetPicks, AClickOnTheSheetSelectsTheRowOfItsView) {
    const smUI_state drafting(smUI_on_drawing);
    // The empty row at the end closes the array and is not counted in the 2.
    bui_View_row_s rows[] = {{plan, "Plan"}, {elevation, "Elevation"}, {}};
    bui_View_list_s list{rows, 0, 2, true};
    QDUI_selection_s places{.mask = GIT_GCB_SINGLE_POSITION, .callback = [&](auto* dialog, auto* pick) {
                                bui_View_SelectViewInList(dialog, &list, pick);
                            }};
    int row = -1;
    // The first click, at 400, is beyond the sheet and brings a message instead of a row. The
    // second falls into elevation, the second row, so row ends as 1.
    UI_script user{
        {"Views", {"click 400,70,0"}}, {"View Information", {"press OK"}}, {"Views", {"click 90,70,0", "press OK"}}};
    mtDialogExtended("", "Views", {{MT_LIST, "View", &row, MT_rows{"Plan", "Elevation"}}, {MT_SELECTION, "", &places}});
    EXPECT_EQ(row, 1);
}
