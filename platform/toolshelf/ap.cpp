#include "toolshelf/ap.h"

#include <map>

static int current = 0;
int AP_ask_application() { return current; }
void AP_set_application(int application) { current = application; }

static std::map<tag_t, int> part_types;
bool AP_is_type(tag_t part, int type) {
    const auto found = part_types.find(part);
    return part && type == (found == part_types.end() ? AP_model : found->second);
}
void AP_set_type(tag_t part, int type) { part_types[part] = type; }
