// What the user reads while another session or a job keeps him from a file, or while a foreign file takes long.
#include <iostream>

#include "application/console/printable.h"
#include "application/console/signals.h"
#include "application/start.h"
#include "corebase/abort.h"
#include "corebase/cfi_turn.h"
#include "widgetry/session/answer.h"
#include "zelt/exchange.h"

static void print_at_once(const std::string& line) {
    UI_print(line);
    std::cout << printable(UI_take_answers()) << std::flush;
}

static bool goes_on_waiting(const std::string& file, int seconds) {
    if (seconds == 1) print_at_once(CFI_split_filespec(file).name + " is being written. Ctrl-C ends the waiting.");
    if (!ABORT_ask_flag_status()) return !ask_ending_signal();
    ABORT_clear_abort();
    return false;
}

static void tell_of_translating(int seconds) {
    constexpr int many = 8;
    if (seconds == many) print_at_once("The translation takes a while. Ctrl-C ends it.");
}

static const SessionStep step{{.name = "waiting", .start = [] {
                                   CFI_ask_while_waiting(goes_on_waiting);
                                   QDS::Zelt::tell_while_translating(tell_of_translating);
                               }}};
