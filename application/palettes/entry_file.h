// Entries that stand for a file name it in their data.
#pragma once
#include <memory>
#include <string>

#include "corebase/sm.h"
#include "qdutilsint/palettes/palette_file.h"

// The text is copied into the result before the pointer releases it with SM_free. A missing text
// gives an empty string.
inline std::string ask_entry_file(const XERCES_DOM_node* data) {
    const std::unique_ptr<char, void (*)(void*)> name(PAL_ask_node_text(PAL_ask_subnode(data, "Filename")), SM_free);
    return name ? name.get() : "";
}

// An existing node is used again, so setting the file twice leaves one Filename node with the
// later text.
inline void set_entry_file(XERCES_DOM_ctx* palette, XERCES_DOM_node* data, const std::string& file) {
    XERCES_DOM_node* name = PAL_ask_subnode(data, "Filename");
    if (!name) {
        name = pvtbl_qdxml::create_element(palette, "Filename");
        pvtbl_qdxml::append_child(data, name);
    }
    PAL_set_node_text(palette, name, file.c_str());
}
