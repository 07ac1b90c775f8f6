// Taking back what the creators have made.
#include <set>

#include "scriptrec/update.h"
#include "src/point/create.h"

using namespace QDS;
using OrvaneOpen::PointCollection;

// Takes apart a point made for a frame, with the expressions behind its numbers, and spares what
// the frame still refers to. Deletions run while the frame's inputs are held, so the frame must
// still name what is to survive and must have let go of what is to go. POINT__drop_number,
// POINT__fix and the point deletions pass through undefine, which lists the expressions, runs the
// action and then clears up. The held list records just those inputs for which setting the hold
// answered false, and only these are released at the end.
POINT_inputs_held::POINT_inputs_held(const UI_POINT_frame_s* frame, tag_t another) {
    for (const tag_t input : {frame->picked_object, frame->picked_object2, frame->reference_object, frame->offset_base,
                              frame->offset_guide, frame->between_points[0], frame->between_points[1],
                              frame->curve_ref_point, frame->point_tag, frame->pt_tag, another})
        if (input && !SO_set_hold_state(input, true)) m_held.push_back(input);
}
POINT_inputs_held::~POINT_inputs_held() {
    for (const tag_t input : m_held) SO_set_hold_state(input, false);
}

// The tag may be one of the frame's own inputs: UI_POINT__calc_curve_point passes the picked curve
// itself when that is no section. The hold is there to keep such an input through the deletion.
POINT_auxiliary::~POINT_auxiliary() {
    const POINT_inputs_held held(frame);
    SO_delete_if_unused(tag);
}

static std::set<tag_t> expressions_of_fields(const UI_POINT_frame_s* frame) {
    std::set<tag_t> expressions{frame->parm_exp,  frame->u_exp,       frame->v_exp,
                                frame->angle_exp, frame->percent_exp, frame->point_exp};
    expressions.insert(std::begin(frame->coord_field_exp), std::end(frame->coord_field_exp));
    for (const UI_POINT_offset_field_s& field : frame->offset_fields) expressions.insert(field.exp);
    return expressions;
}

static bool is_number(tag_t object) {
    const int type = RM_ask_entity_type(object);
    return type == RM_scalar || type == RM_offset;
}

// Those of the point's own numbers, that is, not of the points that it stands on.
static void add_expressions(tag_t object, std::set<tag_t>& expressions) {
    for (const tag_t parent : SO_ask_parents(object)) {
        if (RM_ask_entity_type(parent) == RM_expression) expressions.insert(parent);
        // The search climbs only through internal scalars and offsets. An expression two scalars
        // up is found, but one behind a base point is not, since a point fails is_number.
        if (is_number(parent) && SO_IsSoInternal(parent)) add_expressions(parent, expressions);
    }
}

// The expressions that were made for this one attempt go along, or every retyped number would leave one behind.
static void undefine(const UI_POINT_frame_s* frame, tag_t point, const std::function<void()>& action) {
    // The list must be complete before the action runs, because a deleted point can no longer be
    // asked for its parents.
    std::set<tag_t> expressions;
    add_expressions(point, expressions);
    const POINT_inputs_held held(frame);
    action();
    // The fields are read after the action, so an expression that a field still shows at that
    // moment is kept, even if the point has gone.
    const std::set<tag_t> still_shown = expressions_of_fields(frame);
    for (tag_t expression : expressions)
        if (!still_shown.contains(expression)) POINT__delete_unused_expression(&expression);
}

void POINT__drop_number(const UI_POINT_frame_s* frame, tag_t input) {
    if (is_number(input)) undefine(frame, input, [&] { SO_delete_if_unused(input); });
}

void POINT_removeParameters(tag_t point) {
    if (point)
        POINT__check_ja_status(PointCollection.RemoveParameters.journalled(PART_ask_part_of_object(point), point));
}

void POINT__fix(UI_POINT_frame_s* frame) {
    undefine(frame, frame->pt_tag, [&] { POINT_removeParameters(frame->pt_tag); });
}

// Being internal is not enough: the picked point and the point being edited are never the frame's
// to delete.
static bool is_own(const UI_POINT_frame_s* frame, tag_t point) {
    return RM_is_entity(point) && SO_IsSoInternal(point) && point != frame->picked_object && point != frame->point_tag;
}

void POINT__discard(UI_POINT_frame_s* frame, tag_t point) {
    if (is_own(frame, point))
        undefine(frame, point, [&] { POINT__check_ja_status(OrvaneOpen::Update.DeleteObject.journalled(point)); });
}

static bool stands_on_point_or_direction(tag_t point) {
    return std::ranges::any_of(SO_ask_parents(point), [](tag_t parent) {
        const int type = RM_ask_entity_type(parent);
        return type == RM_point || type == RM_direction;
    });
}

void POINT_delete_point(UI_POINT_frame_s* frame, tag_t point) {
    if (!point || !frame->in_dialog || point == frame->picked_object || point == frame->point_tag) return;
    // DeletePoint is used only for a smart point outside editing that has no point or direction
    // among its parents. The others go through POINT__discard.
    if (frame->editing || !SO_is_so(point) || stands_on_point_or_direction(point))
        POINT__discard(frame, point);
    else if (is_own(frame, point))
        undefine(frame, point,
                 [&] { POINT__check_ja_status(PointCollection.DeletePoint.journalled(frame->part, point)); });
    if (frame->offset_base == point) frame->offset_base = NULL_TAG;
}

void POINT_delete_old_point(UI_POINT_frame_s* frame) {
    const tag_t point = frame->pt_tag;
    if (!frame->in_dialog || point == frame->picked_object || point == frame->point_tag) return;
    POINT_delete_point(frame, point);
    frame->pt_tag = NULL_TAG;
}

void POINT_delete_offset_base_point(UI_POINT_frame_s* frame) {
    // The frame lets go of the base first, or the hold below would protect it. If the base is also
    // the current point, pt_tag is cleared as well, so that POINT_delete_old_point does not take
    // it. The current point goes before the base, because it may stand on it.
    const tag_t base = std::exchange(frame->offset_base, NULL_TAG);
    frame->base_pick_vseq = 0;
    if (base == frame->pt_tag && base) frame->pt_tag = NULL_TAG;
    POINT_delete_old_point(frame);
    // An edited point's base stays, since that still stands on it.
    const POINT_inputs_held held(frame);
    SO_delete_if_unused(base);
}
