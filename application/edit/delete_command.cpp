#include "application/edit/delete_command.h"

#include "scriptrec/classes.h"
#include "undoledger/undo.h"

int delete_objects(const std::vector<tag_t>& objects) {
    UNDO_change change("Delete");
    for (const tag_t object : objects) OrvaneOpen::Update.AddToDeleteList.journalled(object);
    const int error = OrvaneOpen::Update.DoUpdate.journalled(change.mark());
    if (!error) change.keep();
    return error;
}
