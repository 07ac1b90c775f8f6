// What the owner of a selection decides about it as a whole.
#pragma once
#include "widgetry/selection/sel.h"

namespace QDS::SEL {

class ISelectionHelper {
public:
    virtual bool IsInterpartSelectionAllowed() const { return true; }
    virtual int GetDefaultScope() const { return SEL_SCOPE_DEFAULT; }  // where the selection has none of its own
    // An exclusive selection leaves no gesture to those beside it (git_side.h).
    virtual bool IsExclusiveSelection() const { return false; }
    virtual bool IsExclusiveForSnap() const { return false; }
    virtual bool IsExclusiveForDrag() const { return false; }
    virtual ~ISelectionHelper() = default;
};

}  // namespace QDS::SEL
