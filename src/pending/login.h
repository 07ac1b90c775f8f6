// The login to the data management.
#pragma once
#include <string>

int UI_QDMGR_login_dialog(std::string* user, std::string* password, std::string* group);  // MT_OK: use them
