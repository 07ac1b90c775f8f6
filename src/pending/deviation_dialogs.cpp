/*
 * Logs the lookup and returns null, the answer for no dialog.
 */
#include "src/pending/deviation_dialogs.h"

#include "src/pending/pending.h"

QDS::DDAOUI_SDLG* QDS::DDAOUI_SDLGFactory::from_data(tag_t) { return pending<DDAOUI_SDLG*>(); }
