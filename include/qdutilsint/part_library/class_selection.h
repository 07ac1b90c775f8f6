// "Library Class Selection": the user picks a class of the part library in its tree.
#pragma once
#include <functional>
#include <vector>

#include "partbase/dbc.h"
#include "partbase/rset.h"
#include "qdutilsint/export.h"
#include "widgetry/dialogs/mt.h"

struct ui_lib_class_sel_data_s {
    using Callback = std::function<int(DLG_cb_data_s* dialog, ui_lib_class_sel_data_s* record)>;
    using EventCallback =
        std::function<int(DLG_cb_data_s* dialog, ui_lib_class_sel_data_s* record, QDUI_value_cb_s* event)>;

    QDS::DBC* dbc = nullptr;
    int mode = 0;  // 1: the user may count matches, and OK finds all records of the class
    const char* cue = nullptr;
    const char* root_class = nullptr;           // the tree begins at its subclass, if it has a single one
    const char* selected_class = nullptr;       // at first, and in the end
    std::vector<const char*> picked_classes{};  // whatever is selected or deselected comes in, and goes the next time
    Callback appl_cb{};                         // before OK: 1 allows it
    EventCallback appl_event_cb{};
};

// Answers MT_OK, MT_CANCEL or MT_BACK. In mode 1 the result is needed: it gets the records, which the caller deletes.
// After a double-click, which is also an OK, it stays null.
QDUTILSINT_EXPORT int UI_LIB_class_sel_dialog(ui_lib_class_sel_data_s* record, QDS::RSET** result);
