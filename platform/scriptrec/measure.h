// The automation classes that measure. The measure manager makes a measure object, the class of its kind keeps it in
// the part, and GenericMeasure disposes of it:
//
//   tag_t object, measure;
//   MeasureManager.Distance.Create.journalled(part, unit, 0, false, face, edge, &object);
//   MeasureDistance.CreateFeature.journalled(object, &measure);
//   GenericMeasure.Dispose.journalled(object);
//
// Operations answer 0, or an error code; the measure manager may throw it, too.
#pragma once
#include "scriptrec/jam.h"

namespace OrvaneOpen {

// A new measure object, or a change of a stored measure, which stands for its feature or its expression.
template <class... Arguments> struct MeasureOperations {
    JAM_operation<int(tag_t part, tag_t unit, int option, Arguments..., tag_t* object)> Create;
    JAM_operation<int(tag_t part, tag_t measure, Arguments...)> Edit;
    template <class F> MeasureOperations(const std::string& name, F define);
};
using MeasureOpening = JAM_operation<int(tag_t part, tag_t feature, tag_t* object)>;
using Tags = std::vector<tag_t>;
using Numbers = std::vector<double>;
using QDS::Math::Point3;

extern const struct MeasureManagerClass {
    JAM_operation<int(tag_t part)> Begin, End;                    // around the general measure command
    JAM_operation<int(tag_t part, tag_t feature)> UpdateGeneric;  // takes a measure of that command again

    MeasureOpening OpenDistance, OpenLength, OpenAngle, OpenMassProperties, OpenFaceProperties, OpenExtremePoint,
        OpenPolarRadius, OpenPolarAngle, OpenPolarArea, OpenPoint;

    MeasureOperations<bool /*maximum*/, tag_t, tag_t> Distance, CollectorDistance;
    MeasureOperations<tag_t, Point3, tag_t, Point3> LocalDistance;
    MeasureOperations<tag_t, tag_t, tag_t /*direction*/, int /*projection*/> ProjectedDistance,
        ProjectedCollectorDistance;
    MeasureOperations<tag_t, tag_t> ComponentSetDistance;
    MeasureOperations<bool /*diameter*/, tag_t, Point3 /*near it*/> ArcSize;
    MeasureOperations<tag_t> CollectorLength;
    MeasureOperations<Tags> Length;
    MeasureOperations<tag_t, int /*end*/, tag_t, int /*end*/, bool /*not reflex*/, bool /*true angle*/> Angle;
    MeasureOperations<tag_t /*vertex*/, tag_t, tag_t, bool /*not reflex*/> AngleOfPoints;
    MeasureOperations<Tags /*units*/, Numbers /*accuracy*/, Tags> MassProperties;
    MeasureOperations<Tags /*units*/, Numbers /*accuracy*/, tag_t> CollectorMassProperties;
    MeasureOperations<Tags /*units*/, double /*accuracy*/, Tags> FaceProperties;
    MeasureOperations<Tags /*units*/, double /*accuracy*/, tag_t> CollectorFaceProperties;
    MeasureOperations<Tags /*directions*/, tag_t, bool> ExtremePoint;
    MeasureOperations<int, tag_t /*axis*/, tag_t, bool> PolarRadius;
    MeasureOperations<int, tag_t /*axis*/, tag_t /*direction*/, tag_t, bool> PolarAngle;
    MeasureOperations<tag_t, bool> PolarArea;
    MeasureOperations<tag_t, tag_t /*coordinate system*/> Point;
} MeasureManager;

struct MeasureClass {
    JAM_operation<int(tag_t object, tag_t* measure)> CreateFeature;
    JAM_operation<int(tag_t object, int result, std::string* name)>
        CreateExpression;  // of bodies or faces: which result
    explicit MeasureClass(const std::string& name);
};
extern const MeasureClass MeasureDistance, MeasureLength, MeasureAngle, MeasureFaces, MeasureBodies, MeasurePoint,
    MeasureRectangularExtreme, MeasurePolarRadius, MeasurePolarAngle, MeasurePolarArea;

extern const struct GenericMeasureClass {
    JAM_operation<int(tag_t object, bool exact)> SetExact;
    JAM_operation<int(tag_t object, int result_kind)> SetResultKind;
    JAM_operation<int(tag_t object)> Information;  // to the listing window
    JAM_operation<int(tag_t object)> Dispose;      // what is kept in the part stays there
} GenericMeasure;

}  // namespace OrvaneOpen
