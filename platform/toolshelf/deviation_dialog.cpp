#include "toolshelf/deviation_dialog.h"

static const QDS::OM::Class<QDS::DDAOUI_SDLG, QDS::OM::TaggedObject> dialog_class{"QDS::DDAOUI_SDLG", "QDS::DDAOUI", 1};
