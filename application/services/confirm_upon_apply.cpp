// The analyses that can follow a command. Without the library that runs them, the user sees them switched off.
#include "qdutilsint/services/confirm_upon_apply.h"

#include "application/command.h"
#include "corebase/interfaces.h"
#include "corebase/internals.h"

using QDS::System::Featureopsint;

static void show_menu() {
    UI_APPLY_use_default_table();
    constexpr int unavailable[UI_APPLY_MAX_TABLE_ENTRIES] = {};
    if (!QDS::System::GetInterface<Featureopsint>(Featureopsint::library))
        UI_APPLY_set_sens_entries(UI_APPLY_MAX_TABLE_ENTRIES, unavailable);
    UI_APPLY_confirm_menu(nullptr);
}

static const Command command{{.name = "Confirm Upon Apply",
                              .menu = "Analysis",
                              .help = "Analyses the result of a command.",
                              .obstacle = needs_work_part,
                              .run = show_menu}};
