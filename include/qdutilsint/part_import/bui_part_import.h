// Bringing what a file or the clipboard holds into the work part. Responses are MT_OK, MT_CANCEL and MT_BACK.
#pragma once
#include <string>

#include "corebase/om.h"
#include "qdutilsint/export.h"

class FEATURE_RECORD;
struct DLG_cb_data_s;

// ---- Importing ----
struct bui_Part_import_modes_s {
    enum { work_layer = 0, source_layers = 1 };
    enum { at_wcs = 0, at_specified_csys = 1 };
    int layer = work_layer;
    bool named_group = true;
    int destination = at_wcs;
    bool views = false, cam_objects = false;
};

struct bui_Part_import_options_s {
    enum { part_file = 2, udf_file = 98 };
    std::string file{};  // that the file box starts with; of a user-defined feature, the one to take without asking
    int file_type = part_file;
    int filter = 0;       // the kind of file box
    bool single = false;  // one file, placed once, and without an undo mark of its own
};

struct bui_Part_import_dialog_s {
    bui_Part_import_options_s* options;
    bui_Part_import_modes_s* modes;
    int result = 0;  // of the imports that OK has led to
};

QDUTILSINT_EXPORT void bui_Part_Import();
QDUTILSINT_EXPORT int bui_Part__ImportOptionsApply(DLG_cb_data_s* dialog, bui_Part_import_dialog_s* data);
// Asks for files and imports them until the user stops. With `skip_replacement` a managed session takes plain files.
QDUTILSINT_EXPORT int bui_Part__ImportFileLoop(const bui_Part_import_options_s* options,
                                               const bui_Part_import_modes_s* modes, bool skip_replacement,
                                               double scale, std::string* imported);
// The response so far, or MT_BACK when the file may not be imported.
QDUTILSINT_EXPORT int bui_Part__CheckEncryptedImport(const char* file, bool skip_replacement, int response);
// Places copies of one file. MT_BACK: on to the next file.
QDUTILSINT_EXPORT int bui_Part__ImportPartFile(const bui_Part_import_options_s* options,
                                               const bui_Part_import_modes_s* modes, double scale, const char* file,
                                               bool ask_point);

// ---- User-defined features ----
QDUTILSINT_EXPORT void bui_Udf_Part_Import(FEATURE_RECORD* udf, const char* file);  // without a file, the user is asked
QDUTILSINT_EXPORT void bui_Udf_Def_Save();

// ---- Pasting. What was pasted is selected afterwards. ----
QDUTILSINT_EXPORT void BUI_paste_part_file();
QDUTILSINT_EXPORT void BUI_paste_part_file_special();

// ---- For other libraries' commands on part files ----
QDUTILSINT_EXPORT bool bui_Part_AllowWorksetCreation();
QDUTILSINT_EXPORT void bui_Part_ActivateSketchNoModify(tag_t sketch);
// Gives the sketch that was active, to be activated again afterwards. 0, or an error code.
QDUTILSINT_EXPORT int bui_Part_DeactivateActiveSketch(tag_t* sketch);
