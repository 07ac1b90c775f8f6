// Which hooks and translators a type of file (corebase/cfi.h) needs.
#pragma once
#include "numerix/mtx3.h"
#include "qdutilsint/export.h"

QDUTILSINT_EXPORT bool bui_Part__IsStepFileType(int file_type);

// Before and after a file is read or written. Only CATIA V4 answers other than 0 (MT_OK to go on), or raises an error.
// An import of STEP has its hooks only on request.
QDUTILSINT_EXPORT int bui_Part__ForeignPrep(const char* file, int file_type, bool exporting, bool step_hooks);
QDUTILSINT_EXPORT void bui_Part__ForeignPost(const char* file, int file_type, bool step_hooks);

// ---- CATIA V4, whose translator is called directly ----
enum TRANCAT_op_type_e_t { TRANCAT_import_operation = 1, TRANCAT_export_operation = 2 };
enum TRANCAT_error_e { TRANCAT_not_installed = 3285001, TRANCAT_no_entry = 3285002, TRANCAT_not_prepared = 3285004 };
enum TRANCAT_layer_mode_e { TRANCAT_work_layer = 0, TRANCAT_source_layers = 1 };

QDUTILSINT_EXPORT int bui_Part__trans_catia_prep(const char* file, TRANCAT_op_type_e_t op);
QDUTILSINT_EXPORT void bui_Part__trans_catia_post();
// Into the work part, with both of the steps above. 0, or an error code.
QDUTILSINT_EXPORT int bui_Part__ImportCatiaV4File(const char* file, int layer_mode, const QDS::Math::Matrix3* matrix,
                                                  const QDS::Math::Point3* point, double scale);

QDUTILSINT_EXPORT void bui_Export_RapidProto();  // the menu's entry for writing STL
