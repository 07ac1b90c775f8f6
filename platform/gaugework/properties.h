// Properties of faces and bodies. The values are in what the displayed part stores them in.
#pragma once
#include "gaugework/inputs.h"
#include "numerix/mtx3.h"

// Area and perimeter of all faces together. 0, or an error code.
int JAUTL_MEASURE_FACES_calculate_properties(const DLOG__ja_data_t* data, double* area, double* perimeter);

// Volume, surface area, mass, radius of gyration and weight of all bodies together, and their principal axes in the
// centroid. Parts know no materials: everything is made of steel.
int JAUTL_MEASURE_BODIES_calculate_properties(const DLOG__ja_data_t* data, double results[5],
                                              QDS::Math::Point3* centroid, QDS::Math::Matrix3* axes);
