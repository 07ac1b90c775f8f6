// The library's layer dialogs in the menu.
#include <algorithm>

#include "application/command.h"
#include "layerdesk/layer.h"
#include "modelaid/looks.h"
#include "modelstore/displayable.h"
#include "occtree/as_shown.h"
#include "occtree/occ.h"
#include "qdutilsint/layers/bui_layer.h"
#include "undoledger/undo.h"
#include "userwords/user.h"
#include "viewkit/dss_view.h"
#include "viewkit/shown.h"
#include "widgetry/selection/pscm.h"

// For dialogs that set no mark themselves. What they applied stays, however they end.
static void run_under_mark(const char* name, void (*run)()) {
    UNDO_change change(name);
    change.keep();
    run();
}

static void edit_categories() {
    int result = 0;
    bui_Layer_Category(&result);
}

static void move_to_layer() {
    int method = BUI_LAYER_MOVE;
    bui_Layer_Edit(&method);
}

static void copy_to_layer() {
    int method = BUI_LAYER_COPY;
    bui_Layer_Edit(&method);
}

static void select_by_layer() {
    bool layers[LAYER_count] = {};
    if (bui_Layer_ClassSelection("Choose the layers whose objects are to be selected", "Select by Layer", false,
                                 layers) != MT_OK)
        return;
    const tag_t part = CONTEXT_ask_root_part();
    const tag_t root = OCC_ask_root_of_occ_part(part), view = DSS_VIEW_ask_work_view();
    const auto is_meant = [&](int layer) { return base_Layer_IsUserLayer(layer) && layers[layer - 1]; };
    std::vector<tag_t> objects;
    OCC_apply_to_part_occ_tree(root, [&](tag_t component) {
        if (component == root || !is_meant(ES_ask_entity_layer(component)) || !DSS_VIEW_shows(view, component))
            return true;
        objects.push_back(component);  // with all that is in it
        return false;
    });
    for (const auto& [object, component, transform] : DSS_VIEW_ask_shown(view)) {
        const int layer = LOOK_ask_layer_in_component(component, *object);
        if (is_meant(layer) && layer != ES_ask_entity_layer(component))  // else that is picked
            objects.push_back(OCC_ask_as_shown(component, object->tag()));
    }
    std::ranges::for_each(objects, PSCM_tag_selected);
    UI_print("Picked " + std::to_string(objects.size()) + (objects.size() == 1 ? " object." : " objects."));
}

static const Command commands[] = {
    Command{{.name = "Layer Categories",
             .menu = "Edit > Layers",
             .help = "Gives names to sets of layers.",
             .obstacle = needs_work_part,
             .run = [] { run_under_mark("Layer Categories", edit_categories); }}},
    Command{{.name = "Layer Visible in View",
             .menu = "Edit > Layers",
             .help = "Shows and hides layers in one view.",
             .obstacle = needs_work_part,
             .run = [] { run_under_mark("Layer Visible in View", bui_Layer_View); }}},
    Command{{.name = "Move to Layer",
             .menu = "Edit > Layers",
             .help = "Moves objects and components to another layer, which can hide them.",
             .obstacle = needs_work_part,
             .run = move_to_layer}},
    Command{{.name = "Copy to Layer",
             .menu = "Edit > Layers",
             .help = "Puts copies of bodies, curves and points on a layer.",
             .obstacle = needs_work_part,
             .run = copy_to_layer}},
    Command{{.name = "Select by Layer",
             .menu = "Edit > Layers",
             .help = "Picks what is shown on some layers.",
             .obstacle = needs_work_part,
             .run = select_by_layer}},
};
