#include "qdutilsint/services/display_state.h"

#include "corebase/rdebug.h"
#include "corebase/rdebug_trace.h"
#include "widgetry/menus/mb_state.h"

// ---- Bookmarks ----
static const RDEBUG_token traces{"BOOKMARKUI", "User Interface", 1};

bool UI_BOOKMARK_is_save_bookmark_button_active() {
    constexpr int save_bookmark = 1133;
    bool sensitive = false, visible = false;
    const bool defined = MB_is_button_currently_defined(MB_ask_main_menubar(), save_bookmark, &sensitive, &visible);
    const bool available = MB_is_button_available(MB_ask_main_menubar(), save_bookmark);
    if (sensitive && visible && defined && available) return true;
    const auto word = [](bool holds) { return holds ? "YES" : "NO"; };
    DEBUG_routine trace(traces.is_on(), "UI_BOOKMARK_is_save_bookmark_button_active");
    trace.print_message("sensitive %s  visible %s  buttonDefined %s  isButtonAvailable %s", word(sensitive),
                        word(visible), word(defined), word(available));
    trace.print_returning("isSaveBookmarkActive: NO");
    return false;
}

// ---- Classification ----
static bool displays_classification = false, plots_classification = false;

bool UI_CLSF_allow_display_clsf() { return displays_classification; }
void UI_CLSF_set_display_clsf(bool allow) { displays_classification = allow; }
bool UI_CLSF_allow_plotting_clsf_data() { return plots_classification; }
void UI_CLSF_set_plotting_clsf_data(bool allow) { plots_classification = allow; }
