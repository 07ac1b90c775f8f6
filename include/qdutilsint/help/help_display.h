// Showing pages, mail and folders. A number that is answered is a status of help.h, which the caller tells the user.
#pragma once
#include "qdutilsint/help/help.h"

// In the user's browser: a path from the root or with a backslash, or an address with http, https, file or mailto.
QDUTILSINT_EXPORT int HELP__display_inbrowser(const char* address);
QDUTILSINT_EXPORT int HELP_launch_browser(const char* address);
// Web and file addresses go to the application's own browser page, unless a modal dialog is up.
QDUTILSINT_EXPORT int HELP__display_inbrowser_tab(const char* address);
QDUTILSINT_EXPORT void HELP_register_web_page_id(int id);  // the application's page for context help; below 1: none

// Begins a new mail. Each argument may be null.
QDUTILSINT_EXPORT int HELP_launch_mailto(const char* to, const char* subject, const char* body, const char* cc,
                                         const char* bcc);
QDUTILSINT_EXPORT void HELP__display_folder(const char* path);

// In the external viewer. An empty map is that of QDII_QDHELP_MAP. The mode chooses the viewer's program.
enum { HELP_online_mode = 1, HELP_context_mode = 2 };
QDUTILSINT_EXPORT int HELP_kq_disp_context(char* map, char* location, int mode);

// A temporary file's name that no other session has: with the user, the process and the suffix.
constexpr int HELP_file_name_size = 3469;  // of `out`
QDUTILSINT_EXPORT void HELP__session_based_file_name(char* suffix, char* out);
