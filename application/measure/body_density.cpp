// The command that says what bodies are made of, as far as their mass goes.
#include <cmath>

#include "application/command.h"
#include "corebase/l10n.h"
#include "modelaid/density.h"
#include "shapeaid/update.h"
#include "undoledger/undo.h"
#include "widgetry/dialogs/message.h"
#include "widgetry/dialogs/mt_entry.h"
#include "widgetry/selection/sel_command.h"

// A density kept as 0.0000027 kg/mm^3 is shown as 2700; what the user enters is divided by the
// same factor before it is kept.
constexpr double shown_in = 1e9;  // kg/m^3 in a kg/mm^3

// A body without a density of its own looks here like one of steel, so code that must tell them
// apart has to ask MEASURE_ask_own_density.
static double ask_density(tag_t body) { return shown_in * MEASURE_ask_own_density(body).value_or(MEASURE_steel); }

static void set_density() {
    QDUI_selection_s bodies{.mask = GIT_GCB_CLASS_LIKE_SELECTION};
    bodies.filter = {{RM_solid, RM_body, SEL_solid_body}};
    bodies.scope = SEL_SCOPE_WORK_PART;
    MT_entry<double> density{shown_in * MEASURE_steel};
    // The field follows the body picked last. When the list becomes empty, it keeps what it
    // showed.
    bodies.callback = [&](DLG_cb_data_s* dialog, auto*) {
        if (bodies.selected.empty()) return;
        density.show(ask_density(bodies.selected.back().tag));
        mtSetItemValue(dialog, MT_find_item(dialog, &density.value), nullptr);
    };
    const auto finish = [&](auto*, auto*) {
        const char* complaint = bodies.selected.empty() ? "Select solid bodies"
                                : density.value <= 0    ? "A density is above 0"
                                                        : "";
        if (*complaint) {
            mtErrorDialog("Body Density", {nat110(complaint)});
            return false;
        }
        // Without an entered density, no body is touched and no undo change begins.
        if (!density.is_entered) return true;
        UNDO_change change("Body Density");
        // A body without its own density gets one even where the number equals that of steel, so
        // that it no longer depends on the default. One that already has this density to within
        // 1e-6 kg/m^3 is left alone.
        for (const SEL_selected_object_s& body : bodies.selected)
            if (!MEASURE_ask_own_density(body.tag) || std::abs(density.value - ask_density(body.tag)) > 1e-6)
                MEASURE_set_own_density(body.tag, density.value / shown_in);
        const bool is_built = UI_update_model(nat110("Body Density"));  // sizes may depend on a mass
        // Bodies have their new densities by now, so a failed update must not reach keep().
        if (is_built) change.keep();
        return is_built;
    };
    mtDialogExtended("Select solid bodies", "Body Density",
                     {{MT_SELECTION, "", &bodies},
                      {MT_REAL, "Density", &density.value, density.note()},
                      {MT_LABEL, nat110("In kg/m^3. Without one of its own, a body counts as steel.")},
                      SEL_start_with_preselected(&bodies),
                      {MT_OK_CB, finish}});
    SEL_free_list(&bodies.selected);
}

static const Command command{{.name = "Body Density",
                              .menu = "Analysis",
                              .help =
                                  "Gives bodies the density of their material, for their mass. Without one, they count "
                                  "as steel.",
                              .obstacle = needs_work_part,
                              .run = set_density}};
