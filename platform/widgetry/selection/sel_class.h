// The dialog in which the user selects any number of objects.
#pragma once
#include "widgetry/selection/sel.h"

enum SEL_class_response_e { SEL_class_back = 1, SEL_class_cancel = 2, SEL_class_ok = 3 };
// What is selected stays in the record, and is highlighted no more.
int SEL_select_class(const std::string& cue, QDUI_selection_s* selection);
