#include "src/pending/palettes.h"

#include "src/pending/pending.h"

bool PAL__create_thumbnail_contents(PAL__window_info_s*) { return pending(false); }
void PAL__load_entries(TNL_thumbnail_list_s*, const XERCES_DOM_ctx*, bool) { pending(); }
void PAL__apply_entry(PAL__window_info_s*, XERCES_DOM_node*) { pending(); }
void PAL__customize_action(const char*) { pending(); }
