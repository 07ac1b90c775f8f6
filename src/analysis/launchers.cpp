/*
 * Opens the dialogs of the analyses, for an existing object that a finder picks or else for a new
 * one. There are two main routes: launch puts a LocalUpdate around the command, while
 * launch_command leaves the surroundings to LaunchCommand. Some commands near the end use neither
 * and call run_command or UIFW directly. Where there is a search, it comes before the Launched
 * guard, which empties the selection when it goes out of scope.
 */
#include "qdutilsint/analysis/launchers.h"

#include "corebase/error.h"
#include "corebase/l10n.h"
#include "modelstore/context.h"
#include "modelstore/update.h"
#include "qdutilsint/analysis/section_dialog.h"
#include "qdutilsint/help/help.h"
#include "scriptrec/jam.h"
#include "shapeops/foreign_state.h"
#include "src/analysis/find_edited.h"
#include "src/analysis/launch.h"
#include "viewkit/dss_hilt.h"
#include "viewkit/dss_view.h"
#include "widgetry/menus/uifw.h"
#include "widgetry/selection/sel.h"
#include "widgetry/windows/frame.h"

namespace QDS::ModlAOUI {

using Finder = AO* (*)(AO_kind_e);

// ---- With a local update that the journal shows ----
namespace {
// Tells launch whether the object to edit loses its highlight before the dialog opens.
enum class Highlight { off, stays };
}
// The source is the name under which an exception is passed on. The companion check comes before
// the search, so a refused launch doesn't reach finders that put messages in the status area.
static void launch(const char* command, AO_kind_e kind, Finder find, const char* source,
                   Highlight highlight = Highlight::off) try {
    if (!CanPerformCompanionAnalysis()) return;
    AO* object = find(kind);
    const Launched launched;
    const QDUI_special special;
    // Built last and so destroyed first: the local update is over before Launched empties the
    // selection.
    const LocalUpdate update;
    if (object && highlight == Highlight::off) DSS_HILT_unhighlight_object(object->tag());
    // Editing gets an undo of its own only if there is no dialog around it.
    run_command(command, object, !MT_ask_da2_dialog_exist());
} catch (...) { ERROR_rethrow_severe(source); }

void CCAO_ui_main_dialog() {
    launch("QDS::ModlAOUI::CurveContinuity", AO_curve_continuity, find_edited, "ModlAOUI_ccao_ui");
}
void DDAO_ui_main_dialog_Orvane6() {
    launch("QDS::ModlAOUI::DeviationGauge", AO_deviation_gauge, find_edited, "ModlAOUI_ddao_ui");
}
void DAO_ui_main_dialog() {
    launch("QDS::ModlAOUI::DraftAnalysis", AO_draft, find_edited, "ModlAOUI_DraftAnalysis_ui");
}
void FCAO_ui_main_dialog() {
    launch("QDS::ModlAOUI::FaceCurvatureAnalysis", AO_face_curvature, find_edited, "ModlAOUI_FaceCurvatureAnalysis_ui");
}
// This finder may tell the user about the selection and then still return an object. The highlight
// stays on that object.
void SCAO_ui_main_dialog() {
    launch("QDS::ModlAOUI::SurfaceContinuityAnalysis", AO_surface_continuity, find_surface_continuity,
           "ModlAOUI_scao_ui", Highlight::stays);
}
void GFAO_ui_main_dialog() {
    constexpr int scope = 4;
    const HELP_context help("DSN_gap_and_flushness");
    // The scope and the help are set up before launch, so they hold for the search in the
    // selection as well as for the dialog, and end after it.
    const SEL_pushed_scope pushed(scope);
    launch("QDS::ModlAOUI::UiaoGfao", AO_gap_and_flush, find_gap_and_flush, "ModlAOUI_gfao_ui", Highlight::stays);
}

// Sections of the kind AO_section get the extended dialog only if no grid or old section is found
// to edit; those take precedence and go to the general one.
static void launch_section_analysis() {
    // Templates make these, which have a dialog of their own.
    if (AO* sections = find_edited_in_work_part(AO_section); sections && !find_edited_sections())
        return LaunchCommand({"QDS::ModlAOUI::SectionAnalysisEx_Dialog", sections});
    // Adapts a search for two kinds to the signature of Finder. The kind is ignored, so the
    // AO_grid passed below doesn't narrow the search. The lambda may not capture, or it wouldn't
    // convert to a function pointer.
    const auto find = [](AO_kind_e) { return find_edited_sections(); };
    launch("QDS::ModlAOUI::SectionAnalysis::SectionAnalysis", AO_grid, find, "msao_ui_int");
}

// ---- By LaunchCommand ----
static void launch_command(const char* command, AO_kind_e kind, Finder find) { LaunchCommand({command, find(kind)}); }

// The search runs while the argument for LaunchCommand is built, so before its companion check.
// With this finder, a selected curve opens the analysis it already has.
void CAAO_ui_main_dialog() {
    launch_command("QDS::ModlAOUI::CurveCurvatureAnalysis", AO_curve_curvature, find_curve_curvature);
}
// Looks in the selection alone; what is on the edit list doesn't matter here.
void HPAO_ui_main_dialog() {
    launch_command("QDS::ModlAOUI::HighlightLinesAnalysis", AO_highlight_lines, find_selected);
}
void LRAO_ui_main_dialog() { launch_command("QDS::ModlAOUI::LocalRadiusAnalysis", AO_local_radius, find_edited); }
// Objects of other parts are skipped, so one of them at the front doesn't hide a match in the work
// part.
void SIAO_ui_main_dialog() {
    launch_command("QDS::ModlAOUI::SurfaceIntersection", AO_surface_intersection, find_edited_in_work_part);
}

// Tells the user the reason before it returns false, so callers need no message of their own. The
// first reason that applies is the one shown.
static bool can_launch_face_analysis() {
    // Returns false so that a condition can show its message and leave in one statement.
    const auto refuse = [](const char* key, const char* text) {
        constexpr const char *source = "ModlAOUI_FaceAnalysis_ui", *context = "Menu:analysis:Shape";
        const auto say = [=](const char* its_key, const char* its_text) {
            return System::L10N::Localize(source, its_key, its_text, context).to_locale();
        };
        mtErrorDialog(say("ErrorTitle", "Message"), {say(key, text)});
        return false;
    };
    if (VIEW_is_feature_focus_view(DSS_VIEW_ask_work_view()))
        return refuse("ErrorMessge", "Face Analysis cannot be created or edited when snapshot window is active.");
    // Working in context is fine without a dialog, and a dialog is fine outside a context; the two
    // together are refused.
    if (CONTEXT_ask_in_context() && MT_ask_da2_dialog_exist())
        return refuse("ErrorMessge1",
                      "Face Analysis cannot be created when a dialog is active while designing in context.");
    return true;
}
// The four face commands look for the same kind, AO_face, and differ just in the command they
// open. The check comes before the search.
static void launch_face_analysis(const char* command) {
    if (can_launch_face_analysis()) launch_command(command, AO_face, find_edited);
}
void DistanceAO_ui_main_dialog() { launch_face_analysis("QDS::ModlAOUI::DistanceAnalysis"); }
void RadiusAO_ui_main_dialog() { launch_face_analysis("QDS::ModlAOUI::RadiusAnalysis"); }
void ReflectionAO_ui_main_dialog() { launch_face_analysis("QDS::ModlAOUI::ReflectionAnalysis"); }
void SlopeAO_ui_main_dialog() { launch_face_analysis("QDS::ModlAOUI::SlopeAnalysis"); }

}  // namespace QDS::ModlAOUI

