// For a dialog's selection that may reach into other parts of the assembly.
#pragma once
#include "corebase/archive.h"
#include "qdutilsint/export.h"

struct QDUI_selection_s;

namespace QDS::UI::Comp {

class QDUTILSINT_EXPORT InterpartSOUtilities {
public:
    virtual ~InterpartSOUtilities() = default;

    static bool IsWorkpartOccScope(int scope);  // it lets the work part use its own components without links
    static bool IsInterpartTag(QDUI_selection_s* selection, tag_t object);  // the work part can't use it as it is
    static void SelectionFilter(QDUI_selection_s* selection, tag_t object, bool* accept);  // may only clear the flag
    // Links the object into the work part, by the current block's manager, and puts the copy in its place in the
    // selection. Answers the copy as the selection would pick it, or none.
    static tag_t DoInterPartCopy(QDUI_selection_s* selection, void* filter_data, tag_t object, bool associative,
                                 bool reserved);

private:
    InterpartSOUtilities() = default;
};

}  // namespace QDS::UI::Comp
