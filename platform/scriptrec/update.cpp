#include "scriptrec/update.h"

#include "featurecore/delete_cm.h"
#include "modelstore/update.h"

namespace OrvaneOpen {

const UpdateClass Update{
    {"OrvaneOpen.Update.DeleteObject",
     [](tag_t object) {
         OM_delete_object(TAG_ask_pointer_of_tag(object));
         return 0;
     }},
    {"OrvaneOpen.Update.AddToDeleteList",
     [](tag_t object) {
         UPDATE_log_entity_to_delete(object);
         return 0;
     }},
    {"OrvaneOpen.Update.DoUpdate", UPDATE_do_update},
    {"OrvaneOpen.Update.SetDeleteChildFeatures",
     [](bool with_children) {
         DELETE_CM_options().delete_child_features = with_children;
         return 0;
     }},
};

}  // namespace OrvaneOpen
