// The commands of analysis objects: which object they edit, and what stands around them.
#include "qdutilsint/analysis/launchers.h"

#include "application/sample_part.h"
#include "corebase/error.h"
#include "modelstore/local_update.h"
#include "occtree/occ.h"
#include "qdutilsint/services/edited_list.h"
#include "scriptrec/jam.h"
#include "shapeops/ao.h"
#include "shapeops/foreign_state.h"
#include "tests/support/checks.h"
#include "tests/support/model.h"
#include "tests/support/script.h"
#include "undoledger/undo.h"
#include "viewkit/dss_view.h"
#include "widgetry/menus/uifw.h"
#include "widgetry/selection/pscm.h"
#include "widgetry/windows/frame.h"

using namespace QDS;
using namespace QDS::ModlAOUI;
using testing::IsEmpty;

namespace {

// Starts each command for analysis objects through its launcher and records what arrives, without
// opening the real dialogs. The table tells which command a launcher starts, which lists it takes
// its object from and what surrounds the command. The fixture registers run() under all these
// names, so a launch ends there and leaves the object in edited and the circumstances in how.
// Tests launch directly or from within another dialog, and compare both fields with what the table
// says.
enum Route { own_bracket, launch_command, special_only, bare };
// Where a launcher looks for its object: in the list of edited objects and then in the selection,
// in the selection alone, or nowhere, so that it always creates.
enum Lists { edited_or_selected, selected_only, nothing };
constexpr struct {
    void (*launch)();
    const char* command;
    AO_kind_e kind;
    Lists lists;
    Route route;
} launchers[] = {
    {CCAO_ui_main_dialog, "QDS::ModlAOUI::CurveContinuity", AO_curve_continuity, edited_or_selected, own_bracket},
    {DDAO_ui_main_dialog_Orvane6, "QDS::ModlAOUI::DeviationGauge", AO_deviation_gauge, edited_or_selected, own_bracket},
    {DAO_ui_main_dialog, "QDS::ModlAOUI::DraftAnalysis", AO_draft, edited_or_selected, own_bracket},
    {FCAO_ui_main_dialog, "QDS::ModlAOUI::FaceCurvatureAnalysis", AO_face_curvature, edited_or_selected, own_bracket},
    {SCAO_ui_main_dialog, "QDS::ModlAOUI::SurfaceContinuityAnalysis", AO_surface_continuity, edited_or_selected,
     own_bracket},
    {GFAO_ui_main_dialog, "QDS::ModlAOUI::UiaoGfao", AO_gap_and_flush, selected_only, own_bracket},
    {CAAO_ui_main_dialog, "QDS::ModlAOUI::CurveCurvatureAnalysis", AO_curve_curvature, edited_or_selected,
     launch_command},
    {DistanceAO_ui_main_dialog, "QDS::ModlAOUI::DistanceAnalysis", AO_face, edited_or_selected, launch_command},
    {RadiusAO_ui_main_dialog, "QDS::ModlAOUI::RadiusAnalysis", AO_face, edited_or_selected, launch_command},
    {ReflectionAO_ui_main_dialog, "QDS::ModlAOUI::ReflectionAnalysis", AO_face, edited_or_selected, launch_command},
    {SlopeAO_ui_main_dialog, "QDS::ModlAOUI::SlopeAnalysis", AO_face, edited_or_selected, launch_command},
    {HPAO_ui_main_dialog, "QDS::ModlAOUI::HighlightLinesAnalysis", AO_highlight_lines, selected_only, launch_command},
    {LRAO_ui_main_dialog, "QDS::ModlAOUI::LocalRadiusAnalysis", AO_local_radius, edited_or_selected, launch_command},
    {SIAO_ui_main_dialog, "QDS::ModlAOUI::SurfaceIntersection", AO_surface_intersection, edited_or_selected,
     launch_command},
    {ToolingUI::MFAO_ui_main_dialog, "QDS::ToolingUI::UICompFlowDisplay", AO_flow, selected_only, special_only},
    {ToolingUI::WTAO_ui_main_dialog, "QDS::ToolingUI::UICompWallThicknessChecker", AO_wall_thickness, selected_only,
     bare},
    {ModlUtilsUI::ConcaveFaces_ui_main_dialog, "QDS::ModlUtilsUI::ConcaveFaces", AO_face, nothing, special_only}};

class Launchers : public Model {
protected:
    Launchers() {
        part = create_shapes_part();
        // The launchers find their commands by name, so run() has to be registered for all of them
        // before a test launches one.
        CONTEXT_set_root_part(part);
        for (const auto& launcher : launchers)
            UIFW_register_command(launcher.command, [this](const UIFW_start_s& start) { return run(start); });
    }
    // The list of edited objects doesn't belong to the fixture, so an entry left by a test that
    // stops early would reach the next one.
    ~Launchers() override { EDITED_LIST_refresh(EDITED_LIST_edit); }

