// When deletes and updates ask the user.
#include "application/command.h"
#include "corebase/error.h"
#include "scriptrec/modeling.h"
#include "widgetry/mt.h"

static void edit_preferences() {
    using OrvaneOpen::SessionModeling;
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
    MT_items items;
    for (auto& row : rows) items.emplace_back(MT_TOGGLE, row.label, &row.on);
    if (mtDialogExtended("", "Modeling Preferences", items) != MT_OK) return;
    for (const auto& [label, preference, on] : rows)
        if (const int error = on == preference.IsOn() ? 0 : preference.Set.journalled(on))
            mtErrorDialog(label, {ERROR_decode(error)});
}

static const Command command{{.name = "Modeling",
                              .menu = "Preferences",
                              .help = "Sets when deletes and updates ask you, for this session.",
                              .run = edit_preferences}};
