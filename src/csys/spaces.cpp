// Between the displayed part, where the user picks, and the part that gets the coordinate system.
#include "occtree/occ.h"
#include "qdutilsint/links/ui_extract.h"
#include "scriptrec/direction.h"
#include "scriptrec/point.h"
#include "scriptrec/xforms.h"
#include "spacework/csystem.h"
#include "spacework/xform_methods.h"
#include "src/csys/internal.h"
#include "widgetry/selection/sel_scope.h"

using namespace csys;
using namespace OrvaneOpen;
using QDS::Math::Point3, QDS::Math::Transform;

// Carries places and objects between the displayed part and the work part. Values pass through
// ask_way_to_seen() and to_work_space(), which convert coordinates and leave the objects alone.
// Objects pass through bring_into_part() and create_xform_of_object(), which make an associative
// counterpart in the target part where one is needed. Coordinates of an object in the work part
// are taken to be in work space, those of others to be displayed ones already.
Transform csys::ask_way_to_seen(tag_t object) {
    return PART_ask_part_of_object(object) == CONTEXT_ask_work_part()
               ? CONTEXT_ask_transform(CONTEXT_work_space, CONTEXT_displayed_space)
               : Transform();
}

// Rebuilds the place from origin and axes alone, so a scale picked up on the way is dropped.
static Transform without_scale(const Transform& place) { return {place.origin, place.axes}; }

Transform UI_XFORM__ask_seen_place(tag_t csys) { return without_scale(ask_way_to_seen(csys)(v6062(csys))); }
Transform csys::to_work_space(const Transform& seen) {
    return without_scale(CONTEXT_ask_transform(CONTEXT_displayed_space, CONTEXT_work_space)(seen));
}
Point3 csys::ask_work_point(tag_t point) {
    // The point travels as the origin of an unturned place; the axes are thrown away afterwards.
    return to_work_space({ask_way_to_seen(point)(ES_ask_coordinates_of_point(point))}).origin;
}

// ---- Objects of other parts ----
static tag_t ask_prototype(tag_t object) {
    const tag_t prototype = OCC_ask_prototype_of_occ(object);
    return prototype ? prototype : object;
}
static bool is_in_work_component(tag_t object) {
    // The first test matters: without a work occurrence, an object outside any occurrence would
    // compare null with null and count as inside.
    return CONTEXT_ask_work_occ() && OCC_ask_part_occurrence(object) == CONTEXT_ask_work_occ();
}
static tag_t create_context(Frame* frame, tag_t object) {
    const tag_t context = UI_EXTRACT_create_xform(object, frame->options.update_option, nullptr, false);
    if (!context) ERROR_raise(SO_parent_missing, source, __LINE__);
    return hold(frame, context);
}

tag_t csys::create_xform_of_object(Frame* frame, tag_t object) {
    const SO_update_option_t option = frame->options.update_option;
    const tag_t prototype = ask_prototype(object);
    // Two cases need no context: an occurrence within the work component, and an object that is no
    // occurrence and lies in the target part.
    const bool is_own =
        is_in_work_component(object) || (object == prototype && PART_ask_part_of_object(object) == ask_part(frame));
    if (is_own || !TAG_ask_tag_loaded(object)) return make(frame, XformCollection.CreateFromObject, prototype, option);
    // The transform is first made from the prototype, in the prototype's own coordinates, and then
    // extracted through the context that places its occurrence.
    const tag_t context = create_context(frame, object);
    const tag_t original = make(frame, XformCollection.CreateFromObject, prototype, option);
    return make(frame, XformCollection.CreateExtracted, original, context, option);
}

// An occurrence has its value in its own assembly. That serves the assembly, but no part within it.
tag_t csys::bring_into_part(Frame* frame, tag_t object) {
    if (!object || PART_ask_part_of_object(object) == ask_part(frame) || !CONTEXT_ask_in_context()) return object;
    // If the selection scope knows a counterpart of the object, that one serves and no copy is
    // made.
    if (const tag_t own = SEL_adjust_for_context_scope(object); own != object) return own;
    const tag_t prototype = ask_prototype(object);

    const SO_update_option_t option = frame->options.update_option;
    const int type = RM_ask_entity_type(object);
    // A coordinate system is rebuilt from a transform, which deals with prototype and context
    // itself, so this comes before create_context().
    if (type == RM_csys)
        return make(frame, CoordinateSystemCollection.CreateCartesian, create_xform_of_object(frame, object), option);
    const tag_t context = create_context(frame, object);
    if (type == RM_point) return make(frame, PointCollection.CreatePointFromObject, prototype, context, option);
    if (type == RM_direction) return make(frame, DirectionCollection.CreateTransformed, prototype, context, option);
    tag_t copy;
    // Types without a creation call of their own become a placed copy of the prototype.
    ERROR_raise_if(SO_create(ask_part(frame), XFORM_placed_copy_parms{prototype, context}, option, &copy));
    return hold(frame, copy);
}

tag_t UI_XFORM__make_plane(UI_XFORM_frame_s* frame, tag_t planar, bool flip) {
    // A plane is returned as it is, whatever flip says.
    if (RM_ask_entity_type(planar) == RM_plane) return planar;
    const SO_update_option_t option = frame->options.update_option;
    // The plane starts at the origin with its normal along Z; the coincidence then moves it onto
    // the planar object, which is first brought into the part.
    const tag_t plane = make(frame, PlaneCollection.CreatePlane, Point3(), QDS::Math::Vector3{0, 0, 1}, option);
    ERROR_raise_if(IPlane.SetCoincident.journalled(plane, bring_into_part(frame, planar), flip, option));
    return plane;
}