    AO* make_analysis(AO_kind_e kind) const { return AO::Create({find("ring")->tag()}, kind, {}); }
    // Notes the circumstances while the command is running, as they may be gone once the launcher
    // returns. The words are added in a fixed order, on which the expected texts rely. The
    // exception comes last, so the notes are complete even for a command that fails.
    int run(const UIFW_start_s& start) {
        edited = static_cast<AO*>(start.object);
        how = start.edits ? "edit" : "create";
        if (UNDO_QD_ask_mark_name(UNDO_QD_ask_latest_mark(UNDO_visible)) == "Edit Object") how += ", undo";
        if (qdUIisInSpecial()) how += ", special";
        if (UPDATE_is_local()) how += ", local";
        if (JAM_is_recording_paused()) how += ", paused";
        if (fails) throw std::runtime_error("It has failed.");
        return MT_OK;
    }
    // Calls the launcher from a button's callback, so that it runs while the dialog "Around" is
    // still open; Cancel then closes that dialog.
    void launch_inside_a_dialog(void (*launch)()) {
        UI_script user{{"Around", {"press Go", "press Cancel"}}};
        mtDialogExtended("", "Around", {{MT_BUTTON, "Go", MT_on(MT_ACTIVATED, [=](auto*, auto*) { launch(); })}});
    }

