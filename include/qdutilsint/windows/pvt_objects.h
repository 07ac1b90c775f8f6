// What a preview view shows and hides, and how it looks at it.
#pragma once
#include <set>

#include "qdutilsint/windows/pvt.h"

using PVT_tag_set = std::set<tag_t>;

// An application adds what goes with the objects to the sets.
struct PVT_application_callback_functions_s {
    void (*unhide)(PVT_view_info_s* info, bool regenerate_all);  // before the hidden objects come back
    void (*hide)(PVT_view_info_s* info, int count, const tag_t* objects, PVT_tag_set* to_hide);
    void (*show)(tag_t view, int count, const tag_t* objects, PVT_tag_set* to_show, PVT_tag_set* to_unblank);
    void (*erase)(tag_t view, int count, const tag_t* objects, PVT_tag_set* to_erase, bool regenerate);
};
QDUTILSINT_EXPORT void PVT_init_application_callback_functions_struct(PVT_application_callback_functions_s* functions);
// A null pointer leaves the function that was registered before.
QDUTILSINT_EXPORT void PVT_register_application_callback_functions(PVT_application_callback_functions_s* functions);

// The view then shows only these. Blanked occurrences are unblanked, and noted in the set if there is one.
QDUTILSINT_EXPORT void PVT_show_objects_in_view(tag_t view, int count, const tag_t* objects,
                                                QDS::OM::AutoSet* unblanked);
// What can't be erased is added to `failed`; without that set it is an error. Either set may be null.
QDUTILSINT_EXPORT void PVT_erase_objects_in_view(tag_t view, int count, const tag_t* objects,
                                                 QDS::OM::AutoSet* recorded, bool regenerate, QDS::OM::AutoSet* failed);
// In all views but the preview, components with their centre lines. For previews that were made with objects to hide.
QDUTILSINT_EXPORT void PVT_hide_objects(PVT_view_info_s* info, int count, const tag_t* objects);
QDUTILSINT_EXPORT void PVT_unhide_objects(PVT_view_info_s* info, bool regenerate_all);

// Brings a face, a datum axis or a datum plane to the middle, with its direction 30 degrees off the line of sight.
QDUTILSINT_EXPORT void PVT_orient_view_to_entity(PVT_view_info_s* info, tag_t entity);
// Transforms are 4x4 by rows. The view follows an object that has moved from the one to the other.
QDUTILSINT_EXPORT void PVT_orient_view_using_transforms(PVT_view_info_s* info, const double old_transform[16],
                                                        const double new_transform[16]);
QDUTILSINT_EXPORT void PVT_move_view(const double transform[16],
                                     PVT_view_info_s* info);  // from its reference orientation
