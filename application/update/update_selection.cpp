// The list from which an update lets the user choose, tried on the features of the work part.
#include "application/command.h"
#include "featurecore/frec.h"
#include "qdutilsint/update/bui_update.h"
#include "userwords/user.h"

static void choose_feature() {
    std::vector<std::string> names;
    for (const FEATURE_RECORD* feature : FREC_ask_features_of_part(CONTEXT_ask_work_part()))
        names.push_back(feature->GetUserObjectName());
    // The list holds bare pointers into the strings, so it is built only after the names are
    // complete: another push_back could move them.
    std::vector<const char*> choices;
    for (const std::string& name : names) choices.push_back(name.c_str());
    // The answer is an index in the order of the names, so both lists must stay parallel. A
    // negative one means that nothing was chosen.
    const int chosen = BUI_UPDATE__selection_dialog(choices.data(), static_cast<int>(choices.size()));
    UI_print(chosen < 0 ? "Nothing was chosen." : "Chose " + names[chosen] + ".");
}

static const Command command{{.name = "Update Selection",
                              .menu = "Tools",
                              .help = "Shows the list from which an update lets you choose, with the part's features.",
                              .obstacle = needs_work_part,
                              .run = choose_feature}};
