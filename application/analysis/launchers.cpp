// The commands that open an analysis' dialog. Each can be used once that dialog has entered its class.
#include "qdutilsint/analysis/launchers.h"
#include "application/command.h"
#include "qdutilsint/analysis/additive_checks.h"
#include "qdutilsint/analysis/section_dialog.h"
#include "shapeops/ao.h"
#include "widgetry/menus/uifw.h"
#include "widgetry/selection/pscm.h"

using namespace QDS;

// Builds one table entry. The lambda in obstacle captures by value, which copies the pointers name
// and command but not their text, so the strings have to live as long as the command does; the
// literals passed below live as long as the program. The first three parameters have the same
// type, so swapped arguments would still compile: name is the label, menu the path, command the
// class looked up. The launch function is only stored here and isn't called.
static Command make_command(const char* name, const char* menu, const char* command, void (*launch)(),
                            const char* help) {
    // Designated initialisers have to follow the order in which the struct declares its members,
    // so a new field can't be put just anywhere in this list.
    return Command{{.name = name,
                    .menu = menu,
                    .help = help,
                    .obstacle =
                        [=] {
                            // The checks run when the obstacle is asked for, not when the table is
                            // built. The table is filled during static initialisation, when
                            // dialogs may not have entered their classes yet, so a result worked
                            // out there could be out of date later.
                            const std::string missing = needs_work_part();
                            // An empty text means that nothing stands in the way. Without a work
                            // part, missing has a text and is returned before the class is looked
                            // up. With a work part and a registered class, missing is returned
                            // too, but empty. Only a work part without the class goes on to the
                            // next line.
                            if (!missing.empty() || UIFW_has_command(command)) return missing;
                            // For "Wall Thickness" this gives "Wall Thickness isn't installed."
                            // The std::string is needed because two plain character pointers can't
                            // be added.
                            return std::string(name) + " isn't installed.";
                        },
                    .run = launch}};
}

// Each name needs its own asterisk, since that belongs to the name and not to the type. As
// constexpr pointers they are ready before the table below is built, whatever else is initialised
// at run time. Commands in other files spell out "Analysis > Shape" and "Analysis > Curve"
// themselves, so a renamed menu has to be changed there as well.
static constexpr const char *shape = "Analysis > Shape", *curve = "Analysis > Curve", *tooling = "Analysis > Tooling",
                            *additive = "Analysis > Additive Manufacturing";
