#include "undoledger/undo.h"

#include "widgetry/user.h"

static void undo(const UI_dialogs& dialogs, const UI_words&) {
    UI_need_no_dialog(dialogs);
    const std::string name = UNDO_undo_latest();
    if (name.empty()) throw UI_refused("There is nothing to undo.");
    UI_print("Undone: " + name);
}

static const UI_verb verb{{.name = "undo", .help = "Takes back the latest change.", .run = undo}};
