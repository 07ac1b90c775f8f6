// Templates from the reuse library: placing one in the work part, or opening it. The Template Explorer starts on what
// was placed. Each tells the user of an error, answers none, and leaves the session as it was.
#pragma once
#include <array>
#include <string>

#include "corebase/om.h"
#include "corebase/text.h"
#include "qdutilsint/export.h"

struct KRUNAV_drag_data_s {  // what the library knows of the template that is dropped
    std::string file, library_entry;
    std::array<std::string, 3> element_types;
    bool no_explorer = false;  // it is only placed
    std::string database_id;
};

// The point is in the work part. With a coordinate system, the component stands as that does. Without a target part,
// the template is opened.
QDUTILSINT_EXPORT tag_t KHC_TE_drop_cb(KRUNAV_drag_data_s* record, tag_t csys, const double point[3], tag_t target_part,
                                       bool deferred);
QDUTILSINT_EXPORT tag_t KHC_TE__drop_template(KRUNAV_drag_data_s* record, tag_t csys, const double point[3],
                                              tag_t target_part, bool deferred, bool routing_drop, bool no_routing);
// As the displayed part. Where a template is cloned, that is its copy.
QDUTILSINT_EXPORT tag_t KHC_TE__open_template(const char* file, bool clones);
QDUTILSINT_EXPORT void KHC_TE_get_part_attributes(const char* file, bool* family_member, bool* clones,
                                                  std::string* reference_set);
QDUTILSINT_EXPORT int KHC_TE__drop_cleanup();

// ---- Places, as 4x4 matrices by rows, with the origin in the last column ----
// At a point of the work part, and as the displayed part stands.
QDUTILSINT_EXPORT void KHC_TE_buildOrigin(const double point[3], double transform[16]);
QDUTILSINT_EXPORT int KHC_TE_promptForOrigin(const char* prompt, double transform[16]);  // the response
// To where that is in its parent, by the place that the reference set has in the component's part.
QDUTILSINT_EXPORT void KHC_TE_move_component(tag_t instance, const QDS::UString& reference_set,
                                             const double target[16]);

// ---- Positioning ----
enum JA_AddReusablePart_position_method : int {};
QDUTILSINT_EXPORT JA_AddReusablePart_position_method KHC_TE_queryPositioningTypeFromIndex(int index);  // or -1
QDUTILSINT_EXPORT bool KHC_TE_hasRememberedConstraints();  // the work component's part
QDUTILSINT_EXPORT void KHC_TE__redefine_constraints(tag_t component);

// ---- Errors ----
QDUTILSINT_EXPORT void KHC_TE__report_error(int error);  // nothing for one without a text
QDUTILSINT_EXPORT void KHC_TE__error_dialog(const std::string& message);
QDUTILSINT_EXPORT void KHC_TE_interactive_error(int error, const char*, const char*);
