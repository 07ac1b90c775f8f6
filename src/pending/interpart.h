#pragma once
#include "qdutilsint/services/library_interfaces.h"

namespace QDS::UI::Comp {
tag_t GetInterpartParentOfLinkedEntity(UICOMP* block, tag_t target);
bool IsOutputOfPlexaOnFlyLCC(UICOMP* block, tag_t target);
tag_t GetInterpartParentFromLccOutput(UICOMP* block, tag_t output);
tag_t GetInterpartParentFromLinkFaceOutput(UICOMP* block, tag_t output);
tag_t GetInterpartParentFromLinkBodyOutput(UICOMP* block, tag_t output);
void GetLinkFaceOutputsFromParent(UICOMP* block, tag_t source, std::set<tag_t>& outputs);
void GetLinkBodyOutputsFromParent(UICOMP* block, tag_t source, std::set<tag_t>& outputs);
void GetLCCOutputsFromParent(UICOMP* block, tag_t source, std::set<tag_t>& outputs);
}  // namespace QDS::UI::Comp
