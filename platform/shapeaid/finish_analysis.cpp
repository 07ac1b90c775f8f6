/*
 * Updates the model within an undo change that lasts only if it is kept. A failed update returns
 * before that, after its message is shown.
 */
#include "shapeaid/finish_analysis.h"

#include "corebase/error.h"
#include "modelstore/update.h"
#include "navpanel/partnav_relations.h"
#include "undoledger/undo.h"
#include "widgetry/message.h"

bool UI_finish_analysis(const char* title, tag_t analysis) {
    UNDO_change change(title, UNDO_hidden);
    PN_refresh_for_objects({analysis});
    if (const int error = UPDATE_do_update_no_message()) {
        mtErrorDialog(title, {ERROR_decode(error)});
        return false;
    }
    change.keep();
    return true;
}
