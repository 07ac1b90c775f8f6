// "Search Criteria": the user says what the parts of a class are to be like.
#pragma once
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "partbase/dbc.h"
#include "partbase/qry.h"
#include "partbase/rset.h"
#include "qdutilsint/export.h"
#include "widgetry/dialogs/mt.h"

struct ui_lib_search_crit_data_s {
    QDS::DBC* dbc = nullptr;
    const char* class_name = nullptr;  // the one that is searched; the user may choose another
    const char* cue = nullptr;
    int allow_change_class = 0, allow_query_text = 0;
    // From the last OK, by item. They come back in the next dialog that has as many, whatever its class.
    std::vector<std::optional<std::string>> saved_texts{};
    int saved_count = 0;
    std::vector<int> saved_choices{};  // -1: none
    int execute_on_ok = 0;
    int search_units = -1;  // 1: inches, 0: millimetres, negative: the user isn't asked
};

constexpr int UI_LIB_most_application_items = 13;

struct ui_lib_appl_cbf_data_s {  // what an application adds
    enum Reason { add_items = 1, reset_items = 2 };

    int enabled = 0;
    // Adds items at the index, which it moves behind them; or empties those that begin there.
    std::function<void(int reason, void* data, DLG_cb_data_s* dialog, MT_item_s* items, int* index)> items_cb{};
    std::function<void(void* data, QDS::QRY* query)> query_cb{};  // adds its conditions
    void *items_cb_data = nullptr, *query_cb_data = nullptr;
};

constexpr int UI_LIB_class_unchanged = 5;  // the user has left the dialog by way of Change Class, and cancelled there

// Answers MT_OK, MT_CANCEL, MT_BACK or UI_LIB_class_unchanged. The conditions go into the query, if one is given. The
// result gets the records whenever they are listed or asked for by OK; the caller deletes them.
QDUTILSINT_EXPORT int UI_LIB_search_crit_dialog(ui_lib_search_crit_data_s* record, ui_lib_appl_cbf_data_s* appl,
                                                QDS::QRY* query, QDS::RSET** result);
