// Around each run of a translator: its library, a progress meter and the dialog with "Stop". Every _prep has its _post.
#pragma once
#include "qdutilsint/export.h"

enum TRANCATV5_op_type_e_t {
    TRANCATV5_open_operation = 1,
    TRANCATV5_saveas_operation,
    TRANCATV5_import_operation,
    TRANCATV5_export_operation
};
enum UI_PART_step_protocol_e { UI_PART_step_203, UI_PART_step_214, UI_PART_step_242 };

QDUTILSINT_EXPORT void UI_PART_foreign_acis_prep(const char* file);
QDUTILSINT_EXPORT void UI_PART_foreign_acis_post();
QDUTILSINT_EXPORT void UI_PART_foreign_catiav5_prep(const char* file, TRANCATV5_op_type_e_t operation);
QDUTILSINT_EXPORT void UI_PART_foreign_catiav5_post();
QDUTILSINT_EXPORT void UI_PART_foreign_dxfdwg_prep(const char* file);
QDUTILSINT_EXPORT void UI_PART_foreign_dxfdwg_post();
QDUTILSINT_EXPORT void UI_PART_foreign_ifc_prep();
QDUTILSINT_EXPORT void UI_PART_foreign_ifc_post();
QDUTILSINT_EXPORT void UI_PART_foreign_iges_prep();
QDUTILSINT_EXPORT void UI_PART_foreign_iges_post();
QDUTILSINT_EXPORT void UI_PART_foreign_step_prep(int protocol);
QDUTILSINT_EXPORT void UI_PART_foreign_step_post();
QDUTILSINT_EXPORT void UI_PART_foreign_wavefront_obj_prep();
QDUTILSINT_EXPORT void UI_PART_foreign_wavefront_obj_post();

// ---- Whether a format's options were opened from a file box, and are open now ----
QDUTILSINT_EXPORT int UI_PART_foreign_is_acis_dialog_open();
QDUTILSINT_EXPORT bool UI_PART_foreign_is_catiav5_dialog_open();
QDUTILSINT_EXPORT int UI_PART_foreign_is_dxf_dialog_open();
QDUTILSINT_EXPORT bool UI_PART_foreign_is_ifc_dialog_open();  // never
QDUTILSINT_EXPORT int UI_PART_foreign_is_iges_dialog_open();
QDUTILSINT_EXPORT bool UI_PART_foreign_is_step_dialog_open();
QDUTILSINT_EXPORT bool UI_PART_foreign_is_wavefront_obj_dialog_open();
QDUTILSINT_EXPORT void UI_PART_foreign_set_acis_dialog_open(int open);
QDUTILSINT_EXPORT void UI_PART_foreign_set_catiav5_dialog_open(bool open);
QDUTILSINT_EXPORT void UI_PART_foreign_set_dxf_dialog_open(int open);
QDUTILSINT_EXPORT void UI_PART_foreign_set_iges_dialog_open(int open);
QDUTILSINT_EXPORT void UI_PART_foreign_set_step_dialog_open(bool open);
QDUTILSINT_EXPORT void UI_PART_foreign_set_wavefront_obj_dialog_open(bool open);

QDUTILSINT_EXPORT int UI_PART_foreign_get_translator_type();  // the STEP protocol that the export options are for
QDUTILSINT_EXPORT void UI_PART_foreign_set_translator_type(int type);
QDUTILSINT_EXPORT int UI_PART_foreign_is_dwg_file_type();  // always 0
// Whether the wizard follows when a DXF or DWG file is chosen to be opened.
QDUTILSINT_EXPORT bool UI_PART_foreign_ask_display_wizard_flag();
QDUTILSINT_EXPORT void UI_PART_foreign_set_display_wizard_flag(bool display);

// The menu's entries. Without the translator, importing says how to get it.
QDUTILSINT_EXPORT void UI_PART_foreign_catiav5_import_dialog();
QDUTILSINT_EXPORT void UI_PART_foreign_catiav5_export_dialog();
