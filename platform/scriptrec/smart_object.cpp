#include "scriptrec/smart_object.h"

#include "modelstore/update.h"
#include "spacework/so.h"

namespace OrvaneOpen {

template <auto change, class... Settings> static int if_there(tag_t object, Settings... settings) {
    if (!TAG_ask_pointer_of_tag(object)) return SO_parent_missing;
    change(object, settings...);
    return 0;
}
static void redisplay(tag_t object) { UPDATE_log_entity_to_update(object, UPDATE_display_change); }
static void set_visibility(tag_t object, bool visible) { SO_set_internal(object, !visible); }

const SmartObjectClass SmartObject{
    {"OrvaneOpen.SmartObject.RemoveParameters", if_there<SO_delete_parms>},
    {"OrvaneOpen.SmartObject.SetHoldState", if_there<SO_set_hold_state, bool>},
    {"OrvaneOpen.SmartObject.SetVisibility", if_there<set_visibility, bool>},
    {"OrvaneOpen.SmartObject.ReplaceParameters", SO_redefine},
};
const DisplayableObjectClass DisplayableObject{{"OrvaneOpen.DisplayableObject.UpdateDisplay", if_there<redisplay>}};

}  // namespace OrvaneOpen
