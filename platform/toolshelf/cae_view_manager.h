// Viewports, into which simulation results and plots are drawn: the views of the current layout, counted from 0.
#pragma once
#include <vector>

#include "corebase/om.h"

class PART_part;
struct QDUI_selection_s;

namespace QDS::CaeUtils {

enum LayoutKind {
    OtherLayout = 0,
    SideBySide = 1,
    UpperAndLower = 2,
    FourViews = 3,
    SixViews = 4,
    NineViews = 5,
    ThreeViews = 6,
    ThreeViewsTurned = 7,
    SixViewsTurned = 8
};
constexpr int NoViewport = -1;

// As it stands, no viewport is split. An application that splits them derives its own.
class IViewManager {
public:
    virtual ~IViewManager() = default;
    virtual int GetViewportCount() const;
    virtual int GetLayoutKind() const;
    virtual int GetViewportOfView(tag_t view) const;
    virtual int GetViewportOfSelection(const QDUI_selection_s& selection) const;  // where its last gesture was made
    virtual int GetSubviewportCount(int /*viewport*/) const { return 0; }
    virtual int GetSubviewportOfSelection(int /*viewport*/, const QDUI_selection_s&) const { return NoViewport; }
    virtual std::vector<tag_t> GetViews(int address) const;  // that are laid over each other there

    // An address is the index of a viewport, or one of these.
    struct Subviewport {
        int viewport, index;
    };
    static int EncodeSubviewportMessageAddress(int viewport, int index) { return (viewport + 1) * stride + index; }
    static Subviewport DecodeSubviewportMessageAddress(int address) { return {address / stride - 1, address % stride}; }
    static bool IsSubviewportAddress(int address) { return address >= stride; }

private:
    static constexpr int stride = 1000;
};

namespace ViewManagerUtils {
IViewManager* GetViewManager(const PART_part* part);  // null without a part
void SetViewManager(IViewManager* manager);           // it stays the caller's; null: the plain one again
}  // namespace ViewManagerUtils

}  // namespace QDS::CaeUtils
