// What a template wants the user to see while its parameters are edited.
#include <algorithm>

#include "layerdesk/category.h"
#include "qdutilsint/templates/parameters.h"
#include "scriptrec/view.h"

// ---- Layers ----
// Companies put a prefix before their categories: "Std.Bolts" is taken for "Bolts".
static std::string find_category(const std::string& name) {
    // Stays if no category matches. Only the first dot ends a prefix: "Std.Bolts.M8" is found as
    // "Bolts.M8" but not as "M8".
    std::string found = name;
    for (const std::string& category : base_Layer_CreateCategoryList())
        if (const std::size_t dot = category.find('.'); dot != category.npos && category.substr(dot + 1) == name)
            found = category;
    return found;
}

void KHC_TE_setLayers(KHC_TE_tree_data_t* node, bool on) {
    if (!node) return;
    // Switching on saves the present states in the node; switching off runs no settings and writes
    // those saved states back. So each "off" needs an "on" before it.
    if (on) base_Layer_AskStates(node->saved_layer_states.data());
    LAYER_states_t states = node->saved_layer_states;
    for (const KHC_TE_layer_s& setting : on ? node->layers : std::vector<KHC_TE_layer_s>()) {
        static constexpr std::pair<int, LAYER_state_e> meant[] = {
            {0, LAYER_visible}, {1, LAYER_invisible}, {3, LAYER_selectable}};
        const auto state = std::ranges::find(meant, setting.state, &std::pair<int, LAYER_state_e>::first);
        if (state == std::end(meant)) continue;
        // Layers count from 1 and the array from 0, so layer 5 is states[4]. The work layer keeps
        // its state whatever the template says.
        for (const int layer : LAYER_ask_numbers(base_Layer_AskCategory(find_category(setting.category))))
            if (layer != base_Layer_AskWork()) states[layer - 1] = state->second;
    }
    JAM_log_failure(base_Layer_SetStates(states.data()));
}

// ---- The view ----
static void look(tag_t view, const DSS_view_s& sight) {
    JAM_log_failure(
        OrvaneOpen::View.SetOrientationOriginAndScale.journalled(view, sight.axes, sight.centre, sight.scale));
}

void KHC_TE_setView(KHC_TE_tree_data_t* node, bool on) {
    if (!on) {
        // Taking the saved view also clears it, so a second "off" changes nothing, nor does one
        // for a template without a default view.
        if (const tag_t view = std::exchange(node->saved_view, NULL_TAG)) look(view, node->saved_sight);
        return;
    }
    if (node->default_view.empty()) return;
    // View and sight are saved before look changes them, for the way back.
    node->saved_view = DSS_VIEW_ask_work_view();
    node->saved_sight = DSS_VIEW_ask(NULL_TAG);
    // The template says how its component is seen, wherever that stands.
    const QDS::Math::Transform component{node->component_origin, node->component_orientation};
    // Undoes the turned signs from read_view: a stored -10, 0, 0 gives 10, 0, 0, which the
    // component's transform then carries to where the component stands.
    const QDS::Math::Vector3 to_middle = QDS::Math::Point3() - node->view_origin;
    DSS_view_s sight{component(node->view_matrix), component(QDS::Math::Point3() + to_middle), node->view_scale};
    look(node->saved_view, sight);
}
