/*
 * Lets journals carry out a template copy by calling the clone object itself, and renders such an
 * object as the text of its items' files, in their order.
 */
#include "scriptrec/tooling.h"

std::string JAM_text(const KRU_clone& clone) {
    std::vector<std::string> files;
    for (const KRU_clone_item_s& item : clone.AskItems()) files.push_back(item.file);
    return JAM_text(files);
}

static int execute(KRU_clone& clone) { return clone.Execute(); }

namespace OrvaneOpen::Tooling {
const CloneObjectClass CloneObject{{"OrvaneOpen.Tooling.CloneObject.Execute", execute}};
}
