// The popup menu of a view.
#pragma once
#include <functional>

#include "corebase/listeners.h"
#include "corebase/om.h"

void UIPOPUP_choose_rendering_style(tag_t view, int display_mode);           // the user does
QDS::Listeners<std::function<void()>>& UIPOPUP_rendering_style_listeners();  // told afterwards
tag_t UIPOPUP_ask_menu_view();                                               // on which it was used last
