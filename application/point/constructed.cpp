#include "application/point/constructed.h"

#include "application/console/done.h"
#include "corebase/error.h"
#include "modelstore/part.h"
#include "scriptrec/smart_object.h"
#include "scriptrec/update.h"
#include "widgetry/dialogs/message.h"

bool has_open_part(tag_t part, const char* title) {
    if (TAG_ask<PART_part>(part)) return true;
    mtErrorDialog(title, {"No part is open that could hold it."});
    return false;
}

void keep_construction(UNDO_change& change, const char* title, int error) {
    if (!error) error = OrvaneOpen::Update.DoUpdate.journalled(change.mark());
    if (error) return void(mtErrorDialog(title, {ERROR_decode(error)}));
    change.keep();
}

void keep_new_construction(UNDO_change& change, const char* title, tag_t object) {
    keep_construction(change, title, OrvaneOpen::SmartObject.SetVisibility.journalled(object, true));
    tell_made(object);
}
