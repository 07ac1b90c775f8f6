// From a file box to an open part.
#pragma once
#include <string>
#include <vector>

#include "corebase/om.h"
#include "widgetry/dialogs/menu_answer.h"

// The name is what the box starts with, and the choice; with a list, several are appended to that. Back and Cancel
// empty the name. Without a kind of file box, which is a negative one, only the data management is asked.
MENU_return_code_t MENU__choose_part_file(const std::string& title, std::string* name, int file_type,
                                          std::vector<std::string>* names = nullptr);
std::string MENU__complete_part_filename(int file_type, const std::string& name);

// These report what goes wrong.
bool MENU__find_open_part(const std::string& file, tag_t* part);  // false for a name that no part can have
tag_t MENU__load_part(const std::string& file);                   // none when it fails
// Asks before a translated part is replaced, and leaves the session as it was when it fails.
bool MENU__open_part_file(const std::string& file, std::string* opened);

// Around the reading of a file that needs the translator library. They raise their errors.
void MENU__trans_catia_prep(const std::string& file);
void MENU__trans_catia_post();

void MENU__set_file_name(char** argument, const std::string& name);  // in a full-sized buffer; null for an empty one
