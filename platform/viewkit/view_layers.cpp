#include "viewkit/view_layers.h"

#include "viewkit/view.h"

LAYER_set base_Layer_AskVisibleInView(tag_t tag) {
    const auto* view = TAG_ask<VIEW_view>(tag);
    LAYER_set visible;
    for (int layer = 1; view && layer <= LAYER_count; ++layer)
        visible[layer - 1] =
            !std::ranges::count(view->hidden_layers.get(), layer) &&
            (view->has_own_layers || PART_ask_layer_state(view->GetPart()->tag(), layer) >= LAYER_visible);
    return visible;
}

static bool set_layers(tag_t tag, bool own, const std::vector<int>& hidden) {
    auto* view = TAG_ask<VIEW_view>(tag);
    if (!view) return false;
    if (view->has_own_layers == own && view->hidden_layers.get() == hidden) return true;
    view->has_own_layers = own;
    view->hidden_layers = hidden;
    if (view->persistent) view->GetPart()->on_modified();  // a standard view doesn't say so itself
    return true;
}
bool VIEW_set_visible_layers(tag_t view, const LAYER_set& visible) {
    return set_layers(view, true, LAYER_ask_numbers(~visible));
}
bool VIEW_reset_layers_to_global(tag_t view) { return set_layers(view, false, {}); }
