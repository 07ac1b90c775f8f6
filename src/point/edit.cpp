// Loading a point for editing: through its copies and its offset to the point that a method has made.
#include "src/point/edit.h"

#include "modelstore/condemned.h"
#include "modelstore/foreign_types.h"
#include "occtree/occ.h"
#include "spacework/geom_functions.h"
#include "spacework/offset_methods.h"
#include "spacework/point_methods.h"
#include "spacework/xform_methods.h"
#include "widgetry/menus/uifw.h"

using namespace QDS;
using OrvaneOpen::PointCollection;

// Opens an existing point for editing by setting the frame to the method, picks and fields that
// describe it. UI_POINT__get_point_data sorts out what the point is: one with a handler, a
// transformed offset, a copy or a definition of its own. Copies are followed to what they copy,
// and an offset is loaded first so that its base can then be loaded as the method. Parents are
// checked before their data is used, and a missing one ends the loading with an error. EditedPoint
// stands in for the frame's point meanwhile and restores it afterwards.
[[noreturn]] static void fail_for_parent() {
    ERROR_raise(SO_parent_missing, POINT__edit_source, __LINE__, "Error loading point parent for edit");
}

void POINT__check_parent(tag_t parent) {
    // The part that holds an occurrence's prototype is loaded fully before the check, so that a
    // parent is not judged while its part is only partly loaded.
    if (OCC_is_occurrence(parent)) POINT__load_fully(PART_ask_part_of_object(OCC_ask_prototype_of_occ(parent)));
    if (!parent || SO_try([parent] { SO_check_parent(parent); }) == SO_parent_missing) fail_for_parent();
}

static bool has_handler(tag_t point) { return Geometry::GeomFunctionsFactory::GetPointHandlerForTag(point); }
static bool is_of_routing(int type) {
    return type == RM_routing_point || type == RM_routing_port || type == RM_routing_anchor;
}

static void show_as_existing(UI_POINT_frame_s* frame, tag_t point) {
    frame->method = UI_POINT_EXISTING_PT;
    frame->picked_object = point;
    frame->picked_type = RM_ask_entity_type(point);
}

// ---- Copies ----
static void load_plain_copy(UI_POINT_frame_s* frame, tag_t parent) {
    // These values remain if the parent turns out not to be a point, and the message is then all
    // that happens.
    frame->method = UI_POINT_INFERRED_PT;
    frame->picked_object = NULL_TAG;
    // A null parent alone does not tell why it is null. If the parameters still list some parent,
    // the null goes to POINT__check_parent, which raises the error; if they list none, the type
    // test below decides.
    const bool is_unloaded =
        !parent && std::ranges::any_of(SO_parms::Of(frame->point_tag)->GetParents(), std::identity());
    if (parent || is_unloaded) POINT__check_parent(parent);
    const int type = RM_ask_entity_type(parent);
    if (type != RM_point && type != RM_motion_joint && type != RM_motion_marker && !is_of_routing(type))
        return UIFW_show_message(
            nat110("Type of point is associative to existing point, but parent is no longer a point"));
    show_as_existing(frame, parent);
    POINT_create_existing(frame);
}

static void load_transformed_copy(UI_POINT_frame_s* frame, const POINT_extract_parms& copy) {
    const auto context = SO_ask_parms<XFORM_assy_ctxt_parms>(copy.xform);
    // A point from another part that is not yet an occurrence is shown as its occurrence in the
    // context the transform comes from. If none is found, the point itself is shown.
    const bool is_foreign =
        !OCC_is_occurrence(copy.point) && PART_ask_part_of_object(copy.point) != CONTEXT_ask_work_part();
    const tag_t occurrence = copy.point && is_foreign && context && context->from
                                 ? OCC_find_occurrence(context->from, copy.point)
                                 : NULL_TAG;
    show_as_existing(frame, occurrence ? occurrence : copy.point);
    if (!copy.point) ERROR_raise(SO_parent_missing, POINT__edit_source, __LINE__, "Error loading point for edit");
    const bool as_point = is_of_routing(frame->picked_type);
    // The new point is built from the stored source and transform, not from the occurrence, which
    // serves only for display and for picked_type.
    frame->pt_tag =
        POINT__make(frame, as_point ? PointCollection.CreatePointFromPoint : PointCollection.CreatePointFromObject,
                    copy.point, copy.xform);
}

// ---- Offsets ----
static void load_offset_along_curve(UI_POINT_frame_s* frame) {
    const POINT_along_curve_parms along = *SO_ask_parms<POINT_along_curve_parms>(frame->point_tag);
    POINT__check_parent(along.curve);
    POINT__check_parent(along.point);
    POINT__load_offset_data(frame);
    frame->offset_method = UI_POINT_CURVE_OFFSET;
    frame->offset_base = along.point;
    frame->curve_sense = along.flip ? -1 : 1;
    if (along.option)
        UI_POINT__set_input_offset(frame, UI_POINT_PERCENT_FIELD, &frame->curve_percent);
    else
        UI_POINT__set_input_offset(frame, UI_POINT_ARC_LENGTH_FIELD, &frame->curve_distance);
    // Converted only after the input field was given its value, since the same variable is both
    // source and result.
    CONTEXT_adjust_length(CONTEXT_work_space, frame->curve_distance, CONTEXT_displayed_space, frame->curve_distance);
    POINT_create_offset_on_curve(frame,
                                 along.CountsAsNow() ? along.t : POINT__constant(frame, along.ask_present_way()));
}

