// Hints: small arrows beside the handle under the pointer, which tell how it can be dragged. A hint is a display object
// that is made hidden, given a draw method that calls one of the glyphs here, and shown where it is needed.
#pragma once
#include "numerix/transform.h"
#include "qdutilsint/export.h"
#include "viewkit/disp_obj.h"

namespace QDS::DisplayUI {

class QDUTILSINT_EXPORT HandleHintUtililty {
public:
    static constexpr int owner = 60;
    static constexpr int no_write_privilege = 925054;
    struct HandleHintSettings_s {
        virtual ~HandleHintSettings_s() = default;
        double scale = 0.75;  // of all glyphs; from 0.25 to 2
    };

    virtual ~HandleHintUtililty() = default;

    // In the object's part, else in the displayed one; none without either. Object and parent may be null.
    static tag_t CreateHintDisplayObject(const OM::Object* object, tag_t parent, void* appl_data);
    static void DestroyHintDisplayObject(tag_t hint);
    // What is no index of the palette stands for GetHintColor().
    static void ShowHint(int colour, tag_t hint, const DISP_OBJ_views_of_interest_s& views);
    static void ShowHint(int colour, tag_t hint, tag_t view);  // none: in all

    // ---- Glyphs. The transform may be null; the offset is that of ComputeHintOffset. ----
    // Forth and back, beyond the handle.
    static bool DrawLinearHint(const DISP_OBJ_context_s& context, const Math::Transform* transform,
                               const Math::Point3& location, const Math::Vector3& direction, double offset);
    // To both sides of it.
    static bool DrawPointOnPathHint(const DISP_OBJ_context_s& context, const Math::Transform* transform,
                                    const Math::Point3& location, const Math::Vector3& direction, double offset);
    // A cross in the plane of the screen; the first direction decides how it lies.
    static bool DrawPointHint(const DISP_OBJ_context_s& context, const Math::Transform* transform,
                              const Math::Point3& location, const Math::Vector3& first, const Math::Vector3& second,
                              double offset);
    // An arrow that turns back: it can be flipped.
    static bool DrawVectorHint(const DISP_OBJ_context_s& context, const Math::Transform* transform,
                               const Math::Point3& location, const Math::Vector3& direction, double offset);
    // To both sides on the circle about the orientation's Z. The handle lies at the angle from its X, in radians.
    static bool DrawAngularHint(const DISP_OBJ_context_s& context, const Math::Transform* transform,
                                const Math::Matrix3& orientation, const Math::Point3& centre,
                                const Math::Point3& location, const Math::Vector3& tangent, double angle);
    static double ComputeHintOffset(int handle_subtype, int size);  // in inches: what keeps a glyph clear of its handle

    // ---- Settings ----
    static int GetHintColor();
    static bool IsHandleHintEnabled();
    static void GetHintSettings(HandleHintSettings_s& settings);
    // Undo takes these back. They raise no_write_privilege unless QDII_DISPLAY_DEBUG was enabled at the first call.
    static void SetHintSettings(const HandleHintSettings_s& settings);
    static void ResetHintSettings();
};

}  // namespace QDS::DisplayUI
