#include "toolshelf/layer_listing.h"

#include "corebase/l10n.h"
#include "layerdesk/category.h"
#include "toolshelf/listwin.h"

void base_Layer_ListInfo() {
    static constexpr const char* labels[] = {"Invisible layers", "Visible only", "Selectable layers", "Work layer"};
    const tag_t part = CONTEXT_ask_root_part();
    const BASE_LISTWIN_device device;
    for (int state = LAYER_work; state >= LAYER_invisible; --state) {
        LAYER_set layers;
        for (int i = 0; i < LAYER_count; ++i) layers[i] = PART_ask_layer_states(part)[i] == state;
        if (layers.any()) base_ListWin_BitMask(labels[state], layers);
    }
    int shown[LAYER_count], blanked[LAYER_count];
    LAYER_count_objects(part, 1, shown, blanked);
    for (int i = 0; i < LAYER_count; ++i)
        if (const int count = shown[i] + blanked[i])
            base_ListWin_OutputInteger(QDS::UString::format(nat110("Objects on layer %d"), i + 1), count);
    for (const std::string& name : base_Layer_CreateCategoryList()) {
        std::string description;
        const std::string layers = LAYER_write(base_Layer_AskCategory(name, &description));
        base_ListWin_OutputString(QDS::UString::format(nat110("Category %s"), name),
                                  description.empty() ? layers : layers + "  (" + description + ")");
    }
}
