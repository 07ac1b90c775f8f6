// What the session has written down.
#include "corebase/error.h"
#include "scriptrec/jam.h"
#include "userwords/user.h"

static void print(const std::vector<std::string>& lines) {
    for (const std::string& line : lines) UI_print("  " + line);
}

static const UI_verb journal_verb{{.name = "journal",
                                   .help = "Prints the automation calls that would repeat this session.",
                                   .run = [](auto&, auto&) { print(JAM_ask_journal()); }}};
static const UI_verb log_verb{
    {.name = "log", .help = "Prints the session's log.", .run = [](auto&, auto&) { print(ERROR_ask_log()); }}};
