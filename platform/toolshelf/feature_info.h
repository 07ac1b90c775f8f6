// What listings say of features, and of how parts hang together through them; by way of the listing window (listwin.h).
#pragma once
#include "featurecore/frec.h"

enum INFO_feature_mode_e {
    INFO_feature_all = 0,
    INFO_feature_expressions = 1,
    INFO_feature_parameters = 2,  // the faces, edges and bodies that it stands on, and as what
    INFO_feature_dependencies = 3,
    INFO_features_in_body = 4
};
void JAUTL_FEATURE_INFO_output_feature_info(FEATURE_RECORD* feature, int mode = INFO_feature_all);

void INFO_list_child_parts(tag_t part);   // the open ones that have links of its geometry
void INFO_list_parent_parts(tag_t part);  // those from which it has links, with their files
void INFO_list_feature_update_status(tag_t part);