// ---- Without a local update ----
using namespace QDS::ModlAOUI;

void msao_ui_main_dialog_orvane6() { launch_section_analysis(); }
// Makes a new object without looking for one to edit. The update runs whatever the response was,
// and its failure is logged without changing the value returned.
int msao_ui_dlg() {
    const int response = UIFW_create_command("QDS::ModlAOUI::SectionAnalysis::SectionAnalysisEx", nullptr, nullptr);
    JAM_log_failure(UPDATE_do_update());
    return response;
}

void QDS::ModlUtilsUI::ConcaveFaces_ui_main_dialog() try {
    const Launched launched;
    const QDUI_special special;
    // With no object this creates, so the last argument has no effect.
    run_command("QDS::ModlUtilsUI::ConcaveFaces", nullptr, false);
} catch (...) { ERROR_rethrow_severe("ModlUtilsUI_ConcaveFaces_ui"); }

void QDS::ToolingUI::MFAO_ui_main_dialog() try {
    // Taken from the selection in the work part; with no match the command makes a new object.
    AO* object = find_selected(AO_flow);
    const Launched launched;
    const QDUI_special special;
    run_command("QDS::ToolingUI::UICompFlowDisplay", object, !MT_ask_da2_dialog_exist());
} catch (...) { ERROR_rethrow_severe("ToolingUI_mfao_ui"); }

// Without a dialog around it, this command takes the object to edit as one that makes it anew.
void QDS::ToolingUI::WTAO_ui_main_dialog() try {
    constexpr const char* command = "QDS::ToolingUI::UICompWallThicknessChecker";
    AO* object = find_selected(AO_wall_thickness);
    const Launched launched;
    // Both conditions are needed for editing. Without a dialog a found object goes to the create
    // call, and without an object that call gets null.
    if (object && MT_ask_da2_dialog_exist())
        UIFW_edit_command(command, object, nullptr);
    else
        UIFW_create_command(command, object, nullptr);
} catch (...) { ERROR_rethrow_severe("ToolingUI_wfao_ui"); }
