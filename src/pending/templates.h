// Placing templates, and the dialog for their parameters.
#pragma once
#include "qdutilsint/templates/nodes.h"

struct KHC_TE_part_attributes_s {  // of a template's file
    bool family_member = false, clones = false;
    std::string reference_set;
};
KHC_TE_part_attributes_s KHC_TE_get_part_attributes(const std::string& file);

QDS::Math::Transform KHC_TE_buildOrigin(const QDS::Math::Point3& point);  // of a component that is dropped there
void KHC_TE_move_component(tag_t instance, const std::string& reference_set, const QDS::Math::Transform& target);
void KHC_TE__redefine_constraints(tag_t component);

bool KHC_TE_is_clone_pending();  // a template's files are to be copied before they are edited
int KHC_TE_execute_rename_assembly(bool reopen);

int KHC_TE_LaunchTemplateDialog(KHC_TE_tree_data_t* node, int application, tag_t root_part, tag_t work_part,
                                tag_t work_occurrence);  // its response, or -3 for other units
void KHC_TE_set_work_part_back();
