#include "qdutilsint/hooks/session_shading.h"

#include "corebase/error.h"
#include "modelstore/context.h"
#include "scriptrec/shading.h"
#include "viewkit/display_state.h"
#include "viewkit/dss_dvc.h"
#include "viewkit/shading.h"
#include "widgetry/menus/mb.h"

// ---- The settings ----
static int give(bool value, bool* result) {
    *result = value;
    return 0;
}

static int set_facet_edges(bool on) {
    DSS_ask_shading().facet_edges = on;
    if (bool shown = false; !MB_main_ask_toggle_state(UI_SHADE_facet_edges_button, &shown) && shown != on)
        MB_main_set_toggle_state(UI_SHADE_facet_edges_button, on);
    DSS_ask_shading().model_facet_edges = on;
    return 0;
}

static bool& edges_emphasis() { return DSS_ask_shading().edges_emphasis[DSS_DVC_ask_current_device()]; }

static int set_edges_emphasis(bool on) {
    edges_emphasis() = on;
    if (const tag_t part = CONTEXT_ask_root_part()) DSS_ask_shading().to_repaint.insert(part);
    return 0;
}

static int set_studio_display(bool on) {
    DSS_shading_s& shading = DSS_ask_shading();
    shading.studio_display = on;
    const tag_t part = CONTEXT_ask_root_part();
    if (!part || !QDS::Display::StateApi::IsDisplayReady(part)) return 0;
    shading.studio_running = on;
    shading.studio_traces_rays = shading.ray_plus;
    shading.to_repaint.insert(part);
    return 0;
}

namespace OrvaneOpen {

static std::string named(const char* operation) {
    return std::string("OrvaneOpen.Preferences.SessionVisualizationShade.") + operation;
}

const SessionVisualizationShadeClass SessionVisualizationShade{
    {named("GetShowFacetEdges").c_str(), [](bool* on) { return give(DSS_ask_shading().facet_edges, on); }},
    {named("SetShowFacetEdges").c_str(), set_facet_edges},
    {named("GetEdgesEmphasis").c_str(), [](bool* on) { return give(edges_emphasis(), on); }},
    {named("SetEdgesEmphasis").c_str(), set_edges_emphasis},
    {named("GetLwrtStudioDisplay").c_str(), [](bool* on) { return give(DSS_ask_shading().studio_display, on); }},
    {named("SetLwrtStudioDisplay").c_str(), set_studio_display},
    {named("RegenerateStudioAnalysisViewsFromTolChange").c_str(),
     [](bool update_environment) {
         return PartVisualizationShade.RegenerateStudioAnalysisViewsFromTolChange(CONTEXT_ask_root_part(),
                                                                                  update_environment);
     }},
    {named("RegenerateShadedViewsFromToleranceChange").c_str(),
     [] { return PartVisualizationShade.RegenerateShadedViewsFromToleranceChange(CONTEXT_ask_root_part()); }},
};

}  // namespace OrvaneOpen

constexpr char source[] = "session_shading";
static const auto& shade = OrvaneOpen::SessionVisualizationShade;

// ---- For automated tests ----
static void print(const char* getter, const JAM_operation<int(bool*)>& get, const char* parameter, int level) {
    bool on = false;
    const int error = ERROR_catch(source, [&] { return get(&on); });
    JAM_test_print_struct_start(getter, level);
    JAM_test_print_param_string((error ? JAM_text(error) : JAM_text(on)).c_str(), error ? "error" : parameter,
                                level + 1);
    JAM_test_print_struct_end(getter, level);
}

void JA_UI_SHADE_test_print(const char* name, int level) {
    if (name) JAM_test_print_struct_start(name, level);
    const int inner = name ? level + 1 : level;
    print("GetShowFacetEdges", shade.GetShowFacetEdges, "facet_edges", inner);
    print("GetEdgesEmphasis", shade.GetEdgesEmphasis, "edges_emphasis", inner);
    print("GetLwrtStudioDisplay", shade.GetLwrtStudioDisplay, "lwrt_studio_display", inner);
    if (name) JAM_test_print_struct_end(name, level);
}

// ---- For C ----
static int enter(const auto& operation, auto... arguments) try {
    return operation.journalled(arguments...);
} catch (const QDS::Error::Exception& error) { return error.GetCode(); } catch (...) {
    constexpr int unexpected_exception = 65;
    return unexpected_exception;
}

int XJA_UI_SHADE_get_show_facet_edges(bool* facet_edges) { return enter(shade.GetShowFacetEdges, facet_edges); }
int XJA_UI_SHADE_set_show_facet_edges(bool facet_edges) { return enter(shade.SetShowFacetEdges, facet_edges); }
int XJA_UI_SHADE_get_edges_emphasis(bool* edges_emphasis) { return enter(shade.GetEdgesEmphasis, edges_emphasis); }
int XJA_UI_SHADE_set_edges_emphasis(bool edges_emphasis) { return enter(shade.SetEdgesEmphasis, edges_emphasis); }
int XJA_UI_SHADE_get_lwrt_studio_display(bool* studio_display) {
    return enter(shade.GetLwrtStudioDisplay, studio_display);
}
int XJA_UI_SHADE_set_lwrt_studio_display(bool studio_display) {
    return enter(shade.SetLwrtStudioDisplay, studio_display);
}
int XJA_UI_SHADE_regenerate_shaded_views_from_tolerance_change() {
    return enter(shade.RegenerateShadedViewsFromToleranceChange);
}
int XJA_UI_SHADE_regenerate_studio_analysis_views_from_tol_change(bool update_env_option) {
    return enter(shade.RegenerateStudioAnalysisViewsFromTolChange, update_env_option);
}
