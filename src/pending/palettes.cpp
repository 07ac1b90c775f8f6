#include "src/pending/palettes.h"

#include "src/pending/pending.h"

void PAL__window_popup_menu(TNL_thumbnail_list_s*) { pending(); }
void PAL__entry_popup_menu(TNL_thumbnail_list_s*, XERCES_DOM_node*) { pending(); }
void PAL__start_drag(TNL_thumbnail_list_s*, TNL_place_s) { pending(); }
void PAL__customize_action(const char*) { pending(); }
bool HIST_PAL_activate_history_palette() { return pending(false); }
bool ROLE_PAL_activate_roles_palette() { return pending(false); }
void HIST_PAL_record_entry(const XERCES_DOM_node*, const std::string&) { pending(); }
