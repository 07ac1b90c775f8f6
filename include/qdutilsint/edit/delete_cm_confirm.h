// What the user is asked before objects are deleted. Nothing here deletes: the caller does, or stops.
#pragma once
#include "corebase/om_set.h"
#include "qdutilsint/export.h"

class FEATURE_RECORD;
class SEL_list_s;

// Any other answer is the response with which the user left the notification.
enum DELETE_CM_answer_e {
    DELETE_CM_go_on = -2,
    DELETE_CM_stop = -3,
    DELETE_CM_not_notified = 9999  // the preference is off, and nothing was asked
};

// Tells what goes with the objects and those of object_set, and asks. Any set may be null.
//   sketch_curves        curves that take constraints along
//   extra_tags           go too, but count for the product interface only
//   after_edit           it has happened already, so the user is only informed
//   body_tags            what the user has picked; the bodies among them go knowingly
//   ask_child_features   ends with that question, where there is anything to tell
QDUTILSINT_EXPORT int DELETE_CM_confirm_delete(int object_count, QDS::OM::Object** objects, QDS::OM::Set* object_set,
                                               QDS::OM::Set* sketch_curves, QDS::OM::Set* extra_tags, bool after_edit,
                                               int body_count, unsigned int* body_tags, bool ask_child_features);

// After an edit that can still be undone: asks the same about those of a body's faces and edges that it has taken off.
QDUTILSINT_EXPORT bool DELETE_CM_confirm_removed(const std::vector<tag_t>& pieces);

// Records Yes or No with the update (DELETE_CM_options) and goes on; Cancel stops.
QDUTILSINT_EXPORT int DELETE_CM_confirm_delete_child_features(bool ask);

// Asks about the feature groups, part modules and design groups in a selection. 3 to go on, 2 to stop.
QDUTILSINT_EXPORT int ProcessDeleteFsetAndDerivedFeature(SEL_list_s* selection, FEATURE_RECORD** feature);

namespace QDS::ModlUI {
QDUTILSINT_EXPORT void SetUpdateButtons(bool off);  // those of the menu bar that update the model
}
