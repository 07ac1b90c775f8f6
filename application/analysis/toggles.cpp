// The switches for how analyses are seen.
#include <algorithm>
#include <memory>

#include "application/command.h"
#include "application/start.h"
#include "corebase/sm.h"
#include "qdutilsint/analysis/ao_internal.h"
#include "qdutilsint/analysis/curvature_combs.h"
#include "qdutilsint/services/edited_list.h"
#include "shapeaid/show_through.h"
#include "shapeops/ao.h"
#include "widgetry/menus/mb.h"
#include "widgetry/selection/pscm.h"
#include "widgetry/session/answer.h"

// Takes the picked objects, or the edit list if nothing is picked, and reduces them to curves that
// are valid for this analysis and belong to the work part. The commands' obstacle and their state
// both rest on this list.
static std::vector<tag_t> ask_chosen_curves() {
    const SEL_list_s& selected = SEL_ask_persistent_context()->selected;
    const SEL_list_s& chosen = selected.empty() ? *ask_edit_list() : selected;
    int count = 0;
    tag_t* found = nullptr;
    GetCrvsFromSelection(&chosen, static_cast<int>(chosen.size()), &count, &found);
    // The array found is freed by SM_free on leaving, even if copying it throws. A null pointer
    // with a count of 0 gives an empty list.
    const std::unique_ptr<tag_t, void (*)(void*)> owner(found, SM_free);
    std::vector<tag_t> curves(found, found + count);
    std::erase_if(curves, [](tag_t curve) {
        return !IsInputValidForCAAO(curve) ||
               PART_ask_shown<QDS::RM_entity>(curve)->GetPart()->tag() != CONTEXT_ask_work_part();
    });
    return curves;
}
// Returns missing in two cases: with its text when there is no work part, and empty when a curve
// was found.
static std::string needs_curve() {
    const std::string missing = needs_work_part();
    return !missing.empty() || !ask_chosen_curves().empty() ? missing
                                                            : "Pick a bent curve or edge of the work part first.";
}

// Pressed for other curves, a button that is lit up already may still have to switch on.
static bool is_shown(bool CAAO_PARM_s::*display) {
    // True only if each curve has an analysis with this display on. With combs on one of two
    // curves it is false, so a press switches them on for both, and the next press switches them
    // off. For no curves it would be true.
    return std::ranges::all_of(ask_chosen_curves(), [=](tag_t curve) {
        const auto* analysis = TAG_ask<QDS::AO>(IsCurveHasOldCaao(curve, false));
        return analysis && analysis->GetParms<CAAO_PARM_s>().*display;
    });
}

// The button chooses both the command's id and what is switched, so display must name the flag
// that belongs to the same button.
static Command make_toggle(ToolBarButton_e button, bool CAAO_PARM_s::*display, const char* name, const char* help) {
    return Command{{.name = name,
                    .menu = "Analysis > Curve",
                    .help = help,
                    .obstacle = needs_curve,
                    .run = [=] { CombTogBottonGlobalSelection(button, !is_shown(display)); },
                    .id = ToolBarButton_ids[button]}};
}
static const Command toggles[] = {
    make_toggle(ToolBarButton_combs, &CAAO_PARM_s::shows_combs, "Show Combs",
                "Shows how the picked curves bend by needles, or no longer."),
    make_toggle(ToolBarButton_peaks, &CAAO_PARM_s::shows_peaks, "Show Peaks",
                "Marks where the picked curves bend most, or no longer."),
    make_toggle(ToolBarButton_inflections, &CAAO_PARM_s::shows_inflections, "Show Inflections",
                "Marks where the picked curves bend the other way, or no longer.")};

static void switch_show_through() {
    AO_set_show_through_state(!AO_ask_show_through_state());
    // The state is read back instead of assumed, so the button and the message show what is really
    // set.
    MB_main_set_toggle_state(AO_show_through_button, AO_ask_show_through_state());
    UI_print(AO_ask_show_through_state() ? "Analyses show through faces." : "Faces hide analyses again.");
}
static const Command show_through{{.name = "Show Analyses Through Faces",
                                   .menu = "Analysis",
                                   .help = "Shows analyses also where faces hide them, or no longer.",
                                   .run = switch_show_through,
                                   .id = AO_show_through_button}};

static const SessionStep step{{.name = "analysis objects", .start = AO_init_internal}};
