/*
 * Answers questions about links between parts. All but IsWorkpartOccScope log their name, and
 * those with a result give NULL_TAG, false or an emptied set, so a caller finds no link whatever
 * it asks about.
 */
#include "src/pending/interpart.h"

#include "src/pending/pending.h"

namespace QDS::UI::Comp {
tag_t GetInterpartParentOfLinkedEntity(UICOMP*, tag_t) { return pending(NULL_TAG); }
bool IsOutputOfPlexaOnFlyLCC(UICOMP*, tag_t) { return pending(false); }
tag_t GetInterpartParentFromLccOutput(UICOMP*, tag_t) { return pending(NULL_TAG); }
tag_t GetInterpartParentFromLinkFaceOutput(UICOMP*, tag_t) { return pending(NULL_TAG); }
tag_t GetInterpartParentFromLinkBodyOutput(UICOMP*, tag_t) { return pending(NULL_TAG); }
void GetLinkFaceOutputsFromParent(UICOMP*, tag_t, std::set<tag_t>& outputs) { outputs = pending<std::set<tag_t>>(); }
void GetLinkBodyOutputsFromParent(UICOMP*, tag_t, std::set<tag_t>& outputs) { outputs = pending<std::set<tag_t>>(); }
void GetLCCOutputsFromParent(UICOMP*, tag_t, std::set<tag_t>& outputs) { outputs = pending<std::set<tag_t>>(); }

// Decides from the number alone and logs nothing: 10 is in the set and gives true, 12 isn't and
// gives false.
bool InterpartSOUtilities::IsWorkpartOccScope(int scope) {
    return std::set{3, 10, 11, 14}.contains(scope);  // those that reach into the work part's components
}
bool InterpartSOUtilities::IsInterpartTag(QDUI_selection_s*, tag_t) { return pending(false); }
// accept keeps the value the caller gave it, so set it before the call.
void InterpartSOUtilities::SelectionFilter(QDUI_selection_s*, tag_t, bool*) { pending(); }
tag_t InterpartSOUtilities::DoInterPartCopy(QDUI_selection_s*, void*, tag_t, bool, bool) { return pending(NULL_TAG); }
}  // namespace QDS::UI::Comp
