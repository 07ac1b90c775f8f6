#include "widgetry/selection/sel_twins.h"

tag_t SEL_ask_tag_as_listed(const SEL_list_s& list, tag_t object) {
    const SEL_selected_object_s* entry = list.find(object);
    return entry ? entry->tag : object;
}
