// The dialogs for references to expressions of other parts.
#pragma once
#include "corebase/archive.h"
#include "qdutilsint/export.h"

struct edit_exp_data_s;

// The application's command for several references at once. Given a record, it makes one in that record's part, and
// writes its name to interpart_name.
constexpr char EXP_interpart_command[] = "QDS::ExpUtilsUI::InterpartExpressions";

// The user chooses a part, and one of its expressions. With MT_OK the record's cur_formula is the reference; for an
// override it is the name to assign to, and link_object is what is overridden. Else MT_CANCEL.
QDUTILSINT_EXPORT int EXP__create_link(edit_exp_data_s* data);
// The second half of that. MT_BACK: nothing was made, and another part is to be chosen.
QDUTILSINT_EXPORT int EXP__create_single_interpart_expression(tag_t component_part, edit_exp_data_s* data);

// Redirects or deletes all references to a part, under the record's mark. True when something may have changed.
QDUTILSINT_EXPORT bool EXP__edit_link_for_expnav(edit_exp_data_s* data);
QDUTILSINT_EXPORT void EXP__edit_links_and_refresh(edit_exp_data_s* data);

QDUTILSINT_EXPORT void EXP__open_linked_for_expnav(edit_exp_data_s* data);  // loads referenced parts fully

QDUTILSINT_EXPORT bool EXP__interpart_part_filter(tag_t candidate);  // a part or a component: whether it may be chosen
