// Properties of faces and bodies, in the space of the displayed part and in what that stores values in. 0, or an error
// code with the results as they were.
#pragma once
#include "corebase/om_set.h"
#include "gaugework/inputs.h"
#include "numerix/mtx3.h"

// Area and perimeter of all faces together. An edge between two of them counts for both; one between the pieces of a
// face that was divided later counts for none. The accuracy is 1 for exact.
int JAUTL_MEASURE_FACES_calculate_properties(const DLOG__ja_data_t* data, double* area, double* perimeter,
                                             double* accuracy = nullptr);
int JAUTL_MEASURE_FACES_ask_bbox(const DLOG__ja_data_t* data, QDS::Math::Point3* low, QDS::Math::Point3* high);

// In what the displayed part stores densities in. Without one of its own, a body counts as steel.
double MEASURE_ask_density(tag_t body);
int MEASURE_count_as_steel(const std::vector<tag_t>& objects);  // those with such a body
// Of solids, each as the user sees it, those in whose place there is another one like them, or a linked copy of them.
// So it is where a component or a part was added again, or a body was pasted or extruded again.
std::vector<tag_t> MEASURE_find_doubled(const std::vector<tag_t>& bodies);
struct MEASURE_weight_s {
    QDS::Zelt::Mass volume, surface;  // without densities
    QDS::Zelt::Mass matter;           // with them
};
QDS::Zelt::Result<MEASURE_weight_s> MEASURE_weigh(const QDS::OM::Set& bodies);  // all together

// Volume, surface area, mass, radius of gyration and weight of all bodies together. The label point is the centroid in
// the work coordinate system; the moments of inertia, a mass times a length squared, are about the principal axes.
int JAUTL_MEASURE_BODIES_calculate_properties(const DLOG__ja_data_t* data, double results[5],
                                              QDS::Math::Point3* centroid, QDS::Math::Point3* label_point,
                                              QDS::Math::Vector3* moments, QDS::Math::Matrix3* axes);
// The five units become those of the work part's listings, but for the one that the record's unit type can stand for.
void JAUTL_MEASURE_BODIES_fill_in_units(DLOG__ja_data_t* data);

// ---- What listings show ----
// The places of the values. Three in a row belong to the axes X, Y and Z; products of inertia to YZ, XZ and XY. "Work"
// values are about the work coordinate system, "centroidal" ones about its axes moved into the centre.
enum MASS_value_e {
    MASS_surface_area = 0,
    MASS_volume = 1,
    MASS_mass = 2,
    MASS_centre = 3,
    MASS_first_moments = 6,
    MASS_work_moments = 9,
    MASS_centroidal_moments = 12,
    MASS_spherical_moment = 15,
    MASS_work_products = 16,
    MASS_centroidal_products = 19,
    MASS_principal_axes = 22,  // three for each
    MASS_principal_moments = 31,
    MASS_work_gyration = 34,
    MASS_centroidal_gyration = 37,
    MASS_spherical_gyration = 40,
    MASS_density = 46,  // of all together
    MASS_value_count = 47
};
// Of all bodies together, in what the displayed part stores values in. 0, or an error code with the values as they
// were.
int MEASURE_calculate_mass_listing(const std::vector<tag_t>& bodies, double values[MASS_value_count]);

enum AREA_value_e {  // two in a row belong to the axes X and Y
    AREA_perimeter = 0,
    AREA_area = 1,
    AREA_centre = 2,
    AREA_first_moments = 4,  // about Y, then about X
    AREA_work_moments = 6,
    AREA_centroidal_moments = 8,
    AREA_polar_moment = 10,
    AREA_work_product = 11,
    AREA_centroidal_product = 12,
    AREA_principal_x = 16,
    AREA_principal_y = 19,
    AREA_principal_moments = 22,
    AREA_work_gyration = 24,
    AREA_centroidal_gyration = 26,
    AREA_polar_gyration = 28,
    AREA_circle_diameter = 29,  // of the smallest circle around the region
    AREA_circle_centre = 30,
    AREA_value_count = 32
};
// Of flat faces that are parallel to the work plane, together and as seen along its normal. Since nobody is told the
// unit, it is the work part's own.
int MEASURE_calculate_area_listing(const std::vector<tag_t>& faces, double values[AREA_value_count]);
