// What the wizards for simulations need of their surroundings. Their errors have the codes from 3435000 on.
#pragma once
#include "qdutilsint/export.h"

// The folder of the wizards: the one that was set, else that of the environment variable QDII_FWBD_PATH. May be null.
QDUTILSINT_EXPORT const char* FWBD_UTILS_ask_fwbd_dir_path();
QDUTILSINT_EXPORT void FWBD_UTILS_set_fwbd_dir_path(const char* folder);

// Finds what a wizard refers to: a file, an address, a managed part. False where there is no such file; the name is
// handed back all the same. The caller frees it. All but the name may be null.
QDUTILSINT_EXPORT bool FWBD_UTILS_resolve_filename(const char* base_folder, const char* name, char** resolved);

// What a simulation calls the environment that a wizard names, as the user sees it, and the parts of that. Each text is
// copied into the caller's buffer of 80 bytes, unless that is null.
QDUTILSINT_EXPORT void FWBD_UTILS_ask_scen_env_from_wiz_env_string(const char* wizard_environment, char* display_name,
                                                                   char* solver, char* analysis_type,
                                                                   char* solution_type);

// Until the session ends, rules find their classes in this folder, too. 0, or an error code.
QDUTILSINT_EXPORT int FWBD_UTILS_add_tmp_jq_search_dir(const char* folder);
