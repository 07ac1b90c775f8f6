// Computes what a dialog measures, in the space of the displayed part and in its unit. 0, or an error code with the
// results as they were.
#pragma once
#include "gaugework/inputs.h"

// The ends of a distance and, behind the end, the point off the ruler that a projected one measures to. Without
// recompute only the direction is applied anew.
int JAUTL_SINGLE_MEASURE_setup_ruler(const DLOG__ja_data_t* data, bool recompute, QDS::Math::Point3 ruler[3],
                                     QDS::Math::Vector3* direction);
bool JAUTL_SINGLE_MEASURE_ask_approximate(const DLOG__ja_data_t* data);
double JAUTL_SINGLE_MEASURE_ask_accuracy(const DLOG__ja_data_t* data);  // of the coarser input's facets; 0 without any
// Units may be NULL_TAG.
double JAUTL_SINGLE_MEASURE_ruler_length(const QDS::Math::Point3 ruler[3], bool along_curve, tag_t base_unit,
                                         tag_t info_unit);
int JAUTL_SINGLE_MEASURE_ask_collector_distance(const DLOG__ja_data_t* data, double* value, QDS::Math::Point3* start,
                                                QDS::Math::Point3* end, QDS::Math::Point3* third = nullptr);
int JAUTL_SINGLE_MEASURE_ask_arc_length(tag_t curve, tag_t base_unit, tag_t info_unit, bool exact, double* length,
                                        bool* approximate);

// ---- Objects that are seen elsewhere than their part has them: a transform is a 4x4 matrix by rows ----
// Whether the object is displaced. The transform is the identity when it isn't.
bool JAUTL_SINGLE_MEASURE_check_geom(tag_t object, double transform[16]);
int JAUTL_SINGLE_MEASURE_ask_maximum_dist(const DLOG__ja_data_t* data, const double transform_a[16],
                                          const double transform_b[16], QDS::Math::Point3* start,
                                          QDS::Math::Point3* end);
// From between the input points, which lie on the objects before they are displaced.
int JAUTL_SINGLE_MEASURE_ask_local_dist(const DLOG__ja_data_t* data, const double transform_a[16],
                                        const double transform_b[16], QDS::Math::Point3 ruler[2]);
// Near a point of the object: where the radius ends and begins.
int JAUTL_SINGLE_MEASURE_ask_radius(tag_t object, const QDS::Math::Point3& near, QDS::Math::Point3* rim,
                                    QDS::Math::Point3* centre);
int JAUTL_SINGLE_MEASURE_ask_diameter(tag_t object, const QDS::Math::Point3& near, QDS::Math::Point3* rim,
                                      QDS::Math::Point3* opposite);

// How a measure is told to project: 0 the least distance itself, 3 the greatest, 1 and 2
// the same between projections.
int JAUTL_SINGLE_MEASURE_determine_projected_type_from_mode(int mode);
