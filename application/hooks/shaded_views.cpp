/*
 * Lets the user switch three settings of shaded views in one dialog. The current values are read
 * first, the dialog edits copies of them, and only those that differ afterwards are set, through
 * journalled calls. Cancelling therefore changes nothing.
 */
#include "application/command.h"
#include "corebase/raise_if.h"
#include "qdutilsint/hooks/session_shading.h"
#include "userwords/user.h"
#include "widgetry/dialogs/mt.h"

static void edit_shading() {
    struct Setting {
        const char* label;
        const JAM_operation<int(bool*)>& get;
        const JAM_operation<int(bool)>& set;
        bool before = false, now = false;
    };
    const auto& shade = OrvaneOpen::SessionVisualizationShade;
    // The order counts: the studio display is picked out below by its index, 2.
    Setting settings[] = {{"Show Facet Edges", shade.GetShowFacetEdges, shade.SetShowFacetEdges},
                          {"Edges Emphasis", shade.GetEdgesEmphasis, shade.SetEdgesEmphasis},
                          {"Studio Display", shade.GetLwrtStudioDisplay, shade.SetLwrtStudioDisplay}};
    MT_items items;
    for (Setting& setting : settings) {
        ERROR_raise_if(setting.get(&setting.before));
        setting.now = setting.before;
        // The dialog writes through this pointer, so the settings are kept in a fixed array that
        // doesn't move while the items are added.
        items.emplace_back(MT_TOGGLE, setting.label, &setting.now);
    }
    if (mtDialogExtended("", "Shaded Views", items) != MT_OK) return;
    // The first error ends the loop; settings changed before it stay changed.
    for (const Setting& setting : settings)
        if (const int error = setting.now == setting.before ? 0 : setting.set.journalled(setting.now))
            ERROR_raise(error);
    // The message comes only when the studio display has just been switched on, not each time the
    // dialog is confirmed.
    const Setting& studio = settings[2];
    if (studio.now && !studio.before)
        UI_print("Pictures don't show the studio display: it needs a real-time renderer.");
}

static const Command command{{.name = "Shaded Views",
                              .menu = "Preferences",
                              .help = "Shows the edges of facets in shaded views, and makes those of bodies stand out.",
                              .run = edit_shading}};
