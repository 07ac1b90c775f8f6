// The box for trouble with a file.
#pragma once
#include <cstdlib>

#include "corebase/error.h"
#include "corebase/l10n.h"
#include "widgetry/dialogs/message.h"

inline void mtCFIErrorDialog(const std::string& text, int code) {  // the code may have a minus sign
    mtErrorDialog(nat110("File Error"), {text, ERROR_decode(std::abs(code))});
}
