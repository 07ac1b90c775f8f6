#include "application/edit/delete_command.h"

#include "application/console/object_names.h"
#include "corebase/error.h"
#include "modelstore/solid.h"
#include "occtree/occ.h"
#include "scriptrec/update.h"
#include "undoledger/undo.h"

int delete_objects(const std::vector<tag_t>& objects) {
    UNDO_change change("Delete");
    for (const tag_t object : objects)
        if (const int error = OrvaneOpen::Update.AddToDeleteList.journalled(object)) return error;
    const int error = OrvaneOpen::Update.DoUpdate.journalled(change.mark());
    if (!error) change.keep();
    return error;
}

static void delete_named(const UI_dialogs& dialogs, const UI_words& words) {
    UI_need_no_dialog(dialogs);
    std::vector<tag_t> objects = find_objects(words);
    if (objects.empty()) throw UI_refused("What is to be deleted?");
    for (const tag_t object : objects)
        if (const auto* entity = TAG_ask<QDS::RM_entity>(object); entity && entity->GetFeature())
            throw UI_refused(OM_ask_user_name(object) + " goes with its feature only.");
    const std::string names = list_names(objects);
    for (tag_t& object : objects) {
        if (OCC_is_entity_occurrence(object))
            throw UI_refused(OM_ask_user_name(object) + " is deleted in its own part. Make that the work part.");
        if (OCC_is_part_occurrence(object)) object = OCC_ask_instance_of_part_occ(object);
    }
    if (const int error = delete_objects(objects)) throw UI_refused("Nothing was deleted: " + ERROR_decode(error));
    UI_print("Deleted " + names + ".");
}

static const UI_verb verb{{.name = "delete",
                           .usage = "OBJECT...",
                           .help = "Deletes features, expressions and components.",
                           .run = delete_named,
                           .offers = offer_objects}};
