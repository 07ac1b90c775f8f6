/*
 * Sets up the object display interface when the session starts and adds a command that folds or
 * unfolds the ribbon. The message asks for the state again after the switch, so it tells what the
 * ribbon really did.
 */
#include "widgetry/menus/ribbon_tools.h"

#include "application/command.h"
#include "application/start.h"
#include "qdutilsint/object_display/object_display_ui.h"
#include "userwords/user.h"

static void fold_or_unfold() {
    using namespace QDS::UITools::RibbonUI;
    SetUnfolded(!IsUnfolded());
    UI_print(IsUnfolded() ? "The ribbon is unfolded. Once a face or a body is picked, \"hover Color red\" previews."
                          : "The ribbon is folded away.");
}

static const SessionStep step{{.name = "ribbon", .start = DISPLAY_UI_register_object_display_ui}};
static const Command command{
    {.name = "Ribbon",
     .menu = "View",
     .help = "Unfolds the ribbon, which changes the looks of what is picked, or folds it away.",
     .run = fold_or_unfold}};
