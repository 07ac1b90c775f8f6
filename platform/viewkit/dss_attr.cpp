#include "viewkit/dss_attr.h"

#include <set>
#include <utility>

static auto& showing_through = *new std::set<std::pair<int, int>>;

void DSS_ATTR_set_show_through_by_entity_type(int type, int subtype, bool on) {
    if (on)
        showing_through.emplace(type, subtype);
    else
        showing_through.erase({type, subtype});
}
bool DSS_ATTR_shows_through(int type, int subtype) { return showing_through.contains({type, subtype}); }
