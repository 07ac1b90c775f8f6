// The automation classes of directions and axes. spacework/dirr.h tells what each method gives; what is made is
// internal (spacework/so.h), and null after an error.
#pragma once
#include "scriptrec/smart_object.h"
#include "spacework/dirr.h"

namespace OrvaneOpen {

// The flag reverses the result.
extern const struct DirectionCollectionClass {
    SmartCreator<QDS::Math::Point3, QDS::Math::Vector3> CreateDirection;  // a fixed one
    SmartCreator<tag_t, tag_t> CreateBetweenPoints, CreateBetweenRoutingPoints;
    SmartCreator<tag_t, bool> CreateAlongLine, CreateAlongDatumAxis, CreateAlongPort, CreateAxisOfConic;
    SmartCreator<tag_t, bool> CreateNormalToPlane;
    SmartCreator<tag_t, bool> CreateOfFace;  // the normal of a flat one, the axis of a round one
    SmartCreator<tag_t, tag_t, DIRR_curve_option_e, bool> CreateOnCurve, CreateOnCurveAtPoint;  // a scalar, a point
    SmartCreator<tag_t, tag_t, bool> CreateOnFaceAtPoint, CreateOnFacesAtPoint;                 // a face, a collector
    SmartCreator<tag_t, tag_t, tag_t, bool> CreateOnFace;  // at the scalars u and v
    SmartCreator<tag_t, bool> CreateFromExpression;
    SmartCreator<tag_t, tag_t> CreateTransformed;  // a direction, by a transform
} DirectionCollection;

extern const struct AxisCollectionClass {
    SmartCreator<QDS::Math::Point3, QDS::Math::Vector3> CreateAxis;  // a fixed one
    SmartCreator<tag_t, tag_t> CreateThroughPoint;                   // a point and a direction
    SmartCreator<tag_t, tag_t> CreateTransformed;                    // an axis, by a transform
} AxisCollection;

// For one that has no method.
extern const struct DirectionClass {
    JAM_operation<int(tag_t, QDS::Math::Point3)> SetOrigin;
    JAM_operation<int(tag_t, QDS::Math::Vector3)> SetVector;
} Direction, Axis;

extern const struct PortCollectionClass {
    JAM_operation<int(tag_t picked, tag_t* port)> FindPort;  // of routing; an occurrence stands for itself
} PortCollection;

}  // namespace OrvaneOpen

[[nodiscard]] inline int JAUTL_DIRECTION_COLLECTION_create_direction_linear_object(tag_t part, tag_t line, bool reverse,
                                                                                   SO_update_option_t option,
                                                                                   tag_t* direction) {
    return OrvaneOpen::DirectionCollection.CreateAlongLine.journalled(part, line, reverse, option, direction);
}
[[nodiscard]] inline int JAUTL_DIRECTION_COLLECTION_create_direction_planar_object(tag_t part, tag_t plane,
                                                                                   bool reverse,
                                                                                   SO_update_option_t option,
                                                                                   tag_t* direction) {
    return OrvaneOpen::DirectionCollection.CreateNormalToPlane.journalled(part, plane, reverse, option, direction);
}
[[nodiscard]] inline int JAUTL_DIRECTION_COLLECTION_create_direction_axis_of_conical_obj(tag_t part, tag_t conic,
                                                                                         bool reverse,
                                                                                         SO_update_option_t option,
                                                                                         tag_t* direction) {
    return OrvaneOpen::DirectionCollection.CreateAxisOfConic.journalled(part, conic, reverse, option, direction);
}
