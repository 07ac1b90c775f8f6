// In exception mode another library may put up its dialogs although no command of the main window is running.
#pragma once

struct MT_dialog_area_s {
    bool global_area_open = false;  // a command is running there, which makes the mode needless
    int exception_level = 0;
};
MT_dialog_area_s& MT_dialog_area();

class MT_exception_mode {  // for as long as it lives, unless it is needless
public:
    MT_exception_mode() { MT_dialog_area().exception_level += m_needed; }
    ~MT_exception_mode() { MT_dialog_area().exception_level -= m_needed; }
    MT_exception_mode(const MT_exception_mode&) = delete;

private:
    const bool m_needed = !MT_dialog_area().global_area_open;
};
