// Welcome pages, one for each role and language: <QDII_CAM_BASE_DIR>html_files\<QDII_LANG>\<role>.html.
#pragma once
#include "qdutilsint/export.h"

QDUTILSINT_EXPORT bool QDUTILSINT_fly_out_browser(const char* page);  // shows it; false when there is no such page
QDUTILSINT_EXPORT void QDUTILSINT_activate_welcome_screen();          // shows that of the user's role, if it has one
QDUTILSINT_EXPORT bool QDUTILSINT_is_millrush_mode();                 // whether the user's role has one
