// A part navigator that is editing a formula in a cell may show what is wrong with it there, in place of a message box.
#pragma once

extern bool (*PNAV_error_display)(int code);  // answers whether it has shown it; null while there is no such cell
inline bool PNAV_display_error_message(int code) { return PNAV_error_display && PNAV_error_display(code); }
