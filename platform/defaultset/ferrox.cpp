#include "defaultset/ferrox.h"

static CCD_ferrox_options_s defaults, preferences;
CCD_ferrox_options_s& CCD_ferrox_defaults() { return defaults; }
CCD_ferrox_options_s& CCD_ferrox_preferences() { return preferences; }
