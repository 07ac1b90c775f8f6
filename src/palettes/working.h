// While palettes are read and their files copied: lists take no events then.
#pragma once
#include "widgetry/windows/frame.h"

class PAL__working {
public:
    PAL__working() { MT_set_working_indicator(true); }
    ~PAL__working() { MT_set_working_indicator(m_before); }
    PAL__working(const PAL__working&) = delete;

private:
    const bool m_before = MT_is_working_indicator_on();
};
