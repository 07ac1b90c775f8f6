// Places on curves and faces by shares of their parameters' ranges, as the user sees them in the displayed part. These
// throw for an object of another kind.
#pragma once
#include "corebase/archive.h"
#include "numerix/vec3.h"
#include "spacework/face_span.h"
#include "zelt/geometry.h"

QDS::Math::Point3 POINT_calc_curve_point(tag_t curve, double share);
QDS::Math::Point3 POINT_calc_surface_point(tag_t face, double u, double v);
void POINT_normalize_surf_parms(tag_t face, double parameters[2]);  // from the face's own to shares

// The same in the space of the face's own part, for what follows it. A closed face goes round; where another doesn't
// reach, SO_off_the_geometry is thrown.
QDS::Zelt::Spot POINT_spot_on_face(tag_t face, double u, double v, const POINT_span_t& span = {});

// On the part from low to high of what goes round. A place that the part doesn't have is at its nearer end.
double POINT_find_on_part(double place, double low, double high, double turn);
