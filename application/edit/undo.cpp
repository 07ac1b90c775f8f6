#include "undoledger/undo.h"

#include "userwords/names.h"
#include "userwords/user.h"
#include "viewkit/dss_temp.h"
#include "widgetry/dialogs/mt_undo.h"
#include "widgetry/session/interlocks.h"

static void undo(const UI_dialogs& dialogs, const UI_words&) {
    if (dialogs.empty() || !MT_offers_undo(dialogs.front().get()))
        UI_need_no_dialog(dialogs);
    else if (is_undo_button_locked())
        throw UI_refused("There is nothing to undo in " + UI_quote(dialogs.front()->title) + ".");
    const std::string name = UNDO_undo_latest();
    if (name.empty()) throw UI_refused("There is nothing to undo.");
    DSS_TEMP_delete_unlabelled();
    UI_print("Undone: " + name.substr(std::min(name.find_first_not_of(' '), name.size())));
}

static const UI_verb verb{{.name = "undo", .help = "Takes back the latest change.", .run = undo}};
