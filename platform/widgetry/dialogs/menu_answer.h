// How the user left a menu.
#pragma once

enum MENU_return_code_t { MENU_BACK = 0, MENU_CANCEL = 1, MENU_OK = 2, MENU_OK_WITH_NAME = 4 };
