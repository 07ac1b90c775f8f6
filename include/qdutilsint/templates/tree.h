// The rows of the Template Explorer: each template below the one that lists it, with its attributes, what its checks
// say, and whether its part is locked.
#pragma once
#include "qdutilsint/templates/nodes.h"
#include "widgetry/trees/easytl_app.h"

enum KHC_TE_row_kind_e {    // the marks of the rows
    KHC_TE_unused_row = 1,  // a template whose parameters were never given
    KHC_TE_used_row = 2,
    KHC_TE_input_row = 3,
    KHC_TE_output_row = 4,
    KHC_TE_input_output_row = 5
};

// Rows go by the ids of their nodes. The first column has the label, the next ones are for the value and the lock.
QDUTILSINT_EXPORT void KHC_TE_buildTree(QDS::EASYTL_app* app, bool with_attributes, bool without_values);
QDUTILSINT_EXPORT void KHC_TE_setStatus(QDS::EASYTL_app* app, KHC_TE_tree_data_t* node);  // asks for the lock again

// ---- Asking again, for the nodes alone ----
// A check says "unknown" as long as the template has no instance.
QDUTILSINT_EXPORT JA_VALIDATION_result KHC_TE_determineCheckStatus(KHC_TE_tree_data_t* node);
QDUTILSINT_EXPORT void KHC_TE_determineChildCheckStatus(KHC_TE_tree_data_t* node);  // its own, and of its attributes
QDUTILSINT_EXPORT void KHC_TE_determineChildValues(KHC_TE_tree_data_t* node);       // of its attributes
QDUTILSINT_EXPORT void KHC_TE_askForCheckInformation(unsigned id);                  // for what that rule does
QDUTILSINT_EXPORT void KHC_TE_checkInstances(KHC_TE_tree_data_t* node);
QDUTILSINT_EXPORT void KHC_TE_checkAllInstances();  // of those that show all their occurrences

QDUTILSINT_EXPORT bool KHC_TE__is_attribute_visible(const KHC_TE_tree_data_t& attribute);  // as its rule says

// ---- Where it is in the displayed part ----
QDUTILSINT_EXPORT void KHC_TE_getHighlightObject(unsigned id, int* count, tag_t** occurrences);  // SM_free
// The part's component that suits the work component best, and the one around it; none without one that is shown. The
// two parts are given as such or as occurrences of theirs.
QDUTILSINT_EXPORT void KHC_TE_find_best_occurrence(tag_t root, tag_t part, tag_t* occurrence, tag_t* parent);
