// Blocks that ask for a point, a direction, a frame or a part. Unless they say otherwise they open nothing: their owner
// gets the picks (selection_step.h), the number of the chosen method (mtAskItemValue), and presses of buttons as
// MT_ACTIVATED. Nobody is told when the method changes: the owner asks for it at each pick, and at OK.
#pragma once
#include "qdutilsint/blocks/selection_step.h"

// Its button opens the point constructor, whose point is in the selection when the owner hears of the press.
struct BLK_SpecifyPoint : BLK_type<BLK_SpecifyPoint> {
    static constexpr const char* name = "SpecifyPoint";
    enum class Method {
        inferred,
        end_point,
        control_point,
        centre,
        intersection,
        existing_point,
        on_curve,
        on_surface,
        quadrant,
        projected,
        cursor_location
    };
    static constexpr Id<BLK_text> label{0}, tooltip{1}, bitmap{2}, cue{3};
    static constexpr Id<bool> show_constructor{4}, snap_toolbar_on_focus{6};
    static constexpr Id<BLK_bits> snap_points{5};  // of INFER_PT_method_e
    enum { constructor_item = 1, list_item };      // a callback's inner_item
};

// Its button opens the vector constructor. When the owner hears of the press, the new direction, which is internal
// (spacework/so.h), is the one selected object.
struct BLK_SpecifyVector : BLK_type<BLK_SpecifyVector> {
    static constexpr const char* name = "SpecifyVector";
    enum class Method {
        inferred,
        two_points,
        at_angle,
        along_curve,
        on_curve,
        face_normal,
        plane_normal,
        datum_axis,
        xc,
        yc,
        zc,
        minus_xc,
        minus_yc,
        minus_zc
    };
    static constexpr Id<BLK_text> label{0}, tooltip{1}, bitmap{2}, cue{3};  // tooltip and bitmap: the constructor's
    static constexpr Id<bool> show_reverse_direction{4};
    enum { constructor_item = 1, reverse_direction_item = 3 };
};

// Its button opens the coordinate-system constructor, whose internal result becomes the one selected object.
struct BLK_SpecifyCsys : BLK_type<BLK_SpecifyCsys> {
    static constexpr const char* name = "SpecifyCsys";
    static constexpr Id<BLK_text> label{0}, tooltip{1}, bitmap{2}, cue{3};  // tooltip and bitmap: the constructor's
    enum { constructor_item = 1 };
};

struct BLK_SpecifyPlane : BLK_type<BLK_SpecifyPlane> {
    static constexpr const char* name = "SpecifyPlane";
    static constexpr Id<BLK_text> label{2}, cue{5};
    static constexpr Id<bool> show_constructor{0};
    static constexpr Id<int> method{1};
    enum { constructor_item = 1, list_item };
};

struct BLK_SpecifyAxis : BLK_type<BLK_SpecifyAxis> {
    static constexpr const char* name = "SpecifyAxis";
    enum { vector_item, point_item };
};

struct BLK_SelectPart : BLK_type<BLK_SelectPart> {
    static constexpr const char* name = "SelectPart";
    static constexpr Id<BLK_text> loaded_parts_label{0}, recent_parts_label{1};
    static constexpr Id<bool> show_recent_parts{2}, show_open_part{3}, show_select_part{4};
    enum { selection_item, loaded_parts_item, recent_parts_item, open_item };
};
