/*
 * Writes one report between the opening and closing of a listing device: first the displayed
 * part's layers by state, then the number of objects on each occupied layer, then the categories.
 * States and layer sets go through base_ListWin_BitMask, which wraps long ones.
 */
#include "toolshelf/layer_listing.h"

#include <algorithm>
#include <array>
#include <functional>
#include <set>

#include "corebase/l10n.h"
#include "layerdesk/category.h"
#include "modelaid/looks.h"
#include "modelstore/context.h"
#include "toolshelf/listwin.h"

void base_Layer_ListInfo() {
    static constexpr const char* labels[] = {"Invisible layers", "Visible only", "Selectable layers", "Work layer"};
    const tag_t part = CONTEXT_ask_root_part();
    const BASE_LISTWIN_device device;
    // Labels are picked by state, so their order must follow the LAYER_ values. Counting down puts
    // the work layer first.
    for (int state = LAYER_work; state >= LAYER_invisible; --state) {
        LAYER_set layers;
        for (int i = 0; i < LAYER_count; ++i) layers[i] = PART_ask_layer_states(part)[i] == state;
        if (layers.any()) base_ListWin_BitMask(labels[state], layers);
    }
    std::array<int, LAYER_count> objects{};
    // The set drops the work part when it is the displayed part, so its objects aren't counted
    // twice.
    for (const tag_t one : std::set{part, CONTEXT_ask_work_part()})  // which lies in a component, maybe
        std::ranges::transform(objects, LOOK_count_objects_on_layers(one), objects.begin(), std::plus());
    // Layers are numbered from 1 for the user, from 0 in the array.
    for (int i = 0; i < LAYER_count; ++i)
        if (objects[i])
            base_ListWin_OutputInteger(QDS::UString::format(nat110("Objects on layer %d"), i + 1), objects[i]);
    for (const std::string& name : base_Layer_CreateCategoryList()) {
        std::string description;
        const std::string layers = LAYER_write(base_Layer_AskCategory(name, &description));
        base_ListWin_OutputString(QDS::UString::format(nat110("Category %s"), name),
                                  description.empty() ? layers : layers + "  (" + description + ")");
    }
}
