// The "Section Analysis" dialog: what it makes of picks, and what it leaves alone.
#include "qdutilsint/analysis/section_dialog.h"

#include "application/sample_part.h"
#include "modelstore/context.h"
#include "qdutilsint/services/edited_list.h"
#include "shapeops/ao_draw.h"
#include "tests/support/model.h"
#include "tests/support/script.h"

using namespace QDS;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

namespace {

class SectionDialog : public Model {
protected:
    SectionDialog() {
        part = create_shapes_part();
        CONTEXT_set_root_part(part);
    }
    ~SectionDialog() override { msao_ui_end_dlg(); }

    static void run(const std::vector<UI_script::Step>& steps) {
        UI_script::Act act{"Section Analysis", steps};
        UI_script user{act};
        msao_ui_main_dialog();
    }
    std::vector<AO*> analyses() const { return AO_ask_analyses_of_part(part); }
    tag_t face() const { return find("Body(8) face 1")->tag(); }
};

TEST_F(SectionDialog, ChangesNothingOfAnAnalysisThatIsOnlyLookedAt) {
    for (const int type : {0, 1, 2, 3, 10, 11, 12, 13, 20, 21, 22, 23, 30, 31, 32, 40, 41, 42, 43, 44, 45, 50, 51}) {
        SCOPED_TRACE(type);
        MSAO_PARM_s parms{.grid_type = type, .scale = 12.25, .counts = {4, 3, 3}, .intervals = {0.5, 0.25, 0.125}};
        parms.plane.origin = {60.1, 40.2, 1.3};
        AO* analysis = AO::Create({face()}, parms);
        analysis->SetGuides({find("Body(8) edge 1")->tag()});
        const AO_values_t before = analysis->GetSettings();
        msao_ui_begin_dlg(analysis->tag());
        run({"press OK"});
        EXPECT_EQ(analysis->GetSettings(), before);
        EXPECT_THAT(analysis->GetTargets(), ElementsAre(find("Body(8) face 1")));
    }
}

TEST_F(SectionDialog, SpreadsSectionsOverWhatIsPickedEachTime) {
    const auto sections = [this] { return AO_ask_sections(*analyses().at(0)); };
    run({"pick Body(8) face 1", [&] { EXPECT_THAT(sections(), SizeIs(1)) << "the interval is larger than the face"; },
         "press X Specify Number", "press Apply", "pick Extrude(5) top", "press OK"});
    ASSERT_THAT(analyses(), SizeIs(2));
    for (const AO* analysis : analyses()) EXPECT_THAT(AO_ask_sections(*analysis), SizeIs(5));
    run({"pick Cone(2) side", "press Apply", "pick Body(8) face 1", "press Cancel"});
    EXPECT_THAT(analyses(), SizeIs(3)) << "what was applied stays";
}

TEST_F(SectionDialog, CorrectsNumbersInTheirFields) {
    run({"pick Body(8) face 1", "press X Specify Number", "set X Number 250", "set Density 5", "press OK"});
    const auto parms = analyses().at(0)->GetParms<MSAO_PARM_s>();
    EXPECT_EQ(parms.counts[0], 200);
    EXPECT_EQ(parms.density, 10);
}

TEST_F(SectionDialog, GivesBackAnOlderAnalysisThatWasConvertedInVain) {
    msao_ui_begin_dlg(AO::Create({face()}, SSAO_PARM_s{.density = 4})->tag());
    run({[this] { EXPECT_EQ(analyses().at(0)->GetKind(), AO_grid); }, "press Cancel"});
    ASSERT_THAT(analyses(), SizeIs(1));
    EXPECT_EQ(analyses()[0]->GetKind(), AO_old_section);
}

TEST_F(SectionDialog, KeepsASquareSquareAndFollowsItsTargets) {
    run({"pick Body(8) face 1", "press Quadrilateral Grid", "set Type Square", "unpick Body(8) face 1",
         [this] { EXPECT_THAT(analyses(), IsEmpty()); }, "pick Body(8) face 1", "press OK"});
    const auto parms = analyses().at(0)->GetParms<MSAO_PARM_s>();
    EXPECT_EQ(parms.grid_type, 3);
    EXPECT_NEAR(parms.vertices[2].u, parms.vertices[2].v, 1e-9);
}

}  // namespace
