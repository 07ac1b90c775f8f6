#include "widgetry/thumbnail.h"
std::list<TNL_tab_s>& MT_tabs() { static auto& tabs = *new std::list<TNL_tab_s>; return tabs; }
