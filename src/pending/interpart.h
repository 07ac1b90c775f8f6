/*
 * Declares queries that trace linked objects to their parents in other parts and back, along with
 * helpers for selection. The parent queries return a single tag, NULL_TAG for none, while the
 * output queries replace the contents of the caller's set.
 */
#pragma once
#include "qdutilsint/services/library_interfaces.h"

struct QDUI_selection_s;

namespace QDS::UI::Comp {
tag_t GetInterpartParentOfLinkedEntity(UICOMP* block, tag_t target);
bool IsOutputOfPlexaOnFlyLCC(UICOMP* block, tag_t target);
tag_t GetInterpartParentFromLccOutput(UICOMP* block, tag_t output);
tag_t GetInterpartParentFromLinkFaceOutput(UICOMP* block, tag_t output);
tag_t GetInterpartParentFromLinkBodyOutput(UICOMP* block, tag_t output);
void GetLinkFaceOutputsFromParent(UICOMP* block, tag_t source, std::set<tag_t>& outputs);
void GetLinkBodyOutputsFromParent(UICOMP* block, tag_t source, std::set<tag_t>& outputs);
void GetLCCOutputsFromParent(UICOMP* block, tag_t source, std::set<tag_t>& outputs);

// The members are static, so no instance is needed and none carries state between calls.
struct InterpartSOUtilities {
    static bool IsWorkpartOccScope(int scope);
    static bool IsInterpartTag(QDUI_selection_s* selection, tag_t object);
    static void SelectionFilter(QDUI_selection_s* selection, tag_t object, bool* accept);
    static tag_t DoInterPartCopy(QDUI_selection_s* selection, void* filter_data, tag_t object, bool associative,
                                 bool flag);
};
}  // namespace QDS::UI::Comp
