#include "application/start.h"
#include "qdutilsint/hooks/ui_feature_toggle.h"
#include "qdutilsint/hooks/ui_otpub.h"
#include "qdutilsint/update/bui_util.h"
#include "widgetry/dialogs/mt_codes.h"

static void adapt_menus() {
    UI_FEATURE_TOGGLE_init_module();
    UI_OTPUB_hide_menu_if_no_viewer();
}
static const SessionStep menus{{.name = "optional menus", .phase = Phase::panels, .start = adapt_menus}};

static bool may_leave_issues() {
    const bui_Session_issue_warning_t warn = bui_Session_ask_issue_warning_func();
    return !warn || warn() != MT_CANCEL;
}
// By its name it is asked after the unsaved parts: applications that agree here have ended.
static const SessionStep issues{{.name = "issues", .may_quit = may_leave_issues}};
