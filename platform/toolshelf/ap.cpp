#include "toolshelf/ap.h"

#include <map>

#include "modelstore/part_facts.h"

static int current = 0;
int AP_ask_application() { return current; }
void AP_set_application(int application) { current = application; }

static std::map<int, std::string> names;
std::string AP_ask_application_name() { return names[current]; }
void AP_set_application_name(int application, const std::string& name) { names[application] = name; }

bool AP_is_type(tag_t part, int type) {
    if (!part) return false;
    return (type == AP_mesh && PART_is_fem_part(part)) || (type == AP_simulation && PART_is_simulation_part(part)) ||
           (type == AP_mesh_assembly && PART_is_afem_part(part));
}
