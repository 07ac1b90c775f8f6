// Whether edits of features wait for an update that the user asks for. It holds for the session.
#pragma once

struct EDITF_delay_s {
    bool delayed = false;
    bool update_pending = false;  // an edit waits
    bool monitors_marks = true;   // each new undo mark counts as such an edit
};
EDITF_delay_s& EDITF_delay();

inline bool EDITF_is_update_delayed() { return EDITF_delay().delayed; }
inline void UI_EDITF_set_update_pending(bool pending) { EDITF_delay().update_pending = pending; }
inline void UI_EDITF_monitor_marks(bool on) { EDITF_delay().monitors_marks = on; }
