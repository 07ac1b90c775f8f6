// Back to where no command is running.
#pragma once
#include "widgetry/dialogs/mt_dialog.h"

inline void qdUIsetModuleTop() {  // cancels the dialog that waits for the user, if one does
    for (const auto& dialog : MT_dialogs_in_reach())
        if (dialog->modal) mtEndEventLoop(dialog.get(), MT_CANCEL);
}
