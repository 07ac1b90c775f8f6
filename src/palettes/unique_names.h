// Names with a number that nothing else bears.
#pragma once
#include <string>
#include <vector>

#include "corebase/xml.h"

// "id3", when the names have 0, 1, 2 and 4. Letter case doesn't matter.
std::string PAL__next_unique_name(const std::string& prefix, const std::vector<std::string>& present);
std::string PAL__next_unique_entry_id(const XERCES_DOM_ctx* palette);  // "id0"
// Entries are found by their ids. Those without one, or with one that an earlier entry has, get their own: the same
// each time that the palette is read.
void PAL__complete_entry_ids(const XERCES_DOM_ctx* palette);
std::string PAL__next_unique_entry_name(const XERCES_DOM_ctx* palette);  // "Entry_0"
// "palette0", for a new file of that type in the folder. Raises the error of a folder that can't be listed.
std::string PAL__next_unique_file_name(const std::string& folder, const std::string& prefix, int type);

std::string PAL__next_control_name(const std::string& prefix);  // "QD_PALETTE_FILTER_COMBOBOX_0_000000"; never again
