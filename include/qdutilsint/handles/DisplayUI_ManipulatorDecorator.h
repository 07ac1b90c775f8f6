// The one look of all manipulators. Whoever makes their display objects asks a decorator for shapes and sizes, and then
// has it decorate them. While the decorations of CSYS_manipulator_style are off, objects and values stay plain.
#pragma once
#include "qdutilsint/handles/csys_disp_obj.h"

namespace QDS::DisplayUI {

constexpr int wrong_display_object = 925053;  // is raised for an object of another type than a function is for

class QDUTILSINT_EXPORT ManipulatorDecorator {
public:
    virtual ~ManipulatorDecorator() = default;

    virtual void DecorateAxisAnimationObject(tag_t axis) const;  // a bar or a line, which becomes a pipe
    virtual void DecorateDynamicCsysAxisBar(tag_t axis) const;   // one that keeps its methods
    // With the decorations and the style of the object's own data.
    virtual void DecorateCSYSDisplayObject(tag_t csys, CSYS_disp_obj_geom_decorations_t& decorations,
                                           CSYS_disp_obj_decorations_style_e& style) const;
    virtual void DecorateHandle(tag_t handle) const;
    // Any array, and any tag, may be null.
    virtual void DecorateManipulatorAnimationObjects(tag_t origin, const tag_t translation_handles[3],
                                                     const tag_t rotation_handles[3], const tag_t axes[3]) const;

    virtual int GetHandleColor() const;
    virtual int GetOriginHandleShape(bool solid) const;
    virtual int GetOriginHandleSize() const { return DISP_OBJ_large; }
    virtual int GetRotationHandleSize() const { return DISP_OBJ_medium; }
    virtual int GetTranslationHandleSize() const { return DISP_OBJ_large; }
    virtual double OverrideArcRadius(double inches) const;
    virtual double OverrideAxisLength(double inches) const;

    bool UseDecorations() const;
};

}  // namespace QDS::DisplayUI
