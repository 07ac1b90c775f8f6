#include "widgetry/selection/sel_views.h"

#include <map>

static auto& maps = *new std::map<int, SEL_idmap_s*>;
SEL_idmap_s* SEL_ask_map_of_view(int index) { return maps.contains(index) ? maps[index] : nullptr; }
void SEL_set_map_of_view(int index, SEL_idmap_s* map) { maps[index] = map; }

static bool suspended = false;
bool QDS::SEL::PrivateViewContext::IsSuspended() { return suspended; }
void QDS::SEL::PrivateViewContext::Suspend(bool on) { suspended = on; }
