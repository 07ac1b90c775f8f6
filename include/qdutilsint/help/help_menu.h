// The buttons of the Help menu, and what they report.
#pragma once
#include "qdutilsint/help/help.h"

enum HELP_button_t {
    HELP_release_notes = 14339,
    HELP_whats_new = 14340,
    HELP_solution_centre = 14349,
    HELP_support_centre = 14350,
    HELP_support_contacts = 14351,
    HELP_downloads = 14352,
    HELP_certifications = 14353,
    HELP_community = 14354,
    HELP_report_incident = 14355,
    HELP_upload = 14357,
    HELP_updates = 14358,
    HELP_documentation = 14359,
    HELP_design_forum = 14362,
    HELP_manufacturing_forum = 14363,
    HELP_programming_forum = 14364,
    HELP_simulation_forum = 14365
};
QDUTILSINT_EXPORT void HELP_display_url(int button, void*, MB_callback_info_t*);

// The data is the name of the environment variable that holds the address.
QDUTILSINT_EXPORT void HELP_learning(int, void* variable, MB_callback_info_t*);
QDUTILSINT_EXPORT void HELP_online_docs(int, void* variable, MB_callback_info_t*);  // or a compiled help file

QDUTILSINT_EXPORT void HELP_about_qd(int, void*, MB_callback_info_t*);  // into the information window

// Into the listing window.
QDUTILSINT_EXPORT void HELP_version_compressed();
QDUTILSINT_EXPORT void HELP_print_load_options();
QDUTILSINT_EXPORT void HELP_print_disp_and_work_parts();

QDUTILSINT_EXPORT void GWY_show_hide_qd_view_toolbar(bool show);

namespace QDS::Gateway {
// A window that keeps the session's memory figures current, until it is dismissed.
QDUTILSINT_EXPORT void CreateMemoryMonitor(int, void*, MB_callback_info_t*);
}  // namespace QDS::Gateway
