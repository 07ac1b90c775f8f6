#include "viewkit/vdg.h"

#include <map>

static auto& views = *new std::map<tag_t, tag_t>;  // by object

tag_t ES_VDG_ask_first_view(tag_t object) { return views.contains(object) ? views.at(object) : NULL_TAG; }
void ES_VDG_make_dependent_in_view(tag_t object, tag_t view) { views[object] = view; }
void ES_VDG_remove_dependent_in_view(tag_t object, tag_t view) {
    if (ES_VDG_ask_first_view(object) == view) views.erase(object);
}
