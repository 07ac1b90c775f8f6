// The automation classes of transforms, coordinate systems and planes. spacework/xform_methods.h tells what each method
// gives; what is made is internal (spacework/so.h), and null after an error.
#pragma once
#include "numerix/mtx3.h"
#include "scriptrec/jam.h"
#include "spacework/so_update_option.h"

namespace QDS::Math {  // where the journal's templates look for it
inline std::string JAM_text(const Matrix3& axes) { return ::JAM_text(std::vector{axes.x, axes.y, axes.z}); }
}  // namespace QDS::Math

namespace OrvaneOpen {

// These take a part, the inputs and an update option; the second also a scale.
template <class... Inputs> using XformCreator = JAM_operation<int(tag_t, Inputs..., SO_update_option_t, tag_t*)>;
template <class... Inputs>
using ScaledXformCreator = JAM_operation<int(tag_t, Inputs..., SO_update_option_t, double, tag_t*)>;

extern const struct XformCollectionClass {
    // ---- Fixed ones ----
    ScaledXformCreator<QDS::Math::Point3, QDS::Math::Vector3, QDS::Math::Vector3> CreateTransform;  // origin, X and Y
    ScaledXformCreator<> CreateFromCurrentView;  // in the displayed part's space
    XformCreator<tag_t> CreateViewTransform;     // from the model onto the sheet of a member view, as it lies now

    // ---- From objects ----
    ScaledXformCreator<> CreateAbsolute;
    XformCreator<tag_t> CreateFromObject;
    ScaledXformCreator<tag_t, tag_t, tag_t> CreateThroughPoints, CreateFromThreePlanes;
    ScaledXformCreator<tag_t, tag_t, tag_t, int /*axis order*/> CreatePQR;
    ScaledXformCreator<tag_t, tag_t> CreateFromDirections, CreateFromPlaneAndDirection;
    ScaledXformCreator<tag_t, tag_t, tag_t> CreateFromOriginXY, CreateFromOriginXZ, CreateFromOriginYZ;
    ScaledXformCreator<tag_t /*plane*/, tag_t, tag_t /*point*/, bool /*flip*/> CreateOnPlaneWithX, CreateOnPlaneWithY;
    XformCreator<tag_t /*point*/, tag_t /*direction*/> CreateFromXPointAndZ;
    XformCreator<tag_t /*point*/, tag_t /*help point*/, tag_t> CreatePerpendicularToCurve;

    // ---- From a coordinate system, which is the first input. The lists are three angles. ----
    ScaledXformCreator<tag_t, QDS::Math::Point3, QDS::Math::Matrix3> CreateRelative;
    ScaledXformCreator<tag_t, tag_t, tag_t /*point or offset*/, const std::vector<tag_t>&, int /*rotation option*/>
        CreateOffset;
    ScaledXformCreator<tag_t, tag_t /*origin*/, int /*sequence*/, const std::vector<tag_t>&> CreateByAngles;

    // ---- Between parts ----
    // Takes the object's prototype, which is the source, to where the part has the object. The flag asks for a
    // transform that stays as it is. The source may be null.
    JAM_operation<int(tag_t part, tag_t object, SO_update_option_t, bool, tag_t* source, tag_t* xform)>
        CreateOccurrenceTransform;
    XformCreator<tag_t, tag_t /*such a transform*/> CreateExtracted;
} XformCollection;

// For one that has no method.
extern const struct XformClass {
    JAM_operation<int(tag_t, QDS::Math::Point3)> SetOrigin;
    JAM_operation<int(tag_t, QDS::Math::Matrix3)> SetOrientation;
} Xform;

extern const struct CoordinateSystemCollectionClass {
    XformCreator<tag_t> CreateCartesian, CreateCylindrical, CreateSpherical;  // on a transform
    JAM_operation<int(tag_t part, QDS::Math::Point3, QDS::Math::Matrix3, bool internal, tag_t*)> CreateFixed;
} CoordinateSystemCollection;

extern const struct PlaneCollectionClass {
    XformCreator<QDS::Math::Point3, QDS::Math::Vector3> CreatePlane;  // a fixed one, by its normal
} PlaneCollection;
extern const struct IPlaneClass {
    JAM_operation<int(tag_t plane, tag_t planar, bool flip, SO_update_option_t)> SetCoincident;  // and evaluates it
} IPlane;

}  // namespace OrvaneOpen
