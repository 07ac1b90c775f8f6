// The automation class that makes offsets; spacework/offset_methods.h tells what each gives.
#pragma once
#include "scriptrec/smart_object.h"

namespace OrvaneOpen {

extern const struct OffsetCollectionClass {
    SmartCreator<tag_t /*direction*/, tag_t /*distance*/> CreateDirectionDistanceOffset;
    SmartCreator<QDS::Math::Point3, QDS::Math::Point3> CreateOffsetFromVector;  // a fixed one, from the first place
    SmartCreator<tag_t, tag_t, tag_t> CreateRectangularOffset, CreateCylindricalOffset, CreateSphericalOffset;
    SmartCreator<tag_t /*offset*/, tag_t /*transform*/> ApplyTransform;
} OffsetCollection;

}  // namespace OrvaneOpen
