// When deletes and updates ask the user.
#include "application/command.h"
#include "application/modeling/mode.h"
#include "corebase/error.h"
#include "featurecore/delete_cm.h"
#include "modelstore/history_free.h"
#include "prefstore/pman.h"
#include "scriptrec/modeling.h"
#include "widgetry/dialogs/mt.h"

static void edit_preferences() {
    using OrvaneOpen::SessionModeling;
    // Each row is given a label and a preference, and "on" then fills itself from the current
    // state. It is a copy, so leaving the dialog without OK changes nothing.
    struct {
        const char* label;
        const OrvaneOpen::Switch& preference;
        bool on = preference.IsOn();
    } rows[] = {{"Notify on Delete", SessionModeling.NotifyOnDelete},
                {"Ask about Child Features", SessionModeling.AskAboutChildFeatures},
                {"Interrupt Update on Error", SessionModeling.InterruptUpdateOnError},
                {"Interrupt Update on Warning", SessionModeling.InterruptUpdateOnWarning},
                {"Abandon a Change that Fails", SessionModeling.AbandonOnError},
                {"Brief Failure Dialog", SessionModeling.BriefFailureDialog}};
    // The command has no obstacle, so there may be no work part. The two toggles that belong to a
    // part are then left out.
    const tag_t part = CONTEXT_ask_work_part();
    bool propagates = DELETE_CM_propagate_delete(part), history_free = PART_is_history_free(part);
    MT_items items;
    // The items hold pointers into the rows, hence the loop by reference; the rows must outlive
    // the dialog.
    for (auto& row : rows) items.emplace_back(MT_TOGGLE, row.label, &row.on);
    if (part && PMAN_is_visible("Solids_PropagateDelete"))
        items.emplace_back(MT_TOGGLE, "Propagate Delete", &propagates);
    if (part && PMAN_is_visible("QD_ModelingMode")) items.emplace_back(MT_TOGGLE, "History-Free Mode", &history_free);
    if (mtDialogExtended("", "Modeling Preferences", items) != MT_OK) return;
    PART_ask_cm_part(part).propagates_deletes = propagates;
    if (history_free != PART_is_history_free(part)) set_history_free(history_free);
    // Only a switch that differs from its present state is set, so the journal records real
    // changes alone. One that fails is reported under its label, and the loop goes on to the next.
    for (const auto& [label, preference, on] : rows)
        if (const int error = on == preference.IsOn() ? 0 : preference.Set.journalled(on))
            mtErrorDialog(label, {ERROR_decode(error)});
}

static const Command command{{.name = "Modeling",
                              .menu = "Preferences",
                              .help = "Sets when deletes and updates ask you, for this session.",
                              .run = edit_preferences}};
