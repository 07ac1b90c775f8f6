// What features draw of themselves beside their geometry. Ours draw nothing: an application whose features do
// registers how it is shown and erased.
#pragma once
#include <functional>

enum DS_action_e { DS_show = 1, DS_erase = 2 };
using DS_display_t = std::function<void(int value, DS_action_e action, int view, int* kept)>;  // a view of -1: all
void DS_register_display(DS_display_t display);
void ds0312(const int* value, DS_action_e action, int view, int* kept);  // `kept` is the caller's, from call to call
