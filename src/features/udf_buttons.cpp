#include "qdutilsint/features/udf_buttons.h"

#include "featurecore/flex.h"
#include "featurecore/fset.h"
#include "shapeops/udfs.h"
#include "widgetry/menus/mb.h"
#include "widgetry/menus/mb_state.h"
#include "widgetry/menus/uifw.h"
#include "widgetry/session/evt.h"

void UI_UDF_register_buttons() {
    const std::vector<int> modelling{7, 14, 4, 46, 68}, others_too{7, 14, 4, 46, 8, 23, 152, 68, 269};
    const auto enter = [](int id, const char* name, const std::vector<int>& states) {
        if (MB_ask_button_id_by_name(name) != id) MB_register({.id = id, .name = name, .label = ""});
        MB_set_button_states(id, states);
    };
    enter(UI_UDF_wizard, "QD_UDF_WIZARD", others_too);
    enter(UI_UDF_insert, "QD_UDF_INSERT", modelling);
    enter(UI_UDF_replace, "QD_UDF_REPLACE", modelling);
    enter(UI_UDF_palette, "QD_UDF_PALETTE", modelling);
    enter(UI_UDF_library_setup, "QD_UDF_LIB_SETUP", others_too);
}

static void set_availability(bool available) {
    for (const int id : {UI_UDF_insert, UI_UDF_palette, UI_UDF_replace})
        MB_set_availability(MB_ask_main_menubar(), id, available);
}
void UI_UDF_enter_modeling() { set_availability(true); }
void UI_UDF_exit_modeling() { set_availability(false); }

void UI_UDF_enter_udf(int, void* data, MB_callback_info_t*) {
    if (data) QDUI_enter_global_da2(UI_APP_event_loop, *static_cast<void (**)()>(data), UDFS_enter_function, nullptr);
}

bool UI_UDF_is_valid_to_replace(tag_t feature) {
    const auto* record = TAG_ask<FEATURE_RECORD>(feature);
    return record && UDFS_is_a_udfs(record) && !FLEX_is_flexed_frec(record);
}
