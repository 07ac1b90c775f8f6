// How a primitive is drawn.
#pragma once

enum { DSS_solid = 1, DSS_dashed = 2 };  // line fonts
struct DSS_style_s {
    int colour = 0, font = DSS_solid, width = 0;  // 0 normal, 1 thick, 2 thin
    int translucency = 0;                         // in percent
};
