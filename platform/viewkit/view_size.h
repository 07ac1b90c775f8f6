// How much of the screen a view takes.
#pragma once
#include "viewkit/layout.h"

struct DSS_size_on_screen_s {  // in inches
    double width, height;
};
DSS_size_on_screen_s DSS_ask_size_on_screen(tag_t view, tag_t layout);
DSS_size_on_screen_s DSS_ask_size_on_screen(tag_t view);  // in the layout that shows it
