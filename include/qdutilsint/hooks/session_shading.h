// The automation class for the session's settings of shaded views. Everything answers 0 or an error code.
#pragma once
#include "qdutilsint/export.h"
#include "scriptrec/jam.h"

namespace OrvaneOpen {

struct SessionVisualizationShadeClass {
    JAM_operation<int(bool*)> GetShowFacetEdges;
    JAM_operation<int(bool)> SetShowFacetEdges;
    JAM_operation<int(bool*)> GetEdgesEmphasis;  // in the current window
    JAM_operation<int(bool)> SetEdgesEmphasis;
    JAM_operation<int(bool*)> GetLwrtStudioDisplay;  // of the real-time renderer
    JAM_operation<int(bool)> SetLwrtStudioDisplay;
    JAM_operation<int(bool updateEnvOption)> RegenerateStudioAnalysisViewsFromTolChange;  // of the displayed part
    JAM_operation<int()> RegenerateShadedViewsFromToleranceChange;
};
QDUTILSINT_EXPORT extern const SessionVisualizationShadeClass SessionVisualizationShade;

}  // namespace OrvaneOpen

constexpr int UI_SHADE_facet_edges_button = 6204;  // the menu's toggle, which follows the setting

// For automated tests: the three settings, under the name if there is one. The outermost level is 1.
QDUTILSINT_EXPORT void JA_UI_SHADE_test_print(const char* name, int level);

// The journalled operations, for C. No exception leaves them.
extern "C" {
QDUTILSINT_EXPORT int XJA_UI_SHADE_get_show_facet_edges(bool* facet_edges);
QDUTILSINT_EXPORT int XJA_UI_SHADE_set_show_facet_edges(bool facet_edges);
QDUTILSINT_EXPORT int XJA_UI_SHADE_get_edges_emphasis(bool* edges_emphasis);
QDUTILSINT_EXPORT int XJA_UI_SHADE_set_edges_emphasis(bool edges_emphasis);
QDUTILSINT_EXPORT int XJA_UI_SHADE_get_lwrt_studio_display(bool* studio_display);
QDUTILSINT_EXPORT int XJA_UI_SHADE_set_lwrt_studio_display(bool studio_display);
QDUTILSINT_EXPORT int XJA_UI_SHADE_regenerate_shaded_views_from_tolerance_change();
QDUTILSINT_EXPORT int XJA_UI_SHADE_regenerate_studio_analysis_views_from_tol_change(bool update_env_option);
}
