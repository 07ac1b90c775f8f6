// Linking what is selected already, and small services of the dialogs that select geometry to link.
#pragma once
#include "corebase/om_set.h"
#include "qdutilsint/export.h"
#include "spacework/so_update_option.h"

class FEATURE_RECORD;
class SEL_list_s;
struct QDUI_selection_s;
struct SEL_selected_object_s;
namespace QDS {
struct UICOMP_face_select;
}

// ---- Linking the session's selection into the work part. The last object decides which kind is linked. ----
// Answers the first object that is made, or none. With the option, faces of bodies keep their own colours.
QDUTILSINT_EXPORT tag_t UI_EXTRACT_link_to_work_part(bool body_option, SEL_selected_object_s* last_selected);
QDUTILSINT_EXPORT void UI_EXTRACT_link_and_extrude();  // these two then start their command on that object
QDUTILSINT_EXPORT void UI_EXTRACT_link_and_sketch();
QDUTILSINT_EXPORT bool UI_EXTRACT_has_linkable_selection();  // else they do nothing
constexpr int UI_EXTRACT_extrude_button = 18456, UI_EXTRACT_sketch_button = 3073;

// A transform of the work part that takes the object's prototype to where that part has the object; none when there
// can't be one. The slot for the prototype may be null. It follows the components, inside the work context or outside.
QDUTILSINT_EXPORT tag_t UI_EXTRACT_create_xform(tag_t object, SO_update_option_t option, tag_t* prototype,
                                                bool outside_work_context);

// ---- Selections ----
// Whether the object lies outside the work context and may be linked; without `interpart`, whether it lies inside.
QDUTILSINT_EXPORT bool UI_EXTRACT_check_selection(tag_t object, bool interpart, QDUI_selection_s* selection);
// Siblings are the edges of a face, and the bodies or curves that one feature has made. The set, which may be null,
// gets or loses their prototypes. Both answer how long the list is then.
QDUTILSINT_EXPORT int UI_EXTRACT_add_sibling_objects(SEL_list_s* list, tag_t object, QDS::OM::Set* prototypes);
QDUTILSINT_EXPORT int UI_EXTRACT_remove_sibling_objects(SEL_list_s* list, tag_t object, QDS::OM::Set* prototypes);
QDUTILSINT_EXPORT bool AreEntitiesFromSamePart(const QDS::UICOMP_face_select* block);

// ---- The status area ----
QDUTILSINT_EXPORT void UI_EXTRACT__display_selected(tag_t object, int total);
QDUTILSINT_EXPORT void UI_EXTRACT__display_deselected(tag_t object, int total);
QDUTILSINT_EXPORT void UI_EXTRACT__update_selection_status(const SEL_list_s* list);  // by its last object

// ---- Links ----
QDUTILSINT_EXPORT bool UI_EXTRACT_prompt_if_break_link();  // true when the user is sure
// The feature through which a body or a face came to be in that body (none: in its own); null when it isn't there.
QDUTILSINT_EXPORT FEATURE_RECORD* UI_EXTRACT_ask_parent_frec(tag_t entity, tag_t body);
