// Entries that stand for a file name it in their data.
#pragma once
#include <memory>
#include <string>

#include "corebase/sm.h"
#include "qdutilsint/palettes/palette_file.h"

inline std::string ask_entry_file(const XERCES_DOM_node* data) {
    const std::unique_ptr<char, void (*)(void*)> name(PAL_ask_node_text(PAL_ask_subnode(data, "Filename")), SM_free);
    return name ? name.get() : "";
}
