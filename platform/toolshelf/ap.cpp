/*
 * Keeps the number of the present application, the names of applications and, for each part, the
 * name of the one last worked in. A query looks for a root part first and only then answers the
 * stored number. A change is stored before the listeners are told of it, so they can already ask
 * for the new one. Lookups by name and by number go through one map, which starts with four
 * entries and can grow during the session.
 */
#include "toolshelf/ap.h"

#include <map>
#include <utility>

#include "corebase/facts.h"
#include "modelstore/context.h"
#include "modelstore/part_facts.h"

// ---- The present one ----
static int with_a_part = AP_modelling;

// The stored number stays as it is while no root part is there, so the earlier application is back
// as soon as there is one again.
int AP_ask_application() { return CONTEXT_ask_root_part() ? with_a_part : AP_no_part; }
void AP_set_application(int application) {
    // AP_no_part is stored as modelling: setting 0 while in drafting stores 2 and tells the
    // listeners (1, 2).
    const int before = std::exchange(with_a_part, application == AP_no_part ? AP_modelling : application);
    // Compares stored numbers, so the coming or going of a root part alone tells nobody anything.
    if (before != with_a_part) AP_switching().tell(before, with_a_part);
}

QDS::Listeners<std::function<void(int from, int to)>>& AP_switching() {
    static auto& listeners = *new QDS::Listeners<std::function<void(int from, int to)>>;
    return listeners;
}

// ---- Names ----
static auto& names() {
    static auto& names = *new std::map<int, std::string>{{AP_no_part, "QD_APP_NOPART"},
                                                         {AP_modelling, "QD_APP_MODELING"},
                                                         {AP_drafting, "QD_APP_DRAFTING"},
                                                         {AP_manufacturing, "QD_APP_MANUFACTURING"}};
    return names;
}

std::string AP_ask_application_name() { return APP_get_name(AP_ask_application()); }
void AP_set_application_name(int application, const std::string& name) { names()[application] = name; }

std::vector<int> APP_ask_application_ids() {
    std::vector<int> ids;
    // Numbers come in ascending order, and one whose name was set to empty is left out.
    for (const auto& [id, name] : names())
        if (!name.empty()) ids.push_back(id);
    return ids;
}
std::string APP_get_name(int application) {
    const auto found = names().find(application);
    return found == names().end() ? "" : found->second;
}
int APP_get_id(const std::string& name) {
    // If two applications share a name, the lower number wins; an empty name finds nothing.
    for (const int id : APP_ask_application_ids())
        if (APP_get_name(id) == name) return id;
    return -1;
}

static QDS::Facts<std::string> last_applications;
void PART_set_last_application(tag_t part, const std::string& name) { last_applications[part] = name; }
std::string PART_ask_last_application(tag_t part) { return last_applications.ask(part); }

// ---- Types of parts ----
bool AP_is_type(tag_t part, int type) {
    if (!part) return false;
    return (type == AP_mesh && PART_is_fem_part(part)) || (type == AP_simulation && PART_is_simulation_part(part)) ||
           (type == AP_mesh_assembly && PART_is_afem_part(part));
}
