/*
 * Binds the journal's deletions and updates to the update machinery of the model. DeleteObject
 * acts at once, whereas AddToDeleteList and UpdateObjects first log what is to change, which
 * UPDATE_do_update then works off. Error codes of this class get their texts here.
 */
#include "scriptrec/update.h"

#include "corebase/error_texts.h"
#include "featurecore/delete_cm.h"
#include "modelstore/duc.h"
#include "modelstore/local_update.h"
#include "modelstore/part_file.h"
#include "modelstore/solid.h"
#include "modelstore/update.h"

static const ERROR_texts texts{{JA_UPDATE_goes_with_feature, "This goes with its feature only."},
                               {JA_UPDATE_is_part, "A part can only be closed."}};

// Either refusal comes before the logging, so a refused object never enters the delete list.
static int log_to_delete(tag_t object) {
    if (TAG_ask<PART_part>(object)) return JA_UPDATE_is_part;
    const auto* entity = PART_ask_shown<QDS::RM_entity>(object);  // also of a component
    if (entity && entity->GetFeature()) return JA_UPDATE_goes_with_feature;
    UPDATE_log_entity_to_delete(object);
    return 0;
}

namespace OrvaneOpen {

const UpdateClass Update{
    {"OrvaneOpen.Update.DeleteObject",
     [](tag_t object) {
         OM_delete_object(TAG_ask_pointer_of_tag(object));
         return 0;
     }},
    {"OrvaneOpen.Update.AddToDeleteList", log_to_delete},
    {"OrvaneOpen.Update.DoUpdate", UPDATE_do_update},
    {"OrvaneOpen.Update.SetDeleteChildFeatures",
     [](bool with_children) {
         // Sets a shared option rather than an argument of one deletion, so it also holds for
         // later ones until it is set again.
         DELETE_CM_options().delete_child_features = with_children;
         return 0;
     }},
    {"OrvaneOpen.Update.StartLocalUpdate",
     [] {
         UPDATE_start_local_update();
         return 0;
     }},
    {"OrvaneOpen.Update.EndLocalUpdate",
     [] {
         UPDATE_end_local_update();
         return 0;
     }},
    {"OrvaneOpen.Update.UpdateObjects",
     [](const std::vector<tag_t>& objects, int mark) {
         // Lives until the function returns, and so spans the update as well as the logging.
         const DUC_no_delay asked_for;
         for (const tag_t object : objects) {
             // The object's part is loaded in full before the object is logged for the update.
             PART_ensure_parts_fully_loaded({PART_ask_part_of_object(object)});
             UPDATE_log_entity_to_update(object);
         }
         return UPDATE_do_update(mark);
     }},
};

}  // namespace OrvaneOpen
