// The hint of a manipulator: one display object that shows the glyph for whichever handle the pointer is over.
#pragma once
#include "qdutilsint/handles/DisplayUI_HandleHintUtililty.h"
#include "qdutilsint/handles/handle_type.h"

namespace QDS::DisplayUI {

class QDUTILSINT_EXPORT ManipulatorHandleHint {
public:
    struct HintData_s {  // the application data of a hint
        virtual ~HintData_s() = default;
        MANIP_handle_type_t handleType = MANIP_HANDLE_NONE;
        Math::Matrix3 orientation{};  // of the manipulator
        Math::Point3 position{};
        tag_t handle = NULL_TAG;  // none while the hint is hidden
    };

    virtual ~ManipulatorHandleHint() = default;

    static tag_t CreateHintDisplayObject(tag_t parent);  // none without a part
    static void DestroyHintDisplayObject(tag_t hint);    // also when its parent has taken it along
    // False where hints are switched off, or there is none.
    static bool ShowHint(int colour, tag_t hint, tag_t view, const Math::Point3& position, MANIP_handle_type_t type,
                         const Math::Matrix3& orientation, tag_t handle);
    static void HideHint(tag_t hint);

    static bool DrawHint(const DISP_OBJ_context_s& context, const Math::Point3& position, MANIP_handle_type_t type,
                         const Math::Matrix3& orientation, tag_t handle);
    static bool DrawHintCb(tag_t hint, void* data, const DISP_OBJ_context_s& context);
};

}  // namespace QDS::DisplayUI
