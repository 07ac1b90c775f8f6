// Where the memory has gone, in bytes. Asking costs nothing that grows with the model.
#pragma once
#include <cstdint>
#include <string>
#include <vector>

struct SM_area_statistics_s {
    std::string name;                       // empty for an area that was never given one
    std::uint64_t used = 0, allocated = 0;  // what was asked for, and what that takes
};
std::vector<SM_area_statistics_s> SM_ask_area_statistics();  // of every area, by number
void SM_name_area(int area, const std::string& name);

// The objects' own records and the steps of the undo log, without the texts, arrays and shapes that they point to.
struct OM_statistics_s {
    std::uint64_t used = 0, allocated = 0;            // living objects; with the table of tags
    std::uint64_t undo_allocated = 0, undo_used = 0;  // the log, and deleted objects that are not freed yet
};
OM_statistics_s OM_ask_statistics();
