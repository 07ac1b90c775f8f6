#include "viewkit/dss_attr.h"

#include <map>

#include "modelstore/entity_types.h"

namespace {
struct ShownThrough {
    bool all = false;
    std::map<int, bool> subtypes;  // that differ
};
}  // namespace
static auto& types = *new std::map<int, ShownThrough>;

void DSS_ATTR_set_show_through_by_entity_type(int type, int subtype, bool on) {
    if (subtype == RM_any_subtype)
        types[type] = {on, {}};
    else
        types[type].subtypes[subtype] = on;
}
bool DSS_ATTR_shows_through(int type, int subtype) {
    const auto found = types.find(type);
    if (found == types.end()) return false;
    const auto own = found->second.subtypes.find(subtype);
    return own == found->second.subtypes.end() ? found->second.all : own->second;
}
