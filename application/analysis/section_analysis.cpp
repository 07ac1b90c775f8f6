// Enters the class of "Section Analysis", by which its launchers start it, and the command of the older sections.
#include "application/analysis/editors.h"
#include "application/command.h"
#include "application/start.h"
#include "qdutilsint/analysis/create_section.h"
#include "qdutilsint/analysis/section_dialog.h"
#include "qdutilsint/help/help.h"
#include "shapeaid/update.h"
#include "undoledger/undo.h"
#include "widgetry/menus/uifw.h"
#include "widgetry/selection/sel_class.h"
#include "widgetry/selection/sel_command.h"

// Entering the class at session start is what lets the Section Analysis launcher pass its check.
// Both names lead to the same function.
static const SessionStep step{{.name = "section analysis", .start = [] {
                                   for (const char* name : {"SectionAnalysis", "SectionAnalysisEx"})
                                       UIFW_register_command(std::string("QDS::ModlAOUI::SectionAnalysis::") + name,
                                                             msao_ui_run_command);
                               }}};

// Grids and the older sections are both claimed by this one command.
static const AnalysisEditor editor{"QDS::ModlAOUI::SectionAnalysis::SectionAnalysis", [](const QDS::AO& analysis) {
                                       return analysis.GetKind() == AO_grid || analysis.GetKind() == AO_old_section;
                                   }};

static void create_section() {
    QDUI_selection_s faces{.scope = SEL_SCOPE_WORK_PART, .filter = {{RM_solid, RM_any_subtype, SEL_any_face}}};
    // Cancelling or picking nothing returns before the undo step is opened, so no empty step is
    // left behind.
    if (SEL_select_class_or_inherit("Select faces", &faces) != SEL_class_ok || faces.selected.empty()) return;
    // The tags are copied into a vector because the dialog takes a count and a plain array.
    const std::vector<tag_t> tags = SEL_ask_tags_in_list(&faces.selected);
    UNDO_change change("Create Section");
    HELP_push_context("SHP_surf_section_analysis");
    int response = MT_CANCEL;
    const bool is_made = ssao_create_one_ssao_dlg(static_cast<int>(tags.size()), tags.data(), nullptr, &response);
    // The update stands first so that it runs even when no section was made; the other way round,
    // && would skip it. The step is kept only if both succeed.
    if (UI_update_model("Create Section") && is_made) change.keep();
}
static const Command create{{.name = "Create Section",
                             .menu = "Analysis > Shape",
                             .help = "Cuts faces by planes that are parallel, turn about an axis or follow a curve.",
                             .obstacle = needs_work_part,
                             .run = create_section}};
