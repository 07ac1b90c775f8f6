#include <algorithm>

#include "corebase/l10n.h"
#include "qdutilsint/update/bui_update.h"
#include "widgetry/dialogs/mt.h"
#include "widgetry/dialogs/mt_layout.h"

int BUI_UPDATE__selection_dialog(const char* const* choices, int count) {
    constexpr int none = -1, usual_height = 20;
    static int former_count = usual_height;
    if (count <= 0) return none;
    const int height = std::exchange(former_count, count) < count ? usual_height : count;

    const MT_rows rows(choices, choices + count);
    std::string filter = "*";
    int row = none;
    const MT_items items{{MT_TEXT, "filter", &filter},
                         {MT_LIST, "Object Selection", &row, rows, MT_attribute(MT_ROWS_OR_COLUMNS, height),
                          MT_attribute(MT_HAS_FOCUS, true)}};
    const BUI_UPDATE__edu_ui_wrap wrap;
    if (mtDialogExtended(nat110("Select an object"), nat110("Update Selection"), items) != MT_OK) return none;
    if (row != none) return row;
    const auto typed = std::ranges::find(rows, filter);
    return typed == rows.end() ? none : static_cast<int>(typed - rows.begin());
}
