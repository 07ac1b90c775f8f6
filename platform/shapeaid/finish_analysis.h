// The end of a dialog that makes or edits an analysis.
#pragma once
#include "corebase/om.h"

// Updates the model. False: it can't be; the user has been told why, and the analysis is as it was.
bool UI_finish_analysis(const char* title, tag_t analysis);
