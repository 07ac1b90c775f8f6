#pragma once
#include "widgetry/dialogs/menu_answer.h"

MENU_return_code_t edit_load_options();  // the dialog behind "Options..." in Open
