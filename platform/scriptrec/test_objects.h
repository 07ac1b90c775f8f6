// Whole objects in the text that automated tests compare. The structures that make them up are printed in between
// (jam.h).
#pragma once
#include "scriptrec/jam.h"

void JAM_test_print_object_start(const char* type, const char* name, int level);
void JAM_test_print_object_end();

class JAM_test_object {  // from here to the end of the block
public:
    JAM_test_object(const char* type, const std::string& name) { JAM_test_print_object_start(type, name.c_str(), 0); }
    JAM_test_object(const JAM_test_object&) = delete;
    ~JAM_test_object() { JAM_test_print_object_end(); }
};
