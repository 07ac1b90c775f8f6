#include "qdutilsint/services/edited_list.h"

#include <algorithm>
#include <utility>

#include "corebase/sm.h"
#include "widgetry/selection/sel_list.h"

static SEL_list_s edit_list, extra_edit_list;
static bool edit_list_state, extra_edit_list_state, extra_list_flag, launching_analysis_dialog;
static QDS::ModlUtils::FreeFormPreviewBuilder* free_form_builder;

static SEL_list_s* find_list(EDITED_LIST_type_t type) {
    if (type == EDITED_LIST_edit) return &edit_list;
    return type == EDITED_LIST_extra ? &extra_edit_list : nullptr;
}

bool EDITED_LIST_add_to_list(EDITED_LIST_type_t type, tag_t object) {
    SEL_list_s* list = find_list(type);
    return list && object && SEL_add_tag_to_list(list, object);
}
void EDITED_LIST_add_objects_to_list(EDITED_LIST_type_t type, int count, const tag_t* objects) {
    for (int i = 0; objects && i < count; ++i) EDITED_LIST_add_to_list(type, objects[i]);
}

bool EDITED_LIST_remove_from_list(EDITED_LIST_type_t type, tag_t object) {
    SEL_list_s* list = find_list(type);
    return list && list->remove(object);
}
void EDITED_LIST_remove_objects_from_list(EDITED_LIST_type_t type, int count, const tag_t* objects) {
    for (int i = 0; objects && i < count; ++i) EDITED_LIST_remove_from_list(type, objects[i]);
}

bool EDITED_LIST_is_object_in_list(EDITED_LIST_type_t type, tag_t object) {
    const SEL_list_s* list = find_list(type);
    return list && list->find(object);
}
int EDITED_LIST_ask_num_objs(EDITED_LIST_type_t type) {
    const SEL_list_s* list = find_list(type);
    return list ? static_cast<int>(list->size()) : 0;
}
void EDITED_LIST_ask_objs(EDITED_LIST_type_t type, int* count, tag_t** objects) {
    *count = EDITED_LIST_ask_num_objs(type);
    *objects = *count ? SM_alloc_array<tag_t>(*count) : nullptr;
    if (*objects) std::ranges::copy(SEL_ask_tags_in_list(find_list(type)), *objects);
}

void EDITED_LIST_refresh(EDITED_LIST_type_t type) {
    if (SEL_list_s* list = find_list(type)) SEL_free_list(list, false);
}

SEL_list_s* ask_edit_list() { return &edit_list; }
SEL_list_s* ask_extra_edit_list() { return &extra_edit_list; }
bool* ask_edit_list_state() { return &edit_list_state; }
bool* ask_extra_edit_list_state() { return &extra_edit_list_state; }
bool* ask_extra_list_flag() { return &extra_list_flag; }

void SetLaunchingAnalysisDialog(bool launching) { launching_analysis_dialog = launching; }
bool GetLaunchingAnalysisDialog() { return std::exchange(launching_analysis_dialog, false); }
void SetFreeFormBuilder(QDS::ModlUtils::FreeFormPreviewBuilder* builder) { free_form_builder = builder; }
QDS::ModlUtils::FreeFormPreviewBuilder* GetFreeFormBuilder() { return free_form_builder; }
