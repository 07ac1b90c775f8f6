// Names of files that the data management sees to (MT_MANAGED_NAME): its browser opens where the user wants to browse.
#pragma once
#include <functional>

#include "widgetry/dialogs/mt.h"

// Gets the field, and sets it when the user has chosen.
void MT_browse_managed_names_by(std::function<void(DLG_cb_data_s* dialog, int item)> browser);
void MT__browse_managed_name(DLG_cb_data_s* beside);  // of a pressed button; nothing where no such name stands there
