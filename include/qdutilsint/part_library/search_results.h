// "Search Result": the records that were found, as a table to select from.
#pragma once
#include <functional>

#include "partbase/dbc.h"
#include "partbase/rset.h"
#include "qdutilsint/export.h"

struct ui_lib_extra_column_s {
    const char* title;
    const char** values;  // one for each record
};
struct ui_lib_extra_columns_s {
    int count, row_count;
    const ui_lib_extra_column_s* columns;
};

struct ui_lib_search_res_data_s {
    QDS::RSET* rset = nullptr;
    QDS::DBC* dbc = nullptr;           // may be null, unless a class is given
    const char* class_name = nullptr;  // described above the table
    const char *cue = nullptr, *display_label = nullptr;
    std::function<int(QDS::RSET* rset, const char* key, void* data)> display_cb{};  // shows a record
    void* display_cb_data = nullptr;
    const ui_lib_extra_columns_s* extra_columns = nullptr;
};

enum { UI_LIB_no_record_set = 1970001, UI_LIB_wrong_extra_rows = 1970004 };  // raised
constexpr int UI_LIB_nothing_found = -1;

// Answers MT_OK, MT_CANCEL, MT_BACK or UI_LIB_nothing_found. After OK, the selection, a `char**`, gets the keys of the
// selected records, with a null behind them: one block, for SM_free.
QDUTILSINT_EXPORT int UI_LIB_search_res_dialog(ui_lib_search_res_data_s* record, bool multiple, void* selection);
