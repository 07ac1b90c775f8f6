/*
 * Brings the stored record of face analysis into a usable state, resets settings to their
 * defaults, and opens and ends analysis dialogs.
 */
#include "qdutilsint/analysis/surface_analysis.h"

#include <utility>

#include "modelaid/neighbours.h"
#include "modelstore/update.h"
#include "qdutilsint/analysis/launchers.h"
#include "shapeops/deviation.h"
#include "toolshelf/deviation_dialog.h"
#include "viewkit/dss_update.h"
#include "viewkit/srfanl.h"

bool DDAO3_preprocess_face_analysis() {
    SRFANL_rec_s record = SRFANL_read_rec();
    bool changed = record.type == SRFANL_types;
    // A type equal to SRFANL_types is just past the range checked below, so it goes back to 0
    // first and is_set[0] is cleared next.
    if (changed) record.type = 0;
    if (record.type >= 0 && record.type < SRFANL_types) changed |= std::exchange(record.is_set[record.type], false);
    changed |= !std::exchange(record.is_initialised, true);
    if (!changed) return false;
    SRFANL_write_rec(record);
    DSS_regenerate_display(DSS_regenerate_for_update);
    return true;
}

void DDAO_init_defaults(DDAO_PARM_s* settings) {
    if (settings) *settings = {};
}

QDS::DDAOUI_SDLG* DDAO_UI_int_begin_single(tag_t analysis) { return QDS::DDAOUI_SDLGFactory::from_data(analysis); }

void DDAO_UI_int_end_single(QDS::DDAOUI_SDLG* dialog) {
    if (!dialog) return;
    // The leftover has to be read and deleted while the dialog that names it still exists.
    if (const tag_t leftover = dialog->leftover) {
        UPDATE_log_entity_to_delete(leftover);
        pxerr(UPDATE_do_delete_no_update(), "DDAO_UI_int_end_single");
    }
    OM_delete_object(dialog);
}

void DDAO_UI_int_info_dlg() { QDS::ModlAOUI::DDAO_ui_main_dialog_Orvane6(); }
