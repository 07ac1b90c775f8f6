#include "application/command.h"
#include "corebase/raise_if.h"
#include "qdutilsint/hooks/session_shading.h"
#include "widgetry/dialogs/mt.h"

static void edit_shading() {
    struct Setting {
        const char* label;
        const JAM_operation<int(bool*)>& get;
        const JAM_operation<int(bool)>& set;
        bool before = false, now = false;
    };
    const auto& shade = OrvaneOpen::SessionVisualizationShade;
    Setting settings[] = {{"Show Facet Edges", shade.GetShowFacetEdges, shade.SetShowFacetEdges},
                          {"Edges Emphasis", shade.GetEdgesEmphasis, shade.SetEdgesEmphasis},
                          {"Studio Display", shade.GetLwrtStudioDisplay, shade.SetLwrtStudioDisplay}};
    MT_items items;
    for (Setting& setting : settings) {
        ERROR_raise_if(setting.get(&setting.before));
        setting.now = setting.before;
        items.emplace_back(MT_TOGGLE, setting.label, &setting.now);
    }
    if (mtDialogExtended("", "Shaded Views", items) != MT_OK) return;
    for (const Setting& setting : settings)
        if (const int error = setting.now == setting.before ? 0 : setting.set.journalled(setting.now))
            ERROR_raise(error);
}

static const Command command{{.name = "Shaded Views",
                              .menu = "Preferences",
                              .help = "Keeps the session's shading settings; pictures don't show them yet.",
                              .run = edit_shading}};
