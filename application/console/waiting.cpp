// What the user reads while another session keeps him from a file.
#include <iostream>

#include "application/console/printable.h"
#include "application/console/signals.h"
#include "application/start.h"
#include "corebase/abort.h"
#include "corebase/cfi_turn.h"
#include "widgetry/session/answer.h"

static bool goes_on_waiting(const std::string& file, int seconds) {
    if (seconds == 1) {
        UI_print("Another session is writing " + CFI_split_filespec(file).name + ". Ctrl-C ends the waiting.");
        std::cout << printable(UI_take_answers()) << std::flush;
    }
    if (!ABORT_ask_flag_status()) return !ask_ending_signal();
    ABORT_clear_abort();
    return false;
}

static const SessionStep step{{.name = "waiting", .start = [] { CFI_ask_while_waiting(goes_on_waiting); }}};
