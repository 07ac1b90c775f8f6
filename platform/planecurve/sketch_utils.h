// What the sketcher offers to other libraries, through corebase/interfaces.h. It may be missing.
#pragma once
#include "corebase/om.h"

namespace QDS::SketchUI {

class ISketchUtils {
public:
    virtual ~ISketchUtils() = default;
    virtual tag_t AskActiveSketch() = 0;
    virtual int AskSketchType(tag_t sketch) = 0;  // 0: one that is never left for an operation on the part's file
    virtual bool IsDraftingSketch(tag_t sketch) = 0;
    virtual void ActivateSketch(tag_t sketch, bool mark_modified) = 0;
    virtual int DeactivateSketch(tag_t sketch) = 0;  // 0, or an error code
    virtual bool IsEditingDefiningSection() = 0;
    virtual void EndCommand(const char* command, int response) = 0;
    // Tells the user of those dimensions among them that automatic ones will replace.
    virtual void ReplacingDimsWithAutoDimWarning(const std::vector<tag_t>& /*deleted*/) {}
};

}  // namespace QDS::SketchUI
