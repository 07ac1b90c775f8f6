// Choosing the direction of a new datum. The candidates are shown one at a time, as an arrow at a point, and the status
// line names the one that is shown. All is in the space of the displayed part.
#pragma once
#include "featurecore/references.h"
#include "numerix/vec3.h"
#include "qdutilsint/export.h"

enum DATUM_vector_e {  // the opposite of each stands three places behind it
    DATUM_tangent,
    DATUM_normal,
    DATUM_binormal,
    DATUM_opposite_tangent,
    DATUM_opposite_normal,
    DATUM_opposite_binormal,
    DATUM_vector_count
};

// ---- Along a curve, an edge or a datum plane ----
// The parameter is the curve's own, or its share of the whole. Shows the candidate that the index says.
QDUTILSINT_EXPORT void DATUM_calc_and_display_vectors(tag_t object, bool is_share, double parameter,
                                                      QDS::Math::Point3* point,
                                                      QDS::Math::Vector3 vectors[DATUM_vector_count], int* index);
// Shows the next one. On a straight line that is the tangent, turned round, unless the datum feature says otherwise.
QDUTILSINT_EXPORT void DATUM_cycle_frenet_vectors(const FEATURE_RECORD* feature, tag_t object,
                                                  const QDS::Math::Point3* point,
                                                  const QDS::Math::Vector3 vectors[DATUM_vector_count], int* index);
// In place of these, shows the direction from the curve's point onto a target: the reference's object, if there is one.
QDUTILSINT_EXPORT void DATUM_erase_disp_proj_vectors(tag_t object, tag_t target, bool is_share,
                                                     const QDS::CM_reference* reference, double parameter,
                                                     QDS::Math::Point3* point,
                                                     const QDS::Math::Vector3 vectors[DATUM_vector_count], int index);

// ---- Along a datum: its direction, and the opposite ----
QDUTILSINT_EXPORT void DATUM_display_datum_direction(tag_t datum, QDS::Math::Point3* point,
                                                     QDS::Math::Vector3 vectors[2]);  // zero for any other object
QDUTILSINT_EXPORT void DATUM_cycle_datum_direction(const QDS::Math::Point3* point, const QDS::Math::Vector3 vectors[2],
                                                   int* index, int* follower);  // the second index goes along
