// The automation classes of points; spacework/point_methods.h tells what each method gives.
#pragma once
#include "scriptrec/smart_object.h"

namespace OrvaneOpen {

extern const struct PointCollectionClass {
    // ---- From numbers ----
    JAM_operation<int(tag_t part, QDS::Math::Point3, tag_t* point)> CreateFixedPoint;
    SmartCreator<tag_t, tag_t, tag_t> CreatePointFromScalars;
    SmartCreator<tag_t> CreatePointFromExpression;

    // ---- From other points ----
    SmartCreator<tag_t, tag_t /*transform or none*/> CreatePointFromObject, CreatePointFromPoint;
    SmartCreator<tag_t /*offset*/, tag_t /*base*/> CreatePointFromOffset;
    SmartCreator<tag_t, tag_t, tag_t /*fraction*/> CreatePointBetween;
    JAM_operation<int(tag_t part, SO_update_option_t, tag_t port, tag_t distance, tag_t* point)> CreatePortPoint;

    // ---- On a curve or a face, which is the first input ----
    SmartCreator<tag_t, tag_t /*parameter*/> CreatePointOnCurve;
    JAM_operation<int(tag_t part, tag_t curve, tag_t parameter, SO_update_option_t, bool reversed, tag_t* point)>
        CreatePointOnCurveReversed;
    SmartCreator<tag_t, tag_t /*scalar*/, int /*a POINT_location_e*/, tag_t /*reference point or none*/>
        CreatePointOnCurveByLocation;
    SmartCreator<tag_t, tag_t /*base*/, tag_t /*scalar*/, bool /*is a share*/, bool /*reverse*/> CreatePointAlongCurve;
    SmartCreator<tag_t, tag_t /*u*/, tag_t /*v*/> CreatePointOnFace;
    SmartCreator<tag_t, tag_t /*angle*/, tag_t /*transform or none*/> CreatePointAtAngle;
    SmartCreator<tag_t> CreateCentrePoint, CreateFaceCentre;
    JAM_operation<int(tag_t part, tag_t curve, tag_t view, tag_t* point)> CreateCentreInView;
    SmartCreator<tag_t, int /*index*/> CreateQuadrantPoint, CreateSplinePolePoint, CreateSplineDefiningPoint;

    // ---- Where two objects meet ----
    // The objects, then a help point for each, which may be none.
    SmartCreator<tag_t, tag_t, tag_t, tag_t> CreateCurveIntersection, CreateCurveIntersectionExtended,
        CreateFaceCurveIntersection, CreatePlaneCurveIntersection, CreateCollectorCurveIntersection;
    // As a view shows two curves; without one, where they truly meet.
    SmartCreator<tag_t /*view*/, tag_t, tag_t, QDS::Math::Point3 /*help*/> CreateIntersectionInView;
    SmartCreator<tag_t, tag_t, QDS::Math::Point3 /*help*/, tag_t /*view*/> CreateIntersectionAtHelpCoordinates;

    JAM_operation<int(tag_t part, tag_t point)> DeletePoint, RemoveParameters;
} PointCollection;

extern const struct PointClass {
    JAM_operation<int(tag_t, QDS::Math::Point3)> SetCoordinates;  // a smart one stays where its method has it
    // Of two points on a face: the first gets the second's place in U, V or both, and follows what that follows.
    JAM_operation<int(tag_t, tag_t other, bool in_u, bool in_v)> TakePlaceOnFace;
} Point;

}  // namespace OrvaneOpen

// A copy of a point of the model on the sheet of a member view; with any other view, or none, the point itself. Throws
// what goes wrong.
tag_t POINT_extract_view(tag_t part, tag_t view, SO_update_option_t option, tag_t point);
