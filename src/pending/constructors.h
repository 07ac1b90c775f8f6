// Asking for a location and for a coordinate system. They will be in point/location.h and csys/ui_xform.h.
#pragma once
#include "corebase/c_msg.h"
#include "qdutilsint/point/location.h"

response_e LOC_location(char* prompt, bool* reset, LOCATION_OPTIONS* options, LOCATION_DATA* location);

struct UI_XFORM_options_s {
    std::string cue;
    bool use_component_part = true, csys_selectable = false;
};
void UI_XFORM_init_options(UI_XFORM_options_s* options);
tag_t UI_XFORM_construct(UI_XFORM_options_s* options, int* response);
