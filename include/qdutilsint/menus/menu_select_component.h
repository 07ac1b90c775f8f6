// Asking the user for components of the work part.
#pragma once
#include "corebase/om.h"
#include "qdutilsint/export.h"
#include "widgetry/dialogs/menu_answer.h"

using MENU_component_filter_t = bool (*)(bool, tag_t part);  // null takes all
constexpr int MENU_one_component = -1;                       // as the count that comes in

// Of an array that comes in, which stays the caller's, the first is chosen to begin with. The instances that go out are
// the memory manager's; there are none after Back or Cancel. `child_traversal` offers suppressed components too.
QDUTILSINT_EXPORT MENU_return_code_t MENU_select_components(char* cue, MENU_component_filter_t filter, bool include_old,
                                                            bool allow_unloaded, bool child_traversal, int* count,
                                                            tag_t** components);
