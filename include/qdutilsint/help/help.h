// The help system. Dialogs say which page belongs to what the user is doing: they push the name of a context when they
// open and pop it when they close. Map files say what is shown for each name.
#pragma once
#include "qdutilsint/export.h"

struct MB_callback_info_t;

// What the displays answer. HELP_display_error has the text of each.
enum HELP_status_t {
    HELP_ok = 1,
    HELP_no_variable = 2,
    HELP_unknown_method = 3,
    HELP_no_context = 4,
    HELP_no_viewer_map = 5,
    HELP_no_viewer = 6,
    HELP_no_location = 7,
    HELP_no_text_file = 8,
    HELP_no_browser_variable = 9,
    HELP_no_browser_script = 10,
    HELP_html_help_unsupported = 11,
    HELP_no_online_help_variable = 12,
    HELP_no_online_map_variable = 13,
    HELP_no_context_help_variable = 14,
    HELP_no_support_variable = 15,
    HELP_no_browser = 16,
    HELP_no_html_file = 17,
    HELP_bad_display_mode = 18,
    HELP_bad_map_id = 19,
    HELP_directory_too_long = 20,
    HELP_unknown_url = 21,
    HELP_no_control = 29,
    HELP_no_control_entry = 30
};

QDUTILSINT_EXPORT void HELP_push_context(const char* name);
QDUTILSINT_EXPORT void HELP_pop_context();
QDUTILSINT_EXPORT void HELP_push_primary_context(const char* name);  // in place of all there are
QDUTILSINT_EXPORT void HELP_set_context_debug_state(int on);         // writes every step to the session log

// The same with an answer: 1, or 0 when there was nothing to pop.
QDUTILSINT_EXPORT int HELP_kq_push_context(const char* name);
QDUTILSINT_EXPORT int HELP_kq_pop_context();
QDUTILSINT_EXPORT int HELP_kq_clear_context();
QDUTILSINT_EXPORT const char* HELP_kq_ask_current_context();  // null when there is none

// For a dialog whose caller waits for it.
class HELP_context {
public:
    explicit HELP_context(const char* name) { HELP_push_context(name); }
    ~HELP_context() { HELP_pop_context(); }
    HELP_context(const HELP_context&) = delete;
};

// A map is known by its name as it was given. It is looked for there, in QDII_CSHELP_MAPS, and in the installation.
QDUTILSINT_EXPORT void HELP_load_map_file(const char* file);
QDUTILSINT_EXPORT void HELP_unload_map_file(const char* file);
QDUTILSINT_EXPORT int HELP_kq_load_map_file(const char* file);    // 1, or 0 when it can't be opened
QDUTILSINT_EXPORT int HELP_kq_unload_map_file(const char* file);  // 1, or 0 when it wasn't loaded

QDUTILSINT_EXPORT int HELP_kq_display_current_context();  // a status; without a context, nothing is shown
QDUTILSINT_EXPORT void HELP_display_current_context();    // tells the user of a failure
QDUTILSINT_EXPORT void HELP_display_error(int status);    // nothing for HELP_ok
QDUTILSINT_EXPORT void HELP_context_cb(int, void*, MB_callback_info_t*);  // the menu's button for context help
