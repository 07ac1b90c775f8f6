// The files with which users and sites extend the application.
#pragma once
#include <string>

// Looks into the folder of that name below QDII_USER_DIR, QDII_SITE_DIR and the installation. Empty: it is in none.
std::string QDOPEN_find_file(const std::string& folder, const std::string& name, int type);
