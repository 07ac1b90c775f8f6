// Callbacks of buttons of the menu bar, which finds them by their names. Each opens a dialog or a listing.
#pragma once
#include "qdutilsint/export.h"

struct MB_callback_info_t;

QDUTILSINT_EXPORT void bcbCreate_DLExpression(int, void*, MB_callback_info_t*);
QDUTILSINT_EXPORT void bcbCreate_DLParamTables(int, void*, MB_callback_info_t*);
QDUTILSINT_EXPORT void bcbCreate_cmm_native(int, void*, MB_callback_info_t*);
// The data, if there is any, begins with the function to run: a void (*)().
QDUTILSINT_EXPORT void bcb_File_Export(int, void* data, MB_callback_info_t*);
QDUTILSINT_EXPORT void bcb_File_Import(int, void* data, MB_callback_info_t*);
QDUTILSINT_EXPORT void bcb_Info_Object(int, void*, MB_callback_info_t*);
QDUTILSINT_EXPORT void bcb_Info_Other_Graphics_Drvr(int, void*, MB_callback_info_t*);
QDUTILSINT_EXPORT void bcb_Info_Other_Modeling(int button, void* data, MB_callback_info_t* info);
QDUTILSINT_EXPORT void bcb_Prefs_Gadgets(int, void*, MB_callback_info_t*);
QDUTILSINT_EXPORT void bcb_Prefs_Measurement(int, void*, MB_callback_info_t*);
QDUTILSINT_EXPORT void bcb_Prefs_Palettes(int, void*, MB_callback_info_t*);
QDUTILSINT_EXPORT void bcb_Prefs_UserIF(int, void*, MB_callback_info_t*);
