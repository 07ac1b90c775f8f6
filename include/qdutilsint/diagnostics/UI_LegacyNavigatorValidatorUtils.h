// Prints what a tree shows as the text that automated tests compare (scriptrec/jam.h): its shown columns and, node by
// node, the data of all or of the selected ones.
#pragma once
#include "qdutilsint/nav/UI_TreeTextPathMacroHandler.h"

namespace QDS::UI {

class QDUTILSINT_EXPORT LegacyNavigatorValidatorUtils {
public:
    static void PrintTestData(const char* name, ITreeColumnHandler* columns, TL_tree_list* tree);

protected:
    static void PrintNodeData(TL_tree_list* tree, TL_item_s* item, int index);  // index: from 1
};

}  // namespace QDS::UI
