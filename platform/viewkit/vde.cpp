#include "viewkit/vde.h"

#include "corebase/error.h"
#include "modelaid/looks.h"
#include "viewkit/shown.h"
#include "viewkit/view.h"

using QDS::DisplayableObject;

static QDS::OM::Object* as_seen(tag_t object) { return TAG_ask_pointer_of_tag(DSS_ask_object_at(DSS_locate(object))); }

void ES_VDE_show_in_view(tag_t object, tag_t view) {
    if (auto* found = TAG_ask<VIEW_view>(view)) found->shown.add(as_seen(object));
}
void ES_VDE_remove_all_showvw(tag_t view) {
    if (auto* found = TAG_ask<VIEW_view>(view)) found->shown.clear();
}

void ES_VDE_erase_in_view(tag_t object, tag_t view) {
    const auto* displayable = PART_ask_shown<DisplayableObject>(object);
    if (!displayable || displayable->GetWhole())
        ERROR_raise(ES_VDE_cannot_erase, "vde", __LINE__, "This object cannot be erased in a view");
    if (auto* found = TAG_ask<VIEW_view>(view)) found->erased.add(as_seen(object));
}
void ES_VDE_unerase_in_view(tag_t object, tag_t view) {
    if (auto* found = TAG_ask<VIEW_view>(view)) found->erased.remove(as_seen(object));
}

void DSS_ATTR_blank_objects(const std::vector<tag_t>& objects) {
    for (const tag_t object : objects) LOOK_set_blanked(object, true);
}
void DSS_ATTR_unblank_objects(const std::vector<tag_t>& objects) {
    for (const tag_t object : objects) LOOK_set_blanked(object, false);
}
