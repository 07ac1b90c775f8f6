// Which of its applications the user has the program in.
#pragma once

int AP_ask_application();
void AP_set_application(int application);
