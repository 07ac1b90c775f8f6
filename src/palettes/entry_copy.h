// What others get of an entry: a copy in a palette of its own, whose file names mean the same outside of its window.
#pragma once
#include <memory>
#include <string>

#include "src/palettes/entry_files.h"

struct PAL__entry_copy_s {
    std::unique_ptr<XERCES_DOM_ctx> palette;
    XERCES_DOM_node* entry = nullptr;
    std::vector<PAL__moved_file_s> moved{};  // what it names and lacks, with what was taken in its place
};
PAL__entry_copy_s PAL__put_into_new_palette(const char* name, const XERCES_DOM_node* entry);  // as it is
PAL__entry_copy_s PAL__copy_entry_to_temp(const PAL__window_info_s* window, const XERCES_DOM_node* entry);
// The copy's name is translated as the entry's own is, whatever palette it comes into.
void PAL__keep_translation(const PAL__window_info_s* window, XERCES_DOM_node* copy);

// From where the entry's relative file names start; empty: from the default directory. Those in its data start from the
// folder that the palette names, if any; its pictures don't.
std::string PAL__entry_path_root(const PAL__window_info_s* window, const XERCES_DOM_node* entry);
std::string PAL__ask_data_folder(const PAL__window_info_s* window, const XERCES_DOM_node* entry);
