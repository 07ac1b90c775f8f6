// The dialog for a template's parameters.
#pragma once
#include "qdutilsint/templates/nodes.h"

int KHC_TE_LaunchTemplateDialog(KHC_TE_tree_data_t* node, int application, tag_t root_part, tag_t work_part,
                                tag_t work_occurrence);  // its response, or -3 for other units
