// Copy, Cut and Export Part. What can't leave its part is explained to the user; other errors are raised, with the part
// as it was.
#pragma once
#include <set>
#include <string>

#include "corebase/om.h"
#include "qdutilsint/export.h"

struct QDUI_selection_s;
class SEL_filter_s;
class SEL_list_s;

// The session's selection and the objects given. The point, which may be null, becomes the origin. With
// `short_report` the user gets one sentence about what stays behind; with `any_part` objects of components may go too.
QDUTILSINT_EXPORT void UI_PART_export_to_file(bool short_report, bool cut, bool to_clipboard, const char* file_name,
                                              int count, const tag_t* objects, const double* point, bool any_part);
QDUTILSINT_EXPORT void UI_PART_export_to_clipboard(bool short_report, bool cut, bool any_part);
QDUTILSINT_EXPORT void UI_PART_ensure_fully_load_and_export_to_clipboard(bool short_report, bool cut, bool any_part);

// ---- For other libraries' export dialogs ----
using UI_PART_export_set = std::set<tag_t>;
struct UI_PART_export_sets_s {
    UI_PART_export_set highlighted, selection, drawings, transfer, non_exportable, faces;
};
constexpr int UI_PART_cannot_export_dart = 3165006;

QDUTILSINT_EXPORT void UI_PART_export_CheckForDart(const UI_PART_export_set* set);  // raises that
// Makes the selection take what can be exported. The sets have to be empty. Either may be null.
QDUTILSINT_EXPORT void UI_PART_export__initialise(bool copy, bool any_part, QDUI_selection_s* selection,
                                                  UI_PART_export_sets_s* sets);
QDUTILSINT_EXPORT void UI_PART_export__clean_up_structures(UI_PART_export_sets_s* sets);
QDUTILSINT_EXPORT void UI_PART_export__add_selection_to_set(const SEL_list_s* list, UI_PART_export_set* set,
                                                            UI_PART_export_set* faces);  // which may be null
// The record gets what this call has highlighted. Each may be null.
QDUTILSINT_EXPORT void UI_PART_export__highlight_set(const UI_PART_export_set* now, const UI_PART_export_set* before,
                                                     UI_PART_export_set* record);
QDUTILSINT_EXPORT void UI_PART_export__display_non_exportable_object_dialog(const UI_PART_export_set* set,
                                                                            const UI_PART_export_set* highlighted,
                                                                            bool with_part_names);
// MT_OK, with the filter that the user has left; MT_CANCEL or MT_BACK.
QDUTILSINT_EXPORT int UI_PART_export__select_objects_by_class_selection(SEL_filter_s* filter,
                                                                        QDUI_selection_s* selection, bool any_part);
// Writes what the sets hold to a new part file, and shows an error. 0, or its code.
QDUTILSINT_EXPORT int UI_PART_export__complete_xfer_data(tag_t part, const char* file_name, UI_PART_export_sets_s* sets,
                                                         bool retain_parameters);
