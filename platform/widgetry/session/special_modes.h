// An extra-special function runs in the middle of a special one (frame.h). They nest.
#pragma once

void QDUI_begin_extra_special();
void QDUI_end_extra_special();
bool QDUI_is_extra_special();

class QDUI_extra_special {
public:
    QDUI_extra_special() { QDUI_begin_extra_special(); }
    ~QDUI_extra_special() { QDUI_end_extra_special(); }
    QDUI_extra_special(const QDUI_extra_special&) = delete;
};
