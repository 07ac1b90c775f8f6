// While the model update is delayed: what the user is told when a change updates features all the same, or when the
// delay can't work yet.
#pragma once
#include "corebase/om.h"
#include "qdutilsint/export.h"

namespace QDS::ModlUtilsUI {

QDUTILSINT_EXPORT void ShowIncompatiblePmarkMessageIfRequired();
QDUTILSINT_EXPORT void ShowUpdateDescendentsMessageForDelete();  // between logging what is deleted and the update
QDUTILSINT_EXPORT void ShowUpdateDescendentsMessageForEdit();
// The part with features that have to be built once before they can wait: the work part, or during an update that of
// the first such feature which it has seen. None when there is none.
QDUTILSINT_EXPORT tag_t FindPartWithIncompatiblePmarks();

}  // namespace QDS::ModlUtilsUI
