/*
 * Creates directions and axes, edits those without a method, and recognises routing ports. Most
 * creators come from JAM_by_method with a parameter struct; those that need a constant argument or
 * a choice between methods call SO_create themselves, and fixed values go to SO_create_fixed.
 * Setting rewrites one field of an existing value. Vectors are brought to unit length on both
 * paths before they are stored.
 */
#include "scriptrec/direction.h"

#include "scriptrec/smart_creator.h"

namespace OrvaneOpen {

using namespace QDS;
using Math::Point3, Math::Vector3;

// One body serves DIRR_value_s and AXIS_value_s, since both are built from a point and then a
// vector. The update option is there to fit the common signature and has no effect here.
template <class Value> static int fixed(tag_t part, Point3 origin, Vector3 vector, SO_update_option_t, tag_t* made) {
    *made = NULL_TAG;
    // A vector that can't be unitized ends with the error of SO_try, and the result stays null.
    // For example, (3, 0, 4) has length 5 and becomes (0.6, 0, 0.8).
    const int error = SO_try([&] { vector = DIRR_unitized(vector); });
    return error ? error : SO_create_fixed(part, Value{origin, vector}, made);
}

static int between_routing_points(tag_t part, tag_t first, tag_t second, SO_update_option_t option, tag_t* made) {
    return SO_create(part, DIRR_two_loc_parms{first, second, false}, option, made);
}

static int along_port(tag_t part, tag_t port, bool flip, SO_update_option_t option, tag_t* made) {
    constexpr int inferred = 0;
    return SO_create(part, DIRR_one_dir_parms{port, inferred, flip}, option, made);
}

static int of_face(tag_t part, tag_t face, bool flip, SO_update_option_t option, tag_t* made) {
    // Only a shown entity with a flat shape takes the plane method. A cylinder goes on to the axis
    // method, and so does a tag that gives no entity, which leaves the error to that method.
    const auto* entity = PART_ask_shown<RM_entity>(face);
    if (entity && Zelt::form(entity->GetShape())->kind == Zelt::a_plane)
        return SO_create(part, DIRR_plane_parms{face, flip}, option, made);
    return SO_create(part, DIRR_axis_of_surface_parms{face, flip}, option, made);
}

const DirectionCollectionClass DirectionCollection{
    {"OrvaneOpen.DirectionCollection.CreateDirection", fixed<DIRR_value_s>},
    {"OrvaneOpen.DirectionCollection.CreateBetweenPoints", JAM_by_method<DIRR_two_points_parms>::from<tag_t, tag_t>},
    {"OrvaneOpen.DirectionCollection.CreateBetweenRoutingPoints", between_routing_points},
    {"OrvaneOpen.DirectionCollection.CreateAlongLine", JAM_by_method<DIRR_line_parms>::from<tag_t, bool>},
    {"OrvaneOpen.DirectionCollection.CreateAlongDatumAxis", JAM_by_method<DIRR_line_parms>::from<tag_t, bool>},
    {"OrvaneOpen.DirectionCollection.CreateAlongPort", along_port},
    {"OrvaneOpen.DirectionCollection.CreateAxisOfConic", JAM_by_method<DIRR_axis_of_conic_parms>::from<tag_t, bool>},
    {"OrvaneOpen.DirectionCollection.CreateNormalToPlane", JAM_by_method<DIRR_plane_parms>::from<tag_t, bool>},
    {"OrvaneOpen.DirectionCollection.CreateOfFace", of_face},
    {"OrvaneOpen.DirectionCollection.CreateOnCurve",
     JAM_by_method<DIRR_on_curve_parms>::from<tag_t, tag_t, DIRR_curve_option_e, bool>},
    {"OrvaneOpen.DirectionCollection.CreateOnCurveAtPoint",
     JAM_by_method<DIRR_on_curve_at_point_parms>::from<tag_t, tag_t, DIRR_curve_option_e, bool>},
    {"OrvaneOpen.DirectionCollection.CreateOnFaceAtPoint",
     JAM_by_method<DIRR_nor_to_surf_pt_parms>::from<tag_t, tag_t, bool>},
    {"OrvaneOpen.DirectionCollection.CreateOnFacesAtPoint",
     JAM_by_method<DirrNorToSurfCollectorPtParms>::from<tag_t, tag_t, bool>},
    {"OrvaneOpen.DirectionCollection.CreateOnFace", JAM_by_method<DIRR_on_surf_parms>::from<tag_t, tag_t, tag_t, bool>},
    {"OrvaneOpen.DirectionCollection.CreateFromExpression", JAM_by_method<DirrExpVectorParms>::from<tag_t, bool>},
    {"OrvaneOpen.DirectionCollection.CreateTransformed", JAM_by_method<DIRR_extract_parms>::from<tag_t, tag_t>}};

const AxisCollectionClass AxisCollection{
    {"OrvaneOpen.AxisCollection.CreateAxis", fixed<AXIS_value_s>},
    {"OrvaneOpen.AxisCollection.CreateThroughPoint", JAM_by_method<AXIS_point_dirr_parms>::from<tag_t, tag_t>},
    {"OrvaneOpen.AxisCollection.CreateTransformed", JAM_by_method<AXIS_extract_parms>::from<tag_t, tag_t>}};

// ---- Setting ----
template <class Value, class Field> static int set(tag_t tag, Field Value::*member, const Field& field) {
    auto* object = TAG_ask<SO_valued<Value>>(tag);
    // Both tests come before the value is read: the tag must stand for an SO_valued of this very
    // value type, and it may not have a method.
    if (!object || SO_is_so(tag)) return SO_wrong_parent;
    // The value is copied, changed in one field and set as a whole, so a new origin leaves the
    // vector as it was, and the other way round.
    Value value = object->GetValue();
    value.*member = field;
    object->SetValue(value);
    return 0;
}
template <auto member> static int set_origin(tag_t object, Point3 origin) { return set(object, member, origin); }
template <auto member> static int set_vector(tag_t object, Vector3 vector) {
    // If this fails, set() isn't reached and the object keeps its old vector.
    const int error = SO_try([&] { vector = DIRR_unitized(vector); });
    return error ? error : set(object, member, vector);
}

const DirectionClass Direction{{"OrvaneOpen.Direction.SetOrigin", set_origin<&DIRR_value_s::origin>},
                               {"OrvaneOpen.Direction.SetVector", set_vector<&DIRR_value_s::vector>}};
// The class is shared with Direction; only the fields differ, point for the origin and direction
// for the vector.
const DirectionClass Axis{{"OrvaneOpen.Axis.SetOrigin", set_origin<&AXIS_value_s::point>},
                          {"OrvaneOpen.Axis.SetVector", set_vector<&AXIS_value_s::direction>}};

// ---- Ports ----
static int find_port(tag_t picked, tag_t* port) {
    *port = RM_ask_entity_type(picked) == RM_routing_port ? picked : NULL_TAG;
    return *port ? 0 : SO_wrong_parent;
}
const PortCollectionClass PortCollection{{"OrvaneOpen.Routing.PortCollection.FindPort", find_port}};

}  // namespace OrvaneOpen
