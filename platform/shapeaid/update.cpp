#include "shapeaid/update.h"

#include "corebase/error.h"
#include "modelstore/update.h"
#include "widgetry/notice.h"

bool UI_update_model(const std::string& title) {
    const int error = UPDATE_do_update();
    if (error && error != UPDATE_failed) MT_notice(MT_error_notice, title, {ERROR_decode(error)});  // that has a dialog
    return !error;
}
