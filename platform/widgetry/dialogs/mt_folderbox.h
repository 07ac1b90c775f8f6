// The box that asks for a folder. The user sets "Folder", or goes down by "Folders". It answers MT_OK, with the full
// name of a folder that exists, or MT_CANCEL.
#pragma once
#include "widgetry/dialogs/mt.h"

int MT_create_folder_box(const std::string& cue, const std::string& title, std::string* folder);
