/*
 * Makes a dialog object for a deviation gauge and, at each run, opens that analysis for editing
 * with undo.
 */
#include "toolshelf/deviation_dialog.h"

#include "shapeops/ao.h"
#include "widgetry/dialogs/mt_codes.h"
#include "widgetry/menus/uifw.h"

using namespace QDS;

static const OM::Class<DDAOUI_SDLG, OM::TaggedObject> dialog_class{"QDS::DDAOUI_SDLG", "QDS::DDAOUI", 1};

DDAOUI_SDLG* DDAOUI_SDLGFactory::from_data(tag_t object) {
    const auto* analysis = PART_ask_shown<AO>(object);
    if (!analysis || analysis->GetKind() != AO_deviation_gauge) return nullptr;
    auto* dialog = OM_create_object<DDAOUI_SDLG>();
    // The tag is kept and not the pointer, so that Run can look the analysis up anew and answer
    // MT_CANCEL if it is gone.
    dialog->analysis = analysis->tag();
    return dialog;
}

int DDAOUI_SDLG::Run() {
    auto* edited = TAG_ask<AO>(analysis);  // null: it has been deleted meanwhile
    return edited ? UIFW_edit_with_undo_command("QDS::ModlAOUI::DeviationGauge", edited, nullptr) : MT_CANCEL;
}
