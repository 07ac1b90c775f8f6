// How the user left a menu.
#pragma once

enum MENU_return_code_t { MENU_back = 0, MENU_cancel = 1, MENU_ok = 2, MENU_ok_with_name = 4 };
