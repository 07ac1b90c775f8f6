// The update at a dialog's end.
#pragma once
#include <string>

#include "modelstore/figure.h"

bool UI_update_model(const std::string& title);  // false: the user has been told that it failed
bool UI_finish_analysis(const QDS::RM_drawn& analysis, const std::string& title);  // the same; also refreshes its row
