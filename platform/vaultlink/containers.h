// Finding folders of the data management by their names.
#pragma once
#include <string>

bool QDMGR_find_container(const std::string& name);  // whether there is such a folder, wherever it lies
