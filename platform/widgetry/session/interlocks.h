// What is switched off or over while a dialog interrupts a command.
#pragma once
#include "widgetry/menus/mb.h"
#include "widgetry/session/exception_mode.h"

inline void qdUIbeginException() { ++MT_dialog_area().exception_level; }
inline void qdUIendException() { --MT_dialog_area().exception_level; }

enum smUI_state_e {  // of the main menu bar; a state that only one file knows has its name there
    smUI_updating = 7,
    smUI_one_view = 12,
    smUI_on_drawing = 30,
    smUI_in_model = 31,
    smUI_confirming_delete = 49,
    smUI_second_view = 75,  // was put beside the user's own by the program
    smUI_sketch_task = 90,
    smUI_palettes_inert = 249,
};
inline bool smUI_is_in(int state) { return smUIinState(MB_ask_main_menubar(), state); }

class smUI_state {  // it is left again unless it held before
public:
    explicit smUI_state(int state) : m_state(state) { smUIenterState(MB_ask_main_menubar(), state); }
    ~smUI_state() {
        if (!m_held) smUIexitState(MB_ask_main_menubar(), m_state);
    }
    smUI_state(const smUI_state&) = delete;

private:
    const int m_state;
    const bool m_held = smUI_is_in(m_state);
};

bool lock_undo_button();  // answers whether it was locked before
void unlock_undo_button();
bool is_undo_button_locked();
class UNDO_button_lock {
public:
    UNDO_button_lock() = default;
    ~UNDO_button_lock() {
        if (!m_was_locked) unlock_undo_button();
    }
    UNDO_button_lock(const UNDO_button_lock&) = delete;

private:
    const bool m_was_locked = lock_undo_button();
};

// How the edit of a feature brings the model up to date.
enum { UI_EDITF_update_at_once = 0, UI_EDITF_update_without_buttons = 2 };
int UI_EDITF_get_update_mode();
void UI_EDITF_set_update_mode(int mode);
