#include "src/pending/button_dialogs.h"

#include "src/pending/pending.h"

void PAL_customize_dialog() { pending(); }
