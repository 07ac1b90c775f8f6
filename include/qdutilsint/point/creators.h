// Making the point that a step has decided on. Each creator reads the picks and numbers of the frame, deletes the point
// that it supersedes, and leaves the new one in `pt_tag` and its place in `point`. Failures are thrown.
#pragma once
#include "corebase/text.h"
#include "qdutilsint/point/frame.h"

// ---- From coordinates and expressions ----
QDUTILSINT_EXPORT void POINT_create_dumb_point(UI_POINT_frame_s* frame, bool adjust,
                                               int* status);  // at `point`; `adjust`: that is in the displayed part
QDUTILSINT_EXPORT bool POINT_create_smart_pt_3_exp(UI_POINT_frame_s* frame);  // at `point`, with three new expressions
QDUTILSINT_EXPORT void POINT_base_pt_data(UI_POINT_frame_s* frame, int* status);  // from the coordinate fields
QDUTILSINT_EXPORT void POINT_csys_base_pt_data(UI_POINT_frame_s* frame, int* status);
QDUTILSINT_EXPORT void POINT_point_expression(UI_POINT_frame_s* frame);

// ---- From one object; types are its type and subtype ----
QDUTILSINT_EXPORT bool POINT_existing_pt(UI_POINT_frame_s* frame, tag_t object, int entity_type,
                                         int* status);  // false: it gives no point
QDUTILSINT_EXPORT void POINT_center_pt_selection(UI_POINT_frame_s* frame, tag_t object, const int types[2],
                                                 int* status);
QDUTILSINT_EXPORT void POINT_end_pt_selection(UI_POINT_frame_s* frame, tag_t curve, int* status);
QDUTILSINT_EXPORT void POINT_control_point(UI_POINT_frame_s* frame, tag_t object, bool at_middle, int* status);
QDUTILSINT_EXPORT void POINT_quad_point(UI_POINT_frame_s* frame, tag_t curve, int* status);
QDUTILSINT_EXPORT void POINT_angle_data(UI_POINT_frame_s* frame, int* status);
QDUTILSINT_EXPORT void POINT_on_curve(UI_POINT_frame_s* frame);
QDUTILSINT_EXPORT void POINT_on_surface(UI_POINT_frame_s* frame);
QDUTILSINT_EXPORT void POINT_SplinePolePoint(UI_POINT_frame_s* frame, tag_t spline, int index, int* status);
QDUTILSINT_EXPORT void POINT_SplineDefiningPoint(UI_POINT_frame_s* frame, tag_t spline, int index, int* status);

// ---- From two ----
QDUTILSINT_EXPORT void POINT_between_two_points(UI_POINT_frame_s* frame, tag_t first, tag_t second);
QDUTILSINT_EXPORT UI_POINT_response_t POINT_int_curve_curve(UI_POINT_frame_s* frame, tag_t second, int* status);
QDUTILSINT_EXPORT UI_POINT_response_t POINT_int_surface_curve(UI_POINT_frame_s* frame, tag_t curve, int* status);

// ---- Offsets from `offset_base` ----
QDUTILSINT_EXPORT void POINT_rect_offset_data(UI_POINT_frame_s* frame, int* status);
QDUTILSINT_EXPORT void POINT_cyl_offset_data(UI_POINT_frame_s* frame, int* status);
QDUTILSINT_EXPORT void POINT_sph_offset_data(UI_POINT_frame_s* frame, int* status);
QDUTILSINT_EXPORT UI_POINT_response_t POINT_vector_offset_dist_data(UI_POINT_frame_s* frame, int* status);
QDUTILSINT_EXPORT void POINT_curve_length_data(UI_POINT_frame_s* frame, int direction, double distance, double percent,
                                               int* status);

// ---- Taking back, in the constructor's dialog only. What was picked and what is edited are never deleted. ----
QDUTILSINT_EXPORT void POINT_delete_old_point(UI_POINT_frame_s* frame);
QDUTILSINT_EXPORT void POINT_delete_point(UI_POINT_frame_s* frame, tag_t point);
QDUTILSINT_EXPORT void POINT_delete_offset_base_point(UI_POINT_frame_s* frame);
QDUTILSINT_EXPORT void POINT_removeParameters(tag_t point);  // it stays where it is

// ---- Between the work part and the terms of `coord_reference` ----
QDUTILSINT_EXPORT QDS::Math::Point3 POINT_map_abs_to_current(UI_POINT_frame_s* frame,
                                                             const QDS::Math::Point3* absolute);
QDUTILSINT_EXPORT QDS::Math::Point3 POINT_map_current_to_abs(UI_POINT_frame_s* frame, const QDS::Math::Point3* current);

QDUTILSINT_EXPORT void POINT_create_expression(tag_t* expression, const QDS::UString& rhs, const QDS::UString& name,
                                               QDS::Part::Unit::MeasureRef measure, tag_t part_object);
QDUTILSINT_EXPORT int POINT_filter_object(UI_POINT_frame_s* frame, tag_t object,
                                          const int types[2]);  // 1: the present method can use it
QDUTILSINT_EXPORT void POINT_cursor_pt_position(
    UI_POINT_frame_s* frame);  // on a drawing: finds the view of `point`, and maps it into the model