// The third text must match, letter for letter, the name under which the dialog registers. A
// misspelt one still compiles, but its command then reports that it isn't installed. Section
// Analysis, for instance, depends on the class that section_analysis.cpp enters at session start,
// with SectionAnalysis twice in its name. Taking the launch function's address makes a missing
// declaration fail when compiling, while a missing class shows only at run time.
static const Command launchers[] = {
    make_command("Curve Continuity", curve, "QDS::ModlAOUI::CurveContinuity", ModlAOUI::CCAO_ui_main_dialog,
                 "Shows how curves meet."),
    make_command("Curve Curvature", curve, "QDS::ModlAOUI::CurveCurvatureAnalysis", ModlAOUI::CAAO_ui_main_dialog,
                 "Shows how curves bend, by combs, peaks and inflections."),
    make_command("Deviation Gauge", shape, "QDS::ModlAOUI::DeviationGauge", ModlAOUI::DDAO_ui_main_dialog_Orvane6,
                 "Shows how far objects are from others."),
    make_command("Draft Analysis", shape, "QDS::ModlAOUI::DraftAnalysis", ModlAOUI::DAO_ui_main_dialog,
                 "Colours faces by their angle to a direction."),
    make_command("Distance Analysis", shape, "QDS::ModlAOUI::DistanceAnalysis", ModlAOUI::DistanceAO_ui_main_dialog,
                 "Colours faces by their distance from a plane."),
    make_command("Radius Analysis", shape, "QDS::ModlAOUI::RadiusAnalysis", ModlAOUI::RadiusAO_ui_main_dialog,
                 "Colours faces by their radii."),
    make_command("Reflection Analysis", shape, "QDS::ModlAOUI::ReflectionAnalysis",
                 ModlAOUI::ReflectionAO_ui_main_dialog, "Shows what faces would reflect."),
    make_command("Slope Analysis", shape, "QDS::ModlAOUI::SlopeAnalysis", ModlAOUI::SlopeAO_ui_main_dialog,
                 "Colours faces by their slope."),
    make_command("Face Curvature", shape, "QDS::ModlAOUI::FaceCurvatureAnalysis", ModlAOUI::FCAO_ui_main_dialog,
                 "Colours faces by how they bend."),
    make_command("Gap and Flush", shape, "QDS::ModlAOUI::UiaoGfao", ModlAOUI::GFAO_ui_main_dialog,
                 "Shows the gap between panels, and the step."),
    make_command("Highlight Lines", shape, "QDS::ModlAOUI::HighlightLinesAnalysis", ModlAOUI::HPAO_ui_main_dialog,
                 "Shows how faces reflect rows of lights."),
    make_command("Local Radius", shape, "QDS::ModlAOUI::LocalRadiusAnalysis", ModlAOUI::LRAO_ui_main_dialog,
                 "Shows the radii at one place of a face."),
    make_command("Section Analysis", shape, "QDS::ModlAOUI::SectionAnalysis::SectionAnalysis",
                 msao_ui_main_dialog_orvane6, "Cuts faces, and shows how the sections bend."),
    make_command("Surface Continuity", shape, "QDS::ModlAOUI::SurfaceContinuityAnalysis", ModlAOUI::SCAO_ui_main_dialog,
                 "Shows how faces meet."),
    make_command("Surface Intersection", shape, "QDS::ModlAOUI::SurfaceIntersection", ModlAOUI::SIAO_ui_main_dialog,
                 "Shows where faces cross, and how that line bends."),
    make_command("Concave Faces", shape, "QDS::ModlUtilsUI::ConcaveFaces", ModlUtilsUI::ConcaveFaces_ui_main_dialog,
                 "Finds faces that a tool can't reach."),
    make_command("Flow Display", tooling, "QDS::ToolingUI::UICompFlowDisplay", ToolingUI::MFAO_ui_main_dialog,
                 "Shows how a mould fills."),
    make_command("Wall Thickness", tooling, "QDS::ToolingUI::UICompWallThicknessChecker",
                 ToolingUI::WTAO_ui_main_dialog, "Colours a body by the thickness of its walls."),
    make_command("Channel Ratio", additive, "QDS::ValidateUI::AM::CheckChannelRatio",
                 ValidateUI::AM::CheckChannelRatio_ui_main_dialog, "Finds channels that are too long for their width."),
    make_command("Overhang Angle", additive, "QDS::ValidateUI::AM::CheckMaximumOverhangAngle",
                 ValidateUI::AM::CheckMaximumOverhangAngle_ui_main_dialog, "Finds faces that would need supports."),
    make_command("Smallest Radius", additive, "QDS::ValidateUI::AM::CheckMinimumRadius",
                 ValidateUI::AM::CheckMinimumRadius_ui_main_dialog, "Finds edges that are too sharp."),
    make_command("Thinnest Wall", additive, "QDS::ValidateUI::AM::CheckMinimumWallThickness",
                 ValidateUI::AM::CheckMinimumWallThickness_ui_main_dialog, "Finds walls that are too thin."),
    make_command("Printable Volume", additive, "QDS::ValidateUI::AM::CheckModelWithinPrintableVolume",
                 ValidateUI::AM::CheckModelWithinPrintableVolume_ui_main_dialog,
                 "Tells whether a part fits into the printer."),
    make_command("Overheating", additive, "QDS::ValidateUI::AM::CheckOverheating",
                 ValidateUI::AM::CheckOverheating_ui_main_dialog, "Finds places that would get too hot."),
    make_command("Part Orientation", additive, "QDS::ValidateUI::AM::CheckPartOrientation",
                 ValidateUI::AM::CheckPartOrientation_ui_main_dialog, "Finds the best way up."),
    make_command("Print Time", additive, "QDS::ValidateUI::AM::CheckPrintTime",
                 ValidateUI::AM::CheckPrintTime_ui_main_dialog, "Tells how long printing would take."),
    make_command("Trapped Supports", additive, "QDS::ValidateUI::AM::CheckTrappedSupports",
                 ValidateUI::AM::CheckTrappedSupports_ui_main_dialog, "Finds supports that can't be taken out."),
    make_command("Enclosed Volume", additive, "QDS::ValidateUI::AM::CheckWhollyEnclosedVolume",
                 ValidateUI::AM::CheckWhollyEnclosedVolume_ui_main_dialog, "Finds hollows without a way out.")};

// ---- What analyses are of ----
static std::string needs_analysis() {
    // One analysis among the picked objects is enough: with two faces and an analysis picked, the
    // command is offered.
    for (const tag_t object : SEL_PSCM_ask_tags_in_persistent_list())
        if (PART_ask_shown<AO>(object)) return "";
    // An empty selection ends up here as well, because the loop then has nothing to go through.
    return "Pick an analysis object first.";
}
// Both commands share one obstacle and one function, and differ in the flag alone: true shows the
// parents, false hides them. The function gets no list of objects from here.
static const Command parents[] = {Command{{.name = "Show Analysis Object Parents",
                                           .menu = "Analysis",
                                           .help = "Shows what the picked analyses are of.",
                                           .obstacle = needs_analysis,
                                           .run = [] { ModlAOUI::ShowHideParentsOfAnalysisObjects(true); }}},
                                  Command{{.name = "Hide Analysis Object Parents",
                                           .menu = "Analysis",
                                           .help = "Hides what the picked analyses are of.",
                                           .obstacle = needs_analysis,
                                           .run = [] { ModlAOUI::ShowHideParentsOfAnalysisObjects(false); }}}};
