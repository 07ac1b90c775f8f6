// Many values may change before the part is built again.
#include "application/command.h"
#include "corebase/error.h"
#include "featurecore/update_marks.h"
#include "modelstore/duc.h"
#include "modelstore/part.h"
#include "qdutilsint/modeling/delay_messages.h"
#include "scriptrec/update.h"
#include "undoledger/undo.h"
#include "userwords/user.h"

// Switches the delay of model updates on or off for the work part and says what state the model is
// in. Switching it on leaves changed values waiting; switching it off also runs the update, under
// the same undo mark. After that, this function names the parts that are still out of date.
static std::string describe_model() {
    const std::vector<tag_t> parts = FREC_ask_parts_out_of_date(CONTEXT_ask_work_part());
    std::vector<std::string> names;
    for (const tag_t part : parts) names.push_back(PART_name_for_display(part));
    return parts.empty() ? "The model is up to date." : "Still out of date: " + UI_list(names) + ".";
}

static void toggle_delay() {
    const bool on = !DUC_AreModelUpdatesDelayed();
    UNDO_change change("Delay Model Update");
    DUC_delay_model(CONTEXT_ask_work_part(), on);
    // Switching on skips the update and counts as no error. A failed update returns before the
    // change is kept, and the message tells the user that the delay is still in force.
    if (const int error = on ? 0 : OrvaneOpen::Update.DoUpdate.journalled(change.mark()))
        return UI_print("The delay goes on: " + ERROR_decode(error));
    change.keep();
    UI_print(on ? "Changed values wait until you choose Delay Model Update again." : describe_model());
    QDS::ModlUtilsUI::ShowIncompatiblePmarkMessageIfRequired();
}

static const Command command{{.name = "Delay Model Update",
                              .menu = "Edit > Feature",
                              .help = "Lets changed values wait, and then builds the part once.",
                              .obstacle = needs_work_part,
                              .run = toggle_delay}};
