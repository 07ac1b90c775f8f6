// The automation class that makes scalars.
#pragma once
#include "scriptrec/smart_object.h"

// What a scalar is meant as. It is recorded, but the number is taken as it is.
enum SCALAR_dimensionality_e { SCALAR_no_dimension = 0, SCALAR_length_dimension = 1, SCALAR_angle_dimension = 5 };

namespace OrvaneOpen {

extern const struct ScalarCollectionClass {
    SmartCreator<double, SCALAR_dimensionality_e> CreateScalarFromValue;
    SmartCreator<tag_t /*source*/, tag_t /*factor*/, SCALAR_dimensionality_e> CreateConvertedScalar;
    SmartCreator<tag_t, SCALAR_dimensionality_e> CreateScalarFromExpression;
} ScalarCollection;

}  // namespace OrvaneOpen