    const AO* edited = nullptr;
    std::string how;
    bool fails = false;
};

TEST_F(Launchers, EditWhatIsEditedBeforeWhatIsSelectedAndElseMakeSomething) {
    constexpr const char* around[] = {", special", ", special", ", special", ""};
    // Both arrays are indexed by Route and must keep its order. Inside a dialog, the first two
    // routes add a local update, and launch_command also pauses the recording.
    constexpr const char* around_inside[] = {", special, local", ", special, local, paused", ", special", ""};
    for (const auto& [launch, command, kind, lists, route] : launchers) {
        SCOPED_TRACE(command);
        launch();
        EXPECT_EQ(how, std::string("create") + around[route]);
        EXPECT_FALSE(edited);

        const AO *first = make_analysis(kind), *second = make_analysis(kind);
        // An analysis of another kind is selected first, so a launcher that simply took the first
        // selected object would be caught.
        PSCM_tag_selected(make_analysis(AO_grid)->tag());
        PSCM_tag_selected(first->tag());
        if (kind == AO_gap_and_flush) PSCM_remove_all_objects(-1), PSCM_tag_selected(first->tag());
        launch();
        EXPECT_EQ(edited, lists == nothing ? nullptr : first);
        const char* edits = route == bare ? "create" : "edit, undo";  // which takes it as an object to make anew
        EXPECT_EQ(how, std::string(lists == nothing ? "create" : edits) + around[route]);
        EXPECT_THAT(SEL_PSCM_ask_tags_in_persistent_list(), IsEmpty());

        PSCM_tag_selected(first->tag());
        // The two lists now name different objects, which shows which one has precedence. A
        // launcher for both must take second; one that knows only the selection must take first.
        EDITED_LIST_add_to_list(EDITED_LIST_edit, second->tag());
        launch_inside_a_dialog(launch);
        EXPECT_EQ(edited, lists == edited_or_selected ? second : lists == nothing ? nullptr : first);
        // Within another dialog no "Edit Object" step is expected, so "undo" is missing here,
        // unlike in the direct launch above.
        EXPECT_EQ(how, std::string(lists == nothing ? "create" : "edit") + around_inside[route]);
        EDITED_LIST_refresh(EDITED_LIST_edit);
    }
}

TEST_F(Launchers, LeaveNothingOpenWhenTheCommandFails) {
    fails = true;
    for (const auto& launcher : launchers) {
        // run() throws a std::runtime_error, which the launcher has to pass on as Error::Severe.
        EXPECT_THROW(launcher.launch(), Error::Severe) << launcher.command;
        EXPECT_FALSE(qdUIisInSpecial());
        // Nothing is launched here: the dialog only has to open and close as usual, although the
        // command before it has failed.
        launch_inside_a_dialog([] {});
    }
    take_assertions();
}

TEST_F(Launchers, ACurveStandsForItsAnalysisAndOtherComponentsForNone) {
    const AO* combs = make_analysis(AO_curve_curvature);
    // Only the curve is selected, not its analysis, and the launcher must find the way from one to
    // the other.
    PSCM_tag_selected(find("ring")->tag());
    CAAO_ui_main_dialog();
    EXPECT_EQ(edited, combs);

    const AO* draft = make_analysis(AO_draft);
    const tag_t assembly = PART_create("stand", "", PART_metric);
    ASSERT_EQ(OCC_add_instance(assembly, part, {}), 0);
    ASSERT_EQ(OCC_add_instance(assembly, part, {{200, 0, 0}, {}}), 0);
    CONTEXT_set_root_part(assembly);
    const std::vector<tag_t> components = OCC_ask_children_of_part_occ(OCC_ask_root_of_occ_part(assembly));
    CONTEXT_set_work_occ(components.at(0));
    for (const tag_t component : components) {
        // The same analysis is picked once in each of two components of one part. It is edited
        // only through the first, which is the work occurrence; through the other the command runs
        // without an object.
        PSCM_tag_selected(OCC_find_occurrence(component, draft->tag()));
        DAO_ui_main_dialog();
        EXPECT_EQ(edited, component == components[0] ? draft : nullptr);
    }
}

TEST_F(Launchers, FaceAnalysesAreRefusedWhereTheyCannotBe) {
    // With the work view among the focus views, the launcher shows a message and never reaches the
    // command, so how stays empty.
    AO_foreign_state().focus_views = {DSS_VIEW_ask_work_view()};
    UI_script user{{"Message", {"press OK"}}};
    SlopeAO_ui_main_dialog();
    EXPECT_EQ(how, "");
    // This state isn't part of the fixture and would otherwise last beyond the test.
    AO_foreign_state().focus_views.clear();
}

TEST_F(Launchers, HideAndShowWhatAnAnalysisIsOfInOneStep) {
    const tag_t analysis = AO::Create({find("Cylinder(1) side")->tag()}, CSAO_PARM_s())->tag();
    const RM_entity* body = find("Cylinder(1) body");
    for (int times = 0; times < 2; ++times) {  // the second finds nothing to hide
        PSCM_tag_selected(analysis);
        ShowHideParentsOfAnalysisObjects(false);
        EXPECT_TRUE(body->IsBlanked());
        EXPECT_THAT(SEL_PSCM_ask_tags_in_persistent_list(), testing::IsEmpty());
    }
    // The second round had nothing to hide and must not leave a step of its own. If it did, this
    // one undo would take back only that, and the body would still be blanked.
    EXPECT_EQ(UNDO_undo_latest(), "Hide Analysis Object Parents");
    EXPECT_FALSE(body->IsBlanked());
}

}  // namespace
