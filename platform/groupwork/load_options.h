// How much of an assembly's components is loaded. Where they are looked for stands in modelstore/part_file.h.
#pragma once
#include <string>
#include <vector>

enum ASSY_load_option_e {
    ASSY_load_fully,
    ASSY_load_partly,
    ASSY_load_fully_lightweight,
    ASSY_load_partly_lightweight,
    ASSY_load_minimally
};
constexpr int ASSY_no_load_filter = 5;

struct ASSY_loading_s {
    int filter = ASSY_no_load_filter;  // which components are loaded when not all are
    bool lightweight = false, minimally = false;
    bool can_load_minimally = false;
    bool modification_messages = false;  // the customer's default: tell of components that have changed
    bool modification_messages_disabled = false;
};
ASSY_loading_s& ASSY_loading();

std::vector<std::string> ASSY_ask_load_option_texts();  // of those that are available, in the user's language
int ASSY_ask_load_option();
void ASSY_set_load_option(int option);
