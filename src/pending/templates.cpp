#include "src/pending/templates.h"

#include "src/pending/pending.h"
#include "widgetry/mt_codes.h"

int KHC_TE_LaunchTemplateDialog(KHC_TE_tree_data_t*, int, tag_t, tag_t, tag_t) { return pending<int>(MT_CANCEL); }
