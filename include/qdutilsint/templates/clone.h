// Copies of templates, so that nobody edits the library's own: the part, those of its components that say "MWK_CLONE",
// and its drawings.
#pragma once
#include "corebase/om.h"
#include "qdutilsint/export.h"

class KRU_clone;

// Prepares the copy of the work part, which was opened or placed from this file, and makes it unless the simulation
// library wants to wait. These two answer 0, or an error code once the user has been told.
QDUTILSINT_EXPORT int KHC_TE_rename_assembly(const char* file, bool reopen);
// Makes a prepared copy, and puts it in the place of the template: of the work component, or of the displayed part.
// With `reopen` it is only opened.
QDUTILSINT_EXPORT int KHC_TE_execute_rename_assembly(bool reopen);
QDUTILSINT_EXPORT void KHC_TE_clean_up_rename_objects();  // no copy is wanted any more

QDUTILSINT_EXPORT KRU_clone* KHC_TE_get_clone_object();  // null unless a copy is prepared
QDUTILSINT_EXPORT tag_t KHC_TE_get_cpd_part_tag();       // the copy, or the part of which one is prepared
QDUTILSINT_EXPORT tag_t KHC_TE_get_original_work_part();
QDUTILSINT_EXPORT void KHC_TE_set_value_from_replacement_dialog(bool replaces);  // a prepared copy is of all its files
