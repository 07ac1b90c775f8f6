// Picks the small holes, blends and chamfers of the work part.
#include "application/command.h"
#include "application/console/object_names.h"
#include "featurecore/frec.h"
#include "qdutilsint/selection/criteria.h"
#include "widgetry/selection/pscm.h"

// Tests each feature of the work part against the sizes from the dialog, then picks those that
// meet them and names them.
static void select_by_size() {
    SEL_selection_criteria_s criteria{};
    if (sel_selection_criteria_dialog(&criteria) != MT_OK) return;
    // With all three kinds off no feature could match, and "No feature is that small" would
    // mislead.
    if (!criteria.hole_on && !criteria.blend_on && !criteria.chamfer_on)
        return UI_print("Nothing was picked: switch on Hole, Blend or Chamfer, and say how small they are.");
    // Gathered before anything is picked, so that the same list serves the picking and the report.
    std::vector<tag_t> small;
    for (const FEATURE_RECORD* feature : FREC_ask_features_of_part(CONTEXT_ask_work_part()))
        if (SEL_meets_criteria(feature, criteria)) small.push_back(feature->tag());
    for (const tag_t feature : small) PSCM_tag_selected(feature);
    UI_print(small.empty() ? "No feature is that small." : "Picked " + list_names(small) + ".");
}

static const Command command{{.name = "Select by Size",
                              .menu = "Edit > Selection",
                              .help = "Picks the holes, blends and chamfers that are smaller than you say.",
                              .obstacle = needs_work_part,
                              .run = select_by_size}};
