// The update at a dialog's end.
#pragma once
#include <string>

#include "modelstore/figure.h"

// False: the user has been told that it failed.
bool UI_update_model(const std::string& title);
// The same at the end of an analysis' dialog, which then finds the model as it was. The user is told where nothing is
// shown, and of what hasn't been picked for it.
bool UI_finish_analysis(const QDS::RM_drawn& analysis, const std::string& title, const std::string& missing = "");
