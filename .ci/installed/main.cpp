#include <application/start.h>
#include <corebase/cfi.h>
#include <corebase/error.h>
#include <corebase/sys.h>
#include <modelstore/part.h>
#include <qdutilsint/help/help.h>
#include <qdutilsint/point/ui_point.h>
#include <userwords/user.h>
#include <widgetry/menus/mb.h>
#include <widgetry/session/evt.h>

// The library writes to the platform's log, and we read it: both are there, and each only once.
static bool shares_log() {
    HELP_set_context_debug_state(1);
    const HELP_context context("installed");
    const auto& log = ERROR_ask_log();
    return !log.empty() && log.back().ends_with("installed");
}

// Whoever sits in front of this program. The application takes the next step here, also while a dialog waits.
struct User final : UI_source {
    bool step() override {
        if (lines.empty()) return false;
        const std::string line = lines.front();
        lines.erase(lines.begin());
        UI_do(line);
        return true;
    }
    std::vector<std::string> lines{"menu Ask Point", "set X 30", "press OK"};
};

// A command of ours stands in the application's menu, and opens one of its dialogs.
static bool adds_command() {
    double x = 0;
    const auto ask_point = [&](int, void*, MB_callback_info_t*) {
        UI_POINT_options_s options;
        UI_POINT_init_options(&options);
        bool reset = true;
        int response = MT_CANCEL;
        if (UI_POINT_construct(&reset, &options, &response) && response == MT_OK) x = options.point.x;
    };
    MB_register({.id = 100000, .name = "ACME_ASK_POINT", .label = "Ask Point", .callback = ask_point, .menu = "Tools"});
    CONTEXT_set_root_part(PART_create("plate", "", PART_metric));
    User user;
    UI_user = &user;
    const Session session;
    UI_APP_event_loop();
    return x == 30;
}

static bool finds_kit() {
    const std::string kit = SYS_ask_kit_directory();
    return !CFI_ask_file_exist(kit + "/help/index.html") && !CFI_ask_file_exist(kit + "/step214qd/step214qd.cmd");
}

int main() { return shares_log() && adds_command() && finds_kit() ? 0 : 1; }
