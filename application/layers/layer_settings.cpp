// Layer Settings: the work layer, and which layers can be seen and picked.
#include "application/command.h"
#include "corebase/error.h"
#include "layerdesk/category.h"
#include "qdutilsint/layers/bui_layer.h"
#include "scriptrec/layer.h"
#include "toolshelf/layer_listing.h"
#include "undoledger/undo.h"
#include "widgetry/dialogs/mt.h"

using OrvaneOpen::Layer::LayerManager;

namespace {

struct LayerSettings {
    int work_layer = base_Layer_AskWork();
    std::string range{};
    LAYER_state_e state = LAYER_invisible;
};

bool refuse(const std::string& reason) {
    mtErrorDialog("Error", {reason});
    return false;
}

bool apply_settings(DLG_cb_data_s*, LayerSettings* settings, QDUI_value_cb_s*) {
    if (!bui_Layer_Validate(settings->work_layer)) return false;
    const LAYER_entry_s entry = base_Layer_EvaluateString(settings->range);
    if (entry.kind == BAD_CATEGORY_ENTERED) return refuse("Category does not exist.");
    if (entry.kind == BAD_LAYER_ENTERED && !settings->range.empty()) return refuse("Invalid layer or range.");
    if (entry.kind == SINGLE_LAYER_ENTERED && entry.layers[settings->work_layer - 1])
        return refuse("To change work layer status, select a new work layer.");

    const tag_t part = CONTEXT_ask_root_part();
    const LAYER_states_t before = PART_ask_layer_states(part);
    UNDO_change change("Layer Settings");
    int error = LayerManager.SetWorkLayer.journalled(part, settings->work_layer);
    if (!error) error = LayerManager.ChangeStates.journalled(part, LAYER_ask_numbers(entry.layers), settings->state);
    if (error) return refuse(ERROR_decode(error));
    if (PART_ask_layer_states(part) != before) change.keep();
    return true;
}

void edit_layer_settings() {
    LayerSettings settings;
    mtDialogExtended("Choose the work layer, or layers and their state", "Layer Settings",
                     {{MT_INTEGER, "Work Layer", &settings.work_layer},
                      {MT_TEXT, "Range or Category", &settings.range},
                      {MT_OPTION_MENU, "State", &settings.state, MT_rows{"Invisible", "Visible Only", "Selectable"},
                       MT_enabled_if([&] { return !settings.range.empty(); })},
                      {MT_BUTTON, "Information", MT_on(MT_ACTIVATED, [](auto*, auto*) { base_Layer_ListInfo(); })},
                      {MT_APPLY_CB, apply_settings, &settings},
                      {MT_OK_CB, apply_settings, &settings}});
}

const Command command{{.name = "Layer Settings",
                       .menu = "Edit > Layers",
                       .help = "Sets the work layer, and which layers can be seen and picked.",
                       .obstacle = needs_work_part,
                       .run = edit_layer_settings}};

}  // namespace
