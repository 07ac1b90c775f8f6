// The toolbar's buttons for the curvature of curves.
#include "qdutilsint/analysis/curvature_combs.h"

#include "application/sample_part.h"
#include "corebase/error.h"
#include "corebase/sm.h"
#include "qdutilsint/analysis/launchers.h"
#include "scriptrec/jam.h"
#include "shapeops/ao_draw.h"
#include "tests/support/model.h"
#include "tests/support/script.h"
#include "undoledger/undo.h"
#include "viewkit/dss_hilt.h"
#include "widgetry/menus/mb.h"
#include "widgetry/selection/pscm.h"

using namespace QDS;
using testing::ElementsAre;
using testing::SizeIs;

namespace {

// Presses the toolbar's buttons for combs, peaks and inflections on selected curves and checks
// which analyses are made, changed or left alone. Tests choose curves with select(), call the
// button's function directly and read the outcome as text from shown(). Undo steps, failing
// operations and the gathering of curves from a selection are covered too. The selection outlives
// a press, so some tests press several times after one select().
class CombButtons : public Model {
protected:
    CombButtons() {
        part = create_shapes_part();
        CONTEXT_set_root_part(part);
        ring = find("ring"), oval = find("oval"), rail = find("rail");
    }
    // Empties the list first, so the given curves replace the selection instead of adding to it.
    static void select(const std::vector<const RM_entity*>& curves) {
        PSCM_remove_all_objects(-1);
        for (const RM_entity* curve : curves) PSCM_tag_selected(curve->tag());
    }
    // Lists the switches that are on, always in this order and each followed by a space. "none"
    // means that the curve has no analysis, while an empty text means that it has one with all
    // three switched off.
    std::string shown(const RM_entity* curve) const {
        const auto* analysis = TAG_ask<AO>(IsCurveHasOldCaao(curve->tag(), false));
        if (!analysis) return "none";
        const auto parms = analysis->GetParms<CAAO_PARM_s>();
        std::string text;
        if (parms.shows_combs) text += "combs ";
        if (parms.shows_peaks) text += "peaks ";
        if (parms.shows_inflections) text += "inflections ";
        return text;
    }
    const RM_entity *ring = nullptr, *oval = nullptr, *rail = nullptr;
};

TEST_F(CombButtons, SwitchAnalysesThatAreThereAndMakeOneForTheOthers) {
    select({ring});
    CombTogBottonGlobalSelection(ToolBarButton_combs, true);
    EXPECT_EQ(shown(ring), "combs ");
    bool on = false;
    MB_main_ask_toggle_state(10309, &on);
    EXPECT_TRUE(on);
    EXPECT_TRUE(PSCM_is_on_list(ring->tag())) << "so that the next button can be pressed";

    // The ring's analysis gains peaks and keeps its combs, the oval gets a new one with peaks
    // alone, and the line gets none. That makes two analyses for three curves.
    select({ring, oval, rail});
    CombTogBottonGlobalSelection(ToolBarButton_peaks, true);
    EXPECT_EQ(shown(ring), "combs peaks ");
    EXPECT_EQ(shown(oval), "peaks ");
    EXPECT_EQ(shown(rail), "none") << "a line has no curvature";
    EXPECT_THAT(AO_ask_analyses_of_part(part), SizeIs(2));

    CombTogBottonGlobalSelection(ToolBarButton_combs, false);
    EXPECT_EQ(shown(ring), "peaks ");
    // Each press is one undo step, however many curves it touches. The first undo brings back the
    // ring's combs; the second takes back the press for peaks, and with it the oval's analysis.
    EXPECT_EQ(UNDO_undo_latest(), "Curve Analysis");
    EXPECT_EQ(shown(ring), "combs peaks ");
    EXPECT_EQ(UNDO_undo_latest(), "Curve Analysis");
    EXPECT_EQ(shown(oval), "none");

    select({oval});
    // Switching off must not create an analysis for a curve that has none.
    CombTogBottonGlobalSelection(ToolBarButton_inflections, false);
    EXPECT_EQ(shown(oval), "none");
    EXPECT_EQ(UNDO_undo_latest(), "Curve Analysis") << "the first step: the last one has changed nothing";
    EXPECT_EQ(shown(ring), "none");
}

TEST_F(CombButtons, MakeAnalysesThatTheDialogCanShorten) {
    select({oval});
    CombTogBottonGlobalSelection(ToolBarButton_combs, true);
    const UI_script user{{"Curve Curvature", {"set Start Percent 20", "press OK"}}};
    ModlAOUI::CAAO_ui_main_dialog();
    const auto shown_piece = AO_ask_curves(*AO_ask_analyses_of_part(part).at(0));
    // A start of 20 percent leaves the curve from 0.2 to its end, so both ends of the analysed
    // piece are compared with that track.
    const auto wanted = Zelt::track(oval->GetShape(), 0.2);
    for (const double end : {0., 1.})
        EXPECT_LT(length(shown_piece.at(0).at(0)(end).point - (*wanted)(end).point), 1e-9) << end;
}

TEST_F(CombButtons, AFailureTakesAllBackAndReachesTheToolbar) {
    select({ring, oval});
    // Static so that the veto below can count it down without capturing it.
    static int left = 0;
    for (int calls = 1;; ++calls) {
        left = calls;
        // Lets one operation fail, a later one in each round: with calls at 3, left falls to 2, 1
        // and 0, and the third operation is vetoed. After that left is negative and nothing more
        // is refused. Operations that tidy up aren't counted, because taking back the failed press
        // depends on them.
        JAM_veto = [](const std::string& operation) {
            const bool tidies = operation.find("Undo") != std::string::npos ||
                                operation.find("Destroy") != std::string::npos ||
                                operation.find("Local") != std::string::npos;
            return !tidies && --left == 0 ? 1 : 0;
        };
        bool failed = false;
        try {
            CombTogBottonGlobalSelection(ToolBarButton_combs, true);
        } catch (const Error::Exception&) { failed = true; }
        JAM_veto = nullptr;
        // A round without a failure means that the press has fewer operations than calls, so each
        // of them has had its turn. The limit of 20 keeps the loop from running on for ever.
        if (!failed) break;
        EXPECT_EQ(shown(ring), "none") << calls;
        ASSERT_LT(calls, 20);
    }
    EXPECT_EQ(shown(ring), "combs ");
}

TEST_F(CombButtons, CollectEachCurveOnceFromFeaturesAndAnalysesToo) {
    const AO* analysis = AO::Create({oval->tag(), ring->tag()}, CAAO_PARM_s());
    const SEL_list_s list{SEL_make_selected_object(ring->tag()), SEL_make_selected_object(analysis->tag()),
                          SEL_make_selected_object(find("Cylinder(1) side")->tag())};
    int count = 0;
    tag_t* curves = nullptr;
    GetCrvsFromSelection(&list, 3, &count, &curves);
    // The ring comes from the first entry. The analysis then adds only the oval, since the ring is
    // already there, and the face adds no curve.
    EXPECT_THAT(std::vector(curves, curves + count), ElementsAre(ring->tag(), oval->tag()));
    SM_free(curves);
    // Only the first entry may be read now, although the list holds three.
    GetCrvsFromSelection(&list, 1, &count, &curves);
    EXPECT_EQ(count, 1);
    SM_free(curves);

    select({analysis});
    CombTogBottonGlobalSelection(ToolBarButton_peaks, true);
    EXPECT_EQ(shown(oval), shown(ring));
    EXPECT_TRUE(DSS_HILT_is_highlighted(analysis->tag())) << "it is still selected";
}

}  // namespace
