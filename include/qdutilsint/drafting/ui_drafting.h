// What the drafting application takes from this library: the callbacks of its buttons, its toolbars, its filter.
#pragma once
#include "corebase/om.h"
#include "qdutilsint/export.h"

struct MB_callback_info_t;
struct QDUI_selection_s;

namespace QDS::DraftingUI {
// These clear the selection and start the command of a class, whose name is a text.
QDUTILSINT_EXPORT void LaunchBlockDialog(int button, void* class_name, MB_callback_info_t* info);
QDUTILSINT_EXPORT void LaunchDraftingStandardDialog(int button, void* class_name, MB_callback_info_t* info);
QDUTILSINT_EXPORT void DefineCustomSymbol(int button, void*, MB_callback_info_t* info);  // only with a displayed part
}  // namespace QDS::DraftingUI

QDUTILSINT_EXPORT bool UI_DRAFT_has_displayed_part();
QDUTILSINT_EXPORT void UI_DRAFT_global_da2_command(int, void* client_data,
                                                   MB_callback_info_t*);  // the data begin with a void (*)()

QDUTILSINT_EXPORT void UI_DRAFT_create_tables_toolbar();  // available, and visible with the others
QDUTILSINT_EXPORT void display_drafting_toolbar(bool show);

// 0 refuses what must not be picked on a drawing. The candidate becomes what the user means by the object: the view of
// a boundary, the face of a silhouette, the component of a drafting edge, the callout of an annotation.
QDUTILSINT_EXPORT int UI_DRAFT_global_selection_filter(tag_t object, int* type_and_subtype, void* data,
                                                       QDUI_selection_s* selection, tag_t* candidate);
