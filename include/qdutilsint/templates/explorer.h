// Starting the Template Explorer on the work part, or the parameter dialog alone where its template has no others below
// it.
#pragma once
#include "corebase/om.h"
#include "qdutilsint/export.h"

QDUTILSINT_EXPORT void KHC_TE_do_template_explorer();

// Each shows just the parameter dialog. Those who only follow the template's wish get false when it doesn't apply; the
// reuse library gets the dialog's response, or 0.
QDUTILSINT_EXPORT bool KHC_TE_simplified_template();
QDUTILSINT_EXPORT int KHC_TE_template_dialog_from_reuse();

// What the root template wants; false, or empty, while none is known.
QDUTILSINT_EXPORT bool KHC_TE_useQuickAccess();
QDUTILSINT_EXPORT bool KHC_TE_useForceQuickAccess();  // the parameter dialog, whatever is below it
QDUTILSINT_EXPORT bool KHC_TE_useDropPosition();
QDUTILSINT_EXPORT bool KHC_TE_autoConstrain();
QDUTILSINT_EXPORT const char* KHC_TE_getHelpLabel();  // these belong to the template's node
QDUTILSINT_EXPORT const char* KHC_TE_getHelpURL();
QDUTILSINT_EXPORT const char* KHC_TE_getHelpImage();
QDUTILSINT_EXPORT bool KHC_TE_isHelpDefined();  // a label alone is no help

QDUTILSINT_EXPORT bool KHC_TE_useDeepCopy(tag_t part);  // only of managed parts
