// "Simplify Body": the designer says which faces of a body to keep, and where the kept region ends.
#pragma once
#include <vector>

#include "corebase/om.h"
#include "qdutilsint/export.h"

class FEATURE_RECORD;
namespace QDS {
struct UICOMP_simplify_body;
}

// Makes features until the user leaves. Answers the response that ended it: MT_OK or MT_CANCEL, or the number of the
// button whose own dialog was cancelled.
QDUTILSINT_EXPORT int UI_SIMPL_create_feature(QDS::UICOMP_simplify_body* command);
// Sets no mark: the caller undoes what it doesn't want. 1 for Back, 2 for Cancel, and 3 once the feature is another.
QDUTILSINT_EXPORT int UI_SIMPL_edit_feature(FEATURE_RECORD* feature, QDS::UICOMP_simplify_body* command);

// Whether to keep what was made: MT_OK, MT_BACK to try again, or MT_CANCEL.
QDUTILSINT_EXPORT int UI_SIMPL_confirm_result();
QDUTILSINT_EXPORT void UI_SIMPL_highlight_face_set(const std::vector<tag_t>& faces, bool on);
