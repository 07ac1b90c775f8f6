// Choosing drawing sheets of a part from a list.
#pragma once
#include <set>
#include <string>
#include <vector>
#include "qdutilsint/export.h"

#include "corebase/om.h"

struct DLG_cb_data_s;

enum UI_DWG_selection_type_e : int { UI_DWG_single_selection, UI_DWG_multiple_selection };

// The drawings that come in are preselected, and their array is freed. Those that go out are for the caller's SM_free;
// there are none unless the response is MT_OK.
QDUTILSINT_EXPORT void UI_DWG_create_dwg_dialog(const char* cue, const char* title,
                                                UI_DWG_selection_type_e selection_type, tag_t part,
                                                bool include_current, int* response, int* num_dwgs, tag_t** dwgs);

// ---- Its record and callbacks ----
struct UI_DWG_drawing_list_head_s {
    struct Entry {
        std::string name;
        tag_t drawing;
    };
    std::vector<Entry> entries{};  // the rows
    std::vector<tag_t> selected{};
    bool include_current;
    std::set<tag_t> preselected{};
    tag_t part;
    int* num_dwgs;  // where the answer goes
    tag_t** dwgs;
};
QDUTILSINT_EXPORT void dwg_post_constructor_cb(DLG_cb_data_s* dialog, UI_DWG_drawing_list_head_s* list);
QDUTILSINT_EXPORT int select_dwg_cb(DLG_cb_data_s* dialog, UI_DWG_drawing_list_head_s* list);
QDUTILSINT_EXPORT int double_click_cb(DLG_cb_data_s* dialog, UI_DWG_drawing_list_head_s* list);
QDUTILSINT_EXPORT void dwg_panic_cb(DLG_cb_data_s* dialog, UI_DWG_drawing_list_head_s* list);
QDUTILSINT_EXPORT void fill_dwg_list(DLG_cb_data_s* dialog,
                                     UI_DWG_drawing_list_head_s* list);  // its selection, from the dialog's
QDUTILSINT_EXPORT void dwg_ok(UI_DWG_drawing_list_head_s* list);         // hands the selection to the caller
QDUTILSINT_EXPORT void terminate_drawing_dialog(UI_DWG_drawing_list_head_s* list);
