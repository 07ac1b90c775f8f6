// The parts of an entry that may be missing.
#pragma once
#include "qdutilsint/palettes/palette_file.h"

// The child of that name; a new one where there is none.
inline XERCES_DOM_node* PAL__need_subnode(XERCES_DOM_ctx* palette, XERCES_DOM_node* node, const char* name) {
    if (XERCES_DOM_node* present = PAL_ask_subnode(node, name)) return present;
    XERCES_DOM_node* added = pvtbl_qdxml::create_element(palette, name);
    pvtbl_qdxml::append_child(node, added);
    return added;
}
