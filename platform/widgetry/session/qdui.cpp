/*
 * A single modal dialog within reach is enough for a yes.
 */
#include "widgetry/session/qdui.h"

#include <algorithm>

#include "widgetry/dialogs/mt_dialog.h"

bool QDUI_is_da2_open() {
    return std::ranges::any_of(MT_dialogs_in_reach(), [](const auto& dialog) { return dialog->modal; });
}
