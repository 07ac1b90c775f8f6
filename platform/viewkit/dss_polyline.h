// Primitives for those who draw curves and surfaces of their own.
#pragma once
#include "viewkit/dss_prim.h"

void DSS_PRIM_draw_polyline(std::vector<QDS::Math::Point3> points, const DSS_style_s& style);
// The corners run counterclockwise as seen from outside. The kind is kept as the primitive's shape.
void DSS_PRIM_draw_facet(const QDS::Math::Point3 corners[3], int kind, const DSS_style_s& style);
