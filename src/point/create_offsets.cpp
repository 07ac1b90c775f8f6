// Points at an offset from `offset_base`. These leave `point` at the base.
#include "modelaid/px.h"
#include "numerix/to_zelt.h"
#include "numerix/wcs.h"
#include "scriptrec/offset.h"
#include "scriptrec/xforms.h"
#include "spacework/point_methods.h"
#include "src/point/create.h"
#include "viewkit/map.h"

using namespace QDS;
using Math::Point3, Math::Transform;
using OrvaneOpen::OffsetCollection, OrvaneOpen::PointCollection, OrvaneOpen::XformCollection;

// Makes points displaced from a base: by three typed fields, by a distance along a direction, or
// by a length or percentage along a curve. The data functions first drop their previous result, so
// `pt_tag` is back at `offset_base`, then build an offset or scalar, join it to the base and store
// the new tag in `pt_tag`. Fixing or finishing comes last, because it works on the point just
// stored. Typed values count in the displayed part's space, and the helpers here carry them into
// the work part's.
static Transform into_work_part() { return CONTEXT_ask_transform(CONTEXT_displayed_space, CONTEXT_work_space); }
// The scale is multiplied in besides applying the transform. Convert an offset once only: callers
// store the result back in `frame->offset`, and a second pass would scale it again.
static Math::Vector3 offset_in_work_part(const Math::Vector3& in_displayed_part) {
    return into_work_part().scale * into_work_part()(in_displayed_part);
}

// The result may be the base itself, and then it must not be discarded. Afterwards `pt_tag` equals
// `offset_base`, so a second call discards nothing.
static void go_back_to_base(UI_POINT_frame_s* frame) {
    if (frame->pt_tag != frame->offset_base) POINT__discard(frame, frame->pt_tag);
    frame->pt_tag = frame->offset_base;
}

static tag_t new_expression_of(const UI_POINT_frame_s* frame, const UI_POINT_offset_field_s& field) {
    return POINT__new_expression(frame, field.text, field.suffix, field.measure);
}

// ---- By three fields ----
static tag_t POINT_create_xform_from_wcs(const UI_POINT_frame_s* frame) {
    POINT__trace("POINT_create_xform_from_wcs\n");
    const bool by_view = !frame->map_view && !frame->map_cursor_to_dwg && frame->selection_view;
    const Transform at =
        by_view ? MAP_ask_view_space(frame->selection_view) : into_work_part()(Transform{wcs.origin, wcs.axes});
    tag_t transform = NULL_TAG;
    POINT__check_ja_status(XformCollection.CreateTransform.journalled(frame->part, at.origin, at.axes.x, at.axes.y,
                                                                      frame->update_option, 1.0, &transform));
    return transform;
}

// Reads three neighbouring entries of `offset_fields`, beginning at `first_field`. The field
// numbers of each kind of offset must therefore stay consecutive and in the order in which the
// operation takes its scalars.
static tag_t create_offset_of_fields(UI_POINT_frame_s* frame, UI_POINT_offset_field_t first_field) {
    tag_t scalars[3];
    for (int i = 0; i < 3; ++i) {
        const UI_POINT_offset_field_s& field = frame->offset_fields[first_field + i];
        // An existing expression is reused only while editing. In creation the field's text gives
        // a new expression, even where the field already has one.
        scalars[i] = POINT__scalar_of(frame, frame->editing && field.exp ? field.exp : new_expression_of(frame, field));
        // Angle fields go through the degree conversion before they reach the operation. Lengths
        // pass unchanged.
        if (field.measure == MEASURE_ANGLE) scalars[i] = POINT__converted(frame, scalars[i], POINT__degree);
    }
    // The operation must match the fields read above. A first field that is neither rectangular
    // nor cylindrical is taken as spherical.
    const auto& operation = first_field == UI_POINT_RECTANGULAR_FIELDS   ? OffsetCollection.CreateRectangularOffset
                            : first_field == UI_POINT_CYLINDRICAL_FIELDS ? OffsetCollection.CreateCylindricalOffset
                                                                         : OffsetCollection.CreateSphericalOffset;
    const tag_t offset = POINT__make(frame, operation, scalars[0], scalars[1], scalars[2]);

    tag_t transform = NULL_TAG;
    if (frame->coord_reference == UI_POINT_IN_WCS) {
        transform = POINT_create_xform_from_wcs(frame);
        frame->offset = offset_in_work_part(frame->offset);
    } else if (frame->coord_reference == UI_POINT_IN_WORK_PART && frame->point_view && !frame->creator_flag_d) {
        transform = POINT__make(frame, XformCollection.CreateViewTransform, frame->point_view);
    }
    // Without a transform the plain offset is the result, measured along the axes that the
    // operation itself uses.
    return transform ? POINT__make(frame, OffsetCollection.ApplyTransform, offset, transform) : offset;
}

