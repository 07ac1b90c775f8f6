// The layers from which class selection takes objects.
#include "src/layers/layer_picking.h"

using namespace QDS::Layers;

// The caller's array needs LAYER_count entries and changes only on OK; any other response leaves
// it as it was.
int bui_Layer_ClassSelection(const char* cue, const char* title, bool offer_visible, bool* layers) {
    const Trace traced("bui_Layer_ClassSelection");
    bui_layerop_t record{.filter = settings().default_filter};
    LAYER_states_t states;
    base_Layer_AskStates(states.data());
    for (int i = 0; i < LAYER_count; ++i) {
        record.included[i] = layers[i];
        // This relies on the states rising from invisible through visible and selectable to work.
        // Without offer_visible, a layer that is merely visible gets no row, and since OK takes
        // the selected rows as the whole choice, it comes back false even if it came in true.
        record.listed[i] = states[i] >= (offer_visible ? LAYER_visible : LAYER_selectable);
    }
    const PickingForm form{.cue = cue ? cue : "",
                           .title = title ? title : "",
                           .choose_buttons_message = " ",
                           .choose_ok_message = "To update layer filter, choose OK",
                           .number_list = true};
    // The record outlives each round, so after an empty choice the dialog opens again with the
    // same filter and rows.
    for (;;) {
        if (const int response = buildViewOrCategoryDialog(record, form); response != MT_OK) return response;
        if (record.included.any()) break;
        tell_error({"Must choose at least one layer."});
    }
    for (int i = 0; i < LAYER_count; ++i) layers[i] = record.included[i];
    return MT_OK;
}
