/*
 * Declares one display call and two constants for its action.
 */
#pragma once

enum { DS_show = 1, DS_erase = 2 };
void ds0312(const int* value, int action, int view, int* result);