static void load_offset(UI_POINT_frame_s* frame) {
    frame->offset_method = POINT_get_offset_type(frame->point_tag);
    if (!frame->offset_method) return;
    const POINT_offset_parms parms = *SO_ask_parms<POINT_offset_parms>(frame->point_tag);
    const auto along = SO_ask_parms<OFFSET_dir_dist_parms>(parms.offset);
    POINT__check_parent(parms.point);
    if (along) POINT__check_parent(along->direction);
    POINT__load_offset_data(frame);
    if (!along) return;
    frame->vector_distance = SCALAR_ask_double(along->distance);
    UI_POINT__set_input_offset(frame, UI_POINT_DISTANCE_FIELD, &frame->vector_distance);
}

static void load_base(UI_POINT_frame_s* frame) {
    const tag_t base = frame->offset_base;
    const int type = POINT_get_point_type(base);
    // Until the base has a preview of its own, or has failed to get one, that of the offset stands in.
    const POINT_auxiliary with_offset(frame, std::exchange(frame->pt_tag, NULL_TAG));
    frame->point = ES_ask_coordinates_of_point(base);
    if (has_handler(base)) {
        POINT__load_by_handler(frame, base);
    } else {
        // This lasts only while the point is loaded, because EditedPoint puts back the option it
        // found.
        if (SO_is_so(base)) frame->update_option = SO_ask_update_option(base);
        POINT__load_method(frame, base, type);
    }
    if (!frame->pt_tag) frame->pt_tag = with_offset.tag;
    // A base that is itself a copy or an offset is not opened further but shown as an existing
    // point. One of no known type is treated alike unless loading has recognized a projection.
    const bool has_method = type != POINT_EXTRACTED && type != POINT_OFFSET && type != POINT_ALONG_CURVE &&
                            (type != POINT_OTHER || frame->method == UI_POINT_PROJECT_PT);
    if (!has_method) show_as_existing(frame, base);
    if (type != POINT_OTHER && frame->in_point_block) frame->method = UI_POINT_CONSTRUCTED_PT;
}

// ---- The whole ----
namespace {
// The members save the old point and option before the constructor body overwrites them, and the
// destructor restores them even when loading raises an error. Copying is barred because a second
// object would restore them again.
class EditedPoint {  // takes the place of the frame's while it is loaded
public:
    EditedPoint(UI_POINT_frame_s* frame, tag_t point) : m_frame(*frame) {
        frame->point_tag = point;
        frame->update_option = SO_ask_update_option(m_point);
    }
    ~EditedPoint() {
        m_frame.point_tag = m_point;
        m_frame.update_option = m_update_option;
    }
    EditedPoint(const EditedPoint&) = delete;

private:
    UI_POINT_frame_s& m_frame;
    const tag_t m_point = m_frame.point_tag;
    const SO_update_option_t m_update_option = m_frame.update_option;
};
}  // namespace

static void load_definition(UI_POINT_frame_s* frame) {
    const int type = POINT_get_point_type(frame->point_tag);
    if (type == POINT_ALONG_CURVE) load_offset_along_curve(frame);
    if (type == POINT_OFFSET) load_offset(frame);
    // The offset loaders above fill offset_base, so this test has to follow them. With a base, the
    // method shown is the base's and not that of the offset point.
    if (frame->offset_base)
        load_base(frame);
    else if (has_handler(frame->point_tag))
        POINT__load_by_handler(frame, frame->point_tag);
    else
        POINT__load_method(frame, frame->point_tag, type);
}

static void load_in_view(UI_POINT_frame_s* frame, const POINT_extract_parms& copy) {
    POINT__check_parent(copy.point);
    // The model point takes the place of its view copy until the function returns, so
    // load_definition works on the point that has the real definition.
    const EditedPoint in_model(frame, copy.point);
    frame->pt_tag = copy.point;
    frame->result_view = frame->point_view = frame->selection_view = copy.view;
    frame->suppress_temp_display = true;
    load_definition(frame);
    // What has been loaded lies in the model, so the result is extracted into the view again and
    // replaces pt_tag.
    frame->pt_tag = POINT_extract_view(frame->part, copy.view, frame->update_option, frame->pt_tag);
}

void UI_POINT__get_point_data(UI_POINT_options_s*, UI_POINT_frame_s* frame) {
    const tag_t point = frame->point_tag;
    if (has_handler(point)) return POINT__load_by_handler(frame, point);
    const EditedPoint edited(frame, point);
    frame->selection_view = NULL_TAG;
    frame->point = ES_ask_coordinates_of_point(point);

    const auto offset = SO_ask_parms<POINT_offset_parms>(point);
    const auto copy = SO_ask_parms<POINT_extract_parms>(point);
    // The order of the cases matters. A transformed offset is shown as an existing point before
    // its definition could be opened, and a point that is not condemned stands for itself when no
    // smart cursor point is wanted. Only then are copies told apart, by view, by transform or as
    // plain ones.
    if (offset && SO_ask_parms<OFFSET_extract_parms>(offset->offset)) {
        show_as_existing(frame, point);
        POINT_create_existing(frame);
    } else if (!frame->cursor_smart_point && !RM_ask_condemned_state(point)) {
        show_as_existing(frame, frame->pt_tag = point);
    } else if (!copy) {
        load_definition(frame);
    } else if (copy->view) {
        load_in_view(frame, *copy);
    } else if (copy->xform) {
        load_transformed_copy(frame, *copy);
    } else {
        load_plain_copy(frame, copy->point);
    }
}
