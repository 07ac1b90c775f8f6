// Many values may change before the part is built again.
#include "application/modeling/delay.h"

#include <algorithm>

#include "application/command.h"
#include "corebase/error.h"
#include "featurecore/frec.h"
#include "modelstore/duc.h"
#include "modelstore/part.h"
#include "occtree/occ.h"
#include "qdutilsint/modeling/delay_messages.h"
#include "scriptrec/update.h"
#include "undoledger/undo.h"
#include "userwords/user.h"

static bool is_something_waiting(tag_t part) {
    return !DUC_ask_waiting(part).empty() ||
           std::ranges::any_of(FREC_ask_features_of_part(part),
                               [](const FEATURE_RECORD* feature) { return DUC_is_object_out_of_date(feature->tag()); });
}

bool is_model_out_of_date(tag_t part) {
    return std::ranges::any_of(OCC_ask_parts_in_assembly(part), is_something_waiting);
}

static void toggle_delay() {
    const bool on = !DUC_AreModelUpdatesDelayed();
    UNDO_change change("Delay Model Update");
    DUC_delay_model(CONTEXT_ask_work_part(), on);
    if (const int error = on ? 0 : OrvaneOpen::Update.DoUpdate.journalled(change.mark()))
        return UI_print("The delay goes on: " + ERROR_decode(error));
    change.keep();
    UI_print(on ? "Changed values wait until you choose Delay Model Update again." : "The model is up to date.");
    QDS::ModlUtilsUI::ShowIncompatiblePmarkMessageIfRequired();
}

static const Command command{{.name = "Delay Model Update",
                              .menu = "Edit > Feature",
                              .help = "Lets changed values wait, and then builds the part once.",
                              .obstacle = needs_work_part,
                              .run = toggle_delay}};
