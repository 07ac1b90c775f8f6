// The files that an entry names, and taking them along when it goes into another palette.
#pragma once
#include <vector>

#include "src/palettes/window.h"

struct PAL__entry_file_s {
    XERCES_DOM_node* element;  // that names it
    std::string name;
};
// Those that travel with an entry of the palette. From now on the entry says itself what the palette says of all.
std::vector<PAL__entry_file_s> PAL__list_transferable_files(const XERCES_DOM_ctx* palette, XERCES_DOM_node* entry);
bool PAL__is_picture(const XERCES_DOM_node* element);  // it shows the entry
// From where such a relative name starts: of data from the entry's own folder, if it has one, else from the palette's.
const std::string& PAL__ask_start_of_name(const XERCES_DOM_node* element, const std::string& own_folder,
                                          const std::string& palette_folder);
std::string PAL__ask_entry_file(const XERCES_DOM_node* element);
void PAL__set_entry_file(XERCES_DOM_ctx* palette, XERCES_DOM_node* element, const std::string& name);
std::vector<XERCES_DOM_node*> PAL__list_relative_files(XERCES_DOM_node* top);  // whose names start from some folder
// A palette may have been moved together with its parts. Then those that it names in full are found below its folder.
std::string PAL__find_moved_file(const std::string& name, const std::string& palette_folder);
struct PAL__moved_file_s {
    std::string name, found;
};
// Answers those that aren't only pictures.
std::vector<PAL__moved_file_s> PAL__find_moved_files(XERCES_DOM_ctx* palette, XERCES_DOM_node* entry,
                                                     const std::string& palette_folder);

// Answers the file's name in its new folder, where another one may have its own already; empty: it can't be copied.
std::string PAL__transfer_file(const std::string& name, const std::string& from, const std::string& to);
// Also changes the names in the entry. False when a file is missing, unless it's only a picture.
bool PAL__transfer_files(XERCES_DOM_ctx* palette, const std::vector<PAL__entry_file_s>& files, const std::string& from,
                         const std::string& to);
bool PAL__leaves_folder(const std::string& relative_name);  // by a ".."
