#include "application/edit/delete_command.h"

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
