#pragma once
#include "toolshelf/deviation_dialog.h"

namespace QDS::DDAOUI_SDLGFactory {
DDAOUI_SDLG* from_data(tag_t analysis);  // null: it has no dialog
}
