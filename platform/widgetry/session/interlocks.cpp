#include "widgetry/session/interlocks.h"

#include <utility>

static bool undo_locked = false;
bool lock_undo_button() { return std::exchange(undo_locked, true); }
void unlock_undo_button() { undo_locked = false; }
bool is_undo_button_locked() { return undo_locked; }

static int update_mode = UI_EDITF_update_at_once;
int UI_EDITF_get_update_mode() { return update_mode; }
void UI_EDITF_set_update_mode(int mode) { update_mode = mode; }
