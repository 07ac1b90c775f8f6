// What stands above a report in the information window.
#pragma once
#include "corebase/l10n.h"
#include "modelstore/part.h"
#include "toolshelf/info_window.h"

namespace QDS::Gateway {

inline void InsertOrvaneHeader() {
    InfoWindow::GetDocument()->AddText(
        UString::format(nat110("Orvane information on %s"), PART_name_for_display(CONTEXT_ask_work_part()))
            .to_locale());
}

}  // namespace QDS::Gateway
