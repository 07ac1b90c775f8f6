// The pieces of Move to Layer and Copy to Layer.
#pragma once
#include "src/layers/layer_settings.h"
#include "widgetry/selection/sel.h"

namespace QDS::Layers {

// ---- layer_selection.cpp ----
// Of the objects. They may be moved in their owning parts, or else where the user sees them.
void bui_Layer_SetupMoveCopySelection(QDUI_selection_s* selection, bool copy, bool owning_parts);
void bui_Layer_SetupEditSelection(QDUI_selection_s* selection, bool copy);  // of one that lies on the destination

// ---- layer_destination.cpp ----
struct Destination {                                 // outlasts the dialog, which Select New Objects opens again
    std::string text{};                              // as typed
    std::string filter = settings().default_filter;  // of the categories
    int layer = 0;
};
constexpr int select_new_objects = 4;  // a response beside MT_OK and MT_CANCEL
int buildLayerEditDialog(Destination& destination, bool copy, const SEL_list_s& objects,
                         const std::function<void()>& apply);
void refresh_destination_dialog();  // after a change of categories, if it is up

}  // namespace QDS::Layers
