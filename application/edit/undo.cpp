#include "corebase/quote.h"
#include "undoledger/showing.h"
#include "userwords/names.h"
#include "userwords/user.h"
#include "viewkit/dss_temp.h"
#include "widgetry/dialogs/mt_undo.h"
#include "widgetry/session/interlocks.h"

// A dialog that offers undo redoes, too, what it has taken back itself.
static bool is_offered_by_dialog(const UI_dialogs& dialogs) {
    const bool offers = !dialogs.empty() && MT_offers_undo(dialogs.front().get());
    if (!offers) UI_need_no_dialog(dialogs);
    return offers;
}

static void tell(const char* done, const std::string& name) {
    DSS_TEMP_delete_unlabelled();
    UI_print(done + name.substr(std::min(name.find_first_not_of(' '), name.size())));
}

static void undo(const UI_dialogs& dialogs, const UI_words&) {
    if (is_offered_by_dialog(dialogs) && is_undo_button_locked())
        throw UI_refused("There is nothing to undo in " + STR_quote(dialogs.front()->title) + ".");
    const std::string name = UNDO_undo_latest();
    if (name.empty()) throw UI_refused("There is nothing to undo.");
    tell("Undone: ", name);
}

static void redo(const UI_dialogs& dialogs, const UI_words&) {
    is_offered_by_dialog(dialogs);
    for (std::string shown; !(shown = UNDO_take_back_shown()).empty();) tell("Undone: ", shown);
    const auto [name, obstacle] = UNDO_redo_latest();
    if (name.empty()) throw UI_refused("There is nothing to redo.");
    if (!obstacle.empty()) throw UI_refused(STR_quote(name) + " can't be redone: " + obstacle + ".");
    tell("Redone: ", name);
}

static const UI_verb verbs[] = {
    UI_verb{{.name = "undo", .help = "Takes back the latest change.", .run = undo}},
    UI_verb{{.name = "redo",
             .help = "Makes the change again that undo has taken back last, and shows the part as it did then.",
             .run = redo}}};
