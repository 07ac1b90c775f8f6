#include "widgetry/selection/sel_twins.h"

#include "modelstore/context.h"
#include "viewkit/shown.h"

tag_t SEL_ask_tag_as_listed(const SEL_list_s& list, tag_t object) {
    const tag_t work_component = CONTEXT_ask_work_occ();
    if (!work_component || list.empty() || list.find(object)) return object;
    const DSS_spot_s spot = DSS_locate(object);
    if (spot.component != work_component || !TAG_ask<QDS::RM_entity>(spot.object)) return object;
    const tag_t twin = object == spot.object ? DSS_ask_object_at(spot) : spot.object;
    return twin && list.find(twin) ? twin : object;
}
