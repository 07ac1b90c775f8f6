#include "qdutilsint/information/ui_state.h"

#include <algorithm>

#include "corebase/error.h"
#include "src/information/object_dialog.h"
#include "widgetry/session/interlocks.h"

bool BUI_safe_to_add_undo_mark() {
    return std::ranges::none_of(std::initializer_list<int>{smUI_updating, 5, 4, 6, 495, 280}, smUI_is_in);
}
bool BUI_safe_for_exception_dialog() {
    return BUI_safe_to_add_undo_mark() && !(smUI_is_in(14) && smUI_is_in(smUI_confirming_delete));
}

BUI_object_dialog_s& BUI_object_dialog() {
    static BUI_object_dialog_s dialog;
    return dialog;
}
void bui_Object_set_work_layer(int layer) {
    const auto& [is_up, dialog_data] = BUI_object_dialog();
    if (is_up && ERROR_check(dialog_data, "bui_object", "dialog_data != NULL")) mtSetItemValue(dialog_data, 0, &layer);
}