// Chooses between an offset driven by expressions and a plain vector. A point given in a view
// shows why two flags are needed: `associative` is false but `by_expressions` is true, so it is
// built from expressions with a view transform and then fixed all the same.
static void create_by_fields(UI_POINT_frame_s* frame, UI_POINT_offset_field_t first_field) {
    const bool in_wcs = frame->coord_reference == UI_POINT_IN_WCS;
    const bool in_displayed_part = frame->coord_reference == UI_POINT_IN_DISPLAYED_PART && CONTEXT_ask_in_context();
    const bool in_view = frame->coord_reference == UI_POINT_IN_WORK_PART && frame->point_view;
    // No offset follows those frames of reference; some are only needed to get the point into its place.
    const bool associative =
        POINT__can_follow(frame, frame->picked_object) && !in_wcs && !in_displayed_part && !in_view;
    const bool by_expressions = associative || in_view;

    // The old result has to go before `pt_tag` is overwritten below, or its tag would be lost.
    go_back_to_base(frame);
    POINT__promote_lightweight(frame->part, frame->offset_base);
    tag_t offset, base;
    if (by_expressions) {
        offset = create_offset_of_fields(frame, first_field);
    } else {
        // Both are typed in the displayed part's unit, like the coordinates.
        if (in_displayed_part || (in_wcs && CONTEXT_ask_in_context()))
            frame->offset = offset_in_work_part(frame->offset);
        // Only the difference of the two points counts: from the origin to the origin plus (1, 2,
        // 0) is the vector (1, 2, 0).
        offset = POINT__make(frame, OffsetCollection.CreateOffsetFromVector, Point3(), Point3() + frame->offset);
    }
    // With the pick itself as the base, a fixed point at `frame->point` takes its place, so the
    // result does not hang on the pick. `frame->point` must still be the place of the base here.
    if (!by_expressions && frame->offset_base == frame->picked_object)
        base = POINT__make_fixed(frame, frame->point);
    else
        base = POINT__bring_in(frame, frame->offset_base);
    frame->pt_tag = POINT__make(frame, PointCollection.CreatePointFromOffset, offset, base);
    if (!associative) POINT__fix(frame);
}

// These three differ only in the run of fields they read; the `int*` is not used.
void POINT_rect_offset_data(UI_POINT_frame_s* frame, int*) { create_by_fields(frame, UI_POINT_RECTANGULAR_FIELDS); }
void POINT_cyl_offset_data(UI_POINT_frame_s* frame, int*) { create_by_fields(frame, UI_POINT_CYLINDRICAL_FIELDS); }
void POINT_sph_offset_data(UI_POINT_frame_s* frame, int*) { create_by_fields(frame, UI_POINT_SPHERICAL_FIELDS); }

// ---- Along a vector ----
static tag_t POINT__scalar_of_offset_field(const UI_POINT_frame_s* frame, UI_POINT_offset_field_t index) {
    const UI_POINT_offset_field_s& field = frame->offset_fields[index];
    // While editing, the expression that was loaded is kept, and one that differs from it gives
    // way to a new one made from the text. Outside editing an existing expression is used as it
    // is.
    const bool needs_new = !field.exp || (frame->editing && field.exp != field.loaded_exp);
    return POINT__scalar_of(frame, needs_new ? new_expression_of(frame, field) : field.exp);
}

UI_POINT_response_t POINT_vector_offset_dist_data(UI_POINT_frame_s* frame, int*) {
    POINT__trace("POINT_vector_offset_dist_data\n");
    const bool associative = POINT__can_follow(frame, frame->picked_object);
    go_back_to_base(frame);
    // Without a base `pt_tag` is null by now, and the caller is told to go on rather than that a
    // point is done.
    if (!frame->offset_base) return UI_POINT_CONTINUE;
    POINT__promote_lightweight(frame->part, frame->offset_base);

    // The expression counts only for a point that can follow its pick. Otherwise the number in
    // `vector_distance` becomes a constant.
    const tag_t distance = associative && frame->offset_fields[UI_POINT_DISTANCE_FIELD].exp
                               ? POINT__scalar_of_offset_field(frame, UI_POINT_DISTANCE_FIELD)
                               : POINT__constant(frame, frame->vector_distance);
    const tag_t offset =
        POINT__make(frame, OffsetCollection.CreateDirectionDistanceOffset, frame->offset_guide, distance);
    frame->pt_tag =
        POINT__make(frame, PointCollection.CreatePointFromOffset, offset, POINT__bring_in(frame, frame->offset_base));
    if (!associative) POINT__fix(frame);
    return UI_POINT_DONE;
}

