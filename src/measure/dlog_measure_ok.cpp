/*
 * Frames the OK handlers of the measure dialogs. DLOG__begin_ok runs before anything is kept, and
 * DLOG__end_ok turns the outcome into the handler's answer. A value handed back in between as text
 * makes the formula non-empty, which also leads to a requirement check.
 */
#include "dlog_measure_ok.h"

#include "qdutilsint/measure/dlog_measure_graphics.h"
#include "qdutilsint/measure/dlog_measure_label.h"
#include "qdutilsint/measure/dlog_measure_requirement.h"
#include "widgetry/session/ui_app.h"

using Record = DLOG__measurement_data_s;

bool DLOG__is_motion_playing() { return UI_APP_ask_task_environment_name() == "QD_ASSY_SEQ_MOT"; }

void DLOG__begin_ok(Record* record, bool tell_unit) {
    record->commit_error = 0;
    DLOG__remember_measure_choices(record);
    if (tell_unit) record->caller->unit_type = TAG_ask<QDS::Part::Unit::Type>(record->display_unit_type);
}

void DLOG__hand_back_value(Record* record, const char* format) {
    record->caller->formula = QDS::UString::format(format, record->caller->value).to_locale();
}

int DLOG__end_ok(Record* record, bool kept) {
    if (!kept) {
        // The root display object is made before the display is made current.
        DLOG__create_root_disp_obj(record);
        DLOG__make_display_current(record);
        return false;
    }
    if (!record->caller->formula.empty()) DLOG__create_requirement_check(record);
    DLOG__update_measure_label_on_ok(record);
    return true;
}
