// How far into an assembly the user's picks reach, and what becomes of those in other parts.
#pragma once
#include "widgetry/selection/sel.h"

int SEL_ask_dialog_scope();                            // of the front dialog's selection, or else the default
const std::vector<int>& SEL_ask_current_scope_list();  // those that the user may choose from
void SEL_set_scope_and_list(int scope, std::vector<int> list);

// The user wants what is picked in other parts to be linked into the work part.
bool SEL__ask_associative_interpart_toggle();
void SEL_set_associative_interpart_toggle(bool on);

// A picked object as the work part knows it: what lies in the work component is that part's own object, or its own
// occurrence. All else stays as it is.
tag_t SEL_adjust_for_context_scope(tag_t object);
