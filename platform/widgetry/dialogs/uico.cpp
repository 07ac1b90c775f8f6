#include "widgetry/dialogs/uico.h"

#include "widgetry/dialogs/mt.h"
#include "widgetry/dialogs/mt_color.h"

std::optional<int> UICO_create_color_cube_dialog(int preset) {
    int color = preset;
    const int response = mtDialogExtended("Choose a color", "Color", {{MT_COLOR_BUTTON, "Color", &color}});
    return response == MT_OK && MT_is_color(color) ? std::optional(color) : std::nullopt;
}
