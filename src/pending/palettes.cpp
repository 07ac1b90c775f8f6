#include "src/pending/palettes.h"

#include "src/pending/pending.h"

bool HIST_PAL_activate_history_palette() { return pending(false); }
bool ROLE_PAL_activate_roles_palette() { return pending(false); }
void HIST_PAL_record_entry(const XERCES_DOM_node*, const std::string&) { pending(); }
