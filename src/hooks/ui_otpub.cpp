/*
 * Hides the PEEKWELL menu button and makes it unavailable unless the viewer is registered under
 * one of two vendor keys and the session runs without the manager.
 */
#include "qdutilsint/hooks/ui_otpub.h"

#include "corebase/error.h"
#include "corebase/reg.h"
#include "toolshelf/rtenv.h"
#include "widgetry/menus/mb.h"

static bool is_viewer_installed(const std::string& vendor) {
    const std::string key = R"(HKEY_LOCAL_MACHINE\SOFTWARE\)" + vendor + R"(\Peekwell\CurrentVersion\)";
    // Both values have to be readable; an error from either counts as not installed.
    return !ERROR_catch("ui_otpub", [&] {
        std::string value;
        return REG_ask_string(key, "InstallPath", &value) || REG_ask_string(key, "Program", &value);
    });
}

void UI_OTPUB_hide_menu_if_no_viewer() {
    const bool installed = is_viewer_installed("Quadrel Solutions") || is_viewer_installed("Quadrel");
    if (installed && !RTENV_ask_qdmanager_active()) return;
    if (const int button = MB_ask_button_id_by_name("PEEKWELL"))
        MB_hide_and_set_unavailable(MB_ask_main_menubar(), button);
}
