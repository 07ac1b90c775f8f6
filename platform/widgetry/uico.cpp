#include "widgetry/uico.h"

#include "viewkit/color.h"
#include "widgetry/mt.h"

std::optional<int> UICO_create_color_cube_dialog(int preset) {
    int color = preset;
    const auto check = [&](auto*, auto*) {
        if (color >= 1 && color <= COLOR_palette_size) return true;
        mtErrorDialog("Color", {"A color is a number from 1 to " + std::to_string(COLOR_palette_size) + "."});
        return false;
    };
    MT_items items{{MT_INTEGER, "Color", &color}, {MT_OK_CB, check}};
    items.front().spin = {1, COLOR_palette_size, 1};
    if (mtDialogExtended("Choose a color", "Color", items) != MT_OK) return {};
    return color;
}
