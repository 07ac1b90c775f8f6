/*
 * Names an object by what it is: a layer category is tried first and answers its own code, then
 * anything that can be shown; other tags get LAYER_wrong_object.
 */
#include "scriptrec/named_object.h"

#include "layerdesk/category.h"
#include "modelstore/displayable.h"

namespace OrvaneOpen {

const IOrvaneObjectClass IOrvaneObject{
    {"OrvaneOpen.IOrvaneObject.SetName",
     [](tag_t object, const char* name) {
         if (auto* category = TAG_ask<LAYER_category>(object)) return category->SetName(name);
         auto* shown = PART_ask_shown<QDS::DisplayableObject>(object);
         if (shown) shown->SetName(name);
         return shown ? 0 : LAYER_wrong_object;
     }},
};

}  // namespace OrvaneOpen
