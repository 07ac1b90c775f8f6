// Warnings before features are deleted that stand for whole modules of a part.
#pragma once
#include "featurecore/frec.h"
#include "widgetry/selection/sel_list.h"

namespace QDS::ModlFeatureUI {

enum { Stop = 2, GoOn = 3 };
// They ask when the selection holds such a feature, and then tell which it is.
int WarnForDeletePartModule(const SEL_list_s* selection, FEATURE_RECORD** feature);
int WarnForDeleteDesignGroup(const SEL_list_s* selection, FEATURE_RECORD** feature);

}  // namespace QDS::ModlFeatureUI
