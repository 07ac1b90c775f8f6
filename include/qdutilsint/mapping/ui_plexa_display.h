// Showing chosen objects, and only them, in a view; and the display in which a link gets another parent.
#pragma once
#include <optional>

#include "corebase/om_set.h"
#include "corebase/text.h"
#include "modelstore/part.h"
#include "qdutilsint/export.h"

// The caller fills in the objects and their components; the layout's functions see to the rest.
struct UI_split_screen_layout_data_s {
    tag_t left_object = NULL_TAG;   // that is being edited
    tag_t right_object = NULL_TAG;  // its new parent
    tag_t old_layout = NULL_TAG, new_layout = NULL_TAG;
    tag_t left_occurrence = NULL_TAG, right_occurrence = NULL_TAG;  // the components in which they are shown
    tag_t left_view = NULL_TAG, right_view = NULL_TAG;
    std::optional<bool> names_were_shown{};  // of the views, before the two sides
};

// Adds what shows a feature, a face, a sketch or another object in a component. False: not all of it was found.
QDUTILSINT_EXPORT bool UI_PLEXA__ask_displayed_objects(tag_t object, tag_t occurrence, QDS::OM::Set* displayed);
// The view shows just these, each in its component; they are appended to `shown`, if that is given. False, with the
// view as it was: none was found.
QDUTILSINT_EXPORT bool UI_PLEXA__isolate_objects_in_view(tag_t view, int count, const tag_t* objects,
                                                         const tag_t* occurrences, std::vector<tag_t>* shown);
// Appends what each side is to show.
QDUTILSINT_EXPORT void UI_PLEXA__GetObjectsForTwoViews(UI_split_screen_layout_data_s* layout, std::vector<tag_t>& left,
                                                       std::vector<tag_t>& right);

// Puts the two objects side by side, until the layout is restored.
QDUTILSINT_EXPORT void UI_PLEXA__create_layout(UI_split_screen_layout_data_s* layout);
QDUTILSINT_EXPORT void UI_PLEXA__restore_layout(UI_split_screen_layout_data_s* layout);
QDUTILSINT_EXPORT void UI_PLEXA__rename_view(tag_t view, const QDS::UString& name);  // one in use gets "#1"

// Makes and displays an assembly of the parts, unless one belongs to a collaborative design. Answers 0; errors are
// raised, and the caller undoes them.
QDUTILSINT_EXPORT int UI_PLEXA__create_temp_display_assy(const char* prefix, PART_units_t units, int count,
                                                         const tag_t* parts, bool setWorkOccurrence, tag_t* displayPart,
                                                         bool* created);
// The part takes the place of the right-hand component there. False: it can't be a component.
QDUTILSINT_EXPORT bool UI_PLEXA__modify_reparenttemp_assy(tag_t assembly, tag_t part,
                                                          UI_split_screen_layout_data_s* layout);
