// Where a pick meets a face. Picks are in the displayed part, and parameters are shares of their ranges, from 0 to 1.
#pragma once
#include "modelstore/collector.h"
#include "numerix/vec3.h"
#include "qdutilsint/export.h"

struct UI_DIRR_frame_s;

constexpr int UI_UTIL_surface_fails_checks = 3190140;  // is thrown

QDUTILSINT_EXPORT tag_t UI_UTIL_get_closest_face_in_collector(const QDS::SC_collector* collector,
                                                              const double point[3]);  // of the work part
QDUTILSINT_EXPORT tag_t UI_UTIL__get_picked_face_in_collector(const QDS::SC_collector& collector,
                                                              const QDS::Math::Point3& pick);
// False when the line of sight through the point misses the face. Of several hits, the nearest to the point counts.
QDUTILSINT_EXPORT bool UI_UTIL_ask_face_parms_along_view(tag_t face_or_collector, int vseq,
                                                         const QDS::Math::Point3& point, double parms[2]);
QDUTILSINT_EXPORT bool UI_UTIL_ask_face_parms_of_last_selection(const UI_DIRR_frame_s* frame, double parms[2]);
