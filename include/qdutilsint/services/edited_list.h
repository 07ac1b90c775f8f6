// The objects that an analysis dialog is editing, and what its launchers keep beside them for the session.
#pragma once
#include "corebase/om.h"
#include "qdutilsint/export.h"

class SEL_list_s;
namespace QDS::ModlUtils {
class FreeFormPreviewBuilder;
}

// Any other value names no list: nothing is done, and the answer is false or 0.
enum EDITED_LIST_type_t : int { EDITED_LIST_edit = 0, EDITED_LIST_extra = 1 };

QDUTILSINT_EXPORT bool EDITED_LIST_add_to_list(EDITED_LIST_type_t type, tag_t object);  // false: null, or there already
QDUTILSINT_EXPORT void EDITED_LIST_add_objects_to_list(EDITED_LIST_type_t type, int count, const tag_t* objects);
QDUTILSINT_EXPORT bool EDITED_LIST_remove_from_list(EDITED_LIST_type_t type, tag_t object);  // false: it wasn't there
QDUTILSINT_EXPORT void EDITED_LIST_remove_objects_from_list(EDITED_LIST_type_t type, int count, const tag_t* objects);
QDUTILSINT_EXPORT bool EDITED_LIST_is_object_in_list(EDITED_LIST_type_t type, tag_t object);
QDUTILSINT_EXPORT int EDITED_LIST_ask_num_objs(EDITED_LIST_type_t type);
// In the order of their coming; null for none. SM_free frees them.
QDUTILSINT_EXPORT void EDITED_LIST_ask_objs(EDITED_LIST_type_t type, int* count, tag_t** objects);
QDUTILSINT_EXPORT void EDITED_LIST_refresh(EDITED_LIST_type_t type);  // empties it; highlights stay

// The lists themselves, and flags that callers read and set.
QDUTILSINT_EXPORT SEL_list_s* ask_edit_list();
QDUTILSINT_EXPORT SEL_list_s* ask_extra_edit_list();
QDUTILSINT_EXPORT bool* ask_edit_list_state();
QDUTILSINT_EXPORT bool* ask_extra_edit_list_state();
QDUTILSINT_EXPORT bool* ask_extra_list_flag();

QDUTILSINT_EXPORT void SetLaunchingAnalysisDialog(bool launching);
QDUTILSINT_EXPORT bool GetLaunchingAnalysisDialog();                                         // and clears it
QDUTILSINT_EXPORT void SetFreeFormBuilder(QDS::ModlUtils::FreeFormPreviewBuilder* builder);  // it stays the caller's
QDUTILSINT_EXPORT QDS::ModlUtils::FreeFormPreviewBuilder* GetFreeFormBuilder();