// ---- Along a curve ----
// Where the curve was picked in the point's member view, the base is needed in the model.
static tag_t base_on_curve(UI_POINT_frame_s* frame) {
    // Answers one of four things: the base brought in as usual, a fixed point, the model point
    // behind an extracted one, or the smart base itself.
    const tag_t base = frame->offset_base;
    if (!frame->point_view || frame->point_view != DISPLAY_ask_tag_of_active_vseq(frame->gesture_vseq))
        return POINT__bring_in(frame, base);
    // The assignment inside the call is meant to last: `frame->point` moves to the typed
    // coordinates, and `POINT_curve_length_data` later measures the offset from there.
    if (!SO_is_so(base)) return POINT__make_fixed(frame, frame->point = frame->coord_values);
    const auto extract = SO_ask_parms<POINT_extract_parms>(base);
    return extract ? extract->point : base;
}

static tag_t scalar_along_curve(const UI_POINT_frame_s* frame, double distance, double percent) {
    const bool by_percent = frame->curve_offset_kind == UI_POINT_OFFSET_BY_PERCENT;
    const UI_POINT_offset_field_t field = by_percent ? UI_POINT_PERCENT_FIELD : UI_POINT_ARC_LENGTH_FIELD;
    // A percentage is turned into a share on both ways out: 25 without an expression gives the
    // constant 0.25, and with one the scalar is converted instead. An arc length stays as it is.
    if (!frame->offset_fields[field].exp) return POINT__constant(frame, by_percent ? percent / 100 : distance);
    const tag_t scalar = POINT__scalar_of_offset_field(frame, field);
    return by_percent ? POINT__converted(frame, scalar, POINT__percent) : scalar;
}

// Takes the shape as seen, moves it into the work part's space and stores it as a fixed object.
// The copy does not follow the curve it came from.
static tag_t copy_into_work_part(const UI_POINT_frame_s* frame, tag_t curve) {
    tag_t copy;
    const Zelt::Shape shape = SO_checked(Zelt::moved(PX_ask_seen_shape(curve), to_zelt(into_work_part())));
    POINT__check_ja_status(SO_create_fixed(frame->part, shape, &copy));
    return copy;
}

void POINT_curve_length_data(UI_POINT_frame_s* frame, int direction, double distance, double percent, int*) {
    POINT__trace("POINT_curve_length_data called\n");
    go_back_to_base(frame);
    // The three helpers of this function end in reverse order of declaration: the curve, the late
    // update, then the base. Moving one of them changes that order.
    const POINT_auxiliary base(frame, base_on_curve(frame));
    const POINT_late_update late(frame);
    POINT__promote_lightweight(frame->part, frame->offset_guide, frame->offset_base);

    bool is_outside = false;
    const tag_t guide = frame->offset_guide;
    // `is_outside` can become true only in context, where the mapping sets it. Out of context the
    // guide is used directly.
    const tag_t mapped = CONTEXT_ask_in_context() ? map_tag(frame->map_view, true, guide, nullptr, &is_outside) : guide;
    const POINT_auxiliary curve(frame, is_outside ? copy_into_work_part(frame, guide) : mapped);
    const tag_t scalar = scalar_along_curve(frame, distance, percent);
    // Direction 1 keeps the curve's own sense; any other value asks for the reverse.
    frame->pt_tag = POINT__make(frame, PointCollection.CreatePointAlongCurve, curve.tag, base.tag, scalar,
                                frame->curve_offset_kind == UI_POINT_OFFSET_BY_PERCENT, direction != 1);
    // A point on the fixed copy has nothing to follow, so it is finished as not associative even
    // if the guide could be followed.
    POINT__finish(frame, POINT__can_follow(frame, guide) && !is_outside);
    // The offset is measured from the finished point instead of being taken from the input: a base
    // at (1, 0, 0) and a result at (4, 4, 0) give (3, 4, 0).
    frame->offset = ES_ask_coordinates_of_point(frame->pt_tag) - frame->point;
}

// Builds straight from the stored guide and base, with no mapping, discarding or finishing. The
// scalar must agree with `curve_offset_kind`: a share for a percentage, otherwise a length.
void POINT_create_offset_on_curve(UI_POINT_frame_s* frame, tag_t scalar) {
    frame->pt_tag = POINT__make(frame, PointCollection.CreatePointAlongCurve, frame->offset_guide, frame->offset_base,
                                scalar, frame->curve_offset_kind == UI_POINT_OFFSET_BY_PERCENT, frame->offset_reverse);
}
