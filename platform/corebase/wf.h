// Numbered lists, in which the numbered routines hand records over. A list's number is never 0.
#pragma once
#include <vector>

struct WF_element_s {
    std::vector<int> integers;
    std::vector<double> reals;
};
int wf101();           // a new, empty one
void wf131(int list);  // deletes it
// Elements count from 1; writing makes room. What is no list, or no element of it, is an internal error.
void wf228(int list, int number, WF_element_s element);
const WF_element_s& wf218(int list, int number);
