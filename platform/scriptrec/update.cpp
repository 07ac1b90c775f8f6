#include "scriptrec/update.h"

#include "modelstore/update.h"

namespace OrvaneOpen {

const UpdateClass Update{
    {"OrvaneOpen.Update.AddToDeleteList",
     [](tag_t object) {
         UPDATE_log_entity_to_delete(object);
         return 0;
     }},
    {"OrvaneOpen.Update.DoUpdate", UPDATE_do_update},
};

}  // namespace OrvaneOpen
