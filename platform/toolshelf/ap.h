// The applications: kinds of work, each with commands of its own. The user is in one of them.
#pragma once
#include <functional>

#include "corebase/listeners.h"
#include "corebase/om.h"

enum AP_application_e { AP_no_part = 0, AP_drafting = 1, AP_modelling = 2, AP_manufacturing = 16 };

int AP_ask_application();  // AP_no_part as long as no part is displayed; modelling is the first after that
void AP_set_application(int application);
std::string AP_ask_application_name();  // empty when the present one has none
void AP_set_application_name(int application, const std::string& name);

// Applications go by names such as "QD_APP_MODELING"; so do the buttons that enter them.
std::vector<int> APP_ask_application_ids();  // of all that have a name
std::string APP_get_name(int application);   // empty: none
int APP_get_id(const std::string& name);     // -1: there is none of this name

// The one in which a part was last worked on; empty as long as nobody has said so.
void PART_set_last_application(tag_t part, const std::string& name);
std::string PART_ask_last_application(tag_t part);

// Told when the user goes from one application to another, with both numbers.
QDS::Listeners<std::function<void(int from, int to)>>& AP_switching();

// Parts of other applications than modelling have a type. The simulation's are these three.
enum AP_part_type_t { AP_mesh = 3, AP_simulation = 4, AP_mesh_assembly = 6 };
bool AP_is_type(tag_t part, int type);
