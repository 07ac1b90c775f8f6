// The box that asks for the name of a file.
#pragma once
#include <string>

// The pattern, "parts/*.prt", gives the directory of a name that has none. Only MT_OK writes the answer.
int MT_create_filebox(const std::string& cue, const std::string& title, const std::string& pattern,
                      const std::string& default_name, std::string* answer);
