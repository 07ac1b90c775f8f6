// Properties of faces and bodies, in the space of the displayed part and in what that stores values in. 0, or an error
// code with the results as they were.
#pragma once
#include "gaugework/inputs.h"
#include "numerix/mtx3.h"

// Area and perimeter of all faces together; an edge between two of them counts for both. The accuracy is 1 for exact.
int JAUTL_MEASURE_FACES_calculate_properties(const DLOG__ja_data_t* data, double* area, double* perimeter,
                                             double* accuracy = nullptr);
int JAUTL_MEASURE_FACES_ask_bbox(const DLOG__ja_data_t* data, QDS::Math::Point3* low, QDS::Math::Point3* high);

// Volume, surface area, mass, radius of gyration and weight of all bodies together. The label point is the centroid in
// the work coordinate system; the moments of inertia, a mass times a length squared, are about the principal axes.
// Parts know no materials: everything is made of steel.
int JAUTL_MEASURE_BODIES_calculate_properties(const DLOG__ja_data_t* data, double results[5],
                                              QDS::Math::Point3* centroid, QDS::Math::Point3* label_point,
                                              QDS::Math::Vector3* moments, QDS::Math::Matrix3* axes);
// The five units become those of the work part's listings, but for the one that the record's unit type can stand for.
void JAUTL_MEASURE_BODIES_fill_in_units(DLOG__ja_data_t* data);
