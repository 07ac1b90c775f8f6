// The parameters of one template, edited where its component stands. Meanwhile the component shows the reference set
// that the template asks for, and the displayed part its layers and its view.
#pragma once
#include "qdutilsint/templates/nodes.h"

constexpr int KHC_TE_other_units = -3;  // the template may not be mixed with the displayed part's; the user was told

// Answers the response of the dialog, the command QDS::UI::Comp::JQcomp. All changes are one step for the user's undo.
QDUTILSINT_EXPORT int KHC_TE_LaunchTemplateDialog(KHC_TE_tree_data_t* node, int application, tag_t root_part,
                                                  tag_t work_part, tag_t work_occurrence);

// Each as the template has it, and as it was before.
QDUTILSINT_EXPORT void KHC_TE_setLayers(KHC_TE_tree_data_t* node, bool on);
QDUTILSINT_EXPORT void KHC_TE_setView(KHC_TE_tree_data_t* node, bool on);
